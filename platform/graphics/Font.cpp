/*
 * Turns a logical font and a text into placed glyphs, and offers the calls that create fonts and
 * read them back. The constructor of LaidText finds a face, works out the em size in pixels and
 * then adds runs from left to right, with m_width as the pen that each step moves on. Characters
 * that the face lacks are taken from other faces, so glyphs are grouped by face in m_runs. Places
 * are first stored for each character and are spread over the UTF-16 units at the end. Drawing
 * only replays the stored runs and adds the lines, and the ANSI calls convert the face name and
 * share the wide path.
 */
#include "platform/graphics/Font.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include "platform/base/CodePages.h"
#include "platform/surrogates.h"

namespace platform {

namespace {

constexpr LONG SEMIBOLD = 600;
constexpr int USUAL_POINTS = 12;

// Heights below 0 are those of the em square, above 0 of ascent and descent together.
double GetEmPixels(const TypeFace& face, LONG height) {
    // Ascent and descent are fractions of the em. With 0.9 and 0.3, a height of 24 gives an em of
    // 20 pixels.
    if (height > 0) return height / (face.GetAscent() + face.GetDescent());
    // Height 0 means the usual size: at 600 dpi, 12 points are 12 * 600 / 72 = 100 pixels.
    return height ? -static_cast<double>(height) : MulDiv(USUAL_POINTS, host::Settings().dpi, 72);
}

}   // namespace

int Font::GetInfo(void* buffer, int size) const {
    if (!buffer) return sizeof m_logical;
    // A negative size copies nothing, and a larger one than the structure is cut to it.
    const int copied = std::clamp<int>(size, 0, sizeof m_logical);
    std::memcpy(buffer, &m_logical, copied);
    return copied;
}

host::Text Font::GetFace() const {   // which may fill its field
    return {m_logical.lfFaceName, std::find(m_logical.lfFaceName, std::end(m_logical.lfFaceName), u'\0')};
}

LaidText::LaidText(const Font& font, std::u16string_view text, Reading reading) : m_places(text.size()) {
    const LOGFONTW& logical = font.GetLogical();
    m_isBold = logical.lfWeight >= SEMIBOLD;
    m_isItalic = logical.lfItalic != 0;
    m_face = TypeFace::Find(font.GetFace(), m_isBold, m_isItalic);
    // Without a usable face nothing is laid out: all measures stay 0 and there are no runs, but
    // each unit still has its place.
    if (!IsValid()) return;
    m_emPixels = GetEmPixels(*m_face, logical.lfHeight);
    // Escapement counts tenths of a degree, so 900 becomes 900 * pi / 1800 = pi / 2, a quarter
    // turn.
    m_angle = logical.lfEscapement * std::numbers::pi / 1800;
    m_isUnderlined = logical.lfUnderline != 0;
    m_isStruckOut = logical.lfStrikeOut != 0;
    m_height = static_cast<LONG>(std::lround((m_face->GetAscent() + m_face->GetDescent()) * m_emPixels));
    m_ascent = static_cast<LONG>(std::lround(m_face->GetAscent() * m_emPixels));
    const std::u32string characters = GetCharacters(text);
    if (!characters.empty()) m_firstGlyph = m_face->GetGlyph(characters.front()).index;
    // A text without letters from the right is a single run, which saves the ordering. Otherwise
    // the runs must come in their order on the line, since each one starts at the pen where the
    // last one stopped.
    if (!HasLettersFromRight(text))
        AddFromLeft(characters, 0, characters.size());
    else
        for (const DirectedRun& run : OrderLine(characters, reading))
            run.isFromRight ? AddFromRight(characters, run.start, run.length) : AddFromLeft(characters, run.start, run.length);
    // There are fewer characters than units only if the text has surrogate pairs. Without them the
    // two indices agree and the places are already right.
    if (characters.size() < text.size()) SpreadOverUnits(text);
}

void LaidText::AddFromLeft(std::u32string_view characters, std::size_t start, std::size_t length) {
    for (std::size_t n = start; n < start + length; ++n) {
        const Glyph glyph = m_face->GetGlyph(characters[n]);
        // If no other face has the character either, glyph 0 of the text's own face is drawn in
        // its place.
        const std::shared_ptr<TypeFace> other = glyph.index ? nullptr : TypeFace::FindWith(characters[n], m_isBold, m_isItalic);
        // Set before the test for direction marks, so that a mark gets an empty place at the pen
        // though it draws nothing.
        m_places[n].begin = m_places[n].end = m_width;
        if (IsDirectionMark(characters[n])) continue;
        other ? Add(other, other->GetGlyph(characters[n])) : Add(m_face, glyph);
        m_places[n].end = m_width;
    }
}

void LaidText::Add(const std::shared_ptr<TypeFace>& face, Glyph glyph) {
    GetGlyphs(face).push_back({glyph.index, static_cast<double>(m_width), static_cast<double>(m_ascent)});
    // Each advance is rounded by itself, which keeps the pen on whole pixels. An advance of 0.53
    // at 20 pixels is 10.6 and moves it by 11, so ten of them take 110 pixels and not 106.
    m_width += static_cast<LONG>(std::lround(glyph.advance * m_emPixels));
}

std::vector<cairo_glyph_t>& LaidText::GetGlyphs(const std::shared_ptr<TypeFace>& face) {
    // Starts a new run only when the face changes. The reference that is returned holds only until
    // the next call, which may make m_runs grow and move its elements.
    if (m_runs.empty() || m_runs.back().face != face) m_runs.push_back({face, {}});
    return m_runs.back().glyphs;
}

// Joined letters must come from the same font, and marks from that of their letter.
void LaidText::AddFromRight(std::u32string_view characters, std::size_t start, std::size_t length) {
    // First cuts the run into parts of one face in reading order, then lays the parts out from the
    // last to the first, because what is read last stands leftmost.
    std::size_t end = start + length;
    std::shared_ptr<TypeFace> face;
    std::vector<std::pair<std::size_t, std::shared_ptr<TypeFace>>> parts;
    for (std::size_t n = start; n < end; ++n) {
        // A mark stays with the part before it as long as that face has a glyph for it, even if
        // the text's own face has one too.
        if (face && IsMarkOnLetter(characters[n]) && face->GetGlyph(characters[n]).index) continue;
        std::shared_ptr<TypeFace> other =
            m_face->GetGlyph(characters[n]).index ? nullptr : TypeFace::FindWith(characters[n], m_isBold, m_isItalic);
        if (!other) other = m_face;
        if (other != face) parts.emplace_back(n, face = other);
    }
    // Each part reaches to the start of the one laid before it. A run of 6 from 4 with parts at 4
    // and 7 lays out 7 to 9 first, then 4 to 6.
    for (; !parts.empty(); parts.pop_back()) {
        AddShaped(parts.back().second, characters, parts.back().first, end - parts.back().first);
        end = parts.back().first;
    }
}

void LaidText::AddShaped(const std::shared_ptr<TypeFace>& face, std::u32string_view characters, std::size_t start, std::size_t length) {
    std::vector<cairo_glyph_t>& drawn = GetGlyphs(face);
    const std::vector<ShapedGlyph> glyphs = face->ShapeFromRight(characters, start, length);
    // Unlike in Add, the pen stays fractional within the part, so that joined letters meet without
    // gaps. It is rounded once at the end.
    double x = m_width;
    std::size_t end = start + length;
    // Relies on glyphs that come from left to right with falling character indices. Those with the
    // same index form one group, which covers the characters from that index up to the start of
    // the group before.
    for (auto glyph = glyphs.begin(); glyph != glyphs.end();) {
        const std::size_t first = glyph->character;
        const double left = x;
        for (; glyph != glyphs.end() && glyph->character == first; ++glyph) {
            drawn.push_back({glyph->index, x + glyph->x * m_emPixels, m_ascent - glyph->y * m_emPixels});
            x += glyph->advance * m_emPixels;
        }
        // Letters that are drawn as one have equal parts of it.
        const auto edge = [&, width = (x - left) / static_cast<double>(end - first)](std::size_t n) {
            return static_cast<LONG>(std::lround(x - static_cast<double>(n - first) * width));
        };
        // Places run from right to left, so begin is greater than end. If characters 4 and 5 share
        // a group from x 10 to 30, 4 gets 30 to 20 and 5 gets 20 to 10.
        for (std::size_t n = first; n < end; ++n) m_places[n] = {edge(n), edge(n + 1)};
        end = first;
    }
    m_width = static_cast<LONG>(std::lround(x));
}

// Both halves of a character stand where it does.
void LaidText::SpreadOverUnits(std::u16string_view text) {
    // Goes backwards because a character's index is never above that of its unit, so no place is
    // overwritten before it is read. For a letter, a surrogate pair and a letter, unit 3 takes
    // place 2, units 2 and 1 take place 1, and unit 0 keeps its own.
    std::size_t character = GetCharacters(text).size();
    for (std::size_t unit = text.size(); unit-- > 0;) {
        m_places[unit] = m_places[--character];
        if (!(unit > 0 && IsSecondHalf(text[unit]) && IsFirstHalf(text[unit - 1]))) continue;
        m_places[unit - 1] = m_places[unit];
        // The first half keeps the whole width and the second gets an empty place at the
        // character's end, so the width isn't counted twice.
        m_places[unit].begin = m_places[unit].end;
        --unit;
    }
}

FontFacts LaidText::GetFacts() const {
    const auto inPixels = [this](double em) { return static_cast<LONG>(std::lround(em * m_emPixels)); };
    return {inPixels(1), inPixels(m_face->GetAverageWidth()), inPixels(m_face->GetLargestWidth())};
}

void LaidText::MoveOriginTo(cairo_t* cairo, POINT corner, bool isCentered) const {
    // The order matters: the turn is about the corner, and the shift for centring then follows the
    // turned baseline. Cairo's positive angles turn clockwise on a y axis that points down, hence
    // the minus for an escapement, which turns the other way.
    cairo_translate(cairo, corner.x, corner.y);
    if (m_angle != 0) cairo_rotate(cairo, -m_angle);
    if (isCentered) cairo_translate(cairo, -(m_width / 2), 0);
}

void LaidText::Draw(cairo_t* cairo) const {
    for (const Run& run : m_runs) run.face->Draw(cairo, m_emPixels, run.glyphs, cairo_show_glyphs);
    AddLines(cairo);
    // Fills the rectangles from AddLines together with any path that cairo already held, and
    // clears the path.
    cairo_fill(cairo);
}

// Leaves glyphs and lines in the current path, for the caller to fill, stroke or clip with.
void LaidText::AddOutline(cairo_t* cairo) const {
    for (const Run& run : m_runs) run.face->Draw(cairo, m_emPixels, run.glyphs, cairo_glyph_path);
    AddLines(cairo);
}

// Under the text and through it.
void LaidText::AddLines(cairo_t* cairo) const {
    // At least one pixel, so that lines don't vanish in small sizes.
    const double thickness = std::max(1.0, std::round(m_face->GetUnderlineThickness() * m_emPixels));
    const auto add = [&](double middle) {
        // The middle is measured in ems down from the baseline. With ascent 0.8 at 20 pixels and
        // thickness 1, the line through the text has its middle at -0.2, which rounds from -4.5 to
        // -5, so its top is at 16 - 5 = 11.
        cairo_rectangle(cairo, 0, m_ascent + std::round(middle * m_emPixels - thickness / 2), m_width, thickness);
    };
    if (m_isUnderlined) add(m_face->GetUnderlinePosition());
    if (m_isStruckOut) add(-m_face->GetAscent() / 4);
}

}   // namespace platform

