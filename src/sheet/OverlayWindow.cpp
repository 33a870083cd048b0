#include "sheet/OverlayWindow.h"
#include <mutex>
#include "common/DebugLog.h"
#include "platform/base.h"

namespace {

constexpr WCHAR CLASS_NAME[] = u"ZqPropOverlay32";

std::mutex g_csClass;   // sheets of several threads share it
int g_nClassUsers = 0;

// A right click would open the page's context menu over the controls.
LRESULT OverlayProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    return uMessage == WM_RBUTTONUP ? 0 : DefWindowProcW(hwnd, uMessage, wParam, lParam);
}

}   // namespace

OverlayWindowClass::OverlayWindowClass(HINSTANCE hInstance) : m_hInstance(hInstance) {
    const std::lock_guard lock(g_csClass);
    if (g_nClassUsers++) return;
    WNDCLASSEXW overlay = {};
    overlay.cbSize = sizeof overlay;
    overlay.style = CS_DBLCLKS;
    overlay.lpfnWndProc = OverlayProc;
    overlay.hInstance = hInstance;
    overlay.lpszClassName = CLASS_NAME;
    if (RegisterClassExW(&overlay) || GetLastError() != ERROR_CLASS_ALREADY_EXISTS) return;
    UnregisterClassW(CLASS_NAME, hInstance);   // left over, with a procedure that may be gone
    RegisterClassExW(&overlay);
}

OverlayWindowClass::~OverlayWindowClass() {
    const std::lock_guard lock(g_csClass);
    if (!--g_nClassUsers) UnregisterClassW(CLASS_NAME, m_hInstance);
}

HWND OverlayWindowClass::Create(HWND hwndPage, DWORD dwPageIndex) const {
    RECT page{};
    GetWindowRect(hwndPage, &page);
    DebugLogPrint("**** VISTA WIDTH right = %d ****\n", page.right);
    DebugLogPrint("**** VISTA WIDTH right = %d ****\n", page.left);
    DebugLogPrint("**** VISTA WIDTH = %d ****\n", page.right - page.left);
    WCHAR szName[32];
    FormatW(szName, std::size(szName), u"ZqPropPage%d", dwPageIndex);
    return CreateWindowExW(WS_EX_CONTROLPARENT, CLASS_NAME, szName, WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0, 0, page.right - page.left,
                           page.bottom - page.top, hwndPage, nullptr, m_hInstance, nullptr);
}
