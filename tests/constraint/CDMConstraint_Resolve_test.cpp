/*
 * Checks which setting gives way when two or more exclude each other. The tests put contradictory
 * settings into the device mode, let Apply correct it in place and then look at what is left;
 * ExpectCorrections does the same for rows of a name, a change and a condition. Many settings are
 * kept in several places, such as a flag in PD_MAIN and a field of the DEVMODEW, so the checks
 * often ask whether these still agree after the correction.
 */
#include "tests/constraint/ConstraintTest.h"

namespace {

// Adds the poster, which is held in two blocks at once: the layout in PD_PRINTFORMAT and a flag in
// PD_MAIN. Both have to be set for a poster and both have to be gone afterwards.
class Conflicts : public ConstraintTest {
protected:
    void UsePoster() { Find<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT)->dwPosterLayout = 0x20002, Main().PrintFlags.bPoster = 1; }
    bool IsPoster() { return Find<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT)->dwPosterLayout == 0x20002 && Main().PrintFlags.bPoster; }
};

TEST_F(Conflicts, APolicyForcesPagesPerSheet) {
    const struct {
        // The forced number works as a minimum: 4 turns 1 page into 4, but the 8 already asked for
        // stay. 0, 3 and 26 are not numbers of pages that a sheet can have here, so the sheet
        // keeps its single page.
        BYTE bForced;
        WORD wAsked, wPages;
        bool bTurned;
    } cases[] = {{4, 1, 4, false}, {2, 1, 2, true}, {4, 8, 8, true}, {0, 1, 1, false}, {3, 1, 1, false}, {26, 1, 1, false}};
    for (const auto& [bForced, wAsked, wPages, bTurned] : cases) {
        StartAgain();
        Main().Qvpm.Force.bForceNup = 1;
        Main().Qvpm.bForcedPagesPerSheet = bForced;
        Main().wPagesPerSheet = wAsked;
        // Set only where 8 pages are asked for. In the row that forces 2 it starts out false, so
        // Apply itself must turn the sheet.
        Main().Nup.bTurned = wAsked == 8;
        Apply();
        EXPECT_EQ(Main().wPagesPerSheet, wPages) << int{bForced};
        EXPECT_EQ(Main().Nup.bTurned, bTurned) << int{bForced};
    }
}

TEST_F(Conflicts, SeveralPagesDoNotGoOnLongPaper) {
    // US English leads to Letter and German to A4, so the replacement for the long paper follows
    // the user's language.
    for (const auto& [language, nPaper, wIndex] : {std::tuple{LANGID{0x0409}, PAPER_LETTER, LETTER}, {LANGID{0x0407}, PAPER_A4, A4}}) {
        host::Settings().userLanguage = language;
        UsePrinter(COLOUR);
        StartAgain([](const Situation& s) {
            s.mode.dmPaperSize = PAPER_STORED_CUSTOM;
            s.main.bLongPaper = s.main.Qvpm.Force.bForceNup = 1;
            s.main.Qvpm.bForcedPagesPerSheet = 2;
            // With a valid choice here the language would not get to decide.
            s.main.wDefaultPaper = 7;   // no such choice
        });
        Apply();
        EXPECT_EQ(m_devMode->dmPaperSize, nPaper);
        // The paper id, the document's paper and the printed paper must all name the same sheet. A
        // leftover index would bring the long paper back.
        EXPECT_EQ(Main().wPaperSizeIndex, wIndex);
        EXPECT_EQ(Main().wPrintSizeIndex, wIndex);
        EXPECT_FALSE(Main().bLongPaper);
    }
}

