/*
 * Checks what ApplyConstraints does to a whole device mode: which ones it leaves alone, which
 * fields it announces, which paper is printed on and what it derives from other settings. The
 * tests change the printer, the setup or the settings, call Apply and read the result back from
 * the same device mode. The document's paper and the printed paper are kept apart by separate
 * indexes, and the page is scaled from one to the other. Source, paper, scale and collation are
 * therefore checked after one complete pass.
 */
#include "tests/constraint/ConstraintTest.h"

namespace {

using Constraints = ConstraintTest;

TEST_F(Constraints, OtherDeviceModesStay) {
    EXPECT_EQ(Engine().ApplyConstraints(SettingsOf(nullptr)), 1u);
    // One byte short of a complete PD_MAIN. The id is right, so only a check of the size can keep
    // the block from being used.
    const Bytes shortMain = MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN) - 1);
    for (TestDevModeW devMode :
         {TestDevModeW(), TestDevModeW({}, 0), TestDevModeW({shortMain}), TestDevModeW({shortMain}, sizeof(PD_MAIN))}) {
        const Bytes before = devMode.GetBytes();
        EXPECT_EQ(Engine().ApplyConstraints(SettingsOf(devMode.Get())), 1u);
        // Resetting must spare such a device mode as well, since it would otherwise write settings
        // where no complete block lies.
        Engine().ResetToBasicSettings(SettingsOf(devMode.Get()));
        EXPECT_FALSE(Engine().IsDuplexAvailable(SettingsOf(devMode.Get())));
        EXPECT_FALSE(Engine().IsStaplePaper(SettingsOf(devMode.Get())));
        // The comparison covers all bytes, so even a corrected public field would fail here.
        EXPECT_EQ(devMode.GetBytes(), before);
    }
    m_devMode->dmSize = 100;   // another chain of blocks begins there
    // The main block is moved to the area within the same buffer. Source and target may overlap,
    // which memmove allows and memcpy doesn't. A readable block is then in place, and the unusual
    // dmSize must still lead to 1.
    std::memmove(m_devMode.GetArea(), &m_devMode.GetBytes()[sizeof(DEVMODEW)], sizeof(PD_MAIN));
    EXPECT_EQ(Apply(), 1u);
}

TEST_F(Constraints, FieldsAreThoseOfPrinterAndProgram) {
    // The bits that each row below expects. None of the flags added in the table is among them, so
    // every addition really tests something.
    constexpr DWORD ALWAYS = 0x0184DF0F;
    const struct {
        const WCHAR *szPrinter, *szProgram;
        BYTE bPDL;
        DWORD dwFields;
    } cases[] = {
        {COLOUR, u"C:\\Apps\\writer.exe", PDL_PCLXL, ALWAYS | DM_YRESOLUTION | DM_MEDIATYPE},
        {MONO, u"C:\\Apps\\writer.exe", PDL_VPDL, ALWAYS | DM_YRESOLUTION},
        {MONO, u"C:\\Apps\\EXCEL.EXE", PDL_VPDL, ALWAYS | DM_YRESOLUTION | DM_SCALE},
        {MONO, u"C:\\Apps\\EXCEL.EXE", PDL_PCLXL, ALWAYS | DM_YRESOLUTION},
    };
    for (const auto& [szPrinter, szProgram, bPDL, dwFields] : cases) {
        host::Settings().programPath = szProgram;
        UsePrinter(szPrinter);
        m_pSetup->bPdlID = bPDL;
        // DM_FORMNAME is in none of the expected values, so the fields must be built anew and not
        // just added to what was there.
        m_devMode->dmFields = DM_FORMNAME;
        Apply();
        EXPECT_EQ(m_devMode->dmFields, dwFields) << host::Text(szProgram).size() << " " << int{bPDL};
    }
    // Goes on with the last row, MONO with PCLXL, where DM_YRESOLUTION was still expected.
    m_pModel->Flags3.SysJapanese = 1;
    Apply();
    EXPECT_FALSE(m_devMode->dmFields & DM_YRESOLUTION);
}

// ---- papers ---------------------------------------------------------------------------------------------------------------------

