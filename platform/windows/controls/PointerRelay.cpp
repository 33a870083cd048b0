/*
 * Puts its own window procedure in front of a tool window's, so that pointer messages reach the
 * tooltips registered for that window before they go on to the previous procedure. StartRelay and
 * StopRelay edit the per-window list that the procedure reads.
 */
#include "platform/windows/controls/PointerRelay.h"
#include <algorithm>
#include <vector>
#include "platform/windows/Window.h"

namespace platform {

namespace {

struct Relay {
    WNDPROC previous = nullptr;
    std::vector<HWND> toolTips;
};

// The message numbers from WM_MOUSEMOVE to WM_RBUTTONUP are consecutive; right double clicks, the
// middle button and the wheel lie above them and aren't relayed.
bool IsOfPointer(UINT uMessage) { return uMessage >= WM_MOUSEMOVE && uMessage <= WM_RBUTTONUP; }

LRESULT RelayProcedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const Relay relay = ControlState<Relay>(hwnd);   // a copy: tooltips may come and go meanwhile
    MSG message = {hwnd, uMessage, wParam, lParam, 0, {}};
    if (IsOfPointer(uMessage))
        for (const HWND toolTip : relay.toolTips) SendMessageW(toolTip, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&message));
    return CallWindowProcW(relay.previous, hwnd, uMessage, wParam, lParam);
}

}   // namespace

void StartRelay(HWND hwndTool, HWND hwndToolTip) {
    if (!IsWindow(hwndTool)) return;
    Relay& relay = ControlState<Relay>(hwndTool);
    // It stays for the window's life: others may have put their procedures over it.
    if (!relay.previous)
        relay.previous = reinterpret_cast<WNDPROC>(SetWindowLongPtrW(hwndTool, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(RelayProcedure)));
    if (std::find(relay.toolTips.begin(), relay.toolTips.end(), hwndToolTip) == relay.toolTips.end()) relay.toolTips.push_back(hwndToolTip);
}

// The procedure stays in place and, once the list is empty, just passes messages on.
void StopRelay(HWND hwndTool, HWND hwndToolTip) {
    if (IsWindow(hwndTool)) std::erase(ControlState<Relay>(hwndTool).toolTips, hwndToolTip);
}

}   // namespace platform
