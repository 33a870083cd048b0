/*
 * Checks how the layout part of a print ticket reaches the public DEVMODEW fields and the driver's
 * own main block behind them. A test first sets up Input(), the printer setup or the model header,
 * then hands ticket elements built as strings to Read and looks at Output() and OutputMain(). A
 * Read starts again from the input settings, so a value the ticket doesn't change shows up as the
 * input's and not as that of the Read before. Changes to the printer data, on the other hand, last
 * until the end of the test, which makes the order of steps matter where a lock or flag is
 * switched on halfway.
 */
#include "api/ModelIds.h"
#include "common/TextConvert.h"
#include "constraint/SettingsGate.h"
#include "settings/PrintSize.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

class LayoutReaderTest : public ReaderTest {
protected:
    // The option is named x throughout, so the outcome can come only from the PagesPerSheet
    // property and from the features nested in inner.
    static std::u16string Nup(const std::u16string& pages, const std::u16string& inner = u"") {
        return Feature(u"psk:DocumentNUp", u"x", Property(u"psk:PagesPerSheet", pages), inner);
    }
    // One dpi text serves both axes, which lets the tests compare dmPrintQuality and dmYResolution
    // with a single number.
    static std::u16string Resolution(const std::u16string& option, const std::u16string& dpi) {
        return Feature(u"psk:PageResolution", option, Property(u"psk:ResolutionX", dpi) + Property(u"psk:ResolutionY", dpi));
    }
};

TEST_F(LayoutReaderTest, Collation) {
    EXPECT_EQ(Read(Feature(u"psk:DocumentCollate", u"psk:Uncollated")), S_OK);
    EXPECT_EQ(Output().dmCollate, DMCOLLATE_FALSE);
    EXPECT_EQ(OutputMain().PrintFlags.bCollate, 0u);
    // The job-wide name leads to the same field as the document one. The Read before gave false,
    // so true can come only from this ticket.
    EXPECT_EQ(Read(Feature(u"psk:JobCollateAllDocuments", u"psk:Collated")), S_OK);
    EXPECT_EQ(Output().dmCollate, DMCOLLATE_TRUE);
}

TEST_F(LayoutReaderTest, BothSides) {
    const struct {
        const WCHAR* szOption;
        int nDuplex;
    } cases[] = {{u"psk:OneSided", DMDUP_SIMPLEX}, {u"psk:TwoSidedLongEdge", DMDUP_VERTICAL}, {u"psk:TwoSidedShortEdge", DMDUP_HORIZONTAL}};
    for (const auto& test : cases) {
        EXPECT_EQ(Read(Feature(u"psk:JobDuplexAllDocumentsContiguously", test.szOption)), S_OK);
        EXPECT_EQ(Output().dmDuplex, test.nDuplex) << Utf8FromUtf16(test.szOption);
        // The private flag only tells whether both sides are used, so it is set for the long edge
        // and the short edge alike. Which edge it is stands in wDuplex.
        EXPECT_EQ(OutputMain().DuplexFlags.bDuplex, test.nDuplex != DMDUP_SIMPLEX);
    }
    // The output is still that of the last row, so the short edge has to stay at the end of the
    // table.
    EXPECT_EQ(OutputMain().Duplex.wDuplex, DMDUP_HORIZONTAL);
}

TEST_F(LayoutReaderTest, BothSidesByHand) {
    // Both marks are needed before the Read: the model header says that the duplex unit is
    // missing, the printer setup lets the user turn the sheets by hand.
    m_pPrinterData->GetModelHeader()->Flags3.DuplexUnitEmpty = 1;
    m_pPrinterData->GetPrinterSetup()->DeviceFlags.bManualDuplexNetwork = 1;
    EXPECT_EQ(Read(Feature(u"psk:PageInputBin", u"psk:Cassette") +
                   Feature(u"psk:DocumentDuplex", u"psk:TwoSidedShortEdge", Property(u"psk:DuplexMode", u"psk:Automatic"))),
              S_OK);
    // The ticket asks for automatic duplex, yet without a unit the request becomes manual duplex.
    // The two flags exclude each other here, while wDuplex still keeps the short edge that was
    // asked for.
    EXPECT_TRUE(OutputMain().DuplexFlags.bManualDuplex);
    EXPECT_FALSE(OutputMain().DuplexFlags.bDuplex);
    EXPECT_EQ(OutputMain().Duplex.wDuplex, DMDUP_HORIZONTAL);
}

