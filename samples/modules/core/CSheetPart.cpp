/*
 * Gives each part of a page its window and leads that window's messages to the derived class. Show
 * creates the window when it is first needed, replaces its window procedure and lets MakeControls
 * and Refresh fill it; later calls only show or hide it. Procedure offers messages to OnMessage,
 * and what gets no result goes on to the previous procedure.
 */
#include "CSheetPart.h"
#include "CMainControlSets.h"
#include "api/CApiPrinterData.h"
#include "platform/controls.h"

LONG ScaleX(LONG nPixels) {
    constexpr LONG USUAL = 8;   // a base unit at 96 dots per inch
    // Multiplies before dividing, to lose no fraction early: with a base unit 12 wide, 30 becomes
    // 30 * 12 / 8 = 45.
    return nPixels * LOWORD(static_cast<DWORD>(GetDialogBaseUnits())) / USUAL;
}

LONG ScaleY(LONG nPixels) {
    constexpr LONG USUAL = 16;
    return nPixels * HIWORD(static_cast<DWORD>(GetDialogBaseUnits())) / USUAL;
}

CSheetPart::~CSheetPart() {
    if (m_hwnd) DestroyWindow(m_hwnd);
}

ULONG_PTR CSheetPart::GetTabIcon(BYTE* pbIsIconHandle) {
    if (pbIsIconHandle) *pbIsIconHandle = FALSE;
    return 0;
}

SIZE CSheetPart::GetWindowSize(HWND) {
    SIZE size{};
    return *GetLayoutSize(&size);
}

Settings CSheetPart::GetSettings() const {
    CApiPrinterData* const pPrinterData = m_Module.GetPrinterData();
    return {pPrinterData, pPrinterData ? pPrinterData->GetDevModeW() : nullptr};
}

// Between the page and this part lies a window of the driver, which has none of its own.
HFONT CSheetPart::GetFont() const { return reinterpret_cast<HFONT>(SendMessageW(GetParent(GetParent(m_hwnd)), WM_GETFONT, 0, 0)); }

void CSheetPart::Show(HWND hwndParent) {
    if (!hwndParent) {
        if (m_hwnd) ShowWindow(m_hwnd, SW_HIDE);
        return;
    }
    if (!m_hwnd) {
        const SIZE size = GetWindowSize(hwndParent);
        m_hwnd = CreateWindowExW(WS_EX_CONTROLPARENT, u"STATIC", nullptr, WS_CHILD, m_position.x, m_position.y, size.cx, size.cy,
                                 hwndParent, nullptr, nullptr, nullptr);
        if (!m_hwnd) return;
        // Procedure follows this pointer without a check, so it must be in place before the
        // procedure is replaced.
        SetWindowLongPtrW(m_hwnd, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
        m_pfnPrevious = reinterpret_cast<WNDPROC>(SetWindowLongPtrW(m_hwnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(Procedure)));
        MakeControls();
        Refresh();
    }
    // The window was made without WS_VISIBLE and appears only now, with its controls already
    // filled.
    ShowWindow(m_hwnd, SW_SHOW);
}

LRESULT CSheetPart::Procedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    auto& part = *reinterpret_cast<CSheetPart*>(GetWindowLongPtrW(hwnd, GWLP_USERDATA));
    const WNDPROC pfnPrevious = part.m_pfnPrevious;
    if (uMessage == WM_NCDESTROY) {
        SetWindowLongPtrW(hwnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(pfnPrevious));
        // The next Show then makes a new window instead of using a dead handle.
        part.m_hwnd = nullptr;
    } else if (uMessage == WM_NCHITTEST) {
        return HTCLIENT;   // texts let the pointer through, with all that stands on them
    } else if (const std::optional<LRESULT> result = part.OnMessage(uMessage, wParam, lParam)) {
        return *result;
    }
    return CallWindowProcW(pfnPrevious, hwnd, uMessage, wParam, lParam);
}
