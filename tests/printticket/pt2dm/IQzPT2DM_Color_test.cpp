#include "api/ModelIds.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

class ColorReaderTest : public ReaderTest {
protected:
    static std::u16string OutputColor(const std::u16string& option, const std::u16string& inOption = u"") {
        return Feature(u"psk:PageOutputColor", option, inOption);
    }
};

TEST_F(ColorReaderTest, ColorModes) {
    const struct {
        WORD nFormer;
        const WCHAR* szMode;
        WORD nMode;
    } cases[] = {
        {COLORMODE_FULL, u"QuickCMY", COLORMODE_QUICK},        {COLORMODE_MONOCHROME, u"Custom", COLORMODE_CUSTOM},
        {COLORMODE_MONOCHROME, u"CMYK", COLORMODE_FULL},       {COLORMODE_TWO_COLOR, u"CMYK", COLORMODE_TWO_COLOR},
        {COLORMODE_MONOCHROME, nullptr, COLORMODE_MONOCHROME},   // a ticket that doesn't tell the mode
    };
    for (const auto& test : cases) {
        InputMain().Color.nColorMode = test.nFormer;
        const std::u16string mode = test.szMode ? Parameter(u"ns0000:PageOutputColorMode", test.szMode) : u"";
        EXPECT_EQ(Read(OutputColor(u"psk:Color", Property(u"psk:DeviceBitsPerPixel", u"4")) + mode), S_OK);
        EXPECT_EQ(OutputMain().Color.nColorMode, test.nMode);
        EXPECT_EQ(OutputMain().ColorOptions.bDevice4Bpp, 1);
    }
}

TEST_F(ColorReaderTest, GraysAreBlackAndWhite) {
    InputMain().Color.nColorMode = COLORMODE_FULL;
    for (const WCHAR* szOption : {u"psk:Grayscale", u"psk:Monochrome"}) {
        EXPECT_EQ(Read(OutputColor(szOption) + Parameter(u"ns0000:PageOutputColorMode", u"CMYK")), S_OK);
        EXPECT_EQ(OutputMain().Color.nColorMode, COLORMODE_MONOCHROME);
        EXPECT_EQ(Output().dmColor, DMCOLOR_MONOCHROME);
    }
}

TEST_F(ColorReaderTest, ColorInTheUsersOwnTicketIsMeant) {
    EXPECT_EQ(Read(OutputColor(u"psk:Monochrome")), S_OK);
    m_Input = m_Output;
    EXPECT_EQ(Read(OutputColor(u"psk:Color")), S_OK);
    EXPECT_EQ(OutputMain().Color.nColorMode, COLORMODE_MONOCHROME);   // others write it without asking anybody
    EXPECT_EQ(Read(Snapshot(m_Input) + OutputColor(u"psk:Color")), S_OK);
    EXPECT_EQ(OutputMain().Color.nColorMode, COLORMODE_FULL);
    EXPECT_EQ(Output().dmColor, DMCOLOR_COLOR);
}

TEST_F(ColorReaderTest, BlackGraysMakeAModeOfTheirOwn) {
    const std::u16string color = OutputColor(u"psk:Color") + Parameter(u"ns0000:PageOutputColorMode", u"CMYK"),
                         grays = Feature(u"ns0000:JobPrintGraysWithBlackToner", u"psk:On"),
                         noBlackText = Feature(u"ns0000:JobBlackText", u"psk:Off");
    for (const std::u16string& content : {color + grays + noBlackText, noBlackText + grays + color}) {
        EXPECT_EQ(Read(content), S_OK);
        EXPECT_EQ(OutputMain().Color.nColorMode, COLORMODE_FULL_BLACK_GRAYS);
    }
}

