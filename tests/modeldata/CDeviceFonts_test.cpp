/*
 * Checks which font file is chosen for a model and what CDeviceFonts answers from such a file, be
 * it whole, oddly laid out or damaged. Most tests build an image with WriteDeviceFonts, change
 * some of its bytes if need be, and let Open write it to a file and load it. The choice itself is
 * tried without files: Choose puts a model record together in memory and hands it to
 * ChooseFontFile. The last test goes through a printer instead, where model, settings and page
 * language decide about the fonts.
 */
#include "modeldata/CDeviceFonts.h"
#include <cstring>
#include <random>
#include "api/ModelIds.h"
#include "common/Files.h"
#include "modeldata/ModelRecordArray.h"
#include "samples/writers/FontWriter.h"
#include "tests/printerdata/PrinterTest.h"

namespace {
constexpr WCHAR PATH[] = u"C:\\fonts.fdf";

// The fonts differ where the tests need it: the second has no style name, and its tag of 16
// letters leaves no room for an end in the record.
const std::vector<SampleFont> FONTS = {
    {u"Sans", u"Bold", "SANS", 0, 0x22, {300, 500}},
    {u"Gothic", u"", "SIXTEEN-LETTERS!", 128, 0x31, {1000, 1000}},
};

class DeviceFonts : public HostTest {
protected:
    static std::unique_ptr<CDeviceFonts> Open(const std::vector<BYTE>& file) {
        DeleteFileW(PATH);
        EXPECT_TRUE(ReplaceFileBytes(PATH, {file}));
        return std::make_unique<CDeviceFonts>(PATH);
    }
};

// The file that a model chooses whose record names the given files.
std::u16string Choose(const std::vector<std::u16string>& files, bool bTwoLanguages, const FontFileChoice& choice) {
    // The record is a head, one entry for each file, then the names with their terminators.
    // Entries point to names by offsets from the start of the record, so for "A.fdf" and "B.fdf"
    // the second offset is 12 bytes after the first.
    std::u16string names;
    ModelRecordArray records;
    for (const std::u16string& file : files) names += file + u'\0';
    const DWORD cbEntries = files.size() * sizeof(MD_TEXTENTRY);
    auto* pFonts = records.Add<MD_DRIVERFONT>(MD_KIND_DRIVERFONT, 0, cbEntries + names.size() * sizeof(WCHAR));
    pFonts->EntryCount = static_cast<WORD>(files.size());
    DWORD dwOffset = sizeof *pFonts + cbEntries;
    auto* pEntry = reinterpret_cast<MD_TEXTENTRY*>(pFonts + 1);
    std::memcpy(reinterpret_cast<BYTE*>(pFonts) + dwOffset, names.data(), names.size() * sizeof(WCHAR));
    for (const std::u16string& file : files) {
        *pEntry++ = {1, dwOffset};
        dwOffset += (file.size() + 1) * sizeof(WCHAR);
    }
    MD_BASE base{};
    base.Flags2.CategoryLS = bTwoLanguages;
    return ChooseFontFile(&base, pFonts, choice);
}
}

// The first file is the normal choice. With two languages, anything but Japanese takes the second,
// provided there is one with a proper ending. Certain known names are then exchanged for others,
// depending on the pair or on the page language.
TEST(DeviceFontChoice, FollowsModelLanguageAndSettings) {
    constexpr LANGID JAPANESE = 0x411, ENGLISH = 0x409;
    EXPECT_EQ(Choose({}, false, {}), u"");
    EXPECT_EQ(Choose({u"A.fdf", u"B.fdf"}, false, {ENGLISH}), u"A.fdf");
    EXPECT_EQ(Choose({u"A.fdf", u"B.FDF"}, true, {ENGLISH}), u"B.FDF");
    EXPECT_EQ(Choose({u"A.fdf", u"B.fdf"}, true, {JAPANESE}), u"A.fdf");
    EXPECT_EQ(Choose({u"A.fdf"}, true, {ENGLISH}), u"A.fdf");
    // No ending, one in mixed case and one with more behind it are all turned down, and the first
    // file is used.
    for (const WCHAR* other : {u"B", u"B.Fdf", u"B.fdf.old"}) EXPECT_EQ(Choose({u"A.fdf", other}, true, {ENGLISH}), u"A.fdf");
    for (const LANGID language : {ENGLISH, JAPANESE}) EXPECT_EQ(Choose({u"QvJpns.fdf", u"QvAgfa1.fdf"}, true, {language}), u"QVAGJP.fdf");
    EXPECT_EQ(Choose({u"QvBitPCL.fdf"}, false, {ENGLISH, PDL_VPDL}), u"QvBitPS.fdf");
    EXPECT_EQ(Choose({u"QvBitPCL.fdf"}, false, {ENGLISH, PDL_PCL5E}), u"QvBitPCL.fdf");
    EXPECT_EQ(Choose({u"A.fdf"}, false, {ENGLISH, PDL_PCL5C, true}), u"QvPre2.fdf");
}

