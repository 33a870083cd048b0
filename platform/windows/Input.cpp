/*
 * Finds the window that a key or pointer event reaches, makes the message for it, and keeps the
 * thread's record of keys, button, pointer and capture. FindReceiver leaves that record as it is
 * and may be repeated for the same input; NoteInput changes it and is meant for input that is
 * really taken from the queue. Between the two the state is still that from before the event,
 * which PointerKeys and ToKeyMessage rely on.
 */
#include "platform/windows/Input.h"
#include <utility>
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

bool IsKey(UINT uMessage) { return uMessage == WM_KEYDOWN || uMessage == WM_KEYUP; }

bool Contains(const Window& window, POINT screen) {
    const POINT origin = OriginOf(window);
    const RECT client = ClientOf(window);
    // Right and bottom are outside: with the origin at x = 100 and a client width of 200, x from
    // 100 to 299 is within.
    const int x = screen.x - origin.x, y = screen.y - origin.y;
    return x >= 0 && y >= 0 && x < client.right && y < client.bottom;
}

bool TakesPointer(const WindowRef& window, POINT screen) {
    if (!window->Has(WS_VISIBLE) || window->Has(WS_DISABLED) || !Contains(*window, screen)) return false;
    return CallProcedure(window, WM_NCHITTEST, 0, MAKELONG(screen.x, screen.y)) != HTTRANSPARENT;
}

// The innermost window at that place; what is disabled or transparent leaves it to what lies below.
WindowRef FindBelowPointer(const WindowRef& window, POINT screen) {
    // The first child that accepts the point wins, so the order of ChildrenOf decides between
    // overlapping ones. If none does, the window itself is the answer.
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(window->handle))
        if (TakesPointer(child, screen)) return FindBelowPointer(child, screen);
    return window;
}

// Climbs from a child to its top-level window and from there to the owner, until hwndTop is met or
// no owner is left. A window counts as owned by itself.
bool IsOwnedBy(WindowRef window, HWND hwndTop) {
    while (window && window->handle != hwndTop) window = window->isChild ? TopOf(window) : FindWindow(window->parent);
    return window != nullptr;
}

// A list that has dropped down lies over the window that it belongs to.
WindowRef FindTop(HWND hwndTop, POINT screen) {
    const WindowRef start = FindWindow(hwndTop);
    if (start && start->isChild) return start;   // meant for that control, whatever lies over it
    for (const WindowRef& window : WindowTable::Get().ChildrenOf(nullptr))
        if (IsOwnedBy(window, hwndTop) && TakesPointer(window, screen)) return window;
    return nullptr;
}

WPARAM PointerKeys(const InputState& state, UINT uMessage) {
    // leftDown is still the state before this event, so a press has to count as down and a release
    // as up by the message itself.
    const bool isLeft = uMessage == WM_LBUTTONDOWN || uMessage == WM_LBUTTONDBLCLK || (state.leftDown && uMessage != WM_LBUTTONUP);
    return (isLeft ? MK_LBUTTON : 0) | (state.keys[VK_SHIFT] ? MK_SHIFT : 0) | (state.keys[VK_CONTROL] ? MK_CONTROL : 0);
}

std::optional<MSG> ToKeyMessage(const InputState& state, const Input& input) {
    // Without a focus window the key goes to the active one, and without that to the one the input
    // was meant for.
    WindowRef window = FindWindow(state.hwndFocus);
    if (!window) window = FindWindow(state.hwndActive);
    if (!window) window = FindWindow(input.hwndTop);
    if (!window || TopOf(window)->Has(WS_DISABLED)) return {};
    const bool isSystem = state.keys[VK_MENU] || input.wKey == VK_MENU;
    // The system messages lie 4 above the plain ones, for down and up alike: 0x100 becomes 0x104
    // and 0x101 becomes 0x105. The Alt key itself counts too, as its press isn't in the state yet.
    const UINT uMessage = input.uMessage + (isSystem ? WM_SYSKEYDOWN - WM_KEYDOWN : 0);
    return MSG{window->handle, uMessage, input.wKey, 1, 0, {}};
}

