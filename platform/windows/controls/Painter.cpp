/*
 * Turns the drawing requests of controls into GDI fills and shapes, and their texts into cairo
 * drawing on the same device context. A Painter selects its font when made and puts the previous
 * one back at its end, so it must end before the context does. Text, Label and Paragraph all come
 * down to Line, which shortens, aligns and underlines; Clipped goes straight to Draw. Shortening
 * and breaking measure with GDI, while alignment and underline go by the laid text.
 */
#include "platform/windows/controls/Painter.h"
#include <algorithm>
#include <cmath>
#include "platform/graphics/Canvas.h"
#include "platform/host.h"
#include "platform/windows.h"

namespace {

// The points below are given in a square of this size, with y growing downwards; Mark scales them.
constexpr int MARK_SIZE = 16;
constexpr POINT CHECK[] = {{3, 8}, {7, 12}, {13, 4}};
constexpr POINT UP[] = {{4, 10}, {8, 6}, {12, 10}};
constexpr POINT DOWN[] = {{4, 6}, {8, 10}, {12, 6}};
constexpr POINT LEFT[] = {{10, 4}, {6, 8}, {10, 12}};
constexpr POINT RIGHT[] = {{6, 4}, {10, 8}, {6, 12}};

// Makes a new font from the system's menu font, which the caller has to delete.
HFONT CreateSystemFont() {
    NONCLIENTMETRICSW metrics = {};
    metrics.cbSize = sizeof metrics;
    SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    return CreateFontIndirectW(&metrics.lfMenuFont);
}

// Distance to the stretch between the points, not to the endless line: for (13, 4) and a stretch
// from (0, 0) to (10, 0), the share 1.3 is held at 1, and the result is 5. The two points must
// differ, or the division is by zero.
double DistanceToLine(double x, double y, const POINT& from, const POINT& to) {
    const double dx = to.x - from.x, dy = to.y - from.y;
    const double along = std::clamp(((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - from.x - along * dx, y - from.y - along * dy);
}

// Mixes each of the three colour bytes by itself; a share of 1 gives the colour, 0 the background.
// 200 over 100 with a share of 0.25 gives 125.
COLORREF Mix(COLORREF color, COLORREF background, double share) {
    COLORREF mixed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        // Signed, because the difference may be negative.
        const int over = color >> shift & 0xFF, under = background >> shift & 0xFF;
        mixed |= static_cast<COLORREF>(std::lround(under + (over - under) * share)) << shift;
    }
    return mixed;
}

// The text of a label without its access key marks: "&File" becomes "File" with key 0, and "A &&
// B" becomes "A & B" without a key.
struct PlainLabel {
    std::u16string text;
    int accessKey = -1;   // index of the underlined character

    explicit PlainLabel(std::u16string_view label) {
        for (std::size_t index = 0; index < label.size(); ++index) {
            // Steps over the mark, so that the next line adds the character behind it. A second
            // mark is taken as a plain character, and one at the very end is dropped. With several
            // keys the last one counts.
            if (label[index] == u'&' && ++index < label.size() && label[index] != u'&') accessKey = static_cast<int>(text.size());
            if (index < label.size()) text += label[index];
        }
    }
};

// East Asian texts have no blanks to break at.
bool MayBreakBefore(char16_t character) { return character >= 0x2E80 && character < 0xD800; }

}   // namespace

namespace platform {

const MarkPoints MARK_CHECK = CHECK, MARK_UP = UP, MARK_DOWN = DOWN, MARK_LEFT = LEFT, MARK_RIGHT = RIGHT;

// At 144 dpi, 6 becomes 9.
int Scale(int pixelsAt96Dpi) { return MulDiv(pixelsAt96Dpi, host::Settings().dpi, 96); }

Painter::Painter(HDC hdc, HFONT hFont) : m_hdc(hdc) {
    // m_systemFont is set only for a font made here, so the destructor never deletes the caller's.
    if (!hFont) hFont = m_systemFont = CreateSystemFont();
    m_previousFont = SelectObject(m_hdc, hFont);
    SetBkMode(m_hdc, TRANSPARENT);
    SIZE size = {};
    // The height is that of the font's line, not of the letter. If measuring fails, a usual height
    // stands in.
    m_lineHeight = GetTextExtentPoint32W(m_hdc, u"X", 1, &size) ? size.cy : Scale(16);
}

Painter::~Painter() {
    // The font must leave the context first, since GDI doesn't delete one that is still selected.
    SelectObject(m_hdc, m_previousFont);
    if (m_systemFont) DeleteObject(m_systemFont);
}

void Painter::Fill(const RECT& place, COLORREF color) const {
    // Empty and inverted places come up when frames or cells get very small; they paint nothing.
    if (place.right <= place.left || place.bottom <= place.top) return;
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(m_hdc, &place, brush);
    DeleteObject(brush);
}

void Painter::Frame(const RECT& place, COLORREF color, int width) const {
    Fill({place.left, place.top, place.right, place.top + width}, color);
    Fill({place.left, place.bottom - width, place.right, place.bottom}, color);
    // The sides run between the top and bottom strips, so that no corner is filled twice.
    Fill({place.left, place.top + width, place.left + width, place.bottom - width}, color);
    Fill({place.right - width, place.top + width, place.right, place.bottom - width}, color);
}

void Painter::Disc(const RECT& place, COLORREF fill, COLORREF border) const {
    const HBRUSH brush = CreateSolidBrush(fill);
    const HPEN pen = CreatePen(PS_SOLID, 1, border);
    const HGDIOBJ previousBrush = SelectObject(m_hdc, brush), previousPen = SelectObject(m_hdc, pen);
    // Corners as large as the place itself turn the rectangle into an ellipse.
    RoundRect(m_hdc, place.left, place.top, place.right, place.bottom, place.right - place.left, place.bottom - place.top);
    SelectObject(m_hdc, previousBrush);
    SelectObject(m_hdc, previousPen);
    DeleteObject(brush);
    DeleteObject(pen);
}

// Goes over the pixels of the scaled square and colours each by how near its centre lies to the
// mark's line, which gives smooth edges at any resolution.
void Painter::Mark(MarkPoints mark, const RECT& place, COLORREF color, COLORREF background) const {
    const int size = Scale(MARK_SIZE);
    const int left = (place.left + place.right - size) / 2, top = (place.top + place.bottom - size) / 2;
    const double unit = static_cast<double>(size) / MARK_SIZE;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            double distance = size;
            // Measured in the units of the points, then turned back into pixels.
            for (std::size_t index = 1; index < mark.size(); ++index)
                distance = std::min(distance, DistanceToLine((x + 0.5) / unit, (y + 0.5) / unit, mark[index - 1], mark[index]) * unit);
            // Full within the line, then fading over one pixel: at 96 dpi a distance up to 0.1
            // covers fully, 0.6 covers half, and from 1.1 on nothing is drawn.
            const double cover = std::clamp(0.6 * unit + 0.5 - distance, 0.0, 1.0);
            // The background is taken from the caller and not read from the context, so it must
            // match what lies under the mark.
            if (cover > 0) Fill({left + x, top + y, left + x + 1, top + y + 1}, Mix(color, background, cover));
        }
}

void Painter::Picture(HBITMAP bitmap, int x, int y) const {
    BITMAP size = {};
    // A null handle, or one that isn't a bitmap, draws nothing.
    if (!bitmap || !GetObjectW(bitmap, sizeof size, &size)) return;
    const HDC source = CreateCompatibleDC(m_hdc);
    const HGDIOBJ previous = SelectObject(source, bitmap);
    BitBlt(m_hdc, x, y, size.bmWidth, size.bmHeight, source, 0, 0, SRCCOPY);
    // The bitmap leaves the context before that is deleted, so that it can be selected elsewhere
    // again.
    SelectObject(source, previous);
    DeleteDC(source);
}

LaidText Painter::Lay(std::u16string_view text, Reading reading) const {
    const auto context = FindContext(m_hdc);
    // Without a known context the stock font is used, so measuring still gives an answer.
    return {context ? *context->font : *DeviceContext::StockFont(), text, reading};
}

void Painter::Draw(const LaidText& text, POINT corner, COLORREF color, const RECT* clip) const {
    const auto context = FindContext(m_hdc);
    if (!context || !text.IsValid()) return;
    Canvas canvas(*context);
    cairo_t* const cairo = canvas.GetCairo();
    // Set before the origin moves, because the clip is given in the coordinates of the context.
    if (clip) {
        cairo_rectangle(cairo, clip->left, clip->top, clip->right - clip->left, clip->bottom - clip->top);
        cairo_clip(cairo);
    }
    text.MoveOriginTo(cairo, corner);
    canvas.SetColor(color);
    text.Draw(cairo);
}

void Painter::Clipped(const RECT& place, std::u16string_view text, COLORREF color, LONG hidden, Reading reading) const {
    // With a place starting at 10 and 40 pixels hidden, the text starts at -30, and the clip cuts
    // off what lies before 10.
    Draw(Lay(text, reading), {place.left - hidden, place.top}, color, &place);
}

std::vector<CharacterPlace> Painter::GetPlaces(std::u16string_view text) const { return Lay(text, Reading::BY_TEXT).GetPlaces(); }

int Painter::GetWidth(std::u16string_view text) const {
    SIZE size = {};
    if (!text.empty()) GetTextExtentPoint32W(m_hdc, text.data(), static_cast<int>(text.size()), &size);
    return size.cx;
}

int Painter::GetLabelWidth(std::u16string_view text) const { return GetWidth(PlainLabel(text).text); }

std::u16string Painter::Shorten(std::u16string_view text, int width) const {
    if (GetWidth(text) <= width) return std::u16string(text);
    // May be negative in a narrow place; then the text is used up and only the dots remain.
    const int room = width - GetWidth(u"...");
    while (!text.empty() && GetWidth(text) > room) text.remove_suffix(1);
    return std::u16string(text) + u"...";
}

void Painter::Line(const RECT& place, std::u16string_view text, int accessKey, COLORREF color, UINT align, Reading reading) const {
    const LaidText shown = Lay(Shorten(text, place.right - place.left), reading);
    int x = place.left;
    if (align & DT_CENTER) x = (place.left + place.right - shown.GetWidth()) / 2;
    // Tested last, so DT_RIGHT wins if both are given.
    if (align & DT_RIGHT) x = place.right - shown.GetWidth();
    // A line of 16 in a place 30 high starts 7 below its top.
    const int y = (place.top + place.bottom - m_lineHeight) / 2;
    Draw(shown, {x, y}, color);
    // No key is given as -1, and a key behind the end of the shortened text gets no underline.
    if (accessKey < 0 || accessKey >= static_cast<int>(shown.GetPlaces().size())) return;
    const CharacterPlace& key = shown.GetPlaces()[accessKey];
    // For a line of 16, the underline lies 14 below its top.
    const int underline = y + m_lineHeight * 7 / 8;
    Fill({x + key.GetLeft(), underline, x + key.GetRight(), underline + 1}, color);
}

void Painter::Text(const RECT& place, std::u16string_view text, COLORREF color, UINT align) const {
    Line(place, text, -1, color, align, Reading::BY_TEXT);
}

void Painter::Label(const RECT& place, std::u16string_view text, COLORREF color, UINT align) const {
    const PlainLabel label(text);
    Line(place, label.text, label.accessKey, color, align, Reading::BY_TEXT);
}

void Painter::Paragraph(const RECT& place, std::u16string_view text, COLORREF color, UINT align) const {
    const PlainLabel label(text);
    RECT line = {place.left, place.top, place.right, place.top + m_lineHeight};
    // The parts are views into label.text, so the label must outlive them, and a part's start
    // follows from the two pointers.
    for (const std::u16string_view part : BreakLines(label.text, place.right - place.left)) {
        const int start = static_cast<int>(part.data() - label.text.data());
        // The key belongs to one part at most and is counted from that part's start: key 12 in a
        // part starting at 10 becomes 2.
        const bool hasKey = label.accessKey >= start && label.accessKey < start + static_cast<int>(part.size());
        // The reading is looked up in the whole text at the part's start, not in the part alone.
        Line(line, part, hasKey ? label.accessKey - start : -1, color, align, FindReading(label.text, start));
        line.top += m_lineHeight;
        line.bottom += m_lineHeight;
    }
}

// Breaks at line ends and, given a width, at the last blank or East Asian character before the
// text gets too wide. The lines are views into the text and hold only as long as it does.
std::vector<std::u16string_view> Painter::BreakLines(std::u16string_view text, int width) const {
    std::vector<std::u16string_view> lines;
    std::size_t start = 0, lastBreak = 0;
    for (std::size_t index = 0; index < text.size(); ++index) {
        if (text[index] == u'\n') {
            std::u16string_view line = text.substr(start, index - start);
            // Lets line ends of two characters count like those of one.
            if (line.ends_with(u'\r')) line.remove_suffix(1);
            lines.push_back(line);
            start = index + 1;
            continue;
        }
        if (text[index] == u' ' || MayBreakBefore(text[index])) lastBreak = index;
        // A blank never makes a line too long by itself, so blanks may hang over the edge.
        const bool isTooLong = width > 0 && text[index] != u' ' && GetWidth(text.substr(start, index + 1 - start)) > width;
        // A break at or before the line's start is of no use; a word wider than the place
        // therefore stays whole until a later break.
        if (!isTooLong || lastBreak <= start) continue;
        lines.push_back(text.substr(start, lastBreak - start));
        // The blank at the break belongs to neither line: if "ab cd" gets too wide at the d, the
        // lines are "ab" and "cd".
        start = text[lastBreak] == u' ' ? lastBreak + 1 : lastBreak;
    }
    // An empty text still gives one empty line, but a line end at the very end adds none.
    if (start < text.size() || lines.empty()) lines.push_back(text.substr(start));
    return lines;
}

}   // namespace platform
