#include "entry/InstallationRecords.h"
#include <mutex>
#include "common/DebugLog.h"
#include "common/ModuleState.h"
#include "modeldata/ModelCache.h"
#include "modeldata/ModelTests.h"
#include "printerdata/HostChecks.h"
#include "printerdata/PaperPreferences.h"
#include "printerdata/SpoolerInfo.h"
#include "printerdata/WebHelp.h"

namespace {

constexpr SIZE_T LONGEST_WEB_ADDRESS = 150;

BOOL WriteNumber(CPrinterData& printerData, const char* szValueName, DWORD dwValue) {
    return printerData.SetPrinterRegData(szValueName, REG_DWORD, &dwValue, sizeof dwValue);
}

BOOL WriteText(CPrinterData& printerData, const char* szValueName, const std::u16string& text) {
    return printerData.SetPrinterRegData(szValueName, REG_SZ, text.c_str(), static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)));
}

// One that can't be read for the moment may be there.
bool IsMissing(CPrinterData& printerData, const WCHAR* szValueName) {
    DWORD cbValue = 0;
    const HANDLE hPrinter = printerData.GetPrinterHandle();
    const DWORD dwResult = GetPrinterDataW(hPrinter, std::u16string(szValueName).data(), nullptr, nullptr, 0, &cbValue);
    return dwResult == ERROR_FILE_NOT_FOUND || (dwResult == ERROR_SUCCESS && !cbValue);
}

BOOL VerifyDriverInstalled(CPrinterData& printerData) {
    const CTraceScope trace("VerifyDriverInstalled()");
    return !IsMissing(printerData, u"UMDriverInstalled");
}

bool IsUniversalModel(CPrinterData& printerData) {
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_1W>(printerData);
    return pDriver && IsUniversalDriverName(pDriver->pName);
}

BOOL WriteModelValues(CPrinterData& printerData) {
    BOOL bStored = TRUE;
    const MD_BASE* pModel = printerData.GetModelHeader();
    if (pModel && pModel->StatusMonitorType >= STATUS_MONITOR_V5) {
        bStored &= WriteText(printerData, "WBRStatusMonitor", u"WBRSTM.exe");
        bStored &= WriteNumber(printerData, "StatusMonitor", 0);
    }
    if (IsUniversalModel(printerData)) bStored &= printerData.SetUniversalVelmoraDevice(TRUE);
    const bool bReportsUsage = pModel && !(pModel->Flags1.OEM_ID && pModel->Flags2.OEM_Res_ID == 1);
    if (bReportsUsage && IsMissing(printerData, u"QzTelemetry")) bStored &= WriteNumber(printerData, "QzTelemetry", 0);
    return bStored;
}

BOOL WriteWebHelpServers(CPrinterData& printerData) {
    static constexpr struct {
        const char* szValueName;
        const WCHAR* szFolder;
    } SERVERS[] = {{"QzWebHelpServerQV", WEB_HELP_FOLDER}, {"QzWebHelpServerNDX", PARTNER_WEB_HELP_FOLDER}};
    const std::u16string host = GetWebHelpHost();
    BOOL bStored = TRUE;
    if (host.empty()) return bStored;
    for (const auto& server : SERVERS) {
        const std::u16string address = u"https://" + host + server.szFolder;
        if (address.size() <= LONGEST_WEB_ADDRESS) bStored &= WriteText(printerData, server.szValueName, address);
    }
    return bStored;
}

BOOL InstallDriver(CPrinterData& printerData) {
    const CTraceScope trace("InstallDriver()");
    CModuleMgr* pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr) return FALSE;
    BOOL bStored = RecordUserModeDriver(printerData, *pModuleMgr);

    const std::lock_guard lock(g_csRegistryCleanup);
    bStored &= WriteModelValues(printerData);
    bStored &= WriteWebHelpServers(printerData);
    bStored &= printerData.InstallStdModules();
    printerData.UpgradeDefaultDevMode();   // what can't be converted now is converted when it is loaded
    printerData.VerifyPrinterSetup();
    const bool bOwnSetup = static_cast<LONG>(printerData.GetRenderingMode()) <= 0;   // else its printer has one
    if (bOwnSetup) bStored &= printerData.SavePrinterSetup();
    bStored &= printerData.ProfileSaveDefaultDevMode(0);
    if (!bStored) return FALSE;
    ResetPrintAndPageSizeRegistryData(&printerData);   // so late that no attempt in vain takes the user's preferences
    return WriteNumber(printerData, "UMDriverInstalled", TRUE);
}

