// A font as a device context uses it: a face of the host in a size. Not for the driver.
#pragma once
#include <algorithm>
#include "platform/graphics/GdiObject.h"
#include "platform/graphics/ReadingOrder.h"
#include "platform/graphics/TypeFace.h"

namespace platform {

class Font : public GdiObject {
public:
    explicit Font(const LOGFONTW& logical) : m_logical(logical) {}
    const char* GetName() const override { return "a font"; }
    int GetInfo(void* buffer, int size) const override;

    const LOGFONTW& GetLogical() const { return m_logical; }
    host::Text GetFace() const;

private:
    const LOGFONTW m_logical;
};

struct FontFacts {
    LONG emHeight, averageWidth, largestWidth;
};

// Where a character stands, from the text's left. One that is written from the right begins at its right side.
struct CharacterPlace {
    LONG begin = 0, end = 0;
    LONG GetLeft() const { return std::min(begin, end); }
    LONG GetRight() const { return std::max(begin, end); }
};

// A text in a font, ready to be measured and drawn. Characters that the font lacks come from another one of the host's, if it has
// them; the text's height stays that of its font. Invalid while the host has no fonts.
class LaidText {
public:
    LaidText(const Font& font, std::u16string_view text, Reading reading = Reading::BY_TEXT);

    bool IsValid() const { return m_face && m_face->IsValid(); }
    LONG GetWidth() const { return m_width; }
    LONG GetHeight() const { return m_height; }
    LONG GetAscent() const { return m_ascent; }
    unsigned long GetFirstGlyph() const { return m_firstGlyph; }   // 0: the text's own font lacks it
    FontFacts GetFacts() const;
    std::vector<BYTE> GetTable(DWORD tag) const { return m_face->GetTable(tag); }
    const std::vector<CharacterPlace>& GetPlaces() const { return m_places; }   // one for each unit of the text

    // The point is the left upper corner of the text's cell, which turns with the text. What follows is drawn from there.
    void MoveOriginTo(cairo_t* cairo, POINT corner, bool isCentered = false) const;
    void Draw(cairo_t* cairo) const;
    void AddOutline(cairo_t* cairo) const;

private:
    struct Run {
        std::shared_ptr<TypeFace> face;
        std::vector<cairo_glyph_t> glyphs;
    };
    void AddFromLeft(std::u32string_view characters, std::size_t start, std::size_t length);
    void Add(const std::shared_ptr<TypeFace>& face, Glyph glyph);
    void AddFromRight(std::u32string_view characters, std::size_t start, std::size_t length);
    void AddShaped(const std::shared_ptr<TypeFace>& face, std::u32string_view characters, std::size_t start, std::size_t length);
    std::vector<cairo_glyph_t>& GetGlyphs(const std::shared_ptr<TypeFace>& face);   // to add some
    void SpreadOverUnits(std::u16string_view text);
    void AddLines(cairo_t* cairo) const;

    std::shared_ptr<TypeFace> m_face;
    std::vector<Run> m_runs;
    unsigned long m_firstGlyph = 0;
    std::vector<CharacterPlace> m_places;
    double m_emPixels = 0, m_angle = 0;
    LONG m_width = 0, m_height = 0, m_ascent = 0;
    bool m_isBold = false, m_isItalic = false, m_isUnderlined = false, m_isStruckOut = false;
};

}   // namespace platform
