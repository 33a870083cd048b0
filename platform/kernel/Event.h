// An event that is signalled when what it watches has changed. Nobody tells it: it looks.
#pragma once
#include <functional>
#include "platform/kernel/Handles.h"

namespace platform {

class Event : public KernelObject {
public:
    DWORD Wait(const Deadline& deadline) override;   // signalled for good
    void Watch(std::function<bool()> hasChanged);   // from the first call on; all who watch mean the one registry
    std::string Describe() const override { return "event"; }

private:
    bool IsSignalled();

    std::mutex m_lock;
    std::function<bool()> m_hasChanged;
    bool m_isSignalled = false;
};

}   // namespace platform
