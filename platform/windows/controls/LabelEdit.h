// The edit field that lies over a label while it is typed anew. Enter and Esc end it, and so does another focus.
#pragma once
#include "platform/windows.h"

namespace platform {

HWND OpenLabelEdit(HWND hwndTree, const RECT& place, const WCHAR* szText);

}   // namespace platform
