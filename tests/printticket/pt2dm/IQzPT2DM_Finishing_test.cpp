#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

class FinishingReaderTest : public ReaderTest {
protected:
    static std::u16string Edge(const std::u16string& option) {
        return Feature(u"psk:JobBindAllDocuments", u"psk:None", u"", Feature(u"ns0000:JobBindAllDocumentsFeedingEdge", option));
    }
    static std::u16string Staple(const std::u16string& option) { return Feature(u"psk:JobStapleAllDocuments", option); }
    const std::u16string PORTRAIT = Parameter(u"ns0000:JobBindAllDocumentsBaseOrientation", u"Portrait");
};

TEST_F(FinishingReaderTest, StaplesFollowTheBoundEdgeWhereverItStands) {
    const struct {
        const WCHAR *szEdge, *szStaple;
        WORD nPosition;
    } cases[] = {
        {u"psk:None", u"psk:StapleTopLeft", STAPLE_TOP_LEFT},          {u"psk:None", u"psk:StapleBottomRight", STAPLE_TOP_RIGHT},
        {u"psk:BindLeft", u"psk:StapleBottomLeft", STAPLE_TOP_RIGHT},  {u"psk:BindRight", u"psk:StapleTopRight", STAPLE_TOP_LEFT},
        {u"psk:BindRight", u"psk:StapleDualRight", STAPLE_DUAL_RIGHT}, {u"psk:BindTop", u"ns0000:StapleDual", STAPLE_DUAL},
    };
    for (const auto& test : cases) {
        InputMain().Staple.nPosition = STAPLE_BOTTOM_RIGHT;   // of before: it doesn't count
        EXPECT_EQ(Read(Staple(test.szStaple) + Edge(test.szEdge) + PORTRAIT), S_OK);
        EXPECT_EQ(OutputMain().Staple.bOn, 1);
        EXPECT_EQ(OutputMain().Staple.nPosition, test.nPosition) << Utf8FromUtf16(test.szEdge) << Utf8FromUtf16(test.szStaple);
    }
    EXPECT_EQ(Read(Staple(u"psk:StapleTopLeft") + Edge(u"psk:BindRight")), S_OK);
    EXPECT_FALSE(OutputMain().Binding.bOn);   // nobody said which way round the page is
}

TEST_F(FinishingReaderTest, NoBindingInTheUsersOwnTicketIsMeant) {
    EXPECT_EQ(Read(Edge(u"psk:BindLeft") + PORTRAIT + Parameter(u"psk:JobBindAllDocumentsGutter", u"20000")), S_OK);
    EXPECT_TRUE(OutputMain().Binding.bOn);
    m_Input = m_Output;
    const std::u16string none = Feature(u"psk:JobBindAllDocuments", u"psk:None");
    EXPECT_EQ(Read(none), S_OK);
    EXPECT_TRUE(OutputMain().Binding.bOn);
    EXPECT_EQ(Read(Snapshot(m_Input) + none + PORTRAIT + Parameter(u"psk:JobBindAllDocumentsGutter", u"20000")), S_OK);
    EXPECT_FALSE(OutputMain().Binding.bOn);
    EXPECT_EQ(OutputMain().dGutter, 0);
}

TEST_F(FinishingReaderTest, PrintersWithoutFinisherDoNothing) {
    m_pPrinterData->GetPrinterSetup()->dwInstalledOptions = 0;
    m_pPrinterData->GetModelHeader()->Flags1.Punch = 0;
    InputMain().Staple.bOn = InputMain().Punch.bOn = 1;
    EXPECT_EQ(Read(Staple(u"psk:StapleTopLeft") + Feature(u"psk:JobHolePunch", u"psk:LeftEdge")), S_OK);
    EXPECT_FALSE(OutputMain().Staple.bOn);
    EXPECT_FALSE(OutputMain().Punch.bOn);
}

