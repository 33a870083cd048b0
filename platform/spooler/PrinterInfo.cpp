#include "platform/base/SameName.h"
#include "platform/host.h"
#include "platform/kernel/Users.h"
#include "platform/registry.h"
#include "platform/registry/KeyTable.h"
#include "platform/spooler/Drivers.h"
#include "platform/spooler/InfoBlock.h"
#include "platform/spooler/Ports.h"
#include "platform/spooler/Printers.h"

using namespace platform;

namespace {

constexpr DWORD PRINTER_ATTRIBUTE_NETWORK = 0x10, PRINTER_ATTRIBUTE_LOCAL = 0x40;
constexpr DWORD DEVICE_TIMEOUT = 15000, RETRY_TIMEOUT = 45000;
constexpr std::size_t LONGEST_NAME = 220;   // with a server before it, it must fit into 260
constexpr std::u16string_view DEFAULT_MODE = u"Default DevMode";

// Members of level 2 that are plain values of the queue's key.
constexpr struct {
    const WCHAR* value;
    WCHAR* PRINTER_INFO_2W::*member;
} TEXTS[] = {
    {u"Share Name", &PRINTER_INFO_2W::pShareName},
    {u"Port", &PRINTER_INFO_2W::pPortName},
    {u"Printer Driver", &PRINTER_INFO_2W::pDriverName},
    {u"Comment", &PRINTER_INFO_2W::pComment},
    {u"Location", &PRINTER_INFO_2W::pLocation},
    {u"Separator File", &PRINTER_INFO_2W::pSepFile},
    {u"Print Processor", &PRINTER_INFO_2W::pPrintProcessor},
    {u"Datatype", &PRINTER_INFO_2W::pDatatype},
    {u"Parameters", &PRINTER_INFO_2W::pParameters},
};
constexpr struct {
    const WCHAR* value;
    DWORD PRINTER_INFO_2W::*member;
    DWORD missing;
} NUMBERS[] = {
    {u"Attributes", &PRINTER_INFO_2W::Attributes, 0},
    {u"Priority", &PRINTER_INFO_2W::Priority, 1},
    {u"Default Priority", &PRINTER_INFO_2W::DefaultPriority, 0},
    {u"StartTime", &PRINTER_INFO_2W::StartTime, 0},
    {u"UntilTime", &PRINTER_INFO_2W::UntilTime, 0},
};

std::u16string UserModesPath() { return ThreadUser() + u"\\Printers\\DevModePerUser"; }

// Nothing when the stored bytes are less than what the device mode says of itself: callers go by that.
std::span<const BYTE> WholeMode(const Key* key, std::u16string_view valueName) {
    const Value* value = key ? key->FindValue(valueName) : nullptr;
    if (!value || value->data.size() < offsetof(DEVMODEW, dmFields)) return {};
    const auto* mode = reinterpret_cast<const DEVMODEW*>(value->data.data());
    const std::size_t size = std::size_t{mode->dmSize} + mode->dmDriverExtra;
    if (mode->dmSize < offsetof(DEVMODEW, dmFields) || size > value->data.size()) return {};
    return std::span(value->data).first(size);
}

DWORD Attributes(const Key& queue) {
    const DWORD place = queue.Text(u"Server").empty() ? PRINTER_ATTRIBUTE_LOCAL : PRINTER_ATTRIBUTE_NETWORK;
    return (queue.Number(u"Attributes") & ~(PRINTER_ATTRIBUTE_LOCAL | PRINTER_ATTRIBUTE_NETWORK)) | place;
}

template<class Info>
void AddNames(InfoBlock<Info>& block, const Key& queue) {
    block.Text(block[0].pPrinterName, queue.Text(u"Name"));
    const std::u16string server = queue.Text(u"Server");
    if (!server.empty()) block.Text(block[0].pServerName, server);
    block[0].Attributes = Attributes(queue);
}

DWORD Describe2(const Key& queue, BYTE* buffer, DWORD size, DWORD* needed) {
    InfoBlock<PRINTER_INFO_2W> block;
    for (const auto& [value, member] : TEXTS) block.Text(block[0].*member, queue.Text(value));
    for (const auto& [value, member, missing] : NUMBERS) block[0].*member = queue.Number(value, missing);
    AddNames(block, queue);
    block.Mode(block[0].pDevMode, WholeMode(&queue, DEFAULT_MODE));
    const KeyPointer hostKey = CurrentStore().Get(HOST_ROOT, HostKey(queue.name));
    if (hostKey) block[0].cJobs = hostKey->Number(u"Jobs");
    return block.Write(buffer, size, needed);
}

DWORD Describe4(const Key& queue, BYTE* buffer, DWORD size, DWORD* needed) {
    InfoBlock<PRINTER_INFO_4W> block;
    AddNames(block, queue);
    return block.Write(buffer, size, needed);
}

DWORD Describe5(const Key& queue, BYTE* buffer, DWORD size, DWORD* needed) {
    InfoBlock<PRINTER_INFO_5W> block;
    block.Text(block[0].pPrinterName, queue.Text(u"Name"));
    block.Text(block[0].pPortName, queue.Text(u"Port"));
    block[0].Attributes = Attributes(queue);
    block[0].DeviceNotSelectedTimeout = DEVICE_TIMEOUT;
    block[0].TransmissionRetryTimeout = RETRY_TIMEOUT;
    return block.Write(buffer, size, needed);
}

DWORD DescribeMode(std::span<const BYTE> mode, BYTE* buffer, DWORD size, DWORD* needed) {
    InfoBlock<PRINTER_INFO_8W> block;   // level 9 looks the same
    block.Mode(block[0].pDevMode, mode);
    return block.Write(buffer, size, needed);
}

DWORD Describe(HANDLE handle, DWORD level, BYTE* buffer, DWORD size, DWORD* needed) {
    *needed = 0;
    std::shared_ptr<const OpenPrinter> printer;
    KeyPointer queue;
    const DWORD code = FindPrinter(handle, 0, &printer, &queue);
    if (code != ERROR_SUCCESS) return code;
    switch (level) {
        case 2:
            return Describe2(*queue, buffer, size, needed);
        case 4:
            return Describe4(*queue, buffer, size, needed);
        case 5:
            return Describe5(*queue, buffer, size, needed);
        case 8:
            return DescribeMode(WholeMode(queue.get(), DEFAULT_MODE), buffer, size, needed);
        case 9: {
            const KeyPointer modes = CurrentStore().Get(USERS_ROOT, UserModesPath());
            return DescribeMode(WholeMode(modes.get(), queue->Text(u"Name")), buffer, size, needed);
        }
        default:
            return ERROR_INVALID_LEVEL;
    }
}

DWORD SetMode(Change& change, KeyId key, std::u16string_view valueName, const DEVMODEW* mode) {
    if (!mode || mode->dmSize < offsetof(DEVMODEW, dmFields)) return ERROR_INVALID_PARAMETER;
    change.Set(key, valueName, REG_BINARY, {reinterpret_cast<const BYTE*>(mode), std::size_t{mode->dmSize} + mode->dmDriverExtra});
    return ERROR_SUCCESS;
}

// A null text leaves the value as it is.
DWORD SetAll(Change& change, KeyId key, const PRINTER_INFO_2W& info) {
    const KeyPointer queue = change.Read(key);
    if (info.pPrinterName && !IsSameName(info.pPrinterName, queue->Text(u"Name"))) return ERROR_INVALID_PRINTER_NAME;   // no renaming
    const auto portName = info.pPortName ? FindPortName(change, info.pPortName) : std::nullopt;
    if (info.pPortName && !portName) return ERROR_UNKNOWN_PORT;
    if (info.pDriverName && !FindDriver(change, info.pDriverName)) return ERROR_UNKNOWN_PRINTER_DRIVER;
    for (const auto& [value, member] : TEXTS) {
        if (info.*member) change.SetText(key, value, info.*member);
    }
    if (portName) change.SetText(key, u"Port", *portName);   // as the port itself spells it
    for (const auto& [value, member, missing] : NUMBERS) change.SetNumber(key, value, info.*member);
    return info.pDevMode ? SetMode(change, key, DEFAULT_MODE, info.pDevMode) : ERROR_SUCCESS;
}

DWORD Set(HANDLE handle, DWORD level, const BYTE* info, DWORD command) {
    if (level != 2 && level != 8 && level != 9) return ERROR_INVALID_LEVEL;
    if (command) return ERROR_INVALID_PRINTER_COMMAND;
    if (!info) return ERROR_INVALID_PARAMETER;
    std::shared_ptr<const OpenPrinter> printer;
    KeyPointer queue;
    DWORD code = FindPrinter(handle, level == 9 ? 0 : PRINTER_ACCESS_ADMINISTER, &printer, &queue);
    if (code != ERROR_SUCCESS) return code;

    Change change(CurrentStore());
    if (!change.Read(printer->key)) return ERROR_INVALID_HANDLE;
    if (level == 2) {
        code = SetAll(change, printer->key, *reinterpret_cast<const PRINTER_INFO_2W*>(info));
    } else {
        const DEVMODEW* mode = reinterpret_cast<const PRINTER_INFO_8W*>(info)->pDevMode;
        code = level == 8 ? SetMode(change, printer->key, DEFAULT_MODE, mode)
                          : SetMode(change, change.Make(USERS_ROOT, UserModesPath()), queue->Text(u"Name"), mode);
    }
    if (code == ERROR_SUCCESS) change.Commit();
    return code;
}

// Another server's printer is known here by both names.
std::u16string NameOnServer(const WCHAR* server, const std::u16string& name) {
    const std::u16string prefix = server ? server : u"";
    const bool isOwn = prefix.empty() || IsSameName(prefix, u"\\\\" + host::Settings().computer);
    return isOwn ? name : prefix + u"\\" + name;
}

void DeleteTree(Change& change, KeyId id) {
    const KeyPointer key = change.Read(id);
    if (!key) return;
    for (const SubKey& child : key->subKeys) DeleteTree(change, child.id);
    change.Delete(id);
}

DWORD Delete(HANDLE handle) {
    std::shared_ptr<const OpenPrinter> printer;
    KeyPointer queue;
    if (const DWORD code = FindPrinter(handle, PRINTER_ACCESS_ADMINISTER, &printer, &queue); code != ERROR_SUCCESS) return code;
    Change change(CurrentStore());
    for (const KeyId key : {printer->key, change.Find(HOST_ROOT, HostKey(printer->object.name))}) DeleteTree(change, key);
    change.Commit();
    return ERROR_SUCCESS;
}

DWORD Add(const WCHAR* server, DWORD level, const PRINTER_INFO_2W* info, HANDLE* handle) {
    if (level != 2) return ERROR_INVALID_LEVEL;
    if (!info) return ERROR_INVALID_PARAMETER;
    if (!(ServerAccess() & SERVER_ACCESS_ADMINISTER)) return ERROR_ACCESS_DENIED;
    const std::u16string plainName = info->pPrinterName ? info->pPrinterName : u"";
    if (plainName.empty() || plainName.size() > LONGEST_NAME || plainName.find_first_of(u"\\,") != plainName.npos)
        return ERROR_INVALID_PRINTER_NAME;
    if (!info->pPortName) return ERROR_UNKNOWN_PORT;
    if (!info->pDriverName) return ERROR_UNKNOWN_PRINTER_DRIVER;

    const std::u16string name = NameOnServer(server, plainName);
    Change change(CurrentStore());
    if (HasQueue(change, name)) return ERROR_PRINTER_ALREADY_EXISTS;
    const KeyId key = MakeQueue(change, name);
    PRINTER_INFO_2W values = *info;
    values.pPrinterName = nullptr;
    const DWORD code = SetAll(change, key, values);
    if (code != ERROR_SUCCESS) return code;
    change.Commit();
    *handle = OpenQueue(KeyName(name), key, PRINTER_ALL_ACCESS);
    return ERROR_SUCCESS;
}

}   // namespace

BOOL GetPrinterW(HANDLE hPrinter, DWORD dwLevel, BYTE* pInfo, DWORD cbInfo, DWORD* pcbNeeded) {
    return Report(Answer(__func__, [&] { return Describe(hPrinter, dwLevel, pInfo, cbInfo, pcbNeeded); }));
}

BOOL SetPrinterW(HANDLE hPrinter, DWORD dwLevel, BYTE* pInfo, DWORD dwCommand) {
    return Report(Answer(__func__, [&] { return Set(hPrinter, dwLevel, pInfo, dwCommand); }));
}

HANDLE AddPrinterW(WCHAR* szServerName, DWORD dwLevel, BYTE* pInfo) {
    HANDLE hPrinter = nullptr;
    Report(Answer(__func__, [&] { return Add(szServerName, dwLevel, reinterpret_cast<const PRINTER_INFO_2W*>(pInfo), &hPrinter); }));
    return hPrinter;
}

BOOL DeletePrinter(HANDLE hPrinter) {
    return Report(Answer(__func__, [&] { return Delete(hPrinter); }));
}
