#include <algorithm>
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/SpoolerInfo.h"

namespace {

WCHAR DRIVER_ENVIRONMENT[] = u"Windows ARM64";
constexpr char16_t CLUSTER_DRIVER_SUBFOLDER[] = u"\\ARM64\\3\\";

constexpr struct {
    DWORD dwPlatform;
    const WCHAR* szFolder;   // under the system folder
} DRIVER_FOLDERS[] = {{1, u"\\spool\\drivers\\w32x86\\2\\"}, {2, u"\\spool\\drivers\\ARM64\\3\\"}};

// A connection that renders on one side only names its server and its printer by a key, not by their names.
struct RenderingConnection {
    const WCHAR* szMark;   // before the server's name
    LONG nRenderingMode;
    const WCHAR* szProvider;
};
constexpr RenderingConnection RENDERING_CONNECTIONS[] = {
    {u"\\\\CSR|", 1, u"Client Side Rendering Print Provider"},
    {u"\\\\SSR|", 2, u"Server Side Rendering Print Provider"},
};
constexpr SIZE_T RENDERING_MARK_LENGTH = 6;

const RenderingConnection* FindRenderingConnection(const WCHAR* szPrinterName) {
    const auto pConnection = std::ranges::find_if(
        RENDERING_CONNECTIONS, [=](const auto& connection) { return wcsstr(szPrinterName, connection.szMark) != nullptr; });
    return pConnection == std::end(RENDERING_CONNECTIONS) ? nullptr : pConnection;
}

constexpr DWORD PRINTER_LEVELS[] = {2, 4, 5, 8, 9};
constexpr DWORD USUAL_INFO_SIZE = 1024;   // without a device mode, as nobody has set most printers

// Replaces what was kept, and asks again when the answer has grown beyond the size that it had named.
template<class Ask>
void* RefreshInfo(std::vector<BYTE>& info, const char* szName, DWORD dwLevel, Ask ask) {
    DebugLogPrint("  start caching %s_%dW data...\n", szName, dwLevel);
    info.assign(USUAL_INFO_SIZE, 0);
    for (int nTry = 0; nTry < 3; ++nTry) {
        DWORD cbNeeded = 0;
        if (ask(dwLevel, info.data(), static_cast<DWORD>(info.size()), &cbNeeded)) {
            DebugLogPrint("  end caching %s_%dW data success.\n", szName, dwLevel);
            return info.data();
        }
        if (cbNeeded <= info.size()) break;
        info.assign(cbNeeded, 0);
    }
    DebugLogPrint(" *** start caching %s_%dW data FAILED!!!\n", szName, dwLevel);
    info.clear();
    return nullptr;
}

// The dependent files stand one behind the other, up to an empty one.
bool IsSameDriver(const DRIVER_INFO_3W& one, const DRIVER_INFO_3W& other) {
    const auto isSame = [](const WCHAR* szOne, const WCHAR* szOther) {
        return szOne && szOther ? !wcscmp(szOne, szOther) : szOne == szOther;
    };
    for (const auto pText :
         {&DRIVER_INFO_3W::pName, &DRIVER_INFO_3W::pDriverPath, &DRIVER_INFO_3W::pDataFile, &DRIVER_INFO_3W::pConfigFile})
        if (!isSame(one.*pText, other.*pText)) return false;
    const WCHAR *szFile = one.pDependentFiles, *szOther = other.pDependentFiles;
    for (; szFile && szOther && *szFile && isSame(szFile, szOther); szOther += wcslen(szOther) + 1) szFile += wcslen(szFile) + 1;
    return isSame(szFile, szOther);
}

// The default device modes are asked for again as long as there is none.
bool IsComplete(DWORD dwLevel, const std::vector<BYTE>& info) {
    if (info.empty()) return false;
    return dwLevel < 8 || reinterpret_cast<const PRINTER_INFO_8W*>(info.data())->pDevMode;
}

template<class Info>
const WCHAR* NameOf(void* pInfo) {
    return pInfo ? static_cast<const Info*>(pInfo)->pPrinterName : nullptr;
}

const WCHAR* GetPrinterName(DWORD dwLevel, void* pInfo) {
    switch (dwLevel) {
        case 2:
            return NameOf<PRINTER_INFO_2W>(pInfo);
        case 4:
            return NameOf<PRINTER_INFO_4W>(pInfo);
        case 5:
            return NameOf<PRINTER_INFO_5W>(pInfo);
        default:
            return nullptr;
    }
}

}   // namespace

