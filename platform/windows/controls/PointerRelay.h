// Tells tooltips what the pointer does over the windows that hold their tools.
#pragma once
#include "platform/windows.h"

namespace platform {

inline constexpr UINT TTM_RELAYEVENT = 1031;   // a MSG

void StartRelay(HWND hwndTool, HWND hwndToolTip);
void StopRelay(HWND hwndTool, HWND hwndToolTip);

}   // namespace platform
