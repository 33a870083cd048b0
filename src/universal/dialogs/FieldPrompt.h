// What an edit field says until something is typed: what belongs there. The first change leaves only what was typed, wherever the cursor
// stood.
#pragma once
#include <algorithm>
#include <string>
#include "dialogs/WindowSubclass.h"

class FieldPrompt {
public:
    void Show(HWND hwndEdit, const std::u16string& text) {
        SetWindowTextW(hwndEdit, text.c_str());
        m_text = text;
        m_bShown = true;
        m_subclass.Attach(hwndEdit, Proc, this);
    }
    bool IsShown() const { return m_bShown; }

private:
    static LRESULT Proc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
        return WindowSubclass::GetOwner<FieldPrompt>(hwnd).OnMessage(uMessage, wParam, lParam);
    }
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
        if (uMessage == WM_SETTEXT) m_bShown = false;
        if (!m_bShown || m_bAsked || uMessage == WM_NCDESTROY) return m_subclass.CallPrevious(uMessage, wParam, lParam);
        DWORD dwStart = 0, dwEnd = 0;
        m_subclass.CallPrevious(EM_GETSEL, reinterpret_cast<WPARAM>(&dwStart), reinterpret_cast<LPARAM>(&dwEnd));
        m_bAsked = true;
        const LRESULT lResult = m_subclass.CallPrevious(uMessage, wParam, lParam);
        m_bAsked = false;
        const std::u16string text = ReadText();
        if (text != m_text) KeepTyped(text, dwStart, m_text.size() - dwEnd);
        return lResult;
    }

    std::u16string ReadText() {
        std::u16string text(m_subclass.CallPrevious(WM_GETTEXTLENGTH, 0, 0) + 1, 0);
        text.resize(m_subclass.CallPrevious(WM_GETTEXT, text.size(), reinterpret_cast<LPARAM>(text.data())));
        return text;
    }
    void KeepTyped(const std::u16string& text, SIZE_T cchBefore, SIZE_T cchBehind) {
        const SIZE_T cchKept = std::min(text.size(), cchBefore + cchBehind);   // a character fewer when one was only deleted
        const std::u16string typed = text.substr(std::min(text.size(), cchBefore), text.size() - cchKept);
        SetWindowTextW(m_subclass.GetWindow(), typed.c_str());
        SendMessageW(m_subclass.GetWindow(), EM_SETSEL, typed.size(), static_cast<LPARAM>(typed.size()));
    }

    WindowSubclass m_subclass;
    std::u16string m_text;
    bool m_bShown = false;
    bool m_bAsked = false;   // by the dialog, which hears of a change before this does
};
