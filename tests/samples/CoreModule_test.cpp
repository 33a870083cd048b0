// The core module as the driver's settings object uses it.
#include <cstring>
#include "api/ModelIds.h"
#include "api/ModuleRecords.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class CoreModule : public PrinterTest {
protected:
    // Both halves of the current settings, after a change of either.
    struct Settings {
        explicit Settings(const WCHAR* szPrinterName = COLOUR) : pPrinterData(Open(szPrinterName)), pPublic(pPrinterData->GetDevModeW()) {}
        PD_MAIN* Main() const { return pPrinterData->GetMainPrivateData(); }
        void Changed() const { pPrinterData->DevModeChanged(); }

        PrinterData pPrinterData;
        DEVMODEW* pPublic;
    };

    template<class Record>
    static DWORD IdAt(const Settings& settings, WORD wKind, WORD wIndex) {
        const auto* pRecord = reinterpret_cast<Record*>(settings.pPrinterData->GetModelRecord(wKind, wIndex));
        return pRecord ? pRecord->ValueID : 0;
    }
    static DWORD Paper(const Settings& s) { return IdAt<MD_PAPERSIZE>(s, MD_KIND_PAPERSIZE, s.Main()->wPaperSizeIndex); }
    static DWORD PrintSize(const Settings& s) { return IdAt<MD_PAPERSIZE>(s, MD_KIND_PAPERSIZE, s.Main()->wPrintSizeIndex); }
    static DWORD Source(const Settings& s) { return IdAt<MD_PAPERSOURCE>(s, MD_KIND_PAPERSOURCE, s.Main()->wPaperSourceIndex); }
    static DWORD MediaType(const Settings& s) { return IdAt<MD_MEDIATYPE>(s, MD_KIND_MEDIATYPE, s.Main()->wMediaTypeIndex); }
};

TEST_F(CoreModule, MakesTheMainBlockOfANewDeviceMode) {
    for (const auto& [language, paper] : {std::pair<LANGID, DWORD>{0x0409, PAPER_LETTER}, {0x0407, PAPER_A4}}) {
        host::Settings().systemLanguage = language;
        const Settings settings;
        const PD_MAIN* pMain = settings.Main();
        ASSERT_NE(pMain, nullptr);
        EXPECT_EQ(reinterpret_cast<const BYTE*>(pMain), reinterpret_cast<const BYTE*>(settings.pPublic) + settings.pPublic->dmSize);
        EXPECT_EQ(pMain->Header.wVersion, PD_VERSION);
        EXPECT_EQ(Paper(settings), paper);
        EXPECT_EQ(PrintSize(settings), paper);
        EXPECT_EQ(Source(settings), SOURCE_AUTO);
        EXPECT_EQ(MediaType(settings), MEDIA_AUTO);
        EXPECT_EQ(DWORD(pMain->dwResolution), 600u);
        EXPECT_EQ(pMain->Color.nColorMode, COLORMODE_FULL);
        EXPECT_EQ(pMain->wPDL, PDL_PCLXL);
    }
}

TEST_F(CoreModule, KnowsAMonochromePrinter) {
    const Settings settings(MONO);
    EXPECT_EQ(settings.Main()->Color.nColorMode, COLORMODE_MONOCHROME);
    settings.pPublic->dmColor = DMCOLOR_COLOR;
    settings.pPublic->dmDuplex = DMDUP_VERTICAL;   // the duplex unit is an option that isn't installed
    settings.Changed();
    EXPECT_EQ(SHORT(settings.pPublic->dmColor), DMCOLOR_MONOCHROME);
    EXPECT_EQ(SHORT(settings.pPublic->dmDuplex), DMDUP_SIMPLEX);
    EXPECT_EQ(settings.Main()->DuplexFlags.bDuplex, 0);
}

