/*
 * Keeps for each window the rectangle still to be painted and turns it into WM_ERASEBKGND and
 * WM_PAINT. Invalidate enlarges the rectangle and tells the owner's queue; FindUnpainted names the
 * next window for a queue, and Paint lets its procedure draw on the window's cairo surface, which
 * is made on first use. BeginPaint takes the rectangle away, and with it the need to paint.
 * Rectangles and erase flags are shared between threads under one lock, which is not held while a
 * window procedure runs.
 */
#include "platform/windows/Painting.h"
#include <cairo.h>
#include <algorithm>
#include <utility>
#include "platform/graphics.h"
#include "platform/windows/MessageQueue.h"

namespace platform {
namespace {

std::mutex g_lock;   // of all windows' areas to be painted

bool IsEmpty(const RECT& rect) { return rect.left >= rect.right || rect.top >= rect.bottom; }

// Rectangles that don't meet give a crossed one, which IsEmpty recognises: {0, 0, 10, 10} and {20,
// 0, 30, 10} give {20, 0, 10, 10}, with left beyond right.
RECT Intersect(const RECT& a, const RECT& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

RECT Unite(const RECT& a, const RECT& b) {
    // An empty rectangle must not count, or {0, 0, 0, 0} would stretch {50, 50, 60, 60} to the
    // corner. The second one isn't tested: Invalidate has already turned empty areas away.
    if (IsEmpty(a)) return b;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

struct Update {
    RECT area;
    bool wantsErase;
};
Update GetUpdate(const Window& window) {
    const std::lock_guard guard(g_lock);
    return {window.update, window.wantsErase};
}
// Reading and resetting happen under one lock, so an Invalidate from another thread falls either
// into this update or into the next and isn't lost.
Update TakeUpdate(Window& window) {
    const std::lock_guard guard(g_lock);
    return {std::exchange(window.update, {}), std::exchange(window.wantsErase, false)};
}

// What was there is gone: where the window paints nothing now, what lies below shows.
void Clear(const Window& window, const RECT& area) {
    cairo_t* context = cairo_create(SurfaceOf(window.handle));
    cairo_set_operator(context, CAIRO_OPERATOR_CLEAR);
    cairo_rectangle(context, area.left, area.top, area.right - area.left, area.bottom - area.top);
    cairo_fill(context);
    cairo_destroy(context);
}

void Erase(const WindowRef& window, const RECT& area) {
    Clear(*window, area);
    const HDC hdc = GetDC(window->handle);
    const bool isErased = CallProcedure(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(hdc), 0) != 0;
    if (hdc) ReleaseDC(window->handle, hdc);
    // Locked only after the call, since the procedure may invalidate the window, which takes the
    // same lock. If it didn't erase, the flag stays set and BeginPaint reports it in fErase.
    const std::lock_guard guard(g_lock);
    window->wantsErase = !isErased;
}

HWND FindUnpaintedIn(const MessageQueue& queue, HWND hwnd) {
    for (const WindowRef& window : WindowTable::Get().ChildrenOf(hwnd)) {
        // This skips the window together with all that lies in it: children of a hidden window
        // aren't looked at.
        if (window->queue.get() != &queue || !window->Has(WS_VISIBLE)) continue;
        if (!IsEmpty(GetUpdate(*window).area)) return window->handle;
        if (const HWND child = FindUnpaintedIn(queue, window->handle)) return child;
    }
    return nullptr;
}

}   // namespace

void Invalidate(const WindowRef& window, const RECT* pRect, bool erase, bool withChildren) {
    const RECT client = ClientOf(*window);
    const RECT area = pRect ? Intersect(*pRect, client) : client;
    if (IsEmpty(area)) return;
    {
        const std::lock_guard guard(g_lock);
        window->update = Unite(window->update, area);
        window->wantsErase |= erase;
    }
    window->queue->WantPaint();
    if (!withChildren) return;
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(window->handle)) {
        const POINT place = child->position;
        // Children count from the parent's client area, so the area is shifted by the child's
        // position: {0, 0, 50, 50} becomes {-10, -20, 40, 30} for a child at (10, 20). The call
        // for the child cuts it to what lies inside.
        const RECT part = {area.left - place.x, area.top - place.y, area.right - place.x, area.bottom - place.y};
        Invalidate(child, &part, erase);
    }
}

HWND FindUnpainted(const MessageQueue& queue) { return FindUnpaintedIn(queue, nullptr); }

void Paint(const WindowRef& window) {
    const Update update = GetUpdate(*window);
    // A window that isn't on the screen keeps its area and is painted once it shows.
    if (IsEmpty(update.area) || !IsOnScreen(window)) return;
    if (update.wantsErase) Erase(window, update.area);
    // BeginPaint sets this mark, so it tells afterwards whether the procedure has taken the update
    // area. The check for destruction is needed because the erase message may already have ended
    // the window.
    window->hasBegunPaint = false;
    if (!window->isDestroyed) CallProcedure(window, WM_PAINT, 0, 0);
    if (!window->hasBegunPaint) TakeUpdate(*window);   // it would be asked for ever
}

void PaintAll(const WindowRef& window) {
    Paint(window);
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(window->handle)) PaintAll(child);
}

void DropSurface(Window& window) {
    // The null left behind makes SurfaceOf create a new surface with the size of that time.
    if (window.surface) cairo_surface_destroy(std::exchange(window.surface, nullptr));
}

// The surface belongs to the window, so callers must not destroy it. A new one is fully
// transparent.
cairo_surface_t* SurfaceOf(HWND hwnd) {
    const WindowRef window = FindWindow(hwnd);
    if (!window) return nullptr;
    const RECT client = ClientOf(*window);
    if (!window->surface) window->surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, client.right, client.bottom);
    return window->surface;
}

}   // namespace platform