HFONT CreateFontIndirectW(const LOGFONTW* pFont) {
    return pFont ? static_cast<HFONT>(platform::AddGdiObject(std::make_shared<platform::Font>(*pFont), "CreateFontIndirectW")) : nullptr;
}

// Only fonts hold a text.
int GetObjectA(HGDIOBJ hObject, int cbBuffer, void* pBuffer) {
    const auto font = platform::FindGdiObjectAs<platform::Font>(hObject);
    if (!font) return GetObjectW(hObject, cbBuffer, pBuffer);
    LOGFONTA logical = {};
    if (!pBuffer) return sizeof logical;
    // Both structures are laid out alike up to the face name, so one copy moves all the numbers
    // and only the name needs converting.
    std::memcpy(&logical, &font->GetLogical(), offsetof(LOGFONTA, lfFaceName));
    StringCchCopyA(logical.lfFaceName, std::size(logical.lfFaceName), platform::ToAnsi(font->GetFace()).c_str());
    const int copied = std::clamp<int>(cbBuffer, 0, sizeof logical);
    std::memcpy(pBuffer, &logical, copied);
    return copied;
}

HFONT CreateFontIndirectA(const LOGFONTA* pFont) {
    if (!pFont) return nullptr;
    LOGFONTW font = {};
    std::memcpy(&font, pFont, offsetof(LOGFONTA, lfFaceName));
    // The name may fill its field without a terminator, so its length is bounded by the field.
    const std::string name(pFont->lfFaceName, strnlen(pFont->lfFaceName, std::size(pFont->lfFaceName)));
    StringCchCopyW(font.lfFaceName, std::size(font.lfFaceName), platform::FromAnsi(name).c_str());
    return CreateFontIndirectW(&font);
}

