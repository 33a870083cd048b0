#include "api/PrivateBlocks.h"
#include "modeldata/ModelTests.h"
#include "printerdata/SystemInfo.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using host::Text;

class PrinterQueries : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinterData = Open();
    }
    void TearDown() override {
        m_pPrinterData.reset();
        PrinterTest::TearDown();
    }

    PrinterData m_pPrinterData;
};

TEST_F(PrinterQueries, TheScreenIsMeasured) {
    const struct {
        int dpi;
        bool isMedium, isHigh;
    } cases[] = {{96, false, false}, {119, false, false}, {120, true, false}, {143, true, false}, {144, false, true}};
    for (const auto& [dpi, isMedium, isHigh] : cases) {
        host::Settings().dpi = dpi;
        EXPECT_EQ(m_pPrinterData->IsMediumDPI(), isMedium) << dpi;
        EXPECT_EQ(m_pPrinterData->IsHighDPI(), isHigh) << dpi;
    }
    host::Settings().desktopWidth = 1024;
    host::Settings().desktopHeight = 768;
    EXPECT_EQ(m_pPrinterData->GetScreenWidth(), 1024u);
    EXPECT_EQ(m_pPrinterData->GetScreenHeight(), 768u);
}

// ---- page geometry ----------------------------------------------------------------------------------------------------------

class PrinterSettings : public PrinterQueries {
protected:
    void SetUp() override {
        PrinterQueries::SetUp();
        m_pMode = m_pPrinterData->GetDevModeW();
        m_pMain = m_pPrinterData->GetMainPrivateData();
        ASSERT_TRUE(m_pMode && m_pMain);
    }

    // In hundredths of an inch, whatever the resolution.
    Text Describe(DWORD dwLayout) {
        SIZE physical, imageable;
        POINT origin;
        EXPECT_TRUE(m_pPrinterData->GetPhysicalPageSize(&physical, dwLayout));
        EXPECT_TRUE(m_pPrinterData->GetImageableSize(&imageable, dwLayout, nullptr));
        EXPECT_TRUE(m_pPrinterData->GetImageableOrigin(&origin, dwLayout));
        const auto x = [&](LONG lDots) { return MulDiv(lDots, 100, m_pMode->dmPrintQuality); };
        const auto y = [&](LONG lDots) { return MulDiv(lDots, 100, m_pMode->dmYResolution); };
        WCHAR szText[100];
        FormatW(szText, std::size(szText), u"%d x %d, prints %d x %d from %d, %d, orientation %d", x(physical.cx), y(physical.cy),
                x(imageable.cx), y(imageable.cy), x(origin.x), y(origin.y), m_pPrinterData->GetPrintOrientation(dwLayout));
        return szText;
    }

    DEVMODEW* m_pMode = nullptr;
    PD_MAIN* m_pMain = nullptr;
};

TEST_F(PrinterSettings, TellTheSheetThatPagesArePrintedOn) {
    const Text portrait = u"850 x 1100, prints 817 x 1067 from 17, 17, orientation 1";   // Letter
    const Text landscape = u"1100 x 850, prints 1067 x 817 from 17, 17, orientation 2";
    const struct {
        const char* what;
        SHORT dmOrientation;
        WORD wPagesPerSheet;
        bool isTurned, isBooklet;
        DWORD dwLayout;
        const Text& expected;
    } cases[] = {
        {"portrait", DMORIENT_PORTRAIT, 1, false, false, 0, portrait},
        {"landscape", DMORIENT_LANDSCAPE, 1, false, false, 0, landscape},
        {"the caller has no say in single pages", DMORIENT_PORTRAIT, 1, false, false, DMORIENT_LANDSCAPE, portrait},
        {"4 on a sheet, no proposal", DMORIENT_LANDSCAPE, 4, false, false, 0, landscape},
        {"4 on a sheet", DMORIENT_PORTRAIT, 4, false, false, DMORIENT_LANDSCAPE, landscape},
        {"2 on a turned sheet", DMORIENT_PORTRAIT, 2, true, false, DMORIENT_PORTRAIT, landscape},
        {"2 landscape pages on a turned sheet", DMORIENT_LANDSCAPE, 2, true, false, 0, portrait},
        {"a booklet keeps the document's orientation", DMORIENT_PORTRAIT, 2, true, true, DMORIENT_LANDSCAPE, portrait},
    };
    for (const auto& [what, dmOrientation, wPagesPerSheet, isTurned, isBooklet, dwLayout, expected] : cases) {
        m_pMode->dmOrientation = dmOrientation;
        m_pMain->wPagesPerSheet = wPagesPerSheet;
        m_pMain->Nup.bTurned = isTurned;
        m_pMain->Booklet.bBooklet = isBooklet;
        m_pMain->Booklet.nBookletKind = isBooklet;
        EXPECT_EQ(Describe(dwLayout), expected) << what;
    }
}

