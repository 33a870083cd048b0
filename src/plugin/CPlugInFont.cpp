/*
 * Builds a font that writes downwards and selects it into a device context with the character set
 * that the font file itself supports. That set is known only once a font is selected, so
 * SelectIntoDC selects twice: a trial font, whose character table gives the code page, then the
 * final one. m_hdc, m_hPrevious and m_font belong together: they record what has to be undone, and
 * Deselect must run before any of them is replaced.
 */
#include "plugin/CPlugInFont.h"
#include <algorithm>
#include <cmath>
#include <vector>
#include "api/ModelIds.h"
#include "platform/text.h"
#include "settings/Resolution.h"

namespace {

constexpr LONG BOLD = 700, REGULAR = 400;

struct CodePageRow {
    UINT uCodePage;
    BYTE nCharSet;
};
constexpr CodePageRow CODE_PAGES[] = {{1, 255},    {42, 2},   {866, 204},  {874, 222},  {932, 128},  {936, 134},  {949, 129},  {950, 136},
                                      {1250, 238}, {1252, 0}, {1253, 161}, {1254, 162}, {1255, 177}, {1256, 178}, {1257, 186}, {1361, 130}};

// Where bold characters are drawn from a file of their own, which may have another character table.
bool IsEastAsian(BYTE nCharSet) {
    constexpr BYTE JAPANESE = 128, KOREAN = 129, SIMPLIFIED_CHINESE = 134, TRADITIONAL_CHINESE = 136;
    return IsOneOf(nCharSet, JAPANESE, KOREAN, SIMPLIFIED_CHINESE, TRADITIONAL_CHINESE);
}

// A font's table of characters. Numbers are big-endian; beyond its end it reads as 0.
class CharacterTable {
public:
    // Reads from the font selected in the DC, so the selection has to come first. The first call
    // asks for the size; a second that delivers another amount leaves the table empty.
    explicit CharacterTable(HDC hdc) {
        constexpr DWORD NAME = 'c' | 'm' << 8 | 'a' << 16 | 'p' << 24, MISSING = 0xFFFFFFFF;
        const DWORD cbTable = GetFontData(hdc, NAME, 0, nullptr, 0);
        if (cbTable == MISSING) return;
        m_bytes.resize(cbTable);
        if (GetFontData(hdc, NAME, 0, m_bytes.data(), cbTable) != cbTable) m_bytes.clear();
    }

    UINT GetCodePage() const {   // 0 without one of its own
        constexpr UINT CODE_PAGE_OF_ENCODING[] = {0, 0, 932, 936, 950, 949, 1361};
        constexpr WORD WINDOWS = 3, SEGMENTS = 4;
        constexpr SIZE_T FIRST_ENCODING = 4, ENCODING_SIZE = 8;
        const SIZE_T cEncodings = ReadWord(2);
        for (SIZE_T n = 0; n < cEncodings; ++n) {
            // Records hold platform, encoding and a 32-bit offset: the one for n = 1 starts at 12,
            // with its encoding at 14 and its offset at 16.
            const SIZE_T nRecord = FIRST_ENCODING + n * ENCODING_SIZE;
            if (ReadWord(nRecord) != WINDOWS) continue;
            const WORD wEncoding = ReadWord(nRecord + 2);
            const bool bKnown = ReadWord(ReadDword(nRecord + 4)) == SEGMENTS && wEncoding < std::size(CODE_PAGE_OF_ENCODING);
            // The first Windows record decides, even if it yields 0. Encoding 2 gives 932, which
            // CodePageToCharSet turns into 128; 0 has no row there and becomes DEFAULT_CHARSET.
            return bKnown ? CODE_PAGE_OF_ENCODING[wEncoding] : 0;
        }
        return 0;
    }

private:
    // The upper half holds the first two bytes: 00 03 00 01 reads as 0x00030001, so the word is 3.
    WORD ReadWord(SIZE_T nOffset) const { return static_cast<WORD>(ReadDword(nOffset) >> 16); }
    DWORD ReadDword(SIZE_T nOffset) const {
        DWORD dwValue = 0;
        if (nOffset < m_bytes.size())
            std::copy_n(m_bytes.data() + nOffset, std::min(sizeof dwValue, m_bytes.size() - nOffset), reinterpret_cast<BYTE*>(&dwValue));
        return CPlugInFont::SwapBytes32(dwValue);
    }

    std::vector<BYTE> m_bytes;
};

}   // namespace

BYTE CPlugInFont::CodePageToCharSet(UINT uCodePage) {
    const auto* const pRow = std::ranges::find(CODE_PAGES, uCodePage, &CodePageRow::uCodePage);
    return pRow == std::end(CODE_PAGES) ? DEFAULT_CHARSET : pRow->nCharSet;
}

BOOL CPlugInFont::BuildLogFont(LOGFONTA* pFont) const {
    constexpr double TALLEST = 1 << 20;
    constexpr LONG DOWNWARDS = 2700;
    const double fDots = m_fPoints * GetDotsPerInch(m_printer, *m_pDevMode).x / 72;
    *pFont = {};
    // 12 points at 600 dots per inch give 100 dots and a height of -100; the minus sign asks for
    // character height, not cell height. NaN is caught first because clamp would let it through to
    // the cast.
    pFont->lfHeight = std::isnan(fDots) ? 0 : -static_cast<LONG>(std::clamp(fDots, 0.0, TALLEST) + 0.5);
    pFont->lfWeight = m_dwStyle & FONTSTYLE_BOLD ? BOLD : REGULAR;
    pFont->lfItalic = (m_dwStyle & FONTSTYLE_ITALIC) != 0;
    pFont->lfEscapement = pFont->lfOrientation = DOWNWARDS;
    pFont->lfCharSet = DEFAULT_CHARSET;
    pFont->lfOutPrecision = OUT_TT_ONLY_PRECIS;
    const std::string_view face = m_szFace ? m_szFace : "";
    // One character is left out of the limit, so the cleared structure supplies the terminator.
    std::copy_n(face.data(), std::min(face.size(), std::size(pFont->lfFaceName) - 1), pFont->lfFaceName);
    return TRUE;
}

HGDIOBJ CPlugInFont::SelectIntoDC(HDC hdc) {
    Deselect();
    m_hdc = hdc;
    LOGFONTA font;
    BuildLogFont(&font);
    const LONG lWeight = font.lfWeight;
    // The trial uses the regular weight here, as a separate bold file could report another table.
    // The wanted weight returns for the final font.
    if (lWeight > REGULAR && IsEastAsian(CodePageToCharSet(GetACP()))) font.lfWeight = REGULAR;
    Select(font);
    font.lfCharSet = CodePageToCharSet(CharacterTable(hdc).GetCodePage());
    font.lfWeight = lWeight;
    // The trial font must leave the DC first; otherwise it would be recorded as the previous font
    // and deleted while still selected.
    Deselect();
    Select(font);
    return m_hPrevious;
}

void CPlugInFont::Select(const LOGFONTA& font) {
    m_font.reset(CreateFontIndirectA(&font));
    m_hPrevious = m_font ? SelectObject(m_hdc, m_font.get()) : nullptr;
}

void CPlugInFont::Deselect() {
    // The old font goes back before m_font is deleted, as GDI objects must not be deleted while
    // selected. Clearing m_hPrevious makes a repeated call harmless.
    if (m_hPrevious) SelectObject(m_hdc, m_hPrevious);
    m_hPrevious = nullptr;
    m_font.reset();
}
