/*
 * Checks how a paper chosen in the device mode or in the private settings becomes a paper record
 * with sizes and printable area. The fixture builds a small model, opens a printer on it and gives
 * its device mode a main private block. Each test then changes the paper, the printer language or
 * the stored custom papers and asks for the source and destination media again. Those two calls
 * also write back to the settings and the device mode, so the order of changes and calls matters.
 */
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/ModelTest.h"

namespace {

// Three papers of a model, and a device mode that names them.
class MediaSizes : public ModelTest {
protected:
    // PAPERS is the number of the model's papers and so also the first index after them, where
    // custom papers begin: custom paper 2 has index 3 + 2 = 5.
    enum Index : WORD { A4, LETTER, A3, PAPERS };

    void SetUp() override {
        ModelTest::SetUp();
        // German. The tests below expect A4, 2100 x 2970, wherever a size is missing.
        host::Settings().userLanguage = 0x0407;
        ModelRecordArray records;
        MD_BASE* pBase = records.Add<MD_BASE>(MD_KIND_BASE, 0);
        // The two resolutions differ so that a mix-up of the axes shows in the results.
        pBase->RefResolutionX = 600;
        pBase->RefResolutionY = 300;
        records.Add<MD_RESOLUTION>(MD_KIND_RESOLUTION, 0);
        // Paper code, width and length, the latter two in tenths of a millimetre.
        const WORD papers[][3] = {{PAPER_A4, 2100, 2970}, {PAPER_LETTER, 2159, 2794}, {PAPER_A3, 2970, 4200}};
        for (WORD n = 0; n < PAPERS; ++n) {
            auto* pPaper = records.Add<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, n);
            pPaper->ValueID = papers[n][0];
            pPaper->PageSizeWidth = papers[n][1];
            pPaper->PageSizeLength = papers[n][2];
            pPaper->PrintablePortWidth = 1000 + n;
        }
        // A3 alone gets areas of its own, 2000 wide for PCL5E and 2001 for PCLXL, which can't be
        // confused with the 1002 of its paper record.
        for (WORD n = 0; n < 2; ++n) {
            auto* pArea = records.Add<MD_PAPERAREA>(MD_KIND_PAPERAREA, n);
            pArea->PDLID = n ? PDL_PCLXL : PDL_PCL5E;
            pArea->ValueID = PAPER_A3;
            pArea->PrintablePortWidth = 2000 + n;
        }
        m_pPrinterData = OpenWithModel(records);
        SetPDL(PDL_PCLXL);
        TestDevModeW devMode;
        m_pPrinterData->SetCurrentDevMode(devMode.Get());
        // The block must be in the device mode before GetMainPrivateData is asked for it; apart
        // from the header it is zero, so the indexes start at 0.
        PD_MAIN main{};
        main.Header = {PD_SIGNATURE, PD_ID_MAIN, 0, PD_VERSION, 0, sizeof main};
        ASSERT_TRUE(m_pPrinterData->PutPrivateBlock(&main.Header, m_pPrinterData->GetDevModeW()));
        ASSERT_TRUE(m_pPrinterData->GetMainPrivateData());
    }
    void TearDown() override {
        // Released first, while what the base class set up still exists.
        m_pPrinterData.reset();
        ModelTest::TearDown();
    }

    // Width and length are overwritten too, so a call without them clears what an earlier one
    // left.
    void SetPaper(int nPaper, int nWidth = 0, int nLength = 0) {
        DEVMODEW* pDevMode = m_pPrinterData->GetDevModeW();
        pDevMode->dmPaperSize = static_cast<SHORT>(nPaper);
        pDevMode->dmPaperWidth = static_cast<SHORT>(nWidth);
        pDevMode->dmPaperLength = static_cast<SHORT>(nLength);
    }
    void SetPDL(WORD wPDL) { m_pPrinterData->GetPrinterSetup()->bPdlID = static_cast<BYTE>(wPDL); }
    PD_MAIN& Main() { return *m_pPrinterData->GetMainPrivateData(); }
    const MD_PAPERSIZE* GetSource() { return reinterpret_cast<const MD_PAPERSIZE*>(m_pPrinterData->GetSourceMediaSize()); }
    const MD_PAPERSIZE* GetDest() { return reinterpret_cast<const MD_PAPERSIZE*>(m_pPrinterData->GetDestMediaSize()); }

    // Just the lowest and the highest byte of the count are stored: 3 becomes 03 00 00 00, and
    // 0x7F000009 becomes 09 00 00 7F.
    static void StoreCustomPapers(DWORD dwCount, std::vector<CUSTOM_PAPER_ENTRY> papers) {
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(papers.data());
        WriteValue("ZqCPSCount", {static_cast<BYTE>(dwCount), 0, 0, static_cast<BYTE>(dwCount >> 24)}, REG_DWORD, "Test Printer");
        WriteValue("ZqCPSData", {pBytes, pBytes + papers.size() * sizeof papers[0]}, REG_BINARY, "Test Printer");
    }