TEST_F(PrinterSettings, TurnCustomPaperLikeAnyOther) {
    m_pMode->dmPaperSize = DMPAPER_USER;
    m_pMode->dmPaperWidth = 2032;
    m_pMode->dmPaperLength = 3048;
    EXPECT_EQ(Describe(0), u"800 x 1200, prints 767 x 1167 from 17, 17, orientation 1");
    m_pMode->dmOrientation = DMORIENT_LANDSCAPE;
    EXPECT_EQ(Describe(0), u"1200 x 800, prints 1167 x 767 from 17, 17, orientation 2");
}

TEST_F(PrinterQueries, WithoutASizeThereIsNothingToTell) {
    SIZE size{1, 1};
    POINT origin{1, 1};
    EXPECT_FALSE(m_pPrinterData->GetPhysicalPageSize(nullptr, 0));
    EXPECT_FALSE(m_pPrinterData->GetImageableSize(nullptr, 0, nullptr));
    EXPECT_FALSE(m_pPrinterData->GetImageableOrigin(nullptr, 0));
    CPrinterData unbound;
    EXPECT_FALSE(unbound.GetPhysicalPageSize(&size, 0));
    EXPECT_FALSE(unbound.GetImageableSize(&size, 0, nullptr));
    EXPECT_FALSE(unbound.GetImageableOrigin(&origin, 0));
    EXPECT_EQ(size.cx + size.cy + origin.x + origin.y, 0);
    EXPECT_EQ(unbound.GetPrintOrientation(DMORIENT_LANDSCAPE), DWORD{DMORIENT_PORTRAIT});
}

// ---- small questions about model and settings ---------------------------------------------------------------------------------

TEST_F(PrinterSettings, CoversCountWhenASideIsPrinted) {
    constexpr DWORD FRONT_OUTSIDE = 4, FRONT_INSIDE = 8, BACK_OUTSIDE = 16, BACK_INSIDE = 32;
    const struct {
        bool isCover, isBooklet;
        DWORD dwPrinted;
        bool isPrinted;
    } cases[] = {
        {false, false, FRONT_INSIDE, false}, {true, false, 0, false},           {true, false, FRONT_OUTSIDE | BACK_INSIDE, false},
        {true, false, FRONT_INSIDE, true},   {true, false, BACK_OUTSIDE, true}, {true, true, BACK_OUTSIDE, false},
        {true, true, FRONT_OUTSIDE, true},   {true, true, BACK_INSIDE, true},
    };
    for (const auto& [isCover, isBooklet, dwPrinted, isPrinted] : cases) {
        m_pMain->Cover.bCover = isCover;
        m_pMain->Booklet.bBooklet = isBooklet;
        m_pMain->dwCoverPrintFlags = dwPrinted;
        EXPECT_EQ(m_pPrinterData->IsPrintedCoverSet(), isPrinted) << isCover << isBooklet << dwPrinted;
    }
}

