// The pointer's shape and place.
#include <utility>
#include "platform/windows/MessageQueue.h"

static thread_local HCURSOR t_shape = nullptr;

// Shapes are their numbers: there is no picture behind them here.
HCURSOR LoadCursorW(HINSTANCE, const WCHAR* szName) { return reinterpret_cast<HCURSOR>(reinterpret_cast<std::uintptr_t>(szName)); }
HCURSOR SetCursor(HCURSOR hCursor) { return std::exchange(t_shape, hCursor); }
HCURSOR GetCursor() { return t_shape; }

BOOL GetCursorPos(POINT* pPoint) {
    *pPoint = platform::MessageQueue::OfThisThread()->input.pointer;
    return TRUE;
}