TEST_F(LayoutReaderTest, LockedDuplexStays) {
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockDuplex = 1;
    for (const bool bDuplex : {false, true}) {
        // The state is written to the private flag, the private edge and the public field, so that
        // the input doesn't contradict itself before the lock is tried.
        InputMain().DuplexFlags.bDuplex = bDuplex;
        InputMain().Duplex.wDuplex = bDuplex ? DMDUP_VERTICAL : DMDUP_SIMPLEX;
        Input().dmDuplex = InputMain().Duplex.wDuplex;
        // The input has to become the current device mode first, because the next line takes what
        // GetDevModeW returns as the printer's default.
        m_pPrinterData->SetCurrentDevMode(&Input());
        m_pPrinterData->KeepAsPrinterDefault(m_pPrinterData->GetDevModeW());
        // The ticket asks for the opposite of what is set: one side where duplex is on, two sides
        // where it is off. Without the lock both rounds would change the output.
        EXPECT_EQ(Read(Feature(u"psk:DocumentDuplex", bDuplex ? u"psk:OneSided" : u"psk:TwoSidedShortEdge")), S_OK);
        EXPECT_EQ(Output().dmDuplex, Input().dmDuplex);
        EXPECT_EQ(OutputMain().DuplexFlags.bDuplex, bDuplex);
    }
}

TEST_F(LayoutReaderTest, Resolutions) {
    // A known option name decides before the dpi do: Resolution1200Fast and Resolution600 both
    // carry 600, but the first gives RES_600_FINE and the second RES_600. With psk:Normal only the
    // number counts, and "1200.0" is read as 1200. A number that the printer doesn't offer, or an
    // empty one, leaves the 600 dpi of the input.
    const struct {
        const WCHAR *szOption, *szDpi;
        SHORT nDpi;
        WORD wClass;
    } cases[] = {
        {u"ns0000:Resolution1200Fine", u"1200", 1200, RES_1200},
        {u"ns0000:Resolution1200Fast", u"600", 600, RES_600_FINE},
        {u"ns0000:Resolution600", u"600", 600, RES_600},
        {u"psk:Normal", u"1200.0", 1200, RES_1200},
        {u"psk:Normal", u"400", 600, RES_600},   // the printer has none: it stays
        {u"psk:Normal", u"300", 600, RES_600},
        {u"psk:Normal", u"", 600, RES_600},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Read(Resolution(test.szOption, test.szDpi)), S_OK);
        EXPECT_EQ(Output().dmPrintQuality, test.nDpi) << Utf8FromUtf16(test.szDpi);
        EXPECT_EQ(Output().dmYResolution, test.nDpi);
        EXPECT_EQ(OutputMain().wResolutionClass, test.wClass) << Utf8FromUtf16(test.szOption);
        // The resolution is kept in four places, two public and two private, and they have to
        // agree after a Read.
        EXPECT_EQ(OutputMain().dwResolution, static_cast<DWORD>(test.nDpi));
    }
    // With this lock on, a request for 1200 dpi that the table shows to work leaves the resolution
    // at 600.
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockSecurity = 1;
    EXPECT_EQ(Read(Resolution(u"psk:Normal", u"1200")), S_OK);
    EXPECT_EQ(Output().dmPrintQuality, 600);
}

