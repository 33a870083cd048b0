// Dialogs beyond the public calls: made from templates in memory, and served until they end.
#pragma once
#include <functional>
#include "platform/windows/DialogTemplate.h"
#include "platform/windows/Person.h"

namespace platform {

inline constexpr const WCHAR* DIALOG_CLASS = u"#32770";

// What a dialog's window keeps.
struct DialogState {
    ~DialogState();

    WORD templateId = 0;
    HFONT font = nullptr;
    std::vector<HBITMAP> pictures;   // of its controls
    HWND hwndFocus = nullptr;        // while another window is active
    int defaultId = IDOK;
    std::function<void(bool isBackwards)> turnPage;   // null: it has no pages
    bool hasEnded = false;
    INT_PTR nResult = 0;
};

// With its controls, hidden; WM_INITDIALOG has been answered. What the template wants to be visible is for the caller to show.
HWND MakeDialog(HINSTANCE hInstance, const DialogTemplate& dialog, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam, WORD templateId = 0);

// Shows a dialog until it ends; what EndDialog was given, -1 when it can't be made. Idle: AskPerson or AwaitPerson.
INT_PTR RunDialog(HINSTANCE hInstance, const DialogTemplate& dialog, HWND hwndOwner, DLGPROC pfnDialog, LPARAM lParam, WORD templateId,
                  void (*idle)(HWND hwnd, const Script& script) = AskPerson);

// Serves the thread's messages until the condition holds or WM_QUIT comes, which is then posted again. Whenever there is
// nothing to do, idle is called: AskPerson (Person.h).
void ServeUntil(const std::function<bool()>& hasEnded, const std::function<void()>& idle);

void Serve(MSG& message);   // keys as its dialog treats them

HWND FindTabStop(HWND hwndDialog, HWND hwndFrom, bool isBackwards);   // null from: the first or the last one
void FocusControl(HWND hwnd);                                         // as a key does: the text of an edit field is selected

SIZE FromDialogUnits(LONG cx, LONG cy);

}   // namespace platform
