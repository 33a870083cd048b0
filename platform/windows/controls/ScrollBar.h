// The vertical scroll bar of a list, drawn by the list itself. It counts in rows.
#pragma once
#include "platform/windows/controls/Painter.h"

namespace platform {

class ScrollBar {
public:
    void SetRange(int rows, int fullyVisible);
    int GetTop() const { return m_top; }   // the first visible row
    int GetPage() const { return m_page; }
    void ScrollTo(int top);
    void Show(int row);   // scrolls as little as that needs
    bool IsNeeded() const { return m_rows > m_page; }

    static int GetWidth() { return Scale(15); }
    void Paint(const Painter& painter, const RECT& place) const;
    void Press(const RECT& place, POINT point);
    void Drag(const RECT& place, POINT point);
    void Release() { m_isDragged = false; }

private:
    RECT GetThumb(const RECT& place) const;

    int m_rows = 0, m_page = 1, m_top = 0;
    bool m_isDragged = false;
    int m_grip = 0;   // where in the thumb it was taken
};

}   // namespace platform
