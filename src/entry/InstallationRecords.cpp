#include "entry/InstallationRecords.h"
#include <mutex>
#include "common/DebugLog.h"
#include "entry/HostChecks.h"
#include "entry/ModuleState.h"
#include "entry/PaperPreferences.h"
#include "modeldata/ModelCache.h"
#include "printerdata/WebHelp.h"

namespace {

constexpr char INSTALLED[] = "UMDriverInstalled";
constexpr SIZE_T LONGEST_WEB_ADDRESS = 150;

BOOL WriteNumber(CPrinterData& printerData, const char* szValueName, DWORD dwValue) {
    return printerData.SetPrinterRegData(szValueName, REG_DWORD, &dwValue, sizeof dwValue);
}

void WriteText(CPrinterData& printerData, const char* szValueName, const std::u16string& text) {
    printerData.SetPrinterRegData(szValueName, REG_SZ, text.c_str(), static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)));
}

BOOL VerifyDriverInstalled(CPrinterData& printerData) {
    const CTraceScope trace("VerifyDriverInstalled()");
    return !printerData.ReadPrinterRegData(INSTALLED).empty();
}

bool IsUniversalModel(CPrinterData& printerData) {
    const auto* pDriver = static_cast<const DRIVER_INFO_1W*>(printerData.GetDriverInfoW(1));
    return pDriver && pDriver->pName && wcsstr(pDriver->pName, u"Universal");
}

void WriteModelValues(CPrinterData& printerData) {
    const MD_BASE* pModel = printerData.GetModelHeader();
    if (pModel && pModel->StatusMonitorType >= STATUS_MONITOR_V5) {
        WriteText(printerData, "WBRStatusMonitor", u"WBRSTM.exe");
        WriteNumber(printerData, "StatusMonitor", 0);
    }
    if (IsUniversalModel(printerData)) printerData.SetUniversalVelmoraDevice(TRUE);
    const bool bReportsUsage = pModel && !(pModel->Flags1.OEM_ID && pModel->Flags2.OEM_Res_ID == 1);
    if (bReportsUsage && printerData.ReadPrinterRegData("QzTelemetry").empty()) WriteNumber(printerData, "QzTelemetry", 0);
}

void WriteWebHelpServers(CPrinterData& printerData) {
    static constexpr struct {
        const char* szValueName;
        const WCHAR* szFolder;
    } SERVERS[] = {{"QzWebHelpServerQV", WEB_HELP_FOLDER}, {"QzWebHelpServerNDX", PARTNER_WEB_HELP_FOLDER}};
    const std::u16string host = GetWebHelpHost();
    if (host.empty()) return;
    for (const auto& server : SERVERS) {
        const std::u16string address = u"https://" + host + server.szFolder;
        if (address.size() <= LONGEST_WEB_ADDRESS) WriteText(printerData, server.szValueName, address);
    }
}

BOOL InstallDriver(CPrinterData& printerData) {
    const CTraceScope trace("InstallDriver()");
    CModuleMgr* pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr) return FALSE;
    RecordUserModeDriver(printerData, *pModuleMgr);

    const std::lock_guard lock(g_csRegistryCleanup);
    // A user who may not record it would do all this again at each call, and lose his own preferences every time.
    if (!WriteNumber(printerData, INSTALLED, TRUE)) return TRUE;
    WriteModelValues(printerData);
    ResetPrintAndPageSizeRegistryData(&printerData);
    WriteWebHelpServers(printerData);
    printerData.InstallStdModules();
    printerData.UpgradeDefaultDevMode();
    printerData.VerifyPrinterSetup();
    printerData.SavePrinterSetup();
    printerData.ProfileSaveDefaultDevMode(0);
    return TRUE;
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
    for (std::u16string& name : *names) {
        DebugLogPrint("pszPos = %s\n", name.c_str());
        if (const DWORD dwResult = DeletePrinterDataW(hPrinter, name.data()))
            DebugLogPrint("RemoveAllRegistryData(): Error# %d - Could not delete the printer entry\n", dwResult);
    }
    return TRUE;
}

}   // namespace

void EnsureDriverInstalled(CPrinterData& printerData) {
    const std::lock_guard lock(g_csRegistryCleanup);   // whoever comes second finds it done
    if (!VerifyDriverInstalled(printerData)) InstallDriver(printerData);
}

// Stored without its end, as the programs that read it expect.
void RecordUserModeDriver(CPrinterData& printerData, CModuleMgr& moduleMgr) {
    WCHAR szFileName[MAX_PATH] = {};
    moduleMgr.GetDLLNameFromEnvRegistryW(u"QVNC60_%s.dll", szFileName, MAX_PATH);
    printerData.SetPrinterRegData("SPLUserModePrinterDriver", REG_SZ, szFileName, static_cast<DWORD>(wcslen(szFileName) * sizeof(WCHAR)));
}

BOOL RemoveAllRegistryData(CPrinterData& printerData) {
    const CTraceScope trace("RemoveAllRegistryData()");
    const std::lock_guard lock(g_csRegistryCleanup);
    const HANDLE hPrinter = printerData.GetPrinterHandle();
    if (!hPrinter) {
        DebugLogPrint("hPrinter == NULL\n");
        return FALSE;
    }
    if (!printerData.IsPrinterConnection() && !RemovePrinterData(hPrinter)) return FALSE;
    RemoveUserRegistryData(printerData);
    return TRUE;
}

void RemoveUserRegistryData(CPrinterData& printerData) {
    const std::u16string userKeys = u"SOFTWARE\\Velmora Drun\\";
    const std::lock_guard lock(g_csRegistryCleanup);
    for (const std::u16string& name : printerData.GetUserKeyNames()) {
        printerData.DeleteKeyW(HKEY_CURRENT_USER, (userKeys + name).c_str());
        if (name == printerData.GetDriverName()) printerData.DeleteKeyW(HKEY_CURRENT_USER, (userKeys + u"BIDI Support\\" + name).c_str());
    }
}

void RemoveParsedDataFile(CPrinterData& printerData) {
    const CTraceScope trace("NtUI.cpp::RemoveParsedDataFile()");
    const auto* pDriver = static_cast<const DRIVER_INFO_3W*>(printerData.GetDriverInfoW(3));
    if (!pDriver || !pDriver->pDataFile) {
        DebugLogPrint(" *** NtUI.cpp::RemoveParsedDataFile(): Error! failed, error# %d\n", GetLastError());
        return;
    }
    DebugLogPrint("NtUI.cpp::RemoveParsedDataFile - %s \n", pDriver->pDataFile);
    DeleteModelCache(pDriver->pDataFile);
}
