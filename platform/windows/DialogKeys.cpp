// Keys in a dialog: Tab, Enter, Esc, F1, arrows within a group, the letters underlined in its texts, and those that turn a sheet's pages.
#include <algorithm>
#include "platform/controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

// With the message in question: a control may want some keys only.
int CodeOf(HWND hwnd, const MSG* pMessage = nullptr) {
    const WPARAM wKey = pMessage ? pMessage->wParam : 0;
    return static_cast<int>(SendMessageW(hwnd, WM_GETDLGCODE, wKey, reinterpret_cast<LPARAM>(pMessage)));
}
bool IsUsable(const WindowRef& window) { return window->Has(WS_VISIBLE) && !window->Has(WS_DISABLED); }

// All controls that a person can reach, in their order; pages and the like stand for what lies in them.
void Collect(HWND hwnd, std::vector<WindowRef>& controls) {
    for (const WindowRef& child : WindowTable::Get().ChildrenOf(hwnd)) {
        if (!IsUsable(child)) continue;
        const bool isContainer = (child->exStyle & WS_EX_CONTROLPARENT) || child->windowClass->name == DIALOG_CLASS;
        isContainer ? Collect(child->handle, controls) : controls.push_back(child);
    }
}

std::vector<WindowRef> ControlsOf(HWND hwndDialog) {
    std::vector<WindowRef> controls;
    Collect(hwndDialog, controls);
    return controls;
}

std::size_t IndexOf(const std::vector<WindowRef>& controls, HWND hwnd) {
    return static_cast<std::size_t>(std::ranges::find(controls, hwnd, &Window::handle) - controls.begin());
}

WindowRef FindNextInGroup(HWND hwndDialog, HWND hwndFrom, bool isBackwards) {
    const std::vector<WindowRef> controls = ControlsOf(hwndDialog);
    const std::size_t from = IndexOf(controls, hwndFrom);
    if (from == controls.size()) return nullptr;
    std::size_t first = from, end = from + 1;
    while (first > 0 && !controls[first]->Has(WS_GROUP)) --first;
    while (end < controls.size() && !controls[end]->Has(WS_GROUP)) ++end;
    const std::size_t count = end - first;
    return controls[first + (from - first + (isBackwards ? count - 1 : 1)) % count];
}

void MoveInGroup(HWND hwndDialog, bool isBackwards) {
    const WindowRef next = FindNextInGroup(hwndDialog, GetFocus(), isBackwards);
    if (!next || next->handle == GetFocus() || CodeOf(next->handle) & DLGC_STATIC) return;
    FocusControl(next->handle);
    if (CodeOf(next->handle) & DLGC_RADIOBUTTON) SendMessageW(next->handle, BM_CLICK, 0, 0);
}

void Command(HWND hwndDialog, int id) {
    const HWND button = GetDlgItem(hwndDialog, id);
    if (button && !IsWindowEnabled(button)) return;
    SendMessageW(hwndDialog, WM_COMMAND, static_cast<WPARAM>(id), reinterpret_cast<LPARAM>(button));
}