TEST_F(DeviceFonts, AnswersWhatTheFileSays) {
    const auto fonts = Open(WriteDeviceFonts(FONTS));
    ASSERT_EQ(fonts->GetFontCount(), 2u);
    EXPECT_EQ(fonts->GetFaceName(0), FONTS[0].face);
    EXPECT_EQ(fonts->GetStyleName(1), FONTS[1].style);
    EXPECT_STREQ(fonts->GetFontTag(0), "SANS");
    EXPECT_STREQ(fonts->GetFontTag(1), "SIXTEEN-LETTERS!");
    EXPECT_EQ(fonts->GetPitchAndFamily(1), 0x31);
    EXPECT_EQ(fonts->GetFontBlock20(0)[1], 500);
    // Comes from the first font; the second doesn't count, as a later test shows.
    EXPECT_EQ(fonts->GetMaxSharedValue(), sizeof(FDF_GLYPHSET));
    EXPECT_FALSE(fonts->GetFontBlock3(0));
    EXPECT_FALSE(fonts->GetFaceName(2));
    // The largest index there is. A bounds check that multiplies it first would overflow and might
    // let it through.
    EXPECT_FALSE(fonts->GetFontRecord(~DWORD{0}));
}

// Moves the glyph set, face name and widths to places that suit no 4-byte field, and 1 and 3 suit
// no 2-byte character either. The answers must be the same as for an ordinary file.
TEST_F(DeviceFonts, WhatTheyHoldBeginsAnywhere) {
    for (const SIZE_T nPlace : {1, 2, 3}) {   // behind a multiple of 4
        std::vector<BYTE> file = WriteDeviceFonts({FONTS[0]});
        FDF_FILE head;
        std::memcpy(&head, file.data(), sizeof head);
        DWORD dwFont;
        std::memcpy(&dwFont, &file[sizeof head], sizeof dwFont);
        FDF_FONT font;
        std::memcpy(&font, &file[dwFont], sizeof font);
        // Copies a block to the end of the file and returns its new offset. The end is first
        // rounded up to a multiple of 4, then nPlace is added: from 101 bytes with nPlace 2 the
        // block begins at 106. The bytes are copied out beforehand because growing the file may
        // move its memory.
        const auto move = [&](DWORD dwStart, SIZE_T cb) {
            const std::vector<BYTE> moved(file.begin() + dwStart, file.begin() + dwStart + cb);
            file.resize((file.size() + 3) / 4 * 4 + nPlace);
            file.insert(file.end(), moved.begin(), moved.end());
            return static_cast<DWORD>(file.size() - cb);
        };
        head.GlyphSets[0] = move(head.GlyphSets[0], sizeof(FDF_GLYPHSET));
        // Offsets within a font count from the font's record, those in the head from the start of
        // the file. Hence dwFont is added for the move and taken off again.
        font.FaceName = move(dwFont + font.FaceName, (FONTS[0].face.size() + 1) * sizeof(WCHAR)) - dwFont;
        font.Widths = move(dwFont + font.Widths, FONTS[0].widths.size() * sizeof(WORD)) - dwFont;
        // Head and font were changed as copies and go back last, when the file no longer grows.
        std::memcpy(file.data(), &head, sizeof head);
        std::memcpy(&file[dwFont], &font, sizeof font);

        const auto fonts = Open(file);
        EXPECT_EQ(fonts->GetMaxSharedValue(), sizeof(FDF_GLYPHSET)) << nPlace;
        ASSERT_TRUE(fonts->GetFaceName(0)) << nPlace;
        EXPECT_EQ(fonts->GetFaceName(0), FONTS[0].face);
        ASSERT_TRUE(fonts->GetFontBlock20(0)) << nPlace;
        EXPECT_EQ(fonts->GetFontBlock20(0)[1], 500);
    }
}

