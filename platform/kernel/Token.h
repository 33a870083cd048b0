// For whom a thread or a program works, and how far it is trusted.
#pragma once
#include <atomic>
#include "platform/kernel/Handles.h"

namespace platform {

class Token : public KernelObject {
public:
    explicit Token(std::u16string user, bool isLow = false) : m_user(std::move(user)), m_isLow(isLow) {}

    const std::u16string& GetUser() const { return m_user; }
    bool IsLow() const { return m_isLow; }   // low integrity: its programs may write next to nothing
    void SetLow(bool isLow) { m_isLow = isLow; }
    std::string Describe() const override { return "token of " + Utf8FromUtf16(m_user); }

private:
    const std::u16string m_user;
    std::atomic<bool> m_isLow;
};

}   // namespace platform
