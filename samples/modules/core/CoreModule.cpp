// The feature set that every printer has: it owns the main block of the private settings.
#include <cstring>
#include "AboutBox.h"
#include "CMainControlSets.h"
#include "CModuleRegistration.h"
#include "api/PrivateBlocks.h"

namespace {

// One row serves both ways in: GetClass compares the requested name with it, and RunQZModuleCmd
// hands the table to the registration.
constexpr ModuleRole ROLES[] = {{.szControlSetClassName = "CMainControlSets", .wMainID = PD_ID_MAIN}};

// Set while the library is being attached, so it is there before RunQZModuleCmd needs it.
HMODULE g_hModule;

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

// A new object at each call for the one name in ROLES; null for a different name.
EXPORTED void* GetClass(const char* szClassName, DWORD) {
    return strcmp(szClassName, ROLES[0].szControlSetClassName) ? nullptr : new CMainControlSets;
}

// Without control sets, or when they have no printer data, no box appears.
EXPORTED void RunAbout(HWND hwndPage, PD_MAIN*, CApiCtrlSetCollection* pMainControlSets, HMODULE hModule) {
    CApiPrinterData* const pPrinterData = pMainControlSets ? pMainControlSets->GetPrinterData() : nullptr;
    if (pPrinterData) ShowAboutBox(hwndPage, hModule, *pPrinterData);
}

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD, void* pData) {
    return CModuleRegistration(g_hModule, *pModuleMgr, "FeatureSet").Run(dwCommand, ROLES, pData);
}
