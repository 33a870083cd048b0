// Several pages on one sheet, and one page on several.
#pragma once
#include "settings/Settings.h"

constexpr bool IsPagesPerSheet(DWORD dwPages) {
    for (DWORD dwOffered : {1, 2, 4, 6, 8, 9, 12, 16, 25})
        if (dwPages == dwOffered) return true;
    return false;
}
constexpr bool IsSheetTurned(DWORD dwPages) {   // the pages lie crosswise to their sheet
    return dwPages == 2 || dwPages == 6 || dwPages == 8 || dwPages == 12;
}
inline constexpr DWORD POSTER_OFF = 0x10001;      // dwPosterLayout: one sheet by one
inline constexpr WORD NUP_ORDER_AUTOMATIC = 12;   // also the one of booklets

struct NupGrid {
    int cColumns = 1, cRows = 1;
};
NupGrid GetNupGrid(const Settings& settings);

inline constexpr WORD NUP_WORD_OF_OPTIONS = 0, NUP_WORD_OF_TICKETS = 30;

// How pages lie on a sheet, beside what their number decides.
struct NupStyle {
    bool bBorder = false;
    WORD wPageOrder = NUP_ORDER_AUTOMATIC;
};
inline NupStyle GetNupStyle(const PD_MAIN& main) { return {main.Nup.bBorder != 0, main.wNupPageOrder}; }

void SetPagesPerSheet(PD_MAIN& main, WORD wPages, NupStyle style);
inline void SetPagesPerSheet(PD_MAIN& main, WORD wPages) { SetPagesPerSheet(main, wPages, GetNupStyle(main)); }

// By an option or a ticket, each of which leaves its own mark in wNupWord.
void ChoosePagesPerSheet(PD_MAIN& main, WORD wPages, NupStyle style, WORD wNupWord);

// For as long as a booklet or extra sheets need it; then the user's own number comes back.
void ReplacePagesPerSheet(PD_MAIN& main, WORD wPages, NupStyle style);
inline void ReplacePagesPerSheet(PD_MAIN& main, WORD wPages) { ReplacePagesPerSheet(main, wPages, GetNupStyle(main)); }
void RestorePagesPerSheet(PD_MAIN& main);
void BeginBooklet(PD_MAIN& main);   // the user's own; notes his number of pages, also when it's the same
void EndBooklet(PD_MAIN& main);     // with its staples, which would make another one; the rules give the pages back

void EndPoster(const Settings& settings);

// Print management may demand several pages on a sheet of everyone who prints one. Counts that no printer knows are ignored.
bool ForcePagesPerSheet(PD_MAIN& main);   // false: everything stays as it was
