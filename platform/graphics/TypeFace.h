// One file of the host's fonts, opened once for all texts. Not for the driver.
#pragma once
#include <cairo.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb.h>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>
#include "platform/host.h"

namespace platform {

struct Glyph {
    unsigned long index;   // 0: the font lacks the character, and has a box for it
    double advance;        // in parts of the em square
};

// As it stands among its neighbours; in parts of the em square.
struct ShapedGlyph {
    unsigned long index;
    std::size_t character;   // the first one that it is drawn for
    double advance, x, y;    // x and y: away from its place on the line, to the right and up
};

class TypeFace {
public:
    // The nearest style of the face; for unknown faces the host's first font. Null when there are no fonts.
    static std::shared_ptr<TypeFace> Find(const host::Text& face, bool bold, bool italic);
    static std::shared_ptr<TypeFace> FindWith(char32_t character, bool bold, bool italic);   // null: no font of the host has it

    TypeFace(const host::Font& font, bool bold, bool italic);   // styles that the file lacks are made up
    ~TypeFace();
    TypeFace(const TypeFace&) = delete;
    TypeFace& operator=(const TypeFace&) = delete;

    bool IsValid() const { return m_cairoFace; }
    // In parts of the em square.
    double GetAscent() const { return InEm(m_face->ascender); }
    double GetDescent() const { return -InEm(m_face->descender); }
    double GetAverageWidth() const;
    double GetLargestWidth() const { return InEm(m_face->max_advance_width); }
    double GetUnderlinePosition() const { return -InEm(m_face->underline_position); }
    double GetUnderlineThickness() const { return InEm(m_face->underline_thickness); }
    Glyph GetGlyph(char32_t character);
    // Of letters that are written from the right, the leftmost first. They join those beside them, also in other fonts.
    std::vector<ShapedGlyph> ShapeFromRight(std::u32string_view text, std::size_t start, std::size_t length);

    using GlyphCall = void(cairo_t*, const cairo_glyph_t*, int);   // cairo_show_glyphs or cairo_glyph_path
    void Draw(cairo_t* cairo, double emPixels, const std::vector<cairo_glyph_t>& glyphs, GlyphCall* draw);
    std::vector<BYTE> GetTable(DWORD tag);   // named as in the file, first letter highest; empty: there is none

private:
    double InEm(double units) const { return units / m_face->units_per_EM; }

    std::mutex m_lock;   // the library's faces aren't made for several threads
    FT_Face m_face = nullptr;
    cairo_font_face_t* m_cairoFace = nullptr;
    hb_font_t* m_shaper = nullptr;   // made when it is first needed
};

}   // namespace platform
