#include "modeldata/CDeviceFonts.h"
#include <algorithm>
#include <cstring>
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/Files.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelLookup.h"

// ---- choosing the file --------------------------------------------------------------------------------------------------
static constexpr DWORD PDLSET_PCL5 = PdlSet(PDL_PCL5C, PDL_PCL5E);

static std::u16string ChooseByLanguage(const std::u16string& japanese, const std::u16string& other, LANGID language) {
    constexpr LANGID JAPANESE = 0x11;
    const auto isHalf = [](std::u16string_view name) { return name == u"QvAgfa1.fdf" || name == u"QvJpns.fdf"; };
    if (!other.ends_with(u".fdf") && !other.ends_with(u".FDF")) return japanese;
    if (isHalf(japanese) && isHalf(other)) return u"QVAGJP.fdf";   // one file holds the fonts of both
    return PRIMARYLANGID(language) == JAPANESE ? japanese : other;
}

std::u16string ChooseFontFile(const MD_BASE* pBase, const MD_DRIVERFONT* pFonts, const FontFileChoice& choice) {
    const CTraceScope trace("ChooseFontFile()");
    const std::span<const MD_TEXTENTRY> entries = GetTexts(pFonts);
    if (!pBase || entries.empty()) return {};
    if (choice.bOnlyForPCL5) return IsInPdlSet(PDLSET_PCL5, choice.dwPDL) ? u"QvPre2.fdf" : u"";
    std::u16string name = GetRecordTextW(&pFonts->Header, entries[0].Offset);
    if (pBase->Flags2.CategoryLS && entries.size() > 1)
        name = ChooseByLanguage(name, GetRecordTextW(&pFonts->Header, entries[1].Offset), choice.Language);
    return name == u"QvBitPCL.fdf" && choice.dwPDL == PDL_VPDL ? u"QvBitPS.fdf" : name;
}

static FontFileChoice GetChoice(CApiPrinterData* pPrinterData) {
    const PRINTER_SETUP* pSetup = pPrinterData->ViewPrinterSetup();
    const PD_MAIN* pMain = pPrinterData->GetMainPrivateData();
    return {pPrinterData->GetUILanguage(), pSetup ? pSetup->bPdlID : DWORD{PDL_PCLXL}, pMain && pMain->PrintFlags.bNoDeviceFonts};
}

BOOL CDeviceFonts::IsDeviceFontSupported(CApiPrinterData*) {
    if (!m_pPrinterData) return TRUE;
    const FontFileChoice choice = GetChoice(m_pPrinterData);
    return !choice.bOnlyForPCL5 || IsInPdlSet(PDLSET_PCL5, choice.dwPDL);
}

// ---- reading it -------------------------------------------------------------------------------------------------------------
CDeviceFonts::CDeviceFonts(CApiPrinterData* pPrinterData) : m_pPrinterData(pPrinterData) {
    if (!IsDeviceFontSupported(nullptr)) return;
    const auto* pFonts = GetRecord<MD_DRIVERFONT>(*pPrinterData, 0);
    const std::u16string name = ChooseFontFile(pPrinterData->GetModelHeader(), pFonts, GetChoice(pPrinterData));
    ReadFontFile((pPrinterData->GetDriverDirectory() + name).c_str());
}

void CDeviceFonts::ReadFontFile(const WCHAR* szFontFile) {
    if (!ReadFileBytes(szFontFile, &m_image)) DebugLogPrint("CDeviceFonts::ReadFontFile(): Error - Can not open Font File!\n");
    CollectFonts();
}

void CDeviceFonts::CollectFonts() {
    if (m_image.size() < sizeof m_head) return;
    std::memcpy(&m_head, m_image.data(), sizeof m_head);
    const Bytes offsets = GetImageFrom(sizeof m_head);
    m_fonts.resize(std::min<SIZE_T>(m_head.FontCount, offsets.size() / sizeof(DWORD)));
    for (SIZE_T n = 0; n < m_fonts.size(); ++n) {
        DWORD dwStart;
        std::memcpy(&dwStart, &offsets[n * sizeof dwStart], sizeof dwStart);
        const Bytes font = GetImageFrom(dwStart);
        if (font.size() < sizeof(FDF_FONT)) continue;
        m_fonts[n].dwStart = dwStart;
        std::memcpy(&m_fonts[n].Record, font.data(), sizeof(FDF_FONT));
    }
}

// ---- finding things in it -----------------------------------------------------------------------------------------------------
CDeviceFonts::Bytes CDeviceFonts::GetImageFrom(ULONGLONG ullStart) const {
    return ullStart && ullStart < m_image.size() ? Bytes(m_image).subspan(ullStart) : Bytes();
}

const CDeviceFonts::Font* CDeviceFonts::FindFont(DWORD dwFont) const {
    return dwFont < m_fonts.size() && m_fonts[dwFont].dwStart ? &m_fonts[dwFont] : nullptr;
}

CDeviceFonts::Bytes CDeviceFonts::GetBlock(DWORD dwFont, DWORD FDF_FONT::*pOffset) const {
    const Font* pFont = FindFont(dwFont);
    return pFont && pFont->Record.*pOffset ? GetImageFrom(ULONGLONG{pFont->dwStart} + pFont->Record.*pOffset) : Bytes();
}