TEST_F(Constraints, TheSourceTakesThePaper) {
    struct Paper {
        SHORT nSource;
        WORD wAsked, wPrinted;
    };
    // The first cassette takes A4 but neither Ledger nor SRA3, and Letter is printed instead. An
    // unknown source behaves like the automatic one, which takes A3.
    for (const auto& [nSource, wAsked, wPrinted] : std::initializer_list<Paper>{
             {SOURCE_AUTO, A3, A3},
             {SOURCE_CASSETTE1, A4, A4},
             {SOURCE_CASSETTE1, LEDGER, LETTER},
             {SOURCE_CASSETTE1, SRA3, LETTER},       // the first one behind those that it takes
             {SOURCE_CASSETTE1, SRA3 + 1, LETTER},   // and the next one
             {999, A3, A3},                          // no such source: as the first one
         }) {
        StartAgain();
        // The source is chosen through the public field of the device mode, the one that programs
        // set, and the printed paper has to follow it.
        m_devMode->dmDefaultSource = nSource;
        Main().wPrintSizeIndex = wAsked;
        Apply();
        EXPECT_EQ(Main().wPrintSizeIndex, wPrinted) << nSource << " " << wAsked;
    }
    ExpectCorrections({
        {"sources are the model's own while no other ids are stored",
         [](const Situation& s) {
             // Reassigned source ids count only once they are stored. Until then SOURCE_CASSETTE1
             // must still find the model's own cassette, which the refusal of Ledger proves.
             s.setup.DeviceFlags.bBinReassign = 1;
             s.mode.dmDefaultSource = SOURCE_CASSETTE1;
             s.main.wPrintSizeIndex = LEDGER;
         },
         [](const Situation& s) { return s.main.wPrintSizeIndex == LETTER; }},
        {"no large paper when the size is forced",
         [](const Situation& s) { s.main.wPrintSizeIndex = A3, s.main.Qvpm.Force.bForcePrintSize = 1; },
         [](const Situation& s) { return s.main.wPrintSizeIndex == LETTER; }},
        {"no large paper on a small printer", [](const Situation& s) { s.main.wPrintSizeIndex = B4, s.model.Flags2.A3_or_A4_Machine = 0; },
         [](const Situation& s) { return s.main.wPrintSizeIndex == LETTER; }},
    });
}

TEST_F(Constraints, PagesAreFittedToAnotherPaperThanTheDocuments) {
    // Custom papers are numbered directly after the model's own, so the number of records is the
    // index of the first one.
    const WORD wFirstCustom = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE));
    for (const auto& [nPaperID, wPaper] : {std::pair<SHORT, WORD>{PAPER_A3, A3}, {PAPER_STORED_CUSTOM, wFirstCustom}}) {
        StartAgain();
        m_devMode->dmDefaultSource = SOURCE_CASSETTE1;
        m_devMode->dmPaperSize = nPaperID;
        Main().wPaperSizeIndex = Main().wPrintSizeIndex = wPaper;
        // Claims that both papers are the same. As soon as the source forces another sheet, this
        // has to be cleared, while the document keeps its paper.
        Main().PrintSize.bPrintSizeIsPaperSize = 1;
        Apply();
        EXPECT_EQ(Main().wPaperSizeIndex, wPaper);
        EXPECT_EQ(Main().wPrintSizeIndex, LETTER);
        EXPECT_FALSE(Main().PrintSize.bPrintSizeIsPaperSize);
        // Reads as: if the paper is A3, the scale is below 0.7. A3 on Letter gives 279.4 / 420,
        // about 0.67. Nothing is asked of the scale for the custom paper.
        EXPECT_TRUE(wPaper != A3 || Main().fScale < 0.7f);
    }
}

