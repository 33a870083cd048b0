#include "platform/kernel/Deadline.h"
#include <thread>
#include "platform/host.h"
#include "platform/kernel.h"

namespace platform {

std::chrono::nanoseconds ScaledTime(DWORD dwMilliseconds) {
    return std::chrono::nanoseconds(static_cast<LONGLONG>(dwMilliseconds * 1e6 * host::Settings().timeScale));
}

Deadline::Deadline(DWORD dwMilliseconds) {
    if (dwMilliseconds == 0)
        m_end = PASSED;
    else if (dwMilliseconds != INFINITE)
        m_end = Clock::now() + ScaledTime(dwMilliseconds);
}

bool Deadline::HasPassed() const { return m_end && (*m_end == PASSED || Clock::now() >= *m_end); }

}   // namespace platform

void Sleep(DWORD dwMilliseconds) { std::this_thread::sleep_for(platform::ScaledTime(dwMilliseconds)); }
