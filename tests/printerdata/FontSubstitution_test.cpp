/*
 * Builds lists of fonts resident in a printer, pairs system fonts with them and checks how these
 * pairs are stored and read. Sample fonts are written to a file, loaded through CDeviceFonts and
 * turned into ResidentFonts, which finds a font's ID by its family name. MakeDefaultFontSubTable
 * joins such a list with the names of system fonts, and its table then goes through
 * StoreFontSubTable and ReadFontSubTable.
 */
#include "printerdata/FontSubstitution.h"
#include <cstring>
#include "api/StoredRecords.h"
#include "common/Files.h"
#include "modeldata/CDeviceFonts.h"
#include "samples/writers/FontWriter.h"
#include "tests/HostTest.h"

namespace {
using Names = std::set<std::u16string>;
using Pairs = std::vector<std::pair<std::u16string, WORD>>;
constexpr WORD BOLD = 0x20;

SampleFont Font(const WCHAR* szFace, const WCHAR* szStyle, WORD wSelection = 0) { return {szFace, szStyle, "", 0, 0, {500}, wSelection}; }

Pairs GetPairs(const FontSubTable& table) {
    Pairs pairs;
    for (const FONT_SUB_ENTRY& entry : table) {
        // Takes the whole field of 32 characters at once; the string made from it ends at the
        // first null, so a null must lie among them.
        WCHAR szFace[32];
        std::memcpy(szFace, &entry.wszFaceName, sizeof szFace);
        pairs.emplace_back(szFace, entry.wFontID);
    }
    return pairs;
}

class FontSubstitution : public HostTest {
protected:
    // The CDeviceFonts ends with this function and the next call overwrites the same file, yet
    // earlier results are still used, so a ResidentFonts must own its names.
    static ResidentFonts List(const std::vector<SampleFont>& fonts, bool bBitmapFonts = false) {
        const std::vector<BYTE> file = WriteDeviceFonts(fonts);
        EXPECT_TRUE(ReplaceFileBytes(u"C:\\fonts.fdf", {std::span<const BYTE>(file)}));
        CDeviceFonts deviceFonts(u"C:\\fonts.fdf");
        return {deviceFonts, bBitmapFonts};
    }
};
}

TEST_F(FontSubstitution, ListsTrueTypeFamiliesOnce) {
    EXPECT_EQ(ListSystemFonts(), Names());
    // Windows lists vertical faces under a second name that starts with @; neither that name nor
    // the second charset may add a family.
    host::AddFont({.face = u"b", .file = "", .charsets = {0, 128}, .vertical = true});
    host::AddFont({.face = u"Z", .file = ""});
    EXPECT_EQ(ListSystemFonts(), (Names{u"Z", u"b"}));
}

TEST_F(FontSubstitution, TheFirstFontOfAFamilyStandsForIt) {
    // IDs are positions counted from one. "Arial Bold" without its style is "Arial", so 2 stands
    // for that family and the later 3 has no name. "Bold" would have nothing left and keeps its
    // name.
    const ResidentFonts fonts = List({Font(u"GLYPHCODE", u""), Font(u"Arial Bold", u"Bold", BOLD), Font(u"Arial", u"Regular"),
                                      Font(u"Bold", u"Bold", BOLD), Font(u"Courier", u"")});
    EXPECT_EQ(fonts.FindID(u"Arial"), 2);
    EXPECT_EQ(fonts.FindID(u"Bold"), 4);
    EXPECT_EQ(fonts.FindID(u"Courier"), 5);
    EXPECT_EQ(fonts.FindID(u"GLYPHCODE"), ResidentFonts::NO_FONT);
    EXPECT_EQ(fonts.GetName(2), u"Arial");
    EXPECT_EQ(fonts.GetName(3), u"");
}

TEST_F(FontSubstitution, StyledBitmapFontsHaveNoFamily) {
    const std::vector<SampleFont> fonts = {Font(u"Arial Bold", u"Bold", BOLD), Font(u"Coronet", u"Italic", 1),
                                           Font(u"Arial", u"Regular", 0x40)};
    // For bitmap fonts the bold Arial at 1 no longer stands for "Arial", so the regular one at 3
    // is found.
    const ResidentFonts bitmapFonts = List(fonts, true);
    EXPECT_EQ(bitmapFonts.FindID(u"Arial"), 3);
    EXPECT_EQ(bitmapFonts.FindID(u"Coronet"), 2);
}

TEST_F(FontSubstitution, DefaultsPairTheSameNameOrTheSameDesign) {
    const ResidentFonts fonts = List({Font(u"Helvetica", u""), Font(u"Courier", u""), Font(u"Times New Roman", u"")});
    const Names systemFonts = {u"Arial", u"Courier", u"Courier New", u"Times New Roman", u"Unknown"};
    // With true, fonts of similar design pair too: Arial with Helvetica, Courier New with Courier.
    // With false only equal names do. "Unknown" is left out either way.
    EXPECT_EQ(GetPairs(MakeDefaultFontSubTable(systemFonts, fonts, true)),
              (Pairs{{u"Arial", 1}, {u"Courier", 2}, {u"Courier New", 2}, {u"Times New Roman", 3}}));
    EXPECT_EQ(GetPairs(MakeDefaultFontSubTable(systemFonts, fonts, false)), (Pairs{{u"Courier", 2}, {u"Times New Roman", 3}}));
}

TEST_F(FontSubstitution, StoredTablesComeBackAndOlderOnesAreRead) {
    const std::u16string longName(40, u'x');
    const ResidentFonts fonts = List({Font(u"Courier", u""), Font(longName.c_str(), u"")});
    // A system name cut to 31 characters must still find the resident font whose name has 40.
    const FontSubTable table = MakeDefaultFontSubTable({u"Courier", longName.substr(0, 31)}, fonts, false);
    const std::vector<BYTE> stored = StoreFontSubTable(table, fonts);
    FontSubTable read;
    ASSERT_EQ(stored.size(), 2 * sizeof(FONT_SUB_RECORD));
    ASSERT_TRUE(ReadFontSubTable(stored, fonts, &read));
    EXPECT_EQ(GetPairs(read), GetPairs(table));
    // A printer without Courier keeps the entry, but its ID becomes NO_FONT.
    ASSERT_TRUE(ReadFontSubTable(stored, List({Font(u"Other", u"")}), &read));
    EXPECT_EQ(GetPairs(read)[0], (std::pair<std::u16string, WORD>{u"Courier", ResidentFonts::NO_FONT}));

    // The older form is the bare array of FONT_SUB_ENTRY, so the table's own memory serves as
    // stored data.
    const BYTE* pOlder = reinterpret_cast<const BYTE*>(table.data());
    ASSERT_TRUE(ReadFontSubTable({pOlder, 2 * sizeof(FONT_SUB_ENTRY)}, fonts, &read));
    EXPECT_EQ(GetPairs(read), GetPairs(table));

    ASSERT_TRUE(ReadFontSubTable(std::vector<BYTE>(4224, 0xFF), fonts, &read));   // fits both forms; names without an end
    // 4224 bytes are 33 records of 128 or 64 entries of 66; the count of 33 shows that the newer
    // form is tried first.
    EXPECT_EQ(read.size(), 33u);
    // 100 bytes fit neither form. The failure also empties the table, which still held 33 entries.
    EXPECT_FALSE(ReadFontSubTable(std::vector<BYTE>(100), fonts, &read));
    EXPECT_TRUE(read.empty());
}
