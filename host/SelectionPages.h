// Leads to the pages of the printer selection dialog as a person does.
#pragma once
#include "platform/controls.h"
#include "platform/host.h"

inline constexpr WORD SELECTION_DIALOG = 829;
inline constexpr int NAVIGATION = 1083;
enum SelectionRow { RECENT, SEARCH, FAVOURITES, OPTIONS };

inline HWND FindPage(HWND hwndDialog) {   // the one that is shown
    for (const host::Child& child : host::Children(hwndDialog))
        if (child.windowClass == u"#32770" && IsWindowVisible(child.window)) return child.window;
    return nullptr;
}
inline HWND OpenPage(HWND hwndDialog, SelectionRow row) {
    host::Choose(GetDlgItem(hwndDialog, NAVIGATION), row);
    return FindPage(hwndDialog);
}