// All names first: removing a value moves those behind it.
std::optional<std::vector<std::u16string>> ListPrinterData(HANDLE hPrinter) {
    DWORD cbLongest = 0;
    DWORD dwResult = EnumPrinterDataW(hPrinter, 0, nullptr, 0, &cbLongest, nullptr, nullptr, 0, nullptr);
    std::vector<std::u16string> names;
    std::u16string name(cbLongest / sizeof(WCHAR) + 1, u'\0');
    while (dwResult == ERROR_SUCCESS) {
        DWORD cbName = 0;
        dwResult = EnumPrinterDataW(hPrinter, static_cast<DWORD>(names.size()), name.data(),
                                    static_cast<DWORD>(name.size() * sizeof(WCHAR)), &cbName, nullptr, nullptr, 0, nullptr);
        if (dwResult == ERROR_SUCCESS) names.emplace_back(name.c_str());
    }
    if (dwResult == ERROR_NO_MORE_ITEMS) return names;
    DebugLogPrint("dwResult != ERROR_SUCCESS2!  dwError = %d\n", dwResult);
    return {};
}

BOOL RemovePrinterData(HANDLE hPrinter) {
    auto names = ListPrinterData(hPrinter);
    if (!names) return FALSE;
    BOOL bRemoved = TRUE;
    for (std::u16string& name : *names) {
        DebugLogPrint("pszPos = %s\n", name.c_str());
        const DWORD dwResult = DeletePrinterDataW(hPrinter, name.data());
        if (dwResult == ERROR_SUCCESS || dwResult == ERROR_FILE_NOT_FOUND) continue;
        DebugLogPrint("RemoveAllRegistryData(): Error# %d - Could not delete the printer entry\n", dwResult);
        bRemoved = FALSE;
    }
    return bRemoved;
}

BOOL RemoveUserKey(CPrinterData& printerData, const std::u16string& path) {
    return printerData.DeleteKeyW(HKEY_CURRENT_USER, path.c_str()) || !OpenRegKey(HKEY_CURRENT_USER, path.c_str(), KEY_READ);
}

}   // namespace

BOOL EnsureDriverInstalled(CPrinterData& printerData) {
    const std::lock_guard lock(g_csRegistryCleanup);   // whoever comes second finds it done
    return VerifyDriverInstalled(printerData) || printerData.IsThisClient() || InstallDriver(printerData);
}

// Stored without its end, as the programs that read it expect.
BOOL RecordUserModeDriver(CPrinterData& printerData, CModuleMgr& moduleMgr) {
    WCHAR szFileName[MAX_PATH] = {};
    moduleMgr.GetDLLNameFromEnvRegistryW(u"QVNC60_%s.dll", szFileName, MAX_PATH);
    return printerData.SetPrinterRegData("SPLUserModePrinterDriver", REG_SZ, szFileName,
                                         static_cast<DWORD>(wcslen(szFileName) * sizeof(WCHAR)));
}

BOOL RemoveAllRegistryData(CPrinterData& printerData) {
    const CTraceScope trace("RemoveAllRegistryData()");
    const std::lock_guard lock(g_csRegistryCleanup);
    const HANDLE hPrinter = printerData.GetPrinterHandle();
    if (!hPrinter) {
        DebugLogPrint("hPrinter == NULL\n");
        return FALSE;
    }
    const BOOL bRemoved = printerData.IsPrinterConnection() || RemovePrinterData(hPrinter);
    return RemoveUserRegistryData(printerData) && bRemoved;
}

BOOL RemoveUserRegistryData(CPrinterData& printerData) {
    const std::u16string userKeys = u"SOFTWARE\\Velmora Drun\\";
    const std::lock_guard lock(g_csRegistryCleanup);
    BOOL bRemoved = TRUE;
    for (const std::u16string& name : printerData.GetUserKeyNames()) {
        bRemoved &= RemoveUserKey(printerData, userKeys + name);
        if (name == printerData.GetDriverName()) bRemoved &= RemoveUserKey(printerData, userKeys + u"BIDI Support\\" + name);
    }
    return bRemoved;
}

void RemoveParsedDataFile(CPrinterData& printerData) {
    const CTraceScope trace("NtUI.cpp::RemoveParsedDataFile()");
    const auto* pDriver = GetSpoolerInfo<DRIVER_INFO_3W>(printerData);
    if (!pDriver || !pDriver->pDataFile) {
        DebugLogPrint(" *** NtUI.cpp::RemoveParsedDataFile(): Error! failed, error# %d\n", GetLastError());
        return;
    }
    DebugLogPrint("NtUI.cpp::RemoveParsedDataFile - %s \n", pDriver->pDataFile);
    DeleteModelCache(pDriver->pDataFile);
}