TEST_F(PrinterSettings, OnlyFoldedBookletsAskForTheBinOption) {
    auto* pBin = reinterpret_cast<MD_OUTPUTBIN*>(m_pPrinterData->GetCurrentOutputBinRecord());
    ASSERT_TRUE(pBin);
    const auto setAll = [&] {
        m_pPrinterData->GetModelHeader()->Flags6.ReverseBooklet = TRUE;
        m_pMain->Booklet.bBooklet = TRUE;
        pBin->ValueID = BIN_FOLDING_TRAY;
        m_pMain->Staple.bOn = TRUE;
        m_pMain->Staple.nPosition = STAPLE_SADDLE;
    };
    setAll();
    EXPECT_TRUE(m_pPrinterData->CheckOutputBinOption());
    m_pMain->Staple.nPosition = STAPLE_TOP_LEFT;
    EXPECT_FALSE(m_pPrinterData->CheckOutputBinOption());
    m_pMain->Booklet.nBookletFold = 2;
    EXPECT_TRUE(m_pPrinterData->CheckOutputBinOption());
    pBin->ValueID = BIN_TOP_TRAY;
    EXPECT_FALSE(m_pPrinterData->CheckOutputBinOption());
    setAll();
    m_pMain->Booklet.bBooklet = FALSE;
    EXPECT_FALSE(m_pPrinterData->CheckOutputBinOption());
    setAll();
    m_pPrinterData->GetModelHeader()->Flags6.ReverseBooklet = FALSE;
    EXPECT_FALSE(m_pPrinterData->CheckOutputBinOption());
}

// ---- the system report ------------------------------------------------------------------------------------------------------------

TEST_F(PrinterSettings, AreReportedWithTheComputer) {
    host::Settings().userLanguage = 0x0419;
    host::Settings().memoryMB = 4096;
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control\\ProductOptions");
    RegSetValueExW(hKey.get(), u"ProductType", 0, REG_SZ, reinterpret_cast<const BYTE*>(u"ServerNT"), 16);   // without its end
    PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
    ASSERT_TRUE(pSetup);
    pSetup->bPdlID = PDL_VPDL;
    pSetup->JobFlags.bJobAccounting = FALSE;
    m_pMode->dmOrientation = DMORIENT_LANDSCAPE;
    m_pMain->wPagesPerSheet = 4;
    m_pMain->dGutter = 2.5;

    const DRIVER_SYSTEM_INFO* pInfo = m_pPrinterData->GetSystemInfo();
    ASSERT_TRUE(pInfo);
    EXPECT_EQ(pInfo->szOSVersion, Text(u"version 10.0 \n"));
    EXPECT_EQ(pInfo->szUserLanguage, Text(u"Russion"));
    EXPECT_EQ(pInfo->szDeviceName, Text(COLOUR) + u"\n");
    EXPECT_TRUE(pInfo->bServer && !pInfo->bWorkstation && pInfo->bVersion3Driver && !pInfo->bNotVersion3Driver);
    EXPECT_EQ(pInfo->szTotalMemory, Text(u"4194304 K"));
    EXPECT_EQ(pInfo->szPort, Text(PORT));
    EXPECT_EQ(pInfo->szPDL, Text(u"Vpdl"));
    EXPECT_EQ(pInfo->szAccountingMode, Text(u" "));
    EXPECT_EQ(pInfo->szSourcePaper, Text(u"Letter\n"));
    EXPECT_EQ(pInfo->szOrientation, Text(u"Landscape"));
    EXPECT_EQ(pInfo->wPagesPerSheet, 4);
    EXPECT_EQ(pInfo->fGutter, 2.5f);
}

TEST_F(PrinterSettings, ReportHowAccountCodesAreGiven) {
    PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
    ASSERT_TRUE(pSetup);
    const struct {
        bool isFixed, isListed, isAsked, isByName;
        Text mode;
    } cases[] = {
        {true, false, false, false, u"Use Specific Code"},
        {false, false, true, false, u"Prompt for Code"},
        {false, true, true, false, u"Prompt for Code and Validate"},
        {false, true, false, false, u"Display Code List"},
        {false, false, true, true, u"Validate user name (computer) or prompt for account ID"},
    };
    pSetup->JobFlags.bJobAccounting = TRUE;
    for (const auto& [isFixed, isListed, isAsked, isByName, mode] : cases) {
        pSetup->bFixedAccountCode = isFixed;
        pSetup->bAccountList = isListed;
        pSetup->JobFlags.bAskAccountCode = isAsked;
        pSetup->JobFlags.bCodeByUserName = isByName;
        EXPECT_EQ(m_pPrinterData->GetSystemInfo()->szAccountingMode, mode);
    }
}

TEST_F(PrinterQueries, WithoutSettingsThereIsNoReport) { EXPECT_EQ(CPrinterData().GetSystemInfo(), nullptr); }

}   // namespace