TEST_F(LayoutReaderTest, Scales) {
    // 70 differs from the 100 that some rows expect, so a scale left alone can be told from one
    // that was reset. DM_SCALE marks the field as valid.
    Input().dmScale = 70;
    Input().dmFields |= DM_SCALE;
    // PageScalingScale alone goes to dmScale and is taken up to 500; 501 leaves the 70.
    // PageScalingValue goes to the private zoom and is taken from 20 on; 19 leaves the 90.
    // CustomSquare without a number changes nothing, with 50 it sets dmScale to 50 and puts the
    // zoom back to 100. Custom with 80 by 60 takes the smaller one as zoom, so that the page fits
    // both ways, and sets dmScale to 100.
    const struct {
        std::u16string content;
        SHORT nScale;
        WORD wZoom;
    } cases[] = {
        {Parameter(u"psk:PageScalingScale", u"500"), 500, 90},
        {Parameter(u"psk:PageScalingScale", u"501"), 70, 90},
        {Parameter(u"ns0000:PageScalingValue", u"20"), 70, 20},
        {Parameter(u"ns0000:PageScalingValue", u"19"), 70, 90},
        {Feature(u"psk:PageScaling", u"psk:None"), 100, 90},
        {Feature(u"psk:PageScaling", u"psk:CustomSquare"), 70, 90},
        {Feature(u"psk:PageScaling", u"psk:CustomSquare") + Parameter(u"psk:PageScalingScale", u"50"), 50, 100},
        {Feature(u"psk:PageScaling", u"psk:Custom") + Parameter(u"psk:PageScalingScaleWidth", u"80") +
             Parameter(u"psk:PageScalingScaleHeight", u"60"),
         100, 60},
        {Feature(u"psk:PageScaling", u"psk:FitApplicationMediaSizeToPageMediaSize"), 100, 100},
    };
    for (const auto& test : cases) {
        InputMain().wPrintSizeScale = 90;
        EXPECT_EQ(Read(test.content), S_OK);
        EXPECT_EQ(Output().dmScale, test.nScale) << Utf8FromUtf16(test.content);
        EXPECT_EQ(OutputMain().wPrintSizeScale, test.wZoom) << Utf8FromUtf16(test.content);
    }
    // The flag has the opposite sense of the parameter: False sets it, True clears it.
    EXPECT_EQ(Read(Parameter(u"ns0000:JobScaleToFit", u"False")), S_OK);
    EXPECT_EQ(OutputMain().PrintFlags.bNoScaleToFit, 1u);
    EXPECT_EQ(Read(Parameter(u"ns0000:JobScaleToFit", u"True")), S_OK);
    EXPECT_EQ(OutputMain().PrintFlags.bNoScaleToFit, 0u);
}

TEST_F(LayoutReaderTest, PagesAreFittedToThePaperOfTheTicket) {
    const std::u16string fit = Feature(u"psk:PageScaling", u"psk:FitApplicationMediaSizeToPageMediaSize"),
                         paper = Feature(u"psk:PageMediaSize", u"psk:ISOA3");
    EXPECT_EQ(Read(fit + paper), S_OK);
    // A copy is needed, since the next Read replaces m_Output.
    const Bytes fitFirst = m_Output;
    // Fitting makes the print size that of the ticket's paper. If it were settled before the paper
    // was known, it would point to the former paper in one of the two orders.
    EXPECT_EQ(OutputMain().wPrintSizeIndex, OutputMain().wPaperSizeIndex);
    EXPECT_EQ(Read(paper + fit), S_OK);
    EXPECT_EQ(m_Output, fitFirst);
}

// An envelope that its source doesn't take is fitted to another paper. For the next page that is no more than history.
TEST_F(LayoutReaderTest, ScalesCountFromThePaperThatThePageIsPrintedOn) {
    constexpr SHORT C5_ENVELOPE = 28;
    Input().dmPaperSize = C5_ENVELOPE;
    Input().dmDefaultSource = SOURCE_CASSETTE1;
    // MakeValid is what replaces the envelope by another print size. The rest relies on that and
    // on the wFitScale that comes with it, so the test stops if it didn't happen.
    ASSERT_TRUE(MakeValid(*m_pPrinterData, Input()) && IsPrintSizeReplaced(InputMain()));
    const auto scaled = [](DWORD dwPercent) {
        const std::u16string percent = WidenByValue(std::to_string(dwPercent));
        return Feature(u"psk:PageScaling", u"psk:Custom") + Parameter(u"psk:PageScalingScaleWidth", percent) +
               Parameter(u"psk:PageScalingScaleHeight", percent);
    };
    // On the envelope the percentage in the ticket counts from the fit scale: with a fit scale of
    // 80 the ticket would say 40, which is half of it and gives a zoom of 50. Once the ticket
    // names another paper or source, the replacement is void and 50 means 50.
    const std::u16string envelope = scaled(InputMain().wFitScale / 2), letter = scaled(50);
    const std::u16string others[] = {envelope, letter + Feature(u"psk:PageMediaSize", u"psk:ISOA4"),
                                     letter + Feature(u"psk:PageInputBin", u"psk:AutoSelect")};
    // The settings come once from a snapshot in the ticket and once from the input alone; the zoom
    // has to be the same.
    for (const std::u16string& snapshot : {Snapshot(m_Input), std::u16string()})
        for (const std::u16string& content : others) {
            EXPECT_EQ(Read(snapshot + content), S_OK);
            EXPECT_EQ(OutputMain().wPrintSizeScale, 50) << Utf8FromUtf16(content);
        }
}

