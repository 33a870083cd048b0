// What outlines and fills shapes. Not for the driver.
#pragma once
#include <algorithm>
#include "platform/graphics/GdiObject.h"

namespace platform {

// Doesn't change once made. A width below 1 becomes 1, so the shapes can rely on a line that has
// some width.
class Pen : public GdiObject {
public:
    Pen(int width, COLORREF color) : m_width(std::max(width, 1)), m_color(color) {}
    const char* GetName() const override { return "a pen"; }
    int GetWidth() const { return m_width; }
    COLORREF GetColor() const { return m_color; }

private:
    const int m_width;
    const COLORREF m_color;
};

// An invisible brush is still a proper object that can be selected, but fills leave it out and its
// colour has no effect.
class Brush : public GdiObject {
public:
    explicit Brush(COLORREF color, bool isVisible = true) : m_color(color), m_isVisible(isVisible) {}
    const char* GetName() const override { return "a brush"; }
    COLORREF GetColor() const { return m_color; }
    bool IsVisible() const { return m_isVisible; }

private:
    const COLORREF m_color;
    const bool m_isVisible;
};

}   // namespace platform
