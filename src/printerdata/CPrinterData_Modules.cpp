#include <algorithm>
#include <cstring>
#include <utility>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Files.h"
#include "common/Paths.h"
#include "common/PrinterLock.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "plugin/CPlugInWrapCS.h"
#include "printerdata/AutoConfigTool.h"
#include "printerdata/CControlSetLoader.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PrinterLanguages.h"
#include "printerdata/PrinterUpdate.h"

// ---- registrations --------------------------------------------------------------------------------------------------
CModuleMgr* CPrinterData::GetModuleMgr() {
    const CTraceScope trace("CPrinterData::GetModuleMgr()");
    const WCHAR* szPrinterName = GetFriendlyPrinterName();
    if (m_pModuleMgr && !_wcsicmp(m_pModuleMgr->GetPrinterName(), szPrinterName)) {
        if (m_hModuleMgrPrinter != m_hPrinter) m_pModuleMgr->UsePrinter(m_hPrinter);
    } else {
        m_pModuleMgr.reset(*szPrinterName ? new CModuleMgr(szPrinterName, m_hPrinter, !m_hPrinter, m_pDriverInfo) : nullptr);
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
// While they can't be read, the one in use keeps its number: whoever finds none looks for another language.
DWORD CPrinterData::GetPDLIndex(WORD wPDLID) {
    if (const auto languages = PrinterLanguages::Read(GetModuleMgr())) return languages->Find(wPDLID);
    return m_pPrinterSetup && m_pPrinterSetup->bPdlID == wPDLID ? m_pPrinterSetup->bPdlEntry : 0;
}

WORD CPrinterData::GetDefaultPDL(BYTE* pbEntryNumber) {
    const CTraceScope trace("CPrinterData::GetDefaultPDL()");
    const auto languages = PrinterLanguages::Read(GetModuleMgr());
    if (!languages) return PDL_XPS;
    const PrinterLanguages::Choice choice = languages->GetDefault(GetModelHeader());
    if (choice.bEntry) *pbEntryNumber = choice.bEntry;
    return choice.wPDL;
}

// ---- control sets ---------------------------------------------------------------------------------------------------
CApiCtrlSetCollection* CPrinterData::LoadControlSet(PFN_GETCLASS pfnGetClass, const char* szClassName) try {
    constexpr char PLUG_IN_CLASS[] = "CApiPlugInModule";
    const CTraceScope trace("CPrinterData::LoadControlSet()");
    const PlugInCall call;
    PlugInModulePtr pPlugIn(static_cast<CApiPlugInModule*>(pfnGetClass(PLUG_IN_CLASS, MODULE_INTERFACE_VERSION)));
    if (pPlugIn) {
        if (pPlugIn->GetSDKVersion() > NEWEST_SDK_VERSION) return nullptr;
        PlugInDataInfo info = {};
        if (pPlugIn->GetPlugInDataInfo(&info)) return new CPlugInWrapCS(std::move(pPlugIn));
    }
    if (!std::strcmp(szClassName, PLUG_IN_CLASS)) return nullptr;   // it has no control sets
    return static_cast<CApiCtrlSetCollection*>(pfnGetClass(szClassName, MODULE_INTERFACE_VERSION));
} catch (...) {
    DebugLogPrint(" *** PlugIn LoadControlSet() Caught any exception! \n");
    return nullptr;
}

BOOL CPrinterData::LoadControlSets() {
    const CTraceScope trace("CPrinterData::LoadControlSets()");
    if (m_bLoadingControlSets) return TRUE;
    if (m_dwFlags & FLAG_CONTROL_SETS_LOADED) return TRUE;
    if (!m_pModel && !LoadModelData()) {
        DebugLogPrint(" *** CPrinterData::LoadControlSets(): Could not load the model data file!\n");
        return FALSE;
    }
    if (!GetModuleMgr()) return FALSE;
    EnsureUpToDate();

    bool bLoaded = false;
    m_bLoadingControlSets = true;
    try {
        bLoaded = CControlSetLoader(*this).Load();
    } catch (...) { DebugLogPrint(" *** LoadControlSets() Caught any exception! \n"); }
    if (bLoaded) {
        m_dwFlags |= FLAG_CONTROL_SETS_LOADED;
    } else {
        m_ControlSets.RemoveAll();   // else the next call would load them a second time
        m_bDevModeUnread = true;     // it lacks what they would have completed
    }
    m_bLoadingControlSets = false;
    return bLoaded;
}

// ---- installation ---------------------------------------------------------------------------------------------------
BOOL CPrinterData::VerifyDriverInstalled() { return IsPrinterFlagSet("Installed", true); }

BOOL CPrinterData::InstallDriver() {
    constexpr DWORD INSTALLED = 1;
    return BringUpToDate(*this) && SetPrinterRegData("Installed", REG_DWORD, &INSTALLED, sizeof INSTALLED);   // else it is tried again
}

BOOL CPrinterData::InstallStdModules() {
    const CTraceScope trace("CPrinterData::InstallStdModules()");
    const PrinterLock lock(GetLockName());
    if (!lock) return FALSE;
    constexpr DWORD PLUGINS_ON = 1;
    const BOOL bStored = SetPrinterRegData("QzPluginSupport", REG_DWORD, &PLUGINS_ON, sizeof PLUGINS_ON);
    RegisterToolInstallPath();
    if (!*GetFriendlyPrinterName()) return bStored;
    // A caller's handle may allow less than the user could do.
    const HANDLE hWritable = GetWritableHandle();
    CModuleMgr moduleMgr(GetFriendlyPrinterName(), hWritable ? hWritable : m_hPrinter, TRUE);
    return moduleMgr.AddDriverModules(GetDriverDirectory(), m_dwPlatform == DRIVER_IN_SYSTEM_FOLDER) && bStored;
}

BOOL CPrinterData::RegisterToolInstallPath() {
    if (IsThisClient() || m_dwPlatform != DRIVER_PLATFORM || !FileExists(u"vact.exe", GetDriverDirectory())) return TRUE;
    const std::string folder = NarrowName(GetDriverDirectory());   // stored without its terminator
    return WriteLocalMachineValue(AUTOCONFIG_TOOL_KEY, AUTOCONFIG_TOOL_FOLDER, REG_SZ, folder.data(), static_cast<DWORD>(folder.size()));
}

// ---- upgrade --------------------------------------------------------------------------------------------------------
BOOL CPrinterData::UpgradePrinter(BYTE bForce) try {
    const CTraceScope trace("CPrinterData::UpgradePrinter()");
    if (!IsPrintServer() || (IsThisClient() && !bForce)) return TRUE;   // a connection's settings are its server's to upgrade
    return BringUpToDate(*this);
} catch (...) {
    DebugLogPrint(" *** CPrinterData::UpgradePrinter() - Caught an exception! \n");
    return FALSE;
}

// Once for each object, before it loads anything that is stored. Who can't change the printer goes on with what there is.
void CPrinterData::EnsureUpToDate() {
    if (std::exchange(m_bUpToDate, true)) return;
    if (IsPrintServer() && !IsUpToDate(*this)) UpgradePrinter(FALSE);
    ProvideModules(*this);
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