TEST_F(ColorReaderTest, WordsThatThePrinterLacksChangeNothing) {
    InputMain().Image.nOptimization = 1;
    InputMain().dwColorAdjustID = 2;
    EXPECT_EQ(Read(Feature(u"psk:JobOutputOptimization", u"psk:OptimizeForQuality") + Feature(u"ns0000:JobColorAdjustment", u"psk:Other")),
              S_OK);
    EXPECT_EQ(OutputMain().Image.nOptimization, 1u);
    EXPECT_EQ(OutputMain().dwColorAdjustID, 2u);
}

TEST_F(ColorReaderTest, WhoMayNotPrintInColorDoesNot) {
    m_pPrinterData->GetPrinterSetup()->JobFlags.bColorRestricted = 1;
    InputMain().bColorAllowed = 0;
    EXPECT_EQ(Read(OutputColor(u"psk:Color") + Parameter(u"ns0000:PageOutputColorMode", u"CMYK")), S_OK);
    EXPECT_EQ(OutputMain().Color.nColorMode, COLORMODE_MONOCHROME);
    EXPECT_EQ(Output().dmColor, DMCOLOR_MONOCHROME);
}

TEST_F(ColorReaderTest, CorrectionDecidesAboutColorManagementOnlyWhenItChanges) {
    const std::u16string management = Feature(u"psk:PageColorManagement", u"psk:Device");
    EXPECT_EQ(Read(management + Feature(u"ns0000:JobColorCorrection", u"ns0000:ICM")), S_OK);
    EXPECT_EQ(Output().dmICMMethod, DWORD{DMICMMETHOD_SYSTEM});
    EXPECT_EQ(OutputMain().ColorCorrect.bHostMatching, 1u);
    m_Input = m_Output;
    EXPECT_EQ(Read(management + Feature(u"ns0000:JobColorCorrection", u"ns0000:ICM")), S_OK);
    EXPECT_EQ(Output().dmICMMethod, DWORD{DMICMMETHOD_DEVICE});
}

TEST_F(ColorReaderTest, ValuesOutsideTheirRangeAreIgnored) {
    InputMain().dwColorAdjustID = 1;
    InputMain().ColorAdjustMethod.nKind = 3;
    InputMain().nHueMaster = 5;
    InputMain().fLightness = 5;
    EXPECT_EQ(Read(Parameter(u"ns0000:JobHueMaster", u"181") + Parameter(u"ns0000:JobLightness", u"-10.01") +
                   Parameter(u"ns0000:JobColorAdjustmentID", u"4")),
              S_OK);
    EXPECT_EQ(OutputMain().nHueMaster, 5);
    EXPECT_EQ(OutputMain().fLightness, 5);
    EXPECT_EQ(OutputMain().dwColorAdjustID, 1u);
}

TEST_F(ColorReaderTest, LockedSettingsStay) {
    auto& flags = m_pPrinterData->GetPrinterSetup()->JobFlags;
    flags.bLockTonerlite = flags.bLockNup = flags.bLockWatermark = 1;
    EXPECT_EQ(Read(Feature(u"ns0000:JobTonerlite", u"psk:On") + Feature(u"psk:PageWatermark", u"psk:Text") +
                   Feature(u"psk:JobNUpAllDocumentsContiguously", u"", Property(u"psk:PagesPerSheet", u"4"))),
              S_OK);
    EXPECT_EQ(OutputMain().PrintFlags.nTonerlite, 0u);
    EXPECT_EQ(OutputMain().wPagesPerSheet, 1);
    EXPECT_EQ(FindBlock<PD_WATERMARK>(&Output())->bWatermarkOn, 0u);
}

TEST_F(ColorReaderTest, PostersThatNobodyOffersAreNotPrinted) {
    for (const WCHAR* szSheets : {u"3", u"4294836225", u"-4", u"1"}) {
        EXPECT_EQ(Read(Feature(u"psk:PagePoster", u"", Property(u"psk:SheetsPerPage", szSheets))), S_OK);
        EXPECT_EQ(OutputMain().PrintFlags.bPoster, 0u) << Utf8FromUtf16(szSheets);
    }
}

}   // namespace
