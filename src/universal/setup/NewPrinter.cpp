#include "universal/setup/NewPrinter.h"
#include <cstring>
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "modeldata/ModelTests.h"
#include "universal/search/ModelNames.h"
#include "universal/search/NetworkDevice.h"
#include "universal/search/SnmpCredentials.h"
#include "universal/setup/TcpIpPort.h"

namespace {

constexpr WCHAR SPOOLER_CHARACTERS[] = u"!\\,";

std::u16string FindFreeName(const std::u16string& server, const std::u16string& name) {
    const std::u16string prefix = server.empty() ? u"" : server + u'\\';
    std::u16string candidate = name;
    for (int nNumber = 2; OpenPrinterByName((prefix + candidate).c_str()); ++nNumber)
        candidate = name + u" (" + WidenName(std::to_string(nNumber)) + u")";
    return candidate;
}

// A file that serves many models is chosen by the new device, not by the universal printer's.
std::u16string GetModelFile(CPrinterData& universal, const NewPrinter& printer) {
    constexpr char FILES_FOR_MANY[] = "QVUPD";
    std::string file = universal.GetMDXNameFromData(NarrowName(printer.model.c_str()).c_str());
    if (file.find(FILES_FOR_MANY) != file.npos)
        file = GetUniversalModelFileName(GetPartnerBrand(universal.GetModelHeader()), printer.bColour);
    return (file.find('\\') == file.npos ? universal.GetDriverDirectory() : u"") + WidenName(file.c_str());
}

void BindToDevice(CPrinterData& added, CPrinterData& universal, const NewPrinter& printer) {
    const struct {
        const char* szName;
        DWORD dwValue;
    } numbers[] = {
        {"UniversalDriverOFF", TRUE},        {"UniversalDriverColorMode", printer.bColour}, {"UniversalDriverInstalled", TRUE},
        {"UniversalCalledOnceByApp", FALSE}, {"UniversalCalledOnceByPrintProp", FALSE},     {"UniversalVelmoraDevice", TRUE},
    };
    const struct {
        const char* szName;
        std::u16string value;
    } texts[] = {
        {"UniversalMDXFile", GetModelFile(universal, printer)},
        {"UniversalModelName", printer.model},
        {"UniversalLastKnownPrinterName", printer.model},
        {"UniversalLastKnownPrinterPort", printer.address},
    };
    for (const auto& [szName, dwValue] : numbers) added.WritePrinterNumber(szName, dwValue);
    for (const auto& [szName, value] : texts) added.WritePrinterText(szName, value);
}

void CopySnmpSettings(CPrinterData& added, CPrinterData& universal) {
    constexpr char VALUE[] = "SNMPSetting";
    std::vector<BYTE> settings = universal.ReadPrinterValue(VALUE).Take().value_or(std::vector<BYTE>());
    if (!settings.empty()) added.SetPrinterRegData(VALUE, REG_SZ, settings.data(), static_cast<DWORD>(settings.size()));
    WipeMemory(settings.data(), settings.size());
}

void CopyPrintManagement(CPrinterData& added, CPrinterData& universal) {
    const PRINTER_SETUP* const pFrom = universal.GetPrinterSetup();
    PRINTER_SETUP* const pTo = pFrom && pFrom->bPolicyManagerInstalled ? added.GetPrinterSetup() : nullptr;
    if (!pTo) return;
    const auto copy = [&](auto... fields) { (std::memcpy(&(pTo->*fields), &(pFrom->*fields), sizeof(pTo->*fields)), ...); };
    copy(&PRINTER_SETUP::bPolicyManagerInstalled, &PRINTER_SETUP::bPolicyManagerOn, &PRINTER_SETUP::wszPolicyManagerUser,
         &PRINTER_SETUP::wszPolicyManagerPassword, &PRINTER_SETUP::wszPolicyManagerServer, &PRINTER_SETUP::szPolicyManagerPort,
         &PRINTER_SETUP::bPolicyNotify, &PRINTER_SETUP::dwPolicyNotifyMode, &PRINTER_SETUP::dwPolicyAuthMode);
    added.SavePrinterSetup();
}

PrinterHandle AddToSpooler(CPrinterData& universal, const std::u16string& wantedName, std::u16string portName) {
    std::u16string server = GetClusterServer(universal), name = FindFreeName(server, wantedName), driverName = universal.GetDriverName(),
                   processor = u"winprint";
    PRINTER_INFO_2W info{};
    info.pPrinterName = name.data();
    info.pPortName = portName.data();
    info.pDriverName = driverName.data();
    info.pPrintProcessor = processor.data();
    return PrinterHandle(AddPrinterW(server.empty() ? nullptr : server.data(), 2, reinterpret_cast<BYTE*>(&info)));
}

}   // namespace

bool IsValidPrinterName(const std::u16string& name) { return name.find_first_of(SPOOLER_CHARACTERS) == name.npos; }

std::u16string GetDefaultPrinterName(CPrinterData& universal, const std::u16string& model) {
    std::u16string name = GetPrinterNameForModel(universal, NarrowName(model.c_str())) + (IsPartnerBrand(universal) ? u" QZ" : u"");
    std::erase_if(name, [](WCHAR c) { return !IsValidPrinterName({c}); });   // devices tell what they like
    name = TrimSpaces(name, Spaces::Plain);
    return name.empty() ? name : FindFreeName(GetClusterServer(universal), name);
}

std::u16string AddPrinterForDevice(CPrinterData& universal, const NewPrinter& wanted) {
    NewPrinter printer = wanted;
    printer.name = TrimSpaces(wanted.name, Spaces::Plain);
    if (printer.name.empty() || !IsValidPrinterName(printer.name)) return {};
    // Under print management jobs go through its port, whatever the device.
    if (universal.IsDeviceVerified()) printer.address = WidenName(universal.GetTPHPortName());

    const SnmpCredentials credentials = SnmpCredentials::Read(universal);
    const std::u16string portName = GetPortNameForDevice(printer.address), community = WidenDeviceText(credentials.readCommunity);
    if (!PortExists(universal, portName)) AddStandardTcpIpPort(universal, portName, printer.address, community);
    const PrinterHandle hPrinter = AddToSpooler(universal, printer.name, portName);
    if (!hPrinter) return {};

    const std::u16string name = GetPrinterName(hPrinter.get());
    CPrinterData added;
    if (!added.Setup(hPrinter.get(), name.c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr)) return name;
    BindToDevice(added, universal, printer);
    if (credentials.bVersion3 || community != u"public") CopySnmpSettings(added, universal);
    CopyPrintManagement(added, universal);
    return name;
}