TEST_F(CoreModule, FollowsWhatProgramsSet) {
    const Settings settings;
    settings.pPublic->dmPaperSize = PAPER_A3;
    settings.pPublic->dmDefaultSource = SOURCE_CASSETTE2;
    settings.pPublic->dmMediaType = MEDIA_CUSTOM1;
    settings.pPublic->dmDuplex = DMDUP_HORIZONTAL;
    settings.pPublic->dmPrintQuality = settings.pPublic->dmYResolution = 1200;
    settings.pPublic->dmCopies = 3;
    settings.Changed();
    const PD_MAIN* pMain = settings.Main();
    EXPECT_EQ(Paper(settings), PAPER_A3);
    EXPECT_EQ(PrintSize(settings), PAPER_A3);
    EXPECT_EQ(Source(settings), SOURCE_CASSETTE2);
    EXPECT_EQ(MediaType(settings), MEDIA_CUSTOM1);
    EXPECT_EQ(pMain->DuplexFlags.bDuplex, 1);
    EXPECT_EQ(pMain->Duplex.wDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(DWORD(pMain->dwResolution), 1200u);
    EXPECT_EQ(WORD(pMain->wResolutionClass), RES_1200);
    EXPECT_EQ(WORD(pMain->wCopies), 3);
}

TEST_F(CoreModule, KeepsTheOldChoiceWhereTheModelHasNotTheNewOne) {
    const Settings settings;
    settings.pPublic->dmPaperSize = PAPER_A3;
    settings.Changed();
    settings.pPublic->dmPaperSize = 200;
    settings.pPublic->dmDefaultSource = 99;
    settings.pPublic->dmMediaType = 999;
    settings.pPublic->dmCopies = -4;
    settings.Changed();
    EXPECT_EQ(SHORT(settings.pPublic->dmPaperSize), PAPER_A3);
    EXPECT_EQ(SHORT(settings.pPublic->dmDefaultSource), SOURCE_AUTO);
    EXPECT_EQ(DWORD(settings.pPublic->dmMediaType), MEDIA_AUTO);
    EXPECT_EQ(SHORT(settings.pPublic->dmCopies), 1);
}

TEST_F(CoreModule, TakesAMediaTypeThatWasChosenAsABin) {
    const Settings settings;
    settings.pPublic->dmDefaultSource = MEDIA_AS_BIN + MEDIA_ENVELOPE;
    settings.Changed();
    EXPECT_EQ(Source(settings), SOURCE_AUTO);
    EXPECT_EQ(MediaType(settings), MEDIA_ENVELOPE);
}

TEST_F(CoreModule, SeesWhichSideChangedTheColour) {
    const Settings settings;
    const auto expectBoth = [&](SHORT nPublic, int nMode) {
        settings.Changed();
        EXPECT_EQ(SHORT(settings.pPublic->dmColor), nPublic);
        EXPECT_EQ(settings.Main()->Color.nColorMode, nMode);
    };
    settings.pPublic->dmColor = DMCOLOR_MONOCHROME;
    expectBoth(DMCOLOR_MONOCHROME, COLORMODE_MONOCHROME);
    settings.pPublic->dmColor = DMCOLOR_COLOR;
    expectBoth(DMCOLOR_COLOR, COLORMODE_FULL);
    settings.Main()->Color.nColorMode = COLORMODE_MONOCHROME;
    expectBoth(DMCOLOR_MONOCHROME, COLORMODE_MONOCHROME);
    settings.Main()->Color.nColorMode = COLORMODE_TWO_COLOR;
    expectBoth(DMCOLOR_COLOR, COLORMODE_TWO_COLOR);
}

TEST_F(CoreModule, PrintsOnOneSideOfWhatTakesNoMore) {
    static constexpr struct {
        SHORT nPaper;
        DWORD dwMediaType;
        SHORT nDuplex;
    } CASES[] = {{PAPER_A4, MEDIA_PLAIN, DMDUP_VERTICAL},
                 {PAPER_A4, MEDIA_TRANSPARENCY, DMDUP_SIMPLEX},
                 {PAPER_DL_ENVELOPE, MEDIA_PLAIN, DMDUP_SIMPLEX}};
    for (const auto& c : CASES) {
        const Settings settings;
        settings.pPublic->dmPaperSize = c.nPaper;
        settings.pPublic->dmMediaType = c.dwMediaType;
        settings.pPublic->dmDuplex = DMDUP_VERTICAL;
        settings.Changed();
        EXPECT_EQ(SHORT(settings.pPublic->dmDuplex), c.nDuplex);
        EXPECT_EQ(settings.Main()->DuplexFlags.bDuplex, c.nDuplex != DMDUP_SIMPLEX);
    }
}

TEST_F(CoreModule, UsesStoredCustomPapers) {
    CUSTOM_PAPER_ENTRY aPapers[2]{{.szName = "Ticket", .dwWidth = 900, .dwLength = 2000, .dwUnit = PAPERUNIT_TENTH_MM, .dwReserved44 = 0},
                                  {.szName = "Poster", .dwWidth = 2900, .dwLength = 4100, .dwUnit = PAPERUNIT_TENTH_MM, .dwReserved44 = 0}};
    const auto* pBytes = reinterpret_cast<BYTE*>(aPapers);
    WriteValue("ZqCPSCount", {2, 0, 0, 0}, REG_DWORD);
    WriteValue("ZqCPSData", {pBytes, pBytes + sizeof aPapers});
    const Settings settings;
    settings.pPublic->dmPaperSize = PAPER_STORED_CUSTOM + 1;
    settings.Changed();
    const PD_MAIN* pMain = settings.Main();
    EXPECT_EQ(WORD(pMain->wPaperSizeIndex), settings.pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) + 1);
    EXPECT_STREQ(pMain->szCustomName, "Poster");
    EXPECT_EQ(DWORD(pMain->dwPrintCustomLength), 4100u);
}

