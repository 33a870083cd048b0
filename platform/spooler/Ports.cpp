#include "platform/spooler/Ports.h"
#include <algorithm>
#include "platform/base/CodePages.h"
#include "platform/base/SameName.h"
#include "platform/host.h"
#include "platform/spooler/InfoBlock.h"
#include "platform/spooler/Printers.h"

namespace platform {
namespace {

constexpr std::u16string_view LOCAL_PORTS = u"Ports";
const std::u16string TCP_PORTS = std::u16string(PRINT_KEY) + u"Monitors\\Standard TCP/IP Port\\Ports";

struct PortKey {
    KeyId id;
    std::u16string name, monitor;
    KeyPointer key;
};

void AddPorts(KeyReader& store, KeyId root, std::u16string_view path, std::vector<PortKey>& ports) {
    const KeyPointer folder = store.Get(root, path);
    if (!folder) return;
    for (const SubKey& port : folder->subKeys) {
        const KeyPointer key = store.Read(port.id);
        if (!key) continue;
        const Value* name = key->FindValue(u"Name");
        ports.push_back(
            {port.id, name ? name->Text() : port.name, root == MACHINE_ROOT ? std::u16string(TCP_MONITOR) : key->Text(u"Monitor"), key});
    }
}

std::vector<PortKey> ListPorts(KeyReader& store) {
    std::vector<PortKey> ports;
    AddPorts(store, MACHINE_ROOT, TCP_PORTS, ports);
    AddPorts(store, HOST_ROOT, LOCAL_PORTS, ports);
    std::ranges::sort(ports, {}, &PortKey::id);   // later ports have higher numbers
    return ports;
}

void Put(InfoBlock<PORT_INFO_2W>& block, WCHAR*& member, const std::u16string& text) { block.Text(member, text); }
void Put(InfoBlock<PORT_INFO_2A>& block, char*& member, const std::u16string& text) { block.Text(member, ToAnsi(text)); }

// Every server's ports are the ones in this store.
template<class Info>
DWORD EnumeratePorts(DWORD level, BYTE* buffer, DWORD size, DWORD* needed, DWORD* count) {
    *needed = *count = 0;
    if (level != 2) return ERROR_INVALID_LEVEL;
    const std::vector<PortKey> ports = ListPorts(CurrentStore());
    InfoBlock<Info> block(ports.size());
    for (std::size_t i = 0; i < ports.size(); i++) {
        Put(block, block[i].pPortName, ports[i].name);
        Put(block, block[i].pMonitorName, ports[i].monitor);
        if (const Value* description = ports[i].key->FindValue(u"Description")) Put(block, block[i].pDescription, description->Text());
        block[i].fPortType = 3;   // written to and read from
    }
    const DWORD code = block.Write(buffer, size, needed);
    if (code == ERROR_SUCCESS) *count = static_cast<DWORD>(ports.size());
    return code;
}

}   // namespace

std::optional<std::u16string> FindPortName(KeyReader& store, std::u16string_view name) {
    for (const PortKey& port : ListPorts(store))
        if (IsSameName(port.name, name)) return port.name;
    return {};
}

bool HasMonitor(KeyReader& store, std::u16string_view name) {
    return IsSameName(name, TCP_MONITOR) ||
           std::ranges::any_of(ListPorts(store), [&](const PortKey& port) { return IsSameName(port.monitor, name); });
}

KeyPointer FindTcpPort(KeyReader& store, std::u16string_view name) { return store.Get(MACHINE_ROOT, TCP_PORTS + u"\\" + KeyName(name)); }

KeyId MakePort(Change& change, std::u16string_view name, std::u16string_view monitor) {
    const bool isTcp = IsSameName(monitor, TCP_MONITOR);
    const std::u16string path = (isTcp ? TCP_PORTS : std::u16string(LOCAL_PORTS)) + u"\\" + KeyName(name);
    const KeyId key = change.Make(isTcp ? MACHINE_ROOT : HOST_ROOT, path);
    change.SetText(key, u"Name", name);
    if (!isTcp) change.SetText(key, u"Monitor", monitor);
    return key;
}

}   // namespace platform

using namespace platform;

BOOL EnumPortsW(WCHAR*, DWORD dwLevel, BYTE* pPorts, DWORD cbPorts, DWORD* pcbNeeded, DWORD* pcReturned) {
    return Report(Answer(__func__, [&] { return EnumeratePorts<PORT_INFO_2W>(dwLevel, pPorts, cbPorts, pcbNeeded, pcReturned); }));
}

BOOL EnumPortsA(char*, DWORD dwLevel, BYTE* pPorts, DWORD cbPorts, DWORD* pcbNeeded, DWORD* pcReturned) {
    return Report(Answer(__func__, [&] { return EnumeratePorts<PORT_INFO_2A>(dwLevel, pPorts, cbPorts, pcbNeeded, pcReturned); }));
}

void host::AddPort(const Port& port) {
    Change change(CurrentStore());
    const KeyId key = MakePort(change, port.name, port.monitor);
    if (!port.address.empty()) change.SetText(key, u"IPAddress", port.address);
    if (port.noDescription)
        change.Remove(key, u"Description");
    else
        change.SetText(key, u"Description", port.description);
    change.Commit();
}
