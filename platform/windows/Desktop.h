// The two windows that are there before any is made. Nothing can be sent to them.
#pragma once
#include "platform/windows.h"

namespace platform {

inline constexpr DWORD ERROR_INVALID_WINDOW_HANDLE = 1400;

bool IsKnownWindow(HWND hwnd);   // false sets the last error

}   // namespace platform
