// Which control sets stand on which page of a sheet, and where. What doesn't fit on a page goes on to sub-pages of it.
#pragma once
#include <span>
#include <vector>
#include "api/CApiControlSet.h"
#include "platform/windows.h"

class CUIManager;

inline constexpr DWORD DIALOG_PAGE_ID = 200;   // of control sets that are shown in a dialog instead of on a page
inline constexpr DWORD ABOUT_PAGE_ID = 15;     // the one page that shows the About control only while it is in front
inline constexpr DWORD FIRST_STANDARD_PAGE_ID = 5999, LAST_STANDARD_PAGE_ID = 6006;
constexpr bool IsStandardPage(DWORD dwPageID) { return dwPageID >= FIRST_STANDARD_PAGE_ID && dwPageID <= LAST_STANDARD_PAGE_ID; }

struct SheetPage {
    DWORD dwPageID = 0;
    DWORD dwImageGroup = 0;   // its tab's picture; 0 none
    DWORD nSubPages = 1, nCurrentSubPage = 0;
    WCHAR szTitle[64] = {};
    HWND hwndOverlay = nullptr;       // parent of the controls
    HWND hwndNavigator = nullptr;     // with several sub-pages
    CUIManager* pManager = nullptr;   // for the page's window
};

struct ControlSetOrder {
    std::span<CApiControlSet*> onPages, inDialogs;   // parts of the sorted list
};
ControlSetOrder SortControlSets(std::span<CApiControlSet*> controlSets);

std::vector<SheetPage> LayoutPages(std::span<CApiControlSet* const> onPages);

// Of the gaps between control sets, in pixels.
LONG GetColumnGap();
LONG GetRowGap();
