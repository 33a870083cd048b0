#include "universal/setup/TcpIpPort.h"
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "common/HostInfo.h"
#include "common/ModuleHandle.h"
#include "common/Reachability.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "printerdata/PortAddress.h"
#include "printerdata/SpoolerInfo.h"

namespace {

constexpr WCHAR MONITOR[] = u",XcvMonitor Standard TCP/IP Port";

PrinterHandle OpenMonitor(const std::u16string& server) {
    const std::u16string name = server.empty() ? MONITOR : server + u"\\" + MONITOR;
    return OpenPrinterByName(name.c_str(), SERVER_ACCESS_ADMINISTER);
}

auto FindMonitorCommand() { return FindExport<decltype(&XcvDataW)>(GetModuleHandleW(u"Winspool.drv"), "XcvDataW"); }

template<SIZE_T CAPACITY>
bool Put(WCHAR (&szField)[CAPACITY], const std::u16string& text) {
    return SUCCEEDED(StringCchCopyW(szField, CAPACITY, text.c_str()));
}

// Empty: nobody knows it.
std::u16string FindKnownAddress(const std::u16string& host) {
    const std::u16string address = FindHostAddress(host);
    return IsAddressText(address.c_str()) ? address : u"";
}

// A port that is named after its host stays right when the device moves.
bool LeadsElsewhere(CPrinterData& printer, const std::u16string& portName, const std::u16string& deviceAddress) {
    const std::optional<PortAddress> told = FindPortAddress(printer, portName);
    if (!told || told->GetHost() == portName) return false;
    const std::u16string address = FindKnownAddress(told->GetHost());
    return !address.empty() && address != deviceAddress;
}

}   // namespace

std::u16string GetClusterServer(CPrinterData& printer) {
    if (!printer.IsClusterPrinter()) return {};
    const auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(printer);
    return pInfo && pInfo->pServerName ? pInfo->pServerName : u"";
}

bool IsAddPrinterPossible(CPrinterData& printer) {
    constexpr char VALUE[] = "UniversalAddPrinterPossible";
    constexpr DWORD POSSIBLE = 1, IMPOSSIBLE = 2;
    if (IsWindowsVistaOrLater()) return true;
    if (const std::optional<DWORD> answer = printer.ReadUserValue(VALUE).Get<DWORD>(); answer == POSSIBLE || answer == IMPOSSIBLE)
        return answer == POSSIBLE;
    if (!FindMonitorCommand()) return false;
    const DWORD dwAnswer = OpenMonitor({}) ? POSSIBLE : IMPOSSIBLE;
    if (dwAnswer == IMPOSSIBLE) DebugLogPrint("*** LOG IsAddPrinterPossible error %d\n", GetLastError());
    printer.SetUserReg(VALUE, &dwAnswer, REG_DWORD, sizeof dwAnswer);
    return dwAnswer == POSSIBLE;
}

std::u16string GetPortNameForDevice(const std::u16string& address) {
    const bool bVersion4 = address.find(u':') == address.npos && IsAddressText(address.c_str());
    return !IsWindowsVistaOrLater() && bVersion4 ? u"IP_" + address : address;
}

std::u16string FindPortToDevice(CPrinterData& printer, const std::u16string& portName, const std::u16string& host) {
    const std::u16string address = FindKnownAddress(host);
    std::u16string name = portName;
    for (int nNumber = 1; !address.empty() && LeadsElsewhere(printer, name, address); ++nNumber)
        name = portName + u'_' + WidenByValue(std::to_string(nNumber));
    return name;
}

bool PortExists(CPrinterData& printer, const std::u16string& portName) {
    const auto port = FindPort(portName, nullptr, GetClusterServer(printer));
    return port && port->bDescribed;
}

DWORD AddStandardTcpIpPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host,
                           const std::u16string& community) {
    PORT_DATA_1 port{};
    // Part of a name would be another host's.
    if (host.empty() || !Put(port.sztPortName, portName) || !Put(port.sztHostAddress, host)) return ERROR_INVALID_PARAMETER;
    Put(port.sztSNMPCommunity, community);
    port.dwVersion = port.dwProtocol = port.dwSNMPEnabled = port.dwSNMPDevIndex = 1;
    port.cbSize = sizeof port;
    port.dwPortNumber = 9100;

    const auto pfnTell = FindMonitorCommand();
    if (!pfnTell) return ERROR_PROC_NOT_FOUND;
    const PrinterHandle hMonitor = OpenMonitor(GetClusterServer(printer));
    if (!hMonitor) return GetLastError();
    DWORD cbNeeded = 0, dwStatus = 0;
    const BOOL bHeard = pfnTell(hMonitor.get(), u"AddPort", reinterpret_cast<BYTE*>(&port), sizeof port, nullptr, 0, &cbNeeded, &dwStatus);
    return bHeard ? dwStatus : GetLastError();
}