// 16-bit numbers begin anywhere in a file, but nobody can read them at odd addresses: a copy moves these by one byte.
template<class Word>
std::span<const Word> CDeviceFonts::GetWords(DWORD dwFont, DWORD FDF_FONT::*pOffset) {
    static_assert(sizeof(Word) == 2);
    Bytes bytes = GetBlock(dwFont, pOffset);
    if (bytes.size() < sizeof(Word)) return {};
    if (const SIZE_T nStart = static_cast<SIZE_T>(bytes.data() - m_image.data()); nStart % 2) {
        if (m_movedImage.empty()) m_movedImage.assign(m_image.begin() + 1, m_image.end());
        bytes = Bytes(m_movedImage).subspan(nStart - 1);
    }
    return {reinterpret_cast<const Word*>(bytes.data()), bytes.size() / sizeof(Word)};
}

const WCHAR* CDeviceFonts::GetText(DWORD dwFont, DWORD FDF_FONT::*pOffset) {
    const std::span<const WCHAR> text = GetWords<WCHAR>(dwFont, pOffset);
    return std::find(text.begin(), text.end(), u'\0') != text.end() ? text.data() : nullptr;
}

WORD CDeviceFonts::GetWord(DWORD dwFont, WORD FDF_FONT::*pWord) const {
    const Font* pFont = FindFont(dwFont);
    return pFont ? pFont->Record.*pWord : 0;
}

const FDF_GLYPHSET* CDeviceFonts::GetGlyphSet(DWORD dwFont) const {
    const Font* pFont = FindFont(dwFont);
    if (!pFont || pFont->Record.GlyphSet < 0 || pFont->Record.GlyphSet >= static_cast<LONG>(std::size(m_head.GlyphSets))) return nullptr;
    const Bytes bytes = GetImageFrom(m_head.GlyphSets[pFont->Record.GlyphSet]);
    if (bytes.size() < sizeof(FDF_GLYPHSET)) return nullptr;
    const auto* pGlyphs = reinterpret_cast<const FDF_GLYPHSET*>(bytes.data());
    return pGlyphs->Size <= bytes.size() ? pGlyphs : nullptr;
}

// ---- the questions ----------------------------------------------------------------------------------------------------------------
const BYTE* CDeviceFonts::GetFontRecord(DWORD dwFont) {
    const Font* pFont = FindFont(dwFont);
    return pFont ? &m_image[pFont->dwStart] : nullptr;
}

const BYTE* CDeviceFonts::GetFontMetrics(DWORD dwFont) {
    const Bytes metrics = GetBlock(dwFont, &FDF_FONT::Metrics);
    return metrics.size() >= sizeof(FDF_METRICS) ? metrics.data() : nullptr;
}

BYTE CDeviceFonts::GetPitchAndFamily(DWORD dwFont) {
    const BYTE* pMetrics = GetFontMetrics(dwFont);
    return pMetrics ? pMetrics[offsetof(FDF_METRICS, PitchAndFamily)] : 0;
}

const char* CDeviceFonts::GetFontTag(DWORD dwFont) {
    constexpr SIZE_T LONGEST_TAG = 16;
    const Bytes tag = GetBlock(dwFont, &FDF_FONT::Tag);
    if (tag.empty()) return nullptr;
    const char* pTag = reinterpret_cast<const char*>(tag.data());
    const SIZE_T cchMost = std::min(tag.size(), LONGEST_TAG);
    if (std::memchr(pTag, 0, cchMost)) return pTag;
    return m_tags.try_emplace(dwFont, pTag, cchMost).first->second.c_str();
}

WORD CDeviceFonts::GetFontBlock19Length(DWORD dwFont) {
    const WCHAR* szText = GetText(dwFont, &FDF_FONT::Block19);
    return szText ? static_cast<WORD>(wcslen(szText)) : 0;
}

const WORD* CDeviceFonts::GetFontBlock20(DWORD dwFont) {
    const std::span<const WORD> widths = GetWords<WORD>(dwFont, &FDF_FONT::Widths);
    const FDF_GLYPHSET* pGlyphs = GetGlyphSet(dwFont);
    return pGlyphs && pGlyphs->GlyphCount <= widths.size() ? widths.data() : nullptr;
}

const BYTE* CDeviceFonts::GetFontSharedBlock(DWORD dwFont) { return reinterpret_cast<const BYTE*>(GetGlyphSet(dwFont)); }

const BYTE* CDeviceFonts::GetFileBlock() { return GetImageFrom(m_head.FileBlock).data(); }

template<class Handle>
void CDeviceFonts::ForEachWesternFont(Handle handle) {
    constexpr BYTE SHIFTJIS_CHARSET = 128;
    for (DWORD dwFont = 0; dwFont < GetFontCount(); ++dwFont) {
        const BYTE* pMetrics = GetFontMetrics(dwFont);
        if (pMetrics && pMetrics[offsetof(FDF_METRICS, CharSet)] != SHIFTJIS_CHARSET) handle(dwFont);
    }
}

WORD CDeviceFonts::GetMaxFontWord42() {
    WORD wMost = 0;
    ForEachWesternFont([&](DWORD dwFont) { wMost = std::max(wMost, GetFontWord42(dwFont)); });
    return wMost;
}

WORD CDeviceFonts::GetMaxSharedValue() {
    WORD wMost = 0;   // the low half of the larger size at each step
    ForEachWesternFont([&](DWORD dwFont) {
        if (const FDF_GLYPHSET* pGlyphs = GetGlyphSet(dwFont)) wMost = static_cast<WORD>(std::max<DWORD>(wMost, pGlyphs->Size));
    });
    return wMost;
}
