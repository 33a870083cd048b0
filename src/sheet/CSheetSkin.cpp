#include "sheet/CSheetSkin.h"
#include <algorithm>
#include <cstdlib>
#include "common/Languages.h"
#include "dialogs/DialogFont.h"
#include "dialogs/PngResource.h"
#include "platform/controls.h"
#include "platform/driver.h"
#include "sheet/TabSize.h"

namespace {

constexpr WORD SHEET_GROUND = 1110, TAB_GROUND = 1111;   // pictures of the driver
constexpr DWORD ICON = 100, SELECTED_ICON = 200;         // pictures of the text module: added to a page's group
constexpr UINT VERTICAL_TABS = TCS_VERTICAL | TCS_OWNERDRAWFIXED | TCS_FIXEDWIDTH | TCS_FOCUSONBUTTONDOWN;

constexpr COLORREF SELECTED_TAB = RGB(10, 155, 205), WHITE = RGB(255, 255, 255), TEXT_COLOR = RGB(40, 40, 40);
constexpr LONG ICON_MARGIN = 7;

HWND GetTabs(HWND hwndSheet) { return reinterpret_cast<HWND>(SendMessageW(hwndSheet, PSM_GETTABCONTROL, 0, 0)); }

void Fill(HDC hdc, const RECT& rect, COLORREF color) { FillRect(hdc, &rect, Brush(CreateSolidBrush(color)).get()); }

RECT GetRectInSheet(HWND hwnd, HWND hwndSheet) {
    RECT rect{};
    GetClientRect(hwnd, &rect);
    POINT corner{};
    ClientToScreen(hwnd, &corner);
    ScreenToClient(hwndSheet, &corner);
    return {corner.x, corner.y, corner.x + rect.right, corner.y + rect.bottom};
}

}   // namespace

CSheetSkin::CSheetSkin(HINSTANCE hInstance, CPrinterData& printerData, const std::vector<SheetPage>& pages)
    : m_hInstance(hInstance), m_PrinterData(printerData), m_pages(pages), m_Tooltip(hInstance, printerData) {}

void CSheetSkin::Attach(HWND hwndSheet) {
    const HWND hwndTabs = m_Sheet.GetWindow() ? nullptr : GetTabs(hwndSheet);
    if (!hwndTabs) return;
    ArrangeTabs(hwndSheet, hwndTabs);
    m_Sheet.Attach(hwndSheet, SheetSubclassProc, this);
    m_Tabs.Attach(hwndTabs, TabSubclassProc, this);
}

void CSheetSkin::ArrangeTabs(HWND hwndSheet, HWND hwndTabs) {
    constexpr LONG AIR = 11;
    const SIZE tab = GetTabSize(m_PrinterData);
    const auto setSize = [&](LONG nHeight) { SendMessageW(hwndTabs, TCM_SETITEMSIZE, 0, tab.cy << 16 | nHeight); };
    SetWindowLongPtrW(hwndTabs, GWL_STYLE, GetWindowLongPtrW(hwndTabs, GWL_STYLE) | VERTICAL_TABS);
    setSize(tab.cx + AIR);
    SendMessageW(hwndSheet, PSM_RECALCPAGESIZES, 0, 0);
    RECT room{};
    GetClientRect(hwndTabs, &room);
    const auto nTabs = static_cast<LONG>(SendMessageW(hwndTabs, TCM_GETITEMCOUNT, 0, 0));
    if (nTabs * (tab.cx + AIR) > room.bottom) setSize(room.bottom / nTabs);   // there are many: each gives way a little
}

// ---- the ground ------------------------------------------------------------------------------------------------------------------
void CSheetSkin::BuildSheetBackground() {
    const HWND hwndSheet = m_Sheet.GetWindow();
    RECT sheet{};
    GetClientRect(hwndSheet, &sheet);
    const RECT tabs = GetRectInSheet(m_Tabs.GetWindow(), hwndSheet);
    m_ground = {sheet.right, tabs.bottom + tabs.top / 2};   // the buttons stand free below it
    const WindowDC hdcSheet(hwndSheet);
    m_hdcGround.reset(CreateCompatibleDC(hdcSheet));
    m_hGround.reset(CreateCompatibleBitmap(hdcSheet, m_ground.cx, m_ground.cy));
    SelectObject(m_hdcGround.get(), m_hGround.get());
    DrawPicture(m_hdcGround.get(), SHEET_GROUND, m_hInstance, {0, 0, m_ground.cx, m_ground.cy});
    RECT tab{};
    SendMessageW(m_Tabs.GetWindow(), TCM_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&tab));
    DrawPicture(m_hdcGround.get(), TAB_GROUND, m_hInstance, {tabs.left, tabs.top, tabs.left + tab.right, tabs.bottom});
}

