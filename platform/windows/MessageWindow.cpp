/*
 * Builds a message box as a dialog template in memory and runs it as a dialog. The low bits of the
 * type choose the buttons, and the template leaves places and sizes empty until WM_INITDIALOG,
 * when the texts are measured and all parts are placed. The type travels as the dialog's LPARAM
 * and is kept in DWLP_USER, so that a click works out the same button list again instead of
 * finding it stored. EndDialog then carries the number of the chosen button back to the caller.
 */
#include "platform/windows/MessageWindow.h"
#include <algorithm>
#include <span>
#include "platform/controls.h"
#include "platform/graphics.h"
#include "platform/host.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Person.h"
#include "platform/windows/SystemTexts.h"
#include "platform/windows/WindowObject.h"

namespace platform {
namespace {

// The text's number has to differ from those of the buttons, because Arrange finds both through
// GetDlgItem.
constexpr WORD TEXT_ID = 0xFFFF, BUTTON_CLASS = 0x80, STATIC_CLASS = 0x82;
constexpr int MARGIN = 7, GAP = 4, BUTTON_WIDTH = 50, BUTTON_HEIGHT = 14, MAXIMUM_WIDTH = 280;   // in dialog units
constexpr int CAPTION_BUTTONS_WIDTH = 100;

struct Button {
    WORD id;
    const WCHAR* szText;
};
constexpr Button OK[] = {{IDOK, u"OK"}}, OK_CANCEL[] = {{IDOK, u"OK"}, {IDCANCEL, u"Cancel"}},
                 YES_NO[] = {{IDYES, u"&Yes"}, {IDNO, u"&No"}};

std::span<const Button> ButtonsOf(UINT uType) {
    // The icon and default button flags lie above these four bits and must not disturb the choice:
    // MB_YESNO | MB_ICONQUESTION is 0x24, which leaves 4, MB_YESNO.
    constexpr UINT BUTTONS = 0xF;
    switch (uType & BUTTONS) {
        case MB_OKCANCEL:
            return OK_CANCEL;
        case MB_YESNO:
            return YES_NO;
        default:
            return OK;
    }
}

std::u16string WithoutAccessKeys(std::u16string text) {
    // A static control would take a single & as the mark of an access key, so each one is doubled.
    // The search goes on two places further, behind the pair: "A&B" becomes "A&&B" and continues
    // at 3. One place further it would find the inserted sign again and not end.
    for (std::size_t place = text.find(u'&'); place != text.npos; place = text.find(u'&', place + 2)) text.insert(place, 1, u'&');
    return text;
}

DialogTemplate Describe(const WCHAR* szText, const WCHAR* szCaption, std::span<const Button> buttons) {
    DialogTemplate dialog;
    dialog.style = WS_POPUP | WS_VISIBLE | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    dialog.caption = szCaption;
    dialog.items.push_back({WS_VISIBLE | SS_LEFT, 0, TEXT_ID, {}, {{}, STATIC_CLASS}, {WithoutAccessKeys(szText), 0}});
    for (const Button& button : buttons) {
        // The first button is the default one. Comparing addresses works because the loop refers
        // to the span's own elements; a copy would have another address.
        const DWORD kind = &button == buttons.data() ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
        dialog.items.push_back({WS_VISIBLE | WS_TABSTOP | kind, 0, button.id, {}, {{}, BUTTON_CLASS}, {InUserLanguage(button.szText), 0}});
    }
    return dialog;
}

// DT_CALCRECT draws nothing: it sets the rectangle to the size the wrapped text needs. The
// control's own font is selected for it, as another font would break the lines elsewhere than the
// control does.
SIZE Measure(HWND hwndText, const std::u16string& text, LONG cxMaximum) {
    const HDC hdc = GetDC(hwndText);
    const HGDIOBJ previous = SelectObject(hdc, reinterpret_cast<HFONT>(SendMessageW(hwndText, WM_GETFONT, 0, 0)));
    RECT place = {0, 0, cxMaximum, 0};
    DrawTextW(hdc, text.c_str(), -1, &place, DT_WORDBREAK | DT_CALCRECT);
    SelectObject(hdc, previous);
    ReleaseDC(hwndText, hdc);
    return {place.right, place.bottom};
}

// The texts decide how large the window is; the buttons stand at its lower right.
void Arrange(HWND hwnd, std::span<const Button> buttons) {
    const HWND text = GetDlgItem(hwnd, TEXT_ID);
    const SIZE margin = FromDialogUnits(MARGIN, MARGIN), button = FromDialogUnits(BUTTON_WIDTH, BUTTON_HEIGHT);
    // A row of n buttons has n - 1 gaps: two buttons take 2 * (50 + 4) - 4 = 104 dialog units
    // before conversion.
    const LONG gap = FromDialogUnits(GAP, 0).cx, buttonsWidth = static_cast<LONG>(buttons.size()) * (button.cx + gap) - gap;
    const LONG maximum = FromDialogUnits(MAXIMUM_WIDTH, 0).cx;
    const SIZE textSize = Measure(text, TextOf(text), maximum);
    // Room for the caption's buttons is added to the title, but a long title can't widen the
    // window beyond the limit for the text.
    const LONG captionWidth = std::min(Measure(text, TextOf(hwnd), maximum).cx + FromDialogUnits(CAPTION_BUTTONS_WIDTH, 0).cx, maximum);
    // Three margins in height: above the text, between text and buttons, and below the buttons.
    const SIZE inside = {std::max({textSize.cx, buttonsWidth, captionWidth}) + 2 * margin.cx, textSize.cy + button.cy + 3 * margin.cy};
    MoveWindow(text, margin.cx, margin.cy, textSize.cx, textSize.cy, FALSE);
    LONG x = inside.cx - margin.cx - buttonsWidth;
    for (const Button& entry : buttons) {
        MoveWindow(GetDlgItem(hwnd, entry.id), x, inside.cy - margin.cy - button.cy, button.cx, button.cy, FALSE);
        x += button.cx + gap;
    }
    // MoveWindow takes the outer size, so the frame is added to what was worked out for the
    // inside.
    const RECT frame = FrameOf(*FindWindow(hwnd));
    const SIZE size = {inside.cx + frame.left + frame.right, inside.cy + frame.top + frame.bottom};
    const host::System& screen = host::Settings();
    MoveWindow(hwnd, (screen.desktopWidth - size.cx) / 2, (screen.desktopHeight - size.cy) / 2, size.cx, size.cy, FALSE);
}

// Closing a message with nothing to choose confirms it; a question without Cancel stays.
void Answer(HWND hwnd, int id, std::span<const Button> buttons) {
    // With a lone OK, IDCANCEL isn't in the list and the second test ends the dialog with IDOK.
    // With Yes and No neither test matches it, and the dialog stays open.
    if (std::ranges::find(buttons, id, &Button::id) != buttons.end()) EndDialog(hwnd, id);
    if (id == IDCANCEL && buttons.size() == 1) EndDialog(hwnd, buttons[0].id);
}

INT_PTR MessageProcedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_INITDIALOG) {
        SetWindowLongPtrW(hwnd, DWLP_USER, lParam);
        return Arrange(hwnd, ButtonsOf(static_cast<UINT>(lParam))), TRUE;
    }
    if (uMessage != WM_COMMAND || HIWORD(wParam) != BN_CLICKED) return FALSE;
    return Answer(hwnd, LOWORD(wParam), ButtonsOf(static_cast<UINT>(GetWindowLongPtrW(hwnd, DWLP_USER)))), TRUE;
}

}   // namespace

// The text must not be null, since a string is made from it.
int ShowMessageWindow(HWND hwndOwner, const WCHAR* szText, const WCHAR* szCaption, UINT uType) {
    const DialogTemplate dialog = Describe(szText, szCaption, ButtonsOf(uType));
    // AwaitPerson rather than AskPerson: a message that neither a screen nor a script answers
    // stays open instead of being cancelled.
    return static_cast<int>(RunDialog(nullptr, dialog, hwndOwner, MessageProcedure, static_cast<LPARAM>(uType), 0, AwaitPerson));
}

}   // namespace platform