TEST_F(DeviceFonts, ATagWithoutRoomForItsEndLeavesTheNextFieldAlone) {
    std::vector<BYTE> file = WriteDeviceFonts(FONTS);
    const std::string tag = FONTS[1].tag;
    const SIZE_T next = std::search(file.begin(), file.end(), tag.begin(), tag.end()) - file.begin() + tag.size();
    // The byte behind the tag is no longer zero. Reading on to the next zero would make the tag
    // too long, and ending it in place would destroy this byte.
    file[next] = 'x';
    const auto fonts = Open(file);
    const char* szTag = fonts->GetFontTag(1);
    EXPECT_EQ(szTag, tag);
    // Steps back from the first record over the two font offsets and the head to the start of the
    // loaded image.
    const BYTE* pImage = fonts->GetFontRecord(0) - (sizeof(FDF_FILE) + 2 * sizeof(DWORD));
    EXPECT_EQ(pImage[next], 'x');
}

TEST_F(DeviceFonts, ShiftJisFontsDoNotCountForTheLargest) { EXPECT_EQ(Open(WriteDeviceFonts({FONTS[1]}))->GetMaxSharedValue(), 0); }

// Has no expectations of its own: it passes if opening and reading 500 damaged files neither
// crashes nor reads where it must not. The fixed seed makes each run damage them alike.
TEST_F(DeviceFonts, DamagedFilesAreSafe) {
    const std::vector<BYTE> good = WriteDeviceFonts(FONTS);
    std::mt19937 random(1);
    for (int i = 0; i < 500; ++i) {
        std::vector<BYTE> file = good;
        // Every second file is also cut short, possibly to nothing.
        if (i % 2) file.resize(random() % file.size());
        for (int n = 0; n < 4 && file.size() > 8; ++n) {
            // Values around the limits of counts and offsets: none, one, the largest signed and
            // unsigned, the last byte of the file, and a random one.
            const DWORD values[] = {0, 1, 0x7FFFFFFF, 0xFFFFFFFF, static_cast<DWORD>(good.size() - 1), static_cast<DWORD>(random())};
            std::memcpy(&file[random() % (file.size() - 4)], &values[random() % std::size(values)], sizeof(DWORD));
        }
        const auto fonts = Open(file);
        SIZE_T sum = fonts->GetMaxFontWord42() + fonts->GetMaxSharedValue();
        // A damaged count may be huge, so at most nine fonts are looked at.
        for (DWORD n = 0; n < std::min<DWORD>(fonts->GetFontCount(), 9); ++n) {
            if (const WCHAR* szName = fonts->GetFaceName(n)) sum += wcslen(szName);
            if (const char* szTag = fonts->GetFontTag(n)) sum += std::strlen(szTag);
            // Touching the last byte shows whether the whole block lies within the file.
            if (const BYTE* pMetrics = fonts->GetFontMetrics(n)) sum += pMetrics[sizeof(FDF_METRICS) - 1];
            // Widths that are handed out promise a glyph set and one width for each of its glyphs,
            // so the loop relies on both.
            if (const WORD* pWidths = fonts->GetFontBlock20(n))
                for (DWORD g = 0; g < reinterpret_cast<const FDF_GLYPHSET*>(fonts->GetFontSharedBlock(n))->GlyphCount; ++g)
                    sum += pWidths[g];
            sum += fonts->GetFontBlock19Length(n) + fonts->GetPitchAndFamily(n);
        }
        // Keeps the compiler from dropping the reads, whose results nobody uses.
        volatile SIZE_T used = sum;
        static_cast<void>(used);
    }
}

using DeviceFontsOfPrinter = PrinterTest;
TEST_F(DeviceFontsOfPrinter, StandInTheFileOfItsModel) {
    const PrinterData pPrinterData = Open();
    const DWORD dwFonts = CDeviceFonts((DRIVER_FOLDER + std::u16string(u"QvAgfa1.fdf")).c_str()).GetFontCount();
    EXPECT_GT(dwFonts, 0u);
    EXPECT_EQ(pPrinterData->GetDeviceFonts()->GetFontCount(), dwFonts);

    ASSERT_TRUE(pPrinterData->GetMainPrivateData());
    pPrinterData->GetMainPrivateData()->PrintFlags.bNoDeviceFonts = 1;   // but PCL 5 always has them
    pPrinterData->GetPrinterSetup()->bPdlID = PDL_VPDL;
    CDeviceFonts none(pPrinterData.get());
    EXPECT_EQ(none.GetFontCount(), 0u);
    EXPECT_FALSE(none.IsDeviceFontSupported(nullptr));
    pPrinterData->GetPrinterSetup()->bPdlID = PDL_PCL5E;
    // The same object changes its answer once the page language does, so it asks the printer's
    // setup at each call and not just when it is made.
    EXPECT_TRUE(none.IsDeviceFontSupported(nullptr));
}
