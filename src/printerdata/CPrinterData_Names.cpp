#include <algorithm>
#include <cstring>
#include "common/Cluster.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "printerdata/CPrinterData.h"

// ---- registry form of names -------------------------------------------------------------------------------------------------

WCHAR* CPrinterData::ConvertPrinterNameToRegPrinterNameW(WCHAR* szName) {
    const CTraceScope trace("CPrinterData::ConvertPrinterNameToRegPrinterName()");
    if (wcsncmp(szName, u"\\\\", 2) != 0) return szName;
    const std::u16string& port = FindPortOfConnection(szName);
    if (!port.starts_with(u"\\\\") && !port.starts_with(u"http") && !port.starts_with(u"ipp")) return szName;
    std::ranges::replace(szName, szName + wcslen(szName), u'\\', u',');
    DebugLogPrint(" pPrinterName modified = %s\n", szName);
    return szName;
}

char* CPrinterData::ConvertPrinterNameToRegPrinterNameA(char* szName) {
    DebugLogPrint("  printername = %s\n", szName);
    WCHAR szWide[MAX_PATH];
    char szNarrow[MAX_PATH];
    if (!ConvertText(szWide, MAX_PATH, szName, m_dwCodePage) || wcschr(ConvertPrinterNameToRegPrinterNameW(szWide), u'\\')) return szName;
    if (ConvertText(szNarrow, MAX_PATH, szWide, m_dwCodePage)) StringCchCopyA(szName, strlen(szName) + 1, szNarrow);
    return szName;
}

const std::u16string& CPrinterData::FindPortOfConnection(const WCHAR* szPrinterName) {
    if (m_KnownPort.printerName != szPrinterName || m_KnownPort.portName.empty()) {
        const PrinterHandle hPrinter = OpenPrinterByName(szPrinterName);
        m_KnownPort = {szPrinterName, hPrinter ? GetPortName(hPrinter.get()) : std::u16string()};
    }
    return m_KnownPort.portName;
}

// ---- port monitor -----------------------------------------------------------------------------------------------------------

std::optional<SpoolerPort> CPrinterData::FindOwnPort() {
    if (!EnsurePrinterHandle()) return {};
    const std::u16string portName = GetPortName(m_hPrinter);
    return portName.empty() ? std::nullopt : FindPort(portName);
}

BOOL CPrinterData::IsVidadIdadPort() {
    const std::optional<SpoolerPort> port = FindOwnPort();
    return port && port->monitor == u"VidadIdad VPort";
}

// ---- cluster ------------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::IsOsW2k3ClusterServer() {
    const ClusterState state = GetClusterState();
    m_bClusterAccessDenied = state == ClusterState::AccessDenied;
    return state == ClusterState::Member;
}

// The spooler whose id stands in the path of the printer's driver.
BOOL CPrinterData::GetPrintSpoolerResourceID() {
    const CTraceScope trace("CPrinterData::GetPrintSpoolerResourceID ()");
    if (!*m_szClusterResourceID)
        StringCchCopyW(m_szClusterResourceID, std::size(m_szClusterResourceID), FindClusterSpooler(m_wszDriverCoreFilePath).c_str());
    return *m_szClusterResourceID != 0;
}

BOOL CPrinterData::GetW2k3ClusterDriverPath() {
    WCHAR szSystem[MAX_PATH] = {};
    if (!GetSystemDirectoryW(szSystem, MAX_PATH)) return FALSE;
    const WCHAR* szFormat = *m_szClusterResourceID ? u"%s\\spool\\drivers\\%s\\Drivers" : u"%s\\spool\\drivers";
    FormatW(m_szClusterDriverPath, std::size(m_szClusterDriverPath), szFormat, szSystem, m_szClusterResourceID);
    DebugLogPrint("CPrinterData::GetW2k3ClusterDriverPath - %s", m_szClusterDriverPath);
    return TRUE;
}

const WCHAR* CPrinterData::GetW2k3ClusterDriverPathFromPrinterData() {
    if (!*m_szClusterDriverPath) DebugLogPrint(" *** CLUS1: CPrinterData::GetW2k3ClusterDriverPathFromPrinterData fail");
    return m_szClusterDriverPath;
}
