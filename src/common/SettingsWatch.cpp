#include "common/SettingsWatch.h"
#include "common/HostInfo.h"

SettingsWatch::SettingsWatch() : m_hChanged(IsHostOfManyUsers() ? nullptr : CreateEventW(nullptr, TRUE, FALSE, nullptr)) {
    for (const HKEY hRoot : {HKEY_LOCAL_MACHINE, HKEY_CURRENT_USER}) {
        constexpr DWORD FILTER = REG_NOTIFY_CHANGE_NAME | REG_NOTIFY_CHANGE_LAST_SET;
        if (m_hChanged && RegNotifyChangeKeyValue(hRoot, TRUE, FILTER, m_hChanged.get(), TRUE) != ERROR_SUCCESS) m_hChanged.reset();
    }
}

bool SettingsWatch::IsUnchanged() const { return m_hChanged && WaitForSingleObject(m_hChanged.get(), 0) == WAIT_TIMEOUT; }
