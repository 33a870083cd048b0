// Tells that a device is being configured, for as long as it takes. Its button ends the wait.
#pragma once
#include <atomic>
#include <string>
#include "common/Handles.h"
#include "platform/windows.h"

class WaitingBox {
public:
    WaitingBox(std::u16string text, std::u16string caption, std::u16string button);
    ~WaitingBox();   // closes it and waits for its thread
    WaitingBox(const WaitingBox&) = delete;
    WaitingBox& operator=(const WaitingBox&) = delete;

    bool WasClosed() const;   // by the user

private:
    static DWORD Run(void* pThis);
    static LRESULT OnHook(int nCode, WPARAM wParam, LPARAM lParam);

    static thread_local WaitingBox* t_pBox;   // whose thread this is

    const std::u16string m_text, m_caption, m_button;
    std::atomic<HWND> m_hwnd = nullptr;
    SystemHandle m_hThread;
};
