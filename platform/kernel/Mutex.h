// A mutex behind a handle; a named one is shared with the processes that use the same store.
#pragma once
#include <optional>
#include "platform/kernel/Handles.h"
#include "platform/kernel/SharedLock.h"

namespace platform {

class Mutex : public KernelObject, public std::enable_shared_from_this<Mutex> {
public:
    explicit Mutex(std::u16string name) : m_name(std::move(name)) {}

    bool ShareThrough(const std::string& file);   // false when the file can't be made

    DWORD Wait(const Deadline& deadline) override;
    bool Release();   // false when another thread owns it
    void Abandon();   // its owner ends
    std::string Describe() const override { return "mutex " + Utf8FromUtf16(m_name); }

private:
    void Free(bool isAbandoned);

    const std::u16string m_name;
    std::mutex m_lock;
    std::condition_variable m_freed;
    DWORD m_dwOwner = 0;   // thread; 0: free
    int m_depth = 0;
    bool m_wasAbandoned = false;
    std::optional<SharedLock> m_shared;
};

}   // namespace platform
