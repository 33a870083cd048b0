// Push buttons, check boxes, radio buttons and the frames around groups.
#include <algorithm>
#include <vector>
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Control.h"

namespace platform {

namespace {

// The kind is a number in the low four bits of the style, not a set of flags: mask first, then
// compare for equality.
constexpr DWORD KIND = 0xF;
constexpr int BOX_SIZE = 13, BOX_GAP = 6;

// One class for all kinds, told apart by the style at the time of each call, so BM_SETSTYLE can
// turn one into another. Mouse and space bar set m_isPressed, which affects just the look; letting
// go leads to Click, as BM_CLICK does directly. Click changes the check where the kind asks for it
// and then tells the parent.
class Button : public Control {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    bool TakesFocus() const override { return GetKind() != BS_GROUPBOX; }
    void OnPress(POINT, HeldKeys) override { SetPressed(true); }
    // While the mouse is held, leaving the button lifts it and coming back presses it again.
    void OnMove(POINT point, bool isPressed) override { SetPressed(isPressed && Contains(GetClient(), point)); }
    void OnRelease(POINT point) override;
    void OnKey(WORD key, HeldKeys) override;

private:
    DWORD GetKind() const { return GetStyle() & KIND; }
    // BS_PUSHBUTTON is 0 and BS_DEFPUSHBUTTON is 1, so the comparison covers these two.
    bool IsPush() const { return GetKind() <= BS_DEFPUSHBUTTON; }
    int GetDialogCode() const;
    bool IsPressedByEnter() const;
    void RedrawDefault() const;
    void SetPressed(bool isPressed);
    void SetCheck(UINT check);
    void CheckAloneInGroup();
    void Click();

    void PaintPush(const Painter& painter) const;
    void PaintChoice(const Painter& painter) const;
    void PaintGroup(const Painter& painter) const;