// ---- binding ------------------------------------------------------------------------------------------------------------

BYTE CPrinterData::Setup(HANDLE hPrinter, const WCHAR* szPrinterName, DWORD dwPlatform, BYTE bAllAccess, BYTE bAllowSave, void* pAttached,
                         BYTE) try {
    DebugLogPrintW(u"CPrinterData::Setup(): PrinterName = %s, Handle = %d, Access = %d\n", szPrinterName, hPrinter, bAllAccess);
    if (!Bind(hPrinter, szPrinterName, dwPlatform, bAllAccess, bAllowSave, pAttached)) return FALSE;

    const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_4W>(*this);
    if (!pPrinter) {
        DebugLogPrint("CPrinterData::Setup(): Error! GetPrinterInfo4W() failed, error #%d\n", GetLastError());
        return FALSE;
    }
    const WCHAR* szName = pPrinter->pPrinterName ? pPrinter->pPrinterName : u"";
    StringCchCopyW(m_szFullPrinterName, std::size(m_szFullPrinterName), szName);
    StringCchCopyW(m_szFriendlyPrinterName, std::size(m_szFriendlyPrinterName), szName);
    if (!*szName)
        m_szServerPrinterName[0] = 0;
    else if (!*m_szServerPrinterName)
        FindServerPrinterName(pPrinter->pServerName);

    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(*this);
    if (!pDriver) {
        DebugLogPrint("CPrinterData::Setup() - GetDriverInfo(3): Error! GetPrinterDriver() failed, error =  %d\n", GetLastError());
        return FALSE;
    }
    StringCchCopyW(m_szDriverName, std::size(m_szDriverName), pDriver->pName ? pDriver->pName : u"");
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** ZqSetup() Caught any exception!\n");
    return FALSE;
}

BYTE CPrinterData::ZqSetup(HANDLE hPrinter, const WCHAR* szPrinterName, DWORD dwPlatform, BYTE bAllAccess, BYTE bAllowSave, void* pAttached,
                           BYTE) try {
    const CTraceScope trace("CPrinterData::ZqSetup()");
    if (szPrinterName) DebugLogPrintW(u"Printer name from API = %s\n", szPrinterName);
    if (!Bind(hPrinter, szPrinterName, dwPlatform, bAllAccess, bAllowSave, pAttached)) return FALSE;

    const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_4W>(*this);
    if (!pPrinter) {
        DebugLogPrint("  *** CPrinterData::ZqSetup(): Error! GetPrinterInfo() failed: error #%d\n", GetLastError());
        return FALSE;
    }
    if (!pPrinter->pPrinterName) DebugLogPrint("  *** CPrinterData::ZqSetup() - no printer name!!!\n");
    const WCHAR* szName = pPrinter->pPrinterName ? pPrinter->pPrinterName : u"";
    StringCchCopyW(m_szFullPrinterName, std::size(m_szFullPrinterName), szName);
    StringCchCopyW(m_szFriendlyPrinterName, std::size(m_szFriendlyPrinterName), szName);
    DebugLogPrintW(u"CPrinterData::ZqSetup() - m_szFullPrinterName = %s\n", m_szFullPrinterName);
    m_szDriverName[0] = 0;
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** ZqSetup() Caught any exception! \n");
    return FALSE;
}

// What both ways of binding do before they ask the spooler for names.
BYTE CPrinterData::Bind(HANDLE hPrinter, const WCHAR* szPrinterName, DWORD dwPlatform, BYTE bAllAccess, BYTE bAllowSave, void* pAttached) {
    if (!hPrinter && !szPrinterName) {
        DebugLogPrint("  *** CPrinterData::Setup(): Error! Both hSetPrinter and szSetPrinterName are NULL\n");
        return FALSE;
    }
    if (szPrinterName && wcslen(szPrinterName) >= std::size(m_szFullPrinterName)) return FALSE;
    StringCchCopyW(m_szFullPrinterName, std::size(m_szFullPrinterName), szPrinterName ? szPrinterName : u"");
    m_szFriendlyPrinterName[0] = 0;
    m_hPrinter = hPrinter;
    m_pAttachedObject = pAttached;
    m_dwPlatform = dwPlatform;
    m_dwFlags &= ~(FLAG_ALL_ACCESS | FLAG_ALLOW_SAVE);
    if (bAllAccess) m_dwFlags |= FLAG_ALL_ACCESS;
    m_dwFlags |= bAllowSave ? FLAG_ALLOW_SAVE : FLAG_READ_ONLY;
    return FindDriverDirectory();
}

