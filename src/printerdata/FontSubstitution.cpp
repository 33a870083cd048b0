/*
 * Pairs TrueType families with the ids of the printer's fonts and converts such tables to and from
 * bytes. A table in memory holds ids, while the stored form holds font names, because an id is
 * only a place in the font file and may mean another font when that file changes. Reading and
 * storing therefore both need a ResidentFonts to translate. Names are limited to 31 characters,
 * which leaves room for the terminator in the 32 of an entry.
 */
#include "printerdata/FontSubstitution.h"
#include <algorithm>
#include <cstring>
#include "api/DeviceFontRecords.h"
#include "api/StoredRecords.h"
#include "platform/graphics.h"

namespace {
constexpr SIZE_T MOST_SYSTEM_FONTS = 1024, MOST_RESIDENT_FONTS = 255;
constexpr SIZE_T LONGEST_NAME = 31;

// Searched by the left column with an exact comparison. The right column may repeat a name, as
// Courier shows: several TrueType faces can share one printer font.
constexpr struct {
    const WCHAR *szTrueType, *szPostScript;
} SAME_DESIGN[] = {
    {u"Arial", u"Helvetica"},
    {u"Book Antiqua", u"Palatino"},
    {u"Bookman Old Style", u"ITC Bookman"},
    {u"Century Gothic", u"ITC Avant Garde Gothic"},
    {u"Century Schoolbook", u"New Century Schoolbook"},
    {u"Courier", u"Courier"},
    {u"Courier New", u"Courier"},
    {u"Monotype Corsiva", u"ITC Zapf Chancery"},
    {u"Monotype Sorts", u"ITC Zapf Dingbats"},
    {u"Symbol", u"Symbol"},
    {u"Times New Roman", u"Times New Roman"},
};

// Called by EnumFontFamiliesExW for each font, with the set behind lParam. The result is 1 even
// when the set is full, since 0 would end the enumeration. The same family may arrive once per
// character set; the set keeps it once. Names with a leading @ are the variants for vertical text.
int CollectFont(const LOGFONTW* pFont, const TEXTMETRICW*, DWORD dwFontType, LPARAM lParam) {
    auto& fonts = *reinterpret_cast<std::set<std::u16string>*>(lParam);
    const bool bVertical = pFont->lfFaceName[0] == '@';
    if (dwFontType == TRUETYPE_FONTTYPE && !bVertical && fonts.size() < MOST_SYSTEM_FONTS) fonts.insert(pFont->lfFaceName);
    return 1;
}

WORD GetSelection(CApiDeviceFonts& fonts, DWORD dwFont) {
    const BYTE* pMetrics = fonts.GetFontMetrics(dwFont);
    WORD wSelection = 0;
    // The metrics are plain bytes, so the field is copied out rather than read through a pointer
    // that may not be aligned. Without metrics the 0 makes the font count as unstyled.
    if (pMetrics) std::memcpy(&wSelection, pMetrics + offsetof(FDF_METRICS, Selection), sizeof wSelection);
    return wSelection;
}

// The family that a font belongs to: its face without the style. Empty: it stands for no family.
std::u16string GetFamily(CApiDeviceFonts& fonts, DWORD dwFont, bool bBitmapFonts) {
    const WCHAR* szFace = fonts.GetFaceName(dwFont);
    if (!szFace || !wcscmp(szFace, u"GLYPHCODE")) return {};
    const std::u16string face = szFace;
    const WCHAR* szStyle = fonts.GetStyleName(dwFont);
    const std::u16string style = szStyle ? szStyle : u"";
    const bool bStyled = GetSelection(fonts, dwFont) != 0 && style != u"Regular";
    if (bBitmapFonts && bStyled) return face == u"Coronet" || face == u"Marigold" ? face : u"";   // scripts exist in one style only
    const std::u16string ending = u' ' + style;
    // The blank belongs to the ending: "Arial Bold" with the style "Bold" gives "Arial", but
    // "SemiBold" would stay whole. A face that doesn't end in its style is itself the family.
    return !style.empty() && face.ends_with(ending) ? face.substr(0, face.size() - ending.size()) : face;
}

// Copies the field first, because in a packed record it may not be aligned. The search stops after
// 31 characters, so a name without a terminator is cut there instead of being read beyond its end.
template<SIZE_T CAPACITY>
std::u16string ReadName(const WCHAR (&name)[CAPACITY]) {
    WCHAR szName[CAPACITY];
    std::memcpy(szName, &name, sizeof szName);
    return {szName, std::find(szName, szName + LONGEST_NAME, u'\0')};
}

FONT_SUB_ENTRY MakeEntry(const std::u16string& face, WORD wFontID) {
    // Starts out as zeros, and at most 31 of the 32 characters are copied, so the name always has
    // its terminator.
    FONT_SUB_ENTRY entry{};
    std::memcpy(&entry.wszFaceName, face.data(), std::min(face.size(), LONGEST_NAME) * sizeof(WCHAR));
    entry.wFontID = wFontID;
    return entry;
}

const WCHAR* FindSameDesign(const std::u16string& trueTypeFace) {
    for (const auto& pair : SAME_DESIGN)
        if (trueTypeFace == pair.szTrueType) return pair.szPostScript;
    // An empty name finds NO_FONT, because ResidentFonts takes up no empty family.
    return u"";
}

// Takes whole records only; a remainder would be dropped, which is why ReadFontSubTable checks the
// size before.
template<class Record>
std::vector<Record> ReadRecords(std::span<const BYTE> stored) {
    std::vector<Record> records(stored.size() / sizeof(Record));
    std::copy_n(stored.data(), records.size() * sizeof(Record), reinterpret_cast<BYTE*>(records.data()));
    return records;
}
}