TEST_F(FinishingReaderTest, CountsStayInTheirRoom) {
    EXPECT_EQ(Read(Parameter(u"ns0000:JobStapleCount", u"70")), S_OK);
    EXPECT_EQ(OutputMain().StapleCount.nCount, 70);
    m_pPrinterData->GetModelHeader()->Max_Staple_Count = 0;
    EXPECT_EQ(Read(Parameter(u"ns0000:JobStapleCount", u"70")), S_OK);
    EXPECT_EQ(OutputMain().Staple.nCount, 63);
    EXPECT_EQ(Read(Parameter(u"ns0000:JobStapleCount", u"-1")), S_OK);
    EXPECT_EQ(OutputMain().Staple.nCount, InputMain().Staple.nCount);
    for (const WCHAR* szGutter : {u"nan", u"none", u"", u"-100000", u"1e300"}) {
        EXPECT_EQ(Read(Parameter(u"psk:JobBindAllDocumentsGutter", szGutter)), S_OK);
        EXPECT_EQ(OutputMain().dGutter, 0) << Utf8FromUtf16(szGutter);
    }
    for (const auto& [szGutter, gutter] : {std::pair(u"0", -0.2), {u"2540", -0.1}, {u"17780", 0.5}}) {
        EXPECT_EQ(Read(Parameter(u"psk:JobBindAllDocumentsGutter", szGutter)), S_OK);
        EXPECT_NEAR(OutputMain().dGutter, gutter, 1e-9) << Utf8FromUtf16(szGutter);
    }
}

// Tickets have no word for some edges.
TEST_F(FinishingReaderTest, HolesInTheUsersOwnTicketStayWhereTheyAre) {
    const std::u16string on = Feature(u"psk:JobHolePunch", u"ns0000:On", u"", Feature(u"ns0000:HoleCount", u"ns0000:TwoHole"));
    InputMain().Punch.bOn = InputMain().Punch.bAllowed = 1;
    for (const WORD nCode : {PUNCH_TWO, PUNCH_TWO_TOP}) {
        InputMain().Punch.nCode = nCode;
        EXPECT_EQ(Read(Snapshot(m_Input) + on), S_OK);
        EXPECT_TRUE(OutputMain().Punch.bOn);
        EXPECT_EQ(OutputMain().Punch.nCode, nCode);
    }
    InputMain().Punch.bOn = 0;
    for (const std::u16string& ticket : {on, Snapshot(m_Input) + on}) {
        EXPECT_EQ(Read(ticket), S_OK);
        EXPECT_TRUE(OutputMain().Punch.bOn);
        EXPECT_EQ(OutputMain().Punch.nCode, PUNCH_TWO_LEFT);
    }
}

TEST_F(FinishingReaderTest, HolesWithoutANumberAreThoseOfTheUnit) {
    const struct {
        PunchUnit unit;
        WORD nCode;
    } cases[] = {{PUNCHUNIT_TWO, PUNCH_TWO_LEFT},
                 {PUNCHUNIT_TWO_THREE, PUNCH_TWO_LEFT},
                 {PUNCHUNIT_TWO_FOUR, PUNCH_TWO_LEFT},
                 {PUNCHUNIT_FOUR, PUNCH_FOUR_LEFT}};
    PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
    setup.bPunchUnitTold = 1;
    for (const auto& test : cases) {
        setup.wPunchUnit = test.unit;
        EXPECT_EQ(Read(Feature(u"psk:JobHolePunch", u"psk:LeftEdge")), S_OK);
        EXPECT_TRUE(OutputMain().Punch.bOn) << test.unit;
        EXPECT_EQ(OutputMain().Punch.nCode, test.nCode) << test.unit;
    }
}

TEST_F(FinishingReaderTest, LockedLayoutsBecomeNoBooklets) {
    constexpr WORD FOLDING_UNIT = 4;
    const std::u16string booklet = Feature(u"psk:JobBindAllDocuments", u"psk:Booklet");
    EXPECT_EQ(Read(booklet), S_OK);
    EXPECT_TRUE(OutputMain().Booklet.bBooklet);
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockDuplex = 1;
    EXPECT_EQ(Read(booklet + Staple(u"psk:SaddleStitch")), S_OK);
    EXPECT_FALSE(OutputMain().Booklet.bBooklet);
    EXPECT_FALSE(OutputMain().DuplexFlags.bDuplex);
    InputMain().Staple.bOn = InputMain().Booklet.bBooklet = 1;   // of before
    InputMain().Staple.nPosition = STAPLE_SADDLE;
    InputMain().wOutputBinIndex = FOLDING_UNIT;
    EXPECT_EQ(Read(booklet), S_OK);
    EXPECT_FALSE(OutputMain().Booklet.bBooklet || OutputMain().Staple.bOn);
    EXPECT_EQ(OutputMain().wOutputBinIndex, 0);
}

