/*
 * Keeps the installed drivers as registry keys, one for each driver, and describes a printer's
 * driver to callers. Start finds the key above them all, on which both FindDriver and
 * host::AddDriver rely, so it has to run before them. Describe goes from the handle to the queue,
 * from the queue's "Printer Driver" text to the driver's key, and packs the answer with an
 * InfoBlock. The keys hold bare file names; the driver folder is put before them only when they
 * are read.
 */
#include "platform/spooler/Drivers.h"
#include "platform/base/HostParts.h"
#include "platform/base/SameName.h"
#include "platform/host.h"
#include "platform/registry.h"
#include "platform/registry/KeyTable.h"
#include "platform/spooler/InfoBlock.h"
#include "platform/spooler/Printers.h"

namespace platform {
namespace {

constexpr DWORD DRIVER_VERSION = 3;
constexpr std::u16string_view ENVIRONMENT = u"Windows ARM64";
constexpr std::u16string_view DRIVER_FOLDER = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";

// 0 until Start has run.
KeyId driversKey = 0;   // of the running host

void Start() { driversKey = EnsureKey(MACHINE_ROOT, std::u16string(PRINT_KEY) + u"Environments\\Windows ARM64\\Drivers\\Version-3"); }

const RegisterPart part({"drivers", 20, Start, nullptr, nullptr});

std::u16string InDriverFolder(const std::u16string& fileName) { return std::u16string(DRIVER_FOLDER) + fileName; }

// Names in a list end with a zero each, and the list with an empty name.
std::u16string DependentPaths(const Key& driver) {
    const Value* files = driver.FindValue(u"Dependent Files");
    std::u16string paths;
    if (!files) return paths;
    // Copied into a text of its own, as the stored bytes need not be aligned for WCHAR.
    std::u16string names(files->data.size() / sizeof(WCHAR), u'\0');
    std::memcpy(names.data(), files->data.data(), names.size() * sizeof(WCHAR));
    // Ends at the empty name or at the end of the data, whichever comes first. "a.dll", zero,
    // "b.dll", zero, zero gives two paths.
    for (std::u16string_view rest = names; !rest.empty() && rest[0];) {
        const std::u16string_view name = rest.substr(0, rest.find(u'\0'));
        ((paths += DRIVER_FOLDER) += name) += u'\0';
        // The last name may lack its zero: with 5 characters left and a name of 5, removing 6
        // would go past the end.
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
    }
    // Each path has its zero, but the list's own is missing here: InfoBlock::Text adds it. Without
    // files a single zero remains.
    return paths;
}

// Fills the records of level 2 and level 3. The block starts out zeroed, so members that are not
// set, such as pMonitorName, stay null.
template<class Info>
DWORD DescribeFiles(const Key& driver, BYTE* buffer, DWORD size, DWORD* needed) {
    InfoBlock<Info> block;
    Info& info = block[0];
    const auto addFile = [&](WCHAR*& member, const WCHAR* value) {
        const std::u16string file = driver.Text(value);
        // A file that the driver doesn't name leaves a null pointer; otherwise the caller would
        // get the bare folder as if it were a file.
        if (!file.empty()) block.Text(member, InDriverFolder(file));
    };
    info.cVersion = DRIVER_VERSION;
    block.Text(info.pName, driver.name);
    block.Text(info.pEnvironment, ENVIRONMENT);
    addFile(info.pDriverPath, u"Driver");
    addFile(info.pDataFile, u"Data File");
    addFile(info.pConfigFile, u"Configuration File");
    // True only for DRIVER_INFO_3W, as DRIVER_INFO_2W has no such member and the lines inside
    // wouldn't compile for it.
    if constexpr (requires { info.pHelpFile; }) {
        addFile(info.pHelpFile, u"Help File");
        block.Text(info.pDependentFiles, DependentPaths(driver));
    }
    return block.Write(buffer, size, needed);
}

// The size is zeroed first, so that after a failure other than a small buffer the caller doesn't
// take an old number for the size needed. The pointer must therefore not be null.
DWORD Describe(HANDLE handle, const WCHAR* environment, DWORD level, BYTE* buffer, DWORD size, DWORD* needed) {
    *needed = 0;
    std::shared_ptr<const OpenPrinter> printer;
    KeyPointer queue;
    const DWORD code = FindPrinter(handle, 0, &printer, &queue);
    if (code != ERROR_SUCCESS) return code;
    // Null stands for the environment of this host, the only one there is.
    if (environment && !IsSameName(environment, ENVIRONMENT)) return ERROR_INVALID_ENVIRONMENT;
    const KeyPointer driver = FindDriver(CurrentStore(), queue->Text(u"Printer Driver"));
    if (!driver) return ERROR_UNKNOWN_PRINTER_DRIVER;

    switch (level) {
        case 1: {
            InfoBlock<DRIVER_INFO_1W> block;
            block.Text(block[0].pName, driver->name);
            return block.Write(buffer, size, needed);
        }
        case 2:
            return DescribeFiles<DRIVER_INFO_2W>(*driver, buffer, size, needed);
        case 3:
            return DescribeFiles<DRIVER_INFO_3W>(*driver, buffer, size, needed);
        default:
            return ERROR_INVALID_LEVEL;
    }
}

}   // namespace

// A queue without a driver has an empty text here, which is answered with null without a search.
KeyPointer FindDriver(KeyReader& store, std::u16string_view name) { return name.empty() ? nullptr : store.Get(driversKey, name); }

}   // namespace platform

using namespace platform;

BOOL GetPrinterDriverW(HANDLE hPrinter, WCHAR* szEnvironment, DWORD dwLevel, BYTE* pInfo, DWORD cbInfo, DWORD* pcbNeeded) {
    return Report(Answer(__func__, [&] { return Describe(hPrinter, szEnvironment, dwLevel, pInfo, cbInfo, pcbNeeded); }));
}

// File names are to be given without a folder, as DescribeFiles puts DRIVER_FOLDER before them.
// All values are set in one Change and committed together.
void host::AddDriver(const Driver& driver) {
    std::u16string files;
    for (const Text& file : driver.dependentFiles) files += file + u'\0';
    // Closes the list. "a" and "b" make 5 units with their zeros, stored as 10 bytes.
    files += u'\0';
    Change change(CurrentStore());
    const KeyId key = change.Make(driversKey, driver.name);
    change.SetText(key, u"Driver", driver.driverFile);
    change.SetText(key, u"Data File", driver.dataFile);
    change.SetText(key, u"Configuration File", driver.configFile);
    change.Set(key, u"Dependent Files", REG_MULTI_SZ, std::span(reinterpret_cast<const BYTE*>(files.data()), files.size() * sizeof(WCHAR)));
    change.Commit();
}