void CSheetSkin::DrawPicture(HDC hdc, WORD wPicture, HMODULE hModule, const RECT& target) const {
    LoadPngResource(hModule, wPicture).Draw2(hdc, target.left, target.top, target.right - target.left, target.bottom - target.top);
}

void CSheetSkin::PaintGround(HDC hdc, HWND hwndTarget) const {
    const RECT target = GetRectInSheet(hwndTarget, m_Sheet.GetWindow());
    BitBlt(hdc, 0, 0, m_ground.cx - target.left, m_ground.cy - target.top, m_hdcGround.get(), target.left, target.top, SRCCOPY);
}

// ---- a tab -----------------------------------------------------------------------------------------------------------------------
void CSheetSkin::OnDrawTabItem(const DRAWITEMSTRUCT& item) {
    if (item.itemID == static_cast<UINT>(-1) || item.CtlType != ODT_TAB || item.hwndItem != m_Tabs.GetWindow()) return;
    if (item.itemAction == ODA_FOCUS && !(item.itemState & ODS_FOCUS)) {
        InvalidateRect(m_Sheet.GetWindow(), nullptr, TRUE);
        UpdateWindow(m_Sheet.GetWindow());
        return;
    }
    if (item.itemAction != ODA_DRAWENTIRE && item.itemAction != ODA_SELECT) return;
    DrawTabGround(item);

    WCHAR szTitle[MAX_PATH] = {};
    TCITEMW tab = {};
    tab.mask = TCIF_TEXT;
    tab.pszText = szTitle;
    tab.cchTextMax = MAX_PATH;
    if (!SendMessageW(item.hwndItem, TCM_GETITEMW, item.itemID, reinterpret_cast<LPARAM>(&tab))) return;
    const SheetPage* const pPage = item.itemID < m_pages.size() ? &m_pages[item.itemID] : nullptr;
    const DWORD dwGroup = pPage ? pPage->dwImageGroup : 0;
    const LONG cxIcon = dwGroup ? DrawTabIcon(item.hDC, item.rcItem, dwGroup + (item.itemState & ODS_SELECTED ? SELECTED_ICON : ICON)) : 0;
    RECT text = item.rcItem;
    text.left += cxIcon + 2 * ICON_MARGIN;
    text.right -= 2;
    text.bottom -= 2;
    DrawTabTitle(item, text, szTitle, cxIcon);
    const RECT inside = {item.rcItem.left + 2, item.rcItem.top + 3, item.rcItem.right - 4, item.rcItem.bottom - 5};
    if (item.itemState & ODS_FOCUS) DrawFocusRect(item.hDC, &inside);
    ExcludeClipRect(item.hDC, item.rcItem.left, item.rcItem.top - 2, item.rcItem.right, item.rcItem.bottom + 2);
    if (pPage) m_Tooltip.SetTab(pPage->dwPageID, item.rcItem);
}

// What isn't drawn here shows the ground of the sheet.
void CSheetSkin::DrawTabGround(const DRAWITEMSTRUCT& item) const {
    const RECT& tab = item.rcItem;
    if (item.itemState & ODS_SELECTED) {
        const LONG nLine = tab.bottom - 3;
        Fill(item.hDC, {0, tab.top, tab.right - 2, nLine}, SELECTED_TAB);
        Fill(item.hDC, {0, nLine, tab.right - 2, nLine + 1}, WHITE);
    } else {
        Fill(item.hDC, {0, tab.bottom + 1, tab.right + 2, tab.bottom + 2}, WHITE);
    }
}

