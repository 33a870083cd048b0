/*
 * Shows a message box on a thread of its own; a hook gives its button the wanted text and hands
 * its window to m_thread as the box is activated.
 */
#include "universal/setup/WaitingBox.h"

thread_local WaitingBox* WaitingBox::t_pBox = nullptr;

WaitingBox::WaitingBox(std::u16string text, std::u16string caption, std::u16string button)
    : m_text(std::move(text)), m_caption(std::move(caption)), m_button(std::move(button)) {
    m_thread.Open([this] { Show(); });
}

void WaitingBox::Show() {
    // The static hook gets no pointer to its box, so it must find it here before the box opens.
    t_pBox = this;
    const HHOOK hHook = SetWindowsHookExW(WH_CBT, OnHook, nullptr, GetCurrentThreadId());
    if (!hHook) return;   // without it nobody could close the box
    MessageBoxW(nullptr, m_text.c_str(), m_caption.c_str(), MB_OK | MB_ICONEXCLAMATION);
    UnhookWindowsHookEx(hHook);
}

LRESULT WaitingBox::OnHook(int nCode, WPARAM wParam, LPARAM lParam) {
    if (nCode != HCBT_ACTIVATE) return CallNextHookEx(nullptr, nCode, wParam, lParam);
    const HWND hwnd = reinterpret_cast<HWND>(wParam);
    SetDlgItemTextW(hwnd, IDOK, t_pBox->m_button.c_str());
    t_pBox->m_thread.SetWindow(hwnd);
    return 0;
}
