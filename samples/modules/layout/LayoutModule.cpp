// Posters, watermarks and files around a job: modules that add a block to the private settings and carry it from one device mode to
// another.
#include <cstring>
#include <vector>
#include "CModuleRegistration.h"
#include "CPagelessControlSets.h"
#include "DefaultBlock.h"
#include "api/CApiPrinterData.h"

namespace {

// GetClass answers to this name and RunQZModuleCmd registers it, so both must use the same text.
constexpr char CONTROL_SETS[] = "CLayoutControlSets";

// Set when the module is loaded, for the registration in RunQZModuleCmd.
HMODULE g_hModule;

// That of a former driver may be shorter: what it lacks is the default's.
std::vector<BYTE> CompleteBlock(const PD_HEADER& given) {
    // dwSize counts the whole block with its header. If 100 bytes are given and the default has
    // 120, bytes 100 to 119 come from the default and the size becomes 120. A block that is as
    // long or longer is copied unchanged.
    const BYTE *const pGiven = reinterpret_cast<const BYTE*>(&given), *const pDefault = reinterpret_cast<const BYTE*>(DEFAULT_BLOCK);
    std::vector<BYTE> block(pGiven, pGiven + given.dwSize);
    if (given.dwSize >= DEFAULT_BLOCK->dwSize) return block;
    block.insert(block.end(), pDefault + given.dwSize, pDefault + DEFAULT_BLOCK->dwSize);
    reinterpret_cast<PD_HEADER*>(block.data())->dwSize = DEFAULT_BLOCK->dwSize;
    return block;
}

class CLayoutControlSets final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }

    // Leaves a device mode with a block at least as long as the default: a missing block is put
    // in, a short one completed, and a sufficient one isn't touched.
    void VerifyPrivateData(CApiPrinterData* pPrinterData) override {
        DEVMODEW* pDevMode = pPrinterData->GetDevModeW();
        if (!pDevMode) return;
        const PD_HEADER* pBlock = FindBlock(*pPrinterData, pDevMode);
        if (!pBlock)
            pPrinterData->PutPrivateBlock(DEFAULT_BLOCK, pDevMode);
        else if (pBlock->dwSize < DEFAULT_BLOCK->dwSize)
            PutWholeBlock(*pPrinterData, *pBlock, pDevMode);
    }
    void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) override {
        // Without a source, a target or a block in the source, the target keeps what it has.
        const PD_HEADER* pGiven = pSource && pTarget ? FindBlock(*pPrinterData, pSource) : nullptr;
        if (pGiven) PutWholeBlock(*pPrinterData, *pGiven, pTarget);
    }

private:
    static const PD_HEADER* FindBlock(CApiPrinterData& printer, DEVMODEW* pDevMode) {
        return printer.GetPrivateBlockFromDevMode(pDevMode, DEFAULT_BLOCK->wMainID, 0);
    }
    static void PutWholeBlock(CApiPrinterData& printer, const PD_HEADER& given, DEVMODEW* pDevMode) {
        // A copy of its own, since the given block may lie in the same device mode that is written
        // next.
        const std::vector<BYTE> block = CompleteBlock(given);
        printer.PutPrivateBlock(reinterpret_cast<const PD_HEADER*>(block.data()), pDevMode);
    }
};

}   // namespace

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void*) {
    if (dwReason == DLL_PROCESS_ATTACH) g_hModule = hModule;
    return TRUE;
}

// strcmp gives 0 for equal names, so any other name gets null. The object is given up through
// ScalarDeletingDestructor.
EXPORTED void* GetClass(const char* szClassName, DWORD) { return strcmp(szClassName, CONTROL_SETS) ? nullptr : new CLayoutControlSets; }

EXPORTED DWORD RunQZModuleCmd(DWORD dwCommand, CApiModuleMgr* pModuleMgr, DWORD, void* pData) {
    const ModuleRole role = {.szControlSetClassName = CONTROL_SETS, .wMainID = DEFAULT_BLOCK->wMainID};
    return CModuleRegistration(g_hModule, *pModuleMgr, "FeatureSet").Run(dwCommand, {&role, 1}, pData);
}
