/*
 * Gives a thread its queue on first use and hands out its work one message at a time. Other
 * threads add to the lists under m_lock and wake the owner through m_changed. Take first serves
 * what was sent, then looks for posted messages, quit, input, painting and timers, in that order.
 * Send blocks until the owner has answered but serves the sender's own queue meanwhile, so two
 * threads that send to each other don't lock up. Timers and the input state have no lock and
 * belong to the owner.
 */
#include "platform/windows/MessageQueue.h"
#include <algorithm>
#include <atomic>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/kernel/Deadline.h"
#include "platform/windows/Input.h"
#include "platform/windows/Painting.h"
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

// A thread is a GUI thread only in the life of the host in which it became one.
std::atomic<unsigned> g_life = 1;
// Raising the number makes Exists false in threads that already have a queue; they get a new one
// at their next OfThisThread.
const RegisterPart g_part({"message queues", 40, nullptr, [] { ++g_life; }, nullptr});

constexpr UINT RUN_ACTION = 0x10000;   // beyond what programs can send: lParam is a function to be called

LRESULT Answer(const MSG& message) {
    // The function lives in the caller of RunOnOwner, which stays blocked in Send until this
    // returns, so the pointer is still valid.
    if (message.message == RUN_ACTION) return (*reinterpret_cast<const std::function<void()>*>(message.lParam))(), 0;
    const WindowRef window = FindWindow(message.hwnd);
    return window ? CallProcedure(window, message.message, message.wParam, message.lParam) : 0;
}

// Climbs from child to parent and ends at the top-level window: a dialog isn't within its owner.
bool IsWithin(HWND hwnd, HWND hwndAncestor) {
    for (WindowRef window = FindWindow(hwnd); window; window = window->isChild ? FindWindow(window->parent) : nullptr)
        if (window->handle == hwndAncestor) return true;
    return false;
}

}   // namespace

// Closes the queue as the thread ends, which releases those that wait for an answer and makes
// later posts fail.
struct ThreadEnd {
    std::shared_ptr<MessageQueue> queue;
    unsigned life = 0;
    ~ThreadEnd() {
        if (queue) queue->Close();
    }
};
static thread_local ThreadEnd t_thread;

bool MessageQueue::Exists() { return t_thread.queue && t_thread.life == g_life; }

std::shared_ptr<MessageQueue> MessageQueue::OfThisThread() {
    if (!Exists()) {
        // A queue from an earlier life may still have senders waiting on it; closing it answers
        // them.
        if (t_thread.queue) t_thread.queue->Close();
        // The constructor is private, so make_shared can't be used.
        t_thread.queue.reset(new MessageQueue(GetCurrentThreadId()));
        t_thread.life = g_life;
    }
    return t_thread.queue;
}

bool MessageQueue::IsOfThisThread() const { return t_thread.queue.get() == this; }

// ---- from any thread ----------------------------------------------------------------------------------------------------

bool MessageQueue::Post(const MSG& message) {
    const std::lock_guard guard(m_lock);
    if (m_isClosed) return false;
    m_posted.push_back(message);
    m_isNew = true;
    m_changed.notify_all();
    return true;
}

void MessageQueue::PostInput(const Input& newInput) {
    const std::lock_guard guard(m_lock);
    m_input.push_back(newInput);
    m_isNew = true;
    m_changed.notify_all();
}

void MessageQueue::PostQuit(int nExitCode) {
    const std::lock_guard guard(m_lock);
    // One slot and not a list: a second call before the first is taken replaces its exit code.
    m_quit = nExitCode;
    m_isNew = true;
    m_changed.notify_all();
}

void MessageQueue::WantPaint() {
    const std::lock_guard guard(m_lock);
    m_wantsPaint = m_isNew = true;
    m_changed.notify_all();
}

LRESULT MessageQueue::Send(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const auto sender = OfThisThread();
    // Shared between both threads, as the receiver still holds it while the sender, already woken,
    // returns.
    const auto sent = std::make_shared<Sent>(Sent{{hwnd, uMessage, wParam, lParam, 0, {}}, sender});
    {
        const std::lock_guard guard(m_lock);
        // Tested under the same lock as the insertion, so Close either finds the message in the
        // list or has already made this return 0.
        if (m_isClosed) return 0;
        m_sent.push_back(sent);
        m_isNew = true;
        m_changed.notify_all();
    }
    while (true) {
        sender->ServeSent();
        std::unique_lock lock(sender->m_lock);
        // Both conditions change under the sender's lock, so no wake-up is lost between the test
        // and the wait. A message sent to this thread ends the wait too, and the loop serves it.
        sender->m_changed.wait(lock, [&] { return sent->isDone || !sender->m_sent.empty(); });
        if (sent->isDone) return sent->nResult;
    }
}

