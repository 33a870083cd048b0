// What windows do with the messages that their own procedures don't treat.
#include <algorithm>
#include "platform/windows/Painting.h"

using namespace platform;

namespace {

LRESULT SetText(const WindowRef& window, const WCHAR* szText) {
    window->text = szText ? szText : u"";
    Invalidate(window, nullptr, true, false);
    return TRUE;
}

LRESULT GetText(const Window& window, SIZE_T cchText, WCHAR* szText) {
    if (!cchText) return 0;
    const SIZE_T length = std::min(window.text.size(), cchText - 1);
    std::copy_n(window.text.begin(), length, szText);
    szText[length] = 0;
    return static_cast<LRESULT>(length);
}

LRESULT AskParent(const Window& window, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    return window.isChild ? SendMessageW(window.parent, uMessage, wParam, lParam) : 0;
}

LRESULT SetShape(const Window& window, WPARAM wParam, LPARAM lParam) {
    if (AskParent(window, WM_SETCURSOR, wParam, lParam)) return TRUE;
    if (reinterpret_cast<HWND>(wParam) != window.handle) return FALSE;
    SetCursor(window.windowClass->cursor ? window.windowClass->cursor : LoadCursorW(nullptr, MakeIntResourceW(IDC_ARROW)));
    return FALSE;
}

LRESULT AskForMenu(HWND hwnd, LPARAM lParam) {
    POINT place = {static_cast<SHORT>(LOWORD(lParam)), static_cast<SHORT>(HIWORD(lParam))};
    ClientToScreen(hwnd, &place);
    const auto screen = MAKELONG(static_cast<WORD>(place.x), static_cast<WORD>(place.y));
    return SendMessageW(hwnd, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(hwnd), screen);
}

}   // namespace

LRESULT DefWindowProcW(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return 0;
    switch (uMessage) {
        case WM_SETTEXT:
            return SetText(window, reinterpret_cast<const WCHAR*>(lParam));
        case WM_GETTEXT:
            return GetText(*window, wParam, reinterpret_cast<WCHAR*>(lParam));
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(window->text.size());
        case WM_SETFONT:
            window->font = reinterpret_cast<HFONT>(wParam);
            if (lParam) Invalidate(window, nullptr, true, false);
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(window->font);
        case WM_CLOSE:
            return DestroyWindow(hwnd), 0;
        case WM_ACTIVATE:
            return wParam ? SetFocus(hwnd), 0 : 0;
        case WM_NCHITTEST:
            return HTCLIENT;
        case WM_SETCURSOR:
            return SetShape(*window, wParam, lParam);
        case WM_RBUTTONUP:
            return AskForMenu(hwnd, lParam);
        case WM_CONTEXTMENU:
        case WM_HELP:
        case WM_MOUSEWHEEL:
            return AskParent(*window, uMessage, wParam, lParam);
        case WM_PAINT: {
            PAINTSTRUCT paint;
            BeginPaint(hwnd, &paint);
            return EndPaint(hwnd, &paint), 0;
        }
    }
    return 0;
}
