// Functions that are asked before a window of their thread shows.
#pragma once
#include "platform/windows.h"

namespace platform {

bool HasHook();                                              // this thread
LRESULT AskHooks(int nCode, WPARAM wParam, LPARAM lParam);   // the newest one, which may ask the next; 0 without any

}   // namespace platform
