// Threads that ask devices. They end soon after their questions have been ended; one that doesn't keeps what it needs, and is left alone.
#pragma once
#include <functional>
#include <vector>
#include "common/Handles.h"
#include "universal/search/DeviceQueries.h"

class AskingThreads {
public:
    bool Start(std::function<void()> work);
    void End(const DeviceQueries& queries);   // meanwhile, messages that other threads send are answered

private:
    std::vector<SystemHandle> m_threads;
};
