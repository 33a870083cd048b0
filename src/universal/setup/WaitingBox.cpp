#include "universal/setup/WaitingBox.h"

thread_local WaitingBox* WaitingBox::t_pBox = nullptr;

WaitingBox::WaitingBox(std::u16string text, std::u16string caption, std::u16string button)
    : m_text(std::move(text)),
      m_caption(std::move(caption)),
      m_button(std::move(button)),
      m_hThread(CreateThread(nullptr, 0, Run, this, 0, nullptr)) {}

// The box may not be there yet, so it is told until it has gone.
WaitingBox::~WaitingBox() {
    constexpr DWORD PATIENCE = 50;   // milliseconds
    while (m_hThread && WaitForSingleObject(m_hThread.get(), PATIENCE) == WAIT_TIMEOUT)
        if (m_hwnd) PostMessageW(m_hwnd, WM_CLOSE, 0, 0);
}

// One that never came up was closed by nobody.
bool WaitingBox::WasClosed() const { return m_hwnd && WaitForSingleObject(m_hThread.get(), 0) == WAIT_OBJECT_0; }

DWORD WaitingBox::Run(void* pThis) {
    t_pBox = static_cast<WaitingBox*>(pThis);
    const HHOOK hHook = SetWindowsHookExW(WH_CBT, OnHook, nullptr, GetCurrentThreadId());
    if (!hHook) return 0;   // without it nobody could close the box
    MessageBoxW(nullptr, t_pBox->m_text.c_str(), t_pBox->m_caption.c_str(), MB_OK | MB_ICONEXCLAMATION);
    UnhookWindowsHookEx(hHook);
    return 0;
}

LRESULT WaitingBox::OnHook(int nCode, WPARAM wParam, LPARAM lParam) {
    if (nCode != HCBT_ACTIVATE) return CallNextHookEx(nullptr, nCode, wParam, lParam);
    const HWND hwnd = reinterpret_cast<HWND>(wParam);
    SetDlgItemTextW(hwnd, IDOK, t_pBox->m_button.c_str());
    t_pBox->m_hwnd = hwnd;
    return 0;
}
