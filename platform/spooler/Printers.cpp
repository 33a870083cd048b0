#include "platform/spooler/Printers.h"
#include "platform/host.h"
#include "platform/kernel/Users.h"
#include "platform/registry/HandleTable.h"
#include "platform/registry/KeyTable.h"
#include "platform/spooler/Ports.h"

namespace platform {
namespace {

using PrinterPointer = std::shared_ptr<const OpenPrinter>;

HandleTable<PrinterPointer>& Printers() {
    static auto& printers = *new HandleTable<PrinterPointer>(2);   // modules may still ask while the process ends
    return printers;
}
std::vector<std::string> leaks;
KeyId queuesKey = 0;   // of the running host

// What is left of a deleted printer, or was never one, has no name.
KeyId FindQueue(const std::u16string& keyName) {
    if (keyName.empty() || keyName.find(u'\\') != std::u16string::npos) return 0;
    const KeyId id = CurrentStore().Find(queuesKey, keyName);
    const KeyPointer queue = CurrentStore().Read(id);
    return queue && queue->FindValue(u"Name") ? id : 0;
}

// Who may use a printer may also read its rights.
DWORD QueueAccess(const std::u16string& keyName) {
    const KeyPointer rights = CurrentStore().Get(HOST_ROOT, HostKey(keyName));
    const SubKey* usersKey = rights ? rights->FindSubKey(u"Users") : nullptr;
    const KeyPointer users = usersKey ? CurrentStore().Read(usersKey->id) : nullptr;
    const Value* own = users ? users->FindValue(ThreadUser()) : nullptr;
    const DWORD granted = own ? own->Number() : rights ? rights->Number(u"Access", PRINTER_ALL_ACCESS) : DWORD{PRINTER_ALL_ACCESS};
    return granted & PRINTER_ACCESS_USE ? granted | READ_CONTROL : granted;
}

DWORD Open(const WCHAR* name, HANDLE* handle, const PRINTER_DEFAULTSW* defaults) {
    if (!handle) return ERROR_INVALID_PARAMETER;
    *handle = nullptr;
    if (!name) return ERROR_INVALID_PRINTER_NAME;

    OpenPrinter printer{ParseName(name), 0, defaults && defaults->DesiredAccess ? defaults->DesiredAccess : DWORD{PRINTER_ACCESS_USE}};
    const std::u16string& object = printer.object.name;
    DWORD granted = ServerAccess();
    if (printer.object.target == Target::Queue) {
        printer.key = FindQueue(object);
        if (!printer.key) return ERROR_INVALID_PRINTER_NAME;
        granted = QueueAccess(object);
    } else if (printer.object.target == Target::Port ? !FindPortName(CurrentStore(), object) : !HasMonitor(CurrentStore(), object)) {
        return ERROR_INVALID_PRINTER_NAME;
    }
    if (printer.access & ~granted) return ERROR_ACCESS_DENIED;
    *handle = Printers().Add(std::make_shared<const OpenPrinter>(std::move(printer)));
    return ERROR_SUCCESS;
}

void Start() { queuesKey = EnsureKey(MACHINE_ROOT, std::u16string(PRINT_KEY) + u"Printers"); }

void Stop() {
    leaks.clear();
    for (const PrinterPointer& printer : Printers().RemoveAll())
        leaks.push_back("printer left open: " + Utf8FromUtf16(printer->object.name));
}

void ListLeaks(std::vector<std::string>& lines) { lines.insert(lines.end(), leaks.begin(), leaks.end()); }

const RegisterPart part({"spooler", 20, Start, Stop, ListLeaks});

}   // namespace

DWORD ServerAccess() {
    const DWORD everyone = PRINTER_ACCESS_USE | READ_CONTROL;
    return host::Settings().administrator ? everyone | SERVER_ACCESS_ADMINISTER | PRINTER_ALL_ACCESS : everyone;
}

std::shared_ptr<const OpenPrinter> FindMonitorOrPort(HANDLE handle) {
    const PrinterPointer found = Printers().Find(handle).value_or(nullptr);
    return found && found->object.target != Target::Queue ? found : nullptr;
}

bool HasQueue(KeyReader& store, const std::u16string& name) {
    const KeyPointer queue = store.Get(queuesKey, KeyName(name));
    return queue && queue->FindValue(u"Name");
}

KeyId MakeQueue(Change& change, const std::u16string& name) {
    const bool exists = HasQueue(change, name);
    const KeyId key = change.Make(queuesKey, KeyName(name));
    if (exists) return key;
    change.SetText(key, u"Name", name);
    change.SetText(key, u"Server", name.starts_with(u"\\\\") ? name.substr(0, name.rfind(u'\\')) : u"");
    for (const WCHAR* value : {u"Share Name", u"Location", u"Comment"}) change.SetText(key, value, u"");
    change.SetText(key, u"Print Processor", u"winprint");
    change.SetText(key, u"Datatype", u"RAW");
    change.Make(key, DATA_KEY);
    change.Make(key, u"DsDriver");
    return key;
}

HANDLE OpenQueue(const std::u16string& keyName, KeyId key, DWORD access) {
    return Printers().Add(std::make_shared<const OpenPrinter>(OpenPrinter{{Target::Queue, keyName}, key, access}));
}

std::u16string HostKey(std::u16string_view queueKeyName) { return u"Printers\\" + std::u16string(queueKeyName); }

DWORD FindPrinter(HANDLE handle, DWORD neededAccess, PrinterPointer* printer, KeyPointer* queue) {
    *printer = Printers().Find(handle).value_or(nullptr);
    if (!*printer || (*printer)->object.target != Target::Queue) return ERROR_INVALID_HANDLE;
    *queue = CurrentStore().Read((*printer)->key);
    if (!*queue) return ERROR_INVALID_HANDLE;
    return neededAccess & ~(*printer)->access ? ERROR_ACCESS_DENIED : ERROR_SUCCESS;
}

}   // namespace platform

using namespace platform;

BOOL OpenPrinterW(WCHAR* szPrinterName, HANDLE* phPrinter, PRINTER_DEFAULTSW* pDefaults) {
    return Report(Answer(__func__, [&] { return Open(szPrinterName, phPrinter, pDefaults); }));
}

BOOL ClosePrinter(HANDLE hPrinter) {
    return Report(Answer(__func__, [&] { return Printers().Remove(hPrinter) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE; }));
}

// ---- what the host decides about queues ---------------------------------------------------------------------------------

static std::u16string FullName(const host::Queue& queue) {
    if (queue.server.empty() || queue.name.starts_with(u"\\\\")) return queue.name;
    return (queue.server.starts_with(u"\\\\") ? u"" : u"\\\\") + queue.server + u"\\" + queue.name;
}

void host::AddQueue(const Queue& queue) {
    const std::u16string name = FullName(queue), keyName = KeyName(name);
    Change change(CurrentStore());
    const KeyId key = MakeQueue(change, name);
    change.SetText(key, u"Port", queue.port);
    change.SetText(key, u"Printer Driver", queue.driver);
    const KeyId rights = change.Make(HOST_ROOT, HostKey(keyName));
    change.SetNumber(rights, u"Access", queue.access);
    change.SetNumber(rights, u"Jobs", queue.jobs);
    change.Commit();
}

void host::SetAccess(const Text& queue, const Text& user, DWORD access) {
    Change change(CurrentStore());
    change.SetNumber(change.Make(HOST_ROOT, HostKey(ParseName(queue).name) + u"\\Users"), user, access);
    change.Commit();
}
