// The dialog procedure of every page: what happens to a page goes to the sheet's manager.
#pragma once
#include "platform/windows.h"

INT_PTR PropertyPageProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
