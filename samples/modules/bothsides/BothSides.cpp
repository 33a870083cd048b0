// A plug-in that prints every document on both sides of the paper. docs/plugins.md explains it.
#include <cstring>
#include "api/CApiModuleMgr.h"
#include "api/CApiPlugInFSHelper.h"
#include "api/CApiPlugInFeatureSet.h"
#include "api/CApiPlugInUtil.h"
#include "api/CApiUserPlugInInstaller.h"
#include "api/ModuleExports.h"
#include "platform/registry.h"

namespace {

constexpr INT SDK_VERSION = 110;   // the oldest driver that has all that is used here
constexpr PlugInDescriptor DESCRIPTOR = {.wSubID = 0, .wGap = 0, .dwPlugInID = 0xB0751DE5};   // the id is this plug-in's alone

constexpr DWORD OPTION_DUPLEX = 22, OPTION_BOOKLET = 23;

HMODULE g_hModule;

bool IsOnBothSides(CApiPlugInUtil_110& printer) {
    DWORD dwDuplex = DMDUP_SIMPLEX, dwBooklet = 0;
    printer.GetOption(OPTION_DUPLEX, &dwDuplex);
    printer.GetOption(OPTION_BOOKLET, &dwBooklet);
    return dwDuplex != DMDUP_SIMPLEX || dwBooklet;
}

class BothSides final : public CApiPlugInFeatureSet {
public:
    void ChangeSettings() {
        CApiPlugInUtil_110* const pUtil = m_pHelper ? m_pHelper->GetPlugInUtil() : nullptr;
        if (!pUtil || IsOnBothSides(*pUtil)) return;   // setting the option again would take the document's covers and gutter away
        DWORD dwDuplex = DMDUP_VERTICAL;
        if (pUtil->SetOption(OPTION_DUPLEX, &dwDuplex)) pUtil->DevModeChanged();   // the driver corrects what doesn't go together
    }

    LONG GetSDKVersion() override { return SDK_VERSION; }
    PFN_PLUGIN_DELETER GetDeleter() override {
        return [](void* pObject) { delete static_cast<BothSides*>(pObject); };
    }
    void SetHelper(CApiPlugInFSHelper_121* pHelper) override { m_pHelper = pHelper; }

    // For plug-ins that draw on pages.
    DWORD OnStartDoc(DWORD) override { return 0; }
    DWORD OnStartPage(DWORD, ULONGLONG) override { return 0; }
    DWORD OnEndPage(DWORD, ULONGLONG) override { return 0; }
    DWORD OnEndDoc(DWORD) override { return 0; }
    DWORD OnCommand(DWORD, DWORD, DWORD) override { return 0; }

private:
    CApiPlugInFSHelper_110* m_pHelper = nullptr;
};

// Without it no plug-in on this computer hears of documents.
bool SwitchHookOn() {
    constexpr DWORD ON = 1;
    HKEY hKey = nullptr;
    if (RegCreateKeyExW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Velmora Drun\\Shared Files", 0, nullptr, 0, KEY_SET_VALUE, nullptr, &hKey, nullptr))
        return false;
    const LONG lResult = RegSetValueExW(hKey, u"PluginSDKHook", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&ON), sizeof ON);
    RegCloseKey(hKey);
    return lResult == ERROR_SUCCESS;
}

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

EXPORTED void PluginStartDocPre(CApiPlugInFeatureSet* pFeatureSet) {
    if (pFeatureSet) static_cast<BothSides*>(pFeatureSet)->ChangeSettings();
}

EXPORTED void* GetClass(const char* szClassName, DWORD) {
    return std::strcmp(szClassName, "CApiPlugInFeatureSet") ? nullptr : static_cast<CApiPlugInFeatureSet*>(new BothSides);
}

EXPORTED INT GetQzpSDKVersion() { return SDK_VERSION; }

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD dwFlag, void* pData) {
    if (dwCommand == MODULE_REGISTER && !SwitchHookOn()) return MODULE_NOT_STORED;
    return pModuleMgr->GetInterface(1)->RunCommand(dwCommand, pModuleMgr, &DESCRIPTOR, g_hModule, dwFlag, pData);
}
