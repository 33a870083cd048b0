/*
 * Finds somebody to answer a window that has nothing left to do: first the registered screen, then
 * the script, and failing both it cancels or waits. Scripts, screen and unanswered questions are
 * shared by all threads under one lock. Screen and scripts are copied out and called without that
 * lock, so they may themselves use the functions here. The modal loops of a thread form a chain,
 * through which it is seen whether a script has ended the loop it ran in.
 */
#include "platform/windows/Person.h"
#include <map>
#include <mutex>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

thread_local ModalLoop* t_innermost = nullptr;

struct People {
    std::mutex lock;
    std::map<WORD, Script> scripts;
    std::function<bool(HWND)> screen;
    std::vector<host::Text> unanswered;
};

People& AllPeople() {
    // Not destroyed at the program's end, so it can still be used while other static objects are
    // being destroyed.
    static People& people = *new People;
    return people;
}

void ForgetPeople() {
    People& people = AllPeople();
    const std::lock_guard guard(people.lock);
    people.scripts.clear();
    people.screen = nullptr;
    people.unanswered.clear();
}

const RegisterPart g_part({"people", 40, nullptr, ForgetPeople, nullptr});

struct Refusal {
    bool wasAsked = false;
};

void Cancel(HWND hwnd) {
    // The first call notes the question and asks the window to close. If the window is still there
    // at the next call, the dialog is ended without asking it again.
    if (std::exchange(ControlState<Refusal>(hwnd).wasAsked, true)) return EndDialog(hwnd, IDCANCEL), void();   // it doesn't listen
    WCHAR caption[200];
    // A longer caption is cut to 199 characters and the closing null.
    GetWindowTextW(hwnd, caption, static_cast<int>(std::size(caption)));
    const WORD id = ControlState<DialogState>(hwnd).templateId;
    WCHAR text[256];
    FormatW(text, std::size(text), u"%u \"%s\"", id, caption);
    NoteUnanswered(text);
    host::Close(hwnd);
}

}   // namespace

// The function is kept by reference and must outlive the loop; a temporary would be gone after
// this line. Loops have to end in reverse order, as local variables do, since the destructor puts
// the outer one back.
ModalLoop::ModalLoop(const std::function<bool()>& hasEnded) : m_hasEnded(hasEnded), m_outer(std::exchange(t_innermost, this)) {}
ModalLoop::~ModalLoop() { t_innermost = m_outer; }
bool ModalLoop::HasInnermostEnded() { return t_innermost && t_innermost->HasEnded(); }

bool HasScreen() {
    const std::lock_guard guard(AllPeople().lock);
    return AllPeople().screen != nullptr;
}

void NoteUnanswered(const std::u16string& question) {
    const std::lock_guard guard(AllPeople().lock);
    AllPeople().unanswered.push_back(question);
}

Script FindDialogScript(WORD templateId) {
    People& people = AllPeople();
    const std::lock_guard guard(people.lock);
    const auto own = people.scripts.find(templateId);
    // The script under 0 serves dialogs that have none of their own. The result is a copy, so it
    // can run after the lock is released and even if it is replaced meanwhile.
    const auto found = own == people.scripts.end() ? people.scripts.find(0) : own;
    return found == people.scripts.end() ? nullptr : found->second;
}

namespace {

constexpr DWORD A_MOMENT = 10;

bool HasPerson(HWND hwndTop, const Script& script) {
    std::unique_lock guard(AllPeople().lock);
    const auto screen = AllPeople().screen;
    guard.unlock();
    // A screen that returns false leaves the answer to the script.
    if (screen && screen(hwndTop)) return true;
    if (!script) return false;
    script(hwndTop);
    // The script left its loop open. Without this pause the caller would run it again and again at
    // full speed.
    if (!ModalLoop::HasInnermostEnded()) MessageQueue::OfThisThread()->Wait(A_MOMENT);   // it waits for something itself
    return true;
}

}   // namespace

void AskPerson(HWND hwndTop, const Script& script) {
    if (!HasPerson(hwndTop, script)) Cancel(hwndTop);
}

void AwaitPerson(HWND hwndTop, const Script& script) {
    if (!HasPerson(hwndTop, script)) MessageQueue::OfThisThread()->Wait(A_MOMENT);   // somebody may come
}

}   // namespace platform

using namespace platform;

void host::OnDialog(WORD templateId, std::function<void(HWND)> script) {
    const std::lock_guard guard(AllPeople().lock);
    // A later script for the same number replaces the earlier one.
    AllPeople().scripts[templateId] = std::move(script);
}

void host::OnIdle(std::function<bool(HWND)> screen) {
    const std::lock_guard guard(AllPeople().lock);
    AllPeople().screen = std::move(screen);
}

std::vector<host::Text> host::Unanswered() {
    const std::lock_guard guard(AllPeople().lock);
    // The list is emptied as it is handed over, so a question is reported once.
    return std::exchange(AllPeople().unanswered, {});
}