    PrinterData m_pPrinterData;
};

using Size = std::pair<int, int>;
// A null record counts as 0 x 0, which lets a test expect "no paper" with an empty Size.
Size SizeOf(const MD_PAPERSIZE* pPaper) { return pPaper ? Size{pPaper->PageSizeWidth, pPaper->PageSizeLength} : Size{}; }

TEST_F(MediaSizes, SourceFollowsTheDeviceModeAndDestinationThePrintSize) {
    SetPaper(PAPER_A3);
    Main().wPrintSizeIndex = LETTER;
    EXPECT_EQ(SizeOf(GetSource()), Size(2970, 4200));
    EXPECT_EQ(SizeOf(GetDest()), Size(2159, 2794));
    // GetSource has stored the index of the paper it found, 2 for A3.
    EXPECT_EQ(Main().wPaperSizeIndex, A3);
    EXPECT_EQ(Main().SourcePaper.wPageLength, 4200);
    EXPECT_EQ(Main().DestPaper.wPageLength, 2794);
    SetPaper(PAPER_B4);   // the model has none
    // With no record for B4, the source stays at the A3 of the call before.
    EXPECT_EQ(SizeOf(GetSource()), Size(2970, 4200));
}

TEST_F(MediaSizes, PrintableAreaIsThatOfThePrinterLanguage) {
    SetPaper(PAPER_A3);
    Main().wPrintSizeIndex = A3;
    // VPDL has no area record, so the printable width of the paper record itself, 1000 + 2,
    // remains.
    for (const auto& [wPDL, wWidth] : {std::pair{PDL_PCL5E, 2000}, {PDL_PCLXL, 2001}, {PDL_VPDL, 1002}}) {
        SetPDL(wPDL);
        EXPECT_EQ(GetSource()->PrintablePortWidth, wWidth);
        EXPECT_EQ(GetDest()->PrintablePortWidth, wWidth);
        EXPECT_EQ(Main().DestPaper.wPrintablePortX, wWidth);
    }
}

TEST_F(MediaSizes, FreeSizeHasTheMarginsOfThePrinterLanguage) {
    SetPaper(DMPAPER_USER, 1000, 2540);
    // At 600 by 300 dots per inch, 1000 tenths of a millimetre make 1000 * 600 / 254 = 2362 dots
    // across, and 2540 make 3000 down. For PCL5E, 50 tenths on each side are 118 dots across and
    // 59 down, together 236 and 118.
    const struct {
        WORD wPDL, wOffset, wAcross, wDown;
    } cases[] = {{PDL_PCL5E, 50, 236, 118}, {PDL_PDF, 42, 201, 101}, {PDL_PCLXL, 42, 200, 100}};
    for (const auto& [wPDL, wOffset, wAcross, wDown] : cases) {
        SetPDL(wPDL);
        // Both records are fetched before either is read, so the first pointer must survive the
        // second call.
        for (const MD_PAPERSIZE* pPaper : {GetSource(), GetDest()}) {
            EXPECT_EQ(SizeOf(pPaper), Size(1000, 2540));
            EXPECT_EQ(pPaper->PageOffsetLandY, wOffset);
            EXPECT_EQ(pPaper->PrintablePortWidth, 2362 - wAcross);
            EXPECT_EQ(pPaper->PrintablePortLength, 3000 - wDown);
            // In landscape the width runs along the paper's length, hence the same 3000.
            EXPECT_EQ(pPaper->PrintableLandWidth, 3000 - wDown);
        }
    }
    // PCLXL is still set from the last case. A width of 10 gives 23 dots, less than the margins of
    // 200, and must end at 0 instead of wrapping round. The length is the largest a SHORT can
    // hold: 32767 * 300 / 254 = 38701.
    SetPaper(DMPAPER_USER, 10, 32767);
    EXPECT_EQ(GetSource()->PrintablePortWidth, 0);   // margins as wide as the paper
    EXPECT_EQ(GetSource()->PrintablePortLength, 38701 - 100);
}

TEST_F(MediaSizes, MissingSizesAreThoseOfTheUsualPaper) {
    // The calling program makes no difference here.
    for (const WCHAR* szProgram : {u"C:\\Office\\Word.exe", u"C:\\Windows\\Explorer.EXE"}) {
        host::Settings().programPath = szProgram;
        SetPaper(DMPAPER_USER, 1000, 1500);
        EXPECT_EQ(SizeOf(GetDest()), Size(1000, 1500));
        SetPaper(DMPAPER_USER, 1000, 0);
        // The missing side alone is filled in; the given width of 1000 stays.
        EXPECT_EQ(SizeOf(GetDest()), Size(1000, 2970));
        SetPaper(DMPAPER_USER, 0, 0);
        EXPECT_EQ(SizeOf(GetDest()), Size(2100, 2970));
        // The size filled in is also written back to the device mode.
        EXPECT_EQ(m_pPrinterData->GetDevModeW()->dmPaperLength, 2970);
    }
}

