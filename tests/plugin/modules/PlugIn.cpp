// A user plug-in that keeps a few bytes in the settings. It installs itself, as all of them do.
#include <cstring>
#include "api/CApiModuleMgr.h"
#include "api/CApiPlugInModule.h"
#include "api/CApiUserPlugInInstaller.h"
#include "api/ModuleExports.h"
#include "common/ModuleHandle.h"
#include "platform/driver.h"

#ifndef SDK_VERSION
#define SDK_VERSION 124
#endif
#ifndef HAS_BLOCK
#define HAS_BLOCK TRUE
#endif

#ifndef PLUGIN_ID
#define PLUGIN_ID 4711
#endif

namespace {

constexpr PlugInDescriptor DESCRIPTOR = {.wSubID = 7, .wGap = 0, .dwPlugInID = PLUGIN_ID};
HMODULE g_hModule;
WORD g_wDataSize = 8;
const WCHAR* g_szAskedPrinter = nullptr;

// Any question makes the driver open the printer with its modules.
void AskDriver() {
    if (!g_szAskedPrinter) return;
    const auto pfnAsk = FindExport<PFN_DRVDEVICECAPABILITIES>(GetModuleHandleW(u"QVUU60_X.dll"), "DrvDeviceCapabilities");
    const DWORD dwPapers = pfnAsk(nullptr, const_cast<WCHAR*>(g_szAskedPrinter), DC_PAPERS, nullptr, nullptr);
    OutputDebugStringA(dwPapers && dwPapers != static_cast<DWORD>(DC_ERROR) ? "plug-in has asked" : "plug-in got no answer");
}

class PlugIn final : public CApiPlugInModule {
public:
    LONG GetSDKVersion() override { return SDK_VERSION; }
    PFN_PLUGIN_DELETER GetDeleter() override {
        return [](void* pObject) {
            OutputDebugStringA("plug-in deleted");
            AskDriver();
            delete static_cast<PlugIn*>(pObject);
        };
    }
    BYTE GetPlugInDataInfo(PlugInDataInfo* pInfo) override {
        AskDriver();
        *pInfo = {.wSubID = DESCRIPTOR.wSubID, .wSize = g_wDataSize};
        return HAS_BLOCK;
    }
};

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

EXPORTED void SetDataSize(WORD wDataSize) { g_wDataSize = wDataSize; }   // what another version of the plug-in needs

EXPORTED void AskAbout(const WCHAR* szPrinterName) { g_szAskedPrinter = szPrinterName; }   // whenever the driver calls

EXPORTED INT GetQzpSDKVersion() { return SDK_VERSION; }

EXPORTED void* GetClass(const char* szClassName, DWORD) {
    AskDriver();
    return std::strcmp(szClassName, "CApiPlugInModule") ? nullptr : new PlugIn;
}

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD dwFlag, void* pData) {
    return pModuleMgr->GetInterface(1)->RunCommand(dwCommand, pModuleMgr, &DESCRIPTOR, g_hModule, dwFlag, pData);
}