    UINT m_check = BST_UNCHECKED;
    bool m_isPressed = false;
};

const RegisterControlClass g_class{u"BUTTON", ControlProcedure<Button>};

LRESULT Button::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case BM_GETCHECK:
            return m_check;
        case BM_SETCHECK:
            return SetCheck(static_cast<UINT>(wParam)), 0;
        case BM_SETSTYLE:
            // Replaces the kind alone; the other bits of the style stay, and further bits in
            // wParam are ignored.
            SetWindowLongPtrW(m_hwnd, GWL_STYLE, (GetStyle() & ~KIND) | (wParam & KIND));
            return Redraw(), 0;
        case BM_CLICK:
            return Click(), 0;
        case WM_GETDLGCODE:
            return GetDialogCode();
        case WM_NCHITTEST:
            // Lets the mouse through to the controls that the frame surrounds.
            if (GetKind() == BS_GROUPBOX) return HTTRANSPARENT;
            break;
        case WM_KEYUP:
            // The space bar clicks when it is let go, and only if the press still stands: losing
            // the focus in between has cancelled it.
            if (wParam != VK_SPACE || !m_isPressed) break;
            SetPressed(false);
            return Click(), 0;
        case WM_KILLFOCUS:
            m_isPressed = false;
            [[fallthrough]];
        case WM_SETFOCUS:
            // Which push button is marked depends on the focus, so the default one may have to
            // change its border.
            if (IsPush()) RedrawDefault();
            break;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

int Button::GetDialogCode() const {
    switch (GetKind()) {
        case BS_PUSHBUTTON:
            return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
        case BS_DEFPUSHBUTTON:
            return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
        case BS_AUTORADIOBUTTON:
            return DLGC_BUTTON | DLGC_RADIOBUTTON;
        case BS_GROUPBOX:
            return DLGC_STATIC;
        default:
            return DLGC_BUTTON;
    }
}

// The push button with the focus, else the default one.
bool Button::IsPressedByEnter() const {
    // Without a focused button the cast gives null and the style decides. If the focus is on a
    // plain "Cancel", that one is marked and a default "OK" isn't.
    const auto* const focused = dynamic_cast<const Button*>(FindControl(GetFocus()));
    return focused && focused->IsPush() ? focused == this : GetKind() == BS_DEFPUSHBUTTON;
}

void Button::RedrawDefault() const {
    for (const WindowRef& sibling : WindowTable::Get().ChildrenOf(GetParent(m_hwnd))) {
        const auto* const button = dynamic_cast<const Button*>(FindControl(sibling->handle));
        if (button && button->m_hwnd && button->GetKind() == BS_DEFPUSHBUTTON) button->Redraw();
    }
}

void Button::SetPressed(bool isPressed) {
    // OnMove comes here for each movement, and key repeat for each further key press; without a
    // change nothing is drawn again.
    if (m_isPressed == isPressed) return;
    m_isPressed = isPressed;
    Redraw();
}

void Button::SetCheck(UINT check) {
    // Push buttons have no check, so BM_SETCHECK leaves them as they are.
    if (IsPush() || m_check == check) return;
    m_check = check;
    Redraw();
}

// From the last WS_GROUP at or before the control to the next one behind it.
std::vector<HWND> GroupOf(HWND hwnd) {
    std::vector<HWND> group;
    bool isFound = false;
    // Children come in the order of their creation unless moved. Take A, B, C, D with WS_GROUP on
    // A and C: for B the loop stops at C and returns A, B; for D it starts afresh at C and returns
    // C, D. Without any WS_GROUP all siblings are one group.
    for (const WindowRef& sibling : WindowTable::Get().ChildrenOf(GetParent(hwnd))) {
        if (sibling->Has(WS_GROUP)) {
            if (isFound) break;
            group.clear();
        }
        group.push_back(sibling->handle);
        isFound |= sibling->handle == hwnd;
    }
    return group;
}

void Button::CheckAloneInGroup() {
    for (const HWND sibling : GroupOf(m_hwnd)) {
        if (sibling == m_hwnd) continue;
        const Button* other = dynamic_cast<Button*>(FindControl(sibling));
        // Sent as a message, so it passes through the sibling's window procedure, even a replaced
        // one. Other kinds of buttons in the group keep their check.
        if (other && other->GetKind() == BS_AUTORADIOBUTTON) SendMessageW(sibling, BM_SETCHECK, BST_UNCHECKED, 0);
    }
    SetCheck(BST_CHECKED);
}

void Button::Click() {
    if (GetKind() == BS_GROUPBOX) return;
    if (GetKind() == BS_AUTOCHECKBOX) SetCheck(m_check == BST_CHECKED ? BST_UNCHECKED : BST_CHECKED);
    if (GetKind() == BS_AUTORADIOBUTTON) CheckAloneInGroup();
    // Comes after the change, so a parent that asks for the check while handling BN_CLICKED gets
    // the new one.
    TellParent(BN_CLICKED);
}

void Button::OnRelease(POINT point) {
    // The button is up again before Click runs the parent's code. Letting go outside lifts it
    // without a click.
    SetPressed(false);
    if (Contains(GetClient(), point)) Click();
}

void Button::OnKey(WORD key, HeldKeys) {
    if (key == VK_SPACE) SetPressed(true);
}

void Button::Paint(const Painter& painter) {
    if (IsPush()) return PaintPush(painter);
    // Check boxes, radio buttons and group frames cover just part of their area, so the parent's
    // background has to be laid down first.
    FillLikeParent(painter);
    GetKind() == BS_GROUPBOX ? PaintGroup(painter) : PaintChoice(painter);
}

void Button::PaintPush(const Painter& painter) const {
    const RECT client = GetClient();
    // A disabled button isn't marked, even if it is the default one.
    const bool isMarked = IsEnabled() && IsPressedByEnter();
    painter.Fill(client, !IsEnabled() ? look::DISABLED_FACE : m_isPressed ? look::PRESSED_FACE : look::BUTTON_FACE);
    painter.Frame(client, !IsEnabled() ? look::LIGHT_BORDER : isMarked ? look::HIGHLIGHT : look::BORDER, isMarked ? Scale(2) : 1);
    painter.Label(Shrunk(client, Scale(3), 0), GetText(), GetTextColor(), DT_CENTER);
    const RECT focus = Shrunk(client, Scale(4), Scale(4));
    if (HasFocus()) DrawFocusRect(painter.GetContext(), &focus);
}

void Button::PaintChoice(const Painter& painter) const {
    const RECT client = GetClient();
    const int size = Scale(BOX_SIZE), top = (client.bottom - size) / 2;
    const int left = StartsAtRight() ? client.right - size : 0;
    const RECT box = {left, top, left + size, top + size};
    const bool isOn = m_check != BST_UNCHECKED;
    const COLORREF border = !IsEnabled() ? look::LIGHT_BORDER : m_isPressed || isOn ? look::HIGHLIGHT : look::BORDER;
    // A checked box is filled with its border's colour, and the mark or dot stands out in the
    // window's colour.
    const COLORREF fill = isOn ? border : m_isPressed ? look::PRESSED_FACE : look::WINDOW;
    if (GetKind() == BS_AUTORADIOBUTTON) {
        painter.Disc(box, fill, border);
        // Multiplied before dividing, as these are integers: a box of 13 shrinks by 39 / 10 = 3 on
        // each side, which leaves a dot 7 wide. 3 / 10 on its own would be 0.
        const RECT dot = Shrunk(box, size * 3 / 10, size * 3 / 10);
        if (isOn) painter.Disc(dot, look::WINDOW, look::WINDOW);
    } else {
        painter.Fill(box, fill);
        painter.Frame(box, border);
        if (isOn) painter.Mark(MARK_CHECK, box, look::WINDOW, fill);
    }
    const std::u16string text = GetText();
    // Limited to the room beside the box, so that a long text keeps clear of it when the layout is
    // mirrored, too.
    const int indent = size + Scale(BOX_GAP), width = std::min<int>(painter.GetLabelWidth(text), client.right - indent);
    const int textLeft = StartsAtRight() ? client.right - indent - width : indent;
    painter.Label({textLeft, 0, textLeft + width, client.bottom}, text, GetTextColor());
    if (!HasFocus() || text.empty()) return;
    // Half the height of the focus frame, at most half the control's. A line height of 16 gives 16
    // / 2 + 1 = 9; in a control 30 high the frame runs from 15 - 9 = 6 to 24.
    const int height = std::min<int>(painter.GetLineHeight() / 2 + 1, client.bottom / 2);
    const RECT focus = {textLeft - 2, client.bottom / 2 - height, textLeft + width + 2, client.bottom / 2 + height};
    DrawFocusRect(painter.GetContext(), &focus);
}

void Button::PaintGroup(const Painter& painter) const {
    const RECT client = GetClient();
    const std::u16string text = GetText();
    const int lineHeight = painter.GetLineHeight(), indent = Scale(8), gap = Scale(3);
    // The upper line runs through the middle of the text's line, not along the control's edge.
    const RECT frame = {0, lineHeight / 2, client.right, client.bottom};
    // With a scale of 1 and a width of 200, the text may take 200 - 16 - 3 = 181. It then runs
    // from 11 to 192 and leaves the indent free at the far end.
    const int width = std::min<int>(painter.GetLabelWidth(text), client.right - 2 * indent - gap);
    const int textLeft = StartsAtRight() ? client.right - indent - gap - width : indent + gap;
    const RECT label = {textLeft, 0, textLeft + width, lineHeight};
    // The line ends at the text, as what lies below shows through the frame.
    painter.Fill({frame.left, frame.top, text.empty() ? frame.right : label.left - gap, frame.top + 1}, look::LIGHT_BORDER);
    // The second piece of the upper line. For a text 40 wide that starts at 11, with a gap of 3,
    // the pieces run from 0 to 8 and from 54 to the right edge.
    if (!text.empty()) painter.Fill({label.right + gap, frame.top, frame.right, frame.top + 1}, look::LIGHT_BORDER);
    painter.Fill({frame.left, frame.bottom - 1, frame.right, frame.bottom}, look::LIGHT_BORDER);
    painter.Fill({frame.left, frame.top, frame.left + 1, frame.bottom}, look::LIGHT_BORDER);
    painter.Fill({frame.right - 1, frame.top, frame.right, frame.bottom}, look::LIGHT_BORDER);
    painter.Label(label, text, GetTextColor());
}

}   // namespace

}   // namespace platform
