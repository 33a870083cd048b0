#include "sheet/PropertyPageProc.h"
#include <algorithm>
#include "common/DebugLog.h"
#include "sheet/SheetContext.h"

namespace {

constexpr int APPLY_BUTTON = 12321;

POINT GetCorner(HWND hwnd, HWND hwndSheet) {
    RECT rect{};
    GetWindowRect(hwnd, &rect);
    POINT corner = {rect.left, rect.top};
    ScreenToClient(hwndSheet, &corner);
    return corner;
}

void MoveTo(HWND hwnd, POINT corner) {
    RECT rect{};
    GetWindowRect(hwnd, &rect);
    MoveWindow(hwnd, corner.x, corner.y, rect.right - rect.left, rect.bottom - rect.top, TRUE);
}

// Printing preferences have nothing to apply before OK. The other buttons close the gap.
void HideApplyButton(HWND hwndSheet) {
    const HWND hwndApply = GetDlgItem(hwndSheet, APPLY_BUTTON);
    if (!hwndApply || !ShowWindow(hwndApply, SW_HIDE)) return;   // an earlier page did it
    const HWND hwndOK = GetDlgItem(hwndSheet, IDOK), hwndCancel = GetDlgItem(hwndSheet, IDCANCEL);
    const POINT oldCancel = GetCorner(hwndCancel, hwndSheet);
    MoveTo(hwndCancel, GetCorner(hwndApply, hwndSheet));
    MoveTo(hwndOK, oldCancel);
}

// Several pages may have the same title: what tells them apart is where it stands. Copied on the way, only its text is left.
SheetPage* FindPage(std::vector<SheetPage>& pages, const WCHAR* szTitle) {
    if (!szTitle) return nullptr;
    auto page = std::ranges::find_if(pages, [&](const SheetPage& each) { return each.szTitle == szTitle; });
    if (page == pages.end())
        page = std::ranges::find_if(pages, [&](const SheetPage& each) { return !wcscmp(each.szTitle, szTitle) && !each.hwndOverlay; });
    return page == pages.end() ? nullptr : &*page;
}

void InitPage(HWND hwnd, const PROPSHEETPAGEW& sheetPage) {
    auto& context = *reinterpret_cast<SheetContext*>(sheetPage.lParam);
    std::vector<SheetPage>& pages = context.manager.GetPages();
    SheetPage* const pPage = FindPage(pages, sheetPage.pszTitle);
    if (!pPage) return;
    if (context.manager.GetCreateFlags() == DOCUMENT_SHEET && !context.bApplicationCall) HideApplyButton(GetParent(hwnd));
    SetWindowLongPtrW(hwnd, DWLP_USER, reinterpret_cast<LONG_PTR>(pPage));
    context.manager.InitPropertyPage(hwnd, static_cast<DWORD>(pPage - pages.data()), context.bApplicationCall);
}

BOOL OnNotify(HWND hwnd, CUIManager& manager, DWORD dwPage, const NMHDR& notification) {
    const auto dwCode = static_cast<DWORD>(notification.idFrom);
    const auto answer = [&](LONG_PTR nResult) { SetWindowLongPtrW(hwnd, DWLP_MSGRESULT, nResult); };
    switch (notification.code) {
        case PSN_SETACTIVE:
            answer(0);
            manager.OnPageActivate(GetParent(hwnd), hwnd, dwPage, dwCode);
            return FALSE;
        case PSN_KILLACTIVE:
            answer(!manager.OnPageKillActive(dwPage, dwCode));
            return TRUE;
        case PSN_APPLY:
            answer(manager.OnPageApply(dwPage) ? PSNRET_NOERROR : PSNRET_INVALID);
            return TRUE;
        case PSN_RESET:
            answer(0);
            manager.OnPageReset(dwPage);
            return FALSE;
        case PSN_HELP:
            answer(0);
            manager.OnHelp(dwPage);
            return FALSE;
        default:
            return FALSE;
    }
}

}   // namespace

// A module may end the sheet in the middle of any of these calls: pages and manager live on until the sheet's last call.
INT_PTR PropertyPageProc(HWND hwnd, UINT uMessage, WPARAM, LPARAM lParam) try {
    auto* const pPage = reinterpret_cast<SheetPage*>(GetWindowLongPtrW(hwnd, DWLP_USER));
    if (uMessage == WM_INITDIALOG) InitPage(hwnd, *reinterpret_cast<const PROPSHEETPAGEW*>(lParam));
    if (!pPage) return FALSE;
    CUIManager& manager = *pPage->pManager;
    if (uMessage == WM_COMMAND) manager.ProcessCommand(hwnd, reinterpret_cast<HWND>(lParam));
    if (uMessage != WM_NOTIFY) return FALSE;
    return OnNotify(hwnd, manager, static_cast<DWORD>(pPage - manager.GetPages().data()), *reinterpret_cast<const NMHDR*>(lParam));
} catch (...) {
    DebugLogPrint(" *** PropertyPageProc() Caught any exception! \n");
    return FALSE;
}
