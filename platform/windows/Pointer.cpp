// The pointer's shape and place, and icons.
#include <utility>
#include "platform/windows/MessageQueue.h"

static thread_local HCURSOR t_shape = nullptr;

// Shapes are their numbers: there is no picture behind them here.
HCURSOR LoadCursorW(HINSTANCE, const WCHAR* szName) { return reinterpret_cast<HCURSOR>(reinterpret_cast<std::uintptr_t>(szName)); }
HCURSOR SetCursor(HCURSOR hCursor) { return std::exchange(t_shape, hCursor); }
HCURSOR GetCursor() { return t_shape; }

int ShowCursor(BOOL bShow) {
    static thread_local int count = 0;
    return count += bShow ? 1 : -1;
}

// An icon is the resource that it lies in; the system's own are their numbers.
HICON LoadIconW(HINSTANCE hInstance, const WCHAR* szName) {
    static const WCHAR* const RT_GROUP_ICON = MakeIntResourceW(14);
    if (!hInstance) return reinterpret_cast<HICON>(reinterpret_cast<std::uintptr_t>(szName));
    return reinterpret_cast<HICON>(FindResourceW(hInstance, szName, RT_GROUP_ICON));
}

BOOL GetCursorPos(POINT* pPoint) {
    *pPoint = platform::MessageQueue::OfThisThread()->input.pointer;
    return TRUE;
}