// Over settings that staple in the fold. A print window that works with these only repeats their booklet.
TEST_F(FinishingReaderTest, BookletsThatAreAskedForNeedNoStaples) {
    InputMain().Staple.bOn = 1;
    InputMain().Staple.nPosition = STAPLE_SADDLE;
    ASSERT_TRUE(MakeValid(*m_pPrinterData, Input()));
    ASSERT_TRUE(InputMain().Staple.bOn && InputMain().Booklet.bBooklet);
    const std::u16string unstapled = Feature(u"psk:JobBindAllDocuments", u"psk:Booklet") + Staple(u"psk:None");
    for (const bool bWindow : {false, true}) {
        EXPECT_EQ(Read((bWindow ? Snapshot(m_Input) : u"") + unstapled), S_OK);
        EXPECT_FALSE(OutputMain().Staple.bOn);
        EXPECT_EQ(OutputMain().Booklet.bBooklet, !bWindow);
        EXPECT_EQ(OutputMain().wPagesPerSheet, bWindow ? 1 : 2);
    }
}

TEST_F(FinishingReaderTest, CoversInAnyOrder) {
    const std::u16string front = Feature(u"psk:JobPrimaryCoverFront", u"psk:BlankCover"),
                         noBack = Feature(u"psk:JobPrimaryCoverBack", u"psk:NoCover");
    InputMain().Cover.bCover = InputMain().Cover.bFrontAndBackCover = 1;
    for (const std::u16string& covers : {front + noBack, noBack + front}) {
        EXPECT_EQ(Read(covers), S_OK);
        EXPECT_TRUE(OutputMain().Cover.bCover);
        EXPECT_TRUE(OutputMain().Cover.bFrontCoverOnly);
        EXPECT_FALSE(OutputMain().Cover.bFrontAndBackCover);
    }
    EXPECT_EQ(Read(noBack), S_OK);
    EXPECT_TRUE(OutputMain().Cover.bFrontCoverOnly);
    const std::u16string noFront = Feature(u"psk:DocumentCoverFront", u"psk:NoCover");
    EXPECT_EQ(Read(noFront + front + noBack), S_OK);
    EXPECT_FALSE(OutputMain().Cover.bCover);
    InputMain().Cover.bCover = 0;   // they still tell which covers there were
    EXPECT_EQ(Read(noFront), S_OK);
    EXPECT_FALSE(OutputMain().Cover.bCover);
}

TEST_F(FinishingReaderTest, SheetsComeFromASourceOrAMediaType) {
    const struct {
        const WCHAR* szText;
        bool bSource;
        WORD wId;
    } cases[] = {{u"Manual", true, SOURCE_MANUAL},
                 {u"Labels", false, MEDIA_PLAIN},
                 {u"AutoSelect", false, MEDIA_PLAIN},
                 {u"Vellum", false, MEDIA_VELLUM}};
    for (const auto& test : cases) {
        EXPECT_EQ(Read(Parameter(u"psk:JobPrimaryCoverFrontSource", test.szText)), S_OK);
        EXPECT_EQ(OutputMain().CoverSource.bSelected, test.bSource) << Utf8FromUtf16(test.szText);
        EXPECT_EQ(OutputMain().CoverMediaType.bSelected, !test.bSource);
        EXPECT_EQ(test.bSource ? OutputMain().CoverSource.wId : OutputMain().CoverMediaType.wId, test.wId);
    }
    m_pPrinterData->GetModelHeader()->Flags1.MediaTypesPresent = 0;
    EXPECT_EQ(Read(Parameter(u"psk:JobPrimaryCoverFrontSource", u"")), S_OK);
    EXPECT_EQ(OutputMain().CoverSource.wId, SOURCE_CASSETTE1);
}

}   // namespace