TEST_F(LayoutReaderTest, WhoeverTakesTheScalingBackPrintsOnTheDocumentsPaper) {
    constexpr WORD PRINT_SIZE = 1;
    InputMain().wPrintSizeIndex = PRINT_SIZE;
    InputMain().bPrintSizeLocked = 1;
    // The snapshot holds the locked print size, so it has to be taken after the two fields are
    // set.
    const std::u16string none = Feature(u"psk:PageScaling", u"psk:None"), snapshot = Snapshot(m_Input);
    EXPECT_EQ(Read(none), S_OK);   // most programs write it without asking
    EXPECT_EQ(OutputMain().wPrintSizeIndex, PRINT_SIZE);
    // With the snapshot in the ticket it is plain that whoever wrote None saw the print size and
    // gave it up. So the print size falls back to the paper and the lock goes, unlike in the Read
    // above, where None stands alone.
    EXPECT_EQ(Read(snapshot + none), S_OK);
    EXPECT_EQ(OutputMain().wPrintSizeIndex, OutputMain().wPaperSizeIndex);
    EXPECT_FALSE(OutputMain().bPrintSizeLocked);
}

TEST_F(LayoutReaderTest, Fonts) {
    const std::u16string raster = Feature(u"psk:PageTrueTypeFontMode", u"psk:DownloadAsRasterFont");
    // The raster mode alone gives DMTT_BITMAP. Device font substitution is a feature of its own,
    // and only On turns the raster mode into DMTT_SUBDEV. Automatic ends up the same as the
    // outline mode.
    const struct {
        std::u16string content;
        SHORT nOption;
    } cases[] = {
        {Feature(u"psk:PageTrueTypeFontMode", u"psk:DownloadAsOutlineFont"), DMTT_DOWNLOAD},
        {Feature(u"psk:PageTrueTypeFontMode", u"psk:DownloadAsNativeTrueTypeFont"), 257},
        {raster, DMTT_BITMAP},
        {raster + Feature(u"psk:PageDeviceFontSubstitution", u"psk:On"), DMTT_SUBDEV},
        {raster + Feature(u"psk:PageDeviceFontSubstitution", u"psk:Off"), DMTT_BITMAP},
        {Feature(u"psk:PageTrueTypeFontMode", u"psk:Automatic"), DMTT_DOWNLOAD},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Read(test.content), S_OK);
        EXPECT_EQ(Output().dmTTOption, test.nOption) << Utf8FromUtf16(test.content);
    }
}

