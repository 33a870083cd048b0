#include "docevent/LowIntegrityProcess.h"
#include "common/Handles.h"
#include "common/HostInfo.h"

namespace {

constexpr DWORD ACCESS = TOKEN_ASSIGN_PRIMARY | TOKEN_DUPLICATE | TOKEN_QUERY | TOKEN_ADJUST_DEFAULT;

struct SidFreer {
    void operator()(void* pSid) const { LocalFree(pSid); }
};

SystemHandle DuplicateOwnToken() {
    HANDLE hOwn = nullptr, hDuplicate = nullptr;
    if (!OpenProcessToken(GetCurrentProcess(), ACCESS, &hOwn)) return nullptr;
    const SystemHandle own(hOwn);
    return SystemHandle(DuplicateTokenEx(hOwn, ACCESS, nullptr, SecurityImpersonation, TokenPrimary, &hDuplicate) ? hDuplicate : nullptr);
}

SystemHandle MakeLowIntegrityToken() {
    SystemHandle token = DuplicateOwnToken();
    void* pSid = nullptr;
    if (!token || !ConvertStringSidToSidW(u"S-1-16-4096", &pSid)) return nullptr;
    const std::unique_ptr<void, SidFreer> sid(pSid);
    TOKEN_MANDATORY_LABEL label{{.Sid = pSid, .Attributes = SE_GROUP_INTEGRITY | SE_GROUP_INTEGRITY_ENABLED}};
    const bool bSet = SetTokenInformation(token.get(), TokenIntegrityLevel, &label, sizeof label + GetLengthSid(pSid));
    return bSet ? std::move(token) : nullptr;
}

}   // namespace

BOOL CreateLowIntegrityProcess(const WCHAR* szApplication, WCHAR* szCommandLine, SECURITY_ATTRIBUTES* pProcessSecurity,
                               SECURITY_ATTRIBUTES* pThreadSecurity, BOOL bInheritHandles, DWORD dwFlags, void* pEnvironment,
                               const WCHAR* szFolder, STARTUPINFOW* pStartup, PROCESS_INFORMATION* pProcess) {
    const SystemHandle token = MakeLowIntegrityToken();
    BOOL bStarted = token && CreateProcessAsUserW(token.get(), szApplication, szCommandLine, pProcessSecurity, pThreadSecurity,
                                                  bInheritHandles, dwFlags, pEnvironment, szFolder, pStartup, pProcess);
    if (!bStarted && IsWindowsNT5())
        bStarted = CreateProcessW(szApplication, szCommandLine, pProcessSecurity, pThreadSecurity, bInheritHandles, dwFlags, pEnvironment,
                                  szFolder, pStartup, pProcess);
    if (!bStarted) return FALSE;
    CloseHandle(pProcess->hProcess);
    CloseHandle(pProcess->hThread);
    return TRUE;
}
