// Passwords and codes don't stay in memory longer than they are needed.
#pragma once
#include <cstring>
#include <span>
#include <string>
#include "platform/types.h"

inline void WipeMemory(void* pMemory, SIZE_T cbMemory) {
    if (cbMemory) explicit_bzero(pMemory, cbMemory);   // an empty text may have no memory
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
    SecretString(std::u16string text) : m_text(std::move(text)) {}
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
