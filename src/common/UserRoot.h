// The root of the registry keys of the user for whom the thread works.
#pragma once
#include "common/Handles.h"

// A program that prints for others has no HKEY_CURRENT_USER, or only its own one.
class UserRoot {
public:
    explicit UserRoot(const char* szCaller);
    operator HKEY() const { return m_hRoot; }   // null when it can't be opened: every call fails with it

private:
    RegKey m_hOpened;
    HKEY m_hRoot = HKEY_CURRENT_USER;
};