// Tells places on the screen, as it may be passed on to the windows around.
MSG ToWheelMessage(const InputState& state, const Input& input, HWND hwnd) {
    const DWORD keysAndTurn = MAKELONG(static_cast<WORD>(PointerKeys(state, input.uMessage)), input.wKey);
    return {hwnd, WM_MOUSEWHEEL, keysAndTurn, MAKELONG(static_cast<WORD>(input.point.x), static_cast<WORD>(input.point.y)), 0, {}};
}

std::optional<MSG> ToPointerMessage(const InputState& state, const Input& input) {
    // A window with the capture gets the event wherever the pointer is, without any hit test.
    WindowRef window = FindWindow(state.hwndCapture);
    if (!window) {
        const WindowRef top = FindTop(input.hwndTop, input.point);
        if (!top) return {};
        window = FindBelowPointer(top, input.point);
    }
    // A class without CS_DBLCLKS gets the second press as an ordinary one.
    const bool isPlain = input.uMessage == WM_LBUTTONDBLCLK && !(window->windowClass->style & CS_DBLCLKS);
    const UINT uMessage = isPlain ? WM_LBUTTONDOWN : input.uMessage;
    if (uMessage == WM_MOUSEWHEEL) return ToWheelMessage(state, input, window->handle);
    const POINT origin = OriginOf(*window);
    // With the capture, the place can lie left of or above the window. The cast keeps the low 16
    // bits, so -5 becomes 0xFFFB, which the receiver reads back as a signed short.
    const auto place = MAKELONG(static_cast<WORD>(input.point.x - origin.x), static_cast<WORD>(input.point.y - origin.y));
    return MSG{window->handle, uMessage, PointerKeys(state, uMessage), place, 0, {}};
}

}   // namespace

std::optional<MSG> FindReceiver(const MessageQueue& queue, const Input& input) {
    return IsKey(input.uMessage) ? ToKeyMessage(queue.input, input) : ToPointerMessage(queue.input, input);
}

void NoteInput(InputState& state, const Input& input, const MSG& message) {
    // Tests the input and not the message, which may have become WM_SYSKEYDOWN or WM_SYSKEYUP.
    if (IsKey(input.uMessage)) {
        state.keys[input.wKey & 0xFF] = input.uMessage == WM_KEYDOWN;
        state.character = input.character;
        return;
    }
    state.pointer = input.point;
    // Turning the wheel changes neither the button nor the active window, and asks for no cursor.
    if (message.message == WM_MOUSEWHEEL) return;
    if (message.message != WM_MOUSEMOVE) state.leftDown = message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK;
    const WindowRef window = FindWindow(message.hwnd);
    const bool isPress = message.message != WM_MOUSEMOVE && message.message != WM_LBUTTONUP && message.message != WM_RBUTTONUP;
    // A press activates the window before the caller hands the message on. While the mouse is
    // captured nothing is activated.
    if (isPress && window && TopOf(window)->handle != state.hwndActive && !state.hwndCapture) SetActiveWindow(TopOf(window)->handle);
    if (!state.hwndCapture)
        SendMessageW(message.hwnd, WM_SETCURSOR, reinterpret_cast<WPARAM>(message.hwnd), MAKELONG(HTCLIENT, message.message));
}

}   // namespace platform

using namespace platform;

// As a SHORT, -128 is 0xFF80: the high bit that callers test is set, and the lowest one stays
// clear.
SHORT GetKeyState(int nKey) { return MessageQueue::OfThisThread()->input.keys[nKey & 0xFF] ? -128 : 0; }

void keybd_event(BYTE nKey, BYTE, DWORD dwFlags, ULONG_PTR) {
    const auto queue = MessageQueue::OfThisThread();
    // Goes through the queue like a person's key, so GetKeyState doesn't tell it until the message
    // has been taken.
    queue->PostInput({dwFlags & KEYEVENTF_KEYUP ? WM_KEYUP : WM_KEYDOWN, queue->input.hwndActive, {}, nKey});
}

HWND GetCapture() { return MessageQueue::Exists() ? MessageQueue::OfThisThread()->input.hwndCapture : nullptr; }

HWND SetCapture(HWND hwnd) {
    // The new capture is in place before the old window hears of it, so a handler that asks
    // GetCapture sees the change.
    const HWND previous = std::exchange(MessageQueue::OfThisThread()->input.hwndCapture, hwnd);
    if (previous && previous != hwnd) SendMessageW(previous, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(hwnd));
    return previous;
}

BOOL ReleaseCapture() { return SetCapture(nullptr), TRUE; }
