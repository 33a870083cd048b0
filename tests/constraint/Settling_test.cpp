// Corrected settings stay as they are, whatever was asked for.
#include <functional>
#include <random>
#include "constraint/SettingsGate.h"
#include "modeldata/ModelLookup.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "tests/constraint/ConstraintTest.h"

namespace {

using Switch = void (*)(PD_MAIN&, bool);
// A lambda without captures becomes a plain function pointer, so the table can be constexpr. It
// reaches bit fields as well, for which there are no member pointers.
#define SWITCH(member) [](PD_MAIN& main, bool bOn) { main.member = bOn; }
// Each entry draws one random number in AskForAnything(), so adding or removing one changes all
// that is drawn after it, and with it the cases.
constexpr Switch SWITCHES[] = {
    SWITCH(PrintFlags.bRotateSort),
    SWITCH(PrintFlags.bOffsetSort),
    SWITCH(PrintFlags.bBinCanOffset),
    SWITCH(PrintFlags.bFaceUp),
    SWITCH(PrintFlags.bDefaultBin),
    SWITCH(PrintFlags.bReversePageOrder),
    SWITCH(PrintFlags.bCollate),
    SWITCH(PrintFlags.bRotate180),
    SWITCH(PrintFlags.bPoster),
    SWITCH(PrintFlags.bEdgeSmoothing),
    SWITCH(PrintFlags.nTonerlite),
    SWITCH(DuplexFlags.bDuplex),
    SWITCH(DuplexFlags.bManualDuplex),
    SWITCH(Booklet.bBooklet),
    SWITCH(Booklet.bBookletAllowed),
    SWITCH(Cover.bCover),
    SWITCH(CoverPrint.bFrontInside),
    SWITCH(CoverPrint.bBackInside),
    SWITCH(PageInsert.bPageInsert),
    SWITCH(Interleaving.bInterleaving),
    SWITCH(Interleaving.bPrintBacking),
    SWITCH(Staple.bOn),
    SWITCH(Punch.bOn),
    SWITCH(Binding.bOn),
    SWITCH(Fold2.bEngineeringFold),
    SWITCH(ColorCorrect.bHostMatching),
    SWITCH(Qvpm.Force.bForceMono),
    SWITCH(Qvpm.Force.bForceTonerlite),
    SWITCH(Qvpm.Force.bForceDuplex),
    SWITCH(Qvpm.Force.bForceNup),
    SWITCH(Qvpm.Force.bForcePrintSize),
    SWITCH(LayoutFeature3.bOn),
    SWITCH(bLongPaper),
    SWITCH(PrintSize.bPrintSizeIsPaperSize),
    SWITCH(bPrintSizeLocked),
    SWITCH(FullBleed.bFullBleed),
};

class Settling : public ConstraintTest {
protected:
    // A value given more than once comes up more often: {0, 0, 0, 1} is on in a quarter of the
    // cases. The list can't be empty, as its size is the divisor.
    DWORD Pick(std::initializer_list<DWORD> values) { return values.begin()[m_random() % values.size()]; }
    // dwLast is included, so 6 gives 0 to 6. The plain remainder, unlike the standard
    // distributions, gives the same numbers with every library.
    WORD PickUpTo(DWORD dwLast) { return static_cast<WORD>(m_random() % (dwLast + 1)); }

    void AskForAnything() {
        // This also puts back the setup and the model, so AttachAnything() has to come after this
        // method.
        StartAgain();
        DEVMODEW& mode = *m_devMode.Get();
        PD_MAIN& main = Main();
        for (const Switch set : SWITCHES) set(main, Pick({0, 0, 0, 1}));
        ChoosePaper(mode, main);
        mode.dmTTOption = static_cast<SHORT>(Pick({DMTT_BITMAP, DMTT_DOWNLOAD, DMTT_SUBDEV}));
        // Half of the cases keep 0. The rest go up to 6, one beyond JOB_SEPARATOR, the last bin
        // named for the colour printer.
        main.wOutputBinIndex = Pick({0, 1}) ? PickUpTo(6) : 0;
        main.Duplex.wDuplex = PickUpTo(3);
        main.Booklet.nBookletFold = Pick({0, 2});
        main.Staple.nPosition = PickUpTo(4);
        main.Binding.nEdge = PickUpTo(4);
        main.wPagesPerSheet = static_cast<WORD>(Pick({1, 1, 2, 4, 8}));
        main.Qvpm.wPrintSize = static_cast<WORD>(Pick({0, PAPER_A4, PAPER_LETTER, 999}));
        main.Qvpm.bForcedPagesPerSheet = static_cast<BYTE>(PickUpTo(4));
        main.dGutter = Pick({0, 1}) * 0.5;
        main.dGutterY = Pick({0, 1}) * 0.5;
        main.wPDL = static_cast<WORD>(Pick({PDL_PCLXL, PDL_PCL5C, PDL_VPDL, PDL_PDF, PDL_XPS}));
        // Gives -1 to 3, so the negative value is tried as well.
        main.nQualityMode = static_cast<LONG>(PickUpTo(4)) - 1;
        main.wResolutionClass = PickUpTo(3);
        main.dwResolution = Pick({300, 600, 600, 1200});
        Find<PD_SECUREWATERMARK>(PD_ID_SECUREWATERMARK)->bOn = Pick({0, 1});
        Find<PD_SECURITYPACKAGE>(PD_ID_SECURITYPACKAGE)->bOn = Pick({0, 1});
        Find<PD_PRINTFORMAT>(PD_ID_PRINTFORMAT)->dwPosterLayout = Pick({POSTER_OFF, 0x20002});
    }

