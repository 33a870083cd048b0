/*
 * Keeps the table that turns drawing handles into objects. A handle is the object's own address,
 * and the table shares ownership with whoever has the object selected. Each entry names the call
 * that made the object, and this decides both whether it can be removed and whether it is reported
 * as a leak.
 */
#include <mutex>
#include <unordered_map>
#include "platform/base/HostParts.h"
#include "platform/graphics/GdiObject.h"

namespace {

class Objects {
public:
    HGDIOBJ Add(std::shared_ptr<platform::GdiObject> object, const char* maker) {
        // Read before the object is moved into the table, as the pointer is null afterwards.
        const HGDIOBJ handle = object->GetHandle();
        const std::lock_guard guard(m_lock);
        m_objects.emplace(handle, Entry{std::move(object), maker});
        return handle;
    }
    std::shared_ptr<platform::GdiObject> Find(HGDIOBJ handle) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_objects.find(handle);
        // The caller gets a share of its own, so the object outlives a later Delete for as long as
        // it is used.
        return entry != m_objects.end() ? entry->second.object : nullptr;
    }
    bool Delete(HGDIOBJ handle) {
        const std::lock_guard guard(m_lock);
        const auto entry = m_objects.find(handle);
        // An object that is still selected in a context can't be deleted, and neither can an
        // unknown handle.
        if (entry == m_objects.end() || entry->second.object->IsSelected()) return false;
        // A stock object has no maker: deleting it succeeds but leaves it in place.
        if (entry->second.maker) m_objects.erase(entry);
        return true;
    }
    void ReportAndEndAll(std::vector<std::string>& leaks) {
        const std::lock_guard guard(m_lock);
        std::erase_if(m_objects, [&](const auto& entry) {
            const auto& [object, maker] = entry.second;
            if (maker) leaks.push_back(std::string(maker) + ": " + object->GetName());
            return maker != nullptr;
        });
    }

private:
    struct Entry {
        std::shared_ptr<platform::GdiObject> object;
        // Only the pointer is kept, so it must be a string that outlives the entry, such as a
        // literal.
        const char* maker;
    };
    std::mutex m_lock;
    std::unordered_map<HGDIOBJ, Entry> m_objects;
};

Objects& AllObjects() {
    // Never destroyed, so handles can still be looked up while other static objects end.
    static Objects& objects = *new Objects;
    return objects;
}

const platform::RegisterPart g_part({"drawing objects", 40, nullptr, nullptr, [](auto& leaks) { AllObjects().ReportAndEndAll(leaks); }});

}   // namespace

HGDIOBJ platform::AddGdiObject(std::shared_ptr<GdiObject> object, const char* maker) { return AllObjects().Add(std::move(object), maker); }
std::shared_ptr<platform::GdiObject> platform::FindGdiObject(HGDIOBJ handle) { return AllObjects().Find(handle); }

BOOL DeleteObject(HGDIOBJ hObject) { return AllObjects().Delete(hObject); }

int GetObjectW(HGDIOBJ hObject, int cbBuffer, void* pBuffer) {
    const std::shared_ptr<platform::GdiObject> object = platform::FindGdiObject(hObject);
    return object ? object->GetInfo(pBuffer, cbBuffer) : 0;
}
