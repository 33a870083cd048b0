/*
 * Keeps a row of column headings, paints them and turns mouse input into notifications for the
 * parent window. The columns lie in one vector, and their positions aren't stored but summed from
 * the widths whenever painting or hit testing asks. A press picks either an edge to drag or a
 * heading to push down, a move resizes the dragged column, and the release ends both and may
 * report a click. Messages read and write the same columns through HDITEMW, whose mask says which
 * fields count.
 */
#include "platform/windows/controls/Header.h"
#include <algorithm>
#include <cstdlib>
#include <utility>

namespace platform {

namespace {

constexpr int MARK_WIDTH = 16, MIN_WIDTH = 8, EDGE = 4;

const RegisterControlClass g_class{WC_HEADER, ControlProcedure<Header>};

}   // namespace

LRESULT Header::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case HDM_GETITEMCOUNT:
            return static_cast<LRESULT>(m_columns.size());
        case HDM_GETITEMW:
            return GetItem(wParam, *reinterpret_cast<HDITEMW*>(lParam));
        case HDM_SETITEMW:
            return SetItem(wParam, *reinterpret_cast<const HDITEMW*>(lParam));
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

int Header::Insert(int index, Column column) {
    // With three columns, 10 becomes 3 and appends, while -5 becomes 0. The place really used is
    // what the caller gets back.
    const int place = std::clamp(index, 0, static_cast<int>(m_columns.size()));
    m_columns.insert(m_columns.begin() + place, std::move(column));
    Redraw();
    return place;
}

bool Header::GetItem(WPARAM index, HDITEMW& item) const {
    // WPARAM is unsigned, so a negative index arrives as a huge one and fails this test too.
    if (index >= m_columns.size()) return false;
    const Column& column = m_columns[index];
    if (item.mask & HDI_WIDTH) item.cxy = column.width;
    if (item.mask & HDI_FORMAT) item.fmt = column.format;
    if (item.mask & HDI_LPARAM) item.lParam = column.data;
    if (item.mask & HDI_BITMAP) item.hbm = column.bitmap;
    if (item.mask & HDI_TEXT) CopyText(column.text, item.pszText, item.cchTextMax);
    return true;
}

bool Header::SetItem(WPARAM index, const HDITEMW& item) {
    if (index >= m_columns.size()) return false;
    Column& column = m_columns[index];
    if (item.mask & HDI_WIDTH) column.width = std::max(item.cxy, 0);
    if (item.mask & HDI_FORMAT) column.format = item.fmt;
    if (item.mask & HDI_LPARAM) column.data = item.lParam;
    if (item.mask & HDI_BITMAP) column.bitmap = item.hbm;
    // A null pszText keeps the old text, as a string can't be assigned from a null pointer.
    if (item.mask & HDI_TEXT && item.pszText) column.text = item.pszText;
    Redraw();
    Tell(HDN_ITEMCHANGEDW, static_cast<int>(index));
    return true;
}

// The index must be valid. Widths of 50, 30 and 40 put column 2 at 80 to 120.
RECT Header::GetPlace(int index) const {
    int left = 0;
    for (int before = 0; before < index; ++before) left += m_columns[before].width;
    return {left, 0, left + m_columns[index].width, GetClient().bottom};
}

int Header::GetColumnAt(int x) const {
    for (int index = 0; index < static_cast<int>(m_columns.size()); ++index)
        if (const RECT place = GetPlace(index); x >= place.left && x < place.right) return index;
    return -1;
}

// Searches from the right, so that a column of width 0 can be pulled open again: with widths 50
// and 0 both edges lie at 50, and column 1 is found first.
int Header::GetEdgeAt(int x) const {
    for (int index = static_cast<int>(m_columns.size()) - 1; index >= 0; --index)
        if (std::abs(GetPlace(index).right - x) <= Scale(EDGE)) return index;
    return -1;
}

void Header::OnPress(POINT point, HeldKeys) {
    m_dragged = GetEdgeAt(point.x);
    // An edge wins over the heading below it, so at most one of m_dragged and m_pressed is set
    // after a press.
    m_pressed = m_dragged < 0 ? GetColumnAt(point.x) : -1;
    Redraw();
}

void Header::OnMove(POINT point, bool isPressed) {
    if (!isPressed || m_dragged < 0) return;
    // The left side depends only on the columns before, so it stays put during the drag. With it
    // at 80, a mouse at 130 gives a width of 50, and one at 60 gives the minimum instead of -20.
    m_columns[m_dragged].width = std::max<int>(point.x - GetPlace(m_dragged).left, Scale(MIN_WIDTH));
    Redraw();
    Tell(HDN_ITEMCHANGEDW, m_dragged);
}

void Header::OnRelease(POINT point) {
    m_dragged = -1;
    // Reset before the redraw and the notification, so the heading is painted as released and the
    // parent's handler finds no press pending. After a drag this is -1, so no click follows.
    const int pressed = std::exchange(m_pressed, -1);
    Redraw();
    if (pressed >= 0 && Contains(GetPlace(pressed), point)) Tell(HDN_ITEMCLICKW, pressed);
}

void Header::Tell(UINT code, int index) const {
    // Only the index travels. The item pointer stays null, so a parent that wants the new width
    // has to ask with HDM_GETITEMW.
    NMHEADERW notification = {{}, index, 0, nullptr};
    NotifyParent(notification.hdr, code);
}

void Header::PaintSortMark(const Painter& painter, const Column& column, const RECT& place) const {
    if (column.format & HDF_SORTUP) painter.Mark(MARK_UP, place, look::GREY_TEXT, look::WINDOW);
    if (column.format & HDF_SORTDOWN) painter.Mark(MARK_DOWN, place, look::GREY_TEXT, look::WINDOW);
    if (column.format & HDF_BITMAP) painter.Picture(column.bitmap, place.left, place.top + Scale(6));
}

void Header::Paint(const Painter& painter) {
    const RECT client = GetClient();
    painter.Fill(client, look::WINDOW);
    painter.Fill({client.left, client.bottom - 1, client.right, client.bottom}, look::LIGHT_BORDER);
    for (int index = 0; index < static_cast<int>(m_columns.size()); ++index) {
        const Column& column = m_columns[index];
        const RECT place = GetPlace(index);
        if (index == m_pressed) painter.Fill({place.left, place.top, place.right, place.bottom - 1}, look::PRESSED_FACE);
        const bool isMarked = column.format & (HDF_SORTUP | HDF_SORTDOWN | HDF_BITMAP);
        // Unscaled, a column ending at 100 has its text end at 96, or at 80 if a mark needs the
        // room.
        const int textEnd = place.right - Scale(4) - (isMarked ? Scale(MARK_WIDTH) : 0);
        painter.Text({place.left + Scale(6), place.top, textEnd, place.bottom - 1}, column.text, look::TEXT_COLOR);
        if (isMarked) PaintSortMark(painter, column, {textEnd, place.top, place.right, place.bottom - 1});
        painter.Fill({place.right - 1, place.top, place.right, place.bottom}, look::LIGHT_BORDER);
    }
}

}   // namespace platform
