#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Files.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "plugin/CPlugInWrapCS.h"
#include "printerdata/CControlSetLoader.h"
#include "printerdata/CPrinterData.h"

namespace {
constexpr DWORD DRIVER_IN_SYSTEM_FOLDER = 3;   // platform whose modules are found by a search
constexpr DWORD DRIVER_IN_OWN_FOLDER = 2;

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
DWORD CPrinterData::GetPDLIndex(WORD wPDLID) {
    CModuleMgr* pModuleMgr = GetModuleMgr();
    return pModuleMgr ? FindPDL(pModuleMgr->ReadModuleList(PDL_LIST), wPDLID) : 0;
}

WORD CPrinterData::GetDefaultPDL(BYTE* pbEntryNumber) {
    const CTraceScope trace("CPrinterData::GetDefaultPDL()");
    const MD_BASE* pModel = GetModelHeader();
    CModuleMgr* pModuleMgr = GetModuleMgr();
    const auto pdls = GetPDLList(pModel);
    if (pdls.empty() || !pModuleMgr) return PDL_XPS;
    const std::vector<MODULE_REG_ENTRY> entries = pModuleMgr->ReadModuleList(PDL_LIST);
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
    InstallStdModules();
    SetPrinterRegData("Installed", REG_DWORD, &INSTALLED, sizeof INSTALLED);
    VerifyPrinterSetup();
    SavePrinterSetup();
    ProfileSaveDefaultDevMode(0);
    return TRUE;
}

std::recursive_mutex CPrinterData::m_csRegistrations;

BOOL CPrinterData::InstallStdModules() {
    const CTraceScope trace("CPrinterData::InstallStdModules()");
    const std::lock_guard lock(m_csRegistrations);
    constexpr DWORD PLUGINS_ON = 1;
    SetPrinterRegData("QzPluginSupport", REG_DWORD, &PLUGINS_ON, sizeof PLUGINS_ON);
    RegisterToolInstallPath();
    if (!*GetFriendlyPrinterName()) return TRUE;
    // A caller's handle may allow less than the user could do.
    const HANDLE hWritable = GetWritableHandle();
    CModuleMgr moduleMgr(GetFriendlyPrinterName(), hWritable ? hWritable : m_hPrinter, TRUE);
    MODULE_ATTRIBUTES attributes;
    if (m_dwPlatform != DRIVER_IN_SYSTEM_FOLDER) {
        moduleMgr.EnumAndAddQZModules(GetDriverDirectory(), &attributes);
        return TRUE;
    }
    const std::string folder = NarrowName(GetDriverDirectory());
    for (BOOL bFound = moduleMgr.EnumQZModulesA(folder.c_str(), &attributes); bFound;
         bFound = moduleMgr.EnumQZModulesA(nullptr, &attributes))
        moduleMgr.AddDescribedModule(attributes);
    return TRUE;
}

BOOL CPrinterData::RegisterToolInstallPath() {
    if (IsThisClient() || m_dwPlatform != DRIVER_IN_OWN_FOLDER || !FileExists(u"vact.exe", GetDriverDirectory())) return TRUE;
    const std::string folder = NarrowName(GetDriverDirectory());   // stored without its terminator
    return WriteLocalMachineValue("Software\\Wow6432Node\\Velmora Drun\\BIDI Support\\", "InstallPath", REG_SZ, folder.data(),
                                  static_cast<DWORD>(folder.size()));
}

// ---- upgrade --------------------------------------------------------------------------------------------------------
BOOL CPrinterData::UpgradePrinter(BYTE bForce) try {
    const CTraceScope trace("CPrinterData::UpgradePrinter()");
    if (IsThisClient() && !bForce) return TRUE;
    if (!GetModuleMgr()) return TRUE;
    GetModuleMgr()->CheckModRegEntries();
    DWORD cInfos = 0;
    GetModuleMgr()->GetModuleInfoList(nullptr, &cInfos);
    std::vector<MODULE_INFO_ENTRY> infos(cInfos);
    if (infos.empty() || !GetModuleMgr()->GetModuleInfoList(infos.data(), &cInfos)) return TRUE;
    const std::u16string_view coreFile = infos.front().szCoreFile;
    StringCchCopyW(m_szModuleTag, std::size(m_szModuleTag), coreFile.substr(std::min<SIZE_T>(4, coreFile.size())).data());

    for (const char* szList : MODULE_LISTS) {
        const DWORD dwResult = ZqClearModuleReg(szList);
        if (dwResult == CLEARING_FAILED) return FALSE;
        if (dwResult == REGISTRATIONS_CURRENT && szList == FEATURE_SET_LIST) return TRUE;
    }
    InstallStdModules();
    UpgradeSecurityPkg();
    UpgradeWatermark();
    for (const MODULE_INFO_ENTRY& info : infos) {
        const std::u16string fileName = info.bPlugIn ? GetPlugInFileAfterUpgrade(info) : std::u16string();
        if (fileName.empty() || GetModuleMgr()->AddModule((GetDriverDirectory() + fileName).c_str(), 1) != MODULE_DONE) continue;
        GetModuleMgr()->EnableModule(fileName.c_str(), 1, info.bEnabled ? MODULE_ENABLED : MODULE_DISABLED);
    }
    if (UpgradeDefaultDevMode()) return TRUE;
    DebugLogPrint(" *** CPrinterData::UpgradePrinter() - UpgradeDefaultDevMode() failed! \n");
    return FALSE;
} catch (...) {
    DebugLogPrint(" *** CPrinterData::UpgradePrinter() - Caught an exception! \n");
    return FALSE;
}

std::u16string CPrinterData::GetPlugInFileAfterUpgrade(const MODULE_INFO_ENTRY& info) {
    const std::u16string fileName = info.szCoreFile;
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

DWORD CPrinterData::ZqClearModuleReg(const char* szListPrefix) {
    DebugLogPrint("ZqClearModuleReg()");
    MODULE_REG_ENTRY entry;
    for (SIZE_T nNumber = 1;; ++nNumber) {
        const std::string valueName = GetModuleValueName(szListPrefix, nNumber);
        if (!GetModuleMgr()) return CLEARING_FAILED;
        if (!GetModuleRegistryEntry(valueName.c_str(), &entry)) return REGISTRATIONS_CLEARED;
        const std::u16string coreModule = GetDriverDirectory() + std::u16string(GetModuleMgr()->GetModNameW(u"QVFs60_%s.dll"));
        if (entry.ullFileVersion >= ReadFileVersion(coreModule.c_str())) {
            DebugLogPrint("CPrinterData::ZqClearModuleReg() aborted!!! szFSFilename = %ls, regEntry.i64DLLVer = %d\n", coreModule.c_str(),
                          entry.ullFileVersion);
            return REGISTRATIONS_CURRENT;
        }
        if (!SetPrinterRegData(valueName.c_str(), REG_BINARY, "", 0)) {
            m_bModuleRegPending = TRUE;
            return CLEARING_FAILED;
        }
    }
}

LONGLONG CPrinterData::GetFileVersionMSLS(const char* szPath) {
    WCHAR szWidePath[MAX_PATH];
    ConvertText(szWidePath, MAX_PATH, szPath, CP_ACP, Conversion::Forced);
    return static_cast<LONGLONG>(ReadFileVersion(szWidePath));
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
