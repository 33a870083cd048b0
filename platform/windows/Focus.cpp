// The window that gets the keys, and the one that the person works in.
#include <utility>
#include "platform/windows/Desktop.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/WindowObject.h"

using namespace platform;

namespace {

// A dialog chooses the control that will have the focus before it shows.
bool TakesKeys(const WindowRef& window) {
    // Only the child's own WS_VISIBLE is tested, not that of its parents, so a control in a dialog
    // that is still hidden can be given the focus.
    if (window->isChild && !window->Has(WS_VISIBLE)) return false;
    // Climbs from a child through its parents and stops at the top-level window: a control in a
    // disabled dialog is refused, while a disabled owner of that dialog doesn't matter.
    for (WindowRef current = window; current; current = current->isChild ? FindWindow(current->parent) : nullptr)
        if (current->Has(WS_DISABLED)) return false;
    return true;
}

InputState& StateOf(const WindowRef& window) { return window->queue->input; }

}   // namespace

HWND GetFocus() { return MessageQueue::Exists() ? MessageQueue::OfThisThread()->input.hwndFocus : nullptr; }

HWND SetFocus(HWND hwnd) {
    const WindowRef window = FindWindow(hwnd);
    const HWND previous = GetFocus();
    if (hwnd == previous) return previous;
    if (hwnd && (!window || !window->queue->IsOfThisThread())) return SetLastError(ERROR_INVALID_WINDOW_HANDLE), nullptr;
    if (window && !TakesKeys(window)) return nullptr;
    InputState& state = MessageQueue::OfThisThread()->input;
    // Changed before anything is sent, so GetFocus already tells the new window while WM_KILLFOCUS
    // is being handled.
    state.hwndFocus = hwnd;
    if (previous) SendMessageW(previous, WM_KILLFOCUS, reinterpret_cast<WPARAM>(hwnd), 0);
    if (!window || state.hwndFocus != hwnd) return previous;   // whoever lost it may have moved it on
    // Activation sends messages too, and their handlers may set the focus elsewhere; hence the
    // test of hwndFocus once more before WM_SETFOCUS.
    if (state.hwndActive != TopOf(window)->handle) SetActiveWindow(TopOf(window)->handle);
    if (state.hwndFocus == hwnd) SendMessageW(hwnd, WM_SETFOCUS, reinterpret_cast<WPARAM>(previous), 0);
    return previous;
}

HWND GetActiveWindow() { return MessageQueue::Exists() ? MessageQueue::OfThisThread()->input.hwndActive : nullptr; }

HWND SetActiveWindow(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    if (!window || window->isChild || window->Has(WS_DISABLED) || !window->queue->IsOfThisThread()) return nullptr;
    // Set before the messages go out: a handler that activates the same window again returns at
    // once instead of starting another round.
    const HWND previous = std::exchange(StateOf(window).hwndActive, hwnd);
    if (previous == hwnd) return previous;
    if (!previous) SendMessageW(hwnd, WM_ACTIVATEAPP, TRUE, 0);
    if (previous) SendMessageW(previous, WM_ACTIVATE, FALSE, reinterpret_cast<LPARAM>(hwnd));
    WindowTable::Get().Move(hwnd, nullptr);
    SendMessageW(hwnd, WM_ACTIVATE, TRUE, reinterpret_cast<LPARAM>(previous));
    return previous;
}

BOOL SetForegroundWindow(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    // RunOnOwner returns after the action has run, so hwnd can be captured by reference.
    if (window) window->queue->RunOnOwner(hwnd, [&] { SetActiveWindow(hwnd); });
    return window != nullptr;
}
