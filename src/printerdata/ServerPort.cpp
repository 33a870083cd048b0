#include "printerdata/ServerPort.h"
#include "api/StoredRecords.h"
#include "common/Clock.h"
#include "common/DebugLog.h"
#include "common/PrinterLock.h"
#include "common/Reachability.h"
#include "common/TextConvert.h"
#include "plugin/DeviceObjects.h"
#include "printerdata/PortAddress.h"
#include "printerdata/SnmpCredentials.h"
#include "settings/JobRules.h"

namespace {

// Answers of IsTPHServerPort.
constexpr DWORD DEVICE_PORT = 0, SERVER_PORT = 1, NO_TCP_PORT = 2, NOT_APPLICABLE = 0xFFFFFFFF;

constexpr char DEVICE_NOTE_VALUE[] = "UniversalDeviceNote";

bool IsPrintManagementUsed(const PRINTER_SETUP* pSetup) { return pSetup && IsPolicyManagerUsed(*pSetup); }

// The monitor's description of ports that lead to the print-management product.
const WCHAR* GetTPHPortDescription(const MD_BASE* pBase) {
    return pBase && pBase->Flags1.OEM_ID ? u"Cintra Port" : u"VELMORA Tern Print Hub Port";
}

bool IsHubPort(CPrinterData& printer, const std::u16string& portName) {
    const std::optional<SpoolerPort> port = FindPort(portName);
    return port && port->description == GetTPHPortDescription(printer.GetModelHeader());
}

// As it is noted. In doubt a host counts as a server: the one that the setup names can't be found, and the host is mute, or nobody is
// there who could answer.
enum class Finding : WCHAR { Device = u'-', Server = u'+', Mute = u'!', Silent = u'?' };
bool IsInDoubt(Finding finding) { return finding == Finding::Mute || finding == Finding::Silent; }

struct Place {
    std::u16string portName, host, server;   // the latter: as the printer's setup names it, or empty

    std::u16string Describe(Finding finding) const { return portName + u' ' + host + u' ' + server + u' ' + static_cast<WCHAR>(finding); }
    // A named server that can't be found is looked for again the next day: who was at home may be in the office.
    std::u16string DescribeToday(Finding finding) const {
        constexpr ULONGLONG DAY = 24 * 36'000'000'000;
        const bool bLooksAgain = IsInDoubt(finding) && !server.empty();
        return Describe(finding) + (bLooksAgain ? WidenByValue(std::to_string(GetSystemTicks() / DAY)) : u"");
    }
};

DWORD GetAnswer(Finding finding) { return finding == Finding::Device ? DEVICE_PORT : SERVER_PORT; }

// For this user, whose print-management client reads the port and the answer. The place tells what else they go by.
void NoteFinding(CPrinterData& printer, const Place& place, Finding finding) {
    WCHAR szPort[130] = {};
    StringCchCopyW(szPort, std::size(szPort), place.portName.c_str());
    const std::u16string described = place.DescribeToday(finding);
    const DWORD dwAnswer = GetAnswer(finding);
    printer.SetUserReg("PortName", szPort, REG_SZ, sizeof szPort);
    printer.SetUserReg("IsTPHServerPort", &dwAnswer, REG_DWORD, sizeof dwAnswer);
    printer.SetUserReg("PortPlace", described.c_str(), REG_SZ, static_cast<DWORD>((described.size() + 1) * sizeof(WCHAR)));
}

std::optional<Finding> ReadFinding(const Place& place, const std::u16string& described) {
    for (const Finding finding : {Finding::Device, Finding::Server, Finding::Mute, Finding::Silent})
        if (described.starts_with(place.Describe(finding))) return finding;
    return {};
}

// A print-management server has no model, and is silent. Nothing: nobody can ask.
std::optional<Finding> AskHost(CPrinterData& printer, const Place& place, const std::u16string& address) {
    const DiscoveryDll discovery(printer.GetDriverDirectory());
    if (!discovery) return {};
    const SnmpCredentials credentials = SnmpCredentials::Read(printer);
    const auto hasModel = [&] { return !credentials.Ask(discovery, address, OID_MAKER_MODEL, SNMP_PORT_TEST).value_or("").empty(); };
    if (hasModel()) return Finding::Device;
    if (!PingDevice(address, SHORT_ECHO)) return Finding::Silent;
    if (hasModel()) return Finding::Device;   // the first answer may have got lost
    return place.server.empty() ? Finding::Server : Finding::Mute;
}

// In this order: looking up names and asking who is silent take their time. The named server stays one also where somebody has typed its
// address to choose a device.
std::optional<Finding> Find(CPrinterData& printer, const Place& place, const std::optional<Finding>& noted, bool bDoubted) {
    if (_wcsicmp(place.host.c_str(), place.server.c_str()) == 0) return Finding::Server;
    const auto isChosen = [&] { return ReadDeviceNote(printer, place.host).value_or(DEVICE_NOTE{}).bNoServer != FALSE; };
    const bool bInDoubt = noted && IsInDoubt(*noted);
    if ((place.server.empty() || bInDoubt) && isChosen()) return Finding::Device;
    if (noted && !(bInDoubt && bDoubted)) return noted;
    const std::u16string address = FindHostAddress(place.host);
    const bool bFound = IsAddressText(address.c_str());
    const std::optional<bool> bNamed = bFound && !place.server.empty() ? IsSameHost(place.host, place.server) : std::nullopt;
    if (bNamed) return *bNamed ? Finding::Server : Finding::Device;
    if (isChosen()) return Finding::Device;
    if (!bFound) return Finding::Silent;
    // Where the setup names a server, one that was off isn't asked before it is on.
    const bool bWorthAsking = !noted || place.server.empty() || (noted == Finding::Silent && PingDevice(address, SHORT_ECHO));
    return bWorthAsking ? AskHost(printer, place, address) : noted;
}

DWORD TestServerPort(CPrinterData& printer, const std::u16string& portName, bool bDoubted) {
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    if (!IsPrintManagementUsed(pSetup)) return NOT_APPLICABLE;
    const std::optional<SpoolerPort> port = FindPort(portName);
    if (!port || port->description.empty()) return NOT_APPLICABLE;
    if (!port->IsTcpIp()) return NO_TCP_PORT;

    const Place place{portName, FindDeviceHost(printer, portName), STORED_TEXT(pSetup->wszPolicyManagerServer)};
    const std::u16string described = printer.ReadUserValue("PortPlace").GetText().value_or(u"");
    const std::optional<Finding> noted = ReadFinding(place, described);
    const std::optional<Finding> found = Find(printer, place, noted, bDoubted || (noted && described != place.DescribeToday(*noted)));
    if (!found) return NOT_APPLICABLE;
    if (described != place.DescribeToday(*found)) NoteFinding(printer, place, *found);
    return GetAnswer(*found);
}

// Former drivers noted nothing but the last known port of a device that somebody had chosen. For a printer that was saved for one device,
// it may be the server's port.
bool IsLastKnownDevice(CPrinterData& printer, const std::u16string& host) {
    const std::u16string port = ReadLastKnownPort(printer);
    return !port.empty() && !printer.GetUniversalDriverOFF() && FindDeviceHost(printer, port) == host;
}

}   // namespace

