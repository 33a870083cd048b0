// One key of a control that does something of its own, however the dialog around it would take that key.
#pragma once
#include <functional>
#include <utility>
#include "dialogs/WindowSubclass.h"

class KeyAction {
public:
    KeyAction(HWND hwndControl, WORD wKey, std::function<void()> action) : m_wKey(wKey), m_action(std::move(action)) {
        if (hwndControl) m_subclass.Attach(hwndControl, Proc, this);
    }
    KeyAction(const KeyAction&) = delete;
    KeyAction& operator=(const KeyAction&) = delete;

private:
    static LRESULT Proc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
        return WindowSubclass::GetOwner<KeyAction>(hwnd).OnMessage(uMessage, wParam, lParam);
    }
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
        if (wParam == m_wKey && uMessage == WM_GETDLGCODE) return DLGC_WANTALLKEYS;
        if (wParam != m_wKey || uMessage != WM_KEYDOWN) return m_subclass.CallPrevious(uMessage, wParam, lParam);
        m_action();
        return 0;
    }

    const WORD m_wKey;
    const std::function<void()> m_action;
    WindowSubclass m_subclass;
};