LONG CSheetSkin::DrawTabIcon(HDC hdc, const RECT& tab, DWORD dwIcon) const {
    const HMODULE hModule = m_PrinterData.GetResourceModule();
    if (!hModule) return 0;
    const CxImage image = LoadPngResource(hModule, static_cast<WORD>(dwIcon));
    // On the densest screens tabs grow less than their titles, which need the room.
    constexpr int MEDIUM_DPI = 144;
    const int nScreenDpi = GetDeviceCaps(hdc, LOGPIXELSY), nDpi = nScreenDpi > MEDIUM_DPI ? nScreenDpi * 3 / 4 : nScreenDpi;
    const LONG cx = MulDiv(static_cast<int>(image.GetWidth()), nDpi, 96), cy = MulDiv(static_cast<int>(image.GetHeight()), nDpi, 96);
    image.Draw(hdc, tab.left + ICON_MARGIN, tab.top + (tab.bottom - tab.top - cy) / 2 + 1, cx, cy, &tab);
    return cx;
}

void CSheetSkin::DrawTabTitle(const DRAWITEMSTRUCT& item, RECT text, const WCHAR* szTitle, bool bIcon) const {
    const int nDpi = GetDeviceCaps(item.hDC, LOGPIXELSY);
    const LANGID userLanguage = m_PrinterData.GetUILanguage();
    const DialogFont description = ChooseDialogFont(m_PrinterData.GetDialogLanguage(), userLanguage);
    const Font hFont = description.Create(1, 500, nDpi);
    const SelectedObject selected(item.hDC, hFont.get());
    SetTextColor(item.hDC, item.itemState & ODS_SELECTED ? WHITE : TEXT_COLOR);
    SetBkMode(item.hDC, TRANSPARENT);

    const int cch = static_cast<int>(wcslen(szTitle));
    SIZE size{};
    GetTextExtentPoint32W(item.hDC, szTitle, cch, &size);
    const bool bFits = size.cx <= text.right - text.left;
    const LONG cyText = bFits ? size.cy : 2 * size.cy;
    text.top += std::max((item.rcItem.bottom - item.rcItem.top - cyText) / 2, LONG{0});
    UINT uFormat = bFits ? DT_SINGLELINE : DT_WORDBREAK;
    if (IsRightToLeftLanguage(userLanguage)) {
        uFormat = DT_RTLREADING | DT_SINGLELINE | DT_RIGHT | (bIcon ? 0 : DT_VCENTER);
        text.right = item.rcItem.right - ICON_MARGIN;   // within the focus rectangle
    }
    DrawTextW(item.hDC, szTitle, cch, &text, uFormat);
}

// ---- the windows ---------------------------------------------------------------------------------------------------------------------
LRESULT CSheetSkin::SheetSubclassProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    CSheetSkin& skin = WindowSubclass::GetOwner<CSheetSkin>(hwnd);
    switch (uMessage) {
        case WM_DRAWITEM:
            skin.OnDrawTabItem(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
            break;
        case WM_PAINT:
            if (!skin.m_hdcGround) skin.BuildSheetBackground();
            skin.PaintGround(WindowDC(hwnd), hwnd);
            break;
        case WM_SHOWWINDOW:
            SetFocus(skin.m_Tabs.GetWindow());
            break;
        case WM_CTLCOLORSTATIC:
            SetBkMode(reinterpret_cast<HDC>(wParam), TRANSPARENT);
            return reinterpret_cast<LRESULT>(GetStockObject(NULL_BRUSH));
    }
    return skin.m_Sheet.CallPrevious(uMessage, wParam, lParam);
}

LRESULT CSheetSkin::TabSubclassProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    CSheetSkin& skin = WindowSubclass::GetOwner<CSheetSkin>(hwnd);
    if (uMessage == WM_ERASEBKGND && skin.m_hdcGround) {
        const HDC hdc = reinterpret_cast<HDC>(wParam);
        skin.PaintGround(hdc, hwnd);
        SetBkMode(hdc, TRANSPARENT);
        return TRUE;
    }
    if (uMessage == WM_MOUSEMOVE) skin.m_Tooltip.UpdateTabTooltip(hwnd, static_cast<SHORT>(lParam >> 16));
    return skin.m_Tabs.CallPrevious(uMessage, wParam, lParam);
}
