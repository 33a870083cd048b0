// Lets the calling thread act for another user, until the end of the scope at the latest.
#pragma once
#include "platform/kernel.h"

class Impersonation {
public:
    explicit Impersonation(HANDLE hToken) : m_bActive(hToken && SetThreadToken(nullptr, hToken)) {}
    ~Impersonation() { End(); }
    Impersonation(const Impersonation&) = delete;
    Impersonation& operator=(const Impersonation&) = delete;

    bool End() {   // false: the thread still acts for the other user
        if (m_bActive) m_bActive = !RevertToSelf();
        return !m_bActive;
    }

private:
    bool m_bActive;
};
