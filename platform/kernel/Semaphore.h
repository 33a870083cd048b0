// A count behind a handle: each wait takes one, and none passes while it is 0.
#pragma once
#include "platform/kernel/Handles.h"

namespace platform {

class Semaphore : public KernelObject {
public:
    Semaphore(LONG lInitial, LONG lMaximum) : m_maximum(lMaximum), m_count(lInitial) {}

    DWORD Wait(const Deadline& deadline) override;
    bool Release(LONG lCount, LONG* plPrevious);   // false: it would be more than the maximum
    std::string Describe() const override { return "semaphore"; }

private:
    const LONG m_maximum;
    std::mutex m_lock;
    std::condition_variable m_released;
    LONG m_count;
};

}   // namespace platform
