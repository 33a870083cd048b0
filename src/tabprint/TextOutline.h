// Texts as graphics: what the renderer gets of a text are the outlines of its characters, made of straight lines.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>
#include "common/GdiHandles.h"

struct TextOutline {
    static constexpr SIZE_T BYTES_PER_POINT = sizeof(POINT) + 1;

    std::vector<POINT> points;
    std::vector<BYTE> types;   // one a point, as GetPath gives them

    // In settings and escapes: all points, then all types.
    static TextOutline Read(std::span<const BYTE> bytes);
    void AppendTo(std::vector<BYTE>& bytes) const;
    SIZE_T GetSize() const { return points.size() * BYTES_PER_POINT; }

    RECT GetBounds() const;   // right and bottom are the last dots; all zero without points
    void Move(LONG dx, LONG dy);
    void Append(const TextOutline& other);
};

// The first character set of a face; DEFAULT_CHARSET for one that isn't installed.
BYTE GetFaceCharSet(const std::string& face);

struct TextFont {
    std::string face;
    LONG lHeight;   // above 0 of the line, below 0 of the characters
    LONG lStyle;    // FontStyle
};

// Draws texts with one font for nobody to see.
class OutlinePen {
public:
    explicit OutlinePen(const TextFont& font);
    ~OutlinePen();
    OutlinePen(const OutlinePen&) = delete;

    bool IsReady() const { return m_hFormer != nullptr; }
    HDC GetContext() const { return m_context.get(); }

    std::u16string DropControls(std::u16string text) const;                   // those that the font would show as missing
    std::optional<TextOutline> Draw(std::u16string_view text) const;          // from the origin on
    std::optional<TextOutline> DrawCentred(std::u16string_view text) const;   // the text's cell around the origin
    TextOutline DrawStacked(std::u16string_view text) const;                  // one upright character below the other

private:
    SIZE GetExtent(std::u16string_view text) const;
    SIZE_T GetLetterLength(std::u16string_view text) const;   // of the first one

    const MemoryDC m_context;
    const Font m_font;
    HGDIOBJ m_hFormer = nullptr;
};
