// A plug-in that asks for one more copy of each document. Its file's name says what manners it has beyond that.
#include <cstring>
#include <stdexcept>
#include "api/CApiModuleMgr.h"
#include "api/CApiPlugInFSHelper.h"
#include "api/CApiPlugInFeatureSet.h"
#include "api/CApiPlugInUtil.h"
#include "api/CApiUserPlugInInstaller.h"
#include "api/ModuleExports.h"
#include "options/OptionRecords.h"

namespace {

HMODULE g_hModule;

struct SignInFailure {   // goes with the module
    ~SignInFailure() { OutputDebugStringA("nobody signs in today"); }
};

bool IsNamed(const WCHAR* szPart) {
    WCHAR szPath[MAX_PATH] = {};
    GetModuleFileNameW(g_hModule, szPath, MAX_PATH);
    return wcsstr(szPath, szPart) != nullptr;
}

class FeatureSet final : public CApiPlugInFeatureSet {
public:
    LONG GetSDKVersion() override { return IsNamed(u"TooNew") ? 125 : 124; }
    PFN_PLUGIN_DELETER GetDeleter() override {
        return [](void* pObject) { delete static_cast<FeatureSet*>(pObject); };
    }
    void SetHelper(CApiPlugInFSHelper_121* pHelper) override { m_pHelper = pHelper; }
    DWORD OnStartDoc(DWORD) override { return 0; }
    DWORD OnStartPage(DWORD, ULONGLONG) override { return 0; }
    DWORD OnEndPage(DWORD, ULONGLONG) override { return 0; }
    DWORD OnEndDoc(DWORD) override { return 0; }
    DWORD OnCommand(DWORD, DWORD, DWORD) override { return 0; }

    CApiPlugInFSHelper_121* m_pHelper = nullptr;
};

void DamageSizes(DEVMODEW* pDevMode) {
    pDevMode->dmSize = 9;
    pDevMode->dmDriverExtra = 0xFFFF;
}

void SwitchWatermark(CApiPlugInUtil_123& printer, bool bOn) {
    constexpr DWORD WATERMARK = 110;
    WATERMARK_OPTION watermark = {};
    watermark.dwFlags = bOn;
    std::strcpy(watermark.szName, "DRAFT");
    printer.SetOption(WATERMARK, &watermark);
}

void AddTab(CApiPlugInUtil_123& printer) {
    constexpr DWORD TABS = 12;
    struct PACKED {
        TAB_INSERT_OPTION head;
        TAB_INSERT_ENTRY tab;
    } tabs = {.head = {.dwKind = 2, .abUnused = {}, .dwCount = 1}, .tab = {}};
    tabs.tab.dwPage = IsNamed(u"Later") ? 3 : 1;
    tabs.tab.dwTabPosition = 1;
    tabs.tab.wszLine1[0] = u'A';
    printer.SetOption(TABS, &tabs);
}

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return !IsNamed(u"Declines");
}

EXPORTED void* GetClass(const char* szClassName, DWORD) {
    if (IsNamed(u"QVPC")) throw SignInFailure();   // in the place of the print-management client
    return std::strcmp(szClassName, "CApiPlugInFeatureSet") ? nullptr : static_cast<CApiPlugInFeatureSet*>(new FeatureSet);
}

EXPORTED void PluginStartDocPre(CApiPlugInFeatureSet* pFeatureSet) {
    CApiPlugInFSHelper_121* const pHelper = static_cast<FeatureSet*>(pFeatureSet)->m_pHelper;
    OutputDebugStringA(pHelper ? "plug-in called" : "plug-in called without help");
    if (!pHelper) return;
    DEVMODEW* const pDevMode = pHelper->GetPlugInUtil()->GetDevMode();
    ++pDevMode->dmCopies;
    if (IsNamed(u"Sizes")) {
        DamageSizes(pDevMode);
        pHelper->GetPlugInUtil()->DevModeChanged();
        DamageSizes(pDevMode);
    }
    if (IsNamed(u"Marks")) {
        SwitchWatermark(*pHelper->GetPlugInUtil(), true);
        AddTab(*pHelper->GetPlugInUtil());
    }
    if (IsNamed(u"Clears")) SwitchWatermark(*pHelper->GetPlugInUtil(), false);
    if (IsNamed(u"Stamps")) FindBlock<PD_WATERMARK>(pDevMode)->bBitmapWatermark = TRUE;
    if (!IsNamed(u"Throws")) return;
    constexpr DWORD PRINTER_LANGUAGE = 3300;
    DWORD dwLanguage = 3;
    if (pHelper->GetPlugInUtil()->SetOption(PRINTER_LANGUAGE, &dwLanguage)) throw std::runtime_error("no documents today");
}

EXPORTED INT GetQzpSDKVersion() { return 124; }

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD dwFlag, void* pData) {
    constexpr PlugInDescriptor DESCRIPTOR = {.wSubID = 0, .wGap = 0, .dwPlugInID = 4712};
    return pModuleMgr->GetInterface(1)->RunCommand(dwCommand, pModuleMgr, &DESCRIPTOR, g_hModule, dwFlag, pData);
}
