#include "printerdata/CControlSetLoader.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/ModuleHandle.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "platform/kernel.h"
#include "plugin/CDllLoadMgr.h"
#include "printerdata/SpoolerInfo.h"

namespace {
constexpr ULONGLONG OLDEST_CORE_MODULE = MakeFileVersion(2, 2, 4, 37);
constexpr int MOST_ATTEMPTS = 6;
constexpr int PATIENT_ATTEMPTS = 4;   // then old settings are used as they are
constexpr DWORD MILLISECONDS_FOR_SERVER = 200;

bool IsLoadable(const MODULE_REG_ENTRY& entry) { return entry.dwFlags & MODULE_FLAG_ENABLED && entry.szModuleFileName[0]; }
bool IsSecureWatermark(const MODULE_REG_ENTRY& entry) { return !_strnicmp(entry.szModuleFileName, "QVSW", 4); }
}

CPrinterData::CControlSetLoader::CControlSetLoader(CPrinterData& printerData)
    : m_printerData(printerData), m_folder(printerData.GetDriverDirectory()) {}

bool CPrinterData::CControlSetLoader::Load() {
    if (!LoadFeatureSets()) return false;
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
    for (DWORD dwNumber = 1;;) {
        const std::string valueName = GetModuleValueName(FEATURE_SET_LIST, dwNumber);
        DebugLogPrint("Loading %s...", valueName.c_str());
        const LONG lResult = m_printerData.GetModuleMgr()->ReadModuleEntry(valueName.c_str(), &entry);
        if (lResult != ERROR_SUCCESS) {
            if (lResult != ERROR_FILE_NOT_FOUND) return false;   // the next call may find it
            if (dwNumber > 1 || m_printerData.m_bRegistrationsRepaired) return true;
            RepairRegistrations();
            continue;
        }
        if (IsLoadable(entry) && !IsSecureWatermark(entry)) {
            const Verdict verdict = dwNumber == 1 ? CheckCoreModule(entry) : Verdict::Load;
            if (verdict == Verdict::GiveUp) return false;
            if (verdict == Verdict::ReadAgain) continue;
            LoadModule(entry, dwNumber);
        }
        ++dwNumber;
    }
}

// ---- modules --------------------------------------------------------------------------------------------------------
void CPrinterData::CControlSetLoader::LoadModule(const MODULE_REG_ENTRY& entry, DWORD dwNumber) {
    if (!IsLoadable(entry)) return;
    const HMODULE hModule = LoadDll(WidenName(entry.szModuleFileName));
    if (!hModule) return;
    const auto pfnGetClass = FindExport<PFN_GETCLASS>(hModule, "GetClass");
    if (!pfnGetClass) {
        DebugLogPrint("CUIManager::LoadControlSets(): Could not get GetClass() address!\n");
        return;
    }
    ApiPtr<CApiCtrlSetCollection> pControlSets(m_printerData.LoadControlSet(pfnGetClass, entry.szControlSetClassName));
    if (!pControlSets) {
        DebugLogPrint("CPrinterData::LoadControlSets(): Could not instantiate a class! - %s\n", entry.szControlSetClassName);
        return;
    }
    pControlSets->SetPrinterData(&m_printerData);
    pControlSets->SetIndex(dwNumber);
    if (m_printerData.m_ControlSets.InsertElementAt(pControlSets.get())) pControlSets.release();
}

HMODULE CPrinterData::CControlSetLoader::LoadDll(const std::u16string& fileName) {
    if (const HMODULE hModule = DLM_LoadDll(ToAnsi(m_folder + fileName).c_str())) return hModule;
    DebugLogPrintW(u"LoadControlSets() - dll load was unsuccessful. File=%s\n", (m_folder + fileName).c_str());
    return MoveToClusterFolder() ? DLM_LoadDll(ToAnsi(m_folder + fileName).c_str()) : nullptr;
}

// A client of a cluster finds the driver where the spooler says, not where the cluster keeps it.
bool CPrinterData::CControlSetLoader::MoveToClusterFolder() {
    if (!m_printerData.m_bClusterAccessDenied) return false;
    DebugLogPrint("This part is for cluster server client only.\n");
    const auto* pInfo = GetSpoolerInfo<DRIVER_INFO_3W>(m_printerData);
    if (!pInfo || !pInfo->pDriverPath || GetFolder(pInfo->pDriverPath) == m_folder) return false;
    m_folder = GetFolder(pInfo->pDriverPath);
    return true;
}

