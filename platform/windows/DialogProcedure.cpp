// The class of dialogs: asks the dialog's own procedure first.
#include "platform/controls.h"
#include "platform/graphics.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Look.h"
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

constexpr UINT DM_GETDEFID = WM_USER, DM_SETDEFID = WM_USER + 1;
constexpr WORD DC_HASDEFID = 0x534B;

// Their answer is the procedure's own result.
bool IsAnsweredDirectly(UINT uMessage) {
    return uMessage == WM_INITDIALOG || (uMessage >= WM_CTLCOLOREDIT - 1 && uMessage <= WM_CTLCOLORSTATIC);
}

LRESULT Erase(HWND hwnd, HDC hdc) {
    RECT client;
    GetClientRect(hwnd, &client);
    const auto chosen =
        reinterpret_cast<HBRUSH>(SendMessageW(hwnd, WM_CTLCOLORDLG, reinterpret_cast<WPARAM>(hdc), reinterpret_cast<LPARAM>(hwnd)));
    const HBRUSH face = chosen ? nullptr : CreateSolidBrush(look::FACE);
    FillRect(hdc, &client, chosen ? chosen : face);
    if (face) DeleteObject(face);
    return TRUE;
}

bool Contains(HWND hwnd, HWND hwndPart) {
    WindowRef part = FindWindow(hwndPart);
    while (part && part->handle != hwnd) part = part->isChild ? FindWindow(part->parent) : nullptr;
    return part != nullptr;
}

void RestoreFocus(HWND hwnd) {
    const HWND previous = ControlState<DialogState>(hwnd).hwndFocus;
    const HWND next = Contains(hwnd, previous) ? previous : FindTabStop(hwnd, nullptr, false);
    if (next) SetFocus(next);
}

void Activate(HWND hwnd, bool isActive) {
    if (!isActive)
        ControlState<DialogState>(hwnd).hwndFocus = GetFocus();
    else if (!Contains(hwnd, GetFocus()))
        RestoreFocus(hwnd);
}

void Cancel(HWND hwnd) {
    const HWND button = GetDlgItem(hwnd, IDCANCEL);
    if (!button || IsWindowEnabled(button)) PostMessageW(hwnd, WM_COMMAND, IDCANCEL, reinterpret_cast<LPARAM>(button));
}

LRESULT TreatByDefault(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_ERASEBKGND:
            return Erase(hwnd, reinterpret_cast<HDC>(wParam));
        case WM_CLOSE:
            return Cancel(hwnd), 0;
        case WM_ACTIVATE:
            return Activate(hwnd, wParam != 0), 0;
        case WM_SETFOCUS:
            return RestoreFocus(hwnd), 0;
        case WM_NEXTDLGCTL:
            FocusControl(LOWORD(static_cast<ULONG_PTR>(lParam)) ? reinterpret_cast<HWND>(wParam)
                                                                : FindTabStop(hwnd, GetFocus(), wParam != 0));
            return 0;
        case DM_GETDEFID:
            return static_cast<LRESULT>(MAKELONG(static_cast<WORD>(ControlState<DialogState>(hwnd).defaultId), DC_HASDEFID));
        case DM_SETDEFID:
            return ControlState<DialogState>(hwnd).defaultId = static_cast<int>(wParam), TRUE;
    }
    return DefWindowProcW(hwnd, uMessage, wParam, lParam);
}

LRESULT DialogProcedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const auto pfnDialog = reinterpret_cast<DLGPROC>(GetWindowLongPtrW(hwnd, DWLP_DLGPROC));
    if (pfnDialog) {
        SetWindowLongPtrW(hwnd, DWLP_MSGRESULT, 0);
        const INT_PTR nResult = pfnDialog(hwnd, uMessage, wParam, lParam);
        if (!IsWindow(hwnd)) return 0;
        if (IsAnsweredDirectly(uMessage)) return nResult;
        if (nResult) return GetWindowLongPtrW(hwnd, DWLP_MSGRESULT);
    }
    return TreatByDefault(hwnd, uMessage, wParam, lParam);
}

constexpr int EXTRA_BYTES = 30;
const RegisterControlClass g_class{DIALOG_CLASS, DialogProcedure, CS_DBLCLKS, EXTRA_BYTES};

}   // namespace
}   // namespace platform
