// What the driver asks of the font in a context beyond the width of texts.
#include <algorithm>
#include <cmath>
#include <cstring>
#include "platform/graphics/DeviceContext.h"

using platform::LaidText;

namespace {

constexpr DWORD GDI_ERROR = 0xFFFFFFFF;

DWORD SwapBytes(DWORD value) { return __builtin_bswap32(value); }

struct Box {
    LONG left, top, right, bottom;
};

// Of the character's outline, with its cell's corner at the origin.
Box FindBlackBox(const LaidText& text) {
    platform::Path path;
    path.AddText(text, {0, 0}, false, false);
    // A character without an outline, such as a space, gets an empty box on the baseline. The
    // search for the extremes below needs at least one point.
    if (path.GetPoints().empty()) return {0, text.GetAscent(), 0, text.GetAscent()};
    const auto [left, right] = std::ranges::minmax(path.GetPoints(), {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(path.GetPoints(), {}, &POINT::y);
    return {left.x, top.y, right.x, bottom.y};
}

}   // namespace

BOOL GetTextMetricsW(HDC hdc, TEXTMETRICW* pMetrics) {
    const auto context = platform::FindContext(hdc);
    if (!context || !pMetrics) return FALSE;
    // The letter doesn't matter: height, ascent and facts come from the face and the size alone.
    const LaidText text(*context->font, u"x");
    if (!text.IsValid()) return FALSE;
    const LOGFONTW& font = context->font->GetLogical();
    const platform::FontFacts facts = text.GetFacts();
    *pMetrics = {};
    pMetrics->tmHeight = text.GetHeight();
    pMetrics->tmAscent = text.GetAscent();
    // Taken as a difference, so that ascent and descent add up to the height exactly in spite of
    // rounding.
    pMetrics->tmDescent = text.GetHeight() - text.GetAscent();
    // What the cell has beyond the em: a height of 24 with an em of 20 leaves 4.
    pMetrics->tmInternalLeading = text.GetHeight() - facts.emHeight;
    pMetrics->tmAveCharWidth = facts.averageWidth;
    pMetrics->tmMaxCharWidth = facts.largestWidth;
    // A weight of 0 leaves the choice open, so the normal weight is reported.
    pMetrics->tmWeight = font.lfWeight ? font.lfWeight : 400;
    pMetrics->tmDigitizedAspectX = pMetrics->tmDigitizedAspectY = GetDeviceCaps(hdc, LOGPIXELSY);
    pMetrics->tmFirstChar = pMetrics->tmBreakChar = u' ';
    pMetrics->tmLastChar = 0xFFFF;
    pMetrics->tmItalic = font.lfItalic;
    pMetrics->tmUnderlined = font.lfUnderline;
    pMetrics->tmStruckOut = font.lfStrikeOut;
    pMetrics->tmCharSet = font.lfCharSet;
    return TRUE;
}

DWORD GetGlyphOutlineW(HDC hdc, UINT uCharacter, UINT uFormat, GLYPHMETRICS* pMetrics, DWORD, void*, const MAT2*) {
    const auto context = platform::FindContext(hdc);
    // Only metrics are served. Any other format fails, and the buffer and the matrix are ignored.
    if (!context || uFormat != GGO_METRICS || !pMetrics) return GDI_ERROR;
    const WCHAR character = static_cast<WCHAR>(uCharacter);
    const LaidText text(*context->font, {&character, 1});
    if (!text.IsValid()) return GDI_ERROR;
    // The box counts down from the cell's top, but the origin reported below counts up from the
    // baseline: ascent 16 and top 4 give 12. Width and height are reported as at least 1, even for
    // an empty box.
    const Box box = FindBlackBox(text);
    *pMetrics = {static_cast<UINT>(std::max(box.right - box.left, 1)),
                 static_cast<UINT>(std::max(box.bottom - box.top, 1)),
                 {box.left, text.GetAscent() - box.top},
                 static_cast<SHORT>(text.GetWidth()),
                 0};
    return 0;
}

DWORD GetGlyphIndicesW(HDC hdc, const WCHAR* szText, int cchText, WORD* pIndices, DWORD dwFlags) {
    const auto context = platform::FindContext(hdc);
    if (!context || !szText || cchText < 0 || !pIndices) return GDI_ERROR;
    constexpr WORD MISSING = 0xFFFF;
    for (int n = 0; n < cchText; ++n) {   // one by one: half of a character outside of the first plane has no glyph
        const LaidText text(*context->font, {szText + n, 1});
        if (!text.IsValid()) return GDI_ERROR;
        // This is the index in the text's own font, even if LaidText draws the character from
        // another face, so 0 means that the own font lacks it.
        pIndices[n] = static_cast<WORD>(text.GetFirstGlyph());
        // Without the flag a missing character keeps index 0.
        if (pIndices[n] == 0 && (dwFlags & GGI_MARK_NONEXISTING_GLYPHS)) pIndices[n] = MISSING;
    }
    return cchText;
}

// The table's name has its first letter in the lowest byte. 0: the whole file.
DWORD GetFontData(HDC hdc, DWORD dwTable, DWORD dwOffset, void* pBuffer, DWORD cbBuffer) {
    const auto context = platform::FindContext(hdc);
    if (!context) return GDI_ERROR;
    // An empty text is enough to find the face, and lays out no glyphs.
    const LaidText text(*context->font, u"");
    if (!text.IsValid()) return GDI_ERROR;
    // GetTable wants the first letter in the highest byte, so "head" comes in as 0x64616568 and is
    // passed as 0x68656164. The 0 for the whole file is the same either way.
    const std::vector<BYTE> table = text.GetTable(SwapBytes(dwTable));
    // An offset right at the end is allowed and leaves 0 bytes. The check also keeps the
    // subtraction below from wrapping.
    if (table.empty() || dwOffset > table.size()) return GDI_ERROR;
    const DWORD rest = static_cast<DWORD>(table.size()) - dwOffset;
    if (!pBuffer) return rest;
    // A table of 100 bytes read from offset 90 into 64 bytes copies 10.
    const DWORD copied = std::min(rest, cbBuffer);
    std::memcpy(pBuffer, table.data() + dwOffset, copied);
    return copied;
}

int SetGraphicsMode(HDC hdc, int nMode) {
    const auto context = platform::FindContext(hdc);
    const bool isKnown = nMode == GM_COMPATIBLE || nMode == GM_ADVANCED;
    // Returns the mode that was set before. 0 is neither of the two modes, so it can stand for
    // failure.
    return context && isKnown ? std::exchange(context->graphicsMode, nMode) : 0;
}

int GetGraphicsMode(HDC hdc) {
    const auto context = platform::FindContext(hdc);
    return context ? context->graphicsMode : 0;
}
