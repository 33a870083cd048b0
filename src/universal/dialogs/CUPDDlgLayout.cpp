#include "universal/dialogs/CUPDDlgLayout.h"
#include "common/HostInfo.h"
#include "platform/windows.h"
#include "universal/dialogs/DialogNumbers.rh"

namespace {

enum class Since { Always, Vista };

struct LayoutRow {
    WORD wDialog;
    Language language;
    LayoutStep step;
    Since since = Since::Always;
};

constexpr LayoutRow ROWS[] = {
    {IDD_SELECTION, LANG_JAPANESE, {IDOK, 20, 0, -37, 0}},
    {IDD_SELECTION, LANG_JAPANESE, {IDCANCEL, 20, 0, -20, 0}},
    {IDD_SELECTION, LANG_JAPANESE, {IDC_ABOUT, 20, 0, 0, 0}},
    {IDD_SELECTION, LANG_ITALIAN, {IDC_ABOUT, 20, 0, 0, 0}},

    {IDD_SEARCH, LANG_JAPANESE, {IDC_SEARCH_SAVE, 18, 0, -18, 0}},
    {IDD_SEARCH, LANG_JAPANESE, {IDC_SEARCH_ADD, 18, 0, -18, 0}},
    {IDD_SEARCH, LANG_JAPANESE, {IDC_SEARCH_REFRESH, 18, 0, -18, 0}},
    {IDD_SEARCH, LANG_JAPANESE, {IDC_DEVICES, -18, 0, 0, 0}},
    {IDD_SEARCH, LANG_JAPANESE, {IDC_PROGRESS, -18, 0, 0, 0}},
    {IDD_SEARCH, LANG_THAI, {IDC_SEARCH_ADD, 15, 0, -15, 0}},
    {IDD_SEARCH, LANG_THAI, {IDC_SEARCH_REFRESH, 15, 0, -15, 0}},
    {IDD_SEARCH, LANG_THAI, {IDC_SEARCH_SAVE, 15, 0, -15, 0}},
    {IDD_SEARCH, LANG_THAI, {IDC_DEVICES, -20, 0, 0, 0}},
    {IDD_SEARCH, LANG_THAI, {IDC_PROGRESS, -20, 0, 0, 0}},
    {IDD_SEARCH, LANG_THAI, {IDC_PORT_OR_ADDRESS, 0, 3, 0, -6}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_HOST_NAME, 0, 4, 0, -5}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_MODEL, 0, 3, 0, -4}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_CONTACT, 0, 2, 0, -4}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_LOCATION, 0, 3, 0, -3}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_SERIAL, 0, 2, 0, -2}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_TYPE, 0, 3, 0, 0}, Since::Vista},
    {IDD_SEARCH, LANG_THAI, {IDC_STATUS, 0, 2, 0, 0}, Since::Vista},

    {IDD_RECENT, LANG_BULGARIAN, {IDC_RECENT_PRINTERS, -30, 0, 0, 0}},
    {IDD_RECENT, LANG_BULGARIAN, {IDC_RECENT_SAVE, 30, 0, -30, 0}},
    {IDD_RECENT, LANG_BULGARIAN, {IDC_RECENT_ADD, 30, 0, -30, 0}},
    {IDD_RECENT, LANG_BULGARIAN, {IDC_RECENT_CLEAR, 30, 0, -30, 0}},
    {IDD_RECENT, LANG_BULGARIAN, {IDC_RECENT_UPDATE, 30, 0, -30, 0}},
    {IDD_RECENT, LANG_JAPANESE, {IDC_RECENT_PRINTERS, -18, 0, 0, 0}},
    {IDD_RECENT, LANG_JAPANESE, {IDC_RECENT_SAVE, 18, 0, -18, 0}},
    {IDD_RECENT, LANG_JAPANESE, {IDC_RECENT_ADD, 18, 0, -18, 0}},
    {IDD_RECENT, LANG_JAPANESE, {IDC_RECENT_CLEAR, 18, 0, -18, 0}},
    {IDD_RECENT, LANG_JAPANESE, {IDC_RECENT_UPDATE, 18, 0, -18, 0}},
    {IDD_RECENT, LANG_POLISH, {IDC_RECENT_CLEAR, 30, 0, -30, 0}},
    {IDD_RECENT, LANG_THAI, {IDC_RECENT_SAVE, 15, 0, -15, 0}},
    {IDD_RECENT, LANG_THAI, {IDC_RECENT_ADD, 15, 0, -15, 0}},
    {IDD_RECENT, LANG_THAI, {IDC_RECENT_CLEAR, 15, 0, -15, 0}},
    {IDD_RECENT, LANG_THAI, {IDC_RECENT_UPDATE, 15, 0, -15, 0}},
    {IDD_RECENT, LANG_THAI, {IDC_RECENT_PRINTERS, -20, 0, 0, 0}},
    {IDD_RECENT, LANG_THAI, {IDC_PORT_OR_ADDRESS, 0, 4, 0, -4}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_HOST_NAME, 0, 4, 0, -3}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_MODEL, 0, 4, 0, -2}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_CONTACT, 0, 2, 0, 0}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_LOCATION, 0, 2, 0, 1}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_SERIAL, 0, 2, 0, 3}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_TYPE, 0, 3, 0, 3}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_STATUS, 0, 2, 0, 4}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_DETAILS, 0, 10, 0, 0}, Since::Vista},
    {IDD_RECENT, LANG_THAI, {IDC_RECENT_UPDATE, 0, 0, 0, 10}, Since::Vista},

    {IDD_OPTIONS, LANG_SPANISH, {IDC_NETWORK_SETTINGS, 20, 0, 0, 0}},

    {IDD_FAVOURITES, LANG_JAPANESE, {IDC_NEW_FOLDER, 20, 0, -20, 0}},
    {IDD_FAVOURITES, LANG_JAPANESE, {IDC_DELETE_ITEM, 20, 0, -20, 0}},
    {IDD_FAVOURITES, LANG_JAPANESE, {IDC_TREE, -20, 0, 0, 0}},
    {IDD_FAVOURITES, LANG_THAI, {IDC_NEW_FOLDER, 15, 0, -15, 0}},
    {IDD_FAVOURITES, LANG_THAI, {IDC_DELETE_ITEM, 15, 0, -15, 0}},
    {IDD_FAVOURITES, LANG_THAI, {IDC_TREE, -20, 0, 0, 0}},
    {IDD_FAVOURITES, LANG_THAI, {IDC_PORT_OR_ADDRESS, 0, 3, 0, -4}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_HOST_NAME, 0, 4, 0, -3}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_MODEL, 0, 4, 0, -2}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_CONTACT, 0, 3, 0, -1}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_LOCATION, 0, 3, 0, 0}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_SERIAL, 0, 2, 0, 1}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_TYPE, 0, 3, 0, 1}, Since::Vista},
    {IDD_FAVOURITES, LANG_THAI, {IDC_STATUS, 0, 0, 0, 3}, Since::Vista},

    {IDD_SETUP, LANG_JAPANESE, {IDOK, 20, 0, -37, 0}},
    {IDD_SETUP, LANG_JAPANESE, {IDCANCEL, 20, 0, -20, 0}},
    {IDD_SETUP, LANG_THAI, {IDC_PROPOSED_NAME, 0, 4, 0, -4}, Since::Vista},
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
