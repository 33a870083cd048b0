#include "host/Installation.h"
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include "api/StoredRecords.h"
#include "common/Handles.h"
#include "common/InstallationSecrets.h"
#include "common/PrinterLock.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "host/GivenFile.h"
#include "host/NewFile.h"
#include "host/Places.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "plugin/CModuleMgr.h"
#include "plugin/PlugInCall.h"
#include "samples/SampleNetwork.h"

namespace fs = std::filesystem;

namespace {

struct Sample {
    host::Text printer, driver, port, dataFile;
    std::vector<host::Text> otherFiles;   // beside the modules, which all have
    bool hasMailboxes = false;
};

constexpr char16_t LOCAL_PORT[] = u"LPT1:";

const Sample SAMPLES[] = {
    {u"Sample Colour", u"Sample Colour", LOCAL_PORT, u"SMPC1412.XML", {u"SMPC1412.DAT"}, true},
    {u"Sample Mono", u"Sample Mono", LOCAL_PORT, u"SMPM1120.XML", {u"SMPM1120.DAT"}},
    {u"Sample Universal",
     u"Velmora Drun Universal",
     SAMPLE_ADDRESS,
     u"QVUPD20.MDX",
     {u"QVUPD10.MDX", u"SMPUNIV.DAT", u"SMPUNIV.MDU", u"SMPUNIV.BIN"}},
};

// A file in use is replaced, never written over: a process that has it loaded keeps the old one.
void ReplaceFile(const fs::path& source, const fs::path& target) {
    NewFile file(target);
    CopyWholeFile(source, file.GetPath());
    file.TakePlace();
}

// The driver only starts it where it is.
void PutConfigurationTool(const fs::path& folder) {
    NewFile file(folder / "vact2.exe");
    WriteWholeFile(file.GetPath(), "Played by spoolhost.\n");
    file.TakePlace();
}

// Answers what the driver's own module needs beside it, whatever the model.
std::vector<host::Text> CopyDriverFiles() {
    const fs::path folder = PlatformPath(DRIVER_FOLDER);
    std::vector<host::Text> otherFiles;
    NewFile::RemoveLeftovers(folder);
    for (const auto& file : fs::directory_iterator(BuildFolder() / "modules")) {
        const fs::path name = file.path().filename();
        ReplaceFile(file, folder / name);
        const bool isNeeded = name.extension() == ".dll" || name.extension() == ".xml";   // the models' descriptions end in ".XML"
        if (isNeeded && name != DRIVER_MODULE) otherFiles.push_back(name.u16string());
    }
    PutConfigurationTool(folder);
    std::ranges::sort(otherFiles);
    return otherFiles;
}

void MakeSecrets() {
    const LONG lResult = CreateInstallationSecrets();
    if (lResult == ERROR_INVALID_DATA)
        throw std::runtime_error(std::string("A secret under HKEY_LOCAL_MACHINE\\") + DRIVER_KEY +
                                 " has the wrong form; correct or delete it.");
    if (lResult != ERROR_SUCCESS) throw PlatformError("The driver's secrets can't be stored", static_cast<DWORD>(lResult));
}

// A printer that is there already may have been given another device.
host::Text GetPort(const Sample& sample) {
    const PrinterHandle hPrinter = OpenPrinterByName(sample.printer.c_str());
    const host::Text port = hPrinter ? GetPortName(hPrinter.get()) : u"";
    return port.empty() ? sample.port : port;
}

// The spooler tells the driver of a new printer; the driver then registers its modules and stores the printer's setup.
void AnnouncePrinter(const host::Text& printer) {
    if (PrinterDriver(ToUtf8(printer)).Tell(PRINTER_EVENT_INITIALIZE)) return;
    const std::string failure = "The driver can't set up \"" + ToUtf8(printer) + "\"";
    if (!PrintHost::HasRoom(PlatformPath(DRIVER_FOLDER))) throw PlatformError(failure, ERROR_DISK_FULL);   // the driver tells no reason
    throw std::runtime_error(failure + ".");
}

// As somebody has named them at the device. Jobs are offered to them as soon as they are to go there.
void AddMailboxes(const host::Text& printer) {
    const std::string names[] = {"Reception", "Sales", "Service"};
    std::vector<VMB_ENTRY> mailboxes(std::size(names));
    for (std::size_t i = 0; i < mailboxes.size(); ++i) {
        const std::u16string name = ToPlatform(names[i]);
        std::memcpy(&mailboxes[i].wszName, name.data(), name.size() * sizeof(WCHAR));
        std::ranges::copy(names[i], mailboxes[i].szTrayName);
    }
    const auto count = static_cast<DWORD>(mailboxes.size());
    const auto settings = PrinterDriver(ToUtf8(printer)).OpenSettings();
    settings->SetPrinterRegData("ZqVMBData", REG_BINARY, mailboxes.data(), count * sizeof(VMB_ENTRY));
    settings->SetPrinterRegData("ZqVMBCount", REG_DWORD, &count, sizeof count);
}

std::string Explain(DWORD result) {
    switch (result) {
        case MODULE_PLUGINS_OFF:
            return "plug-ins are switched off for this printer";
        case MODULE_REFUSED:
            return "it is no plug-in for this driver, or keeps its settings where another one has them";
        case MODULE_NOT_STORED:
            return "the change can't be stored";
        case MODULE_NOT_FOUND:
            return "it isn't installed";
        default:
            return "error " + std::to_string(result);
    }
}

DWORD Register(CModuleMgr& modules, const std::u16string& fileName) { return modules.AddModule((DRIVER_FOLDER + fileName).c_str(), 1); }

// A plug-in removes itself, but a damaged one can't.
DWORD Unregister(CModuleMgr& modules, const std::u16string& fileName) {
    const DWORD result = modules.RemoveModule((DRIVER_FOLDER + fileName).c_str(), 1);
    if (result != MODULE_REFUSED) return result;
    const PrinterLock lock(modules.GetPrinterName());
    const auto entries = lock ? modules.ReadWholeModuleList(FEATURE_SET_LIST) : std::nullopt;
    if (!entries) return MODULE_NOT_STORED;
    const auto found = std::ranges::find_if(*entries, [&](const MODULE_REG_ENTRY& entry) {
        return IsUserPlugIn(entry) && !_wcsicmp(WidenName(entry.szCoreFileName).c_str(), fileName.c_str());
    });
    if (found == entries->end()) return MODULE_NOT_FOUND;
    const auto number = static_cast<DWORD>(found - entries->begin() + 1);
    return modules.RemoveModuleRegistryEntry(FEATURE_SET_LIST, number) ? MODULE_DONE : MODULE_NOT_STORED;
}

// In the driver's folder, where its own modules lie, too: they are no plug-ins.
std::u16string GetPlugInName(const std::string& file) {
    const std::u16string name = fs::path(file).filename().u16string();
    if (fs::exists(BuildFolder() / "modules" / fs::path(PlatformPath(DRIVER_FOLDER + name)).filename()))
        throw std::runtime_error(file + " has the name of one of the driver's own files.");
    return name;
}

void Command(const std::string& printer, const std::string& file, DWORD (*command)(CModuleMgr&, const std::u16string& fileName)) {
    const std::u16string fileName = GetPlugInName(file);
    const PrinterDriver driver(printer);   // there is such a printer
    CModuleMgr modules(ToPlatform(printer).c_str(), nullptr, FALSE);
    const DWORD result = command(modules, fileName);
    const std::vector<host::Message> messages = host::TakeMessages();   // what the driver has told already
    if (result) throw std::runtime_error(file + ": " + (messages.empty() ? Explain(result) + "." : ToUtf8(messages.back().text)));
}

}   // namespace