TEST_F(Conflicts, BothSidesAndBookletsNeedPaperAndUnit) {
    // The baseline: on suitable paper with a unit the request must survive, or the refusals below
    // would prove nothing.
    constexpr Change twoSided = [](const Situation& s) { s.main.DuplexFlags.bDuplex = 1, s.main.Duplex.wDuplex = DMDUP_VERTICAL; };
    StartAgain(twoSided);
    Apply();
    EXPECT_EQ(m_devMode->dmDuplex, DMDUP_VERTICAL);
    EXPECT_TRUE(Main().DuplexFlags.bDuplex && Main().DuplexFlags.bDuplexAllowed);

    // One-sided has to hold in three places: the request, the permission derived from it and
    // dmDuplex, which other programs read.
    constexpr Condition isOneSided = [](const Situation& s) {
        return !s.main.DuplexFlags.bDuplex && !s.main.DuplexFlags.bDuplexAllowed && s.mode.dmDuplex == DMDUP_SIMPLEX;
    };
    // A booklet overrules other settings as long as it can be made. One page per sheet becomes two
    // turned ones, and reverse page order is dropped. If the paper, the medium or the missing unit
    // rules out two-sided printing, the request itself is withdrawn instead of merely being marked
    // as not allowed.
    ExpectCorrections({
        {"small paper", [](const Situation& s) { s.main.DuplexFlags.bDuplex = 1, s.main.wPrintSizeIndex = A6, s.mode.dmPaperSize = 257; },
         isOneSided},
        {"transparency", [](const Situation& s) { s.main.DuplexFlags.bDuplex = 1, s.main.wMediaTypeIndex = TRANSPARENCY; }, isOneSided},
        {"no unit",
         [](const Situation& s) { s.main.DuplexFlags.bDuplex = 1, s.model.Flags1.DuplexStandard = s.setup.DeviceFlags.bDuplexUnit = 0; },
         isOneSided},
        {"booklet", [](const Situation& s) { s.main.Booklet.bBooklet = s.main.DuplexFlags.bDuplex = 1; },
         [](const Situation& s) { return s.main.Booklet.bBooklet && s.main.Booklet.bBookletAllowed; }},
        {"booklet without folder",
         [](const Situation& s) {
             // Prohibited folding, small paper and missing options come together here, so the row
             // doesn't tell which of them alone would stop the booklet.
             s.main.Booklet.bBooklet = s.model.Flags8.Fold_Prohibition = 1, s.main.wPrintSizeIndex = A6, s.mode.dmPaperSize = 257,
             s.setup.dwInstalledOptions = 0;
         },
         [](const Situation& s) { return !s.main.Booklet.bBooklet && !s.main.Booklet.bBookletAllowed; }},
        {"booklet with one page on a side", [](const Situation& s) { s.main.Booklet.bBooklet = s.main.wPagesPerSheet = 1; },
         [](const Situation& s) { return s.main.Booklet.bBooklet && s.main.wPagesPerSheet == 2 && s.main.Nup.bTurned; }},
        {"saddle stitch without a booklet",
         [](const Situation& s) {
             s.main.Staple.bOn = 1, s.main.Staple.nPosition = STAPLE_SADDLE;
             // Both flags have to go, because a unit may be standard in the model or installed as
             // an option. The saddle stitch is then given up, and it must not leave a booklet or
             // two pages per sheet behind.
             s.model.Flags1.DuplexStandard = s.setup.DeviceFlags.bDuplexUnit = 0;
         },
         [](const Situation& s) { return !s.main.Staple.bOn && !s.main.Booklet.bBooklet && s.main.wPagesPerSheet == 1; }},
        {"order of pages before a booklet", [](const Situation& s) { s.main.Booklet.bBooklet = s.main.PrintFlags.bReversePageOrder = 1; },
         [](const Situation& s) { return s.main.Booklet.bBookletAllowed && !s.main.PrintFlags.bReversePageOrder; }},
    });
}

TEST_F(Conflicts, ExtraSheetsTakeOnePage) {
    // Covers bring the sheet back to one page, except in a booklet, which keeps its two and marks
    // the cover as front and back. The inside of a cover can be printed only when the sheets are
    // two-sided. Page inserts win over reverse order, and a ban by print management wins over
    // carbon copies.
    ExpectCorrections({
        {"carbon copies that print management forbids",
         [](const Situation& s) { s.main.Tab.bCarbonCopies = s.main.bSecondCarbonCopy = s.main.Qvpm.Force.bRestrictCarbonCopy = 1; },
         [](const Situation& s) { return !s.main.Tab.bCarbonCopies && !s.main.bSecondCarbonCopy; }},
        {"covers", [](const Situation& s) { s.main.Cover.bCover = 1, s.main.wPagesPerSheet = 2, s.main.Nup.bTurned = 1; },
         [](const Situation& s) { return s.main.Cover.bCover && s.main.wPagesPerSheet == 1 && !s.main.Nup.bTurned; }},
        {"covers of a booklet", [](const Situation& s) { s.main.Cover.bCover = s.main.Booklet.bBooklet = 1, s.main.wPagesPerSheet = 2; },
         [](const Situation& s) { return s.main.Cover.bFrontAndBackCover && s.main.wPagesPerSheet == 2; }},
        {"backs of covers", [](const Situation& s) { s.main.Cover.bCover = s.main.CoverPrint.bFrontInside = 1; },
         [](const Situation& s) { return s.main.Cover.bCover && !s.main.CoverPrint.bFrontInside; }},
        {"backs of covers on two-sided sheets",
         [](const Situation& s) { s.main.Cover.bCover = s.main.CoverPrint.bFrontInside = s.main.DuplexFlags.bDuplex = 1; },
         [](const Situation& s) { return s.main.Cover.bCover && s.main.CoverPrint.bFrontInside; }},
        {"not in reverse order", [](const Situation& s) { s.main.PageInsert.bPageInsert = s.main.PrintFlags.bReversePageOrder = 1; },
         [](const Situation& s) { return s.main.PageInsert.bPageInsert && !s.main.PrintFlags.bReversePageOrder; }},
    });
}

