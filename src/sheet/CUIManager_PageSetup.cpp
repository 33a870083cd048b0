/*
 * Sets up the window of a page and turns its sub-pages. InitPropertyPage lays an overlay on the
 * page, which carries the control sets and, with more than one sub-page, the navigator. The
 * navigator's buttons come back through NavigatorProc to TurnSubPage. Set-up and turning both end
 * in ShowSubPage, which shows the control sets of the current sub-page and puts away the others.
 */
#include "platform/driver.h"
#include "sheet/CUIManager.h"
#include "sheet/SheetCaption.h"

namespace {

constexpr WORD NAVIGATOR_TEMPLATE = 102;
constexpr int PREVIOUS_SUB_PAGE = 1001, NEXT_SUB_PAGE = 1002, SUB_PAGE_NUMBER = 1004;

INT_PTR NavigatorProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    // The page comes with WM_INITDIALOG and is kept in the window; messages before that find null.
    // The navigator holds the address of an element of m_pages, so that vector must not be filled
    // anew while the navigator lives.
    if (uMessage == WM_INITDIALOG) SetWindowLongPtrW(hwnd, GWLP_USERDATA, lParam);
    auto* const pPage = reinterpret_cast<SheetPage*>(GetWindowLongPtrW(hwnd, GWLP_USERDATA));
    const WORD wId = wParam & 0xFFFF;
    if (uMessage == WM_COMMAND && pPage && (wId == PREVIOUS_SUB_PAGE || wId == NEXT_SUB_PAGE))
        pPage->pManager->TurnSubPage(*pPage, wId == NEXT_SUB_PAGE ? 1 : -1);
    return FALSE;
}

// A universal driver whose set-up was cancelled opens no sheet. Once: the next one stays open.
bool IsSheetCancelled(CPrinterData& printerData) {
    constexpr char CANCEL[] = "UniversalDriverCancel";
    if (!printerData.IsUniversalDriver()) return false;
    const std::optional<DWORD> cancel = printerData.ReadUserValue(CANCEL).Get<DWORD>();
    printerData.DeleteUserReg(CANCEL);
    // A value that is missing or can't be had as a DWORD leaves the optional empty, which doesn't
    // equal 1: the sheet stays open.
    return cancel == 1;
}

}   // namespace

void CUIManager::InitPropertyPage(HWND hwndPage, DWORD dwPageIndex, BYTE bPageMode) {
    m_bPageMode = bPageMode;
    SheetPage* const pPage = GetPage(dwPageIndex);
    if (!pPage) return;
    // The sheet counts as the active window until OnPageActivate names the page.
    const HWND hwndSheet = m_hwndSheet = m_hwndActive = GetParent(hwndPage);
    if (IsAppThemed()) EnableThemeDialogTexture(hwndPage, ETDT_ENABLETAB);
    if (IsStandardPage(pPage->dwPageID)) m_Skin.Attach(hwndSheet);
    SetWindowLongPtrW(hwndSheet, GWL_EXSTYLE, GetWindowLongPtrW(hwndSheet, GWL_EXSTYLE) | WS_EX_CONTEXTHELP);
    if (m_dwSheetKind == DEVICE_SHEET && !m_PrinterData.IsWindows8OrLater())   // which draw their frame anew by themselves
        SetWindowPos(GetParent(hwndSheet), nullptr, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_FRAMECHANGED);

    // Must come before the navigator and the control sets, which are placed on it.
    pPage->hwndOverlay = m_OverlayClass.Create(hwndPage, dwPageIndex);
    if (pPage->nSubPages > 1) OpenNavigator(*pPage, hwndPage);
    for (CApiControlSet* pControlSet : GetControlSetsOf(dwPageIndex))
        if (pControlSet->GetSubPage() == pPage->nCurrentSubPage) pControlSet->SetPageMode(bPageMode);
    ShowSubPage(*pPage);
    m_About.Create(hwndSheet);
    m_About.Show(true);

    ShowModelInCaption(hwndSheet, m_PrinterData);
    if (!IsSheetCancelled(m_PrinterData)) return;
    // Posted, so the sheet closes only when its messages are next handled, after this set-up has
    // returned. Until then it is minimized; bPageMode decides whether it is activated as well.
    PostMessageW(hwndSheet, WM_CLOSE, 0, 0);
    ShowWindow(hwndSheet, bPageMode ? SW_SHOWMINIMIZED : SW_SHOWMINNOACTIVE);
}