// ---- registrations and settings that are out of date ------------------------------------------------------------------
void CPrinterData::CControlSetLoader::RepairRegistrations() {
    const std::lock_guard lock(m_csRegistrations);
    m_printerData.m_bRegistrationsRepaired = true;
    MODULE_REG_ENTRY entry;
    const LONG lResult = m_printerData.GetModuleMgr()->ReadModuleEntry(GetModuleValueName(FEATURE_SET_LIST, 1).c_str(), &entry);
    if (lResult != ERROR_FILE_NOT_FOUND) return;   // another thread did it
    ++m_nAttempts;
    m_printerData.InstallStdModules();
    m_printerData.UpgradeSecurityPkg();
    m_printerData.UpgradeWatermark();
    m_printerData.VerifyPrinterSetup();
    m_printerData.UpgradeDefaultDevMode();
}

auto CPrinterData::CControlSetLoader::CheckCoreModule(const MODULE_REG_ENTRY& entry) -> Verdict {
    const std::u16string coreModule = m_printerData.GetModuleMgr()->GetModNameW(u"QVFs60_%s.dll");
    const ULONGLONG ullInstalled = GetFileVersion64((m_folder + coreModule).c_str());
    const bool bSameVersion = entry.ullFileVersion == ullInstalled;
    if (!bSameVersion && !AcceptOtherVersion(entry, ullInstalled)) return Verdict::GiveUp;
    bool bSettingsCurrent = bSameVersion || m_printerData.m_bSkipModuleVersionCheck || GetSettingsVersion() == PD_VERSION;
    if (m_nAttempts >= PATIENT_ATTEMPTS) {
        DebugLogPrint("CPrinterData::LoadControlSets() - Forcing to continue..\n");
        m_printerData.m_bSkipModuleVersionCheck = bSettingsCurrent = true;
    }
    if (bSettingsCurrent && entry.dwSize == sizeof entry) return Verdict::Load;

    DebugLogPrint("CPrinterData::LoadControlSets() - calling upgrade printer..\n");
    if (m_nAttempts >= MOST_ATTEMPTS) {
        DebugLogPrint(" *** AVOID INFINITE LOOP!!!!\n");
        return Verdict::GiveUp;
    }
    if (++m_nAttempts < MOST_ATTEMPTS && !m_printerData.IsPrintServer()) {
        DebugLogPrint("CPrinterData::LoadControlSets() - retry = %d!\n", m_nAttempts);
        Sleep(MILLISECONDS_FOR_SERVER);   // it may be upgrading the printer just now
        return Verdict::ReadAgain;
    }
    return UpgradePrinter();
}

bool CPrinterData::CControlSetLoader::AcceptOtherVersion(const MODULE_REG_ENTRY& entry, ULONGLONG ullInstalled) {
    const ULONGLONG ullRegistered = GetFileVersion64((m_folder + WidenName(entry.szModuleFileName)).c_str());
    const PRINTER_SETUP* pSetup = m_printerData.m_pPrinterSetup.get();
    const ULONGLONG ullOldest = pSetup && pSetup->bPdlID != PDL_XPS ? OLDEST_CORE_MODULE : 0;
    if (ullRegistered < ullOldest) return ullInstalled >= ullRegistered;
    if (ullInstalled < entry.ullFileVersion) m_printerData.m_bSkipModuleVersionCheck = true;
    return true;
}

WORD CPrinterData::CControlSetLoader::GetSettingsVersion() const {
    const DEVMODEW* pDevMode = m_printerData.m_pDevmode;
    if (!pDevMode) return PD_VERSION;   // there are none yet that could be old
    if (pDevMode->dmDriverExtra < sizeof(PD_HEADER)) return 0;
    return reinterpret_cast<const PD_HEADER*>(reinterpret_cast<const BYTE*>(pDevMode) + pDevMode->dmSize)->wVersion;
}

auto CPrinterData::CControlSetLoader::UpgradePrinter() -> Verdict {
    if (!m_printerData.UpgradePrinter(FALSE)) {
        DebugLogPrint(" *** CPrinterData::LoadControlSets() - UpgradePrinter() failed for %ls!\n", m_printerData.GetFriendlyPrinterName());
        return Verdict::GiveUp;
    }
    m_printerData.ProfileSaveDefaultDevMode(0);
    if (PRINTER_SETUP* pSetup = m_printerData.GetPrinterSetup(); pSetup && !pSetup->bPdlEntry) {
        pSetup->bPdlID = static_cast<BYTE>(m_printerData.GetDefaultPDL(&pSetup->bPdlEntry));
        m_printerData.SavePrinterSetup();
    }
    return Verdict::ReadAgain;
}
