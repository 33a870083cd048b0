// Passwords and codes don't stay in memory longer than they are needed.
#pragma once
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <vector>
#include "platform/types.h"

inline void WipeMemory(void* pMemory, SIZE_T cbMemory) {
    if (cbMemory) explicit_bzero(pMemory, cbMemory);   // an empty text may have no memory
}

// Memory of vectors with secrets: wiped whenever it is given back, also while they grow.
template<class T>
struct WipingAllocator {
    using value_type = T;
    WipingAllocator() = default;
    template<class Other>
    WipingAllocator(const WipingAllocator<Other>&) {}
    T* allocate(SIZE_T nCount) { return std::allocator<T>().allocate(nCount); }
    void deallocate(T* pMemory, SIZE_T nCount) {
        WipeMemory(static_cast<void*>(pMemory), nCount * sizeof(T));
        std::allocator<T>().deallocate(pMemory, nCount);
    }
    friend bool operator==(const WipingAllocator&, const WipingAllocator&) { return true; }
};
template<class T>
using SecretVector = std::vector<T, WipingAllocator<T>>;
using SecretData = SecretVector<BYTE>;

inline SecretData TakeSecret(std::vector<BYTE> data) {   // and leaves nothing behind
    SecretData secret(data.begin(), data.end());
    WipeMemory(data.data(), data.size());
    return secret;
}

// A text buffer for a secret: empty at first, wiped at the end of its scope.
template<class Character, SIZE_T CAPACITY>
class SecretText {
public:
    SecretText() = default;
    ~SecretText() { WipeMemory(m_szText, sizeof m_szText); }
    SecretText(const SecretText&) = delete;
    SecretText& operator=(const SecretText&) = delete;

    operator Character*() { return m_szText; }
    operator const Character*() const { return m_szText; }
    operator std::span<Character>() { return m_szText; }
    static constexpr SIZE_T GetCapacity() { return CAPACITY; }   // in characters, with the terminator

private:
    Character m_szText[CAPACITY] = {};
};

// The same for a text of any length. Make it once, in full: what growing leaves behind isn't wiped.
class SecretString {
public:
    SecretString() = default;
    SecretString(std::u16string text) : m_text(text) { WipeMemory(text.data(), text.size() * sizeof(WCHAR)); }
    SecretString(SecretString&& other) noexcept { *this = std::move(other); }
    SecretString& operator=(SecretString&& other) noexcept {
        if (this == &other) return *this;
        Wipe();
        m_text = other.m_text;
        other.Wipe();
        return *this;
    }
    ~SecretString() { Wipe(); }

    const std::u16string& Get() const { return m_text; }

private:
    void Wipe() {
        WipeMemory(m_text.data(), m_text.size() * sizeof(WCHAR));
        m_text.clear();
    }
    std::u16string m_text;
};