TEST_F(LayoutReaderTest, OutputBins) {
    const auto bin = [](const WCHAR* szOption, const WCHAR* szProperty = nullptr, const WCHAR* szValue = u"") {
        // Without a property name the option is written bare, which is a case of its own in the
        // table below.
        return Feature(u"psk:JobOutputBin", szOption, szProperty ? Property(szProperty, szValue) : u"");
    };
    // A bin is found by its option name, by the number in BinValue or by the kind in BinType. An
    // unknown option without a property, or with the type None, leads to index 0, while names and
    // types of bins that this printer lacks leave the index as it was.
    const struct {
        std::u16string content;
        WORD wIndex;
    } cases[] = {
        {bin(u"ns0000:DestInnerTray"), 1},          {bin(u"ns0000:DestMainMultiFinisherFU"), 3},
        {bin(u"x", u"psk:BinValue", u"29"), 2},     {bin(u"x", u"psk:BinType", u"Finisher"), 2},
        {bin(u"x", u"psk:BinType", u"None"), 0},    {bin(u"x"), 0},
        {bin(u"ns0000:DestSideTray"), 1},   // what the printer hasn't changes nothing
        {bin(u"ns0000:DestJobSeparator2FD"), 1},    {bin(u"x", u"psk:BinType", u"Sorter"), 1},
        {bin(u"x", u"psk:BinType", u"Stacker"), 1},
    };
    for (const auto& test : cases) {
        // Starting from 1 keeps "left alone" apart from "reset to 0".
        InputMain().wOutputBinIndex = 1;
        EXPECT_EQ(Read(test.content), S_OK);
        EXPECT_EQ(OutputMain().wOutputBinIndex, test.wIndex) << Utf8FromUtf16(test.content);
    }
}

TEST_F(LayoutReaderTest, PagesOnASheet) {
    // Counts without an arrangement, such as 3, fall back to one page. 65540 is there because it
    // would become 4 if it were cut to 16 bits before the check. Of the accepted counts, 2 also
    // turns the sheet.
    const struct {
        const WCHAR* szPages;
        WORD wPages;
        bool bTurned;
    } cases[] = {{u"2", 2, true},  {u"4", 4, false},     {u"25", 25, false}, {u"1", 1, false},
                 {u"3", 1, false}, {u"65540", 1, false}, {u"-4", 1, false}};
    for (const auto& test : cases) {
        EXPECT_EQ(Read(Nup(test.szPages)), S_OK);
        EXPECT_EQ(OutputMain().wPagesPerSheet, test.wPages) << Utf8FromUtf16(test.szPages);
        EXPECT_EQ(OutputMain().Nup.bTurned, test.bTurned);
    }
    // Page order and border come from features nested in the option, not from features of the
    // ticket's top level.
    EXPECT_EQ(Read(Nup(u"4", Feature(u"psk:PresentationDirection", u"psk:BottomLeft") + Feature(u"ns0000:BorderStyle", u"ns0000:Line"))),
              S_OK);
    EXPECT_EQ(OutputMain().wNupPageOrder, 5);
    EXPECT_EQ(OutputMain().Nup.bBorder, 1u);
    EXPECT_EQ(Read(Feature(u"psk:PageOrientation", u"psk:Landscape") + Nup(u"2", Feature(u"psk:PresentationDirection", u"psk:LeftTop"))),
              S_OK);
    EXPECT_EQ(OutputMain().wNupPageOrder, 3);

    InputMain().wPagesPerSheet = 2;   // the user's own choice
    EXPECT_EQ(Read(Nup(u"4")), S_OK);
    // The ticket's 4 was taken above while the input had one page per sheet. An input that already
    // has 2 keeps it.
    EXPECT_EQ(OutputMain().wPagesPerSheet, 2);
}

TEST_F(LayoutReaderTest, Images) {
    const std::u16string mirror = Feature(u"psk:PageMirrorImage", u"psk:MirrorImageWidth"),
                         negative = Feature(u"psk:PageNegativeImage", u"psk:Negative");
    // The same ticket is read for two printer languages. Only with PDL_VPDL do mirror and negative
    // arrive; with PDL_PCLXL both stay off.
    for (const PdlId nPDL : {PDL_PCLXL, PDL_VPDL}) {
        m_pPrinterData->GetPrinterSetup()->bPdlID = static_cast<BYTE>(nPDL);
        EXPECT_EQ(Read(mirror + negative), S_OK);
        EXPECT_EQ(OutputMain().Image.bMirror, nPDL == PDL_VPDL);
        EXPECT_EQ(OutputMain().Image.bNegative, nPDL == PDL_VPDL);
    }
    // The loop ends with PDL_VPDL, so the language allows the mirror here. A feature without any
    // option then switches it off instead of leaving the input's value.
    InputMain().Image.bMirror = 1;
    EXPECT_EQ(Read(u"<psf:Feature name='psk:PageMirrorImage'/>"), S_OK);
    EXPECT_EQ(OutputMain().Image.bMirror, 0);
}

}   // namespace
