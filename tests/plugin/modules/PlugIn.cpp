// A user plug-in that keeps a few bytes in the settings. It installs itself, as all of them do.
#include <cstring>
#include "api/CApiModuleMgr.h"
#include "api/CApiPlugInModule.h"
#include "api/CApiUserPlugInInstaller.h"
#include "api/ModuleExports.h"

#ifndef SDK_VERSION
#define SDK_VERSION 124
#endif
#ifndef HAS_BLOCK
#define HAS_BLOCK TRUE
#endif

namespace {

constexpr PlugInDescriptor DESCRIPTOR = {.wSubID = 7, .wGap = 0, .dwPlugInID = 4711};
HMODULE g_hModule;
WORD g_wDataSize = 8;

class PlugIn final : public CApiPlugInModule {
public:
    LONG GetSDKVersion() override { return SDK_VERSION; }
    PFN_PLUGIN_DELETER GetDeleter() override {
        return [](void* pObject) {
            OutputDebugStringA("plug-in deleted");
            delete static_cast<PlugIn*>(pObject);
        };
    }
    BYTE GetPlugInDataInfo(PlugInDataInfo* pInfo) override {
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

EXPORTED INT GetQzpSDKVersion() { return SDK_VERSION; }

EXPORTED void* GetClass(const char* szClassName, DWORD) { return std::strcmp(szClassName, "CApiPlugInModule") ? nullptr : new PlugIn; }

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD dwFlag, void* pData) {
    return pModuleMgr->GetInterface(1)->RunCommand(dwCommand, pModuleMgr, &DESCRIPTOR, g_hModule, dwFlag, pData);
}
