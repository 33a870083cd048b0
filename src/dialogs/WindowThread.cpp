#include "dialogs/WindowThread.h"

void WindowThread::Open(std::function<void()> show) {
    Close();
    m_show = std::move(show);
    m_hThread.reset(CreateThread(nullptr, 0, Run, this, 0, nullptr));
}

// The window may not be there yet, so it is told until it has gone.
void WindowThread::Close() {
    constexpr DWORD PATIENCE = 50;   // milliseconds
    if (!m_hThread) return;
    // One that the user has closed isn't told: its handle may be another window's by now.
    for (DWORD dwWait = 0; WaitForSingleObject(m_hThread.get(), dwWait) == WAIT_TIMEOUT; dwWait = PATIENCE)
        if (m_hwnd) PostMessageW(m_hwnd, WM_CLOSE, 0, 0);
    m_hThread.reset();
    m_hwnd = nullptr;
}

bool WindowThread::WasClosed() const { return m_hwnd && WaitForSingleObject(m_hThread.get(), 0) == WAIT_OBJECT_0; }

DWORD WindowThread::Run(void* pThis) {
    static_cast<WindowThread*>(pThis)->m_show();
    return 0;
}