TEST_F(MediaSizes, StoredCustomPapersAreInchesOrMillimetres) {
    StoreCustomPapers(
        3, {{"Inches", 1000, 2000, PAPERUNIT_MILLI_INCH, 0}, {"Tenths", 1000, 2000, PAPERUNIT_TENTH_MM, 0}, {"Huge", ~0u, 0x10000, 0, 0}});
    // 1000 thousandths of an inch are 254 tenths of a millimetre. The huge width is held at 65535,
    // while 65536 thousandths give 16646. Place 3, just behind the three stored papers, yields A4,
    // and place 4 yields no paper.
    const std::pair<int, Size> cases[] = {{0, {254, 508}}, {1, {1000, 2000}}, {2, {65535, 16646}}, {3, {2100, 2970}}, {4, {}}};
    for (const auto& [nCustom, size] : cases) {
        SetPaper(PAPER_STORED_CUSTOM + nCustom);
        EXPECT_EQ(SizeOf(GetSource()), size) << nCustom;
        EXPECT_EQ(Main().wPaperSizeIndex, PAPERS + nCustom);
        Main().wPrintSizeIndex = static_cast<WORD>(PAPERS + nCustom);
        EXPECT_EQ(SizeOf(GetDest()), size) << nCustom;
    }
    // The first number beyond the permitted range: the device mode itself is changed to A4.
    SetPaper(PAPER_STORED_CUSTOM + MAX_CUSTOM_PAPERS);
    EXPECT_EQ(SizeOf(GetSource()), Size(2100, 2970));
    EXPECT_EQ(m_pPrinterData->GetDevModeW()->dmPaperSize, DMPAPER_A4);

    CUSTOM_PAPER_ENTRY entry{};
    EXPECT_TRUE(m_pPrinterData->GetCustomPaperEntry(1, &entry));
    EXPECT_STREQ(entry.szName, "Tenths");
    StoreCustomPapers(0x7F000009, {{"Only", 1000, 2000, PAPERUNIT_TENTH_MM, 0}});   // a count that the data don't bear out
    EXPECT_TRUE(m_pPrinterData->GetCustomPaperEntry(0, &entry));
    EXPECT_FALSE(m_pPrinterData->GetCustomPaperEntry(1, &entry));
}

TEST_F(MediaSizes, PDFKnowsNoStoredCustomPapers) {
    SetPDL(PDL_PDF);
    // The sizes given here are not used either; both paper and device mode become A4.
    SetPaper(PAPER_STORED_CUSTOM + 4, 1000, 2000);
    EXPECT_EQ(SizeOf(GetSource()), Size(2100, 2970));
    EXPECT_EQ(m_pPrinterData->GetDevModeW()->dmPaperSize, DMPAPER_A4);
}

TEST_F(MediaSizes, OneCustomPaperLivesInTheSettingsAlone) {
    SetPaper(PAPER_STORED_CUSTOM);
    strcpy(Main().szCustomName, "OrvayCustom");
    Main().dwCustomWidth = 1111;
    Main().dwCustomLength = 2222;
    // Nothing is stored in this test, so the first custom index, 3, stands for the paper described
    // in the settings.
    Main().wPrintSizeIndex = PAPERS;
    EXPECT_EQ(SizeOf(GetSource()), Size(1111, 2222));
    // Without a print paper of its own, the destination takes the size of the source.
    EXPECT_EQ(SizeOf(GetDest()), Size(1111, 2222));
    // From here on the two have separate sizes, and neither may change the other.
    strcpy(Main().szPrintCustomName, "OrvayCustom");
    Main().dwPrintCustomWidth = 333;
    Main().dwPrintCustomLength = 444;
    EXPECT_EQ(SizeOf(GetDest()), Size(333, 444));
    EXPECT_EQ(SizeOf(GetSource()), Size(1111, 2222));
}

TEST_F(MediaSizes, CustomPapersNeedAResolution) {
    SetPaper(DMPAPER_USER, 1000, 2000);
    // The model has a single resolution, 0. Asking for the source replaces the index that doesn't
    // exist, so the sizes can be worked out in dots.
    Main().wResolutionIndex = 9;
    EXPECT_TRUE(GetSource());
    EXPECT_EQ(Main().wResolutionIndex, 0);
}

}   // namespace
