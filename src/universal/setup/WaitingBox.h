// Tells that a device is being configured, for as long as it takes. Its button ends the wait.
#pragma once
#include <string>
#include "dialogs/WindowThread.h"

class WaitingBox {
public:
    WaitingBox(std::u16string text, std::u16string caption, std::u16string button);

    bool WasClosed() const { return m_thread.WasClosed(); }   // by the user

private:
    void Show();
    static LRESULT OnHook(int nCode, WPARAM wParam, LPARAM lParam);

    static thread_local WaitingBox* t_pBox;   // whose thread this is

    const std::u16string m_text, m_caption, m_button;
    WindowThread m_thread;   // the last member: it uses the others until it has ended
};