TEST_F(Conflicts, PostersStandAlone) {
    StartAgain();
    UsePoster();
    Apply();
    // A poster with nothing else set must survive; otherwise the rows below would pass even if
    // Apply removed posters without exception.
    EXPECT_TRUE(IsPoster());
    // One rival setting per row, so that each is shown to be enough by itself. Slight ones count
    // as well: a scale of 99 percent or a gutter of 0.1.
    constexpr Change others[] = {
        [](const Situation& s) { s.main.wPagesPerSheet = 2; },      [](const Situation& s) { s.main.wPrintSizeScale = 99; },
        [](const Situation& s) { s.main.DuplexFlags.bDuplex = 1; }, [](const Situation& s) { s.main.Booklet.bBooklet = 1; },
        [](const Situation& s) { s.main.Cover.bCover = 1; },        [](const Situation& s) { s.main.Binding.bOn = 1; },
        [](const Situation& s) { s.main.wNoPoster = 1; },           [](const Situation& s) { s.main.dGutterY = 0.1; },
    };
    for (const Change& other : others) {
        StartAgain(other);
        UsePoster();
        Apply();
        // The number shown on failure is the row, counted from zero.
        EXPECT_EQ(Find<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT)->dwPosterLayout, POSTER_OFF) << &other - others;
        EXPECT_FALSE(Main().PrintFlags.bPoster) << &other - others;
    }
}

TEST_F(Conflicts, TheGutterLiesAtTheBoundEdge) {
    const struct {
        SHORT nOrientation;
        // Edge 0 keeps the horizontal gutter on a portrait sheet and edge 2 the vertical one.
        // Landscape swaps them, and so do two pages per sheet, so landscape with two pages is back
        // at horizontal. Four pages swap nothing.
        WORD wPages, nBinding;   // NONE: the edge that a two-sided sheet is turned around
        WORD wDuplex;
        bool bAcross;   // the horizontal gutter is left
    } cases[] = {
        {DMORIENT_PORTRAIT, 1, 0, 1, true},    {DMORIENT_PORTRAIT, 1, 2, 1, false},  {DMORIENT_LANDSCAPE, 1, 0, 1, false},
        {DMORIENT_LANDSCAPE, 1, 2, 1, true},   {DMORIENT_PORTRAIT, 2, 0, 1, false},  {DMORIENT_LANDSCAPE, 2, 0, 1, true},
        {DMORIENT_PORTRAIT, 4, 0, 1, true},    {DMORIENT_PORTRAIT, 1, 99, 2, true},  {DMORIENT_PORTRAIT, 1, 99, 3, false},
        {DMORIENT_LANDSCAPE, 1, 99, 2, false}, {DMORIENT_LANDSCAPE, 1, 99, 3, true},
    };
    // Written as 99 in the table above.
    constexpr WORD NONE = 99;
    for (const auto& [nOrientation, wPages, nBinding, wDuplex, bAcross] : cases) {
        StartAgain();
        m_devMode->dmOrientation = nOrientation;
        Main().wPagesPerSheet = wPages;
        // Binding and two-sided printing are never on together here, so just one of them names the
        // edge. Without binding, nEdge holds 99 and must be ignored in favour of wDuplex.
        Main().Binding.bOn = nBinding != NONE;
        Main().Binding.nEdge = nBinding;
        Main().DuplexFlags.bDuplex = nBinding == NONE;
        Main().Duplex.wDuplex = wDuplex;
        // Both gutters start equal, so the test sees which one Apply clears. 0.5 has an exact
        // binary form and can be compared with EXPECT_EQ.
        Main().dGutter = Main().dGutterY = 0.5;
        Apply();
        EXPECT_EQ(Main().dGutter, bAcross ? 0.5 : 0) << nOrientation << " " << wPages << " " << nBinding << " " << wDuplex;
        EXPECT_EQ(Main().dGutterY, bAcross ? 0 : 0.5) << nOrientation << " " << wPages << " " << nBinding << " " << wDuplex;
    }
}

