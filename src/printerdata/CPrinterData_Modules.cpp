#include <algorithm>
#include <cstring>
#include <utility>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Files.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "plugin/CPlugInWrapCS.h"
#include "printerdata/AutoConfigTool.h"
#include "printerdata/CControlSetLoader.h"
#include "printerdata/CPrinterData.h"

namespace {

// Answers of ZqClearModuleReg.
constexpr DWORD CLEARING_FAILED = 0;
constexpr DWORD REGISTRATIONS_CLEARED = 1;
constexpr DWORD REGISTRATIONS_CURRENT = 2;   // as new as the driver's files: left as they are

bool IsEnabled(const MODULE_REG_ENTRY& entry) { return entry.dwFlags & MODULE_FLAG_ENABLED; }
WORD GetPDL(const MODULE_REG_ENTRY& entry) { return entry.dwFlags & MODULE_FLAGS_PDL; }

// The number of the enabled registration for that language; 0 when there is none.
DWORD FindPDL(const std::vector<MODULE_REG_ENTRY>& entries, WORD wPDL) {
    const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return IsEnabled(entry) && GetPDL(entry) == wPDL; });
    return found == entries.end() ? 0 : static_cast<DWORD>(found - entries.begin() + 1);
}
}

// ---- registrations --------------------------------------------------------------------------------------------------
CModuleMgr* CPrinterData::GetModuleMgr() {
    const CTraceScope trace("CPrinterData::GetModuleMgr()");
    const WCHAR* szPrinterName = GetFriendlyPrinterName();
    if (m_pModuleMgr && !_wcsicmp(m_pModuleMgr->GetPrinterName(), szPrinterName)) {
        if (m_hModuleMgrPrinter != m_hPrinter) m_pModuleMgr->UsePrinter(m_hPrinter);
    } else {
        m_pModuleMgr.reset(*szPrinterName ? new CModuleMgr(szPrinterName, m_hPrinter, !m_hPrinter) : nullptr);
    }
    m_hModuleMgrPrinter = m_hPrinter;
    return m_pModuleMgr.get();
}

BOOL CPrinterData::GetModuleRegistryEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) {
    CModuleMgr* pModuleMgr = GetModuleMgr();
    return pModuleMgr && pModuleMgr->GetModuleRegistryEntry(szValueName, pEntry);
}

BOOL CPrinterData::SetModuleRegistryEntry(const char* szValueName, const MODULE_REG_ENTRY* pEntry) {
    CModuleMgr* pModuleMgr = GetModuleMgr();
    return pModuleMgr && pModuleMgr->SetModuleRegistryEntry(szValueName, pEntry);
}

void CPrinterData::LoadModuleEntries() {
    CModuleMgr* pModuleMgr = GetModuleMgr();
    if (!pModuleMgr) return;
    for (const char* szList : MODULE_LISTS)
        for (const MODULE_REG_ENTRY& entry : pModuleMgr->ReadModuleList(szList)) AddModuleEntry(&entry);
}

BOOL CPrinterData::AddModuleEntry(const MODULE_REG_ENTRY* pEntry) {
    if (!pEntry || !pEntry->szModuleFileName[0]) return FALSE;
    if (m_ModuleEntries.GetCount() && IsModuleRegistered(pEntry->szModuleFileName)) return TRUE;
    auto pCopy = std::make_unique<MODULE_REG_ENTRY>(*pEntry);
    if (!m_ModuleEntries.InsertElementAt(pCopy.get())) return FALSE;
    pCopy.release();
    return TRUE;
}

BOOL CPrinterData::FileExists(const WCHAR* szFileName, const WCHAR* szDirectory) {
    std::u16string path = szDirectory ? szDirectory : u"";
    if (!path.empty() && !path.ends_with(u'\\')) path += u'\\';
    return static_cast<bool>(OpenForReading((path + szFileName).c_str()));
}