BOOL CPrinterData::FindDriverDirectory() {
    if (m_bClusterPrinter) return FindClusterDriverDirectory();
    const auto pFolder = std::ranges::find(DRIVER_FOLDERS, m_dwPlatform, [](const auto& folder) { return folder.dwPlatform; });
    if (pFolder == std::end(DRIVER_FOLDERS)) {
        DebugLogPrint("  *** CPrinterData::Setup(): Error - Invalid Platform perameter!\n");
        return FALSE;
    }
    GetSystemDirectoryW(m_szDriverDirectory, std::size(m_szDriverDirectory));
    return SUCCEEDED(StringCchCatW(m_szDriverDirectory, std::size(m_szDriverDirectory), pFolder->szFolder));
}

// The cluster's spooler is the one whose id stands in the path of the driver.
BOOL CPrinterData::FindClusterDriverDirectory() {
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(*this);
    if (!pDriver) {
        DebugLogPrint("  *** CPrinterData::Setup(): Error! GetPrinterDriver() failed, error# %d\n", GetLastError());
        return FALSE;
    }
    const WCHAR* szDriverPath = pDriver->pDriverPath ? pDriver->pDriverPath : u"";
    StringCchCopyW(m_wszDriverCoreFilePath, std::size(m_wszDriverCoreFilePath), szDriverPath);
    DebugLogPrint("CLUS1: CPrinterData::Setup, m_wszDriverCoreFilePath: %s", m_wszDriverCoreFilePath);
    GetPrintSpoolerResourceID();
    GetW2k3ClusterDriverPath();
    StringCchCopyW(m_szDriverDirectory, std::size(m_szDriverDirectory), m_szClusterDriverPath);
    return SUCCEEDED(StringCchCatW(m_szDriverDirectory, std::size(m_szDriverDirectory), CLUSTER_DRIVER_SUBFOLDER));
}

// Stays empty when the name on the server can't be told.
void CPrinterData::FindServerPrinterName(const WCHAR* szServerName) {
    const RenderingConnection* pConnection = FindRenderingConnection(m_szFriendlyPrinterName);
    if (!pConnection) {
        StringCchCopyW(m_szServerPrinterName, std::size(m_szServerPrinterName), m_szFriendlyPrinterName);
        return;
    }
    if (!szServerName || wcslen(szServerName) <= RENDERING_MARK_LENGTH) return;
    m_nRenderingMode = pConnection->nRenderingMode;
    const WCHAR* szServer = szServerName + RENDERING_MARK_LENGTH;
    const WCHAR* szPrinterKey = wcschr(m_szFriendlyPrinterName, u'{');
    if (!szPrinterKey) return;

    WCHAR szKey[512], szName[260] = {};
    DWORD cbName = sizeof szName - sizeof(WCHAR);   // the stored text may lack its end
    FormatW(szKey, std::size(szKey),
            u"Software\\Microsoft\\Windows NT\\CurrentVersion\\Print\\Providers\\%s\\Servers\\%s\\Printers\\%s\\DsSpooler",
            pConnection->szProvider, szServer, szPrinterKey);
    if (QueryRegValue(HKEY_LOCAL_MACHINE, szKey, u"printerName", szName, &cbName) && *szName)
        FormatW(m_szServerPrinterName, std::size(m_szServerPrinterName), u"\\\\%s\\%s", szServer, szName);
}

DWORD CPrinterData::GetRenderingMode() {
    if (m_nRenderingMode != -1) return m_nRenderingMode;
    if (!*m_szFriendlyPrinterName) {
        const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_2W>(*this);
        if (!pPrinter || !pPrinter->pPrinterName || !*pPrinter->pPrinterName) return m_nRenderingMode;
        StringCchCopyW(m_szFriendlyPrinterName, std::size(m_szFriendlyPrinterName), pPrinter->pPrinterName);
    }
    const RenderingConnection* pConnection = FindRenderingConnection(m_szFriendlyPrinterName);
    return m_nRenderingMode = pConnection ? pConnection->nRenderingMode : 0;
}

