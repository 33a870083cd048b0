/*
 * Shows one tip window for all of the sheet's tabs, choosing the tab by the pointer's height.
 * SetTab notes where the standard pages' tabs lie; UpdateTabTooltip finds the tab, opens the
 * window when a tip is first needed, then adds its single tool or moves that tool and changes its
 * text.
 */
#include "sheet/CTabTooltip.h"
#include <algorithm>
#include <cstring>
#include "common/Languages.h"
#include "platform/controls.h"

namespace {

constexpr WORD FIRST_TIP_STRING = 59999;
constexpr WPARAM MILLISECONDS_SHOWN = 7000;
constexpr COLORREF GROUND = RGB(190, 230, 253), TEXT_COLOR = RGB(55, 50, 17);

LRESULT Tell(HWND hwnd, UINT uMessage, WPARAM wParam, const void* pParam) {
    return SendMessageW(hwnd, uMessage, wParam, reinterpret_cast<LPARAM>(pParam));
}

}   // namespace

void CTabTooltip::SetTab(DWORD dwPageID, const RECT& tab) {
    if (IsStandardPage(dwPageID)) m_tabs[dwPageID - FIRST_STANDARD_PAGE_ID] = tab;
}

void CTabTooltip::UpdateTabTooltip(HWND hwndTabs, LONG y) {
    // The first tab whose bottom isn't above y wins, so the tabs must stand in the order of their
    // page IDs. Empty rectangles are tabs not yet noted. With bottoms at 40 and 80, y = 50 finds
    // the second tab and y = 90 none.
    const auto pTab = std::ranges::find_if(m_tabs, [&](const RECT& tab) { return tab.bottom > tab.top && tab.bottom >= y; });
    if (pTab == m_tabs.end() || (!m_hwnd && !Create(hwndTabs, pTab->right - pTab->left))) return;
    WCHAR szText[MAX_PATH] = {}, szShown[400] = {};
    m_PrinterData.GetString(static_cast<WORD>(FIRST_TIP_STRING + (pTab - m_tabs.begin())), szText, MAX_PATH, nullptr, FALSE, FALSE);

    TTTOOLINFOW tool = {};
    tool.cbSize = sizeof tool;
    tool.hwnd = hwndTabs;
    tool.uId = reinterpret_cast<UINT_PTR>(hwndTabs);
    tool.lpszText = szShown;
    if (Tell(m_hwnd, TTM_GETTOOLINFOW, 0, &tool)) {
        // The same text means the pointer is still on the same tab, so the tip is left alone.
        if (!wcscmp(szShown, szText)) return;
        tool.lpszText = szText;
        tool.rect = *pTab;
        Tell(m_hwnd, TTM_NEWTOOLRECTW, 0, &tool);
        Tell(m_hwnd, TTM_UPDATETIPTEXTW, 0, &tool);
        return;
    }
    // TTF_SUBCLASS lets the tip window watch the tabs' mouse messages by itself; nobody has to
    // relay them.
    tool.uFlags = TTF_SUBCLASS | TTF_CENTERTIP;
    tool.hinst = m_hInstance;
    tool.lpszText = szText;
    tool.rect = *pTab;
    Tell(m_hwnd, TTM_ADDTOOLW, 0, &tool);
}

bool CTabTooltip::Create(HWND hwndTabs, LONG cxTip) {
    const DWORD dwDirection = IsRightToLeftLanguage(m_PrinterData.GetUILanguage()) ? WS_EX_LAYOUTRTL | WS_EX_RIGHT : 0;
    m_hwnd = CreateWindowExW(WS_EX_TOPMOST | dwDirection, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, CW_USEDEFAULT, CW_USEDEFAULT,
                             CW_USEDEFAULT, CW_USEDEFAULT, hwndTabs, nullptr, m_hInstance, nullptr);
    if (!m_hwnd) return false;
    SendMessageW(m_hwnd, TTM_SETDELAYTIME, TTDT_AUTOPOP, MILLISECONDS_SHOWN);
    if (IsAppThemed()) SetWindowTheme(m_hwnd, u" ", u" ");   // themes have colours of their own
    SendMessageW(m_hwnd, TTM_SETTIPBKCOLOR, GROUND, 0);
    SendMessageW(m_hwnd, TTM_SETTIPTEXTCOLOR, TEXT_COLOR, 0);
    constexpr RECT MARGINS = {5, 5, 5, 5};
    Tell(m_hwnd, TTM_SETMARGIN, 0, &MARGINS);
    // A maximum width makes long texts wrap. It is the width of the tab that first needed a tip.
    SendMessageW(m_hwnd, TTM_SETMAXTIPWIDTH, 0, cxTip);
    return true;
}
