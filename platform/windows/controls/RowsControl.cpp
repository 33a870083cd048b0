/*
 * Scrolls, paints and chooses among rows of equal height, while derived classes supply the rows
 * and keep their state. Presses, keys, typed letters and Choose lead to ChooseRow, which works out
 * the new choice, hands it to the rows through SetStates and then calls OnChosen. The caret and
 * the anchor of a range are kept here, the scroll position in m_scrollBar. RowsChanged has to run
 * after the number, height or place of the rows changes, because the bar's range is computed
 * nowhere else.
 */
#include "platform/windows/controls/RowsControl.h"
#include <algorithm>

namespace platform {

namespace {

constexpr int WHEEL_STEP = 120, ROWS_A_STEP = 3;
constexpr auto TYPING_PAUSE = std::chrono::seconds(1);

}   // namespace

LRESULT RowsControl::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_SIZE:
        case WM_SETFONT: {
            const LRESULT result = Control::OnMessage(uMessage, wParam, lParam);
            // Zero makes GetLineHeight measure anew. It is set before RowsChanged, which asks for
            // the row height, and that may rest on the line height.
            m_lineHeight = 0;
            return RowsChanged(), result;
        }
        case WM_VSCROLL:
            return OnScroll(LOWORD(wParam)), 0;
        case WM_MOUSEWHEEL:
            // A positive delta turns the wheel away from the user and so scrolls up: 120 moves
            // three rows. Multiplying first lets a finer delta of 40 still move one row.
            m_scrollBar.ScrollTo(GetTopRow() - static_cast<SHORT>(HIWORD(wParam)) * ROWS_A_STEP / WHEEL_STEP);
            return Redraw(), 0;
        case WM_CHAR:
            return FindTyped(static_cast<char16_t>(wParam)), 0;
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

int RowsControl::GetLineHeight() const {
    if (m_lineHeight == 0) m_lineHeight = MeasuringPainter(GetFont())->GetLineHeight();
    return m_lineHeight;
}

void RowsControl::RowsChanged() {
    const RECT place = GetRowsPlace();
    // A row that shows only in part doesn't count: a place 100 high with rows of 18 has a page of
    // 5.
    m_scrollBar.SetRange(GetRowCount(), static_cast<int>(place.bottom - place.top) / std::max(GetRowHeight(), 1));
    Redraw();
}

RECT RowsControl::GetBarPlace() const {
    RECT place = GetRowsPlace();
    // Without a bar this is an empty rectangle at the right edge, so GetRowPlace can end the rows
    // at its left side in both cases.
    place.left = m_scrollBar.IsNeeded() && MayScroll() ? std::max(place.left, place.right - ScrollBar::GetWidth()) : place.right;
    return place;
}

void RowsControl::OnScroll(int command) {
    const int top = GetTopRow(), page = GetPage();
    switch (command) {
        case SB_LINEUP:
            m_scrollBar.ScrollTo(top - 1);
            break;
        case SB_LINEDOWN:
            m_scrollBar.ScrollTo(top + 1);
            break;
        case SB_PAGEUP:
            m_scrollBar.ScrollTo(top - page);
            break;
        case SB_PAGEDOWN:
            m_scrollBar.ScrollTo(top + page);
            break;
        case SB_TOP:
            m_scrollBar.ScrollTo(0);
            break;
        case SB_BOTTOM:
            // This lies beyond the last possible top; ScrollTo cuts it back to the last full page.
            m_scrollBar.ScrollTo(GetRowCount());
            break;
    }
    Redraw();
}

void RowsControl::ShowRow(int row) {
    if (row < 0 || row >= GetRowCount()) return;
    m_scrollBar.Show(row);
    Redraw();
}

RECT RowsControl::GetRowPlace(int row) const {
    const RECT place = GetRowsPlace();
    const int height = GetRowHeight(), top = place.top + (row - GetTopRow()) * height;
    return {place.left, top, GetBarPlace().left, top + height};
}

int RowsControl::GetRowAt(POINT point) const {
    const RECT place = GetRowsPlace();
    if (!Contains(place, point) || Contains(GetBarPlace(), point)) return -1;
    const int row = GetTopRow() + (point.y - place.top) / std::max(GetRowHeight(), 1);
    return row < GetRowCount() ? row : -1;
}

void RowsControl::Paint(const Painter& painter) {
    const RECT place = GetRowsPlace(), bar = GetBarPlace();
    painter.Fill(place, IsEnabled() ? look::WINDOW : look::FACE);
    for (int row = GetTopRow(); row < GetRowCount(); ++row) {
        const RECT rowPlace = GetRowPlace(row);
        // A last row that is cut off by the lower edge is still painted; the loop ends at the
        // first one that starts below it.
        if (rowPlace.top >= place.bottom) break;
        PaintRow(painter, row, rowPlace);
    }
    if (bar.left < bar.right) m_scrollBar.Paint(painter, bar);
}

void RowsControl::OnPress(POINT point, HeldKeys keys) {
    const RECT bar = GetBarPlace();
    // Remembered until the release, so that a drag goes on when the pointer slips off the bar.
    m_isBarPressed = Contains(bar, point);
    if (!m_isBarPressed) return OnRowPress(GetRowAt(point), point, keys);
    m_scrollBar.Press(bar, point);
    Redraw();
}

void RowsControl::OnMove(POINT point, bool isPressed) {
    if (!m_isBarPressed || !isPressed) return;
    m_scrollBar.Drag(GetBarPlace(), point);
    Redraw();
}

void RowsControl::OnRelease(POINT) {
    if (!m_isBarPressed) return;
    m_isBarPressed = false;
    m_scrollBar.Release();
    Redraw();
}

void RowsControl::OnRowPress(int row, POINT, HeldKeys keys) {
    if (row >= 0) ChooseRow(row, keys);
}

bool RowsControl::Choose(int row, bool add) {
    if (row < 0 || row >= GetRowCount()) return false;
    ChooseRow(row, {false, add});
    return true;
}

void RowsControl::ChooseRow(int row, HeldKeys keys) {
    // Shift wins over Control when both are held, and neither counts where a single row may be
    // chosen.
    const bool isMany = HasManyChosen(), isRange = isMany && keys.shift, isAdded = isMany && keys.control && !isRange;
    // A range keeps its anchor: after a click on row 3, Shift with row 7 chooses 3 to 7, and Shift
    // with row 1 then chooses 1 to 3.
    if (!isRange || m_anchor < 0) m_anchor = row;
    const int first = std::min(m_anchor, row), last = std::max(m_anchor, row);
    // Read before SetStates changes the row, since the answer must hold for both of its passes.
    const bool turnsOff = isAdded && IsChosen(row);
    SetStates(
        [=, this](int each) {
            if (each >= first && each <= last) return !turnsOff;
            return isAdded && IsChosen(each);
        },
        row);
    ShowRow(row);
    OnChosen();
}

// Rows that lose something come first: nobody who is told of them sees the old choice beside the new one.
void RowsControl::SetStates(const std::function<bool(int row)>& isChosen, int caretRow) {
    m_caretRow = caretRow;
    for (const bool isGain : {false, true})
        for (int row = 0; row < GetRowCount(); ++row) {
            const bool willBeChosen = isChosen(row);
            // The first pass also takes the rows whose choice stays as it is, so that the caret is
            // taken from its old row there too.
            if ((willBeChosen && !IsChosen(row)) == isGain) SetRowState(row, willBeChosen, row == caretRow);
        }
    Redraw();
}

void RowsControl::MoveCaret(int row, HeldKeys keys) {
    if (GetRowCount() == 0) return;
    // With no caret yet, at -1, Down gives row 0 and so does Up.
    row = std::clamp(row, 0, GetRowCount() - 1);
    if (!HasManyChosen() || !keys.control) return ChooseRow(row, {keys.shift});
    // Control moves the caret alone: each row keeps its choice and OnChosen isn't called.
    SetStates([this](int each) { return IsChosen(each); }, row);
    ShowRow(row);
}

void RowsControl::OnKey(WORD key, HeldKeys keys) {
    switch (key) {
        case VK_UP:
            return MoveCaret(m_caretRow - 1, keys);
        case VK_DOWN:
            return MoveCaret(m_caretRow + 1, keys);
        case VK_PRIOR:
            return MoveCaret(m_caretRow - GetPage(), keys);
        case VK_NEXT:
            return MoveCaret(m_caretRow + GetPage(), keys);
        case VK_HOME:
            return MoveCaret(0, keys);
        case VK_END:
            return MoveCaret(GetRowCount() - 1, keys);
        case VK_SPACE:
            // With Control this switches the caret's row on or off, which completes moving the
            // caret with Control held.
            if (HasManyChosen() && m_caretRow >= 0) ChooseRow(m_caretRow, keys);
            return;
    }
}

// Letters typed without a pause make one beginning; the same letter again goes to the next such row.
void RowsControl::FindTyped(char16_t character) {
    if (character <= u' ' || GetRowCount() == 0) return;
    const auto now = std::chrono::steady_clock::now();
    if (now - m_typedAt > TYPING_PAUSE || m_typed == std::u16string(1, character)) m_typed.clear();
    m_typedAt = now;
    m_typed += character;
    // A single letter starts after the caret's row and comes back to it last; a longer beginning
    // starts at that row, so the choice stays while it still fits.
    const int start = m_typed.size() == 1 ? m_caretRow + 1 : std::max(m_caretRow, 0);
    for (int step = 0; step < GetRowCount(); ++step) {
        const int row = (start + step) % GetRowCount();
        if (FoldName(GetRowText(row)).starts_with(FoldName(m_typed))) return ChooseRow(row, {});
    }
}

}   // namespace platform
