// Draws a printed sheet with its pages, staples and holes.
#pragma once
#include "platform/graphics.h"
#include "settings/Settings.h"

class SheetDrawing {
public:
    explicit SheetDrawing(HDC hdc) : m_hdc(hdc) {}

    void Sheet(const Settings& settings, SIZE paper, const RECT& room) const;   // in the middle of the room
    void Box(const RECT& place, COLORREF fill, COLORREF border) const;

private:
    void Page(const RECT& place, bool bColor) const;
    void Pages(const Settings& settings, const RECT& sheet) const;
    void Staples(const Settings& settings, const RECT& sheet) const;
    void Holes(const Settings& settings, const RECT& sheet) const;
    void Fill(const RECT& place, COLORREF color) const;

    const HDC m_hdc;
};