void LeaveOutQuickPrintPage(const std::u16string& printer) {
    WCHAR szName[] = u"QzTabOptions";
    DWORD none = 0, size = 0;
    const PrinterHandle hPrinter = OpenPrinterByName(printer.c_str(), PRINTER_ALL_ACCESS);
    if (GetPrinterDataW(hPrinter.get(), szName, nullptr, nullptr, 0, &size) == ERROR_MORE_DATA) return;   // somebody has decided it
    const DWORD result = SetPrinterDataW(hPrinter.get(), szName, REG_DWORD, reinterpret_cast<BYTE*>(&none), sizeof none);
    if (result) throw PlatformError("The settings of \"" + ToUtf8(printer) + "\" can't be stored", result);
}

void InstallPlugIn(const std::string& printer, const std::string& file) {
    OpenGivenFile(file);   // or tell why it can't be copied
    if (!fs::is_regular_file(file)) throw std::runtime_error(file + " is no ordinary file.");
    const fs::path target = PlatformPath(DRIVER_FOLDER + GetPlugInName(file));
    const NewFile former(target.string() + ".former");
    const bool isNew = !fs::exists(target);
    if (!isNew) CopyWholeFile(target, former.GetPath());
    ReplaceFile(file, target);
    try {
        Command(printer, file, Register);
    } catch (...) {
        if (isNew)
            fs::remove(target);
        else
            fs::rename(former.GetPath(), target);
        throw;
    }
}

void RemovePlugIn(const std::string& printer, const std::string& file) { Command(printer, file, Unregister); }

std::vector<std::string> InstallSamples(const std::string& root) {
    const PrintHost printHost(root, PrintHost::Root::New);
    const std::vector<host::Text> otherFiles = CopyDriverFiles();
    MakeSecrets();
    host::AddPort({.name = LOCAL_PORT, .monitor = u"Local Port", .description = u"Printer Port"});
    host::AddPort(
        {.name = SAMPLE_ADDRESS, .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = SAMPLE_ADDRESS});
    std::vector<std::string> printers;
    for (const Sample& sample : SAMPLES) {
        host::Driver driver{sample.driver, DRIVER_MODULE, sample.dataFile, DRIVER_MODULE, otherFiles};
        driver.dependentFiles.insert(driver.dependentFiles.end(), sample.otherFiles.begin(), sample.otherFiles.end());
        host::AddDriver(driver);
        host::AddQueue({.name = sample.printer, .driver = sample.driver, .port = GetPort(sample), .server = u""});
        LeaveOutQuickPrintPage(sample.printer);
        AnnouncePrinter(sample.printer);
        if (sample.hasMailboxes) AddMailboxes(sample.printer);
        printers.push_back(ToUtf8(sample.printer));
    }
    return printers;
}
