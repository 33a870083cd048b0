/*
 * Keeps the first visible row within its range and converts between that row and the thumb's
 * place. Changes of position go through ScrollTo, which relies on the row count and page from
 * SetRange. A Press on the thumb starts a drag that Drag follows until Release; elsewhere it
 * scrolls at once.
 */
#include "platform/windows/controls/ScrollBar.h"
#include <algorithm>
#include "platform/windows/Look.h"

namespace platform {

void ScrollBar::SetRange(int rows, int fullyVisible) {
    m_rows = rows;
    m_page = std::max(fullyVisible, 1);
    // Clamps the old position again, as fewer rows or a larger page may have put it out of range.
    ScrollTo(m_top);
}

void ScrollBar::ScrollTo(int top) { m_top = std::clamp(top, 0, std::max(m_rows - m_page, 0)); }

void ScrollBar::Show(int row) {
    if (row < m_top) ScrollTo(row);
    // With a page of 5, row 12 gives top 8, so that it becomes the last full row.
    if (row >= m_top + m_page) ScrollTo(row - m_page + 1);
}

// Swapping the axes twice restores them, so the same function turns a place there and back.
RECT ScrollBar::Turn(const RECT& place) const { return m_isHorizontal ? RECT{place.top, place.left, place.bottom, place.right} : place; }

POINT ScrollBar::Turn(POINT point) const { return m_isHorizontal ? POINT{point.y, point.x} : point; }

// Between the two arrows, which are as high as the bar is wide.
RECT ScrollBar::GetThumb(const RECT& place) const {
    const int arrow = GetWidth(), track = std::max<int>(place.bottom - place.top - 2 * arrow, 0);
    // A track of 200 with 10 of 50 rows visible gives a thumb of 40. The lower bound keeps it
    // large enough to grasp, but never larger than the track.
    const int height = std::clamp(MulDiv(track, m_page, std::max(m_rows, 1)), std::min(Scale(16), track), track);
    const int top = place.top + arrow + MulDiv(track - height, m_top, std::max(m_rows - m_page, 1));
    return {place.left, top, place.right, top + height};
}

void ScrollBar::Paint(const Painter& painter, const RECT& place) const {
    const RECT bar = Turn(place);
    const RECT start = {bar.left, bar.top, bar.right, bar.top + GetWidth()},
               end = {bar.left, bar.bottom - GetWidth(), bar.right, bar.bottom};
    painter.Fill(place, look::SCROLL_TRACK);
    painter.Mark(m_isHorizontal ? MARK_LEFT : MARK_UP, Turn(start), look::GREY_TEXT, look::SCROLL_TRACK);
    painter.Mark(m_isHorizontal ? MARK_RIGHT : MARK_DOWN, Turn(end), look::GREY_TEXT, look::SCROLL_TRACK);
    painter.Fill(Turn(Shrunk(GetThumb(bar), Scale(3), 0)), m_isDragged ? look::BORDER : look::SCROLL_THUMB);
}

void ScrollBar::Press(const RECT& place, POINT point) {
    const RECT bar = Turn(place), thumb = GetThumb(bar);
    const int at = Turn(point).y;
    if (at < bar.top + GetWidth()) return ScrollTo(m_top - m_step);
    if (at >= bar.bottom - GetWidth()) return ScrollTo(m_top + m_step);
    if (at < thumb.top) return ScrollTo(m_top - m_page);
    if (at >= thumb.bottom) return ScrollTo(m_top + m_page);
    m_isDragged = true;
    m_grip = at - thumb.top;
}

void ScrollBar::Drag(const RECT& place, POINT point) {
    if (!m_isDragged) return;
    const RECT bar = Turn(place), thumb = GetThumb(bar);
    const int track = bar.bottom - bar.top - 2 * GetWidth() - (thumb.bottom - thumb.top);
    // If the thumb has 160 pixels to move in and 40 rows lie beyond the page, 80 pixels from the
    // upper arrow give row 20.
    if (track > 0) ScrollTo(MulDiv(Turn(point).y - m_grip - bar.top - GetWidth(), m_rows - m_page, track));
}

}   // namespace platform
