// Where windows lie, how large they are, and whether they show.
#include "platform/host.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Hooks.h"
#include "platform/windows/Look.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/Painting.h"

namespace platform {

RECT FrameOf(const Window& window) {
    const int border = window.Has(WS_BORDER) ? 1 : 0;
    // A caption takes the place of the upper border instead of adding to it. Its height grows with
    // the resolution: at 144 dpi it is one and a half times that at 96.
    const int top = window.HasCaption() ? MulDiv(look::CAPTION_HEIGHT, host::Settings().dpi, 96) : border;
    return {border, top, border, border};
}

RECT ClientOf(const Window& window) {
    const RECT frame = FrameOf(window);
    const SIZE size = window.size;
    // A window smaller than its frame has an empty client area, not a negative one.
    return {0, 0, std::max<LONG>(0, size.cx - frame.left - frame.right), std::max<LONG>(0, size.cy - frame.top - frame.bottom)};
}

// Works together with OriginOf, which calls it again for the parent, up to the top window. If the
// parent's client area begins at (101, 130), a child at (10, 10) has its corner at (111, 140). A
// child whose parent is no longer found counts from the screen.
static POINT CornerOf(const Window& window) {
    const POINT place = window.position;
    const WindowRef parent = window.isChild ? FindWindow(window.parent) : nullptr;
    if (!parent) return place;
    const POINT origin = OriginOf(*parent);
    return {origin.x + place.x, origin.y + place.y};
}

POINT OriginOf(const Window& window) {
    const POINT corner = CornerOf(window);
    const RECT frame = FrameOf(window);
    return {corner.x + frame.left, corner.y + frame.top};
}

bool IsOnScreen(const WindowRef& window) {
    // Climbs as long as it meets visible children. It stops at the first hidden window or at the
    // top one, whose own style then decides; a parent that isn't found means no.
    WindowRef current = window;
    while (current && current->isChild && current->Has(WS_VISIBLE)) current = FindWindow(current->parent);
    return current && current->Has(WS_VISIBLE);
}

POINT KeepOnScreen(POINT place, SIZE size) {
    const host::System& screen = host::Settings();
    // The far edge is held as well as the near one: on a desktop 1000 wide, a window of 300 asked
    // for at 900 is put at 700.
    return {std::min(std::max<LONG>(place.x, 0), screen.desktopWidth - size.cx),
            std::min(std::max<LONG>(place.y, 0), screen.desktopHeight - size.cy)};
}

POINT FindPlaceInTheMiddle(SIZE size) {
    const host::System& screen = host::Settings();
    return KeepOnScreen({(screen.desktopWidth - size.cx) / 2, (screen.desktopHeight - size.cy) / 2}, size);
}

WindowRef TopOf(WindowRef window) {
    while (window->isChild) {
        const WindowRef parent = FindWindow(window->parent);
        // A child without a parent is itself the top, so the result isn't null for a window that
        // was given.
        if (!parent) break;
        window = parent;
    }
    return window;
}

namespace {

void Place(const WindowRef& window, POINT position, SIZE size) {
    const SIZE previous = window->size;
    window->position = position;
    window->size = {std::max<LONG>(0, size.cx), std::max<LONG>(0, size.cy)};
    // Moving alone needs no painting and no message, since the surface holds the client area
    // whatever its place.
    if (previous.cx == size.cx && previous.cy == size.cy) return;
    // The old surface has the wrong size. The new size is already stored, so the procedure sees it
    // when WM_SIZE arrives.
    DropSurface(*window);
    Invalidate(window, nullptr, true, false);
    const RECT client = ClientOf(*window);
    // WM_SIZE carries the size of the client area, not of the window: width in the low word,
    // height in the high one.
    CallProcedure(window, WM_SIZE, 0, MAKELONG(client.right, client.bottom));
}

void LoseFocusWithin(const WindowRef& window) {
    // Climbs from the focus to the top, so the focus is also lost when it lies in a child at any
    // depth.
    for (WindowRef focus = FindWindow(GetFocus()); focus; focus = focus->isChild ? FindWindow(focus->parent) : nullptr) {
        if (focus == window) return SetFocus(nullptr), void();
    }
}

bool Show(const WindowRef& window, bool show) {
    const bool wasVisible = window->Has(WS_VISIBLE);
    if (wasVisible == show) return wasVisible;
    // Sent before the style changes: the procedure still finds the old state when it asks for
    // visibility.
    CallProcedure(window, WM_SHOWWINDOW, show, 0);
    window->Change(WS_VISIBLE, show);
    // A hidden window must not keep the keyboard, which is taken from it after the change.
    show ? Invalidate(window, nullptr, true) : LoseFocusWithin(window);
    return wasVisible;
}

bool Convert(HWND hwnd, POINT* pPoint, int direction) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return false;
    const POINT origin = OriginOf(*window);
    // With the client area at (101, 130), direction -1 turns the screen's (111, 140) into (10,
    // 10), and direction 1 turns it back.
    pPoint->x += direction * origin.x;
    pPoint->y += direction * origin.y;
    return true;
}

}   // namespace
}   // namespace platform

