/*
 * Checks the questions a CDMConstraint answers about a printer and its settings: finishing, stored
 * jobs, two-sided printing, staple papers, page scaling and long paper. The tests alter the model
 * record, the setup data or the device mode, build an engine and compare its answers with a table.
 * ExpectAnswers does this for questions without arguments and also demands that asking leaves the
 * bytes of the device mode alone. CheckLongPaper does write: its answer also lands in bLongPaper
 * of the settings, so the last test reads both.
 */
#include "settings/SettingPapers.h"
#include "tests/constraint/ConstraintTest.h"

namespace {

using Query = bool (*)(CDMConstraint&);
// The lambda captures nothing, so it converts to the plain function pointer of Query. Naming the
// method inside a call also lets default arguments apply, which a pointer to the member would not.
#define QUERY(name) [](CDMConstraint& engine) { return engine.name(); }

class Questions : public ConstraintTest {
protected:
    // One row of a table: change is handed to StartAgain before the question is asked, and
    // szQuestion only labels a failure.
    struct Answer {
        const char* szQuestion;
        Query ask;
        Change change;
        bool bYes;
    };
    void ExpectAnswers(std::initializer_list<Answer> answers) {
        for (const Answer& answer : answers) {
            StartAgain(answer.change);
            // The copy is taken after the change but before the engine is built, so neither
            // building the engine nor asking may alter the device mode.
            const Bytes before = m_devMode.GetBytes();
            CDMConstraint engine = Engine();
            EXPECT_EQ(answer.ask(engine), answer.bYes) << answer.szQuestion;
            EXPECT_EQ(m_devMode.GetBytes(), before) << answer.szQuestion;
        }
    }
};

TEST_F(Questions, FinishingGoesByWhatIsInstalled) {
    constexpr Change installed = [](const Situation&) {};
    // With no options installed, stapling and offset go, but punching and the offset bin stay: on
    // this printer those two don't depend on dwInstalledOptions.
    constexpr Change bare = [](const Situation& s) { s.setup.dwInstalledOptions = 0; };
    // Rotating pages needs a place to keep them, so all three kinds of storage are taken away at
    // once. The rotate bin is still reported, because HasRotateBin asks about the bin and not
    // about the storage.
    constexpr Change noStorage = [](const Situation& s) {
        s.setup.DeviceFlags.bHardDisk = s.setup.DeviceFlags.bRamDisk = s.setup.DeviceFlags.bSSD = 0;
    };
    ExpectAnswers({
        {"punch", QUERY(IsPunchAvailable), bare, true},
        {"staple", QUERY(IsStapleAvailable), installed, true},
        {"staple without finisher", QUERY(IsStapleAvailable), bare, false},
        {"offset", QUERY(IsOffsetAvailable), installed, true},
        {"offset without finisher", QUERY(IsOffsetAvailable), bare, false},
        {"offset bin", QUERY(HasOffsetBin), bare, true},
        {"rotate", QUERY(IsRotateAvailable), installed, true},
        {"rotate without storage", QUERY(IsRotateAvailable), noStorage, false},
        {"rotate bin", QUERY(HasRotateBin), noStorage, true},
    });
    // The other model refuses these questions even when nothing has been changed, so the answers
    // above come from the model as well as from the setup.
    UsePrinter(MONO);
    ExpectAnswers({
        {"mono: punch", QUERY(IsPunchAvailable), installed, false},
        {"mono: staple", QUERY(IsStapleAvailable), installed, false},
        {"mono: offset bin", QUERY(HasOffsetBin), installed, false},
        {"mono: rotate bin", QUERY(HasRotateBin), installed, false},
        {"mono: stored jobs", QUERY(IsJobRetentionSupported), installed, false},
    });
}

struct Storage {
    bool bHardDisk, bRamDisk, bSSD;
    // Can be const and take a const Situation because the members of Situation refer to the real
    // setup data; the flags are written through to it.
    void Install(const Situation& s) const {
        s.setup.DeviceFlags.bHardDisk = bHardDisk;
        s.setup.DeviceFlags.bRamDisk = bRamDisk;
        s.setup.DeviceFlags.bSSD = bSSD;
    }
};

TEST_F(Questions, StoredJobsNeedStorage) {
    const struct {
        Storage storage;
        bool bJobsOnRamDisk, bBuiltInDisk;   // of the model
        // A RAM disk alone brings nothing: {0, 1, 0} without bJobsOnRamDisk allows only the code
        // job. With that flag it allows retention and proof too, but still no quick copy or user
        // box. An SSD alone allows everything except the user box. A built-in disk in the model
        // allows retention even when no storage is installed, but then withholds the code job
        // unless a hard disk is there.
        bool bRetention, bQuickCopy, bProof, bUserBox, bCodeJob;
    } cases[] = {
        {{0, 0, 0}, false, false, false, false, false, false, true}, {{1, 0, 0}, false, false, true, true, true, true, true},
        {{0, 0, 1}, false, false, true, true, true, false, true},    {{0, 1, 0}, false, false, false, false, false, false, true},
        {{0, 1, 0}, true, false, true, false, true, false, true},    {{0, 0, 0}, false, true, true, false, false, false, false},
        {{0, 1, 1}, false, true, true, true, false, false, false},   {{1, 1, 0}, true, true, true, true, true, true, true},
    };
    for (const auto& expected : cases) {
        StartAgain();
        expected.storage.Install(Now());
        m_pModel->Flags3.Job_Retention_via_RAM_DISK = expected.bJobsOnRamDisk;
        m_pModel->Flags1.BuiltInHardDisk = expected.bBuiltInDisk;
        CDMConstraint engine = Engine();
        // The row number, from zero. It depends on expected being a reference into the array; a
        // copy would have an unrelated address.
        const SIZE_T nCase = &expected - cases;
        EXPECT_EQ(engine.IsJobRetentionAvailable(), expected.bRetention) << nCase;
        EXPECT_EQ(engine.IsQuickCopyAvailable(), expected.bQuickCopy) << nCase;
        // Job storage mode has no column of its own: it must agree with quick copy in each row, as
        // private print must agree with proof and hold below.
        EXPECT_EQ(engine.IsJobStorageModeAvailable(), expected.bQuickCopy) << nCase;
        EXPECT_EQ(engine.IsProofHoldAvailable(), expected.bProof) << nCase;
        EXPECT_EQ(engine.IsPrivatePrintAvailable(), expected.bProof) << nCase;
        EXPECT_EQ(engine.IsUserBoxAvailable(), expected.bUserBox) << nCase;
        EXPECT_EQ(engine.IsCodeJobAvailable(), expected.bCodeJob) << nCase;
        EXPECT_FALSE(engine.IsVirtualMailBoxAvailable()) << nCase;
        // Has to come last, since it spoils the setup for the other questions. The engine is
        // already built, so a row that just answered yes also shows that the language is read when
        // the question is asked, not when the engine is made.
        m_pSetup->bPdlID = PDL_PDF;
        EXPECT_FALSE(engine.IsJobRetentionAvailable()) << nCase;
    }
}

TEST_F(Questions, VirtualMailboxesMustBeThere) {
    StartAgain(
        [](const Situation& s) { s.model.Flags5.CustomBox = 0, s.setup.DeviceFlags.bHardDisk = 1, s.setup.DeviceFlags.bRamDisk = 0; });
    // Nothing has been written under ZqVMBCount by this test yet, and a hard disk alone is not
    // enough for a mailbox.
    EXPECT_FALSE(Engine().IsVirtualMailBoxAvailable());
    for (const BYTE bCount : {0, 3}) {
        // The count is stored as four bytes, lowest first, so {3, 0, 0, 0} reads as 3. A stored
        // zero must count as no mailboxes, although the value exists.
        WriteValue("ZqVMBCount", {bCount, 0, 0, 0});
        EXPECT_EQ(Engine().IsVirtualMailBoxAvailable(), bCount != 0);
    }
    // The count of 3 from the last round is still stored, so a refusal now can only come from the
    // language.
    m_pSetup->bPdlID = PDL_VPDL;
    EXPECT_FALSE(Engine().IsVirtualMailBoxAvailable());
    EXPECT_FALSE(Engine().IsUserBoxAvailable());
}

TEST_F(Questions, ThePrinterAloneMayBeAskedAbout) {
    EXPECT_TRUE(Engine().IsDuplexAvailable());
    EXPECT_TRUE(Engine().IsBookletAvailable());
    // Leaving the argument out asks about the printer alone and gives yes; settings made from a
    // null device mode give no on the same printer.
    EXPECT_FALSE(Engine().IsDuplexAvailable(SettingsOf(nullptr)));
    EXPECT_FALSE(Engine().IsBookletAvailable(SettingsOf(nullptr)));
    const struct {
        BYTE bPDL;
        bool bDuplex, bBooklet;
    } cases[] = {{PDL_GLYPHCODE, false, false}, {PDL_PDF, true, false}};
    // PDF shows that the two answers are separate: it allows both sides but no booklet.
    for (const auto& [bPDL, bDuplex, bBooklet] : cases) {
        m_pSetup->bPdlID = bPDL;
        EXPECT_EQ(Engine().IsDuplexAvailable(), bDuplex);
        EXPECT_EQ(Engine().IsBookletAvailable(), bBooklet);
    }
    UsePrinter(MONO);
    for (const bool bInstalled : {false, true}) {
        m_pSetup->DeviceFlags.bDuplexUnit = bInstalled;
        EXPECT_EQ(Engine().IsDuplexAvailable(), bInstalled);
    }
    // An engine without printer data must say no to whatever it is asked instead of reading
    // through the null pointer. The answers are joined by ||, so a single yes fails the line.
    CDMConstraint nobody(nullptr);
    EXPECT_FALSE(nobody.IsDuplexAvailable() || nobody.IsStapleAvailable() || nobody.IsPunchAvailable() || nobody.HasRotateBin());
    EXPECT_FALSE(nobody.IsVirtualMailBoxModel() || nobody.IsSizeInRange(0, 1, 1, 0) || nobody.CheckLongPaper());
}

TEST_F(Questions, PaperIsTurnedByHandAtTheOwnPrinterOnly) {
    // Turning the stack by hand needs somebody next to the printer, and the port is what tells.
    // Parallel, USB and local ports pass; a TCP/IP port passes only with bNetworkAllowed, and an
    // unknown description is refused.
    const struct {
        const WCHAR *szPort, *szDescription;
        bool bNetworkAllowed, bAvailable;
    } cases[] = {
        {u"LPT1:", u"Printer Port", false, true},
        {u"USB001", u"Virtual printer port for USB", false, true},
        {u"X:", u"Local Port", false, true},
        {u"IP_1", u"Standard TCP/IP Port", false, false},
        {u"IP_1", u"Standard TCP/IP Port", true, true},
        {u"Z:", u"Something else", false, false},
    };
    for (const auto& [szPort, szDescription, bNetworkAllowed, bAvailable] : cases) {
        host::AddPort({.name = szPort, .monitor = u"Monitor", .description = szDescription});
        host::AddQueue({.name = MONO, .driver = MONO, .port = szPort, .server = u""});
        UsePrinter(MONO);
        m_pModel->Flags3.DuplexUnitEmpty = 1;
        m_pSetup->DeviceFlags.bManualDuplexNetwork = bNetworkAllowed;
        Main().wPaperSourceIndex = CASSETTE1;
        // The number shown on failure is the length of the port's name, 5 for LPT1:.
        EXPECT_EQ(Engine().IsDuplexAvailable(SettingsOf(m_devMode.Get())), bAvailable) << host::Text(szPort).size();
        constexpr WORD BYPASS_OF_MONO = 3, NO_SUCH_SOURCE = 99;
        // These sources are refused on the permitted ports too, so the port alone doesn't settle
        // the answer.
        for (const WORD wNoTray : {WORD{AUTOMATIC}, BYPASS_OF_MONO, NO_SUCH_SOURCE}) {   // that the stack is put back into
            Main().wPaperSourceIndex = wNoTray;
            EXPECT_FALSE(Engine().IsDuplexAvailable(SettingsOf(m_devMode.Get()))) << wNoTray;
        }
    }
}

TEST_F(Questions, CustomPapersFitTheDuplexUnit) {
    const struct {
        // 8500 x 11000 thousandths of an inch are 215.9 x 279.4 mm and fit, while a width of 3800
        // is 96.5 mm and too narrow. The largest DWORD must be refused as too big, not wrap round
        // to a small size when it is converted.
        DWORD dwWidth, dwLength, dwUnit;
        bool bFits;
    } cases[] = {
        // 98 x 148 to 320 x 450 mm, limits included
        {980, 1480, PAPERUNIT_TENTH_MM, true},
        {3200, 4500, PAPERUNIT_TENTH_MM, true},
        {3201, 4500, PAPERUNIT_TENTH_MM, false},
        {980, 1479, PAPERUNIT_TENTH_MM, false},
        {8500, 11000, PAPERUNIT_MILLI_INCH, true},
        {3800, 11000, PAPERUNIT_MILLI_INCH, false},
        {0xFFFFFFFF, 0xFFFFFFFF, PAPERUNIT_TENTH_MM, false},
    };
    // An index that belongs to no paper, so the custom width, length and unit below decide.
    Main().wPrintSizeIndex = 0xFFFF;
    for (const auto& [dwWidth, dwLength, dwUnit, bFits] : cases) {
        Main().dwPrintCustomWidth = dwWidth;
        Main().dwPrintCustomLength = dwLength;
        Main().PrintCustomUnit.nUnit = dwUnit;
        EXPECT_EQ(IsDuplexPaper(SettingsOf(m_devMode.Get())), bFits) << dwWidth << " x " << dwLength;
    }
}

TEST_F(Questions, StitchersRefuseSomePapers) {
    // Each row is tried twice, with and without a booklet. BOOKLETS means that B5 on class 5 may
    // be stapled loose but not as a booklet; ALWAYS refuses both.
    enum Stitched { NEVER, BOOKLETS, ALWAYS };   // what is refused
    const struct {
        WORD wModelClass, wPaperID;
        Stitched refused;
    } cases[] = {
        {5, PAPER_B5, BOOKLETS},    {5, PAPER_LEGAL, NEVER},  {6, PAPER_16K, ALWAYS},
        {6, PAPER_LEGAL, NEVER},    {7, PAPER_FOLIO, ALWAYS}, {7, PAPER_8K, NEVER},
        {0, PAPER_LEGAL, BOOKLETS}, {0, PAPER_FOLIO, NEVER},  {7, PAPER_LEDGER_FULL, NEVER},   // with the finisher that is installed
    };
    // The test rewrites the paper id inside the model's A4 record. The settings can keep pointing
    // at index A4 while that record stands for B5, Legal or another paper in turn.
    auto* pPaper = reinterpret_cast<MD_PAPERSIZE*>(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, A4));
    Main().wPrintSizeIndex = A4;
    Main().wOutputBinIndex = FOLDING_UNIT;
    for (const auto& [wModelClass, wPaperID, refused] : cases) {
        m_pModel->QVStapleType = wModelClass;
        pPaper->ValueID = wPaperID;
        Main().Booklet.bBooklet = 0;
        EXPECT_EQ(Engine().IsStaplePaper(SettingsOf(m_devMode.Get())), refused != ALWAYS) << wModelClass << " " << wPaperID;
        Main().Booklet.bBooklet = 1;
        EXPECT_EQ(Engine().IsStaplePaper(SettingsOf(m_devMode.Get())), refused == NEVER) << wModelClass << " " << wPaperID;
    }
}

