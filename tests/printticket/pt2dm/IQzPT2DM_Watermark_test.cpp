/*
 * Checks how the place of a text watermark is carried over. The ticket tells where the text's
 * corner is, while the settings keep an offset from the centre, so one can be turned into the
 * other only with the paper, the font size and the text known. The tests work out a corner with
 * GetWatermarkOrigin for certain settings, put it into a ticket and expect a certain offset back.
 * The last test is about which font names are taken.
 */
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "printticket/provider/WatermarkPlace.h"
#include "settings/PrintSize.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

class WatermarkReaderTest : public ReaderTest {
protected:
    void SetUp() override {
        // The base has to go first, as it provides the m_Input that Place writes to. The offset of
        // 30 and -20 makes sure that a result of 0 and 0 comes from the ticket.
        ReaderTest::SetUp();
        Place(m_Input, 30, -20);
    }

    // Has to match the nFontSize that Place sets, or the text in the ticket would count as
    // changed.
    static constexpr char16_t TEXT_SIZE[] = u"48";

    static void Place(Bytes& settings, SHORT nAcross, SHORT nDown) {
        // The settings must hold a watermark block already, since the result is used without a
        // check.
        PD_WATERMARK& watermark = *FindBlock<PD_WATERMARK>(&In(settings));
        watermark.bWatermarkOn = 1;
        watermark.nFontSize = 48;
        watermark.nOriginX = nAcross;
        watermark.nOriginY = nDown;
    }
    // The text with its corner where it stands with these settings.
    std::u16string Text(Bytes settings, const WCHAR* szSize = TEXT_SIZE, const WCHAR* szText = u"") {
        // The corner comes from the settings passed in, not from szSize and szText. A caller can
        // so change the text in the ticket and leave the corner where it was.
        const Settings placed(m_pPrinterData.get(), &In(settings));
        const auto corner = [&](Axis eAxis) { return Utf16FromUtf8(std::to_string(GetWatermarkOrigin(placed, eAxis).value_or(0))); };
        return Feature(u"psk:PageWatermark", u"psk:Text") + Parameter(u"psk:PageWatermarkTextFontSize", szSize) +
               Parameter(u"psk:PageWatermarkTextText", szText) + Parameter(u"ns0000:PageWatermarkTextFontName", u"") +
               Parameter(u"ns0000:PageWatermarkTextFontStyle", u"Regular") +
               Parameter(u"psk:PageWatermarkOriginWidth", corner(Axis::Across)) +
               Parameter(u"psk:PageWatermarkOriginHeight", corner(Axis::Down));
    }
    void ExpectAt(SHORT nAcross, SHORT nDown) {
        const PD_WATERMARK& watermark = *FindBlock<PD_WATERMARK>(&Output());
        EXPECT_EQ(watermark.nOriginX, nAcross);
        EXPECT_EQ(watermark.nOriginY, nDown);
    }
};

const std::u16string A3 = Feature(u"psk:PageMediaSize", u"psk:ISOA3"),
                     LABEL = Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize",
                                     Property(u"psk:MediaSizeWidth", u"150000") + Property(u"psk:MediaSizeHeight", u"250000"));

TEST_F(WatermarkReaderTest, TheCornerIsMeasuredOnThePaperThatIsPrintedOn) {
    for (const bool bOnA5 : {false, true}) {
        // In the second round the page is printed on A5 whatever paper is chosen, so the corner
        // has to be measured on A5.
        if (bOnA5) ChoosePrintSize(InputMain(), *FindRecordById<MD_PAPERSIZE>(*m_pPrinterData, 11));
        for (const std::u16string& paper : {A3, LABEL}) {
            EXPECT_EQ(Read(paper), S_OK);
            // The output of the first Read has the new paper. The corner of a centred text is
            // worked out on it and has to come back as no offset at all.
            Bytes centred = m_Output;
            Place(centred, 0, 0);
            EXPECT_EQ(Read(paper + Text(centred)), S_OK);
            ExpectAt(0, 0);
            EXPECT_EQ(Read(Text(centred) + paper + Snapshot(m_Input)), S_OK);   // moved in the user's own ticket
            ExpectAt(0, 0);
        }
    }
}

TEST_F(WatermarkReaderTest, WhoOnlyChangesPaperAndTextLeavesTheWatermarkInItsPlace) {
    for (const SHORT nAcross : {0, 30}) {
        Place(m_Input, nAcross, 0);
        for (const std::u16string& paper : {A3, LABEL})
            for (const auto& [szSize, szText] : {std::pair(TEXT_SIZE, u""), {u"50", u""}, {TEXT_SIZE, u"CONFIDENTIAL"}}) {
                // The corner is that of the old paper and the snapshot shows the same one, so
                // nobody moved the watermark. The offset has to stay, although a new paper, size
                // or text would put the corner of a centred text elsewhere.
                EXPECT_EQ(Read(paper + Text(m_Input, szSize, szText) + Snapshot(m_Input)), S_OK);
                ExpectAt(nAcross, 0);
            }
    }
}

TEST_F(WatermarkReaderTest, FontsWithLettersThatCantBeKeptArentTaken) {
    Place(m_Input, 0, 0);
    const auto read = [&](const WCHAR* szFont) {
        Read(Feature(u"psk:PageWatermark", u"psk:Text") + Parameter(u"ns0000:PageWatermarkTextFontName", szFont));
        return std::string(FieldText(FindBlock<PD_WATERMARK>(&Output())->szFontName));
    };
    // An empty name changes nothing, so this yields the font that the settings had before.
    const std::string former = read(u"");
    // The name is kept in single bytes, with one for each of the two special letters. The literal
    // is split because the e would otherwise be read as a further hex digit.
    EXPECT_EQ(read(u"Größe"),
              "Gr\xF6\xDF"
              "e");
    // Cyrillic letters have no place in that code page, so the former font stays instead of a
    // mangled name.
    EXPECT_EQ(read(u"Шрифт"), former);
}

}   // namespace