using namespace platform;

BOOL InvalidateRect(HWND hwnd, const RECT* pRect, BOOL bErase) {
    const WindowRef window = GetWindow(hwnd);
    if (window) Invalidate(window, pRect, bErase);
    return window != nullptr;
}

BOOL UpdateWindow(HWND hwnd) { return RedrawWindow(hwnd, nullptr, nullptr, RDW_UPDATENOW); }

BOOL RedrawWindow(HWND hwnd, const RECT* pRect, HANDLE, UINT uFlags) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return FALSE;
    const bool withChildren = !(uFlags & RDW_NOCHILDREN);
    if (uFlags & RDW_INVALIDATE) Invalidate(window, pRect, (uFlags & RDW_ERASE) && !(uFlags & RDW_NOERASE), withChildren);
    // Procedures have to run on the window's thread. The lambda refers to local variables, so it
    // relies on having run before RunOnOwner returns.
    if (uFlags & RDW_UPDATENOW) window->queue->RunOnOwner(hwnd, [&] { withChildren ? PaintAll(window) : Paint(window); });
    return TRUE;
}

BOOL GetUpdateRect(HWND hwnd, RECT* pRect, BOOL) {
    const WindowRef window = GetWindow(hwnd);
    const RECT area = window ? GetUpdate(*window).area : RECT{};
    if (pRect) *pRect = area;
    return !IsEmpty(area);
}

HDC BeginPaint(HWND hwnd, PAINTSTRUCT* pPaint) {
    const WindowRef window = GetWindow(hwnd);
    if (!window) return nullptr;
    // Taken before any drawing, so that what is invalidated during the painting asks for another
    // WM_PAINT.
    const Update update = TakeUpdate(*window);
    window->hasBegunPaint = true;
    *pPaint = {};
    pPaint->hdc = GetDC(hwnd);
    pPaint->fErase = update.wantsErase;
    pPaint->rcPaint = update.area;
    return pPaint->hdc;
}

BOOL EndPaint(HWND hwnd, const PAINTSTRUCT* pPaint) {
    if (pPaint->hdc) ReleaseDC(hwnd, pPaint->hdc);
    return TRUE;
}
