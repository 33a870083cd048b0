// A scroll bar of a list, drawn by the list itself: a vertical one counts in rows, a horizontal one in pixels.
#pragma once
#include "platform/windows/controls/Painter.h"

namespace platform {

class ScrollBar {
public:
    enum class Direction { Vertical, Horizontal };
    explicit ScrollBar(Direction direction, int arrowStep = 1) : m_isHorizontal(direction == Direction::Horizontal), m_step(arrowStep) {}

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
    // All is reckoned as for a vertical bar; a horizontal one is laid over its diagonal.
    RECT Turn(const RECT& place) const;
    POINT Turn(POINT point) const;
    RECT GetThumb(const RECT& place) const;   // turned, like the place

    const bool m_isHorizontal;
    const int m_step;
    int m_rows = 0, m_page = 1, m_top = 0;
    bool m_isDragged = false;
    int m_grip = 0;   // where in the thumb it was taken
};

}   // namespace platform