// ---- sub-pages ---------------------------------------------------------------------------------------------------------------------
void CUIManager::OpenNavigator(SheetPage& page, HWND hwndPage) {
    constexpr int MARGIN = 2;
    page.hwndNavigator = CreateDialogParamW(m_hInstance, MakeIntResourceW(NAVIGATOR_TEMPLATE), page.hwndOverlay, NavigatorProc,
                                            reinterpret_cast<LPARAM>(&page));
    RECT client{}, navigator{};
    GetClientRect(hwndPage, &client);
    GetWindowRect(page.hwndNavigator, &navigator);
    const int cy = navigator.bottom - navigator.top;
    // Only the size of the navigator is used, as its rectangle is in screen coordinates. It goes
    // to the lower left corner: on a page 400 high, a navigator of 30 starts at 368.
    MoveWindow(page.hwndNavigator, MARGIN, client.bottom - cy - MARGIN, navigator.right - navigator.left, cy, FALSE);
    ShowWindow(page.hwndNavigator, SW_SHOW);
}

void CUIManager::TurnSubPage(SheetPage& page, int nStep) {
    // Needs at least one sub-page, or nLast would wrap around. The navigator, which calls this, is
    // opened only for two or more.
    const DWORD nLast = page.nSubPages - 1;
    // Reckoned with a sign, so that a step back from sub-page 0 gives -1 and is held at 0 instead
    // of becoming a huge number.
    page.nCurrentSubPage =
        static_cast<DWORD>(std::clamp<LONG>(static_cast<LONG>(page.nCurrentSubPage) + nStep, 0, static_cast<LONG>(nLast)));
    const HWND hwndPrevious = GetDlgItem(page.hwndNavigator, PREVIOUS_SUB_PAGE), hwndNext = GetDlgItem(page.hwndNavigator, NEXT_SUB_PAGE);
    ShowWindow(hwndPrevious, page.nCurrentSubPage > 0 ? SW_SHOW : SW_HIDE);
    ShowWindow(hwndNext, page.nCurrentSubPage < nLast ? SW_SHOW : SW_HIDE);
    if (!IsWindowVisible(nStep > 0 ? hwndNext : hwndPrevious)) SetFocus(nStep > 0 ? hwndPrevious : hwndNext);   // keys need a place to go
    WCHAR szNumber[12];
    // Sub-pages count from 0 but are shown from 1.
    FormatW(szNumber, std::size(szNumber), u"%d", page.nCurrentSubPage + 1);
    SetDlgItemTextW(page.hwndNavigator, SUB_PAGE_NUMBER, szNumber);
    ShowSubPage(page);
}

void CUIManager::ShowSubPage(const SheetPage& page) {
    // The index is worked out from the address, so page must be an element of m_pages itself, not
    // a copy.
    const std::vector<CApiControlSet*> controlSets = GetControlSetsOf(static_cast<DWORD>(&page - m_pages.data()));
    // The others go first, so that two sub-pages never share the overlay.
    for (CApiControlSet* pControlSet : controlSets)
        if (pControlSet->GetSubPage() != page.nCurrentSubPage) pControlSet->Show(nullptr);
    for (CApiControlSet* pControlSet : controlSets)
        if (pControlSet->GetSubPage() == page.nCurrentSubPage) pControlSet->Show(page.hwndOverlay);
}
