// The object behind a window's handle, and the table of all.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>
#include "platform/windows/Window.h"

namespace platform {

class MessageQueue;

struct ClassRecord {
    std::u16string name;   // as registered
    WNDPROC procedure;
    HINSTANCE module;   // null: every program's
    DWORD style;
    HBRUSH background;
    HCURSOR cursor;
    int extraBytes;
    ATOM atom;
};
std::shared_ptr<const ClassRecord> FindClass(const WCHAR* szNameOrAtom, HINSTANCE hInstance);

struct Window {
    Window(std::shared_ptr<const ClassRecord> record, std::shared_ptr<MessageQueue> owner);
    ~Window();

    HWND handle = nullptr;
    const std::shared_ptr<const ClassRecord> windowClass;
    const std::shared_ptr<MessageQueue> queue;   // of the thread that made it and runs its procedure

    // What other threads may ask, too.
    std::atomic<WNDPROC> procedure;
    std::atomic<DWORD> style = 0, exStyle = 0;
    std::atomic<LONG_PTR> id = 0, instance = 0, userData = 0;
    std::atomic<HWND> parent = nullptr;   // a popup's owner
    std::atomic<POINT> position{};        // of the frame: of a child in its parent's client area, else on the screen
    std::atomic<SIZE> size{};
    std::vector<std::atomic<LONG_PTR>> extra;
    std::atomic<bool> isDestroyed = false;

    // Guarded by Painting.cpp.
    RECT update{};   // empty: nothing to paint
    bool wantsErase = false;

    // The own thread's alone.
    std::u16string text;
    HFONT font = nullptr;
    bool hasBegunPaint = false, isBeingDestroyed = false;
    cairo_surface_t* surface = nullptr;
    std::unordered_map<std::type_index, std::shared_ptr<void>> states;

    bool isChild = false;   // for good: a later change of the style doesn't move it
    bool Has(DWORD dwStyle) const { return style & dwStyle; }
    void Change(DWORD dwStyle, bool isSet) { isSet ? style |= dwStyle : style &= ~dwStyle; }
    bool HasCaption() const { return !isChild && (style & WS_CAPTION) == WS_CAPTION; }
};
using WindowRef = std::shared_ptr<Window>;

WindowRef FindWindow(HWND hwnd);   // null without touching the last error
WindowRef GetWindow(HWND hwnd);    // null sets ERROR_INVALID_WINDOW_HANDLE

// Handles aren't used again: a stale one never reaches another window.
class WindowTable {
public:
    static WindowTable& Get();

    HWND Add(const WindowRef& window);   // a child below its sisters, others on top
    void Remove(HWND hwnd);
    WindowRef Find(HWND hwnd);
    std::vector<WindowRef> ChildrenOf(HWND hwnd);   // topmost first; null: the windows on the screen
    std::vector<WindowRef> OwnedBy(HWND hwnd);
    std::vector<WindowRef> GetAll();
    void Move(HWND hwnd, HWND hwndAfter);                 // null: to the top
    void DropAll(const MessageQueue* pQueue = nullptr);   // of one thread that has ended, or of all
    void ListLeaks(std::vector<std::string>& leaks);

private:
    std::mutex m_lock;
    std::unordered_map<HWND, WindowRef> m_windows;
    std::unordered_map<HWND, std::vector<HWND>> m_children;   // of null: the windows on the screen
    std::uintptr_t m_last = 0x10000;
    std::vector<std::string> m_leaks;
};

bool IsOnScreen(const WindowRef& window);   // it and all that it lies in are visible
POINT OriginOf(const Window& window);       // of its client area, on the screen
RECT ClientOf(const Window& window);
RECT FrameOf(const Window& window);   // the widths of its four sides
WindowRef TopOf(WindowRef window);    // the window on the screen that it lies in

// For frames on the screen. What is larger than the screen shows its lower right, where the buttons are.
POINT KeepOnScreen(POINT place, SIZE size);
POINT FindPlaceInTheMiddle(SIZE size);

LRESULT CallProcedure(const WindowRef& window, UINT uMessage, WPARAM wParam, LPARAM lParam);   // on this thread

}   // namespace platform
