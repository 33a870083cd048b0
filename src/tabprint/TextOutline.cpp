#include "tabprint/TextOutline.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include "api/ModelIds.h"
#include "platform/surrogates.h"

namespace {

constexpr int BOLD = 700, REGULAR = 400;

struct FaceSearch {
    const std::string& face;
    BYTE nCharSet = DEFAULT_CHARSET;
    bool bExact = false;
};

int FindFaceCharSetProc(const LOGFONTA* pFont, const TEXTMETRICW*, DWORD, LPARAM lParam) {
    FaceSearch& search = *reinterpret_cast<FaceSearch*>(lParam);
    const bool bExact = pFont->lfFaceName == search.face;
    if (bExact || !search.bExact) search.nCharSet = pFont->lfCharSet;
    search.bExact |= bExact;
    return TRUE;
}

Font CreateOutlineFont(const TextFont& font) {
    const bool bBold = IsOneOf(font.lStyle, FONTSTYLE_BOLD, FONTSTYLE_BOLD_ITALIC);
    const bool bItalic = IsOneOf(font.lStyle, FONTSTYLE_ITALIC, FONTSTYLE_BOLD_ITALIC);
    return Font(CreateFontA(font.lHeight, 0, 0, 0, bBold ? BOLD : REGULAR, bItalic, FALSE, FALSE, GetFaceCharSet(font.face),
                            OUT_TT_ONLY_PRECIS, 0, 0, 0, font.face.c_str()));
}

bool IsControl(WCHAR character) { return character < u' ' || (character >= 0x7F && character < 0xA0); }
bool IsBlank(WCHAR character) { return character == u' ' || character == u'\t' || character == u'\u3000'; }

}   // namespace

TextOutline TextOutline::Read(std::span<const BYTE> bytes) {
    TextOutline outline;
    outline.points.resize(bytes.size() / BYTES_PER_POINT);
    const SIZE_T cbPoints = outline.points.size() * sizeof(POINT);
    if (cbPoints) std::memcpy(outline.points.data(), bytes.data(), cbPoints);
    const auto types = bytes.subspan(cbPoints, outline.points.size());
    outline.types.assign(types.begin(), types.end());
    return outline;
}

void TextOutline::AppendTo(std::vector<BYTE>& bytes) const {
    const BYTE* const pPoints = reinterpret_cast<const BYTE*>(points.data());
    bytes.insert(bytes.end(), pPoints, pPoints + points.size() * sizeof(POINT));
    bytes.insert(bytes.end(), types.begin(), types.end());
}

RECT TextOutline::GetBounds() const {
    if (points.empty()) return {};
    RECT bounds = {points[0].x, points[0].y, points[0].x, points[0].y};
    for (const POINT& point : points)
        bounds = {std::min(bounds.left, point.x), std::min(bounds.top, point.y), std::max(bounds.right, point.x),
                  std::max(bounds.bottom, point.y)};
    return bounds;
}

void TextOutline::Move(LONG dx, LONG dy) {
    for (POINT& point : points) point.x += dx, point.y += dy;
}

void TextOutline::Append(const TextOutline& other) {
    points.insert(points.end(), other.points.begin(), other.points.end());
    types.insert(types.end(), other.types.begin(), other.types.end());
}

BYTE GetFaceCharSet(const std::string& face) {
    FaceSearch search{.face = face};
    if (const MemoryDC context{CreateCompatibleDC(nullptr)})
        EnumFontsA(context.get(), face.c_str(), FindFaceCharSetProc, reinterpret_cast<LPARAM>(&search));
    return search.nCharSet;
}

OutlinePen::OutlinePen(const TextFont& font) : m_context(CreateCompatibleDC(nullptr)), m_font(CreateOutlineFont(font)) {
    if (m_context && m_font) m_hFormer = SelectObject(m_context.get(), m_font.get());
}

OutlinePen::~OutlinePen() {
    if (m_hFormer) SelectObject(m_context.get(), m_hFormer);
}

std::u16string OutlinePen::DropControls(std::u16string text) const {
    constexpr WORD MISSING = 0xFFFF;
    std::vector<WORD> glyphs(text.size());
    const DWORD cGlyphs =
        GetGlyphIndicesW(GetContext(), text.data(), static_cast<int>(text.size()), glyphs.data(), GGI_MARK_NONEXISTING_GLYPHS);
    if (cGlyphs != text.size()) return text;
    std::u16string kept;
    for (SIZE_T n = 0; n < text.size(); ++n)
        if (glyphs[n] != MISSING || !IsControl(text[n])) kept += text[n];
    return kept;
}

std::optional<TextOutline> OutlinePen::Draw(std::u16string_view text) const {
    const HDC hdc = GetContext();
    if (!BeginPath(hdc)) return {};
    const int nFormerMode = SetBkMode(hdc, TRANSPARENT);
    TextOutW(hdc, 0, 0, text.data(), static_cast<int>(text.size()));
    SetBkMode(hdc, nFormerMode);
    if (!EndPath(hdc) || !FlattenPath(hdc)) return {};
    const int cPoints = GetPath(hdc, nullptr, nullptr, 0);
    if (cPoints < 0) return {};
    TextOutline outline;
    outline.points.resize(cPoints);
    outline.types.resize(cPoints);
    if (cPoints && GetPath(hdc, outline.points.data(), outline.types.data(), cPoints) != cPoints) return {};
    return outline;
}

SIZE OutlinePen::GetExtent(std::u16string_view text) const {
    SIZE size = {};
    GetTextExtentPoint32W(GetContext(), text.data(), static_cast<int>(text.size()), &size);
    return size;
}

std::optional<TextOutline> OutlinePen::DrawCentred(std::u16string_view text) const {
    const SIZE size = GetExtent(text);
    std::optional<TextOutline> outline = Draw(text);
    if (outline) outline->Move(-(size.cx / 2), -(size.cy / 2));
    return outline;
}

TextOutline OutlinePen::DrawStacked(std::u16string_view text) const {
    TEXTMETRICW metrics = {};
    GetTextMetricsW(GetContext(), &metrics);
    constexpr LONG GAP_PERCENT = 16;   // of the line
    const LONG lGap = metrics.tmHeight * GAP_PERCENT / 100;
    TextOutline stack;
    LONG y = 0;
    for (SIZE_T cchLetter; !text.empty(); text.remove_prefix(cchLetter)) {
        cchLetter = GetLetterLength(text);
        std::optional<TextOutline> glyph = Draw(text.substr(0, cchLetter));
        if (!glyph || glyph->points.empty()) {
            if (IsBlank(text.front())) y += lGap;
            continue;
        }
        const RECT bounds = glyph->GetBounds();
        glyph->Move(-((bounds.right - bounds.left) / 2) - bounds.left, y - bounds.top);
        stack.Append(*glyph);
        // What reaches below the base line takes its own height; anything else the height above it, so that a dash keeps its room.
        y += std::max(bounds.bottom, metrics.tmAscent) - bounds.top + lGap;
    }
    return stack;
}

// Both halves of a character, and the marks on a letter, which take no room of their own.
SIZE_T OutlinePen::GetLetterLength(std::u16string_view text) const {
    const auto getNext = [&](SIZE_T nStart) {
        const bool bTwoHalves = nStart + 1 < text.size() && IsFirstHalf(text[nStart]) && IsSecondHalf(text[nStart + 1]);
        return text.substr(nStart, bTwoHalves ? 2 : 1);
    };
    SIZE_T cchLetter = getNext(0).size();
    while (cchLetter < text.size() && !GetExtent(getNext(cchLetter)).cx) cchLetter += getNext(cchLetter).size();
    return cchLetter;
}
