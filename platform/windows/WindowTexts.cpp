// The texts of windows and of the controls in dialogs.
#include "platform/base/CodePages.h"
#include "platform/controls.h"
#include "platform/windows/Window.h"

// Asks for the length first and adds one for the terminating null. For "Help" that makes 5
// characters; WM_GETTEXT then reports 4, and the second resize cuts the null off.
std::u16string platform::TextOf(HWND hwnd) {
    std::u16string text(static_cast<std::size_t>(SendMessageW(hwnd, WM_GETTEXTLENGTH, 0, 0)) + 1, u'\0');
    text.resize(static_cast<std::size_t>(GetWindowTextW(hwnd, text.data(), static_cast<int>(text.size()))));
    return text;
}

BOOL SetWindowTextW(HWND hwnd, const WCHAR* szText) {
    return SendMessageW(hwnd, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(szText ? szText : u"")) != 0;
}
// The converted text is a temporary that lives until the call has returned, which is long enough
// for a sent message.
BOOL SetWindowTextA(HWND hwnd, const char* szText) { return SetWindowTextW(hwnd, platform::FromAnsi(szText ? szText : "").c_str()); }

int GetWindowTextW(HWND hwnd, WCHAR* szText, int cchText) {
    if (cchText <= 0) return 0;
    // Leaves an empty text if the procedure writes nothing, for instance because the dialog has no
    // such control.
    szText[0] = 0;
    return static_cast<int>(SendMessageW(hwnd, WM_GETTEXT, cchText, reinterpret_cast<LPARAM>(szText)));
}

BOOL SetDlgItemTextW(HWND hwnd, int nId, const WCHAR* szText) { return SetWindowTextW(GetDlgItem(hwnd, nId), szText); }
BOOL SetDlgItemTextA(HWND hwnd, int nId, const char* szText) { return SetWindowTextA(GetDlgItem(hwnd, nId), szText); }
UINT GetDlgItemTextW(HWND hwnd, int nId, WCHAR* szText, int cchText) { return GetWindowTextW(GetDlgItem(hwnd, nId), szText, cchText); }

LRESULT SendDlgItemMessageW(HWND hwnd, int nId, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const HWND control = GetDlgItem(hwnd, nId);
    return control ? SendMessageW(control, uMessage, wParam, lParam) : 0;
}

// The result tells whether the control exists, not whether it took the check.
BOOL CheckDlgButton(HWND hwnd, int nId, UINT uCheck) {
    const HWND control = GetDlgItem(hwnd, nId);
    if (control) SendMessageW(control, BM_SETCHECK, uCheck, 0);
    return control != nullptr;
}
// A missing control gives 0, the same as BST_UNCHECKED.
UINT IsDlgButtonChecked(HWND hwnd, int nId) { return static_cast<UINT>(SendDlgItemMessageW(hwnd, nId, BM_GETCHECK, 0, 0)); }