std::u16string ReadLastKnownPort(CPrinterData& printer) {
    return printer.ReadPrinterValue("UniversalLastKnownPrinterPort").GetText().value_or(u"");
}

std::optional<DEVICE_NOTE> ReadDeviceNote(CPrinterData& printer, const std::u16string& host) {
    std::optional<DEVICE_NOTE> note = printer.ReadPrinterValue(DEVICE_NOTE_VALUE).Get<DEVICE_NOTE>();
    if (!note || STORED_TEXT(note->wszHost) == host) return note;
    note = DEVICE_NOTE{};
    note->bNoServer = IsLastKnownDevice(printer, host);
    std::memcpy(&note->wszHost, host.data(), std::min<SIZE_T>(host.size(), MAX_PATH - 1) * sizeof(WCHAR));
    return note;
}

void ChangeDeviceNote(CPrinterData& printer, const std::u16string& host, const std::function<void(DEVICE_NOTE&)>& change) {
    const PrinterLock lock(printer.GetLockName());
    std::optional<DEVICE_NOTE> note = ReadDeviceNote(printer, host);
    if (!lock || !note) return;
    change(*note);
    printer.SetPrinterRegData(DEVICE_NOTE_VALUE, REG_BINARY, &*note, sizeof *note);
}

void NoteDevicePort(CPrinterData& printer, bool bCertain) {
    // Else nobody knows whether it leads to one: print management isn't in use yet, or the device was chosen behind a server.
    const BOOL bNoServer = bCertain || (IsPrintManagementUsed(printer.ViewPrinterSetup()) && !printer.IsDeviceVerified());
    const std::u16string portName = GetPortName(printer.GetPrinterHandle());
    if (portName.empty()) return;
    ChangeDeviceNote(printer, FindDeviceHost(printer, portName), [=](DEVICE_NOTE& note) { note.bNoServer |= bNoServer; });
}

BOOL CPrinterData::IsTPHPort() {
    DebugLogPrint("CPrinterData::IsTPHPort()");
    if (!IsPrintManagementUsed(ViewPrinterSetup())) {
        DebugLogPrint("CPrinterData::IsTPHPort() is FALSE");
        return FALSE;
    }
    return EnsurePrinterHandle() && IsHubPort(*this, GetPortName(m_hPrinter));
}

BOOL CPrinterData::IsTPHCustomPort(WCHAR* szPortName) {
    const CTraceScope trace("CPrinterData::IsTPHCustomPort()");
    if (!EnsurePrinterHandle()) return FALSE;
    const std::u16string portName = GetPortName(m_hPrinter);
    if (portName.empty()) return FALSE;
    StringCchCopyW(szPortName, MAX_PATH, portName.c_str());
    DebugLogPrint("CPrinterData::IsTPHCustomPort(): wszPortName = %s\n", szPortName);
    return IsHubPort(*this, portName);
}

DWORD CPrinterData::IsTPHServerPort() {
    return EnsurePrinterHandle() ? TestServerPort(*this, GetPortName(m_hPrinter), false) : NOT_APPLICABLE;
}

bool LeadsToServer(CPrinterData& printer, const std::u16string& portName, bool bDoubted) {
    return IsPrintManagementUsed(printer.ViewPrinterSetup()) &&
           (IsHubPort(printer, portName) || TestServerPort(printer, portName, bDoubted) == SERVER_PORT);
}
