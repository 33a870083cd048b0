// The printer languages of the sample printers. The module stands in the printer's list once for each language that the model
// speaks: the driver chooses among them.
#include <cstring>
#include <vector>
#include "CModuleRegistration.h"
#include "CPagelessControlSets.h"
#include "api/ModelIds.h"

namespace {

constexpr char CONTROL_SETS[] = "CPdlControlSets";
constexpr PdlId LANGUAGES[] = {PDL_PCLXL, PDL_PCL5C, PDL_PCL5E, PDL_VPDL, PDL_PDF, PDL_XPS};

HMODULE g_hModule;

class CPdlControlSets final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
};

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

EXPORTED void* GetClass(const char* szClassName, DWORD) { return strcmp(szClassName, CONTROL_SETS) ? nullptr : new CPdlControlSets; }

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD, void* pData) {
    std::vector<ModuleRole> roles;
    for (const PdlId nPDL : LANGUAGES)
        if (pModuleMgr->IsPDLSupported(nPDL)) roles.push_back({.szControlSetClassName = CONTROL_SETS, .dwPDL = nPDL});
    return CModuleRegistration(g_hModule, *pModuleMgr, "PDL").Run(dwCommand, roles, pData);
}
