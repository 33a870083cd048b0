// Tickets that other programs wrote: by the public schema alone, with prefixes, sizes and words of their own.
#include <fstream>
#include <iterator>
#include "api/ModelIds.h"
#include "tests/Folders.h"
#include "tests/printticket/provider/ProviderTest.h"

namespace {

constexpr SHORT PAPER_A5 = 11;

// What such a ticket makes of settings for A4; the rest stays as it was.
struct Expected {
    const char* szFile;
    // A width of 0 means that the width is not compared; FreeSize.xml is the one row that sets it.
    // A4 has two roles: it is the default, and it is the mark by which the test skips the second
    // road.
    SHORT nPaper = PAPER_A4, nWidth = 0, nOrientation = DMORIENT_PORTRAIT;
    SHORT nDuplex = DMDUP_SIMPLEX, nCopies = 1, nColor = DMCOLOR_COLOR, nSource = SOURCE_AUTO, nScale = 100;
    WORD wPagesPerSheet = 1;
    bool bStapled = false;
};
// A row names just the fields that differ from the defaults. Photo.xml names none, so it must come
// out as one plain A4 copy in colour.
constexpr Expected EXPECTED[] = {
    {.szFile = "Letter.xml", .nPaper = PAPER_LETTER, .nDuplex = DMDUP_VERTICAL, .nCopies = 3},
    {.szFile = "SizeWithoutName.xml", .nPaper = PAPER_A3},
    {.szFile = "TurnedSheet.xml", .nPaper = PAPER_A5, .nOrientation = DMORIENT_LANDSCAPE},
    {.szFile = "Photo.xml"},
    {.szFile = "Grayscale.xml", .nColor = DMCOLOR_MONOCHROME},
    {.szFile = "FreeSize.xml", .nPaper = PAPER_CUSTOM, .nWidth = 1500},
    {.szFile = "Handout.xml", .nOrientation = DMORIENT_LANDSCAPE, .nDuplex = DMDUP_HORIZONTAL, .wPagesPerSheet = 4},
    {.szFile = "Report.xml", .nCopies = 2, .nSource = SOURCE_CASSETTE1, .bStapled = true},
    {.szFile = "Scaled.xml", .nScale = 70},
    {.szFile = "OtherPrinter.xml", .nPaper = PAPER_A5},
};

class ForeignTickets : public ProviderTest {
protected:
    // A file that does not open is reported but does not end the test, because a fatal assertion
    // can't stand in a function that returns a value; the text is then empty. Without any line
    // break find gives npos, and npos + 1 wraps to 0, so the whole text is kept.
    static DocumentPtr Load(const char* szFile) {
        std::ifstream file(FOREIGN_TICKETS + "/" + szFile);
        EXPECT_TRUE(file) << szFile;
        std::string xml(std::istreambuf_iterator<char>(file), {});
        return ParseDocument(Utf16FromUtf8(xml.substr(xml.find('\n') + 1)));   // behind the encoding, which was another one
    }
    // Takes the settings by value, so the caller's stay untouched. They must hold a PD_MAIN block,
    // since the result of FindBlock is dereferenced at once.
    static void Check(std::vector<BYTE> settings, const Expected& expected, const char* szRoad) {
        const auto& devMode = *reinterpret_cast<DEVMODEW*>(settings.data());
        const PD_MAIN& main = *FindBlock<PD_MAIN>(const_cast<DEVMODEW*>(&devMode));
        const testing::ScopedTrace trace(__FILE__, __LINE__, std::string(expected.szFile) + ", " + szRoad);
        EXPECT_EQ(devMode.dmPaperSize, expected.nPaper);
        if (expected.nWidth) { EXPECT_EQ(devMode.dmPaperWidth, expected.nWidth); }
        EXPECT_EQ(devMode.dmOrientation, expected.nOrientation);
        EXPECT_EQ(devMode.dmDuplex, expected.nDuplex);
        EXPECT_EQ(devMode.dmCopies, expected.nCopies);
        EXPECT_EQ(devMode.dmColor, expected.nColor);
        EXPECT_EQ(devMode.dmDefaultSource, expected.nSource);
        EXPECT_EQ(devMode.dmScale, expected.nScale);
        EXPECT_EQ(main.wPagesPerSheet, expected.wPagesPerSheet);
        EXPECT_EQ(main.Staple.bOn, expected.bStapled);
    }
};

TEST_F(ForeignTickets, MeanWhatTheySay) {
    const Provider provider = CreateFor(COLOUR);
    // All tickets are laid over these same A4 settings, so a field that a ticket leaves out keeps
    // the value from here and the order of the rows does not matter.
    const std::vector<BYTE> settings =
        ToSettings(provider, CopyDevMode(Open()->GetDevModeW()), ParseSchema(Feature(u"psk:PageMediaSize", u"psk:ISOA4")));
    for (const Expected& expected : EXPECTED) {
        const DocumentPtr pTicket = Load(expected.szFile);
        Check(ToSettings(provider, settings, pTicket), expected, "read");
        if (expected.nPaper == PAPER_A4) continue;   // a valid ticket tells the printer's own paper
        // Validation changes the ticket in place, and the changed document is what gets written
        // out, parsed again and read below. Letter.xml, for one, must still give Letter, long-edge
        // duplex and 3 copies after that round.
        EXPECT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED) << expected.szFile;
        const std::u16string written = Utf16FromUtf8(GetXml(pTicket.Get()));   // as programs get it
        Check(ToSettings(provider, settings, ParseDocument(written)), expected, "validated");
    }
}

}   // namespace
