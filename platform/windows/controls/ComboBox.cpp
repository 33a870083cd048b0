/*
 * Keeps the entries of a combo box and the index of the chosen one, answers the CB_ messages about
 * them and paints the closed field. The dropped list is a separate window that reads the entries
 * from this object and calls CloseList and Choose on it; m_hwndList is set just while that window
 * is open. The choice changes by two paths: CB_SETCURSEL goes through SetChoice and tells nobody,
 * while keys, typed letters and clicks go through Choose to Change, which sends CBN_SELCHANGE to
 * the parent.
 */
#include "platform/windows/controls/ComboBox.h"
#include <algorithm>
#include <utility>
#include "platform/windows/controls/DropList.h"

namespace platform {

namespace {

constexpr LRESULT CB_ERR = -1;
constexpr int ARROW_WIDTH = 18;

const RegisterControlClass g_class{u"COMBOBOX", ControlProcedure<ComboBox>};

}   // namespace

LRESULT ComboBox::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case CB_ADDSTRING:
            // A null text makes an empty entry, and the -1 puts it at the end. The index that
            // Insert returns is the message's answer.
            return Insert(-1, {lParam ? reinterpret_cast<const WCHAR*>(lParam) : u""});
        case CB_DELETESTRING:
            return Delete(wParam);
        case CB_RESETCONTENT:
            return Reset(), 0;
        case CB_GETCOUNT:
            return static_cast<LRESULT>(m_items.size());
        case CB_GETCURSEL:
            return m_choice;
        case CB_SETCURSEL:
            return SetChoice(wParam);
        case CB_GETLBTEXT:
            return GetItemText(wParam, reinterpret_cast<WCHAR*>(lParam));
        case CB_GETLBTEXTLEN:
            return Find(wParam) ? static_cast<LRESULT>(Find(wParam)->text.size()) : CB_ERR;
        case CB_GETITEMDATA:
            return Find(wParam) ? Find(wParam)->data : CB_ERR;
        case CB_SETITEMDATA:
            if (!Find(wParam)) return CB_ERR;
            Find(wParam)->data = lParam;
            return 0;
        case WM_GETTEXT:
            return CopyText(GetChosenText(), reinterpret_cast<WCHAR*>(lParam), static_cast<int>(wParam));
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(GetChosenText().size());
        case WM_GETDLGCODE:
            // An open list takes Enter and Esc for itself.
            return DLGC_WANTARROWS | DLGC_WANTCHARS | (m_hwndList ? DLGC_WANTALLKEYS : 0);
        case WM_CHAR:
            return FindTyped(static_cast<char16_t>(wParam)), 0;
        case WM_CREATE:
        case WM_SIZE:
        case WM_SETFONT: {
            // The base class goes first: after WM_SETFONT the height has to be measured with the
            // new font.
            const LRESULT result = Control::OnMessage(uMessage, wParam, lParam);
            return FitHeight(), result;
        }
        // The open list holds a plain pointer to this object, so it has to go before the object
        // does. The break lets the base class see the message too.
        case WM_KILLFOCUS:
        case WM_DESTROY:
            CloseList();
            break;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

// Its makers give the height that the open list may have; the control itself is one line high.
void ComboBox::FitHeight() {
    RECT place = {};
    GetWindowRect(m_hwnd, &place);
    const int height = GetItemHeight() + Scale(6);
    // Setting the size can bring WM_SIZE, which leads back here; the comparison ends that circle
    // once the height fits.
    if (place.bottom - place.top != height)
        SetWindowPos(m_hwnd, nullptr, 0, 0, place.right - place.left, height, SWP_NOMOVE | SWP_NOZORDER);
}

int ComboBox::GetItemHeight() const { return MeasuringPainter(GetFont())->GetLineHeight() + Scale(1); }

int ComboBox::Insert(int index, Item item) {
    const int count = static_cast<int>(m_items.size());
    if (index < 0 || index > count) index = count;
    m_items.insert(m_items.begin() + index, std::move(item));
    // The choice stays with its entry: with choice 1, an insertion at 0 makes it 2. Having no
    // choice, -1, lies below every index and remains as it is, and so does the choice when the
    // entry is appended.
    if (m_choice >= index) ++m_choice;
    return index;
}

LRESULT ComboBox::Delete(WPARAM index) {
    if (!Find(index)) return CB_ERR;
    const int place = static_cast<int>(index);
    m_items.erase(m_items.begin() + place);
    // With choice 3, deleting entry 1 gives 2, deleting entry 3 gives -1, and deleting entry 5
    // leaves 3.
    m_choice = m_choice == place ? -1 : m_choice - (m_choice > place);
    // The open list got its height from the old number of entries, so it is closed rather than
    // adjusted.
    CloseList();
    Redraw();
    return static_cast<LRESULT>(m_items.size());
}

void ComboBox::Reset() {
    m_items.clear();
    m_choice = -1;
    CloseList();
    Redraw();
}

LRESULT ComboBox::SetChoice(WPARAM index) {
    // A program clears the choice with -1, which arrives as a huge unsigned index that Find
    // doesn't know. The answer is then -1, the same value as CB_ERR.
    m_choice = Find(index) ? static_cast<int>(index) : -1;
    Redraw();
    return m_choice;
}

LRESULT ComboBox::GetItemText(WPARAM index, WCHAR* szText) {
    const Item* const item = Find(index);
    if (!item || !szText) return CB_ERR;
    // The message names no buffer size, so the caller must have room for the text and its closing
    // zero, one more than CB_GETLBTEXTLEN answers.
    return CopyText(item->text, szText, static_cast<int>(item->text.size()) + 1);
}

// True means that the entry exists, even if it was chosen already and the parent therefore hears
// nothing.
bool ComboBox::Choose(int index, bool) {
    if (index < 0 || index >= static_cast<int>(m_items.size())) return false;
    Change(index);
    return true;
}

void ComboBox::Change(int choice) {
    if (choice == m_choice) return;
    m_choice = choice;
    Redraw();
    // The parent comes last, so that it finds the new choice if it answers with CB_GETCURSEL.
    TellParent(CBN_SELCHANGE);
}

void ComboBox::OpenList() {
    if (m_hwndList) return;
    // Esc returns to this choice, however far the arrow keys have moved it while the list was
    // open.
    m_choiceBefore = m_choice;
    m_hwndList = OpenDropList(m_hwnd);
    if (m_hwndList) SendMessageW(m_hwndList, LB_SETCURSEL, m_choice, 0);
    Redraw();
}

void ComboBox::CloseList() {
    if (!m_hwndList) return;
    // The handle is cleared before the window is destroyed, so a call that comes back here
    // meanwhile returns at once.
    const HWND list = std::exchange(m_hwndList, nullptr);
    if (GetCapture() == list) ReleaseCapture();
    DestroyWindow(list);
    Redraw();
}

void ComboBox::OnPress(POINT, HeldKeys) {
    ReleaseCapture();   // the list takes the pointer
    m_hwndList ? CloseList() : OpenList();
}

void ComboBox::OnKey(WORD key, HeldKeys keys) {
    if (key == VK_F4 || (keys.alt && (key == VK_UP || key == VK_DOWN))) return m_hwndList ? CloseList() : OpenList();
    if (m_hwndList && (key == VK_RETURN || key == VK_ESCAPE)) {
        CloseList();
        // Change stays silent if the choice is still the one from before the list was opened.
        if (key == VK_ESCAPE) Change(m_choiceBefore);
        return;
    }
    // Without entries this is -1; Up and Home then ask for entry 0, which Choose refuses. With
    // entries but no choice, both Up and Down lead to entry 0.
    const int last = static_cast<int>(m_items.size()) - 1;
    int choice = m_choice;
    if (key == VK_UP || key == VK_LEFT) choice = std::max(m_choice - 1, 0);
    if (key == VK_DOWN || key == VK_RIGHT) choice = std::min(m_choice + 1, last);
    if (key == VK_HOME || key == VK_PRIOR) choice = 0;
    if (key == VK_END || key == VK_NEXT) choice = last;
    if (choice != m_choice) Choose(choice, false);
    if (m_hwndList) SendMessageW(m_hwndList, LB_SETCURSEL, m_choice, 0);
}

// The next entry that begins with the letter.
void ComboBox::FindTyped(char16_t character) {
    const int count = static_cast<int>(m_items.size());
    if (character <= u' ') return;
    // The search starts behind the choice and wraps round to end at the choice itself: with 4
    // entries and choice 2 it looks at 3, 0, 1, 2. Without a choice it starts at 0.
    for (int step = 1; step <= count; ++step) {
        const int index = (m_choice + step) % count;
        if (FoldName(m_items[index].text).starts_with(FoldName({&character, 1}))) return void(Choose(index, false));
    }
}

void ComboBox::PaintItem(const Painter& painter, const RECT& place, const Item& item, COLORREF color) const {
    painter.Text(place, item.text, color);
}

void ComboBox::PaintRow(const Painter& painter, const RECT& place, int index, COLORREF color, UINT state) const {
    // The rows of the open list are painted through here as well, so an owner who draws gets both
    // them and the closed field.
    if (!Has(CBS_OWNERDRAWFIXED)) return PaintItem(painter, place, m_items[index], color);
    ::SetTextColor(painter.GetContext(), color);
    AskForDrawing(painter, ODT_COMBOBOX, index, state, place, m_items[index].data);
}

void ComboBox::Paint(const Painter& painter) {
    const RECT client = GetClient();
    const COLORREF ground = !IsEnabled() ? look::DISABLED_FACE : m_hwndList ? look::PRESSED_FACE : look::WINDOW;
    const bool isMarked = HasFocus() || m_hwndList;
    painter.Fill(client, ground);
    painter.Frame(client, !IsEnabled() ? look::LIGHT_BORDER : isMarked ? look::HIGHLIGHT : look::BORDER);
    const RECT arrow = {client.right - Scale(ARROW_WIDTH), client.top, client.right, client.bottom};
    painter.Mark(MARK_DOWN, arrow, GetTextColor(), ground);
    if (m_choice >= 0)
        PaintRow(painter, {Scale(5), 1, arrow.left, client.bottom - 1}, m_choice, GetTextColor(), IsEnabled() ? 0 : ODS_DISABLED);
    const RECT focus = {Scale(3), Scale(3), arrow.left, client.bottom - Scale(3)};
    // While the list is open, its marked row shows where the keys act, so the field has no focus
    // rectangle.
    if (HasFocus() && !m_hwndList) DrawFocusRect(painter.GetContext(), &focus);
}

}   // namespace platform
