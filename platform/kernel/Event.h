// An event that is signalled when something that it watches has changed. Nobody tells it: it looks.
#pragma once
#include <functional>
#include <vector>
#include "platform/kernel/Handles.h"

namespace platform {

class Event : public KernelObject {
public:
    DWORD Wait(const Deadline& deadline) override;   // signalled for good
    void Watch(std::function<bool()> hasChanged);
    std::string Describe() const override { return "event"; }

private:
    bool IsSignalled();

    std::mutex m_lock;
    std::vector<std::function<bool()>> m_watched;
    bool m_isSignalled = false;
};

}   // namespace platform