void MessageQueue::Finish(Sent& sent, LRESULT nResult) {
    const std::lock_guard guard(sent.sender->m_lock);
    sent.nResult = nResult;
    sent.isDone = true;
    sent.sender->m_changed.notify_all();
}

void MessageQueue::Close() {
    std::deque<std::shared_ptr<Sent>> unserved;
    {
        const std::lock_guard guard(m_lock);
        m_isClosed = true;
        unserved.swap(m_sent);
    }
    // Done after m_lock is released: Finish takes the sender's lock, and holding both could
    // deadlock two queues that close at once.
    for (const auto& sent : unserved) Finish(*sent, 0);
    WindowTable::Get().DropAll(this);
}

// ---- from the own thread ---------------------------------------------------------------------------------------------------

void MessageQueue::ServeSent() {
    while (true) {
        std::shared_ptr<Sent> sent;
        {
            const std::lock_guard guard(m_lock);
            if (m_sent.empty()) return;
            sent = m_sent.front();
            m_sent.pop_front();
        }
        ++served;
        // Answered without the lock, since a window procedure may post, send or take messages
        // itself. The order of arrival is kept.
        Finish(*sent, Answer(sent->message));
    }
}

bool MessageQueue::AwaitSent(std::chrono::milliseconds time) {
    std::unique_lock lock(m_lock);
    return m_changed.wait_for(lock, time, [this] { return !m_sent.empty(); });
}

void MessageQueue::RunOnOwner(HWND hwnd, const std::function<void()>& action) {
    // Called directly on the own thread; going through Send would be a detour here.
    if (IsOfThisThread()) return action();
    Send(hwnd, RUN_ACTION, 0, reinterpret_cast<LPARAM>(&action));
}

bool MessageQueue::Filter::Matches(const MSG& message) const {
    const bool isInRange = (uFirst == 0 && uLast == 0) || (message.message >= uFirst && message.message <= uLast);
    return isInRange && (!hwnd || IsWithin(message.hwnd, hwnd));
}

