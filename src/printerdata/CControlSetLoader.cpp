#include "printerdata/CControlSetLoader.h"
#include <mutex>
#include <set>
#include <utility>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/ModuleHandle.h"
#include "common/Paths.h"
#include "common/PrinterLock.h"
#include "common/TextConvert.h"
#include "platform/kernel.h"
#include "plugin/CDllLoadMgr.h"
#include "plugin/ModuleCall.h"
#include "plugin/PlugInCall.h"
#include "printerdata/SpoolerInfo.h"

namespace {
constexpr int MOST_WAITS = 4;   // then old settings are used as they are
constexpr DWORD MILLISECONDS_FOR_SERVER = 200;

// Some servers never get this driver: each is waited for once.
std::mutex g_csOldServers;
std::set<std::pair<std::u16string, ULONGLONG>> g_OldServers;   // printers with the version that stayed registered there

bool StaysOld(const WCHAR* szPrinterName, ULONGLONG ullVersion) {
    const std::lock_guard lock(g_csOldServers);
    return g_OldServers.contains({szPrinterName, ullVersion});
}
void NoteOldServer(const WCHAR* szPrinterName, ULONGLONG ullVersion) {
    const std::lock_guard lock(g_csOldServers);
    g_OldServers.emplace(szPrinterName, ullVersion);
}

bool IsLoadable(const MODULE_REG_ENTRY& entry) { return entry.dwFlags & MODULE_FLAG_ENABLED && entry.szModuleFileName[0]; }
bool IsSecureWatermark(const MODULE_REG_ENTRY& entry) { return !_strnicmp(entry.szModuleFileName, "QVSW", 4); }
}

CPrinterData::CControlSetLoader::CControlSetLoader(CPrinterData& printerData)
    : m_printerData(printerData), m_folder(ToAnsi(printerData.GetDriverDirectory())) {}

bool CPrinterData::CControlSetLoader::Load() {
    if (m_folder.empty() || !LoadFeatureSets()) return false;
    for (const char* szList : {PDL_LIST, RENDER_LIST}) {
        const auto entries = m_printerData.GetModuleMgr()->ReadWholeModuleList(szList);
        if (!entries) return false;
        DWORD dwNumber = 0;
        for (const MODULE_REG_ENTRY& entry : *entries) LoadModule(entry, ++dwNumber);
    }
    return true;
}

bool CPrinterData::CControlSetLoader::LoadFeatureSets() {
    MODULE_REG_ENTRY entry;
    int nWaited = 0;
    for (DWORD dwNumber = 1;;) {
        const std::string valueName = GetModuleValueName(FEATURE_SET_LIST, dwNumber);
        DebugLogPrint("Loading %s...", valueName.c_str());
        const StoredValue stored = m_printerData.GetModuleMgr()->ReadModuleEntry(valueName.c_str(), &entry);
        if (!stored.IsPresent()) return stored.IsAbsent();   // else the next call may find it
        if (dwNumber == 1 && MayBeUpgradedJustNow(entry)) {
            if (nWaited++ < MOST_WAITS) {
                Sleep(MILLISECONDS_FOR_SERVER);
                continue;
            }
            DebugLogPrint("CPrinterData::LoadControlSets() - Forcing to continue..\n");
            NoteOldServer(m_printerData.GetFriendlyPrinterName(), entry.ullFileVersion);
        }
        const bool bAsksAgain = IsUserPlugIn(entry) && PlugInCall::IsRunning();
        if (!IsSecureWatermark(entry) && !bAsksAgain) LoadModule(entry, dwNumber);
        ++dwNumber;
    }
}

// ---- modules --------------------------------------------------------------------------------------------------------
void CPrinterData::CControlSetLoader::LoadModule(const MODULE_REG_ENTRY& entry, DWORD dwNumber) {
    if (!IsLoadable(entry)) return;
    const HMODULE hModule = LoadDll(entry.szModuleFileName);
    if (!hModule) return;
    const auto pfnGetClass = FindExport<PFN_GETCLASS>(hModule, "GetClass");
    if (!pfnGetClass) {
        DebugLogPrint("CPrinterData::LoadControlSets(): Could not get GetClass() address!\n");
        return;
    }
    ApiPtr<CApiCtrlSetCollection> pControlSets(m_printerData.LoadControlSet(pfnGetClass, entry.szControlSetClassName));
    if (!pControlSets) {
        DebugLogPrint("CPrinterData::LoadControlSets(): Could not instantiate a class! - %s\n", entry.szControlSetClassName);
        return;
    }
    const bool bReady = CallModule([&] {
        pControlSets->SetPrinterData(&m_printerData);
        pControlSets->SetIndex(dwNumber);
    });
    if (bReady && m_printerData.m_ControlSets.InsertElementAt(pControlSets.get())) pControlSets.release();
}

HMODULE CPrinterData::CControlSetLoader::LoadDll(const char* szFileName) {
    if (const HMODULE hModule = DLM_LoadDll((m_folder + szFileName).c_str())) return hModule;
    DebugLogPrint("LoadControlSets() - dll load was unsuccessful. File=%s\n", (m_folder + szFileName).c_str());
    return MoveToClusterFolder() ? DLM_LoadDll((m_folder + szFileName).c_str()) : nullptr;
}

// A client of a cluster finds the driver where the spooler says, not where the cluster keeps it.
bool CPrinterData::CControlSetLoader::MoveToClusterFolder() {
    if (!m_printerData.m_bClusterAccessDenied) return false;
    DebugLogPrint("This part is for cluster server client only.\n");
    const auto* pInfo = GetSpoolerInfo<DRIVER_INFO_3W>(m_printerData);
    if (!pInfo || !pInfo->pDriverPath) return false;
    const std::string former = std::exchange(m_folder, ToAnsi(GetFolder(pInfo->pDriverPath)));
    return m_folder != former;
}

// ---- settings that are out of date ------------------------------------------------------------------------------------
// A connection's are brought up to date by its server.
bool CPrinterData::CControlSetLoader::MayBeUpgradedJustNow(const MODULE_REG_ENTRY& core) const {
    if (!m_printerData.m_bUsesOldSettings || m_printerData.IsPrintServer()) return false;
    const std::u16string coreModule = m_printerData.GetModuleMgr()->GetModNameW(CORE_MODULE);
    return core.ullFileVersion != GetFileVersion64((FromAnsi(m_folder) + coreModule).c_str()) &&
           !StaysOld(m_printerData.GetFriendlyPrinterName(), core.ullFileVersion);
}
