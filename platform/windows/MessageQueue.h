// What a thread with windows has to do: messages sent to it by others, posted ones, a person's input, painting, timers.
#pragma once
#include <array>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>
#include "platform/windows.h"

namespace platform {

// A person's deed. Which window it reaches is found when the thread takes it, since earlier input may change that.
struct Input {
    UINT uMessage;
    HWND hwndTop;          // the window on the screen that it was meant for
    POINT point;           // on the screen
    WORD wKey = 0;         // of the wheel: how far it turned
    WCHAR character = 0;   // what the key types; 0: nothing
};

// Own thread only.
struct InputState {
    HWND hwndFocus = nullptr, hwndActive = nullptr, hwndCapture = nullptr;
    std::array<bool, 256> keys{};   // those that are down
    bool leftDown = false;          // the button
    WCHAR character = 0;            // of the last key
    POINT pointer{};
};

class MessageQueue {
public:
    static std::shared_ptr<MessageQueue> OfThisThread();   // the first call makes the thread a GUI thread
    static bool Exists();                                  // for this thread

    DWORD GetThreadId() const { return m_dwThreadId; }
    bool IsOfThisThread() const;

    bool Post(const MSG& message);   // false: the thread has ended
    void PostInput(const Input& input);
    void PostQuit(int nExitCode);
    void WantPaint();
    LRESULT Send(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);   // from another thread, which serves its own meanwhile

    // Own thread only.
    struct Filter {
        HWND hwnd = nullptr;
        UINT uFirst = 0, uLast = 0;   // both 0: all
        bool Matches(const MSG& message) const;
    };
    bool Take(MSG* pMessage, const Filter& filter, bool remove);
    bool HasWork();   // posted messages or input
    void ServeSent();
    bool AwaitSent(std::chrono::milliseconds time);                    // true: there is one to be served
    void RunOnOwner(HWND hwnd, const std::function<void()>& action);   // and wait for it; the one call for any thread
    void Wait(std::optional<DWORD> dwMilliseconds = {});               // until there is something new or a timer is due
    UINT_PTR SetTimer(HWND hwnd, UINT_PTR nId, UINT uMilliseconds, TIMERPROC pfnTimer);
    bool KillTimer(HWND hwnd, UINT_PTR nId);
    void Forget(HWND hwnd);   // it is being destroyed

    InputState input;
    MSG lastTaken{};
    ULONGLONG served = 0;   // messages of all kinds

private:
    using Clock = std::chrono::steady_clock;
    struct Sent {
        MSG message;
        std::shared_ptr<MessageQueue> sender;
        LRESULT nResult = 0;
        bool isDone = false;   // guarded by the sender's lock
    };
    struct Timer {
        HWND hwnd;
        UINT_PTR nId;
        UINT uMilliseconds;
        TIMERPROC pfnTimer;
        Clock::time_point due;
    };
    friend struct ThreadEnd;

    explicit MessageQueue(DWORD dwThreadId) : m_dwThreadId(dwThreadId) {}
    void Close();
    static void Finish(Sent& sent, LRESULT nResult);
    bool TakePosted(MSG* pMessage, const Filter& filter, bool remove);
    bool TakeInput(MSG* pMessage, const Filter& filter, bool remove);
    bool TakeQuit(MSG* pMessage, bool remove);
    bool TakePaint(MSG* pMessage, const Filter& filter);
    bool TakeTimer(MSG* pMessage, const Filter& filter, bool remove);

    const DWORD m_dwThreadId;
    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<std::shared_ptr<Sent>> m_sent;
    std::deque<MSG> m_posted;
    std::deque<Input> m_input;
    std::optional<int> m_quit;
    bool m_wantsPaint = false, m_isClosed = false, m_isNew = false;
    std::vector<Timer> m_timers;   // own thread only, like the next
    UINT_PTR m_nLastTimer = 0x7F00;
};

}   // namespace platform