// ---- scaling and long paper --------------------------------------------------------------------------------------------------------

TEST_F(Questions, PagesAreFittedToTheirSheet) {
    const WORD nPapers = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE));
    // Half is 105 x 148.5 mm, half of A4 in both directions, hence the 50 in the table. Inches has
    // the size of Letter, hence 100 from Letter.
    CUSTOM_PAPER_ENTRY custom[] = {{"Half", 1050, 1485, PAPERUNIT_TENTH_MM, 0}, {"Inches", 8500, 11000, PAPERUNIT_MILLI_INCH, 0}};
    const BYTE* pCustom = reinterpret_cast<const BYTE*>(custom);
    // The lookup must go by the entries that are really stored, not by this count: index nPapers +
    // 2 would otherwise read behind the two entries.
    WriteValue("ZqCPSCount", {200, 0, 0, 0});   // more than there are
    WriteValue("ZqCPSData", {pCustom, pCustom + sizeof custom});
    const struct {
        WORD wFrom;
        // An int because nPapers + 1 is one, and braces would not narrow it to a WORD.
        int nTo;
        SHORT nOrientation;
        BYTE bPhysical;
        DWORD dwX, dwY;
    } cases[] = {
        {A4, A4, DMORIENT_PORTRAIT, FALSE, 100, 100},          {A4, A5, DMORIENT_PORTRAIT, TRUE, 70, 70},
        {A4, LETTER, DMORIENT_PORTRAIT, TRUE, 102, 94},        {A4, LETTER, DMORIENT_LANDSCAPE, TRUE, 94, 102},
        {A4, nPapers, DMORIENT_PORTRAIT, FALSE, 50, 50},       {LETTER, nPapers + 1, DMORIENT_PORTRAIT, FALSE, 100, 100},
        {A4, nPapers + 2, DMORIENT_PORTRAIT, FALSE, 100, 100},   // nobody knows it
    };
    for (const auto& [wFrom, nTo, nOrientation, bPhysical, dwX, dwY] : cases) {
        Main().wPaperSizeIndex = wFrom;
        m_devMode->dmOrientation = nOrientation;
        DWORD dwFitX = 0, dwFitY = 0;
        // The return value is the smaller of the two percentages, the one at which the whole page
        // fits. A4 on Letter gives 215.9 / 210 = 102 and 279.4 / 297 = 94, cut to whole numbers,
        // so 94 is returned; landscape swaps the two but returns the same.
        EXPECT_EQ(Engine().GetPageScaling(SettingsOf(m_devMode.Get()), nTo, &dwFitX, &dwFitY, bPhysical), std::min(dwX, dwY))
            << wFrom << " " << nTo;
        EXPECT_EQ(dwFitX, dwX) << wFrom << " " << nTo;
        EXPECT_EQ(dwFitY, dwY) << wFrom << " " << nTo;
    }
    // Starts at 1 to show that a failing call clears it. The other output pointer may be null.
    DWORD dwFitX = 1;
    EXPECT_EQ(Engine().GetPageScaling(SettingsOf(nullptr), A4, &dwFitX, nullptr, FALSE), 0u);
    EXPECT_EQ(dwFitX, 0u);
}

