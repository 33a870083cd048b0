#include "universal/setup/NewPrinter.h"
#include <algorithm>
#include <charconv>
#include <cstring>
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "printerdata/ServerPort.h"
#include "printerdata/SnmpCredentials.h"
#include "universal/search/ModelNames.h"
#include "universal/search/NetworkDevice.h"
#include "universal/setup/TcpIpPort.h"
#include "universal/setup/UniversalModel.h"

namespace {

constexpr WCHAR SPOOLER_CHARACTERS[] = u"!\\,";
constexpr SIZE_T LONGEST_NUMBER = 8;   // behind a name

// The name itself, then with numbers from 2 on behind it.
struct NumberedName {
    explicit NumberedName(const std::u16string& name) : base(name) {
        const SIZE_T nMark = name.rfind(u" (");
        if (nMark == name.npos || !name.ends_with(u')') || name.size() - nMark > LONGEST_NUMBER) return;
        const std::string digits = NarrowByValue(std::u16string_view(name).substr(nMark + 2, name.size() - nMark - 3));
        int nFound = 0;
        const auto [pEnd, error] = std::from_chars(digits.data(), digits.data() + digits.size(), nFound);
        if (error != std::errc() || pEnd != digits.data() + digits.size() || nFound < 2) return;
        base = name.substr(0, nMark);
        nNumber = nFound;
    }
    std::u16string Get() const {   // a long one makes room for its number
        const std::u16string number = nNumber == 1 ? u"" : u" (" + WidenByValue(std::to_string(nNumber)) + u")";
        return base.substr(0, LONGEST_PRINTER_NAME - number.size()) + number;
    }

    std::u16string base;
    int nNumber = 1;
};

std::u16string NameOnServer(const std::u16string& server, const std::u16string& name) {
    return server.empty() ? name : server + u'\\' + name;
}

void SkipTakenNames(const std::u16string& server, NumberedName& name) {
    while (OpenPrinterByName(NameOnServer(server, name.Get()).c_str())) ++name.nNumber;
}

bool BindToDevice(CPrinterData& added, CPrinterData& universal, const NewPrinter& printer, const std::u16string& portName) {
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
        {"UniversalMDXFile", FindModelFile(universal, NarrowName(printer.model.c_str()), printer.bColour)},
        {"UniversalModelName", printer.model},
        {"UniversalLastKnownPrinterName", printer.model},
        {"UniversalLastKnownPrinterPort", portName},
    };
    if (!universal.IsDeviceVerified()) NoteDevicePort(added, true);
    return std::ranges::all_of(numbers, [&](const auto& number) { return added.WritePrinterNumber(number.szName, number.dwValue); }) &&
           std::ranges::all_of(texts, [&](const auto& text) { return added.WritePrinterText(text.szName, text.value); });
}

void CopySnmpSettings(CPrinterData& added, CPrinterData& universal) {
    constexpr char VALUE[] = "SNMPSetting";
    std::vector<BYTE> settings = universal.ReadPrinterValue(VALUE).Take().value_or(std::vector<BYTE>());
    if (!settings.empty()) added.SetPrinterRegData(VALUE, REG_SZ, settings.data(), static_cast<DWORD>(settings.size()));
    WipeMemory(settings.data(), settings.size());
}

void CopyPrintManagement(CPrinterData& added, CPrinterData& universal) {
    const PRINTER_SETUP* const pFrom = universal.ViewPrinterSetup();
    PRINTER_SETUP* const pTo = pFrom && pFrom->bPolicyManagerInstalled ? added.GetSetupToChange() : nullptr;
    if (!pTo) return;
    const auto copy = [&](auto... fields) { (std::memcpy(&(pTo->*fields), &(pFrom->*fields), sizeof(pTo->*fields)), ...); };
    copy(&PRINTER_SETUP::bPolicyManagerInstalled, &PRINTER_SETUP::bPolicyManagerOn, &PRINTER_SETUP::wszPolicyManagerUser,
         &PRINTER_SETUP::wszPolicyManagerPassword, &PRINTER_SETUP::wszPolicyManagerServer, &PRINTER_SETUP::szPolicyManagerPort,
         &PRINTER_SETUP::bPolicyNotify, &PRINTER_SETUP::dwPolicyNotifyMode, &PRINTER_SETUP::dwPolicyAuthMode);
    added.SavePrinterSetup();
}

