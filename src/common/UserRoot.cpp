/*
 * Picks the registry root for the thread's user once, at construction, and holds an opened key for
 * the object's lifetime.
 */
#include "common/UserRoot.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"

UserRoot::UserRoot(const char* szCaller) {
    if (!IsHostIsolated()) return;
    WCHAR szProgram[MAX_PATH];
    GetHostProgramPath(szProgram, MAX_PATH);
    DebugLogPrint("%s - wszModuleName: %s\n", szCaller, szProgram);
    HKEY hRoot = nullptr;
    LONG lResult = RegOpenCurrentUser(KEY_ALL_ACCESS, &hRoot);
    if (lResult == ERROR_ACCESS_DENIED) lResult = RegOpenCurrentUser(KEY_READ, &hRoot);   // all that a restricted token allows
    if (lResult == ERROR_SUCCESS) m_hOpened.reset(hRoot);
    // After a failed opening this replaces HKEY_CURRENT_USER by null.
    m_hRoot = m_hOpened.get();
}
