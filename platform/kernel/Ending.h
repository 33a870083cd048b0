// What a wait for a thread or a program waits for.
#pragma once
#include "platform/kernel/Handles.h"

namespace platform {

class Ending : public KernelObject {
public:
    DWORD Wait(const Deadline& deadline) override;
    void Signal();
    bool HasEnded();

private:
    std::mutex m_lock;
    std::condition_variable m_signalled;
    bool m_hasEnded = false;
};

}   // namespace platform
