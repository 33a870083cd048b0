// What device contexts select: fonts, pens, brushes and bitmaps, behind their handles. Not for the driver.
#pragma once
#include <atomic>
#include <memory>
#include <utility>
#include "platform/graphics.h"

namespace platform {

class GdiObject {
public:
    virtual ~GdiObject() = default;
    virtual const char* GetName() const = 0;   // as in "a font"
    virtual int GetInfo(void* /*buffer*/, int /*size*/) const { return 0; }
    virtual bool IsShareable() const { return true; }   // several contexts may have it selected at a time

    HGDIOBJ GetHandle() { return this; }
    bool IsSelected() const { return m_selections > 0; }

private:
    template<class Object>
    friend class Selection;
    std::atomic<int> m_selections = 0;
};

HGDIOBJ AddGdiObject(std::shared_ptr<GdiObject> object, const char* maker);   // the call that made it; null: a stock object
std::shared_ptr<GdiObject> FindGdiObject(HGDIOBJ handle);

template<class Object>
std::shared_ptr<Object> FindGdiObjectAs(HGDIOBJ handle) {
    return std::dynamic_pointer_cast<Object>(FindGdiObject(handle));
}

// An object's place in a device context.
template<class Object>
class Selection {
public:
    explicit Selection(std::shared_ptr<Object> object) : m_object(std::move(object)) { ++m_object->m_selections; }
    ~Selection() { --m_object->m_selections; }
    Selection(const Selection&) = delete;
    Selection& operator=(const Selection&) = delete;

    HGDIOBJ Replace(std::shared_ptr<Object> object) {
        ++object->m_selections;
        --m_object->m_selections;
        return std::exchange(m_object, std::move(object))->GetHandle();
    }
    Object* operator->() const { return m_object.get(); }
    Object& operator*() const { return *m_object; }

private:
    std::shared_ptr<Object> m_object;
};

}   // namespace platform
