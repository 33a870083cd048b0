/*
 * Checks how settings for duplex, staples, holes and covers become options of a print ticket. A
 * test changes the driver's block through Main(), the public fields through Settings() and flags
 * in the model header, then hands a few capabilities to Convert and compares the whole text that
 * comes back. Within a test the changes pile up, so a later step relies on what the earlier ones
 * left. The fixture is built anew for each test.
 */
#include "api/ModelIds.h"
#include "tests/printticket/TicketPrinterTest.h"

namespace {

class FinishingWriterTest : public TicketPrinterTest {
protected:
    const std::u16string DUPLEX =
        Feature(u"psk:JobDuplexAllDocumentsContiguously", {u"psk:OneSided", u"psk:TwoSidedLongEdge", u"psk:TwoSidedShortEdge"});
    static std::string Sides(const std::string& option) { return Chosen("psk:JobDuplexAllDocumentsContiguously", "psk:" + option); }
    // Sets the driver's flag, the driver's value and the public field together, so that no case
    // inherits one of the three from the case before.
    void SetDuplex(bool bOwn, SHORT nOwn, SHORT nPublic) {
        Main()->DuplexFlags.bDuplex = bOwn;
        Main()->Duplex.wDuplex = nOwn;
        Settings()->dmDuplex = nPublic;
    }
};

TEST_F(FinishingWriterTest, SidesOfTheDriverAndOfApplications) {
    m_pPrinterData->GetModelHeader()->EnergyStarV3 = 0;
    Main()->DuplexFlags.bDuplexAllowed = 1;
    // The second row shows who wins: the driver's long edge beats a public simplex. In the last
    // two rows the driver's flag is off, and the public field decides alone.
    const struct {
        bool bOwn;
        SHORT nOwn, nPublic;
        const char* szOption;
    } cases[] = {
        {false, DMDUP_SIMPLEX, DMDUP_SIMPLEX, "OneSided"},
        {true, DMDUP_VERTICAL, DMDUP_SIMPLEX, "TwoSidedLongEdge"},   // the driver turns the pages itself
        {true, DMDUP_HORIZONTAL, DMDUP_HORIZONTAL, "TwoSidedShortEdge"},
        {false, DMDUP_SIMPLEX, DMDUP_VERTICAL, "TwoSidedLongEdge"},
        {false, DMDUP_SIMPLEX, DMDUP_HORIZONTAL, "TwoSidedShortEdge"},
    };
    for (const auto& test : cases) {
        SetDuplex(test.bOwn, test.nOwn, test.nPublic);
        EXPECT_EQ(Convert(DUPLEX), Sides(test.szOption));
    }
    // Both duplex settings go back to one side, so the short edge below can come from the booklet
    // alone. With bBookletAllowed at 0 the booklet has no effect, although bBooklet is still 1.
    SetDuplex(false, DMDUP_SIMPLEX, DMDUP_SIMPLEX);
    Main()->Booklet.bBooklet = 1;
    for (const bool bMade : {true, false}) {
        Main()->Booklet.bBookletAllowed = bMade;
        EXPECT_EQ(Convert(DUPLEX), Sides(bMade ? "TwoSidedShortEdge" : "OneSided"));
    }
}

TEST_F(FinishingWriterTest, BothSidesAsADefaultGiveWay) {
    Main()->DuplexFlags.bDuplexAllowed = 1;
    SetDuplex(true, DMDUP_VERTICAL, DMDUP_SIMPLEX);
    // These are the settings that gave the long edge in the test above; the header flag alone
    // turns the answer into OneSided.
    m_pPrinterData->GetModelHeader()->EnergyStarV3 = 1;
    EXPECT_EQ(Convert(DUPLEX), Sides("OneSided"));
    Main()->wPagesPerSheet = 4;   // the driver holds the job: the public setting says nothing
    EXPECT_EQ(Convert(DUPLEX), Sides("TwoSidedLongEdge"));
}

TEST_F(FinishingWriterTest, StaplesTellHowManySheets) {
    const std::u16string staples = Feature(u"psk:JobStapleAllDocuments", {u"psk:None", u"psk:StapleTopLeft", u"ns0000:StapleDual"});
    // The capabilities offer bare options, so SheetCapacity in the expected text is something the
    // writer adds by itself.
    const auto stapled = [](const std::string& option, const std::string& sheets) {
        return "<psf:Feature name=\"psk:JobStapleAllDocuments\"><psf:Option name=\"" + option +
               "\"><psf:ScoredProperty name=\"psk:SheetCapacity\"><psf:Value xsi:type=\"xsd:integer\">" + sheets +
               "</psf:Value></psf:ScoredProperty></psf:Option></psf:Feature>";
    };
    EXPECT_EQ(Convert(staples), stapled("psk:None", "0"));
    Main()->Staple.bOn = Main()->Staple.bAllowed = 1;
    Main()->Staple.nPosition = STAPLE_TOP_LEFT;
    // The capacity depends on more than the staple: with this bin and a paper of the model it is
    // 65, with the custom paper below 30, and without staples 0.
    Main()->wOutputBinIndex = 2;
    EXPECT_EQ(Convert(staples), stapled("psk:StapleTopLeft", "65"));
    Main()->Staple.nPosition = STAPLE_DUAL;
    Main()->wPrintSizeIndex = 0xFFFF;   // a custom paper
    EXPECT_EQ(Convert(staples), stapled("ns0000:StapleDual", "30"));
}

TEST_F(FinishingWriterTest, HolesFollowTheBoundEdge) {
    const std::u16string punch =
        Feature(u"psk:JobHolePunch", {u"psk:None", u"psk:LeftEdge", u"psk:RightEdge", u"psk:TopEdge", u"psk:BottomEdge", u"ns0000:On"});
    const auto holes = [](const std::string& option) { return Chosen("psk:JobHolePunch", option); };
    EXPECT_EQ(Convert(punch), holes("psk:None"));
    // Holes alone, without the header's Feeding_Edge flag, give just the general ns0000:On. An
    // edge is named once that flag is set, as the next steps show.
    Main()->Punch.bOn = Main()->Punch.bAllowed = 1;
    Main()->Punch.nCode = PUNCH_TWO;
    EXPECT_EQ(Convert(punch), holes("ns0000:On"));
    m_pPrinterData->GetModelHeader()->Flags6.Feeding_Edge = 1;
    PD_MAIN_Binding& binding = Main()->Binding;
    binding.bOn = 1;
    binding.nBaseOrientation = BASE_LANDSCAPE;
    binding.nEdge = EDGE_LANDSCAPE_BOTTOM;
    EXPECT_EQ(Convert(punch), holes("psk:BottomEdge"));
    binding.nEdge = EDGE_MIXED;   // no one edge for all pages
    EXPECT_EQ(Convert(punch), holes("psk:LeftEdge"));
}

TEST_F(FinishingWriterTest, CoversHaveTwoNames) {
    const std::u16string covers = Feature(u"psk:DocumentCoverFront", {u"psk:NoCover", u"psk:PrintFront"}) +
                                  Feature(u"psk:DocumentCoverBack", {u"psk:NoCover", u"psk:BlankCover"}) +
                                  Parameter(u"psk:DocumentCoverFrontSource") + Parameter(u"psk:DocumentCoverBackSource");
    // A front cover only: the back must say NoCover, and its source parameter must be missing from
    // the ticket although the capabilities offer it.
    Main()->Cover.bCover = Main()->Cover.bFrontCoverOnly = 1;
    Main()->CoverPrint.bFrontOutside = 1;
    Main()->CoverSource.bSelected = 1;
    Main()->CoverSource.wId = SOURCE_MANUAL;
    const std::string chosen = Chosen("psk:DocumentCoverFront", "psk:PrintFront") + Chosen("psk:DocumentCoverBack", "psk:NoCover");
    EXPECT_EQ(Convert(covers), chosen + Value("psk:DocumentCoverFrontSource", "Manual", "string"));
    // An unknown source still gets a value, the general word Cassette, instead of dropping the
    // parameter.
    Main()->CoverSource.wId = 999;   // of a printer that nobody knows here
    EXPECT_EQ(Convert(covers), chosen + Value("psk:DocumentCoverFrontSource", "Cassette", "string"));
}

}   // namespace
