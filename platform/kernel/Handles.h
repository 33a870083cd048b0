// The objects behind handles: files, searches, mutexes, threads, processes.
#pragma once
#include <memory>
#include <string>
#include "platform/base.h"
#include "platform/kernel/Deadline.h"

namespace platform {

class KernelObject {
public:
    virtual ~KernelObject() = default;
    virtual std::string Describe() const = 0;       // for the list of handles left open
    virtual DWORD Wait(const Deadline& deadline);   // most objects can't be waited for
};

HANDLE AddHandle(std::shared_ptr<KernelObject> object);
std::shared_ptr<KernelObject> FindObject(HANDLE handle);   // null without touching the last error
bool RemoveHandle(HANDLE handle);

// The object when the handle is open and of this kind; else null and ERROR_INVALID_HANDLE.
template<class Object>
std::shared_ptr<Object> FindObject(HANDLE handle) {
    auto object = std::dynamic_pointer_cast<Object>(FindObject(handle));
    if (!object) SetLastError(ERROR_INVALID_HANDLE);
    return object;
}

}   // namespace platform