    void ChoosePaper(DEVMODEW& mode, PD_MAIN& main) {
        const DWORD nPapers = m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
        mode.dmOrientation = static_cast<SHORT>(Pick({DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}));
        mode.dmPaperSize = static_cast<SHORT>(Pick({1, 5, 8, 9, 11, 13, 14, 27, 77, 256, 299, 541, 543}));
        mode.dmDefaultSource = static_cast<SHORT>(Pick({1, 3, 4, 7, 14, 15, 999}));
        mode.dmMediaType = Pick({MEDIA_PLAIN, MEDIA_TRANSPARENCY, MEDIA_VELLUM, MEDIA_AUTO});
        // Up to two more than the number of records, so indexes behind the model's own papers,
        // where stored ones are counted, come up too.
        main.wPrintSizeIndex = PickUpTo(nPapers + 2);
        // In half of the cases the two indexes are equal by intent, since two free draws would
        // seldom meet.
        main.wPaperSizeIndex = Pick({0, 1}) ? PickUpTo(nPapers + 2) : WORD{main.wPrintSizeIndex};
        main.dwPrintCustomWidth = Pick({0, 1000, 2100, 3000, 9000});
        main.dwPrintCustomLength = Pick({0, 1480, 2970, 4500, 19220});
        // The same figures are read in either unit: 2100 is 210 mm or 2.1 inches, which widens the
        // range of sizes.
        main.PrintCustomUnit.nUnit = Pick({PAPERUNIT_MILLI_INCH, PAPERUNIT_TENTH_MM});
        main.wPrintSizeScale = static_cast<WORD>(Pick({50, 100, 100, 500}));
        main.wPaperSourceIndex = PickUpTo(6);
        main.wMediaTypeIndex = PickUpTo(12);
    }

    // The other half of a case: what the printer has, where AskForAnything() is about what was
    // asked for. The two don't look at each other, so settings that the printer can't carry out
    // are common.
    void AttachAnything() {
        m_pSetup->bPdlID = static_cast<BYTE>(Pick({PDL_PCLXL, PDL_PCLXL, PDL_PCL5C, PDL_VPDL, PDL_PDF, PDL_XPS}));
        m_pSetup->dwInstalledOptions = PickUpTo(0xFF);
        m_pSetup->wPunchUnit = PickUpTo(4);
        m_pSetup->DeviceFlags.bHardDisk = Pick({0, 1});
        m_pSetup->DeviceFlags.bRamDisk = Pick({0, 1});
        m_pSetup->DeviceFlags.bDuplexUnit = Pick({0, 1});
        m_pSetup->DeviceFlags.bDisableFaceUpReverse = Pick({0, 1});
        m_pModel->Flags3.DuplexUnitEmpty = Pick({0, 0, 0, 1});
        m_pModel->QVStapleType = PickUpTo(7);
    }

