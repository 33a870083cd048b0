// What the controls draw with: areas, frames, one-line texts and small marks, sized for the screen's resolution.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "platform/graphics.h"
#include "platform/graphics/Font.h"

namespace platform {

int Scale(int pixelsAt96Dpi);

constexpr RECT Shrunk(const RECT& place, int x, int y) { return {place.left + x, place.top + y, place.right - x, place.bottom - y}; }

// A line through points of a square of 16 x 16.
using MarkPoints = std::span<const POINT>;
extern const MarkPoints MARK_CHECK, MARK_UP, MARK_DOWN, MARK_LEFT, MARK_RIGHT;

class Painter {
public:
    Painter(HDC hdc, HFONT hFont);   // null: the system's font
    ~Painter();
    Painter(const Painter&) = delete;

    HDC GetContext() const { return m_hdc; }

    void Fill(const RECT& place, COLORREF color) const;
    void Frame(const RECT& place, COLORREF color, int width = 1) const;
    void Disc(const RECT& place, COLORREF fill, COLORREF border) const;
    void Mark(MarkPoints mark, const RECT& place, COLORREF color, COLORREF background) const;   // in the middle of the place
    void Picture(HBITMAP bitmap, int x, int y) const;

    // Texts stand in the middle of their place's height; what is too long ends with dots. Align: DT_CENTER, DT_RIGHT or 0.
    void Text(const RECT& place, std::u16string_view text, COLORREF color, UINT align = 0) const;
    void Label(const RECT& place, std::u16string_view text, COLORREF color, UINT align = 0) const;       // underlines the access key
    void Paragraph(const RECT& place, std::u16string_view text, COLORREF color, UINT align = 0) const;   // a label of several lines
    // Cut without dots. So much of the text lies hidden to the left of the place.
    void Clipped(const RECT& place, std::u16string_view text, COLORREF color, LONG hidden = 0, Reading reading = Reading::BY_TEXT) const;

    std::vector<CharacterPlace> GetPlaces(std::u16string_view text) const;   // one for each unit of the text
    int GetWidth(std::u16string_view text) const;
    int GetLabelWidth(std::u16string_view text) const;
    int GetLineHeight() const { return m_lineHeight; }
    std::vector<std::u16string_view> BreakLines(std::u16string_view text, int width) const;   // 0: at line ends only

private:
    LaidText Lay(std::u16string_view text, Reading reading) const;
    void Draw(const LaidText& text, POINT corner, COLORREF color, const RECT* clip = nullptr) const;
    std::u16string Shorten(std::u16string_view text, int width) const;
    void Line(const RECT& place, std::u16string_view text, int accessKey, COLORREF color, UINT align, Reading reading) const;

    const HDC m_hdc;
    HFONT m_systemFont = nullptr;
    HGDIOBJ m_previousFont = nullptr;
    int m_lineHeight = 0;
};

// A painter to measure with where nothing is painted.
class MeasuringPainter {
public:
    explicit MeasuringPainter(HFONT hFont) : m_hdc(GetDC(nullptr)), m_painter(m_hdc, hFont) {}
    const Painter* operator->() const { return &m_painter; }

private:
    struct Screen {
        HDC hdc;
        explicit Screen(HDC context) : hdc(context) {}
        ~Screen() { ReleaseDC(nullptr, hdc); }
        operator HDC() const { return hdc; }
    };
    const Screen m_hdc;
    const Painter m_painter;
};

}   // namespace platform