HFONT CreateFontW(int cHeight, int cWidth, int nEscapement, int nOrientation, int nWeight, DWORD bItalic, DWORD bUnderline,
                  DWORD bStrikeOut, DWORD nCharSet, DWORD nOutPrecision, DWORD nClipPrecision, DWORD nQuality, DWORD nPitchAndFamily,
                  const WCHAR* szFaceName) {
    // The flags are compared with 0 before they are narrowed, since a value such as 0x100 would
    // otherwise lose its set bit.
    const auto byte = [](DWORD value) { return static_cast<BYTE>(value); };
    LOGFONTW font = {cHeight,
                     cWidth,
                     nEscapement,
                     nOrientation,
                     nWeight,
                     byte(bItalic != 0),
                     byte(bUnderline != 0),
                     byte(bStrikeOut != 0),
                     byte(nCharSet),
                     byte(nOutPrecision),
                     byte(nClipPrecision),
                     byte(nQuality),
                     byte(nPitchAndFamily),
                     {}};
    if (szFaceName) StringCchCopyW(font.lfFaceName, std::size(font.lfFaceName), szFaceName);
    return CreateFontIndirectW(&font);
}

HFONT CreateFontA(int cHeight, int cWidth, int nEscapement, int nOrientation, int nWeight, DWORD bItalic, DWORD bUnderline,
                  DWORD bStrikeOut, DWORD nCharSet, DWORD nOutPrecision, DWORD nClipPrecision, DWORD nQuality, DWORD nPitchAndFamily,
                  const char* szFaceName) {
    // The converted name is a temporary that lives until the full expression ends, which is after
    // CreateFontW has copied it.
    return CreateFontW(cHeight, cWidth, nEscapement, nOrientation, nWeight, bItalic, bUnderline, bStrikeOut, nCharSet, nOutPrecision,
                       nClipPrecision, nQuality, nPitchAndFamily, szFaceName ? platform::FromAnsi(szFaceName).c_str() : nullptr);
}
