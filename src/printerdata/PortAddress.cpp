#include "printerdata/PortAddress.h"
#include <algorithm>
#include "common/DebugLog.h"
#include "common/ModuleHandle.h"
#include "common/Reachability.h"
#include "printerdata/CWSDDiscovery.h"
#include "printerdata/SpoolerInfo.h"

namespace {

using Kind = PortAddress::Kind;
using Text = std::u16string;

constexpr const WCHAR* HOST_MONITORS[] = {u"VPrint Port", u"Port Set Up Port"};   // the later one counts

std::optional<Text> ReadPortValue(const Text& portKey, const WCHAR* szValueName) {
    WCHAR szText[MAX_PATH + 1] = {};   // stored with its end or without
    DWORD cbText = MAX_PATH * sizeof(WCHAR);
    if (!CPrinterData::QueryRegValue(HKEY_LOCAL_MACHINE, portKey.c_str(), szValueName, szText, &cbText)) return {};
    return szText;
}

Text GetPortKey(const Text& monitors, const WCHAR* szMonitor, const Text& portName) {
    return monitors + u"\\Monitors\\" + szMonitor + u"\\Ports\\" + portName;
}

// "ipp://10.0.0.5:631/ipp/print" is the host "10.0.0.5:631".
Text GetHostOfUrl(Text url) {
    _wcslwr(url.data());
    const auto keepBehind = [&](std::u16string_view mark) {
        const SIZE_T nMark = url.find(mark);
        if (nMark != url.npos) url.erase(0, nMark + mark.size());
        return nMark != url.npos;
    };
    if (!keepBehind(u"http:")) keepBehind(u"ipp:");
    keepBehind(u"//");
    return url.substr(0, url.find(u'/'));
}

// ---- TCP/IP ports -------------------------------------------------------------------------------------------------------------

std::optional<Text> AskPort(HANDLE hPort, const WCHAR* szQuestion) {
    const ModuleHandle spooler(LoadLibraryW(u"Winspool.drv"));
    const auto pfnXcvData = FindExport<decltype(&XcvDataW)>(spooler, "XcvDataW");
    WCHAR szAnswer[MAX_PATH + 1] = {};
    DWORD cbNeeded = 0, dwStatus = 0;
    const BOOL bAnswered = pfnXcvData && pfnXcvData(hPort, szQuestion, nullptr, 0, reinterpret_cast<BYTE*>(szAnswer),
                                                    MAX_PATH * sizeof(WCHAR), &cbNeeded, &dwStatus);
    if (bAnswered && dwStatus == ERROR_SUCCESS) return szAnswer;
    DebugLogPrint("AskPort(): XcvDataW() FAILED - %d, %d\n", GetLastError(), dwStatus);
    return {};
}

std::optional<Text> AskServersPort(const Text& server, const Text& portName) {
    const PrinterHandle port = OpenPrinterByName((server + u"\\,XcvPort " + portName).c_str(), READ_CONTROL);
    if (!port) {
        DebugLogPrint("AskServersPort(): OpenPrinterW() FAILED - %d\n", GetLastError());
        return {};
    }
    const std::optional<Text> address = AskPort(port.get(), u"IPAddress");
    return address && address->empty() ? AskPort(port.get(), u"HostAddress") : address;
}

// A port that has neither address nor host is named after its device. Nothing for a port of another kind.
std::optional<Text> ReadOwnPort(const Text& portKey, const Text& portName) {
    if (!OpenRegKey(HKEY_LOCAL_MACHINE, portKey.c_str(), KEY_READ)) return {};
    for (const WCHAR* szValueName : {u"IPAddress", u"HostName"})
        if (const auto address = ReadPortValue(portKey, szValueName); address && !address->empty()) return address;
    return portName;
}

// ---- ports that print to a host or a web address --------------------------------------------------------------------------------

std::optional<Text> FindHost(const Text& monitors, const Text& portName) {
    std::optional<Text> host;
    for (const WCHAR* szMonitor : HOST_MONITORS) {
        const Text key = GetPortKey(monitors, szMonitor, portName);
        if (const auto name = ReadPortValue(key, u"HostName"); name && !name->empty())
            host = name;
        else if (const auto url = ReadPortValue(key, u"URL"); url && !url->empty())
            host = GetHostOfUrl(*url);
    }
    return host;
}

Text GetHostOfName(const Text& portName) {
    constexpr std::u16string_view ADDRESS_MARK = u"IP_";
    if (portName.find(u"://") != portName.npos) return PortAddress{Kind::Host, GetHostOfUrl(portName)}.GetHost();
    const Text address = portName.starts_with(ADDRESS_MARK) ? portName.substr(ADDRESS_MARK.size()) : portName;
    return IsAddressText(address.c_str()) ? address : portName;
}

bool IsAddressOrHost(const Text& text) {
    return std::ranges::all_of(text, [](WCHAR ch) {
        const WCHAR chLower = ch | 0x20;
        return (u'a' <= chLower && chLower <= u'z') || (u'0' <= ch && ch <= u'9') || Text(u".:-_%[]").find(ch) != Text::npos;
    });
}

std::optional<PortAddress> FindAnyAddress(CPrinterData& printer, const Text& portName) {
    const Text local = u"SYSTEM\\CurrentControlSet\\Control\\Print";
    if (const auto host = FindHost(local, portName)) return PortAddress{Kind::Host, *host};

    const auto* const pConnection = GetSpoolerInfo<PRINTER_INFO_4W>(printer);
    if (pConnection && pConnection->pServerName && *pConnection->pServerName) {
        const auto address = AskServersPort(pConnection->pServerName, portName);
        return address ? std::optional(PortAddress{Kind::Address, *address}) : std::nullopt;
    }
    const Text resource = printer.IsClusterPrinter() ? printer.GetClusterResourceID() : u"";   // none: the node's own printer
    const Text monitors = resource.empty() ? local : u"Cluster\\Resources\\" + resource + u"\\Parameters";
    if (const auto address = ReadOwnPort(GetPortKey(monitors, u"Standard TCP/IP Port", portName), portName))
        return PortAddress{Kind::Address, *address};

    if (!IsWsdPort(portName)) return PortAddress{};
    const auto address = GetIPAddressFromWSDPort(portName);
    if (!address) return {};
    return address->empty() ? PortAddress{} : PortAddress{Kind::Address, *address};
}

}   // namespace