BOOL CPrinterData::IsModuleRegisteredW(const WCHAR* szFileName) { return szFileName && IsModuleRegistered(NarrowName(szFileName).c_str()); }

BOOL CPrinterData::IsModuleRegistered(const char* szFileName) {
    if (!szFileName) return FALSE;
    if (!m_ModuleEntries.GetCount()) LoadModuleEntries();
    for (LONG i = 0; i < m_ModuleEntries.GetCount(); ++i)
        if (!_stricmp(m_ModuleEntries[i]->szModuleFileName, szFileName))
            return FileExists(WidenName(szFileName).c_str(), GetDriverDirectory());
    return FALSE;
}

// ---- printer languages ----------------------------------------------------------------------------------------------
// While the spooler doesn't answer, a setup made without them would lose the printer's language: it isn't stored.
std::vector<MODULE_REG_ENTRY> CPrinterData::ReadLanguages() {
    CModuleMgr* pModuleMgr = GetModuleMgr();
    if (!pModuleMgr) return {};
    auto entries = pModuleMgr->ReadWholeModuleList(PDL_LIST);
    if (!entries) m_bSetupUnread = true;
    return std::move(entries).value_or(std::vector<MODULE_REG_ENTRY>());
}

DWORD CPrinterData::GetPDLIndex(WORD wPDLID) { return FindPDL(ReadLanguages(), wPDLID); }

WORD CPrinterData::GetDefaultPDL(BYTE* pbEntryNumber) {
    const CTraceScope trace("CPrinterData::GetDefaultPDL()");
    const MD_BASE* pModel = GetModelHeader();
    const auto pdls = GetPDLList(pModel);
    if (pdls.empty()) return PDL_XPS;
    const std::vector<MODULE_REG_ENTRY> entries = ReadLanguages();
    if (std::ranges::none_of(entries, IsEnabled)) return PDL_XPS;
    for (const MD_WORD& pdl : pdls) {
        const WORD wPDL = pModel->Flags5.Default_PDL ? pModel->DefaultPDLID : pdl.Value;
        if (const DWORD dwNumber = FindPDL(entries, wPDL)) {
            *pbEntryNumber = static_cast<BYTE>(dwNumber);
            return wPDL;
        }
    }
    return GetPDL(entries.front());
}

// ---- control sets ---------------------------------------------------------------------------------------------------
CApiCtrlSetCollection* CPrinterData::LoadControlSet(PFN_GETCLASS pfnGetClass, const char* szClassName) try {
    const CTraceScope trace("CPrinterData::LoadControlSet()");
    PlugInModulePtr pPlugIn(static_cast<CApiPlugInModule*>(pfnGetClass("CApiPlugInModule", MODULE_INTERFACE_VERSION)));
    if (pPlugIn) {
        if (pPlugIn->GetSDKVersion() > NEWEST_SDK_VERSION) return nullptr;
        PlugInDataInfo info = {};
        if (pPlugIn->GetPlugInDataInfo(&info)) return new CPlugInWrapCS(std::move(pPlugIn));
    }
    return static_cast<CApiCtrlSetCollection*>(pfnGetClass(szClassName, MODULE_INTERFACE_VERSION));
} catch (...) {
    DebugLogPrint(" *** PlugIn LoadControlSet() Caught any exception! \n");
    return nullptr;
}

BOOL CPrinterData::LoadControlSets() {
    const CTraceScope trace("CPrinterData::LoadControlSets()");
    if (m_bLoadingControlSets) return TRUE;
    m_bDeferredProfileSave = FALSE;
    if (m_dwFlags & FLAG_CONTROL_SETS_LOADED) return TRUE;
    if (m_abModelData.empty() && !LoadModelData()) {
        DebugLogPrint(" *** CPrinterData::LoadControlSets(): Could not load the model data file!\n");
        return FALSE;
    }
    if (!GetModuleMgr()) return FALSE;

    bool bLoaded = false;
    m_bLoadingControlSets = true;
    try {
        bLoaded = CControlSetLoader(*this).Load();
    } catch (...) { DebugLogPrint(" *** LoadControlSets() Caught any exception! \n"); }
    if (bLoaded)
        m_dwFlags |= FLAG_CONTROL_SETS_LOADED;
    else
        m_ControlSets.RemoveAll();   // else the next call would load them a second time
    m_bLoadingControlSets = false;
    return bLoaded;
}

