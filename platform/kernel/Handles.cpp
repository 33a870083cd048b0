#include "platform/kernel/Handles.h"
#include <map>
#include <mutex>
#include "platform/base/HostParts.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileSearch.h"

namespace platform {
namespace {

struct HandleTable {
    std::mutex lock;
    std::map<std::uintptr_t, std::shared_ptr<KernelObject>> objects;
    std::uintptr_t last = 0x100;   // numbers aren't used again: a stale handle never reaches another object
};

// Outlives the program's own objects, which may close handles while they are destroyed.
HandleTable& Table() {
    static HandleTable& table = *new HandleTable;
    return table;
}

void ListOpenHandles(std::vector<std::string>& leaks) {
    std::map<std::uintptr_t, std::shared_ptr<KernelObject>> open;
    {
        std::lock_guard guard(Table().lock);
        open.swap(Table().objects);
    }
    for (const auto& [handle, object] : open) leaks.push_back("handle: " + object->Describe());
}

const RegisterPart part({"handles", 30, nullptr, nullptr, ListOpenHandles});

}

DWORD KernelObject::Wait(const Deadline&) {
    SetLastError(ERROR_INVALID_HANDLE);
    return WAIT_FAILED;
}

HANDLE AddHandle(std::shared_ptr<KernelObject> object) {
    std::lock_guard guard(Table().lock);
    Table().last += 4;
    Table().objects.emplace_hint(Table().objects.end(), Table().last, std::move(object));
    return reinterpret_cast<HANDLE>(Table().last);
}

std::shared_ptr<KernelObject> FindObject(HANDLE handle) {
    std::lock_guard guard(Table().lock);
    const auto found = Table().objects.find(reinterpret_cast<std::uintptr_t>(handle));
    return found == Table().objects.end() ? nullptr : found->second;
}

bool RemoveHandle(HANDLE handle) {
    std::shared_ptr<KernelObject> object;   // destroyed after the table is free again
    std::lock_guard guard(Table().lock);
    const auto found = Table().objects.find(reinterpret_cast<std::uintptr_t>(handle));
    if (found == Table().objects.end()) return false;
    object = std::move(found->second);
    Table().objects.erase(found);
    return true;
}

}   // namespace platform

using namespace platform;

BOOL CloseHandle(HANDLE hObject) {
    const auto object = FindObject(hObject);
    const bool isSearch = dynamic_cast<FileSearch*>(object.get());   // those end with FindClose
    return object && !isSearch && RemoveHandle(hObject) ? TRUE : Fail(ERROR_INVALID_HANDLE);
}

DWORD WaitForSingleObject(HANDLE hObject, DWORD dwMilliseconds) {
    const auto object = FindObject<KernelObject>(hObject);
    return object ? object->Wait(Deadline(dwMilliseconds)) : WAIT_FAILED;
}
