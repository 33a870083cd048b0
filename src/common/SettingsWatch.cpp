#include "common/SettingsWatch.h"

SettingsWatch::SettingsWatch() : m_user("SettingsWatch()"), m_hChanged(CreateEventW(nullptr, TRUE, FALSE, nullptr)) {
    for (const HKEY hRoot : {HKEY_LOCAL_MACHINE, static_cast<HKEY>(m_user)}) {
        constexpr DWORD FILTER = REG_NOTIFY_CHANGE_NAME | REG_NOTIFY_CHANGE_LAST_SET;
        if (m_hChanged && RegNotifyChangeKeyValue(hRoot, TRUE, FILTER, m_hChanged.get(), TRUE) != ERROR_SUCCESS) m_hChanged.reset();
    }
}

bool SettingsWatch::IsUnchanged() const { return m_hChanged && WaitForSingleObject(m_hChanged.get(), 0) == WAIT_TIMEOUT; }
