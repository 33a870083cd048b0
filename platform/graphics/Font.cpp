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
    if (height > 0) return height / (face.GetAscent() + face.GetDescent());
    return height ? -static_cast<double>(height) : MulDiv(USUAL_POINTS, host::Settings().dpi, 72);
}

std::u32string GetCharacters(std::u16string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (std::size_t n = 0; n < text.size(); ++n) {
        const bool pair = IsFirstHalf(text[n]) && n + 1 < text.size() && IsSecondHalf(text[n + 1]);
        characters.push_back(pair ? JoinHalves(text[n], text[n + 1]) : text[n]);
        n += pair;
    }
    return characters;
}

}   // namespace

int Font::GetInfo(void* buffer, int size) const {
    if (!buffer) return sizeof m_logical;
    const int copied = std::clamp<int>(size, 0, sizeof m_logical);
    std::memcpy(buffer, &m_logical, copied);
    return copied;
}

host::Text Font::GetFace() const {   // which may fill its field
    return {m_logical.lfFaceName, std::find(m_logical.lfFaceName, std::end(m_logical.lfFaceName), u'\0')};
}

LaidText::LaidText(const Font& font, std::u16string_view text) {
    const LOGFONTW& logical = font.GetLogical();
    const bool isBold = logical.lfWeight >= SEMIBOLD, isItalic = logical.lfItalic != 0;
    m_face = TypeFace::Find(font.GetFace(), isBold, isItalic);
    if (!IsValid()) return;
    m_emPixels = GetEmPixels(*m_face, logical.lfHeight);
    m_angle = logical.lfEscapement * std::numbers::pi / 1800;
    m_isUnderlined = logical.lfUnderline != 0;
    m_isStruckOut = logical.lfStrikeOut != 0;
    m_height = static_cast<LONG>(std::lround((m_face->GetAscent() + m_face->GetDescent()) * m_emPixels));
    m_ascent = static_cast<LONG>(std::lround(m_face->GetAscent() * m_emPixels));
    const std::u32string characters = GetCharacters(text);
    if (!characters.empty()) m_firstGlyph = m_face->GetGlyph(characters.front()).index;
    for (const char32_t character : characters) {
        const Glyph glyph = m_face->GetGlyph(character);
        const std::shared_ptr<TypeFace> other = glyph.index ? nullptr : TypeFace::FindWith(character, isBold, isItalic);
        other ? Add(other, other->GetGlyph(character)) : Add(m_face, glyph);
    }
}

void LaidText::Add(const std::shared_ptr<TypeFace>& face, Glyph glyph) {
    if (m_runs.empty() || m_runs.back().face != face) m_runs.push_back({face, {}});
    m_runs.back().glyphs.push_back({glyph.index, static_cast<double>(m_width), static_cast<double>(m_ascent)});
    m_width += static_cast<LONG>(std::lround(glyph.advance * m_emPixels));
    m_ends.push_back(m_width);
}

FontFacts LaidText::GetFacts() const {
    const auto inPixels = [this](double em) { return static_cast<LONG>(std::lround(em * m_emPixels)); };
    return {inPixels(1), inPixels(m_face->GetAverageWidth()), inPixels(m_face->GetLargestWidth())};
}

void LaidText::MoveOriginTo(cairo_t* cairo, POINT corner, bool isCentered) const {
    cairo_translate(cairo, corner.x, corner.y);
    if (m_angle != 0) cairo_rotate(cairo, -m_angle);
    if (isCentered) cairo_translate(cairo, -(m_width / 2), 0);
}

void LaidText::Draw(cairo_t* cairo) const {
    for (const Run& run : m_runs) run.face->Draw(cairo, m_emPixels, run.glyphs, cairo_show_glyphs);
    AddLines(cairo);
    cairo_fill(cairo);
}

void LaidText::AddOutline(cairo_t* cairo) const {
    for (const Run& run : m_runs) run.face->Draw(cairo, m_emPixels, run.glyphs, cairo_glyph_path);
    AddLines(cairo);
}

// Under the text and through it.
void LaidText::AddLines(cairo_t* cairo) const {
    const double thickness = std::max(1.0, std::round(m_face->GetUnderlineThickness() * m_emPixels));
    const auto add = [&](double middle) {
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
    const std::string name(pFont->lfFaceName, strnlen(pFont->lfFaceName, std::size(pFont->lfFaceName)));
    StringCchCopyW(font.lfFaceName, std::size(font.lfFaceName), platform::FromAnsi(name).c_str());
    return CreateFontIndirectW(&font);
}

HFONT CreateFontW(int cHeight, int cWidth, int nEscapement, int nOrientation, int nWeight, DWORD bItalic, DWORD bUnderline,
                  DWORD bStrikeOut, DWORD nCharSet, DWORD nOutPrecision, DWORD nClipPrecision, DWORD nQuality, DWORD nPitchAndFamily,
                  const WCHAR* szFaceName) {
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
    return CreateFontW(cHeight, cWidth, nEscapement, nOrientation, nWeight, bItalic, bUnderline, bStrikeOut, nCharSet, nOutPrecision,
                       nClipPrecision, nQuality, nPitchAndFamily, szFaceName ? platform::FromAnsi(szFaceName).c_str() : nullptr);
}
