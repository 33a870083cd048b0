/*
 * Answers which windows have the activation, focus and capture, and which thread and process a
 * window belongs to. Live windows are looked up through their queue; a handle that is merely known
 * is told apart by whether it is the foreground window of another program, as the host's settings
 * say.
 */
#include "platform/base/HostParts.h"
#include "platform/base/SameName.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/WindowObject.h"

namespace {

bool IsForegroundOwn() {
    const host::System& settings = host::Settings();
    return settings.foregroundProgram.empty() || platform::IsSameName(settings.foregroundProgram, settings.programPath);
}

}   // namespace

BOOL GetGUIThreadInfo(DWORD dwThreadId, GUITHREADINFO* pInfo) {
    if (platform::FailsAsPlanned("GetGUIThreadInfo")) return FALSE;
    // Thread 0 asks about the foreground, which needs no queue. Otherwise the calling thread alone
    // can be asked about, and only once it is a GUI thread.
    const bool isKnown = dwThreadId == 0 || (dwThreadId == GetCurrentThreadId() && IsGUIThread(FALSE));
    if (!isKnown || pInfo->cbSize != sizeof *pInfo) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    *pInfo = {};
    pInfo->cbSize = sizeof *pInfo;
    pInfo->hwndActive = dwThreadId ? GetActiveWindow() : GetForegroundWindow();
    pInfo->hwndFocus = dwThreadId ? GetFocus() : GetForegroundWindow();
    pInfo->hwndCapture = dwThreadId ? GetCapture() : nullptr;
    return TRUE;
}

DWORD GetWindowThreadProcessId(HWND hwnd, DWORD* pdwProcessId) {
    if (const platform::WindowRef window = platform::FindWindow(hwnd)) {
        if (pdwProcessId) *pdwProcessId = GetCurrentProcessId();
        return window->queue->GetThreadId();
    }
    if (!platform::IsKnownWindow(hwnd)) return 0;
    // Thread and process get the same made-up number here.
    const bool isOther = hwnd == GetForegroundWindow() && !IsForegroundOwn();
    if (pdwProcessId) *pdwProcessId = isOther ? platform::FOREGROUND_PROCESS : GetCurrentProcessId();
    return isOther ? platform::FOREGROUND_PROCESS : GetCurrentThreadId();
}
