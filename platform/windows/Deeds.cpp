// What a person does with pointer and keys.
#include "platform/host.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/Person.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ToolTip.h"

using namespace platform;

namespace {

// Plays the part of a person at the screen: it points, clicks, types, chooses and closes. Most
// deeds first check that the window is on screen and that neither it nor a parent is disabled, as
// a person could not use it otherwise. Pointer and keys become input in the window's queue, and
// Finish then serves this thread's messages, so that the effects have taken place when the deed
// returns. MovePointer and MoveKey only queue, without check or wait.
bool IsReachable(HWND hwnd) {
    const WindowRef window = FindWindow(hwnd);
    if (!window || !IsOnScreen(window)) return false;
    for (WindowRef current = window; current; current = current->isChild ? FindWindow(current->parent) : nullptr)
        if (current->Has(WS_DISABLED)) return false;
    return true;
}

// Until nothing is left of what was done and what came of it.
void Finish() {
    const auto queue = MessageQueue::OfThisThread();
    MSG message;
    // The modal loop is tested before each message: when a deed has closed a dialog, what remains
    // is left in the queue for the loop around it.
    while (queue->HasWork() && !ModalLoop::HasInnermostEnded() && queue->Take(&message, {}, true)) {
        // Taking WM_QUIT has removed it, so it is posted again with its exit code for the
        // program's own loop.
        if (message.message == WM_QUIT) return PostQuitMessage(static_cast<int>(message.wParam));
        Serve(message);
    }
}

struct PointerMessage {
    UINT uMessage;
    SHORT turn = 0;
};
// Indexed by the value of host::Pointer, so the order has to match that enumeration. The last two
// entries share one message and differ in the turn, 120 or -120.
constexpr PointerMessage POINTER_MESSAGES[] = {
    // by host::Pointer
    {WM_MOUSEMOVE},   {WM_LBUTTONDOWN}, {WM_LBUTTONUP},       {WM_LBUTTONDBLCLK},
    {WM_RBUTTONDOWN}, {WM_RBUTTONUP},   {WM_MOUSEWHEEL, 120}, {WM_MOUSEWHEEL, -120},
};

// The character goes with the press alone; the release has none, so one key gives one character.
void PressOnce(HWND hwnd, WORD key, WCHAR character) {
    host::MoveKey(hwnd, key, true, character);
    host::MoveKey(hwnd, key, false);
    Finish();
}

bool TakeFocus(HWND hwnd) {
    if (!IsReachable(hwnd)) return false;
    const WindowRef window = FindWindow(hwnd);
    // A top window needs no focus of its own. For a child the focus is read back below, since the
    // change may be refused, and then nothing is typed.
    if (window->isChild && GetFocus() != hwnd) FocusControl(hwnd);
    return !window->isChild || GetFocus() == hwnd;
}

WCHAR CharacterOf(WORD key) {
    const bool isLetter = key >= u'A' && key <= u'Z';
    // Letter codes are capitals: A (65) becomes a (97) unless Shift is down. Digits ignore Shift.
    if (isLetter) return GetKeyState(VK_SHIFT) < 0 ? key : key + (u'a' - u'A');
    const bool isTyped =
        key == VK_BACK || key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE || key == VK_SPACE || (key >= u'0' && key <= u'9');
    // 0 stands for keys that type nothing, such as the arrows.
    return isTyped ? key : 0;
}

}   // namespace

std::vector<host::Child> host::Children(HWND parent) {
    std::vector<Child> children;
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(parent)) children.push_back({child->handle, child->windowClass->name});
    return children;
}

void host::MovePointer(HWND topWindow, int x, int y, Pointer deed) {
    const WindowRef window = FindWindow(topWindow);
    if (!window) return;
    const POINT origin = OriginOf(*window);
    const PointerMessage& message = POINTER_MESSAGES[static_cast<int>(deed)];
    // x and y count from the window's origin and are turned into screen places: 10, 5 in a window
    // at 100, 50 gives 110, 55. The cast keeps the bits of a negative turn, so -120 travels as
    // 65416.
    window->queue->PostInput({message.uMessage, topWindow, {origin.x + x, origin.y + y}, static_cast<WORD>(message.turn)});
}

void host::MoveKey(HWND topWindow, WORD key, bool isDown, char16_t character) {
    const WindowRef window = FindWindow(topWindow);
    if (window) window->queue->PostInput({isDown ? WM_KEYDOWN : WM_KEYUP, topWindow, {}, key, character});
}

void host::Point(HWND hwnd, int x, int y, int button) {
    if (!IsReachable(hwnd)) return;
    // The pointer moves there first, so that the press finds it in place. Button 1 is the left
    // one, any other number but 0 the right one.
    MovePointer(hwnd, x, y);
    if (button) {
        MovePointer(hwnd, x, y, button == 1 ? Pointer::LeftDown : Pointer::RightDown);
        MovePointer(hwnd, x, y, button == 1 ? Pointer::LeftUp : Pointer::RightUp);
    }
    Finish();
    // Resting is for pointing without a click, and comes after the move has been served.
    if (!button) RestPointer();
}

void host::Click(HWND parent, int id) {
    const HWND control = GetDlgItem(parent, id);
    RECT client = {};
    // Clicks the middle: a client area of 80 by 20 is hit at 40, 10. A missing control is passed
    // over.
    if (control && GetClientRect(control, &client)) Point(control, client.right / 2, client.bottom / 2, 1);
}

void host::Type(HWND edit, const Text& text) {
    constexpr WORD NO_KEY_OF_ITS_OWN = 0xE7;
    if (!TakeFocus(edit)) return;
    // Focus is taken once, before the first character. One outside the first plane arrives as two
    // presses, one for each half.
    for (const char16_t character : text) PressOnce(edit, NO_KEY_OF_ITS_OWN, character);
}

void host::Press(HWND hwnd, WORD key) {
    if (TakeFocus(hwnd)) PressOnce(hwnd, key, CharacterOf(key));
}

void host::Choose(HWND list, int row, bool add) {
    if (!TakeFocus(list)) return;
    const WindowRef living = FindWindow(list);   // it may be destroyed by what comes of it
    if (Control* control = FindControl(list)) control->Choose(row, add);
    Finish();
}

void host::Close(HWND hwnd) {
    if (!IsReachable(hwnd)) return;
    // Sent, not posted, so the window has answered before Finish serves what came of it.
    SendMessageW(hwnd, WM_CLOSE, 0, 0);
    Finish();
}

host::Text host::Read(HWND parent, int id) {
    const HWND control = GetDlgItem(parent, id);
    // A missing control reads as empty text, the same as an empty one.
    return control ? TextOf(control) : Text();
}
