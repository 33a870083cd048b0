// A procedure in front of a window's own one. Every window keeps its previous procedure by itself, so that sheets which are
// open at once, in one thread or several, never meet.
#pragma once
#include <utility>
#include "platform/windows.h"

class WindowSubclass {
public:
    WindowSubclass() = default;
    ~WindowSubclass() { Detach(); }
    WindowSubclass(const WindowSubclass&) = delete;
    WindowSubclass& operator=(const WindowSubclass&) = delete;

    HWND GetWindow() const { return m_hwnd; }   // null before and after the window's life

    void Attach(HWND hwnd, WNDPROC pfnProc, void* pOwner) {
        m_hwnd = hwnd;
        SetWindowLongPtrW(hwnd, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(pOwner));
        m_pfnOwn = pfnProc;
        m_pfnPrevious = reinterpret_cast<WNDPROC>(SetWindowLongPtrW(hwnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(pfnProc)));
    }

    // For all messages that the owner doesn't keep to itself: with the last one the window is let go.
    LRESULT CallPrevious(UINT uMessage, WPARAM wParam, LPARAM lParam) {
        const HWND hwnd = m_hwnd;
        if (uMessage == WM_NCDESTROY) Detach();
        return CallWindowProcW(m_pfnPrevious, hwnd, uMessage, wParam, lParam);
    }

    template<class Owner>
    static Owner& GetOwner(HWND hwnd) {
        return *reinterpret_cast<Owner*>(GetWindowLongPtrW(hwnd, GWLP_USERDATA));
    }

private:
    // A module may have put a procedure of its own before this one, and would lose it.
    void Detach() {
        const HWND hwnd = std::exchange(m_hwnd, nullptr);
        if (hwnd && GetWindowLongPtrW(hwnd, GWLP_WNDPROC) == reinterpret_cast<LONG_PTR>(m_pfnOwn))
            SetWindowLongPtrW(hwnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(m_pfnPrevious));
    }

    HWND m_hwnd = nullptr;
    WNDPROC m_pfnOwn = nullptr, m_pfnPrevious = nullptr;
};
