// Values of the registry, as installers and administrators leave them.
#pragma once
#include <gtest/gtest.h>
#include <string>
#include "platform/registry.h"

// Writes values straight into the registry for tests and creates the key where it is missing; the
// number and text forms go through the general one.
inline constexpr char SHARED_FILES_KEY[] = "SOFTWARE\\Velmora Drun\\Shared Files";

inline void SetRegistryValue(HKEY hRoot, const std::string& key, const char* szName, DWORD dwType, const void* pData, SIZE_T cbData) {
    HKEY hKey = nullptr;
    // EXPECT reports a failure and lets the test go on.
    EXPECT_EQ(RegCreateKeyExA(hRoot, key.c_str(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &hKey, nullptr), ERROR_SUCCESS) << key;
    EXPECT_EQ(RegSetValueExA(hKey, szName, 0, dwType, static_cast<const BYTE*>(pData), static_cast<DWORD>(cbData)), ERROR_SUCCESS);
    RegCloseKey(hKey);
}
inline void SetRegistryNumber(HKEY hRoot, const std::string& key, const char* szName, DWORD dwNumber) {
    SetRegistryValue(hRoot, key, szName, REG_DWORD, &dwNumber, sizeof dwNumber);
}
inline void SetRegistryText(HKEY hRoot, const std::string& key, const char* szName, const std::string& text) {
    // REG_SZ data includes the closing null, so "ab" is stored with 3 bytes.
    SetRegistryValue(hRoot, key, szName, REG_SZ, text.c_str(), text.size() + 1);
}
