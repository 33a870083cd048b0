// Holders that give back COM references and strings when they go out of scope.
#pragma once
#include <string_view>
#include <utility>
#include "platform/com.h"

class ComScope {   // the calling thread uses COM
public:
    explicit ComScope(DWORD dwModel = COINIT_APARTMENTTHREADED) : m_hr(CoInitializeEx(nullptr, dwModel)) {}
    ~ComScope() {
        if (SUCCEEDED(m_hr)) CoUninitialize();
    }
    ComScope(const ComScope&) = delete;
    ComScope& operator=(const ComScope&) = delete;
    explicit operator bool() const { return SUCCEEDED(m_hr); }   // false also when the thread uses COM by the other model

private:
    HRESULT m_hr;
};

template<class T>
class ComPtr {
public:
    ComPtr() = default;
    explicit ComPtr(T* pOwned) : m_p(pOwned) {}   // takes over the caller's reference
    static ComPtr Share(T* pBorrowed) {           // adds a reference of its own
        if (pBorrowed) pBorrowed->AddRef();
        return ComPtr(pBorrowed);
    }
    ComPtr(const ComPtr& other) : ComPtr(Share(other.m_p)) {}
    ComPtr(ComPtr&& other) noexcept : m_p(other.Detach()) {}
    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(m_p, other.m_p);
        return *this;
    }
    ~ComPtr() { Reset(); }

    T* Get() const { return m_p; }
    T* operator->() const { return m_p; }
    explicit operator bool() const { return m_p; }
    T* Detach() { return std::exchange(m_p, nullptr); }
    void Reset() {
        if (T* p = Detach()) p->Release();
    }
    T** Out() {   // for a call that answers an object: pNode->get_childNodes(children.Out())
        Reset();
        return &m_p;
    }
    template<class Other>
    ComPtr<Other> As(REFIID riid) const {   // empty when the object has no such interface
        void* pOther = nullptr;
        if (!m_p || FAILED(m_p->QueryInterface(riid, &pOther))) return {};
        return ComPtr<Other>(static_cast<Other*>(pOther));
    }

private:
    T* m_p = nullptr;
};

// A constant text for arguments that are only read: nothing is allocated.
template<SIZE_T cchText>
class BStrConstant {
public:
    consteval explicit BStrConstant(const WCHAR (&szText)[cchText]) {
        for (SIZE_T i = 0; i < cchText; ++i) m_text[i] = szText[i];
    }
    BSTR Get() const { return const_cast<BSTR>(m_text); }

private:
    DWORD m_cbText = (cchText - 1) * sizeof(WCHAR);
    WCHAR m_text[cchText];
};

class BStr {
public:
    BStr() = default;
    explicit BStr(std::u16string_view text) : m_bstr(SysAllocStringLen(text.data(), static_cast<UINT>(text.size()))) {}
    BStr(BStr&& other) noexcept : m_bstr(other.Detach()) {}
    BStr& operator=(BStr&& other) noexcept {
        std::swap(m_bstr, other.m_bstr);
        return *this;
    }
    ~BStr() { SysFreeString(m_bstr); }

    BSTR Get() const { return m_bstr; }
    std::u16string_view View() const { return {m_bstr, SysStringLen(m_bstr)}; }
    BSTR Detach() { return std::exchange(m_bstr, nullptr); }
    BSTR* Out() {
        SysFreeString(Detach());
        return &m_bstr;
    }

private:
    BSTR m_bstr = nullptr;
};
