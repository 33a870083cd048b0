/*
 * Turns window messages into the virtual calls that a control overrides for painting, pointer and
 * keys. ControlProcedure finds or makes the object of a window and calls Receive, which notes the
 * handle before OnMessage uses it. The derived class sees a message first, hands what it leaves to
 * this OnMessage, and the rest ends in DefWindowProcW. The remaining functions are helpers, mostly
 * for speaking to the parent by commands, notifications and requests to draw.
 */
#include "platform/windows/controls/Control.h"

namespace platform {

namespace {

// GetKeyState sets the high bit for a key that is down, which makes the result negative.
HeldKeys GetHeldKeys() { return {GetKeyState(VK_SHIFT) < 0, GetKeyState(VK_CONTROL) < 0, GetKeyState(VK_MENU) < 0}; }

// Pointer messages have no bit for Alt, so it counts as not held.
HeldKeys GetHeldKeys(WPARAM pointerState) { return {(pointerState & MK_SHIFT) != 0, (pointerState & MK_CONTROL) != 0, false}; }

}   // namespace

// The slot has the key that ControlProcedure uses, which stores a pointer to Control and not to
// the derived class. That makes the cast back from void valid. A window without such an object has
// an empty slot and gives null.
Control* FindControl(HWND hwnd) { return IsWindow(hwnd) ? static_cast<Control*>(StateSlot(hwnd, typeid(Control)).get()) : nullptr; }

LRESULT Control::Receive(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    m_hwnd = hwnd;
    return OnMessage(uMessage, wParam, lParam);
}

LRESULT Control::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_PAINT:
            return PaintWindow(), 0;
        case WM_SETFONT:
        case WM_SETTEXT:
        case WM_ENABLE:
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
        case WM_SIZE: {
            // The window takes over its new state before it is marked for painting.
            const LRESULT result = DefWindowProcW(m_hwnd, uMessage, wParam, lParam);
            return Redraw(), result;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            // A change of focus runs code in the window that loses it, so the pointer is captured
            // only afterwards. A double click counts as a press too, so that a quick second press
            // isn't lost.
            if (TakesFocus() && !HasFocus()) SetFocus(m_hwnd);
            SetCapture(m_hwnd);
            return OnPress(PointFrom(lParam), GetHeldKeys(wParam)), 0;
        case WM_MOUSEMOVE:
            return OnMove(PointFrom(lParam), GetCapture() == m_hwnd), 0;
        case WM_LBUTTONUP:
            if (GetCapture() != m_hwnd) return 0;   // pressed elsewhere
            // Capture ends before OnRelease, so a control that wants to keep the pointer has to
            // capture it again afterwards, as DropList does.
            ReleaseCapture();
            return OnRelease(PointFrom(lParam)), 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            OnKey(static_cast<WORD>(wParam), GetHeldKeys());
            // Keys go on to DefWindowProcW even after OnKey, so the system's own combinations with
            // Alt still work.
            break;
    }
    return DefWindowProcW(m_hwnd, uMessage, wParam, lParam);
}

void Control::PaintWindow() {
    PAINTSTRUCT paint = {};
    const HDC hdc = BeginPaint(m_hwnd, &paint);
    if (!hdc) return;
    Paint(Painter(hdc, GetFont()));
    EndPaint(m_hwnd, &paint);
}

bool Control::StartsAtRight() const {
    const auto has = [](HWND hwnd, DWORD exStyle) { return (GetWindowLongPtrW(hwnd, GWL_EXSTYLE) & exStyle) != 0; };
    return has(m_hwnd, WS_EX_RIGHT) || has(GetParent(m_hwnd), WS_EX_LAYOUTRTL);
}

RECT Control::GetClient() const {
    RECT client = {};
    GetClientRect(m_hwnd, &client);
    return client;
}

void Control::TellParent(UINT code) const {
    // The identifier is in the low word and the code in the high one: control 5 with code 1 gives
    // 0x00010005.
    const WPARAM source = MAKELONG(static_cast<WORD>(GetDlgCtrlID(m_hwnd)), static_cast<WORD>(code));
    SendMessageW(GetParent(m_hwnd), WM_COMMAND, source, reinterpret_cast<LPARAM>(m_hwnd));
}

LRESULT Control::NotifyParent(NMHDR& notification, UINT code) const {
    notification.hwndFrom = m_hwnd;
    notification.idFrom = static_cast<UINT_PTR>(GetWindowLongPtrW(m_hwnd, GWLP_ID));
    notification.code = code;
    return SendMessageW(GetParent(m_hwnd), WM_NOTIFY, notification.idFrom, reinterpret_cast<LPARAM>(&notification));
}

void Control::AskForDrawing(const Painter& painter, UINT kind, int index, UINT state, const RECT& place, LPARAM data) const {
    const auto id = static_cast<UINT>(GetDlgCtrlID(m_hwnd));
    DRAWITEMSTRUCT request = {};
    request.CtlType = kind;
    request.CtlID = id;
    request.itemID = static_cast<UINT>(index);
    request.itemAction = ODA_DRAWENTIRE;
    request.itemState = state;
    request.hwndItem = m_hwnd;
    request.hDC = painter.GetContext();
    request.rcItem = place;
    request.itemData = static_cast<ULONG_PTR>(data);
    // The parent draws before this returns, so the request can live on the stack and the painter's
    // context is still valid.
    SendMessageW(GetParent(m_hwnd), WM_DRAWITEM, id, reinterpret_cast<LPARAM>(&request));
}

void Control::FillLikeParent(const Painter& painter) const {
    ::SetTextColor(painter.GetContext(), GetTextColor());
    // The parent may set another text colour in the context, which is why the control's own was
    // set before. A zero answer leaves the ground unpainted.
    const LRESULT brush = SendMessageW(GetParent(m_hwnd), WM_CTLCOLORSTATIC, reinterpret_cast<WPARAM>(painter.GetContext()),
                                       reinterpret_cast<LPARAM>(m_hwnd));
    const RECT client = GetClient();
    if (brush) FillRect(painter.GetContext(), &client, reinterpret_cast<HBRUSH>(brush));
}

}   // namespace platform
