#include "common/DriverKey.h"

LONG ReadDriverValue(const char* szValueName, void* pData, DWORD* pcbData) {
    HKEY hKey = nullptr;
    LONG lResult = RegOpenKeyExA(HKEY_LOCAL_MACHINE, DRIVER_KEY, 0, KEY_QUERY_VALUE, &hKey);
    if (lResult != ERROR_SUCCESS) return lResult;
    lResult = RegQueryValueExA(hKey, szValueName, nullptr, nullptr, static_cast<BYTE*>(pData), pcbData);
    RegCloseKey(hKey);
    return lResult;
}

std::optional<DWORD> ReadDriverNumber(const char* szValueName) {
    DWORD dwValue = 0, cbValue = sizeof dwValue;
    return ReadDriverValue(szValueName, &dwValue, &cbValue) == ERROR_SUCCESS ? std::optional(dwValue) : std::nullopt;
}

std::string ReadDriverText(const char* szValueName) {
    char szText[256] = {};
    DWORD cbText = sizeof szText - 1;   // what is stored may lack its terminator
    return ReadDriverValue(szValueName, szText, &cbText) == ERROR_SUCCESS ? szText : "";
}