// ---- handles ------------------------------------------------------------------------------------------------------------

void CPrinterData::SetPrinterHandle(HANDLE hPrinter) { m_hPrinter = hPrinter; }

BOOL CPrinterData::EnsurePrinterHandle() { return (m_hPrinter && m_hPrinter != INVALID_HANDLE_VALUE) || OpenLocalPrinter(); }

BOOL CPrinterData::OpenLocalPrinter() {
    const CTraceScope trace("CPrinterData::OpenLocalPrinter()");
    return OpenLocalPrinterByName(m_szFullPrinterName);
}

BOOL CPrinterData::OpenPrinterWithName(const WCHAR* szPrinterName) {
    const CTraceScope trace("OpenPrinterWithName");
    return m_hPrinter || OpenLocalPrinterByName(szPrinterName);
}

// With full access when that was asked for at set-up and the user has it, else for use only.
BOOL CPrinterData::OpenLocalPrinterByName(const WCHAR* szPrinterName) {
    const CTraceScope trace("CPrinterData::OpenLocalPrinter(WCHAR *pPrinterName)");
    if (!szPrinterName || !*szPrinterName) return FALSE;
    const bool bAllAccess = m_dwFlags & FLAG_ALL_ACCESS;
    DebugLogPrintW(u"FullPrinterName = %s, m_bAllAccess = %d, m_hPrinter = %d\n", szPrinterName, bAllAccess, m_hPrinter);

    PrinterHandle hPrinter;
    DWORD dwError = ERROR_ACCESS_DENIED;
    if (m_nIsClient != 1) {
        DebugLogPrint(" CPrinterData::OpenLocalPrinter() - PRINTER_ALL_ACCESS\n");
        hPrinter = OpenPrinterByName(szPrinterName, bAllAccess ? PRINTER_ALL_ACCESS : 0);
        if (!hPrinter) dwError = GetLastError();
    }
    const bool bFallBack = !hPrinter;
    if (bFallBack) {
        DebugLogPrint(" CPrinterData::OpenLocalPrinter() - PRINTER_ACCESS_USE\n");
        hPrinter = OpenPrinterByName(szPrinterName, bAllAccess ? PRINTER_ACCESS_USE : 0);
    }
    if (!hPrinter) {
        DebugLogPrint("CPrinterData::OpenLocalPrinter(): Error# %d - Could not open the printer\n", GetLastError());
        return FALSE;
    }
    if (bFallBack) m_dwFlags |= FLAG_READ_ONLY;
    if (bAllAccess && m_nIsClient == -1 && (!bFallBack || dwError == ERROR_ACCESS_DENIED)) NoteRights(!bFallBack);
    m_hOpenedPrinter = std::move(hPrinter);
    m_hPrinter = m_hOpenedPrinter.get();
    DebugLogPrint("  m_hPrinter = %d\n", m_hPrinter);
    return TRUE;
}

void CPrinterData::CloseLocalPrinter() {
    const CTraceScope trace("CPrinterData::CloseLocalPrinter()");
    if (m_hPrinter == m_hOpenedPrinter.get())
        m_hOpenedPrinter.reset();
    else if (m_hPrinter)
        ClosePrinter(m_hPrinter);
    m_hPrinter = nullptr;
}

void CPrinterData::ReleaseHandles() {
    if (m_pModuleMgr) m_pModuleMgr->UsePrinter(nullptr);
    m_hModuleMgrPrinter = nullptr;
    m_hOpenedPrinter.reset();
    m_hOwnPrinter.reset();
    m_hPrinter = nullptr;
}

HANDLE CPrinterData::GetOwnHandle() {
    const CTraceScope trace("CPrinterData::GetOwnHandle");
    if (!m_hOwnPrinter) {
        DebugLogPrintW(u"CPrinterData::GetOwnHandle PRINTER_ALL_ACCESS - PrinterName - %s, Access - %d.\n", m_szFullPrinterName,
                       (m_dwFlags & FLAG_ALL_ACCESS) != 0);
        m_hOwnPrinter = OpenPrinterByName(m_szFullPrinterName, PRINTER_ALL_ACCESS);
        if (!m_hOwnPrinter) DebugLogPrintW(u"CPrinterData::GetOwnHandle - no write permission!\n");
    }
    return m_hOwnPrinter.get();
}

