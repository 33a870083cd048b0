// What port monitors and their ports are told and asked.
#include <algorithm>
#include <cstring>
#include "platform/base/SameName.h"
#include "platform/network/Peers.h"
#include "platform/spooler/Ports.h"
#include "platform/spooler/Printers.h"

using namespace platform;

namespace {

struct Command {
    const OpenPrinter& target;
    std::span<const BYTE> input;
    std::span<BYTE> output;
    DWORD* needed;
};

template<std::size_t size>
std::u16string FieldText(const WCHAR (&field)[size]) {
    return {field, std::find(field, field + size, u'\0')};
}

DWORD AddPort(const Command& command) {
    PORT_DATA_1 port;
    if (!IsSameName(command.target.object.name, TCP_MONITOR)) return ERROR_INVALID_PARAMETER;
    if (!(command.target.access & SERVER_ACCESS_ADMINISTER)) return ERROR_ACCESS_DENIED;
    if (command.input.size() < sizeof port) return ERROR_INVALID_PARAMETER;
    std::memcpy(&port, command.input.data(), sizeof port);
    const std::u16string name = FieldText(port.sztPortName), address = FieldText(port.sztHostAddress);
    if (port.cbSize != sizeof port || name.empty()) return ERROR_INVALID_PARAMETER;

    Change change(CurrentStore());
    if (FindPortName(change, name)) return ERROR_ALREADY_EXISTS;
    const KeyId key = MakePort(change, name, TCP_MONITOR);
    const bool isAddress = !ParseAnyAddress(Utf8FromUtf16(address)).empty();
    const std::u16string ipAddress = FieldText(port.sztIPAddress);
    change.SetText(key, u"Description", TCP_MONITOR);
    change.SetText(key, u"HostName", address);
    change.SetText(key, u"IPAddress", ipAddress.empty() && isAddress ? address : ipAddress);
    change.Commit();
    return ERROR_SUCCESS;
}

DWORD Tell(const Command& command, const WCHAR* value) {
    const KeyPointer port =
        command.target.object.target == Target::Port ? FindTcpPort(CurrentStore(), command.target.object.name) : nullptr;
    if (!port) return ERROR_INVALID_PARAMETER;
    const std::u16string text = port->Text(value);
    const std::span bytes(reinterpret_cast<const BYTE*>(text.c_str()), (text.size() + 1) * sizeof(WCHAR));
    *command.needed = static_cast<DWORD>(bytes.size());
    if (command.output.size() < bytes.size()) return ERROR_INSUFFICIENT_BUFFER;
    std::ranges::copy(bytes, command.output.begin());
    return ERROR_SUCCESS;
}

DWORD Obey(const std::u16string& name, const Command& command) {
    if (name == u"AddPort") return AddPort(command);
    if (name == u"IPAddress") return Tell(command, u"IPAddress");
    if (name == u"HostAddress") return Tell(command, u"HostName");
    return ERROR_INVALID_PARAMETER;
}

}   // namespace

BOOL XcvDataW(HANDLE hXcv, const WCHAR* szCommand, BYTE* pInput, DWORD cbInput, BYTE* pOutput, DWORD cbOutput, DWORD* pcbNeeded,
              DWORD* pdwStatus) {
    return Report(Answer(__func__, [&]() -> DWORD {
        const auto target = FindMonitorOrPort(hXcv);
        if (!target) return ERROR_INVALID_HANDLE;
        if (!szCommand || !pcbNeeded || !pdwStatus) return ERROR_INVALID_PARAMETER;
        *pcbNeeded = 0;
        *pdwStatus = Obey(szCommand, {*target, {pInput, pInput ? cbInput : 0}, {pOutput, pOutput ? cbOutput : 0}, pcbNeeded});
        return ERROR_SUCCESS;
    }));
}
