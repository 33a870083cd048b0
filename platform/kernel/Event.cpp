#include "platform/kernel/Event.h"
#include <thread>
#include "platform/base/HostParts.h"
#include "platform/kernel.h"

namespace platform {

DWORD Event::Wait(const Deadline& deadline) {
    while (!IsSignalled()) {
        if (deadline.HasPassed()) return WAIT_TIMEOUT;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return WAIT_OBJECT_0;
}

void Event::Watch(std::function<bool()> hasChanged) {
    std::lock_guard guard(m_lock);
    if (!m_hasChanged) m_hasChanged = std::move(hasChanged);
}

bool Event::IsSignalled() {
    std::lock_guard guard(m_lock);
    return m_isSignalled = m_isSignalled || (m_hasChanged && m_hasChanged());
}

}   // namespace platform

HANDLE CreateEventW(SECURITY_ATTRIBUTES*, BOOL, BOOL, const WCHAR*) {
    return platform::FailsAsPlanned(__func__) ? nullptr : platform::AddHandle(std::make_shared<platform::Event>());
}
