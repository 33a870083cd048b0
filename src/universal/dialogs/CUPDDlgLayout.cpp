#include "universal/dialogs/CUPDDlgLayout.h"
#include "common/HostInfo.h"

namespace {

constexpr WORD SELECTION = 829, SEARCH = 830, RECENT = 831, OPTIONS = 832, FAVOURITES = 833, SETUP = 834;
enum class Since { Always, Vista };

struct LayoutRow {
    WORD wDialog;
    Language language;
    LayoutStep step;
    Since since = Since::Always;
};

constexpr LayoutRow ROWS[] = {
    {SELECTION, LANG_JAPANESE, {1, 20, 0, -37, 0}},
    {SELECTION, LANG_JAPANESE, {2, 20, 0, -20, 0}},
    {SELECTION, LANG_JAPANESE, {3, 20, 0, 0, 0}},
    {SELECTION, LANG_ITALIAN, {3, 20, 0, 0, 0}},

    {SEARCH, LANG_JAPANESE, {1042, 18, 0, -18, 0}},
    {SEARCH, LANG_JAPANESE, {1043, 18, 0, -18, 0}},
    {SEARCH, LANG_JAPANESE, {3, 18, 0, -18, 0}},
    {SEARCH, LANG_JAPANESE, {1019, -18, 0, 0, 0}},
    {SEARCH, LANG_JAPANESE, {1025, -18, 0, 0, 0}},
    {SEARCH, LANG_THAI, {1043, 15, 0, -15, 0}},
    {SEARCH, LANG_THAI, {3, 15, 0, -15, 0}},
    {SEARCH, LANG_THAI, {1042, 15, 0, -15, 0}},
    {SEARCH, LANG_THAI, {1019, -20, 0, 0, 0}},
    {SEARCH, LANG_THAI, {1025, -20, 0, 0, 0}},
    {SEARCH, LANG_THAI, {1020, 0, 3, 0, -6}, Since::Vista},
    {SEARCH, LANG_THAI, {1022, 0, 4, 0, -5}, Since::Vista},
    {SEARCH, LANG_THAI, {1024, 0, 3, 0, -4}, Since::Vista},
    {SEARCH, LANG_THAI, {1026, 0, 2, 0, -4}, Since::Vista},
    {SEARCH, LANG_THAI, {1027, 0, 3, 0, -3}, Since::Vista},
    {SEARCH, LANG_THAI, {1028, 0, 2, 0, -2}, Since::Vista},
    {SEARCH, LANG_THAI, {1029, 0, 3, 0, 0}, Since::Vista},
    {SEARCH, LANG_THAI, {1030, 0, 2, 0, 0}, Since::Vista},

    {RECENT, LANG_BULGARIAN, {1061, -30, 0, 0, 0}},
    {RECENT, LANG_BULGARIAN, {1042, 30, 0, -30, 0}},
    {RECENT, LANG_BULGARIAN, {1044, 30, 0, -30, 0}},
    {RECENT, LANG_BULGARIAN, {1046, 30, 0, -30, 0}},
    {RECENT, LANG_BULGARIAN, {1043, 30, 0, -30, 0}},
    {RECENT, LANG_JAPANESE, {1061, -18, 0, 0, 0}},
    {RECENT, LANG_JAPANESE, {1042, 18, 0, -18, 0}},
    {RECENT, LANG_JAPANESE, {1044, 18, 0, -18, 0}},
    {RECENT, LANG_JAPANESE, {1046, 18, 0, -18, 0}},
    {RECENT, LANG_JAPANESE, {1043, 18, 0, -18, 0}},
    {RECENT, LANG_POLISH, {1046, 30, 0, -30, 0}},
    {RECENT, LANG_THAI, {1042, 15, 0, -15, 0}},
    {RECENT, LANG_THAI, {1044, 15, 0, -15, 0}},
    {RECENT, LANG_THAI, {1046, 15, 0, -15, 0}},
    {RECENT, LANG_THAI, {1043, 15, 0, -15, 0}},
    {RECENT, LANG_THAI, {1061, -20, 0, 0, 0}},
    {RECENT, LANG_THAI, {1020, 0, 4, 0, -4}, Since::Vista},
    {RECENT, LANG_THAI, {1022, 0, 4, 0, -3}, Since::Vista},
    {RECENT, LANG_THAI, {1024, 0, 4, 0, -2}, Since::Vista},
    {RECENT, LANG_THAI, {1026, 0, 2, 0, 0}, Since::Vista},
    {RECENT, LANG_THAI, {1027, 0, 2, 0, 1}, Since::Vista},
    {RECENT, LANG_THAI, {1028, 0, 2, 0, 3}, Since::Vista},
    {RECENT, LANG_THAI, {1029, 0, 3, 0, 3}, Since::Vista},
    {RECENT, LANG_THAI, {1030, 0, 2, 0, 4}, Since::Vista},
    {RECENT, LANG_THAI, {1021, 0, 10, 0, 0}, Since::Vista},
    {RECENT, LANG_THAI, {1043, 0, 0, 0, 10}, Since::Vista},

    {OPTIONS, LANG_SPANISH, {1017, 20, 0, 0, 0}},

    {FAVOURITES, LANG_JAPANESE, {1045, 20, 0, -20, 0}},
    {FAVOURITES, LANG_JAPANESE, {1044, 20, 0, -20, 0}},
    {FAVOURITES, LANG_JAPANESE, {1077, -20, 0, 0, 0}},
    {FAVOURITES, LANG_THAI, {1045, 15, 0, -15, 0}},
    {FAVOURITES, LANG_THAI, {1044, 15, 0, -15, 0}},
    {FAVOURITES, LANG_THAI, {1077, -20, 0, 0, 0}},
    {FAVOURITES, LANG_THAI, {1020, 0, 3, 0, -4}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1022, 0, 4, 0, -3}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1024, 0, 4, 0, -2}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1026, 0, 3, 0, -1}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1027, 0, 3, 0, 0}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1028, 0, 2, 0, 1}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1029, 0, 3, 0, 1}, Since::Vista},
    {FAVOURITES, LANG_THAI, {1030, 0, 0, 0, 3}, Since::Vista},

    {SETUP, LANG_JAPANESE, {1, 20, 0, -37, 0}},
    {SETUP, LANG_JAPANESE, {2, 20, 0, -20, 0}},
    {SETUP, LANG_THAI, {1070, 0, 4, 0, -4}, Since::Vista},
};

}   // namespace

std::vector<LayoutStep> GetLayoutSteps(WORD wDialog, LANGID wLanguage) {
    const bool bVista = IsWindowsVistaOrLater();
    std::vector<LayoutStep> steps;
    for (const LayoutRow& row : ROWS)
        if (row.wDialog == wDialog && row.language == GetLanguage(wLanguage) && (bVista || row.since == Since::Always))
            steps.push_back(row.step);
    return steps;
}