    // Runs check on nCases cases for each of the two printers, with the settings asked for and the
    // printer equipped. The random sequence runs on from one printer to the next, so a case
    // depends on those before it and on what check draws.
    void ForAnything(int nCases, const std::function<void()>& check) {
        for (const WCHAR* szPrinter : {COLOUR, MONO}) {
            UsePrinter(szPrinter);
            // An ASSERT inside check returns from check alone. Without this condition the loop
            // would go on and bury the first failure under thousands of others.
            for (int n = 0; n < nCases && !HasFatalFailure(); ++n) {
                SCOPED_TRACE(testing::Message() << Utf8FromUtf16(szPrinter) << " case " << n);
                AskForAnything();
                AttachAnything();
                // The program that asks is varied too: the first path in two cases of three, the
                // second in the rest.
                host::Settings().programPath = Pick({0, 1, 2}) ? u"C:\\Apps\\writer.exe" : u"C:\\Windows\\explorer.exe";
                check();
            }
        }
    }
    // The public fields and the main block, without the measures of a known paper, which not everybody writes down.
    static Bytes GetSettings(const void* pDevMode) {
        const auto* pBytes = static_cast<const BYTE*>(pDevMode);
        // Relies on the main block standing directly behind the public fields; the buffer has to
        // hold both.
        Bytes settings(pBytes, pBytes + sizeof(DEVMODEW) + sizeof(PD_MAIN));
        auto* pCopy = reinterpret_cast<DEVMODEW*>(settings.data());
        // With PAPER_CUSTOM the measures are the setting itself, so there they stay and are
        // compared.
        if (pCopy->dmPaperSize != PAPER_CUSTOM) pCopy->dmPaperLength = pCopy->dmPaperWidth = 0;
        reinterpret_cast<PD_MAIN*>(pCopy + 1)->SourcePaper = {};
        return settings;
    }

    // A fixed seed makes a failing case come back in the next run. Each test gets a new fixture
    // and so starts the sequence from the beginning.
    std::mt19937 m_random{20250101};
};

TEST_F(Settling, TheSecondPassChangesNothing) {
    ForAnything(4000, [&] {
        ASSERT_EQ(Apply(), 0u);
        // The whole device mode is compared, with its private blocks, so a rule that swings
        // between two states in any of them shows up here.
        const Bytes corrected = m_devMode.GetBytes();
        ASSERT_EQ(Apply(), 0u);
        ASSERT_EQ(GetDifferences(corrected, m_devMode.GetBytes()), std::vector<SIZE_T>());
    });
}

TEST_F(Settling, ValidSettingsPassTheGateUnchanged) {
    ForAnything(4000, [&] {
        // The gate may correct the device mode but not the printer: the setup is compared with
        // this copy after both passes.
        const PRINTER_SETUP setup = *m_pSetup;
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        const Bytes valid = m_devMode.GetBytes();
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        ASSERT_EQ(GetDifferences(valid, m_devMode.GetBytes()), std::vector<SIZE_T>());
        ASSERT_EQ(std::memcmp(&setup, m_pSetup, sizeof setup), 0);
    });
}

// Whether a device mode is the printer's current one makes no difference to the rules.
TEST_F(Settling, ThePrintersOwnSettingsBecomeTheSameAsACopy) {
    ForAnything(1000, [&] {
        DEVMODEW& own = *m_pPrinterData->GetDevModeW();
        // The assignment below brings the public fields of another device mode, including the size
        // of its private part. The printer's own blocks stay where they are, so their size is put
        // back.
        const WORD cbPrivate = own.dmDriverExtra;
        own = *m_devMode.Get();
        own.dmDriverExtra = cbPrivate;
        *FindBlock<PD_MAIN>(&own) = Main();
        // Copied before either is settled, so both start with the same bytes.
        Bytes copy = CopyDevMode(&own);
        ASSERT_TRUE(MakeValid(*m_pPrinterData, own));
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *reinterpret_cast<DEVMODEW*>(copy.data())));
        ASSERT_EQ(GetDifferences(copy, CopyDevMode(&own)), std::vector<SIZE_T>());
    });
}

// A booklet that this printer, or its language, can't make only stays chosen for later.
TEST_F(Settling, BookletsThatCantBePrintedChangeNothing) {
    int nNotMade = 0;
    ForAnything(2000, [&] {
        Main().Booklet.bBooklet = 0;
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        // Such cases give no starting point without a booklet, so they are left out.
        if (Main().Booklet.bBooklet || (m_pSetup->bPdlID == PDL_PDF && Main().wPagesPerSheet > 1)) return;   // they may be the booklet's
        const Bytes before = m_devMode.GetBytes();
        Main().Booklet.bBooklet = 1;
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        if (IsBookletMade(Main())) return;
        ++nNotMade;
        // Taken back by hand, since the switch itself is meant to stay on; anything else that
        // differs is a side effect.
        Main().Booklet.bBooklet = 0;
        ASSERT_EQ(GetDifferences(before, m_devMode.GetBytes()), std::vector<SIZE_T>());
    });
    // The check above returns early in many cases. This makes sure that more than 100 of the 4000
    // really got to the comparison.
    EXPECT_GT(nNotMade, 100);
}

