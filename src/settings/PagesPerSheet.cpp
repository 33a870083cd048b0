#include "settings/PagesPerSheet.h"

namespace {

constexpr struct {
    WORD wPages;
    NupGrid portrait;
} GRIDS[] = {{2, {2, 1}}, {4, {2, 2}}, {6, {3, 2}}, {8, {4, 2}}, {9, {3, 3}}, {12, {4, 3}}, {16, {4, 4}}, {25, {5, 5}}};

}   // namespace

NupGrid GetNupGrid(const Settings& settings) {
    if (!settings.pMain) return {};
    for (const auto& [wPages, portrait] : GRIDS) {
        if (wPages != settings.pMain->wPagesPerSheet) continue;
        return settings.pDevMode->dmOrientation == DMORIENT_PORTRAIT ? portrait : NupGrid{portrait.cRows, portrait.cColumns};
    }
    return {};
}

void ForcePagesPerSheet(const Settings& settings) {
    PD_MAIN* const pMain = settings.pMain;
    PRINTER_SETUP* const pSetup = settings.pSetup;
    if (!pSetup || !pSetup->bPolicyManagerOn || !pMain || !pMain->Qvpm.Force.bForceNup || pMain->wPagesPerSheet > 1) return;
    const BYTE bPages = pMain->Qvpm.bForcedPagesPerSheet;
    if (!IsPagesPerSheet(bPages)) return;
    pMain->wPagesPerSheet = bPages;
    pMain->Nup.bTurned = IsSheetTurned(bPages);
    pSetup->VpdlOptions.bForcedNup = bPages != 1;
}
