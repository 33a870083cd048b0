// Counting and querying for objects with one interface of their own. They belong to one thread at a time, as the document that
// they come from does, so their counts are plain numbers.
#pragma once
#include "platform/com.h"

template<class Interface, const GUID& Id>
class ComObject : public Interface {
public:
    ComObject() = default;
    ComObject(const ComObject&) = delete;
    virtual ~ComObject() = default;

    HRESULT QueryInterface(REFIID riid, void** ppObject) override {
        *ppObject = riid == Id || riid == IID_IUnknown ? static_cast<Interface*>(this) : nullptr;
        if (!*ppObject) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ++m_references; }
    ULONG Release() override {
        const ULONG left = --m_references;
        if (left == 0) delete this;
        return left;
    }

private:
    ULONG m_references = 1;
};
