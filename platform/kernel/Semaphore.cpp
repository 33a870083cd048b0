/*
 * Counting semaphores: Wait takes one from the count and Release adds to it, both under m_lock, so
 * the count stays between 0 and the maximum. The exported functions check arguments before the
 * object sees them.
 */
#include "platform/kernel/Semaphore.h"
#include "platform/base/HostParts.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"

namespace platform {

DWORD Semaphore::Wait(const Deadline& deadline) {
    std::unique_lock lock(m_lock);
    if (!deadline.WaitFor(m_released, lock, [&] { return m_count > 0; })) return WAIT_TIMEOUT;
    --m_count;
    return WAIT_OBJECT_0;
}

bool Semaphore::Release(LONG lCount, LONG* plPrevious) {
    const std::lock_guard guard(m_lock);
    // Subtracting can't overflow as adding could. With maximum 5 and count 3, a release of 3 is
    // refused, since 3 > 2, and changes nothing.
    if (lCount > m_maximum - m_count) return false;
    if (plPrevious) *plPrevious = m_count;
    m_count += lCount;
    // Wakes all, as several may pass; each checks the count again.
    m_released.notify_all();
    return true;
}

}   // namespace platform

using namespace platform;

HANDLE CreateSemaphoreW(SECURITY_ATTRIBUTES*, LONG lInitial, LONG lMaximum, const WCHAR* szName) {
    if (FailsAsPlanned(__func__)) return nullptr;
    const bool isValid = lMaximum > 0 && lInitial >= 0 && lInitial <= lMaximum && !szName;
    return isValid ? AddHandle(std::make_shared<Semaphore>(lInitial, lMaximum)) : (SetLastError(ERROR_INVALID_PARAMETER), nullptr);
}

BOOL ReleaseSemaphore(HANDLE hSemaphore, LONG lCount, LONG* plPrevious) {
    const auto semaphore = FindObject<Semaphore>(hSemaphore);
    if (!semaphore) return FALSE;
    if (lCount <= 0) return Fail(ERROR_INVALID_PARAMETER);
    return semaphore->Release(lCount, plPrevious) ? TRUE : Fail(ERROR_TOO_MANY_POSTS);
}
