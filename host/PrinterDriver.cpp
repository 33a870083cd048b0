#include "host/PrinterDriver.h"
#include <algorithm>
#include <filesystem>
#include "api/PrivateBlocks.h"
#include "common/PrinterLock.h"
#include "host/PlatformText.h"
#include "host/PrinterList.h"
#include "modeldata/ModelTests.h"
#include "printerdata/RecordChanges.h"

namespace {

constexpr std::size_t LONG_NAME = 64, BIN_NAME = 24;   // characters of an entry in the lists of names

template<class Function>
Function FindNeeded(const LoadedModule& module, const char* name) {
    auto* const function = module.Find<Function>(name);
    if (!function) throw std::runtime_error("The printer's driver doesn't export " + std::string(name) + ".");
    return function;
}

void CheckDriverFile(const WCHAR* path) {
    if (!std::filesystem::exists(PlatformPath(path)))
        throw std::runtime_error("The printer's driver lacks its file " + ToUtf8(path) + "; 'spoolhost install' puts it there.");
}

// Without one of its files a driver may still answer, but not for this printer as it is.
std::u16string FindDriverModule(HANDLE hPrinter) {
    DWORD size = 0;
    GetPrinterDriverW(hPrinter, nullptr, 3, nullptr, 0, &size);
    std::vector<BYTE> info(size);
    if (!GetPrinterDriverW(hPrinter, nullptr, 3, info.data(), size, &size))
        throw PlatformError("The printer's driver can't be found", GetLastError());
    const auto& driver = *reinterpret_cast<const DRIVER_INFO_3W*>(info.data());
    for (const WCHAR* path : {driver.pConfigFile, driver.pDriverPath, driver.pDataFile}) CheckDriverFile(path);
    for (const WCHAR* path = driver.pDependentFiles; path && *path; path += wcslen(path) + 1) CheckDriverFile(path);
    return driver.pConfigFile;
}

std::runtime_error UnknownPrinter(const std::string& printer) {
    std::string known;
    for (const std::string& name : ListPrinters()) known += (known.empty() ? "; there are '" : ", '") + name + "'";
    return std::runtime_error("There is no printer '" + printer + "'" + known + ".");
}

}   // namespace

PrinterDriver::PrinterDriver(const std::string& printer) : m_printer(ToPlatform(printer)) {
    m_hPrinter = OpenPrinterByName(m_printer.c_str());
    if (!m_hPrinter) {
        if (GetLastError() == ERROR_INVALID_PRINTER_NAME) throw UnknownPrinter(printer);
        throw PlatformError("Can't open the printer '" + printer + "'", GetLastError());
    }
    const std::u16string name = GetPrinterName(GetHandle());   // locks go by it; what was typed may differ in its case
    if (!name.empty()) m_printer = name;
    m_module = std::make_unique<LoadedModule>(FindDriverModule(GetHandle()));
    m_pfnDocumentProperties = FindNeeded<PFN_DRVDOCUMENTPROPERTYSHEETS>(*m_module, "DrvDocumentPropertySheets");
    m_pfnCapabilities = FindNeeded<PFN_DRVDEVICECAPABILITIES>(*m_module, "DrvDeviceCapabilities");
    m_pfnConvert = FindNeeded<PFN_DRVCONVERTDEVMODE>(*m_module, "DrvConvertDevMode");
    m_pfnPrinterEvent = FindNeeded<PFN_DRVPRINTEREVENT>(*m_module, "DrvPrinterEvent");
    m_pfnUpgrade = FindNeeded<PFN_DRVUPGRADEPRINTER>(*m_module, "DrvUpgradePrinter");
}

DeviceMode PrinterDriver::CallDocumentProperties(DEVMODEW* pGiven) {
    DOCUMENTPROPERTYHEADER header{};
    header.cbSize = sizeof header;
    header.hPrinter = GetHandle();
    header.pszPrinterName = m_printer.data();
    header.pdmIn = pGiven;
    const auto call = [&] { return m_pfnDocumentProperties(nullptr, reinterpret_cast<LPARAM>(&header)); };
    const LONG size = call();
    if (size < static_cast<LONG>(sizeof(DEVMODEW))) throw std::runtime_error("The driver doesn't tell the printer's settings.");
    DeviceMode answer(size);
    header.pdmOut = answer.Get();
    header.cbOut = answer.Size();
    header.fMode = DM_OUT_BUFFER | (pGiven ? DM_IN_BUFFER : 0);
    if (call() <= 0) throw std::runtime_error("The driver refuses the settings.");
    return answer;
}

DeviceMode PrinterDriver::GetUserSettings() { return CallDocumentProperties(nullptr); }
DeviceMode PrinterDriver::Correct(DeviceMode wanted) { return CallDocumentProperties(wanted.Get()); }

void PrinterDriver::StoreUserSettings(DeviceMode settings) {
    PRINTER_INFO_9W info{settings.Get()};
    if (!SetPrinterW(GetHandle(), 9, reinterpret_cast<BYTE*>(&info), 0))
        throw PlatformError("The settings can't be stored", GetLastError());
}