// ---- installation ---------------------------------------------------------------------------------------------------
BOOL CPrinterData::VerifyDriverInstalled() {
    DWORD dwInstalled = 0, cbInstalled = sizeof dwInstalled;
    return GetPrinterRegData("Installed", &dwInstalled, &cbInstalled) && dwInstalled;
}

BOOL CPrinterData::InstallDriver() {
    constexpr DWORD INSTALLED = 1;
    BOOL bStored = InstallStdModules();
    VerifyPrinterSetup();
    bStored &= SavePrinterSetup();
    bStored &= ProfileSaveDefaultDevMode(0);
    return bStored && SetPrinterRegData("Installed", REG_DWORD, &INSTALLED, sizeof INSTALLED);   // else it is tried again
}

std::recursive_mutex CPrinterData::m_csRegistrations;

BOOL CPrinterData::InstallStdModules() {
    const CTraceScope trace("CPrinterData::InstallStdModules()");
    const std::lock_guard lock(m_csRegistrations);
    constexpr DWORD PLUGINS_ON = 1;
    const BOOL bStored = SetPrinterRegData("QzPluginSupport", REG_DWORD, &PLUGINS_ON, sizeof PLUGINS_ON);
    RegisterToolInstallPath();
    if (!*GetFriendlyPrinterName()) return bStored;
    // A caller's handle may allow less than the user could do.
    const HANDLE hWritable = GetWritableHandle();
    CModuleMgr moduleMgr(GetFriendlyPrinterName(), hWritable ? hWritable : m_hPrinter, TRUE);
    MODULE_ATTRIBUTES attributes;
    if (m_dwPlatform != DRIVER_IN_SYSTEM_FOLDER) {
        moduleMgr.EnumAndAddQZModules(GetDriverDirectory(), &attributes);
        return bStored && !moduleMgr.TakeStoreFailure();
    }
    const std::string folder = NarrowName(GetDriverDirectory());
    for (BOOL bFound = moduleMgr.EnumQZModulesA(folder.c_str(), &attributes); bFound;
         bFound = moduleMgr.EnumQZModulesA(nullptr, &attributes))
        moduleMgr.AddDescribedModule(attributes);
    return bStored && !moduleMgr.TakeStoreFailure();
}

BOOL CPrinterData::RegisterToolInstallPath() {
    if (IsThisClient() || m_dwPlatform != DRIVER_PLATFORM || !FileExists(u"vact.exe", GetDriverDirectory())) return TRUE;
    const std::string folder = NarrowName(GetDriverDirectory());   // stored without its terminator
    return WriteLocalMachineValue(AUTOCONFIG_TOOL_KEY, AUTOCONFIG_TOOL_FOLDER, REG_SZ, folder.data(), static_cast<DWORD>(folder.size()));
}

