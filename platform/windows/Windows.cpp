// Making and destroying windows, and what each keeps.
#include <algorithm>
#include <utility>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/Painting.h"

using namespace platform;

// The later initialisers read windowClass, as record has been moved from; this relies on
// windowClass being declared first. Extra bytes are rounded up to slots of 8: 20 bytes give (20 +
// 7) / 8 = 3 slots, which start as zero.
Window::Window(std::shared_ptr<const ClassRecord> record, std::shared_ptr<MessageQueue> owner)
    : windowClass(std::move(record)),
      queue(std::move(owner)),
      procedure(windowClass->procedure),
      extra(static_cast<std::size_t>(windowClass->extraBytes + 7) / 8) {}

Window::~Window() { DropSurface(*this); }

namespace {

constexpr POINT DEFAULT_PLACE = {100, 100};
constexpr SIZE DEFAULT_SIZE = {640, 480};

// Owned windows go first, then WM_DESTROY reaches the window while its children still exist, and
// WM_NCDESTROY comes after they are gone. The handle stays in the table until then, so the
// procedure can use it in both messages. The loops walk copies of the lists, which the removals
// don't disturb.
void DestroyTree(const WindowRef& window) {
    for (const WindowRef& owned : WindowTable::Get().OwnedBy(window->handle)) DestroyWindow(owned->handle);
    CallProcedure(window, WM_DESTROY, 0, 0);
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(window->handle)) DestroyTree(child);
    CallProcedure(window, WM_NCDESTROY, 0, 0);
    window->isDestroyed = true;
    window->queue->Forget(window->handle);
    WindowTable::Get().Remove(window->handle);
}

// A window that shows nothing of its own passes what it owns to the one that it lies in.
HWND OwnerFor(HWND hwndParent) {
    // FindWindow leaves the last error alone: no owner, or a stale one, isn't a failure here.
    const WindowRef parent = FindWindow(hwndParent);
    return parent ? TopOf(parent)->handle : nullptr;
}

// The procedure may destroy its window during any of these calls, hence IsWindow before each
// further step and as the result. An answer of -1 to WM_CREATE destroys the window and makes the
// creation fail.
bool Announce(const WindowRef& window, CREATESTRUCTW& creation) {
    const HWND hwnd = window->handle;
    if (CallProcedure(window, WM_CREATE, 0, reinterpret_cast<LPARAM>(&creation)) == -1) return DestroyWindow(hwnd), false;
    const RECT client = ClientOf(*window);
    if (IsWindow(hwnd)) CallProcedure(window, WM_SIZE, 0, MAKELONG(client.right, client.bottom));
    // The wish to be visible is read from creation, because the window's own style was stored
    // without WS_VISIBLE.
    if (IsWindow(hwnd) && creation.style & WS_VISIBLE) ShowWindow(hwnd, window->isChild ? SW_SHOWNA : SW_SHOW);
    return IsWindow(hwnd);
}

// As far from the right of its parent now as it was from the left, or back.
void ChangeSide(Window& child) {
    // In a parent 200 wide, a child 50 wide at 10 moves to 200 - 10 - 50 = 140, and a second call
    // brings it back to 10.
    const WindowRef parent = FindWindow(child.parent);
    const POINT place = child.position;
    if (parent) child.position = {ClientOf(*parent).right - place.x - child.size.load().cx, place.y};
}

DWORD SetExStyle(Window& window, DWORD dwStyle) {
    const DWORD previous = window.exStyle.exchange(dwStyle);
    // Mirrors the children only if the bit really changed; mirroring them when it is merely set
    // again would undo the first time.
    if ((previous ^ dwStyle) & WS_EX_LAYOUTRTL)
        for (const WindowRef& child : WindowTable::Get().ChildrenOf(window.handle)) ChangeSide(*child);
    return previous;
}

// An index is an offset in bytes and must be a multiple of 8. With 16 extra bytes, 0 and 8 lead to
// slots 0 and 1, while 4 and 16 fail. Negative values are sorted out before the cast to an
// unsigned type.
std::atomic<LONG_PTR>* FindExtra(Window& window, int nIndex) {
    const bool isKnown = nIndex >= 0 && nIndex % 8 == 0 && static_cast<std::size_t>(nIndex / 8) < window.extra.size();
    if (!isKnown) SetLastError(ERROR_INVALID_INDEX);
    return isKnown ? &window.extra[nIndex / 8] : nullptr;
}

}   // namespace

