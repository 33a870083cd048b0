/*
 * Lays an edit field over a tree's label and puts its own window procedure before the field's, so
 * that Enter, Esc and a lost focus reach the parent tree's EndEdit while other input goes to the
 * original procedure.
 */
#include "platform/windows/controls/LabelEdit.h"
#include "platform/windows/controls/TreeView.h"

namespace platform {

namespace {

struct LabelEdit {
    WNDPROC previous = nullptr;
};

LRESULT EditProcedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const WNDPROC previous = ControlState<LabelEdit>(hwnd).previous;
    auto* const tree = dynamic_cast<TreeView*>(FindControl(GetParent(hwnd)));
    // Without this, a dialog's keyboard handling would take Enter and Esc for its buttons before
    // the field saw them.
    if (uMessage == WM_GETDLGCODE) return CallWindowProcW(previous, hwnd, uMessage, wParam, lParam) | DLGC_WANTALLKEYS;
    if (tree && uMessage == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE)) return tree->EndEdit(wParam == VK_ESCAPE), 0;
    const LRESULT result = CallWindowProcW(previous, hwnd, uMessage, wParam, lParam);
    // Comes after the field's own handling, and passes the same argument as Enter does.
    if (tree && uMessage == WM_KILLFOCUS) tree->EndEdit(false);
    return result;
}

}   // namespace

HWND OpenLabelEdit(HWND hwndTree, const RECT& place, const WCHAR* szText) {
    const HWND edit = CreateWindowExW(0, u"EDIT", szText, WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL, place.left, place.top,
                                      place.right - place.left, place.bottom - place.top, hwndTree, nullptr, nullptr, nullptr);
    if (!edit) return nullptr;
    SendMessageW(edit, WM_SETFONT, static_cast<WPARAM>(SendMessageW(hwndTree, WM_GETFONT, 0, 0)), FALSE);
    // SetWindowLongPtrW returns the procedure it replaces, which EditProcedure needs for passing
    // messages on.
    ControlState<LabelEdit>(edit).previous =
        reinterpret_cast<WNDPROC>(SetWindowLongPtrW(edit, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(EditProcedure)));
    return edit;
}

}   // namespace platform
