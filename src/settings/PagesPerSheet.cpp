/*
 * Sets how many pages share a sheet and keeps the dependent members of the main block in step.
 * SetPagesPerSheet does the writing for choices, replacements and forced numbers alike.
 * Nup.nOwnPages holds the user's number while another one stands in for it: ReplacePagesPerSheet
 * and BeginBooklet note it, RestorePagesPerSheet brings it back.
 */
#include "settings/PagesPerSheet.h"
#include "settings/Finishing.h"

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
        // The table holds portrait grids; in any other orientation 6 pages change from 3 columns
        // and 2 rows to 2 columns and 3 rows.
        return settings.pDevMode->dmOrientation == DMORIENT_PORTRAIT ? portrait : NupGrid{portrait.cRows, portrait.cColumns};
    }
    return {};
}

void SetPagesPerSheet(PD_MAIN& main, WORD wPages, NupStyle style) {
    main.wPagesPerSheet = wPages;
    main.wNupPageOrder = style.wPageOrder;
    main.Nup.bBorder = style.bBorder;
    main.Nup.bTurned = IsSheetTurned(wPages);
    main.Nup.nOwnPages = IsBookletMade(main) ? wPages : 0;
}

void ChoosePagesPerSheet(PD_MAIN& main, WORD wPages, NupStyle style, WORD wNupWord) {
    main.wNupWord = wNupWord;
    main.Nup.nCleared = 0;
    SetPagesPerSheet(main, wPages, style);
}

void ReplacePagesPerSheet(PD_MAIN& main, WORD wPages, NupStyle style) {
    // Only the first replacement notes the number: 4 replaced by 2 and then by 1 still leaves 4 to
    // restore.
    const bool bOwn = !main.Nup.nOwnPages && main.wPagesPerSheet != wPages;
    const DWORD dwOwn = bOwn ? DWORD{main.wPagesPerSheet} : DWORD{main.Nup.nOwnPages};
    SetPagesPerSheet(main, wPages, style);
    // Written last, as SetPagesPerSheet overwrites the note.
    main.Nup.nOwnPages = dwOwn;
}

void RestorePagesPerSheet(PD_MAIN& main) {
    // Without a note this is 0, which is no offered number, so nothing changes.
    if (IsPagesPerSheet(main.Nup.nOwnPages)) SetPagesPerSheet(main, main.Nup.nOwnPages);
}

void BeginBooklet(PD_MAIN& main) {
    if (!main.Booklet.bBooklet && !main.Nup.nOwnPages) main.Nup.nOwnPages = main.wPagesPerSheet;
    main.Booklet.bBooklet = 1;
    main.Booklet.bAdded = 0;
}

void EndBooklet(PD_MAIN& main) {
    main.Booklet.bBooklet = main.Booklet.bBookletAllowed = 0;
    if (IsStapledInFold(main)) SwitchStaples(main, 0);
}

void EndPoster(const Settings& settings) {
    if (settings.pMain) settings.pMain->PrintFlags.bPoster = 0;
    if (!settings.pFormat) return;
    settings.pFormat->dwPosterLayout = POSTER_OFF;
    settings.pFormat->dwSheetsPerPage = 1;
}

bool ForcePagesPerSheet(PD_MAIN& main) {
    const WORD wForced = main.Qvpm.bForcedPagesPerSheet;
    if (!main.Qvpm.Force.bForceNup || main.wPagesPerSheet > 1 || !IsPagesPerSheet(wForced)) return false;
    SetPagesPerSheet(main, wForced);
    return true;
}