// What the module doesn't know travels along; blocks of another layout are left to the driver.
TEST_F(CoreModule, CarriesTheWholeBlockIntoAnotherDeviceMode) {
    const Settings source;
    std::vector<BYTE> target(DEVMODEW_FULL_SIZE);
    auto* pTarget = reinterpret_cast<DEVMODEW*>(target.data());
    memcpy(pTarget, source.pPublic, DEVMODEW_FULL_SIZE);
    source.Main()->abReserved880[17] = 0x5A;
    ASSERT_TRUE(source.pPrinterData->ConvertPrivateData(source.pPublic, pTarget));
    const PD_MAIN* pCopy = source.pPrinterData->GetMainPrivateDataFromDevMode(pTarget);
    ASSERT_NE(pCopy, nullptr);
    EXPECT_EQ(pCopy->abReserved880[17], 0x5A);

    source.Main()->abReserved880[17] = 0x11;
    source.Main()->Header.wVersion = 300;
    source.pPrinterData->ConvertPrivateData(source.pPublic, pTarget);
    EXPECT_EQ(pCopy->abReserved880[17], 0x5A);
}

TEST_F(CoreModule, RepairsABlockOfAnotherSize) {
    const Settings settings;
    for (const int nDifference : {100, -100}) {
        std::vector<BYTE> target(DEVMODEW_FULL_SIZE);
        auto* pTarget = reinterpret_cast<DEVMODEW*>(target.data());
        memcpy(pTarget, settings.pPublic, DEVMODEW_FULL_SIZE);
        PD_MAIN* pMain = settings.pPrinterData->GetMainPrivateDataFromDevMode(pTarget);
        pMain->Header.dwSize += nDifference;
        memset(reinterpret_cast<BYTE*>(pMain) + pMain->Header.dwSize, 0, 100);
        settings.Main()->wPagesPerSheet = 4;
        ASSERT_TRUE(settings.pPrinterData->ConvertPrivateData(settings.pPublic, pTarget));
        pMain = settings.pPrinterData->GetMainPrivateDataFromDevMode(pTarget);
        ASSERT_NE(pMain, nullptr);
        EXPECT_GE(DWORD(pMain->Header.dwSize), sizeof(PD_MAIN));
        EXPECT_EQ(reinterpret_cast<BYTE*>(pMain), target.data() + pTarget->dmSize);
        EXPECT_EQ(WORD(pMain->wPagesPerSheet), 4);
    }
}

TEST_F(CoreModule, ChoosesAPrinterLanguageThatIsInstalled) {
    const Settings settings;
    PRINTER_SETUP* pSetup = settings.pPrinterData->GetPrinterSetup();
    pSetup->bPdlID = PDL_TIFF;
    ASSERT_TRUE(settings.pPrinterData->VerifyPrinterSetup());
    EXPECT_EQ(pSetup->bPdlID, PDL_PCLXL);
    pSetup->bPdlID = PDL_VPDL;   // a good choice stays
    ASSERT_TRUE(settings.pPrinterData->VerifyPrinterSetup());
    EXPECT_EQ(pSetup->bPdlID, PDL_VPDL);
}

TEST_F(CoreModule, CollatesAsTheSetupSays) {
    const Settings settings;
    PRINTER_SETUP* pSetup = settings.pPrinterData->GetPrinterSetup();
    for (const bool ignoresPrograms : {true, false}) {
        pSetup->DeviceFlags.bIgnoreAppCollate = ignoresPrograms;
        settings.pPublic->dmCollate = 0;
        settings.Changed();
        EXPECT_EQ(settings.Main()->PrintFlags.bCollate, ignoresPrograms);
    }
}

TEST_F(CoreModule, StandsFirstAndItsCompanionOnceForEachLanguage) {
    const Settings settings;
    MODULE_REG_ENTRY entry;
    ASSERT_TRUE(settings.pPrinterData->GetModuleRegistryEntry("FeatureSet1", &entry));
    EXPECT_STREQ(entry.szModuleFileName, "QVFs60_X.dll");
    EXPECT_EQ(WORD(entry.wMainID), PD_ID_MAIN);
    std::vector<DWORD> languages;
    for (int i = 1; settings.pPrinterData->GetModuleRegistryEntry(("PDL" + std::to_string(i)).c_str(), &entry); ++i)
        languages.push_back(entry.dwFlags & MODULE_FLAGS_PDL);
    EXPECT_EQ(languages, (std::vector<DWORD>{PDL_PCLXL, PDL_PCL5C, PDL_VPDL, PDL_PDF, PDL_XPS}));
}

}   // namespace
