#include "platform/kernel/Ending.h"
#include "platform/kernel.h"

namespace platform {

DWORD Ending::Wait(const Deadline& deadline) {
    std::unique_lock lock(m_lock);
    return deadline.WaitFor(m_signalled, lock, [&] { return m_hasEnded; }) ? WAIT_OBJECT_0 : WAIT_TIMEOUT;
}

void Ending::Signal() {
    std::lock_guard guard(m_lock);
    m_hasEnded = true;
    m_signalled.notify_all();
}

bool Ending::HasEnded() {
    std::lock_guard guard(m_lock);
    return m_hasEnded;
}

}   // namespace platform
