// A window that stays open while its maker is busy: it lives on a thread of its own, at most as long as this object.
#pragma once
#include <atomic>
#include <functional>
#include "common/Handles.h"
#include "platform/windows.h"

class WindowThread {
public:
    WindowThread() = default;
    ~WindowThread() { Close(); }
    WindowThread(const WindowThread&) = delete;
    WindowThread& operator=(const WindowThread&) = delete;

    void Open(std::function<void()> show);   // shows the window and returns when it has been closed
    void Close();                            // closes the window and waits for the thread

    void SetWindow(HWND hwnd) { m_hwnd = hwnd; }   // by the thread, once the window listens to WM_CLOSE
    bool WasClosed() const;                        // by the user; a window that never came up was closed by nobody

private:
    static DWORD Run(void* pThis);

    std::function<void()> m_show;
    std::atomic<HWND> m_hwnd = nullptr;
    SystemHandle m_hThread;
};