// ---- upgrade --------------------------------------------------------------------------------------------------------
BOOL CPrinterData::UpgradePrinter(BYTE bForce) try {
    const CTraceScope trace("CPrinterData::UpgradePrinter()");
    if (IsThisClient() && !bForce) return TRUE;
    if (!GetModuleMgr()) return TRUE;
    GetModuleMgr()->CheckModRegEntries();
    const std::optional<ModuleLists> former = ReadModuleLists();
    if (!former) return FALSE;
    const auto firstUsed = std::ranges::find_if(*former, [](const auto& entries) { return !entries.empty(); });
    if (firstUsed == former->end()) return TRUE;
    const std::u16string coreFile = WidenName(firstUsed->front().szCoreFileName);
    StringCchCopyW(m_szModuleTag, std::size(m_szModuleTag), coreFile.substr(std::min<SIZE_T>(4, coreFile.size())).c_str());

    for (const char* szList : MODULE_LISTS) {
        const DWORD dwResult = ZqClearModuleReg(szList);
        if (dwResult == REGISTRATIONS_CURRENT) return TRUE;
        if (dwResult == CLEARING_FAILED) return RestoreModuleLists(*former);
    }
    if (!RegisterAfresh(*former)) return RestoreModuleLists(*former);
    if (UpgradeDefaultDevMode()) return TRUE;
    DebugLogPrint(" *** CPrinterData::UpgradePrinter() - UpgradeDefaultDevMode() failed! \n");
    return FALSE;
} catch (...) {
    DebugLogPrint(" *** CPrinterData::UpgradePrinter() - Caught an exception! \n");
    return FALSE;
}

std::optional<CPrinterData::ModuleLists> CPrinterData::ReadModuleLists() {
    ModuleLists lists;
    for (SIZE_T n = 0; n < lists.size(); ++n) {
        auto entries = GetModuleMgr()->ReadWholeModuleList(MODULE_LISTS[n]);
        if (!entries) return {};
        lists[n] = std::move(*entries);
    }
    return lists;
}

BOOL CPrinterData::RegisterAfresh(const ModuleLists& former) {
    CModuleMgr& moduleMgr = *GetModuleMgr();
    moduleMgr.TakeStoreFailure();
    const BOOL bStored = InstallStdModules();
    UpgradeSecurityPkg();
    UpgradeWatermark();
    for (const auto& entries : former)
        for (const MODULE_REG_ENTRY& entry : entries) {
            const bool bPlugIn = !(entry.dwFlags & MODULE_FLAG_STANDARD);
            const std::u16string fileName = bPlugIn ? GetPlugInFileAfterUpgrade(entry) : std::u16string();
            if (fileName.empty() || moduleMgr.AddModule((GetDriverDirectory() + fileName).c_str(), 1) != MODULE_DONE) continue;
            moduleMgr.EnableModule(fileName.c_str(), 1, IsEnabled(entry) ? MODULE_ENABLED : MODULE_DISABLED);
        }
    return bStored && !moduleMgr.TakeStoreFailure();
}

// After a failure the next upgrade finds the printer as this one did, with its plug-ins. Answers FALSE, like the upgrade.
BOOL CPrinterData::RestoreModuleLists(const ModuleLists& former) {
    for (SIZE_T n = 0; n < former.size(); ++n) {
        SIZE_T nNumber = 0;
        for (const MODULE_REG_ENTRY& entry : former[n])
            SetModuleRegistryEntry(GetModuleValueName(MODULE_LISTS[n], ++nNumber).c_str(), &entry);
        DeletePrinterRegData(GetModuleValueName(MODULE_LISTS[n], nNumber + 1).c_str());   // nothing new may stand behind them
    }
    return FALSE;
}