// ---- what the spooler tells -----------------------------------------------------------------------------------------------

BOOL CPrinterData::GetPrinterInfo(DWORD dwLevel, void* pInfo, DWORD cbInfo, DWORD* pcbNeeded) {
    const CTraceScope trace("CPrinterData::GetPrinterInfo()");
    DebugLogPrint("  dwLevel = %d, m_hPrinter = %d\n", dwLevel, m_hPrinter);
    return EnsurePrinterHandle() && GetPrinterW(m_hPrinter, dwLevel, static_cast<BYTE*>(pInfo), cbInfo, pcbNeeded);
}

BOOL CPrinterData::GetDriverInfo(DWORD dwLevel, void* pInfo, DWORD cbInfo, DWORD* pcbNeeded) {
    const CTraceScope trace("CPrinterData::GetDriverInfo()");
    return EnsurePrinterHandle() &&
           GetPrinterDriverW(m_hPrinter, DRIVER_ENVIRONMENT, dwLevel, static_cast<BYTE*>(pInfo), cbInfo, pcbNeeded);
}

void* CPrinterData::GetPrinterInfoW(DWORD dwLevel) {
    const CTraceScope trace("CPrinterData::GetPrinterInfoW()");
    DebugLogPrint("  dwLevel = %d\n", dwLevel);
    if (std::ranges::find(PRINTER_LEVELS, dwLevel) == std::end(PRINTER_LEVELS)) return nullptr;
    Bytes& info = m_abPrinterInfo[dwLevel];
    if (!m_bUniversalDriver && IsComplete(dwLevel, info)) {   // the universal driver's printer changes under way
        DebugLogPrint("  using cached data\n");
        return info.data();
    }
    void* const pInfo = RefreshInfo(info, "PRINTER_INFO", dwLevel, [this](auto... arguments) { return GetPrinterInfo(arguments...); });
    if (!pInfo) NoteFailedRead();
    return pInfo;
}

// The records of levels 1 and 2 stand in the one of level 3. Modules may go on reading it as long as the driver is the same.
void* CPrinterData::GetDriverInfoW(DWORD dwLevel) {
    const CTraceScope trace("CPrinterData::GetDriverInfoW()");
    DebugLogPrint("  deLevel = %d\n", dwLevel);
    if (dwLevel < 1 || dwLevel > 3) return nullptr;
    if (m_bUniversalDriver || !m_pDriverInfo) {
        SharedDriverInfo pNow = EnsurePrinterHandle() ? ReadDriverInfo(m_hPrinter) : nullptr;
        if (!pNow || !m_pDriverInfo || !IsSameDriver(*pNow, *m_pDriverInfo)) m_pDriverInfo = std::move(pNow);
    }
    if (!m_pDriverInfo) {
        NoteFailedRead();
        return nullptr;
    }
    static_assert(offsetof(DRIVER_INFO_3W, pConfigFile) == offsetof(DRIVER_INFO_2W, pConfigFile));
    m_DriverName.pName = m_pDriverInfo->pName;
    return dwLevel == 1 ? static_cast<void*>(&m_DriverName) : const_cast<DRIVER_INFO_3W*>(m_pDriverInfo.get());
}

BYTE CPrinterData::SetPrinterInfo(DWORD dwLevel, void* pInfo, DWORD dwCommand) {
    if (!EnsurePrinterHandle()) return FALSE;
    if (SetPrinterW(m_hPrinter, dwLevel, static_cast<BYTE*>(pInfo), dwCommand)) return TRUE;

    // A caller's handle may allow less than the user could have.
    if (m_hPrinter == m_hOpenedPrinter.get() || IsThisClient()) return FALSE;
    const WCHAR* szName = GetPrinterName(dwLevel, pInfo);
    const PrinterHandle hPrinter = OpenPrinterByName(szName ? szName : m_szFriendlyPrinterName, PRINTER_ALL_ACCESS);
    return hPrinter && SetPrinterW(hPrinter.get(), dwLevel, static_cast<BYTE*>(pInfo), 0);
}