using namespace platform;

BOOL GetWindowRect(HWND hwnd, RECT* pRect) {
    const WindowRef window = FindWindow(hwnd);
    // A known handle without a window object stands for the desktop: corner 0, 0 and the size of
    // the screen.
    if (!window && !IsKnownWindow(hwnd)) return FALSE;
    const POINT corner = window ? CornerOf(*window) : POINT{};
    const SIZE size = window ? window->size.load() : SIZE{host::Settings().desktopWidth, host::Settings().desktopHeight};
    *pRect = {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
    return TRUE;
}

BOOL GetClientRect(HWND hwnd, RECT* pRect) {
    const WindowRef window = FindWindow(hwnd);
    if (!window) return GetWindowRect(hwnd, pRect);
    *pRect = ClientOf(*window);
    return TRUE;
}

BOOL ScreenToClient(HWND hwnd, POINT* pPoint) { return Convert(hwnd, pPoint, -1); }
BOOL ClientToScreen(HWND hwnd, POINT* pPoint) { return Convert(hwnd, pPoint, 1); }

BOOL MoveWindow(HWND hwnd, int x, int y, int cx, int cy, BOOL) { return SetWindowPos(hwnd, nullptr, x, y, cx, cy, SWP_NOZORDER); }

BOOL SetWindowPos(HWND hwnd, HWND hwndAfter, int x, int y, int cx, int cy, UINT uFlags) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return FALSE;
    // Order, place and visibility change on the owner's thread, because Place and Show call the
    // window procedure directly.
    window->queue->RunOnOwner(hwnd, [&] {
        if (!(uFlags & SWP_NOZORDER)) WindowTable::Get().Move(hwnd, hwndAfter);
        const POINT position = uFlags & SWP_NOMOVE ? window->position.load() : POINT{x, y};
        Place(window, position, uFlags & SWP_NOSIZE ? window->size.load() : SIZE{cx, cy});
        // If both flags are given, showing wins.
        if (uFlags & (SWP_SHOWWINDOW | SWP_HIDEWINDOW)) Show(window, uFlags & SWP_SHOWWINDOW);
    });
    return TRUE;
}

BOOL ShowWindow(HWND hwnd, int nShow) {
    const WindowRef window = GetWindow(hwnd);
    // Activation is for top-level windows of the calling thread. Other values of nShow show the
    // window without activating it.
    const bool activates = (nShow == SW_SHOW || nShow == SW_SHOWNORMAL) && window && !window->isChild && window->queue->IsOfThisThread();
    const bool isNew = activates && !window->Has(WS_VISIBLE);
    // The hooks are asked before a hidden window appears. Their refusal prevents the activation
    // but not the showing.
    const bool isRefused = isNew && AskHooks(HCBT_ACTIVATE, reinterpret_cast<WPARAM>(hwnd), 0);
    bool wasVisible = false;
    // The result is written through a reference, so it counts on the lambda having run by the time
    // RunOnOwner returns.
    if (window) window->queue->RunOnOwner(hwnd, [&] { wasVisible = Show(window, nShow != SW_HIDE); });
    if (activates && !isRefused) SetActiveWindow(hwnd);
    return wasVisible;
}

BOOL IsWindowVisible(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    return window && IsOnScreen(window);
}

BOOL EnableWindow(HWND hwnd, BOOL bEnable) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return FALSE;
    const bool wasDisabled = window->Has(WS_DISABLED);
    // Nothing is sent when the state is already the wanted one.
    if (wasDisabled != !bEnable) {
        window->queue->RunOnOwner(hwnd, [&] {
            window->Change(WS_DISABLED, !bEnable);
            // Follows the change of style, so the window already counts as disabled when the focus
            // leaves it.
            if (!bEnable) LoseFocusWithin(window);
            CallProcedure(window, WM_ENABLE, bEnable ? TRUE : FALSE, 0);
            Invalidate(window, nullptr, true, false);
        });
    }
    // The state before the call: TRUE means that it was disabled, not that the call succeeded.
    return wasDisabled;
}

BOOL IsWindowEnabled(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    return window && !window->Has(WS_DISABLED);
}