TEST_F(Questions, LongPapersAreCustomOnes) {
    const struct {
        WORD wNumber;   // of a model of family 3
        bool bLargeModel;
        // Long means above the limit, not at it: 488 mm for number 52, 470 mm for a large 53 and
        // 356 mm for a small one. Inches are not simply converted: 18509 thousandths make 470.1 mm
        // and are not long, though 4701 tenths of a millimetre are.
        DWORD dwLength, dwUnit;
        bool bLong;
    } cases[] = {
        {52, true, 4881, PAPERUNIT_TENTH_MM, true},     {52, true, 4880, PAPERUNIT_TENTH_MM, false},
        {52, true, 19220, PAPERUNIT_MILLI_INCH, true},  {53, true, 4701, PAPERUNIT_TENTH_MM, true},
        {53, true, 4700, PAPERUNIT_TENTH_MM, false},    {53, false, 3561, PAPERUNIT_TENTH_MM, true},
        {53, true, 18509, PAPERUNIT_MILLI_INCH, false}, {53, false, 14020, PAPERUNIT_MILLI_INCH, true},
    };
    // CheckLongPaper takes no settings, so the test has to write to those that the printer data
    // itself holds.
    PD_MAIN& main = *m_pPrinterData->GetMainPrivateData();
    DEVMODEW& mode = *m_pPrinterData->GetDevModeW();
    for (const auto& [wNumber, bLargeModel, dwLength, dwUnit, bLong] : cases) {
        m_pModel->Flags2.ThreeDDataType = 3;
        m_pModel->ThreeDDataNumber = wNumber;
        m_pModel->Flags2.A3_or_A4_Machine = bLargeModel;
        main.wPrintSizeIndex = 0xFFFF;
        main.dwCustomLength = main.dwPrintCustomLength = dwLength;
        main.CustomUnit.nUnit = main.PrintCustomUnit.nUnit = dwUnit;
        EXPECT_EQ(Engine().CheckLongPaper(), bLong) << wNumber << " " << dwLength;
        EXPECT_EQ(main.bLongPaper, bLong);
        main.wPrintSizeIndex = A3;
        // The earlier yes has to be taken back once a known paper is chosen. The call stands first
        // because it is what updates bLongPaper.
        EXPECT_FALSE(Engine().CheckLongPaper() || main.bLongPaper);
        mode.dmPaperSize = PAPER_CUSTOM;
        EXPECT_EQ(Engine().CheckLongPaper(), bLong) << "a free size";
        // Without this the custom paper would carry over and make the A3 check of the next round
        // fail.
        mode.dmPaperSize = PAPER_A3;
    }
}

}   // namespace