TEST_F(Constraints, CustomPapersFitTheSource) {
    const WORD wFirstCustom = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE));
    const struct {
        // Limits in inches are rounded on their own: 3850 thousandths are 97.8 mm, just under the
        // 98 mm, and still fit, but 3849 do not. A size of zero is refused.
        DWORD dwWidth, dwLength, dwUnit;
        bool bFits;
    } cases[] = {
        // 98 x 148 to 320 x 450 mm
        {980, 1480, PAPERUNIT_TENTH_MM, true},   {979, 1480, PAPERUNIT_TENTH_MM, false},   {3200, 4500, PAPERUNIT_TENTH_MM, true},
        {3200, 4501, PAPERUNIT_TENTH_MM, false}, {3850, 5820, PAPERUNIT_MILLI_INCH, true}, {3849, 5820, PAPERUNIT_MILLI_INCH, false},
        {0, 0, PAPERUNIT_TENTH_MM, false},
    };
    for (const auto& [dwWidth, dwLength, dwUnit, bFits] : cases) {
        StartAgain();
        // The direct question and the complete pass must agree: what is out of range here must end
        // as Letter below.
        EXPECT_EQ(Engine().IsSizeInRange(AUTOMATIC, dwWidth, dwLength, dwUnit), bFits) << dwWidth << " x " << dwLength;
        Main().wPrintSizeIndex = wFirstCustom;
        Main().dwPrintCustomWidth = dwWidth;
        Main().dwPrintCustomLength = dwLength;
        Main().PrintCustomUnit.nUnit = dwUnit;
        Apply();
        EXPECT_EQ(Main().wPrintSizeIndex, bFits ? wFirstCustom : WORD{LETTER}) << dwWidth << " x " << dwLength;
    }
    // A plain A4 size, refused only because there is no source 99.
    EXPECT_FALSE(Engine().IsSizeInRange(99, 2100, 2970, PAPERUNIT_TENTH_MM));
}

TEST_F(Constraints, TheDocumentHasAPaperOfItsOwn) {
    const WORD nPapers = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE));
    const struct {
        // The paper id of the device mode is followed for an ordinary program: two behind the
        // first custom id becomes index nPapers + 2. In Explorer the stored A5 stays. The printed
        // A4 is left alone in both.
        const WCHAR* szProgram;
        WORD wPaper;
    } cases[] = {{u"C:\\Apps\\writer.exe", static_cast<WORD>(nPapers + 2)}, {u"C:\\Windows\\explorer.exe", A5}};
    for (const auto& [szProgram, wPaper] : cases) {
        host::Settings().programPath = szProgram;
        StartAgain();
        m_devMode->dmPaperSize = PAPER_STORED_CUSTOM + 2;
        Main().wPaperSizeIndex = A5;
        Main().wPrintSizeIndex = A4;
        Main().PrintSize.bPrintSizeIsPaperSize = 0;
        Apply();
        EXPECT_EQ(Main().wPaperSizeIndex, wPaper);
        EXPECT_EQ(Main().wPrintSizeIndex, A4);
        EXPECT_FALSE(Main().PrintSize.bPrintSizeIsPaperSize);
    }
}

TEST_F(Constraints, APrintedPageIsFittedAndCentred) {
    StartAgain([](const Situation& s) {
        s.mode.dmPaperSize = PAPER_A4;
        s.main.wPaperSizeIndex = A4;
        s.main.wPrintSizeIndex = LETTER;
        s.main.PrintSize.bPrintSizeIsPaperSize = 0;
        s.main.wPrintSizeScale = 50;
    });
    Apply();   // 4900 x 6400 dots for 4761 x 6816
    // 4900 / 4761 is 102 percent and 6400 / 6816 is 93, both cut to whole numbers. The smaller one
    // times the 50 percent asked for gives the scale, 0.93 * 0.5 = 0.465.
    EXPECT_EQ(Main().PrintSize.wFitX, 102u);
    EXPECT_EQ(Main().PrintSize.wFitY, 93u);
    EXPECT_FLOAT_EQ(Main().fScale, 0.465F);
    // Height limits the page, so space is left only across. The offset centres it there, about
    // 4.4, worked out from the whole percentages; down the page it is 0.
    EXPECT_FLOAT_EQ(Main().fScaleOffsetX, (1 - 93 / 102.0F) * 50);
    EXPECT_EQ(Main().fScaleOffsetY, 0);

    // With nothing to fit, the scale must be exactly 1, without any rounding from the percentages.
    StartAgain();
    Apply();
    EXPECT_EQ(Main().fScale, 1);
    EXPECT_EQ(Main().fScaleOffsetX, 0);
}

// ---- collation and what follows from other settings ------------------------------------------------------------------------------

