// A message as a window with its text and buttons.
#pragma once
#include "platform/windows.h"

namespace platform {

// Open until one of its buttons is pressed or it is closed. The button's number; the thread's windows go on working.
int ShowMessageWindow(HWND hwndOwner, const WCHAR* szText, const WCHAR* szCaption, UINT uType);

}   // namespace platform