struct AddedPrinter {
    PrinterHandle hPrinter;   // null: the spooler refused it
    std::u16string name;      // with its server's
};

// Another program may take the free name first.
AddedPrinter AddToSpooler(CPrinterData& universal, const std::u16string& wantedName, std::u16string portName) {
    std::u16string server = GetClusterServer(universal), driverName = universal.GetDriverName(), processor = u"winprint";
    for (NumberedName free(wantedName);; ++free.nNumber) {
        SkipTakenNames(server, free);
        std::u16string name = free.Get();
        PRINTER_INFO_2W info{};
        info.pPrinterName = name.data();
        info.pPortName = portName.data();
        info.pDriverName = driverName.data();
        info.pPrintProcessor = processor.data();
        PrinterHandle hPrinter(AddPrinterW(server.empty() ? nullptr : server.data(), 2, reinterpret_cast<BYTE*>(&info)));
        if (hPrinter || GetLastError() != ERROR_PRINTER_ALREADY_EXISTS) return {std::move(hPrinter), NameOnServer(server, name)};
    }
}

}   // namespace

bool IsValidPrinterName(const std::u16string& name) {
    return name.size() <= LONGEST_PRINTER_NAME && name.find_first_of(SPOOLER_CHARACTERS) == name.npos &&
           std::ranges::none_of(name, IsControlCharacter);
}

std::u16string GetDefaultPrinterName(CPrinterData& universal, const std::u16string& model) {
    std::u16string name = GetPrinterNameForModel(universal, model) + (IsPartnerBrand(universal) ? u" QZ" : u"");
    std::erase_if(name, [](WCHAR c) { return !IsValidPrinterName({c}); });   // devices tell what they like
    name = TrimSpaces(name.substr(0, LONGEST_PRINTER_NAME - LONGEST_NUMBER), Spaces::Plain);
    if (name.empty()) return name;
    NumberedName free(name);
    SkipTakenNames(GetClusterServer(universal), free);
    return free.Get();
}

std::u16string AddPrinterForDevice(CPrinterData& universal, const NewPrinter& wanted) {
    NewPrinter printer = wanted;
    printer.name = TrimSpaces(wanted.name, Spaces::Plain);
    if (printer.name.empty() || !IsValidPrinterName(printer.name)) return {};
    // Under print management jobs go through its port, whatever the device.
    if (universal.IsDeviceVerified()) printer.port = printer.address = WidenText(universal.GetTPHPortName(), CP_UTF8);

    const SnmpCredentials credentials = SnmpCredentials::Read(universal);
    const std::u16string community = WidenText(credentials.readCommunity, GetTextCodePage()),
                         portName = !printer.port.empty()
                                        ? printer.port
                                        : FindPortToDevice(universal, GetPortNameForDevice(printer.address), printer.address);
    if (!PortExists(universal, portName)) AddStandardTcpIpPort(universal, portName, printer.address, community);
    const auto [hPrinter, name] = AddToSpooler(universal, printer.name, portName);
    if (!hPrinter) return {};

    CPrinterData added;
    if (!added.Setup(hPrinter.get(), name.c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr) ||
        !BindToDevice(added, universal, printer, portName)) {
        DeletePrinter(hPrinter.get());   // without its device it would be another universal one
        return {};
    }
    if (credentials.bVersion3 || community != u"public") CopySnmpSettings(added, universal);
    CopyPrintManagement(added, universal);
    return name;
}
