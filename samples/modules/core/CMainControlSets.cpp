#include "CMainControlSets.h"
#include <algorithm>
#include <cstring>
#include "MainBlock.h"
#include "SettingChoice.h"
#include "api/CApiPrinterData.h"
#include "settings/ListPositions.h"

namespace {

constexpr WORD OLDEST_SAME_LAYOUT = 347;   // older main blocks are converted by the driver

PD_MAIN* FindMainBlock(CApiPrinterData& printer, DEVMODEW& devMode) {
    return reinterpret_cast<PD_MAIN*>(printer.GetPrivateBlockFromDevMode(&devMode, PD_ID_MAIN, 0));
}

bool HasKnownLayout(const PD_HEADER& header) { return header.wVersion >= OLDEST_SAME_LAYOUT && header.wVersion <= PD_VERSION; }
bool IsWhole(const PD_MAIN* pMain) { return pMain && HasKnownLayout(pMain->Header) && pMain->Header.dwSize >= sizeof(PD_MAIN); }

// What both have; a shorter block leaves the rest as it is.
void CopySettings(const PD_MAIN& source, PD_MAIN& target) {
    const DWORD cbBlock = std::min<DWORD>(source.Header.dwSize, sizeof(PD_MAIN));
    memmove(&target.Header + 1, &source.Header + 1, cbBlock - sizeof(PD_HEADER));
}

// The version of the first block counts for all of them.
void MoveToFront(DEVMODEW& devMode, const PD_MAIN& main) {
    BYTE* const pArea = reinterpret_cast<BYTE*>(&devMode) + devMode.dmSize;
    BYTE* const pBlock = reinterpret_cast<BYTE*>(const_cast<PD_MAIN*>(&main));
    std::rotate(pArea, pBlock, pBlock + main.Header.dwSize);
}

// Which posters and watermarks there are decides what else is possible. Their own modules come after this one.
template<class... Blocks>
void CarryBlocks(DEVMODEW& source, DEVMODEW& target) {
    const auto carry = [](const auto* pGiven, auto* pOld) {
        if (!pGiven || !pOld) return;
        const PD_HEADER header = pOld->Header;   // which may tell of more than the record
        *pOld = *pGiven;
        pOld->Header = header;
    };
    (carry(FindBlock<Blocks>(&source), FindBlock<Blocks>(&target)), ...);
}

// Puts the block into the device mode, in place of one that may be there.
void Store(CApiPrinterData& printer, const PD_MAIN& main, DEVMODEW& devMode) {
    if (!printer.PutPrivateBlock(&main.Header, &devMode)) return;
    if (const PD_MAIN* pStored = FindMainBlock(printer, devMode)) MoveToFront(devMode, *pStored);
    Correct(printer, devMode);
}

}   // namespace

void CMainControlSets::VerifyPrivateData(CApiPrinterData* pPrinterData) {
    DEVMODEW* pDevMode = pPrinterData->GetDevModeW();
    if (!pDevMode || !pPrinterData->GetModelHeader()) return;
    PD_MAIN* pMain = FindMainBlock(*pPrinterData, *pDevMode);
    if (IsWhole(pMain)) return Correct(*pPrinterData, *pDevMode);
    if (pMain && !HasKnownLayout(pMain->Header)) return;
    PD_MAIN main = MakeMainBlock(*pPrinterData);
    if (pMain) CopySettings(*pMain, main);
    Store(*pPrinterData, main, *pDevMode);
}

void CMainControlSets::DevModeChanged(CApiPrinterData* pPrinterData) {
    DEVMODEW* pDevMode = pPrinterData->GetDevModeW();
    if (pDevMode) Correct(*pPrinterData, *pDevMode);
}

void CMainControlSets::CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) {
    if (!pSource || !pTarget || !pPrinterData->GetModelHeader()) return;
    const PD_MAIN* pGiven = FindMainBlock(*pPrinterData, *pSource);
    if (!pGiven || !HasKnownLayout(pGiven->Header)) return;
    PD_MAIN* pOld = FindMainBlock(*pPrinterData, *pTarget);
    PD_MAIN main =
        IsWhole(pOld) && IsWhole(pGiven) ? *pOld : MakeMainBlock(*pPrinterData);   // a shorter block leaves the rest to the default
    main.Chosen = {};
    CopySettings(*pGiven, main);
    ResolvePositions(*pPrinterData, *pSource, main);
    CarryBlocks<PD_PRINTFORMAT, PD_WATERMARK, PD_SECUREWATERMARK, PD_SECURITYPACKAGE>(*pSource, *pTarget);
    if (!IsWhole(pOld)) return Store(*pPrinterData, main, *pTarget);
    *pOld = main;
    Correct(*pPrinterData, *pTarget);
}

// The printer language must be one whose module is installed.
void CMainControlSets::VerifyPrinterSetup(CApiPrinterData* pPrinterData) {
    PRINTER_SETUP* pSetup = pPrinterData->GetPrinterSetup();
    if (!pSetup || (pSetup->bPdlEntry && pPrinterData->GetPDLIndex(pSetup->bPdlID))) return;
    BYTE bEntry = 0;
    const WORD wPDL = pPrinterData->GetDefaultPDL(&bEntry);
    if (!bEntry) return;
    pSetup->bPdlEntry = bEntry;
    pSetup->bPdlID = static_cast<BYTE>(wPDL);
    pPrinterData->SavePrinterSetup();
}