bool IsWsdPort(const std::u16string& portName) { return _wcsnicmp(portName.c_str(), u"WSD", 3) == 0; }

// "10.0.0.5:631", "[fe80::1]:631"; an address of version 6 that stands alone has more colons.
std::u16string PortAddress::GetHost() const {
    if (text.starts_with(u'[')) return text.substr(1, text.find(u']') - 1);
    const SIZE_T nColon = text.find(u':');
    return nColon == text.rfind(u':') ? text.substr(0, nColon) : text;
}

std::optional<PortAddress> FindPortAddress(CPrinterData& printer, const std::u16string& portName) {
    std::optional<PortAddress> address = FindAnyAddress(printer, portName);
    if (address && IsAddressOrHost(address->text)) return address;
    DebugLogPrint("FindPortAddress() - no address for port %s\n", portName.c_str());
    return {};
}

std::u16string FindDeviceHost(CPrinterData& printer, const std::u16string& portName) {
    const std::optional<PortAddress> address = FindPortAddress(printer, portName);
    return GetHostOfName(address && !address->text.empty() ? address->GetHost() : portName);
}

bool HasDeviceAddress(CPrinterData& printer, const std::u16string& portName) {
    if (portName.empty()) return false;
    const std::optional<PortAddress> address = FindPortAddress(printer, portName);
    if (!address || !address->text.empty() || IsWsdPort(portName)) return true;   // though it may be unknown while the device is off
    if (GetHostOfName(portName) != portName || IsAddressText(portName.c_str())) return true;
    const std::optional<SpoolerPort> port = FindPort(portName);
    return port && port->IsTcpIp();
}
