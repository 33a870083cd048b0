// Posters, watermarks and files around a job: modules that add a block to the private settings and carry it from one device mode to
// another.
#include <cstring>
#include "CModuleRegistration.h"
#include "CPagelessControlSets.h"
#include "DefaultBlock.h"
#include "api/CApiPrinterData.h"

namespace {

constexpr char CONTROL_SETS[] = "CLayoutControlSets";

HMODULE g_hModule;

class CLayoutControlSets final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }

    void VerifyPrivateData(CApiPrinterData* pPrinterData) override {
        DEVMODEW* pDevMode = pPrinterData->GetDevModeW();
        if (pDevMode && !FindBlock(*pPrinterData, pDevMode)) pPrinterData->PutPrivateBlock(DEFAULT_BLOCK, pDevMode);
    }
    void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) override {
        const PD_HEADER* pGiven = pSource && pTarget ? FindBlock(*pPrinterData, pSource) : nullptr;
        if (pGiven) pPrinterData->PutPrivateBlock(pGiven, pTarget);
    }

private:
    static const PD_HEADER* FindBlock(CApiPrinterData& printer, DEVMODEW* pDevMode) {
        const PD_HEADER* pBlock = printer.GetPrivateBlockFromDevMode(pDevMode, DEFAULT_BLOCK->wMainID, 0);
        return pBlock && pBlock->dwSize >= DEFAULT_BLOCK->dwSize ? pBlock : nullptr;
    }
};

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

EXPORTED void* GetClass(const char* szClassName, DWORD) { return strcmp(szClassName, CONTROL_SETS) ? nullptr : new CLayoutControlSets; }

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD, void* pData) {
    const ModuleRole role = {.szControlSetClassName = CONTROL_SETS, .wMainID = DEFAULT_BLOCK->wMainID};
    return CModuleRegistration(g_hModule, *pModuleMgr, "FeatureSet").Run(dwCommand, {&role, 1}, pData);
}