// Nobody has given it up: on the next sheet it is as before, and so are the pages that come back when it ends.
TEST_F(Settling, BookletsThatCantBePrintedKeepTheirPages) {
    // One way out by the paper and one by the media type, both through public fields, so that
    // putting those back ends the detour.
    constexpr Change DETOURS[] = {[](const Situation& s) { s.mode.dmPaperSize = PAPER_DL_ENVELOPE; },
                                  [](const Situation& s) { s.mode.dmMediaType = MEDIA_TRANSPARENCY; }};
    for (const WORD wOwn : {1, 4, 6, 9})
        for (const Change leave : DETOURS) {
            StartAgain();
            // The order counts: the user's own number is set first, then the booklet puts its 2 in
            // place of it. The own number has to be found in Nup.nOwnPages at the end.
            SetPagesPerSheet(Main(), wOwn);
            Main().Booklet.bBooklet = 1;
            ReplacePagesPerSheet(Main(), 2);
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
            // Holds the public fields alone. When they are put back, the main block stays as the
            // detour left it, so the booklet and both page numbers have to survive there.
            const DEVMODEW usual = *m_devMode.Get();
            leave(Now());
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
            // During the detour the booklet isn't made, yet its 2 pages stay; falling back to wOwn
            // here would lose what it needs afterwards.
            EXPECT_TRUE(!IsBookletMade(Main()) && Main().wPagesPerSheet == 2) << wOwn;
            *m_devMode.Get() = usual;
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
            EXPECT_TRUE(IsBookletMade(Main()) && Main().wPagesPerSheet == 2 && Main().Nup.nOwnPages == wOwn) << wOwn;
        }
}

// Whoever asks for both sides gets them beside such a booklet.
TEST_F(Settling, BookletsThatCantBePrintedLeaveTheSidesAlone) {
    ForAnything(2000, [&] {
        // These resets come after the random draw and take away other settings that could decide
        // about sides or booklets.
        Main().PrintFlags = {};   // the order of pages rules out booklets, or gives way to them
        Main().Staple.bOn = Main().Punch.bOn = 0;
        Main().Qvpm = {};
        m_devMode->dmDuplex = static_cast<SHORT>(Pick({DMDUP_SIMPLEX, DMDUP_VERTICAL, DMDUP_HORIZONTAL}));
        // Starts from the same bytes each time, so the two results can differ through the booklet
        // switch alone.
        const auto getSides = [&](const Bytes& asked, bool bBooklet) {
            m_devMode.GetBytes() = asked;
            Main().Booklet.bBooklet = bBooklet;
            EXPECT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
            return std::pair(SHORT{m_devMode->dmDuplex}, WORD{Main().wDuplexFlags});
        };
        const Bytes asked = m_devMode.GetBytes();
        const auto besideBooklet = getSides(asked, true);
        // A booklet that is allowed may change the sides. This has to be read before the second
        // getSides(), which overwrites m_devMode.
        if (Main().Booklet.bBookletAllowed) return;
        ASSERT_EQ(besideBooklet, getSides(asked, false));
    });
}

// What is done with sheets goes by their measures, whether these are a free size, stored under a name, or the model's own paper.
class FreeSizes : public Settling {
protected:
    struct Paper {
        SHORT nId;
        SIZE size;
    };

