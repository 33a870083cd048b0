#include "sheet/CAboutControl.h"
#include "common/DebugLog.h"
#include "platform/controls.h"
#include "platform/text.h"

namespace {

constexpr WORD ABOUT_ID = 30000;
constexpr int HELP_BUTTON = 9, APPLY_BUTTON = 12321;   // of the sheet
constexpr WORD LOGO_BITMAP = 133;
constexpr WORD STRING_ABOUT = 19;
constexpr DWORD CONTROL_STYLE = WS_CHILD | WS_VISIBLE;

RECT GetControlRect(HWND hwndSheet, int nId) {
    RECT rect{};
    GetWindowRect(GetDlgItem(hwndSheet, nId), &rect);
    POINT topLeft = {rect.left, rect.top}, bottomRight = {rect.right, rect.bottom};
    ScreenToClient(hwndSheet, &topLeft);
    ScreenToClient(hwndSheet, &bottomRight);
    return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}

int GetWidth(const RECT& rect) { return rect.right - rect.left; }
int GetHeight(const RECT& rect) { return rect.bottom - rect.top; }

bool IsCaptionLong(Language language) {
    switch (language) {
        case LANG_JAPANESE:
        case LANG_RUSSIAN:
        case LANG_GREEK:
        case LANG_ARABIC:
        case LANG_FRENCH:
        case LANG_ITALIAN:
            return true;
        default:
            return false;
    }
}

bool IsDesktopMirrored() {
    const Language language = GetLanguage(GetSystemDefaultLangID());
    return language == LANG_ARABIC || language == LANG_HEBREW;
}

}   // namespace

void CAboutControl::Show(bool bVisible) const {
    if (IsWindow(m_hwnd)) ShowWindow(m_hwnd, bVisible ? SW_SHOW : SW_HIDE);
}

bool CAboutControl::IsLogo() const {
    const MD_BASE* pModel = m_PrinterData.GetModelHeader();
    return pModel && !pModel->Flags1.OEM_ID;
}

void CAboutControl::Create(HWND hwndSheet) {
    if (m_hwnd) return;
    m_hFont = ChooseDialogFont(m_PrinterData.GetDialogLanguage(), m_PrinterData.GetUILanguage()).Create(0, 400, GetScreenDpi());
    const RECT ok = GetControlRect(hwndSheet, IDOK), cancel = GetControlRect(hwndSheet, IDCANCEL);
    const int x = cancel.left - ok.right;   // as far from the edge as the buttons are from each other
    if (IsLogo())
        CreateLogo(hwndSheet, cancel, x);
    else
        CreateButton(hwndSheet, cancel, x);
    for (const int nId : {IDOK, IDCANCEL, APPLY_BUTTON, HELP_BUTTON})
        SendDlgItemMessageW(hwndSheet, nId, WM_SETFONT, reinterpret_cast<WPARAM>(m_hFont.get()), TRUE);
}

void CAboutControl::CreateButton(HWND hwndSheet, const RECT& cancel, int x) {
    const bool bLong = IsCaptionLong(GetLanguage(m_PrinterData.GetDialogLanguage())) || IsDesktopMirrored();
    m_hwnd = CreateControl(hwndSheet, u"BUTTON", GetCaption().c_str(), CONTROL_STYLE | WS_TABSTOP,
                           {x, cancel.top, GetWidth(cancel) + (bLong ? 10 : 0), GetHeight(cancel)});
    SendMessageW(m_hwnd, WM_SETFONT, reinterpret_cast<WPARAM>(m_hFont.get()), TRUE);
}

std::u16string CAboutControl::GetCaption() const {
    WCHAR szText[MAX_PATH] = {};
    m_PrinterData.GetString(STRING_ABOUT, szText, MAX_PATH, nullptr, FALSE, FALSE);
    const std::u16string text = szText;
    return IsRightToLeftLanguage(m_PrinterData.GetDialogLanguage()) ? u"..." + text : text + u"...";
}

void CAboutControl::CreateLogo(HWND hwndSheet, const RECT& cancel, int x) {
    m_Logo.TakeBitmap(
        static_cast<HBITMAP>(LoadImageW(m_hInstance, MakeIntResourceW(LOGO_BITMAP), IMAGE_BITMAP, 0, 0, LR_CREATEDIBSECTION)));
    const SIZE size = m_Logo.GetSize();
    constexpr int WIDE_GAP = 10;
    Place place = {x, cancel.top + (GetHeight(cancel) - size.cy) / 2, size.cx + 1, size.cy};
    if (IsDesktopMirrored() && x >= WIDE_GAP) place = {size.cx / 3, cancel.top, GetWidth(cancel), GetHeight(cancel)};
    m_hwnd = CreateControl(hwndSheet, u"STATIC", u"", CONTROL_STYLE | SS_NOTIFY | SS_BITMAP, place);
    if (m_hwnd) m_LogoWindow.Attach(m_hwnd, AboutControlSubclassProc, this);
}

HWND CAboutControl::CreateControl(HWND hwndSheet, const WCHAR* szClass, const WCHAR* szText, DWORD dwStyle, const Place& place) const {
    const HANDLE hId = reinterpret_cast<HANDLE>(ULONG_PTR{ABOUT_ID});
    const HWND hwnd =
        CreateWindowExW(0, szClass, szText, dwStyle, place.x, place.y, place.cx, place.cy, hwndSheet, hId, m_hInstance, nullptr);
    if (!hwnd) DebugLogPrint("CAboutControl::CreateControl(): Failed to create About or Profile buttons!! Error = %d\n", GetLastError());
    return hwnd;
}

// ---- the logo ------------------------------------------------------------------------------------------------------------------
LRESULT CAboutControl::AboutControlSubclassProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    CAboutControl& about = WindowSubclass::GetOwner<CAboutControl>(hwnd);
    const LRESULT lResult = about.m_LogoWindow.CallPrevious(uMessage, wParam, lParam);
    switch (uMessage) {
        case WM_PAINT:
            about.PaintLogo();
            return lResult;
        case WM_SETCURSOR:
            if (reinterpret_cast<HWND>(wParam) != hwnd) return FALSE;
            SetCursor(LoadCursorW(nullptr, MakeIntResourceW(IDC_HAND)));
            return TRUE;
        case WM_HELP:
            return TRUE;   // there is none about it
        default:
            return lResult;
    }
}

void CAboutControl::PaintLogo() const {
    RECT client{};
    GetClientRect(m_hwnd, &client);
    m_Logo.Draw(WindowDC(m_hwnd), {client.left + 2, client.top + 1});
}