HWND CreateWindowExW(DWORD dwExStyle, const WCHAR* szClass, const WCHAR* szName, DWORD dwStyle, int x, int y, int cx, int cy,
                     HWND hwndParent, HANDLE hMenuOrId, HINSTANCE hInstance, void* pParam) {
    if (FailsAsPlanned("CreateWindowExW")) return nullptr;
    const auto record = FindClass(szClass, hInstance);
    if (!record) return SetLastError(ERROR_CANNOT_FIND_WND_CLASS), nullptr;
    const bool isChild = dwStyle & WS_CHILD;
    // GetWindow has set the last error for a missing parent.
    if (isChild && !GetWindow(hwndParent)) return nullptr;
    if (!(dwStyle & (WS_CHILD | WS_POPUP))) dwStyle |= WS_CAPTION;

    const auto window = std::make_shared<Window>(record, MessageQueue::OfThisThread());
    window->isChild = isChild;
    // Hidden until WM_CREATE and WM_SIZE have been handled; Announce shows it afterwards.
    window->style = dwStyle & ~WS_VISIBLE;
    window->exStyle = dwExStyle;
    window->id = reinterpret_cast<LONG_PTR>(hMenuOrId);
    window->instance = reinterpret_cast<LONG_PTR>(hInstance);
    window->parent = isChild ? hwndParent : OwnerFor(hwndParent);
    // CW_USEDEFAULT in x or cx decides for the pair, and y or cy is then ignored. Negative sizes
    // become 0.
    window->position = x == CW_USEDEFAULT ? DEFAULT_PLACE : POINT{x, y};
    window->size = cx == CW_USEDEFAULT ? DEFAULT_SIZE : SIZE{std::max(cx, 0), std::max(cy, 0)};
    // Needs position, size and parent to be set already, as ChangeSide computes with all three.
    if (isChild && GetWindowLongPtrW(hwndParent, GWL_EXSTYLE) & WS_EX_LAYOUTRTL) ChangeSide(*window);
    window->text = szName ? szName : u"";
    // In the table before the first message, because the procedure receives the handle and may use
    // it at once.
    const HWND hwnd = WindowTable::Get().Add(window);
    // Carries the values as the caller gave them, CW_USEDEFAULT included, not the place and size
    // chosen above. The structure has the height before the width and y before x.
    CREATESTRUCTW creation{pParam, hInstance, hMenuOrId, hwndParent, cy, cx, y, x, static_cast<LONG>(dwStyle), szName, szClass, dwExStyle};
    return Announce(window, creation) ? hwnd : nullptr;
}

BOOL DestroyWindow(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return FALSE;
    if (!window->queue->IsOfThisThread()) return SetLastError(ERROR_ACCESS_DENIED), FALSE;
    // Stops a second call for the same window, such as one made by its procedure while it handles
    // WM_DESTROY. The flag belongs to the window's own thread, so the thread is checked first.
    if (std::exchange(window->isBeingDestroyed, true)) return FALSE;
    ShowWindow(hwnd, SW_HIDE);
    DestroyTree(window);
    return TRUE;
}

BOOL IsWindow(HWND hwnd) { return FindWindow(hwnd) != nullptr; }

HWND GetParent(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    // For a popup this is the owner. A window that is neither child nor popup yields null even if
    // it has an owner.
    return window && (window->isChild || window->Has(WS_POPUP)) ? window->parent.load() : nullptr;
}

HWND GetDlgItem(HWND hwnd, int nId) {
    // For a null hwnd the list holds the windows on the screen, which the test of isChild rules
    // out. Among equal ids the topmost child wins.
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(hwnd))
        if (child->isChild && static_cast<int>(child->id) == nId) return child->handle;
    return SetLastError(ERROR_CONTROL_ID_NOT_FOUND), nullptr;
}

int GetDlgCtrlID(HWND hwnd) {
    const WindowRef window = GetWindow(hwnd);
    return window ? static_cast<int>(window->id) : 0;
}

LONG_PTR GetWindowLongPtrW(HWND hwnd, int nIndex) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return 0;
    // The named indexes are negative, so they can't clash with the offsets of the extra bytes,
    // which start at 0.
    switch (nIndex) {
        case GWLP_WNDPROC:
            return reinterpret_cast<LONG_PTR>(window->procedure.load());
        case GWLP_HINSTANCE:
            return window->instance;
        case GWLP_ID:
            return window->id;
        case GWLP_USERDATA:
            return window->userData;
        case GWL_STYLE:
            return window->style;
        case GWL_EXSTYLE:
            return window->exStyle;
    }
    const auto* extra = FindExtra(*window, nIndex);
    return extra ? extra->load() : 0;
}

LONG_PTR SetWindowLongPtrW(HWND hwnd, int nIndex, LONG_PTR nValue) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return 0;
    switch (nIndex) {
        case GWLP_WNDPROC:
            // The previous procedure goes back to the caller, who needs it to pass messages on
            // after replacing it.
            return reinterpret_cast<LONG_PTR>(window->procedure.exchange(reinterpret_cast<WNDPROC>(nValue)));
        case GWLP_HINSTANCE:
            return window->instance.exchange(nValue);
        case GWLP_ID:
            return window->id.exchange(nValue);
        case GWLP_USERDATA:
            return window->userData.exchange(nValue);
        case GWL_STYLE:
            return window->style.exchange(static_cast<DWORD>(nValue));
        case GWL_EXSTYLE:
            return SetExStyle(*window, static_cast<DWORD>(nValue));
    }
    auto* extra = FindExtra(*window, nIndex);
    return extra ? extra->exchange(nValue) : 0;
}
