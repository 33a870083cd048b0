// Sending, posting, taking and handing out messages.
#include <utility>
#include "platform/kernel/Deadline.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/Painting.h"

using namespace platform;

LRESULT platform::CallProcedure(const WindowRef& window, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const WindowRef living = window;   // it may be destroyed by what it does
    // The procedure is read anew at each call, so a replaced one gets the next message.
    return living->procedure.load()(living->handle, uMessage, wParam, lParam);
}

LRESULT CallWindowProcW(WNDPROC pfnPrevious, HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    return pfnPrevious(hwnd, uMessage, wParam, lParam);
}

// On the window's own thread the procedure runs at once, as a nested call that passes by the
// queue. From another thread the message goes through the owner's queue.
LRESULT SendMessageW(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return 0;
    if (window->queue->IsOfThisThread()) return CallProcedure(window, uMessage, wParam, lParam);
    return window->queue->Send(hwnd, uMessage, wParam, lParam);
}

BOOL PostMessageW(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    // Without a window the message goes to the calling thread's own queue. A handle that is given
    // but finds no window is a failure, not such a thread message.
    const WindowRef window = hwnd ? GetWindow(hwnd) : nullptr;
    if (hwnd && !window) return FALSE;
    const auto queue = window ? window->queue : MessageQueue::OfThisThread();
    return queue->Post({hwnd, uMessage, wParam, lParam, 0, {}});
}

void PostQuitMessage(int nExitCode) { MessageQueue::OfThisThread()->PostQuit(nExitCode); }

BOOL PeekMessageW(MSG* pMessage, HWND hwnd, UINT uFirst, UINT uLast, UINT uRemove) {
    return MessageQueue::OfThisThread()->Take(pMessage, {hwnd, uFirst, uLast}, uRemove & PM_REMOVE);
}

BOOL GetMessageW(MSG* pMessage, HWND hwnd, UINT uFirst, UINT uLast) {
    const auto queue = MessageQueue::OfThisThread();
    while (!queue->Take(pMessage, {hwnd, uFirst, uLast}, true)) queue->Wait();
    // WM_QUIT is taken like other messages, and its FALSE is what ends the caller's loop.
    return pMessage->message != WM_QUIT;
}

DWORD MsgWaitForMultipleObjects(DWORD cObjects, const HANDLE* phObjects, BOOL, DWORD dwMilliseconds, DWORD dwWakeFor) {
    // Just this one use is served: a single object together with sent messages.
    if (cObjects != 1 || dwWakeFor != QS_SENDMESSAGE) return SetLastError(ERROR_INVALID_PARAMETER), WAIT_FAILED;
    const Deadline deadline(dwMilliseconds);
    const auto queue = MessageQueue::OfThisThread();
    // The object is looked at first, so it wins over a message that is there too. With a timeout
    // of 0 there is still one full round: the object, then sent messages without waiting, then
    // WAIT_TIMEOUT. A sent message is reported as WAIT_OBJECT_0 + 1, the number after the last
    // object.
    while (true) {
        const DWORD dwResult = WaitForSingleObject(*phObjects, 0);
        if (dwResult != WAIT_TIMEOUT) return dwResult;
        // Messages wake the thread at once; the object, which may be of any kind, is looked at now and then.
        if (queue->AwaitSent(std::chrono::milliseconds(deadline.HasPassed() ? 0 : 1))) return WAIT_OBJECT_0 + cObjects;
        if (deadline.HasPassed()) return WAIT_TIMEOUT;
    }
}

LRESULT DispatchMessageW(const MSG* pMessage) {
    // The timer's function travels in lParam and is called directly, so such a timer works without
    // a window.
    if (pMessage->message == WM_TIMER && pMessage->lParam) {
        reinterpret_cast<TIMERPROC>(pMessage->lParam)(pMessage->hwnd, WM_TIMER, pMessage->wParam, pMessage->time);
        return 0;
    }
    const WindowRef window = FindWindow(pMessage->hwnd);
    if (!window) return 0;
    // Paint erases before it sends WM_PAINT, and settles the update area if the procedure doesn't
    // call BeginPaint.
    if (pMessage->message == WM_PAINT) return Paint(window), 0;
    return CallProcedure(window, pMessage->message, pMessage->wParam, pMessage->lParam);
}

// The character comes with the key: whoever presses it knows the keyboard.
BOOL TranslateMessage(const MSG* pMessage) {
    if (pMessage->message != WM_KEYDOWN && pMessage->message != WM_SYSKEYDOWN) return FALSE;
    // Taking the character leaves 0 behind, so translating the same key twice posts it once. A key
    // without a character posts nothing and gives FALSE.
    const WCHAR character = std::exchange(MessageQueue::OfThisThread()->input.character, 0);
    const UINT uMessage = pMessage->message == WM_KEYDOWN ? WM_CHAR : WM_SYSCHAR;
    return character && PostMessageW(pMessage->hwnd, uMessage, character, pMessage->lParam);
}

DWORD GetMessagePos() {
    const POINT place = MessageQueue::OfThisThread()->lastTaken.pt;
    // Each coordinate keeps its low 16 bits: an x of -1 becomes 0xFFFF and has to be read back as
    // a signed short.
    return MAKELONG(static_cast<WORD>(place.x), static_cast<WORD>(place.y));
}

UINT_PTR SetTimer(HWND hwnd, UINT_PTR nId, UINT uMilliseconds, TIMERPROC pfnTimer) {
    // Timers belong to the calling thread's queue, so KillTimer has to be called on the same
    // thread.
    return MessageQueue::OfThisThread()->SetTimer(hwnd, nId, uMilliseconds, pfnTimer);
}
BOOL KillTimer(HWND hwnd, UINT_PTR nId) { return MessageQueue::OfThisThread()->KillTimer(hwnd, nId); }