void PressDefault(HWND hwndDialog) {
    const HWND focus = GetFocus();
    const bool isButton = focus && CodeOf(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
    if (isButton) return Command(GetParent(focus), GetDlgCtrlID(focus));
    for (const WindowRef& control : ControlsOf(hwndDialog))
        if (CodeOf(control->handle) & DLGC_DEFPUSHBUTTON) return Command(GetParent(control->handle), GetDlgCtrlID(control->handle));
    Command(hwndDialog, ControlState<DialogState>(hwndDialog).defaultId);
}

void AskForHelp(HWND hwnd) {
    HELPINFO help = {};
    help.cbSize = sizeof help;
    help.iContextType = 1;   // a window
    help.iCtrlId = GetDlgCtrlID(hwnd);
    help.hItemHandle = hwnd;
    GetCursorPos(&help.MousePos);
    SendMessageW(hwnd, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
}

WCHAR AccessKeyOf(const WindowRef& control) {
    WCHAR text[256];
    GetWindowTextW(control->handle, text, static_cast<int>(std::size(text)));
    for (const WCHAR* mark = wcschr(text, u'&'); mark; mark = wcschr(mark + 2, u'&')) {
        if (!mark[1]) break;
        if (mark[1] != u'&') return FoldName({mark + 1, 1})[0];
    }
    return 0;
}

// A label's key leads to the control behind it.
bool UseAccessKey(HWND hwndDialog, WCHAR character) {
    const WCHAR wanted = FoldName({&character, 1})[0];
    const std::vector<WindowRef> controls = ControlsOf(hwndDialog);
    for (std::size_t index = 0; index < controls.size(); ++index) {
        const int code = CodeOf(controls[index]->handle);
        if (!(code & (DLGC_STATIC | DLGC_BUTTON)) || AccessKeyOf(controls[index]) != wanted) continue;
        if (code & DLGC_BUTTON) {
            FocusControl(controls[index]->handle);
            return SendMessageW(controls[index]->handle, BM_CLICK, 0, 0), true;
        }
        const auto next = std::find_if(controls.begin() + static_cast<std::ptrdiff_t>(index), controls.end(),
                                       [](const WindowRef& control) { return control->Has(WS_TABSTOP); });
        return next != controls.end() && (FocusControl((*next)->handle), true);
    }
    return false;
}

// Wherever the focus is.
bool TurnPage(HWND hwndDialog, WPARAM wKey) {
    const auto& turnPage = ControlState<DialogState>(hwndDialog).turnPage;
    const bool isForwards = wKey == VK_NEXT || (wKey == VK_TAB && GetKeyState(VK_SHIFT) >= 0);
    if (!turnPage || GetKeyState(VK_CONTROL) >= 0 || (!isForwards && wKey != VK_PRIOR && wKey != VK_TAB)) return false;
    return turnPage(!isForwards), true;
}

bool TreatKey(HWND hwndDialog, const MSG& message) {
    if (TurnPage(hwndDialog, message.wParam)) return true;
    const int code = CodeOf(message.hwnd, &message);
    if (code & DLGC_WANTALLKEYS) return false;
    switch (message.wParam) {
        case VK_TAB:
            if (code & DLGC_WANTTAB) return false;
            return FocusControl(FindTabStop(hwndDialog, GetFocus(), GetKeyState(VK_SHIFT) < 0)), true;
        case VK_RETURN:
            return PressDefault(hwndDialog), true;
        case VK_ESCAPE:
            return Command(hwndDialog, IDCANCEL), true;
        case VK_F1:
            return AskForHelp(message.hwnd), true;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            if (code & DLGC_WANTARROWS) return false;
            return MoveInGroup(hwndDialog, message.wParam == VK_LEFT || message.wParam == VK_UP), true;
    }
    return false;
}

bool Treat(HWND hwndDialog, const MSG& message) {
    switch (message.message) {
        case WM_KEYDOWN:
            return TreatKey(hwndDialog, message);
        case WM_CHAR:
            return !(CodeOf(message.hwnd, &message) & (DLGC_WANTCHARS | DLGC_WANTALLKEYS)) && message.wParam > VK_SPACE &&
                   UseAccessKey(hwndDialog, static_cast<WCHAR>(message.wParam));
        case WM_SYSCHAR:
            return UseAccessKey(hwndDialog, static_cast<WCHAR>(message.wParam));
    }
    return false;
}

}   // namespace

HWND FindTabStop(HWND hwndDialog, HWND hwndFrom, bool isBackwards) {
    const std::vector<WindowRef> controls = ControlsOf(hwndDialog);
    const std::size_t count = controls.size(), found = IndexOf(controls, hwndFrom);
    const std::size_t from = found < count ? found : isBackwards ? 0 : count - 1;
    for (std::size_t step = 1; step <= count; ++step) {
        const WindowRef& control = controls[(from + (isBackwards ? count - step : step)) % count];
        if (control->Has(WS_TABSTOP)) return control->handle;
    }
    return nullptr;
}

void FocusControl(HWND hwnd) {
    if (!hwnd) return;
    SetFocus(hwnd);
    if (GetFocus() == hwnd && CodeOf(hwnd) & DLGC_HASSETSEL) SendMessageW(hwnd, EM_SETSEL, 0, -1);
}

}   // namespace platform

using namespace platform;

BOOL IsDialogMessageW(HWND hwndDialog, MSG* pMessage) {
    WindowRef receiver = FindWindow(pMessage->hwnd);
    const WindowRef dialog = FindWindow(hwndDialog);
    while (receiver && receiver != dialog) receiver = receiver->isChild ? FindWindow(receiver->parent) : nullptr;
    if (!receiver) return FALSE;
    if (dialog->windowClass->extraBytes <= DWLP_USER) return FALSE;   // an ordinary window
    if (Treat(hwndDialog, *pMessage)) return TRUE;
    TranslateMessage(pMessage);
    DispatchMessageW(pMessage);
    return TRUE;
}
