#include "platform/windows/controls/ScrollBar.h"
#include <algorithm>
#include "platform/windows/Look.h"

namespace platform {

void ScrollBar::SetRange(int rows, int fullyVisible) {
    m_rows = rows;
    m_page = std::max(fullyVisible, 1);
    ScrollTo(m_top);
}

void ScrollBar::ScrollTo(int top) { m_top = std::clamp(top, 0, std::max(m_rows - m_page, 0)); }

void ScrollBar::Show(int row) {
    if (row < m_top) ScrollTo(row);
    if (row >= m_top + m_page) ScrollTo(row - m_page + 1);
}

// Between the two arrows, which are as high as the bar is wide.
RECT ScrollBar::GetThumb(const RECT& place) const {
    const int arrow = GetWidth(), track = std::max<int>(place.bottom - place.top - 2 * arrow, 0);
    const int height = std::clamp(MulDiv(track, m_page, std::max(m_rows, 1)), std::min(Scale(16), track), track);
    const int top = place.top + arrow + MulDiv(track - height, m_top, std::max(m_rows - m_page, 1));
    return {place.left, top, place.right, top + height};
}

void ScrollBar::Paint(const Painter& painter, const RECT& place) const {
    painter.Fill(place, look::SCROLL_TRACK);
    painter.Mark(MARK_UP, {place.left, place.top, place.right, place.top + GetWidth()}, look::GREY_TEXT, look::SCROLL_TRACK);
    painter.Mark(MARK_DOWN, {place.left, place.bottom - GetWidth(), place.right, place.bottom}, look::GREY_TEXT, look::SCROLL_TRACK);
    RECT thumb = GetThumb(place);
    thumb.left += Scale(3);
    thumb.right -= Scale(3);
    painter.Fill(thumb, m_isDragged ? look::BORDER : look::SCROLL_THUMB);
}

void ScrollBar::Press(const RECT& place, POINT point) {
    const RECT thumb = GetThumb(place);
    if (point.y < place.top + GetWidth()) return ScrollTo(m_top - 1);
    if (point.y >= place.bottom - GetWidth()) return ScrollTo(m_top + 1);
    if (point.y < thumb.top) return ScrollTo(m_top - m_page);
    if (point.y >= thumb.bottom) return ScrollTo(m_top + m_page);
    m_isDragged = true;
    m_grip = point.y - thumb.top;
}

void ScrollBar::Drag(const RECT& place, POINT point) {
    if (!m_isDragged) return;
    const RECT thumb = GetThumb(place);
    const int track = place.bottom - place.top - 2 * GetWidth() - (thumb.bottom - thumb.top);
    if (track > 0) ScrollTo(MulDiv(point.y - m_grip - place.top - GetWidth(), m_rows - m_page, track));
}

}   // namespace platform
