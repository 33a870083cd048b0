// The end of a wait, on the host's time scale.
#pragma once
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include "platform/base.h"

namespace platform {

class Deadline {
public:
    explicit Deadline(DWORD dwMilliseconds);

    bool IsEndless() const { return !m_end; }
    bool HasPassed() const;

    // Waits until the condition holds; false when the time is over first.
    template<class Condition>
    bool WaitFor(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, Condition condition) const {
        if (m_end) return changed.wait_until(lock, *m_end, condition);
        changed.wait(lock, condition);
        return true;
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr Clock::time_point PASSED{};   // who only asks needs no clock
    std::optional<Clock::time_point> m_end;        // none: no end
};

std::chrono::nanoseconds ScaledTime(DWORD dwMilliseconds);

}   // namespace platform
