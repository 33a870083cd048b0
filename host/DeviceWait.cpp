#include "host/DeviceWait.h"
#include <future>
#include <stdexcept>

void DeviceWait::Do(const std::function<void()>& work) {
    constexpr std::chrono::milliseconds STEP(200), LAST_STEP(20);
    std::future<void> done = std::async(std::launch::async, work);
    while (done.wait_for(m_interruption.IsWished() ? LAST_STEP : STEP) == std::future_status::timeout) {
        m_progress.Show();
        if (m_interruption.IsWished()) m_discovery.Stop();   // again: the next question may have begun
    }
    m_progress.Hide();
    if (m_interruption.IsWished()) throw std::runtime_error("Interrupted; the printers are as they were.");
    done.get();
}
