// Which of the printer's own fonts stand in for the TrueType fonts of documents: the fonts on both sides, the default
// table, and the stored form of a table.
#pragma once
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>
#include "api/CApiDeviceFonts.h"

// TrueType families of the system, in ordinal order. Empty when there is no screen to ask.
std::set<std::u16string> ListSystemFonts();

// The printer's fonts by family name. A font's id is its place in the device-font file, counted from 1.
class ResidentFonts {
public:
    static constexpr WORD NO_FONT = 0;

    ResidentFonts(CApiDeviceFonts& fonts, bool bBitmapFonts);   // of bitmap fonts the styled ones have no family

    WORD FindID(const std::u16string& name) const;   // or NO_FONT
    std::u16string GetName(WORD wFontID) const;      // empty for a font that gave its family no name

private:
    std::map<std::u16string, WORD> m_ids;
};

struct PACKED FONT_SUB_ENTRY {
    WCHAR wszFaceName[32];
    WORD wFontID;   // ResidentFonts::NO_FONT: none
};
static_assert(sizeof(FONT_SUB_ENTRY) == 66);
using FontSubTable = std::vector<FONT_SUB_ENTRY>;

// Fonts of the same name, or with PostScript fonts those of the same design.
FontSubTable MakeDefaultFontSubTable(const std::set<std::u16string>& systemFonts, const ResidentFonts& residentFonts,
                                     bool bPostScriptFonts);

// FALSE for data of neither the current nor the older form.
BOOL ReadFontSubTable(std::span<const BYTE> stored, const ResidentFonts& residentFonts, FontSubTable* pTable);
std::vector<BYTE> StoreFontSubTable(std::span<const FONT_SUB_ENTRY> table, const ResidentFonts& residentFonts);
