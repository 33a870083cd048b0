#include "sheet/CSheetModules.h"
#include <cstring>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "plugin/CPlugInWrapCS.h"
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace {

constexpr char LIGHT_CLASS[] = "CLiteControlSets";
constexpr char POSTER_CLASS[] = "CControlSetPoster";   // has nothing to show

bool IsClass(const MODULE_REG_ENTRY& entry, const char* szClassName) { return !strcmp(entry.szControlSetClassName, szClassName); }

// Not a leak that anybody should look for.
void LeaveAlive([[maybe_unused]] const CApiCtrlSetCollection* pCollection) {
#ifdef __SANITIZE_ADDRESS__
    __lsan_ignore_object(pCollection);
#endif
}

bool IsForSheets(const MODULE_REG_ENTRY& entry) {
    return entry.dwFlags & MODULE_FLAG_ENABLED && entry.szModuleFileName[0] && _strnicmp(entry.szModuleFileName, "QVSW", 4);
}

}   // namespace

// Only the host for programs of another kind ends its collections: elsewhere modules may still be called through them.
CSheetModules::~CSheetModules() {
    if (IsHostSplWow64() && IsWindows11OrLater()) m_collections.RemoveAll();
    for (LONG i = 0; i < m_collections.GetCount(); ++i) LeaveAlive(m_collections[i]);
    m_collections.ReleaseAll();
    while (!m_modules.empty()) m_modules.pop_back();
}

bool CSheetModules::Load(DWORD dwSheetKind) {
    DebugLogPrint("CSheetModules::Load(): Load modules!!\n");
    m_dwSheetKind = dwSheetKind;
    if (!m_PrinterData.GetModuleMgr()) return false;
    // Brings old registrations and settings up to date. Those that can't be are used as they are: better than no sheet.
    m_PrinterData.LoadControlSets();
    LoadFeatureSets();

    const PRINTER_SETUP* pSetup = m_PrinterData.ViewPrinterSetup();
    const bool bKnown = pSetup && m_PrinterData.GetMainPrivateData();
    CallModule([&] { LoadDataModule(PDL_LIST, bKnown ? m_PrinterData.GetPDLIndex(pSetup->bPdlID) : 1); });
    CallModule([&] { LoadDataModule(RENDER_LIST, bKnown ? pSetup->bRenderEntry : 1); });
    return true;
}

void CSheetModules::LoadFeatureSets() {
    DWORD dwNumber = 0;
    for (const MODULE_REG_ENTRY& entry : m_PrinterData.GetModuleMgr()->ReadModuleList(FEATURE_SET_LIST)) {
        ++dwNumber;
        if (IsForSheets(entry)) CallModule([&] { LoadFeatureSet(entry, dwNumber); });
    }
}

void CSheetModules::LoadFeatureSet(const MODULE_REG_ENTRY& entry, DWORD dwNumber) {
    const PFN_GETCLASS pfnGetClass = LoadModule(entry);
    if (!pfnGetClass) return;
    const PlugInModulePtr pPlugIn(static_cast<CApiPlugInModule*>(pfnGetClass("CApiPlugInModule", MODULE_INTERFACE_VERSION)));
    if (pPlugIn) return;   // adds no pages
    ApiPtr<CApiCtrlSetCollection> pCollection(
        static_cast<CApiCtrlSetCollection*>(pfnGetClass(entry.szControlSetClassName, MODULE_INTERFACE_VERSION)));
    if (!pCollection || IsClass(entry, POSTER_CLASS)) return;

    CApiCtrlSetCollection* const pAdded = pCollection.get();
    const DWORD nCount = Add(std::move(pCollection), dwNumber);
    const PRINTER_SETUP* pSetup = m_PrinterData.ViewPrinterSetup();
    const bool bLight = pSetup && pSetup->DeviceFlags.bLightControlSets;
    if (bLight != IsClass(entry, LIGHT_CLASS)) return;   // it takes part without showing anything
    m_bLight |= bLight;
    TakeControlSets(pAdded, nCount);
}

// The printer language and the renderer: one module each, chosen by the printer's setup.
void CSheetModules::LoadDataModule(const char* szList, DWORD dwNumber) {
    MODULE_REG_ENTRY entry;
    if (!m_PrinterData.GetModuleRegistryEntry(GetModuleValueName(szList, dwNumber).c_str(), &entry) || !entry.szModuleFileName[0]) return;
    const PFN_GETCLASS pfnGetClass = LoadModule(entry);
    if (!pfnGetClass) return;
    ApiPtr<CApiCtrlSetCollection> pCollection(m_PrinterData.LoadControlSet(pfnGetClass, entry.szControlSetClassName));
    if (!pCollection) {
        DebugLogPrint("CSheetModules::LoadDataModule(): Could not instantiate a class!\n");
        return;
    }
    CApiCtrlSetCollection* const pAdded = pCollection.get();
    TakeControlSets(pAdded, Add(std::move(pCollection), dwNumber));
}

PFN_GETCLASS CSheetModules::LoadModule(const MODULE_REG_ENTRY& entry) {
    DebugLogPrint("CSheetModules::LoadModule(): %s\n", entry.szModuleFileName);
    const std::u16string path = m_PrinterData.GetDriverDirectory() + WidenName(entry.szModuleFileName);
    ModuleHandle hModule(LoadLibraryW(path.c_str()));
    if (!hModule) return nullptr;
    const auto pfnGetClass = FindExport<PFN_GETCLASS>(hModule, "GetClass");
    if (pfnGetClass)
        m_modules.push_back(std::move(hModule));
    else
        DebugLogPrint("CSheetModules::LoadModule(): Could not get GetClass() address!\n");
    return pfnGetClass;
}

DWORD CSheetModules::Add(ApiPtr<CApiCtrlSetCollection> pCollection, DWORD dwNumber) {
    pCollection->SetUIManager(&m_Manager);
    pCollection->SetPrinterData(&m_PrinterData);
    if (!m_collections.InsertElementAt(pCollection.get())) return 0;
    CApiCtrlSetCollection* const pAdded = pCollection.release();
    const DWORD nCount = pAdded->GetControlSetCount(m_dwSheetKind);
    pAdded->SetIndex(dwNumber);
    pAdded->SetUIManager(&m_Manager);   // some modules forget it when they are told their number
    return nCount;
}

void CSheetModules::TakeControlSets(CApiCtrlSetCollection* pCollection, DWORD nCount) {
    for (DWORD i = 0; i < nCount; ++i)
        if (CApiControlSet* pControlSet = pCollection->GetControlSet(i, m_dwSheetKind))
            m_controlSets.push_back(&m_guarded.emplace_back(*pControlSet));
}