std::set<std::u16string> ListSystemFonts() {
    std::set<std::u16string> fonts;
    const HDC hdc = GetDC(nullptr);
    if (!hdc) return fonts;
    LOGFONTW wanted{};
    // With this character set and an empty face name the enumeration covers the fonts of all
    // character sets.
    wanted.lfCharSet = DEFAULT_CHARSET;
    EnumFontFamiliesExW(hdc, &wanted, CollectFont, reinterpret_cast<LPARAM>(&fonts), 0);
    ReleaseDC(nullptr, hdc);
    return fonts;
}

ResidentFonts::ResidentFonts(CApiDeviceFonts& fonts, bool bBitmapFonts) {
    // Keeps the ids within a WORD: the last possible index, 65534, gets id 65535.
    const DWORD dwCount = std::min<DWORD>(fonts.GetFontCount(), 0xFFFF);
    for (DWORD dwFont = 0; dwFont < dwCount && m_ids.size() < MOST_RESIDENT_FONTS; ++dwFont) {
        const std::u16string family = GetFamily(fonts, dwFont, bBitmapFonts).substr(0, LONGEST_NAME);
        // The first font of a family gives it its id, and later styles are passed over. When
        // "Arial" has index 4 and "Arial Bold" index 5, the family Arial has id 5, and GetName(6)
        // is empty.
        if (!family.empty()) m_ids.try_emplace(family, static_cast<WORD>(dwFont + 1));
    }
}

WORD ResidentFonts::FindID(const std::u16string& name) const {
    const auto found = m_ids.find(name);
    return found != m_ids.end() ? found->second : NO_FONT;
}

std::u16string ResidentFonts::GetName(WORD wFontID) const {
    const auto found = std::ranges::find(m_ids, wFontID, [](const auto& font) { return font.second; });
    return found != m_ids.end() ? found->first : u"";
}

FontSubTable MakeDefaultFontSubTable(const std::set<std::u16string>& systemFonts, const ResidentFonts& residentFonts,
                                     bool bPostScriptFonts) {
    FontSubTable table;
    // Faces without a counterpart in the printer get no entry at all. The others follow the order
    // of the set.
    for (const std::u16string& face : systemFonts)
        if (const WORD wFontID = residentFonts.FindID(bPostScriptFonts ? FindSameDesign(face) : face))
            table.push_back(MakeEntry(face, wFontID));
    return table;
}

BOOL ReadFontSubTable(std::span<const BYTE> stored, const ResidentFonts& residentFonts, FontSubTable* pTable) {
    pTable->clear();
    // No data at all passes this test, too, and gives an empty table. A size that fits both forms
    // is read as the current one. A font name that the printer doesn't have leaves its entry in
    // the table, with NO_FONT.
    if (stored.size() % sizeof(FONT_SUB_RECORD) == 0) {
        for (const FONT_SUB_RECORD& record : ReadRecords<FONT_SUB_RECORD>(stored))
            pTable->push_back(MakeEntry(ReadName(record.wszFaceName), residentFonts.FindID(ReadName(record.wszPrinterFont))));
        return TRUE;
    }
    if (stored.size() % sizeof(FONT_SUB_ENTRY) != 0) return FALSE;
    // These entries carry the id itself, so it is taken over without a lookup.
    for (const FONT_SUB_ENTRY& entry : ReadRecords<FONT_SUB_ENTRY>(stored))   // the older form
        pTable->push_back(MakeEntry(ReadName(entry.wszFaceName), entry.wFontID));
    return TRUE;
}

std::vector<BYTE> StoreFontSubTable(std::span<const FONT_SUB_ENTRY> table, const ResidentFonts& residentFonts) {
    std::vector<BYTE> stored;
    for (const FONT_SUB_ENTRY& entry : table) {
        const std::u16string face = ReadName(entry.wszFaceName), font = residentFonts.GetName(entry.wFontID);
        // The zeros end both names. An id without a name is stored as an empty font name, which
        // reads back as NO_FONT.
        FONT_SUB_RECORD record{};
        std::memcpy(&record.wszFaceName, face.data(), face.size() * sizeof(WCHAR));
        std::memcpy(&record.wszPrinterFont, font.data(), font.size() * sizeof(WCHAR));
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(&record);
        stored.insert(stored.end(), pBytes, pBytes + sizeof record);
    }
    return stored;
}
