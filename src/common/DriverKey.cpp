#include "common/DriverKey.h"

LONG ReadDriverValue(const char* szValueName, void* pData, DWORD* pcbData) {
    HKEY hKey = nullptr;
    LONG lResult = RegOpenKeyExA(HKEY_LOCAL_MACHINE, DRIVER_KEY, 0, KEY_QUERY_VALUE, &hKey);
    if (lResult != ERROR_SUCCESS) return lResult;
    lResult = RegQueryValueExA(hKey, szValueName, nullptr, nullptr, static_cast<BYTE*>(pData), pcbData);
    RegCloseKey(hKey);
    return lResult;
}
