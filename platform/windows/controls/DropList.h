// The list that a combo box drops down. It has the pointer while it is open: a press outside closes it.
#pragma once
#include "platform/windows/controls/RowsControl.h"

namespace platform {

HWND OpenDropList(HWND hwndComboBox);

}   // namespace platform
