// The person in front of the screen: a real one, a test's script, or nobody.
#pragma once
#include <functional>
#include <string>
#include "platform/windows.h"

namespace platform {

// A loop that serves messages. While it lasts, what a script does ends with the innermost one.
class ModalLoop {
public:
    explicit ModalLoop(const std::function<bool()>& hasEnded);
    ~ModalLoop();
    ModalLoop(const ModalLoop&) = delete;

    bool HasEnded() const { return m_hasEnded(); }
    static bool HasInnermostEnded();

private:
    const std::function<bool()>& m_hasEnded;
    ModalLoop* const m_outer;
};

using Script = std::function<void(HWND)>;
Script FindDialogScript(WORD templateId);

// Called when the window has nothing left to do: a screen answers, else the script. Without both it is cancelled and noted.
void AskPerson(HWND hwndTop, const Script& script);
void AwaitPerson(HWND hwndTop, const Script& script);   // the same, but without both it stays open
bool HasScreen();
void NoteUnanswered(const std::u16string& question);

}   // namespace platform
