// A lock between processes: a file that one of them holds locked. It remembers when an owner went without releasing it.
#pragma once
#include <string>
#include "platform/kernel/Deadline.h"

namespace platform {

class SharedLock {
public:
    explicit SharedLock(const std::string& file);
    ~SharedLock();
    SharedLock(const SharedLock&) = delete;

    bool IsOpen() const { return m_descriptor >= 0; }
    bool Acquire(const Deadline& deadline);
    bool MarkHeld();   // once after Acquire; true when the owner before went without releasing it
    void Release();
    void Abandon();

private:
    int m_descriptor;
    bool m_isOwn = false;   // else the file has another name, too, and may be anybody's: it is locked, but never changed
};

}   // namespace platform