    std::vector<Paper> StoreAnySizes() {
        CUSTOM_PAPER_ENTRY stored[MAX_CUSTOM_PAPERS] = {};
        std::vector<Paper> papers;
        for (CUSTOM_PAPER_ENTRY& entry : stored) {   // that both printers take
            // Widths run from 980 to 2140 and lengths from 1480 to 3550, in tenths of a
            // millimetre.
            entry.dwWidth = 980 + PickUpTo(1160);
            entry.dwLength = 1480 + PickUpTo(2070);
            entry.dwUnit = PAPERUNIT_TENTH_MM;
            // The size is taken before the new element is in, so the first entry gets
            // PAPER_STORED_CUSTOM itself and each number fits the place in the stored list.
            papers.push_back({static_cast<SHORT>(PAPER_STORED_CUSTOM + papers.size()), GetStoredSize(entry)});
        }
        const auto* pStored = reinterpret_cast<const BYTE*>(stored);
        for (const char* szPrinter : {"Sample Colour", "Sample Mono"}) {
            WriteValue("ZqCPSCount", {MAX_CUSTOM_PAPERS, 0, 0, 0}, REG_DWORD, szPrinter);
            WriteValue("ZqCPSData", {pStored, pStored + sizeof stored}, REG_BINARY, szPrinter);
        }
        return papers;
    }
    Paper PickPaperOfModel() {
        // The last index is one less than the count, as PickUpTo() includes its limit. A model
        // without papers would turn this into a huge number.
        const WORD wIndex = PickUpTo(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) - 1);
        const auto* pPaper = GetRecord<MD_PAPERSIZE>(*m_pPrinterData, wIndex);
        return {static_cast<SHORT>(pPaper->ValueID), {pPaper->PageSizeWidth, pPaper->PageSizeLength}};
    }

    // Settles the same request on the given paper and returns what was decided about finishing,
    // bin, pages and sides. Paper number and measures are left out, since they differ between the
    // two calls on purpose.
    std::vector<DWORD> Finish(const Bytes& asked, SHORT nPaper, SIZE size) {
        m_devMode.GetBytes() = asked;
        m_devMode->dmPaperSize = nPaper;
        m_devMode->dmPaperWidth = static_cast<SHORT>(size.cx);
        m_devMode->dmPaperLength = static_cast<SHORT>(size.cy);
        EXPECT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        const PD_MAIN& main = Main();
        return {main.wStaple,       main.wPunch,       main.wDuplexFlags,    main.wBookletFlags,  main.wBindingEdge,
                main.dwBiFoldFlags, main.dwPrintFlags, main.wOutputBinIndex, main.wPagesPerSheet, DWORD(m_devMode->dmDuplex)};
    }
};

TEST_F(FreeSizes, AreFinishedLikeOtherPapersWithTheirMeasures) {
    // Stored before ForAnything() opens the printers, and for both of them, as the same numbers
    // are used on either.
    const std::vector<Paper> stored = StoreAnySizes();
    ForAnything(1000, [&] {
        m_pModel->DuplexMPTray1 = static_cast<WORD>(Pick({9800, 15000}));
        if (m_pSetup->bPdlID == PDL_PDF) m_pSetup->bPdlID = PDL_PCLXL;   // knows no stored papers
        m_devMode->dmDefaultSource = SOURCE_AUTO;
        Main().Qvpm = {};
        // With both indexes equal there is no separate print size, so the paper under test is the
        // one that the rules look at.
        Main().wPrintSizeIndex = Main().wPaperSizeIndex;
        Main().bPrintSizeLocked = Main().FullBleed.bFullBleed = 0;
        // Taken after the changes above, so both runs have them.
        const Bytes asked = m_devMode.GetBytes();
        const Paper paper = Pick({0, 1}) ? PickPaperOfModel() : stored[PickUpTo(MAX_CUSTOM_PAPERS - 1)];
        SCOPED_TRACE(testing::Message() << "paper " << paper.nId << ", " << paper.size.cx << " x " << paper.size.cy);
        // The compiler may run the two calls in either order; that does no harm, as each starts
        // from asked.
        ASSERT_EQ(Finish(asked, PAPER_CUSTOM, paper.size), Finish(asked, paper.nId, paper.size));
    });
}

// What one road lets out, the others leave as it is.
TEST_F(Settling, AllRoadsAgree) {
    // The first merge gives the settings to compare with. Gate, ticket and second merge then work
    // on the same buffer one after the other, and after each step it has to match that first
    // result.
    ForAnything(300, [&] {
        Bytes merged(DEVMODEW_FULL_SIZE);
        auto* pMerged = reinterpret_cast<DEVMODEW*>(merged.data());
        // Writes into merged, so a failure inside ends this lambda alone; the comparisons that
        // follow still run.
        const auto merge = [&](DEVMODEW* pInput) {
            ASSERT_TRUE(m_pPrinterData->ProcessDevMode(pInput, pMerged, DEVMODEW_FULL_SIZE, DM_IN_BUFFER | DM_OUT_BUFFER, FALSE));
        };
        merge(m_devMode.Get());
        const Bytes valid = GetSettings(pMerged);
        MakeValid(*m_pPrinterData, *pMerged);
        ASSERT_EQ(GetDifferences(valid, GetSettings(pMerged)), std::vector<SIZE_T>()) << "the gate itself";
        IQzPT2DM(m_pPrinterData.get()).CorrectSettings(pMerged);
        ASSERT_EQ(GetDifferences(valid, GetSettings(pMerged)), std::vector<SIZE_T>()) << "a ticket";
        // The input has to be a copy, because merge() writes its output to merged.
        Bytes again = merged;
        merge(reinterpret_cast<DEVMODEW*>(again.data()));
        ASSERT_EQ(GetDifferences(valid, GetSettings(pMerged)), std::vector<SIZE_T>()) << "another merge";
    });
}

}   // namespace