bool MessageQueue::Take(MSG* pMessage, const Filter& filter, bool remove) {
    ServeSent();
    // The first source that has something ends the search. Quit ignores the filter, but waits
    // until no posted message matches it.
    const bool found = TakePosted(pMessage, filter, remove) || TakeQuit(pMessage, remove) || TakeInput(pMessage, filter, remove) ||
                       TakePaint(pMessage, filter) || TakeTimer(pMessage, filter, remove);
    if (!found) return false;
    pMessage->time = static_cast<DWORD>(std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
    pMessage->pt = input.pointer;
    if (remove) lastTaken = *pMessage, ++served;
    return true;
}

bool MessageQueue::TakePosted(MSG* pMessage, const Filter& filter, bool remove) {
    const std::lock_guard guard(m_lock);
    // Messages to windows that are gone are dropped here; those without a window belong to the
    // thread and stay.
    std::erase_if(m_posted, [](const MSG& message) { return message.hwnd && !FindWindow(message.hwnd); });
    const auto found = std::ranges::find_if(m_posted, [&](const MSG& message) { return filter.Matches(message); });
    if (found == m_posted.end()) return false;
    *pMessage = *found;
    if (remove) m_posted.erase(found);
    return true;
}

bool MessageQueue::TakeQuit(MSG* pMessage, bool remove) {
    const std::lock_guard guard(m_lock);
    if (!m_quit) return false;
    *pMessage = {nullptr, WM_QUIT, static_cast<WPARAM>(*m_quit), 0, 0, {}};
    if (remove) m_quit.reset();
    return true;
}

// Sent messages, quit, painting and timers don't count.
bool MessageQueue::HasWork() {
    const std::lock_guard guard(m_lock);
    return !m_posted.empty() || !m_input.empty();
}

bool MessageQueue::TakeInput(MSG* pMessage, const Filter& filter, bool remove) {
    while (true) {
        Input first;
        {
            const std::lock_guard guard(m_lock);
            if (m_input.empty()) return false;
            first = m_input.front();
        }
        // Called without the lock, as finding the window may run window procedures. Other threads
        // only append meanwhile.
        const auto message = FindReceiver(*this, first);
        if (message && !filter.Matches(*message)) return false;   // a person's deeds stay in their order
        // Input that reaches no window is dropped even when merely peeking, or it would block what
        // comes after it.
        if (!message || remove) {
            const std::lock_guard guard(m_lock);
            m_input.pop_front();
        }
        if (!message) continue;
        // A peek skips this, so the same key or click isn't counted twice when it is taken later.
        if (remove) NoteInput(input, first, *message);
        *pMessage = *message;
        return true;
    }
}

bool MessageQueue::TakePaint(MSG* pMessage, const Filter& filter) {
    {
        const std::lock_guard guard(m_lock);
        // Cleared first: if no unpainted window is found it stays false, and later calls skip the
        // search until WantPaint.
        if (!std::exchange(m_wantsPaint, false)) return false;
    }
    const HWND hwnd = FindUnpainted(*this);
    if (!hwnd) return false;
    *pMessage = {hwnd, WM_PAINT, 0, 0, 0, {}};
    const std::lock_guard guard(m_lock);
    m_wantsPaint = true;   // there may be more of them
    return filter.Matches(*pMessage);
}

bool MessageQueue::TakeTimer(MSG* pMessage, const Filter& filter, bool remove) {
    for (Timer& timer : m_timers) {
        const MSG message{timer.hwnd, WM_TIMER, timer.nId, reinterpret_cast<LPARAM>(timer.pfnTimer), 0, {}};
        if (timer.due > Clock::now() || !filter.Matches(message)) continue;
        // Counted from now and not from the old due time, so missed periods don't pile up: a timer
        // overdue by three periods gives one message. A peek leaves it due.
        if (remove) timer.due = Clock::now() + ScaledTime(timer.uMilliseconds);
        *pMessage = message;
        return true;
    }
    return false;
}

// Waits until the limit or the earliest timer, whichever comes first; without either, until
// something new comes. It may return when there is nothing to take, so the caller has to look and
// wait again.
void MessageQueue::Wait(std::optional<DWORD> dwMilliseconds) {
    std::optional<Clock::time_point> end;
    if (dwMilliseconds) end = Clock::now() + ScaledTime(*dwMilliseconds);
    for (const Timer& timer : m_timers)
        if (!end || timer.due < *end) end = timer.due;
    std::unique_lock lock(m_lock);
    // Uses up the mark, which also covers news from before the wait: that ends it at once.
    const auto isNew = [this] { return std::exchange(m_isNew, false); };
    if (end)
        m_changed.wait_until(lock, *end, isNew);
    else
        m_changed.wait(lock, isNew);
}

UINT_PTR MessageQueue::SetTimer(HWND hwnd, UINT_PTR nId, UINT uMilliseconds, TIMERPROC pfnTimer) {
    // A timer with neither window nor number gets a fresh one, the first being 0x7F01. Otherwise
    // window and number together identify it, and setting it again replaces the old one.
    if (!hwnd && !nId) nId = ++m_nLastTimer;
    KillTimer(hwnd, nId);
    // Shorter periods are raised to 10 milliseconds: 0 and 3 both become 10.
    m_timers.push_back({hwnd, nId, std::max(uMilliseconds, 10u), pfnTimer, Clock::now() + ScaledTime(std::max(uMilliseconds, 10u))});
    // Number 0 is valid for a window's timer, but 0 as a result would mean failure, so 1 is
    // returned.
    return nId ? nId : 1;
}

bool MessageQueue::KillTimer(HWND hwnd, UINT_PTR nId) {
    return std::erase_if(m_timers, [=](const Timer& timer) { return timer.hwnd == hwnd && timer.nId == nId; }) > 0;
}

// Clears the records without sending WM_KILLFOCUS or WM_CAPTURECHANGED to the window.
void MessageQueue::Forget(HWND hwnd) {
    std::erase_if(m_timers, [=](const Timer& timer) { return timer.hwnd == hwnd; });
    if (input.hwndFocus == hwnd) input.hwndFocus = nullptr;
    if (input.hwndActive == hwnd) input.hwndActive = nullptr;
    if (input.hwndCapture == hwnd) input.hwndCapture = nullptr;
}

}   // namespace platform

using namespace platform;

BOOL IsGUIThread(BOOL bConvert) {
    // Asking for the queue is what converts the thread; without bConvert nothing is created.
    if (bConvert) MessageQueue::OfThisThread();
    return MessageQueue::Exists();
}