void PrinterDriver::ChangeUserSettings(const std::function<DeviceMode()>& change) {
    const PrinterLock lock((m_printer + u"\\Preferences").c_str());
    if (!lock) throw std::runtime_error("Another program is changing the printer's settings; try again later.");
    StoreUserSettings(change());
}

std::vector<BYTE> PrinterDriver::GetStoredUserSettings() const {
    DWORD size = 0;
    GetPrinterW(GetHandle(), 9, nullptr, 0, &size);
    std::vector<BYTE> info(size);
    if (!GetPrinterW(GetHandle(), 9, info.data(), size, &size)) throw PlatformError("The settings can't be read", GetLastError());
    const DEVMODEW* const stored = reinterpret_cast<const PRINTER_INFO_9W*>(info.data())->pDevMode;
    return stored ? CopyDevMode(stored) : std::vector<BYTE>();
}

void PrinterDriver::AskForUserSettings(const Question& ask) {
    const std::vector<BYTE> storedBefore = GetStoredUserSettings();
    DeviceMode before = Correct(GetUserSettings()), after = before;   // what the driver adds isn't the person's change
    if (!ask(before, after)) return;
    ChangeUserSettings([&] {
        if (GetStoredUserSettings() == storedBefore) return std::move(after);
        DeviceMode settings = GetUserSettings();
        CarryChanges(*OpenSettings(), *before, *after, *settings);
        return Correct(std::move(settings));
    });
}

DeviceMode PrinterDriver::Convert(DeviceMode given) {
    LONG size = 0;
    m_pfnConvert(m_printer.data(), nullptr, nullptr, &size, CDM_DRIVER_DEFAULT);
    DeviceMode answer(size);
    for (const DWORD mode : {CDM_DRIVER_DEFAULT, CDM_CONVERT})   // the first tells what a device mode of this driver looks like
        if (!m_pfnConvert(m_printer.data(), given.Get(), answer.Get(), &size, mode))
            throw PlatformError("The driver can't convert these settings", GetLastError());
    return answer;
}

DWORD PrinterDriver::Ask(WORD wCapability, void* pOutput) {
    const DWORD answer = m_pfnCapabilities(GetHandle(), m_printer.data(), wCapability, pOutput, nullptr);
    if (answer == DC_ERROR) throw std::runtime_error("The driver doesn't tell what the printer can do.");
    return answer;
}

template<class Value>
std::vector<NamedValue> PrinterDriver::GetNamedValues(WORD wValues, WORD wNames, std::size_t nameLength) {
    const std::vector<Value> values = AskList<Value>(wValues);
    std::vector<WCHAR> names(Ask(wNames) * nameLength);
    if (values.size() * nameLength != names.size()) throw std::runtime_error("The driver's lists don't fit together.");
    if (values.empty()) return {};
    Ask(wNames, names.data());
    std::vector<NamedValue> list;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const std::u16string_view entry(&names[i * nameLength], nameLength);
        list.push_back({ToUtf8(std::u16string(entry.substr(0, entry.find(u'\0')))), static_cast<LONG>(values[i])});
    }
    return list;
}

std::vector<NamedValue> PrinterDriver::GetPapers() { return GetNamedValues<WORD>(DC_PAPERS, DC_PAPERNAMES, LONG_NAME); }
std::vector<NamedValue> PrinterDriver::GetSources() { return GetNamedValues<WORD>(DC_BINS, DC_BINNAMES, BIN_NAME); }
std::vector<NamedValue> PrinterDriver::GetMediaTypes() { return GetNamedValues<DWORD>(DC_MEDIATYPES, DC_MEDIATYPENAMES, LONG_NAME); }

std::vector<NamedValue> PrinterDriver::GetResolutions() {
    std::vector<NamedValue> list;
    for (const POINT resolution : AskList<POINT>(DC_ENUMRESOLUTIONS))
        if (std::ranges::find(list, resolution.x, &NamedValue::value) == list.end())
            list.push_back({std::to_string(resolution.x) + " dpi", resolution.x});
    return list;
}

LONG PrinterDriver::GetMostCopies() { return static_cast<LONG>(Ask(DC_COPIES)); }

SIZE PrinterDriver::GetPaperExtent(WORD wCapability) {
    const DWORD extent = Ask(wCapability);
    return {LOWORD(extent), HIWORD(extent)};
}

bool PrinterDriver::Tell(int nEvent) { return m_pfnPrinterEvent(m_printer.data(), nEvent, 0, 0); }

bool PrinterDriver::Upgrade() {
    DRIVER_UPGRADE_INFO_1 info{m_printer.data(), nullptr};
    return m_pfnUpgrade(1, reinterpret_cast<BYTE*>(&info));
}

std::unique_ptr<CPrinterData> PrinterDriver::OpenSettings() {
    auto settings = std::make_unique<CPrinterData>();
    if (!settings->Setup(nullptr, m_printer.c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr))
        throw std::runtime_error("The driver can't read the printer's settings.");
    settings->SetUniversalDriver(IsUniversalDriverName(settings->GetDriverName()));
    return settings;
}