// ---- printer languages -----------------------------------------------------------------------------------------------------------

TEST_F(Conflicts, PdfHasFewerSettings) {
    // With Japanese and Simplified Chinese, fonts go out as bitmaps, with US English as downloads.
    for (const auto& [language, nOption] :
         {std::pair{LANGID{0x0411}, DMTT_BITMAP}, {LANGID{0x0804}, DMTT_BITMAP}, {LANGID{0x0409}, DMTT_DOWNLOAD}}) {
        StartAgain([](const Situation& s) {
            s.setup.bPdlID = PDL_PDF;
            s.setup.bLanguageOverride = 1;
            // Neither of the two expected options, so a value that Apply left alone would be
            // noticed.
            s.mode.dmTTOption = DMTT_SUBDEV;
            s.main.Staple.bOn = s.main.Punch.bOn = s.main.Cover.bCover = s.main.Binding.bOn = s.main.PrintFlags.bOffsetSort = 1;
            // Switching stapling off is not enough: the position must also return to its default,
            // and the same goes for the punch code.
            s.main.Staple.nPosition = STAPLE_DUAL;
            s.main.JobStorage.bJobRetention = s.main.CodeJob.bCodeJob = 1;
            s.main.ColorCorrect.bHostMatching = 1;
            // A style that must fall back to 0, while bStyle takes over from matching on the host.
            s.main.wColorCorrectStyle = 21;
        });
        m_pSetup->dwLanguageID = language;
        Find<PD_PROEPI>(PD_ID_PROEPI)->dwEnable = 1;
        Apply();
        EXPECT_EQ(m_devMode->dmTTOption, nOption) << language;
        const PD_MAIN& main = Main();
        EXPECT_FALSE(main.Staple.bOn || main.Punch.bOn || main.Cover.bCover || main.Binding.bOn || main.PrintFlags.bOffsetSort);
        EXPECT_FALSE(main.JobStorage.bJobRetention || main.CodeJob.bCodeJob || Find<PD_PROEPI>(PD_ID_PROEPI)->dwEnable);
        EXPECT_EQ(main.Staple.nPosition, STAPLE_TOP_LEFT);
        EXPECT_EQ(main.Punch.nCode, PUNCH_TWO);
        EXPECT_TRUE(main.ColorCorrect.bStyle && !main.ColorCorrect.bHostMatching && main.wColorCorrectStyle == 0);
        EXPECT_EQ(main.wPDL, PDL_PDF);
    }
}

TEST_F(Conflicts, ALanguageBringsItsResolution) {
    StartAgain([](const Situation& s) {
        s.setup.bPdlID = PDL_PCL5C;   // 600 dpi only
        // The settings still name the old language while the setup names the new one. Apply has to
        // notice the difference and carry the new language into both wPDL and dwQualityPDL.
        s.main.wPDL = PDL_PCLXL;
        s.main.nQualityMode = QUALITY_HIGH;
        s.main.wResolutionClass = RES_1200;
        s.main.dwResolution = 1200;
        s.mode.dmPrintQuality = s.mode.dmYResolution = 1200;
    });
    Apply();
    EXPECT_EQ(Main().wPDL, PDL_PCL5C);
    EXPECT_EQ(Main().dwQualityPDL, PDL_PCL5C);
    // 1200 dpi was set in three places, and each has to come down to 600. One left behind would
    // contradict the others.
    EXPECT_EQ(Main().dwResolution, 600u);
    EXPECT_EQ(m_devMode->dmPrintQuality, 600);
    EXPECT_EQ(m_devMode->dmYResolution, 600);
}

}   // namespace
