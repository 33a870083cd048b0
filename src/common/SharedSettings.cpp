#include "common/SharedSettings.h"
#include "common/Handles.h"

std::optional<DWORD> ReadSharedSetting(const WCHAR* szName) {
    const RegKey hKey = OpenRegKey(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Velmora Drun\\Shared Files", KEY_READ);
    DWORD dwValue = 0, cbValue = sizeof dwValue;
    if (!hKey || RegQueryValueExW(hKey.get(), szName, nullptr, nullptr, reinterpret_cast<BYTE*>(&dwValue), &cbValue) != ERROR_SUCCESS)
        return {};
    if (cbValue != sizeof dwValue) return {};
    return dwValue;
}