std::u16string CPrinterData::GetPlugInFileAfterUpgrade(const MODULE_REG_ENTRY& entry) {
    const std::u16string fileName = WidenName(entry.szCoreFileName);
    const auto findInDriver = [this](const std::u16string& kind) {
        WCHAR szName[MAX_PATH];
        GetModuleMgr()->GetDLLNameFromEnvRegistryW((kind + u"60_%s.dll").c_str(), szName, MAX_PATH);
        return std::u16string(szName);
    };
    if (fileName.empty()) return {};
    if (!_wcsicmp(fileName.c_str(), u"qvplswmk.dll")) {
        PRINTER_SETUP setup = {};
        DWORD cbSetup = sizeof setup;
        return GetPrinterRegData("Setup", &setup, &cbSetup) && setup.DeviceFlags.bSecurityWatermarkModule ? findInDriver(u"QVSW")
                                                                                                          : std::u16string();
    }
    if (!_wcsnicmp(fileName.c_str(), u"QVCO", 4)) return findInDriver(u"QVCO");

    const std::u16string path = GetDriverDirectory() + fileName;
    MODULE_ATTRIBUTES attributes;
    if (GetModuleMgr()->GetModuleAttr(path.c_str(), &attributes) == MODULE_DONE && attributes.dwState != MODULE_NOT_REGISTERED) return {};
    const ModuleHandle module(LoadLibraryW(path.c_str()));
    const bool bPlugIn = FindExport<PFN_GETQZPSDKVERSION>(module, "GetQzpSDKVersion");
    return bPlugIn ? fileName : findInDriver(fileName.substr(0, 4));
}

// The core module's registration alone tells whether all are out of date: plug-ins count their versions differently.
DWORD CPrinterData::ZqClearModuleReg(const char* szListPrefix) {
    DebugLogPrint("ZqClearModuleReg()");
    CModuleMgr* pModuleMgr = GetModuleMgr();
    if (!pModuleMgr) return CLEARING_FAILED;
    MODULE_REG_ENTRY core;
    const LONG lResult = pModuleMgr->ReadModuleEntry(GetModuleValueName(FEATURE_SET_LIST, 1).c_str(), &core);
    if (lResult != ERROR_SUCCESS && lResult != ERROR_FILE_NOT_FOUND) return CLEARING_FAILED;
    const std::u16string coreModule = GetDriverDirectory() + std::u16string(pModuleMgr->GetModNameW(u"QVFs60_%s.dll"));
    if (lResult == ERROR_SUCCESS && core.ullFileVersion >= GetFileVersion64(coreModule.c_str())) {
        DebugLogPrint("CPrinterData::ZqClearModuleReg() aborted!!! szFSFilename = %ls, regEntry.i64DLLVer = %d\n", coreModule.c_str(),
                      core.ullFileVersion);
        return REGISTRATIONS_CURRENT;
    }
    const auto entries = pModuleMgr->ReadWholeModuleList(szListPrefix);
    if (!entries) return CLEARING_FAILED;
    for (SIZE_T nNumber = entries->size(); nNumber; --nNumber) {
        if (SetPrinterRegData(GetModuleValueName(szListPrefix, nNumber).c_str(), REG_BINARY, "", 0)) continue;
        m_bModuleRegPending = TRUE;
        return CLEARING_FAILED;
    }
    return REGISTRATIONS_CLEARED;
}

LONGLONG CPrinterData::GetFileVersionMSLS(const char* szPath) {
    WCHAR szWidePath[MAX_PATH];
    ConvertText(szWidePath, MAX_PATH, szPath, CP_ACP, Conversion::Forced);
    return static_cast<LONGLONG>(GetFileVersion64(szWidePath));
}

// Pictures of older drivers bear the first letters of the model's name, which the driver name has behind the maker's.
void CPrinterData::RemoveBitmap_31() {
    DebugLogPrint("CPrinterData::RemoveBitmap_31\n");
    constexpr SIZE_T MODEL_START = 8, MODEL_LENGTH = 6;
    const std::u16string driverName = GetDriverName();
    if (driverName.size() < MODEL_START + MODEL_LENGTH) return;   // any less would match the pictures of other drivers
    const std::u16string folder = GetDriverDirectory();
    WIN32_FIND_DATAW found;
    const HANDLE hSearch = FindFirstFileW((folder + driverName.substr(MODEL_START, MODEL_LENGTH) + u"*.bmp").c_str(), &found);
    if (hSearch == INVALID_HANDLE_VALUE) return;
    do DeleteFileW((folder + found.cFileName).c_str());
    while (FindNextFileW(hSearch, &found));
    FindClose(hSearch);
}