TEST_F(Constraints, CopiesAreCollatedWhenTheyMustBe) {
    // The driver's flag and the public dmCollate have to say the same in both directions.
    const Condition isCollated = [](const Situation& s) { return s.main.PrintFlags.bCollate && s.mode.dmCollate == DMCOLLATE_TRUE; };
    const Condition isNotCollated = [](const Situation& s) { return !s.main.PrintFlags.bCollate && s.mode.dmCollate == DMCOLLATE_FALSE; };
    // Several pages per sheet, separated sets and stapling each force collation, because the
    // sheets of a set must come out together. Group stapling lifts this for staples. Where the
    // printer has a disk it collates by itself; without any storage the driver must buffer the
    // job, which bJobBuffered records.
    ExpectCorrections({
        {"as asked for", [](const Situation& s) { s.main.PrintFlags.bCollate = 0; }, isNotCollated},
        {"several pages", [](const Situation& s) { s.main.PrintFlags.bCollate = 0, s.main.wPagesPerSheet = 2; }, isCollated},
        {"separated", [](const Situation& s) { s.main.PrintFlags.bCollate = 0, s.main.PrintFlags.bOffsetSort = 1; }, isCollated},
        {"stapled", [](const Situation& s) { s.main.PrintFlags.bCollate = 0, s.main.Staple.bOn = 1; }, isCollated},
        {"stapled in groups",
         [](const Situation& s) { s.main.PrintFlags.bCollate = 0, s.main.Staple.bOn = 1, s.model.Flags8.Group_Staple = 1; }, isNotCollated},
        {"a printer with a disk collates itself", [](const Situation& s) { s.setup.DeviceFlags.bHardDisk = 1; },
         [](const Situation& s) { return s.main.PrintFlags.bCollate && !s.main.PrintFlags.bJobBuffered; }},
        {"one without storage needs the driver",
         [](const Situation& s) { s.setup.DeviceFlags.bHardDisk = s.setup.DeviceFlags.bRamDisk = s.setup.DeviceFlags.bSSD = 0; },
         [](const Situation& s) { return s.main.PrintFlags.bCollate && s.main.PrintFlags.bJobBuffered; }},
    });
}

TEST_F(Constraints, DerivedSettingsFollow) {
    // These flags are worked out afresh, so stale ones must vanish as well: a printed cover with
    // no printed side is cleared. A printed inside of the back cover counts as a printed back side
    // only in a booklet. Where two settings collide, gloss yields to two-sided printing, and the
    // option about the application name yields to a custom job name.
    ExpectCorrections({
        {"printed cover", [](const Situation& s) { s.main.CoverPrint.bBackInside = 1; },
         [](const Situation& s) { return s.main.Cover.bCoverPrinted && !s.main.CoverPrint.bBackSidePrinted; }},
        {"printed cover of a booklet", [](const Situation& s) { s.main.CoverPrint.bBackInside = s.main.Booklet.bBooklet = 1; },
         [](const Situation& s) { return s.main.Cover.bCoverPrinted && s.main.CoverPrint.bBackSidePrinted; }},
        {"no printed cover", [](const Situation& s) { s.main.Cover.bCoverPrinted = s.main.CoverPrint.bBackSidePrinted = 1; },
         [](const Situation& s) { return !s.main.Cover.bCoverPrinted && !s.main.CoverPrint.bBackSidePrinted; }},
        {"own job name", [](const Situation& s) { s.main.JobName.bCustomJobName = s.main.JobNameOptions.bNoApplicationName = 1; },
         [](const Situation& s) { return !s.main.JobNameOptions.bNoApplicationName; }},
        {"gloss on one side only",
         [](const Situation& s) { s.model.Flags2.Color_UI_Type = 2, s.main.ColorOptions.bGloss = s.main.DuplexFlags.bDuplex = 1; },
         [](const Situation& s) { return !s.main.ColorOptions.bGloss && s.main.DuplexFlags.bDuplex; }},
        {"sheets between transparencies only", [](const Situation& s) { s.main.Interleaving.bInterleaving = 1; },
         [](const Situation& s) { return !s.main.Interleaving.bInterleaving; }},
        {"transparencies", [](const Situation& s) { s.main.Interleaving.bInterleaving = 1, s.mode.dmMediaType = MEDIA_TRANSPARENCY; },
         [](const Situation& s) { return s.main.Interleaving.bInterleaving != 0; }},
    });
}

}   // namespace
