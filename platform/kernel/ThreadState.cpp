/*
 * Keeps the id, slot values and owned mutexes of each thread in a thread-local object. Its
 * destructor calls End, so threads that never call it themselves are covered as well.
 */
#include "platform/kernel/ThreadState.h"
#include <atomic>
#include <utility>
#include "platform/kernel.h"
#include "platform/kernel/Loader.h"
#include "platform/kernel/Mutex.h"

namespace platform {

ThreadState& ThreadState::Get() {
    thread_local ThreadState state;
    return state;
}

DWORD ThreadState::NewId() {
    static std::atomic<DWORD> last = 0;
    return ++last;
}

DWORD ThreadState::GetId() {
    // 0 means that no id is set yet; NewId starts at 1. Threads that got theirs through SetId keep
    // it.
    if (!m_dwId) m_dwId = NewId();
    return m_dwId;
}

void* ThreadState::GetValue(DWORD dwSlot, DWORD dwGeneration) const {
    return dwSlot < m_values.size() && m_values[dwSlot].dwGeneration == dwGeneration ? m_values[dwSlot].pValue : nullptr;
}

void ThreadState::SetValue(DWORD dwSlot, DWORD dwGeneration, void* pValue) {
    if (dwSlot >= m_values.size()) m_values.resize(dwSlot + 1);
    m_values[dwSlot] = {pValue, dwGeneration};
    m_isKnownToModules = true;   // a module may keep something there that it must free at the thread's end
}

void ThreadState::Own(const std::shared_ptr<Mutex>& mutex) { m_owned.push_back(mutex); }

void ThreadState::Disown(const Mutex* mutex) {
    // Mutexes that no longer exist are swept out on the way.
    std::erase_if(m_owned, [&](const auto& owned) { return owned.expired() || owned.lock().get() == mutex; });
}

void ThreadState::Begin() {
    m_isKnownToModules = true;
    Loader::Get().NotifyThread(DLL_THREAD_ATTACH);
}

void ThreadState::End() {
    // End may be called explicitly and again by the destructor; only the first call does the work.
    if (std::exchange(m_hasEnded, true)) return;
    // Modules hear of the end before the mutexes are abandoned, so their code still runs with the
    // ownership intact.
    if (m_isKnownToModules) Loader::Get().NotifyThread(DLL_THREAD_DETACH);
    for (const auto& owned : std::exchange(m_owned, {})) {
        if (const auto mutex = owned.lock()) mutex->Abandon();
    }
}

}   // namespace platform
