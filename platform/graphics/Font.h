// A font as a device context uses it: a face of the host in a size. Not for the driver.
#pragma once
#include "platform/graphics/GdiObject.h"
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

// A text in a font, ready to be measured and drawn. Characters that the font lacks come from another one of the host's, if it has
// them; the text's height stays that of its font. Invalid while the host has no fonts.
class LaidText {
public:
    LaidText(const Font& font, std::u16string_view text);

    bool IsValid() const { return m_face && m_face->IsValid(); }
    LONG GetWidth() const { return m_width; }
    LONG GetHeight() const { return m_height; }
    LONG GetAscent() const { return m_ascent; }
    unsigned long GetFirstGlyph() const { return m_firstGlyph; }   // 0: the text's own font lacks it
    FontFacts GetFacts() const;
    std::vector<BYTE> GetTable(DWORD tag) const { return m_face->GetTable(tag); }
    const std::vector<LONG>& GetEnds() const { return m_ends; }   // of each glyph

    // The point is the left upper corner of the text's cell, which turns with the text. What follows is drawn from there.
    void MoveOriginTo(cairo_t* cairo, POINT corner, bool isCentered = false) const;
    void Draw(cairo_t* cairo) const;
    void AddOutline(cairo_t* cairo) const;

private:
    struct Run {
        std::shared_ptr<TypeFace> face;
        std::vector<cairo_glyph_t> glyphs;
    };
    void Add(const std::shared_ptr<TypeFace>& face, Glyph glyph);
    void AddLines(cairo_t* cairo) const;

    std::shared_ptr<TypeFace> m_face;
    std::vector<Run> m_runs;
    unsigned long m_firstGlyph = 0;
    std::vector<LONG> m_ends;
    double m_emPixels = 0, m_angle = 0;
    LONG m_width = 0, m_height = 0, m_ascent = 0;
    bool m_isUnderlined = false, m_isStruckOut = false;
};

}   // namespace platform
