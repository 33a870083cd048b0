// The registry: keys and values in the store that the spooler shares.
#pragma once
#include "platform/base.h"

inline const HKEY HKEY_CURRENT_USER = reinterpret_cast<HKEY>(std::intptr_t{static_cast<LONG>(0x80000001)});
inline const HKEY HKEY_LOCAL_MACHINE = reinterpret_cast<HKEY>(std::intptr_t{static_cast<LONG>(0x80000002)});
inline const HKEY HKEY_USERS = reinterpret_cast<HKEY>(std::intptr_t{static_cast<LONG>(0x80000003)});

inline constexpr int KEY_QUERY_VALUE = 1;
inline constexpr int KEY_SET_VALUE = 2;
inline constexpr int KEY_NOTIFY = 0x10;
inline constexpr int KEY_READ = 0x20019;
inline constexpr int KEY_ALL_ACCESS = 0xF003F;
inline constexpr int KEY_WOW64_64KEY = 0x100;
inline constexpr int REG_NOTIFY_CHANGE_NAME = 1;
inline constexpr int REG_NOTIFY_CHANGE_LAST_SET = 4;
inline constexpr int REG_SZ = 1;
inline constexpr int REG_EXPAND_SZ = 2;
inline constexpr int REG_BINARY = 3;
inline constexpr int REG_DWORD = 4;
inline constexpr int REG_MULTI_SZ = 7;

using REGSAM = DWORD;
struct SECURITY_ATTRIBUTES;

// All answer their result code and leave the last error alone.
LONG RegOpenKeyExW(HKEY hKey, const WCHAR* szSubKey, DWORD dwOptions, REGSAM samDesired, HKEY* phResult);
LONG RegOpenKeyExA(HKEY hKey, const char* szSubKey, DWORD dwOptions, REGSAM samDesired, HKEY* phResult);
LONG RegOpenKeyW(HKEY hKey, const WCHAR* szSubKey, HKEY* phResult);
LONG RegOpenCurrentUser(REGSAM samDesired, HKEY* phResult);
LONG RegCreateKeyExW(HKEY hKey, const WCHAR* szSubKey, DWORD dwReserved, WCHAR* szClass, DWORD dwOptions, REGSAM samDesired,
                     SECURITY_ATTRIBUTES* pSecurity, HKEY* phResult, DWORD* pdwDisposition);
LONG RegCreateKeyExA(HKEY hKey, const char* szSubKey, DWORD dwReserved, char* szClass, DWORD dwOptions, REGSAM samDesired,
                     SECURITY_ATTRIBUTES* pSecurity, HKEY* phResult, DWORD* pdwDisposition);
LONG RegCloseKey(HKEY hKey);
LONG RegQueryValueExW(HKEY hKey, const WCHAR* szValueName, DWORD* pdwReserved, DWORD* pdwType, BYTE* pData, DWORD* pcbData);
LONG RegQueryValueExA(HKEY hKey, const char* szValueName, DWORD* pdwReserved, DWORD* pdwType, BYTE* pData, DWORD* pcbData);
LONG RegSetValueExW(HKEY hKey, const WCHAR* szValueName, DWORD dwReserved, DWORD dwType, const BYTE* pData, DWORD cbData);
LONG RegSetValueExA(HKEY hKey, const char* szValueName, DWORD dwReserved, DWORD dwType, const BYTE* pData, DWORD cbData);
LONG RegDeleteValueW(HKEY hKey, const WCHAR* szValueName);
LONG RegDeleteKeyW(HKEY hKey, const WCHAR* szSubKey);
LONG RegEnumValueW(HKEY hKey, DWORD dwIndex, WCHAR* szValueName, DWORD* pcchValueName, DWORD* pdwReserved, DWORD* pdwType, BYTE* pData,
                   DWORD* pcbData);
LONG RegEnumKeyExW(HKEY hKey, DWORD dwIndex, WCHAR* szName, DWORD* pcchName, DWORD* pdwReserved, WCHAR* szClass, DWORD* pcchClass,
                   FILETIME* pLastWrite);
// Signals the event with the next change of any key, wherever it lies. Only the form that doesn't wait.
LONG RegNotifyChangeKeyValue(HKEY hKey, BOOL bWatchSubtree, DWORD dwFilter, HANDLE hEvent, BOOL bAsynchronous);
