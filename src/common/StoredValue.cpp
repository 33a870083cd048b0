#include "common/StoredValue.h"
#include "common/Handles.h"

StoredValue ReadRegValue(HKEY hKey, const WCHAR* szValueName) {
    return ReadWholeValue(
        [=](DWORD* pdwType, BYTE* pData, DWORD* pcbData) { return RegQueryValueExW(hKey, szValueName, nullptr, pdwType, pData, pcbData); });
}

StoredValue ReadRegValue(HKEY hRoot, const WCHAR* szSubKey, const WCHAR* szValueName, REGSAM samDesired) {
    HKEY hOpened = nullptr;
    const LONG lResult = RegOpenKeyExW(hRoot, szSubKey, 0, samDesired, &hOpened);
    const RegKey hKey(hOpened);
    if (lResult == ERROR_FILE_NOT_FOUND) return StoredValue::Absent();
    return lResult == ERROR_SUCCESS ? ReadRegValue(hKey.get(), szValueName) : StoredValue::Unreadable();
}
