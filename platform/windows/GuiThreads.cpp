#include <atomic>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/windows/Desktop.h"

namespace {

// A thread is a GUI thread only in the life of the host in which it became one.
std::atomic<unsigned> g_life = 1;
thread_local unsigned t_guiLife = 0;

const platform::RegisterPart g_part({"GUI threads", 40, nullptr, [] { ++g_life; }, nullptr});

bool IsForegroundOwn() {
    const host::System& settings = host::Settings();
    return settings.foregroundProgram.empty() || FoldName(settings.foregroundProgram) == FoldName(settings.programPath);
}

}   // namespace

BOOL IsGUIThread(BOOL bConvert) {
    if (bConvert) t_guiLife = g_life;
    return t_guiLife == g_life;
}

BOOL GetGUIThreadInfo(DWORD dwThreadId, GUITHREADINFO* pInfo) {
    if (platform::FailsAsPlanned("GetGUIThreadInfo")) return FALSE;
    const bool isKnown = dwThreadId == 0 || (dwThreadId == GetCurrentThreadId() && IsGUIThread(FALSE));
    if (!isKnown || pInfo->cbSize != sizeof *pInfo) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    *pInfo = {};
    pInfo->cbSize = sizeof *pInfo;
    if (dwThreadId == 0) pInfo->hwndActive = pInfo->hwndFocus = GetForegroundWindow();
    return TRUE;
}

DWORD GetWindowThreadProcessId(HWND hwnd, DWORD* pdwProcessId) {
    if (!platform::IsKnownWindow(hwnd)) return 0;
    const bool isOther = hwnd == GetForegroundWindow() && !IsForegroundOwn();
    if (pdwProcessId) *pdwProcessId = isOther ? platform::FOREGROUND_PROCESS : GetCurrentProcessId();
    return isOther ? platform::FOREGROUND_PROCESS : GetCurrentThreadId();
}
