#include "common/SharedSettings.h"

StoredValue ReadSharedValue(const WCHAR* szName) {
    return ReadRegValue(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Velmora Drun\\Shared Files", szName);
}

std::optional<DWORD> ReadSharedSetting(const WCHAR* szName) {
    const StoredValue value = ReadSharedValue(szName);
    return value.IsPresent() && value.GetData().size() == sizeof(DWORD) ? value.Get<DWORD>() : std::nullopt;
}
