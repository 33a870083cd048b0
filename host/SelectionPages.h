// Leads to the pages of the universal driver's selection dialog as a person does.
#pragma once
#include "platform/host.h"
#include "platform/windows.h"
#include "universal/dialogs/DialogNumbers.rh"

enum class SelectionRow { Recent, Search, Favourites, Options };

inline HWND FindPage(HWND hwndDialog) {   // the one that is shown
    for (const host::Child& child : host::Children(hwndDialog))
        if (child.windowClass == u"#32770" && IsWindowVisible(child.window)) return child.window;
    return nullptr;
}
inline HWND OpenPage(HWND hwndDialog, SelectionRow row) {
    host::Choose(GetDlgItem(hwndDialog, IDC_NAVIGATION), static_cast<int>(row));
    return FindPage(hwndDialog);
}
