/*
 * Calls the exported DrvConvertDevMode with whole, short, old, foreign and damaged device modes
 * and checks both the answer and what was written. The fixture clears the last error before a call
 * and fills outputs with 0xEE, so that neither an old error code nor untouched memory can pass for
 * a result. An output counts as sound when its sizes are current and the chain of private blocks
 * has a main block. Some tests first store settings for the user or the driver, to see which of
 * them the driver default takes up.
 */
#include "api/ModelIds.h"
#include "tests/entry/DriverTest.h"

namespace {

class ConvertDevMode : public DriverTest {
protected:
    BOOL Convert(DEVMODEW* pDevIn, DEVMODEW* pDevOut, LONG* pcbNeeded, DWORD dwMode, const WCHAR* szPrinterName = COLOUR) {
        const auto pfnConvert = Export<PFN_DRVCONVERTDEVMODE>("DrvConvertDevMode");
        SetLastError(ERROR_SUCCESS);
        return pfnConvert(const_cast<WCHAR*>(szPrinterName), pDevIn, pDevOut, pcbNeeded, dwMode);
    }
    // Asks without an input device mode. The buffer starts out as 0xEE, so a default that was not
    // written would not look whole.
    Bytes GetDriverDefault() {
        Bytes devMode(DEVMODEW_FULL_SIZE, 0xEE);
        LONG cbNeeded = DEVMODEW_FULL_SIZE;
        EXPECT_TRUE(Convert(nullptr, DevModeOf(devMode), &cbNeeded, CDM_DRIVER_DEFAULT));
        EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
        return devMode;
    }
    static bool IsSound(Bytes& devMode) {
        DEVMODEW* pDevMode = DevModeOf(devMode);
        return HasCurrentSizes(pDevMode) && PrivateBlockChain(pDevMode).Find(PD_ID_MAIN);
    }
};

TEST_F(ConvertDevMode, AsksForRoom) {
    Bytes devMode = GetDriverDefault();
    DEVMODEW* const pDevMode = DevModeOf(devMode);
    // Has no private area, so by its own sizes it is too small, even though the caller says 10392
    // bytes.
    TestDevModeW shortOne({}, 0);
    const struct {
        DWORD dwMode;
        DEVMODEW* pDevOut;
        // The needed 10392 bytes are 220 of public part and 10172 of private part. 10391 is one
        // byte too few.
        LONG cbGiven;
    } cases[] = {
        {CDM_CONVERT, nullptr, 10392},        {CDM_CONVERT, pDevMode, 10391},
        {CDM_CONVERT, pDevMode, -1},          {CDM_CONVERT, shortOne.Get(), 10392},   // by its own account
        {CDM_CONVERT351, pDevMode, 10391},    {CDM_CONVERT351, nullptr, 10392},
        {CDM_DRIVER_DEFAULT, nullptr, 10392}, {CDM_DRIVER_DEFAULT, pDevMode, 10391},
    };
    for (const auto& [dwMode, pDevOut, cbGiven] : cases) {
        // A copy, because the call writes the needed size over the given one.
        LONG cbNeeded = cbGiven;
        EXPECT_FALSE(Convert(pDevMode, pDevOut, &cbNeeded, dwMode)) << dwMode << " " << cbGiven;
        EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER) << dwMode << " " << cbGiven;
        EXPECT_EQ(cbNeeded, 10392);
    }
    // Without a place for the needed size the error is another one, as there is nowhere to answer
    // how much room is required.
    EXPECT_FALSE(Convert(pDevMode, pDevMode, nullptr, CDM_CONVERT));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}

// Whoever is told TRUE finds a whole device mode.
TEST_F(ConvertDevMode, SaysTrueOnlyOverAWrittenOutput) {
    const Bytes driverDefault = GetDriverDefault();
    // In turn: no private part, bytes that form no block of this driver, a main block of another
    // size in a smaller area, and one damaged just below.
    TestDevModeW publicOnly({}, 0), foreign({Bytes(2000, 0x11)}, 2000), old({MakeBlock({PD_ID_MAIN}, 4650, 300)}, 6000), damaged;
    // With a public size of 156 instead of 220, whoever goes by dmSize looks for the private part
    // 64 bytes too early.
    damaged->dmSize = 156;
    damaged.At(0)->wVersion = PD_VERSION;
    for (DEVMODEW* pDevIn : {publicOnly.Get(), foreign.Get(), old.Get(), damaged.Get(), static_cast<DEVMODEW*>(nullptr)}) {
        // The last value is none of the three modes.
        for (const DWORD dwMode : {CDM_CONVERT, CDM_CONVERT351, CDM_DRIVER_DEFAULT, DWORD{8}}) {
            TestDevModeW out;
            std::fill_n(out.GetArea(), PD_AREA_SIZE, 0xEE);
            LONG cbNeeded = DEVMODEW_FULL_SIZE;
            const BOOL bConverted = Convert(pDevIn, out.Get(), &cbNeeded, dwMode);
            // Works both ways: TRUE needs a sound output, and FALSE must not leave one that looks
            // sound.
            EXPECT_EQ(bConverted != FALSE, IsSound(out.GetBytes())) << dwMode;
            EXPECT_TRUE(bConverted || GetLastError() != ERROR_SUCCESS);
        }
    }
    TestDevModeW out;
    LONG cbNeeded = DEVMODEW_FULL_SIZE;
    for (const DWORD dwMode : {CDM_CONVERT, CDM_CONVERT351, CDM_DRIVER_DEFAULT}) {
        EXPECT_FALSE(Convert(publicOnly.Get(), out.Get(), &cbNeeded, dwMode, u"No such printer"));
        EXPECT_EQ(GetLastError(), ERROR_INVALID_PRINTER_NAME);
    }
}

TEST_F(ConvertDevMode, KeepsPublicSettingsOfOtherPrinters) {
    // No private part, one of another size, and one exactly as large as this driver's own, which
    // only its contents give away as foreign.
    for (const WORD cbArea : {WORD{0}, WORD{2000}, PD_AREA_SIZE}) {
        TestDevModeW foreign({}, cbArea), out;
        std::fill_n(foreign.GetArea(), cbArea, 0x55);
        foreign->dmColor = DMCOLOR_MONOCHROME;
        foreign->dmCopies = 5;
        // Says which public members count.
        foreign->dmFields = DM_COPIES | DM_COLOR;
        LONG cbNeeded = DEVMODEW_FULL_SIZE;
        ASSERT_TRUE(Convert(foreign.Get(), out.Get(), &cbNeeded, CDM_CONVERT));
        EXPECT_EQ(out->dmCopies, 5) << cbArea;
        // The colour choice must reach the private main block as well, not only the public part.
        const auto* pMain = AsWholeBlock<PD_MAIN>(PrivateBlockChain(out.Get()).Find(PD_ID_MAIN));
        EXPECT_EQ(pMain->Color.nColorMode, COLORMODE_MONOCHROME) << cbArea;
    }
}

TEST_F(ConvertDevMode, DriverDefaultIsNobodysOwnSettings) {
    Bytes own = Merge({});
    const SHORT nDefaultPaper = DevModeOf(own)->dmPaperSize;
    DevModeOf(own)->dmCopies = 9;
    HANDLE hPrinter = nullptr;
    ASSERT_TRUE(OpenPrinterW(const_cast<WCHAR*>(COLOUR), &hPrinter, nullptr));
    // Level 9 holds the defaults of the current user. Nine copies stored there must not show up in
    // the driver default, which stays at one.
    PRINTER_INFO_9W info{DevModeOf(own)};
    EXPECT_TRUE(SetPrinterW(hPrinter, 9, reinterpret_cast<BYTE*>(&info), 0));
    ClosePrinter(hPrinter);

    Bytes driverDefault = GetDriverDefault();
    EXPECT_TRUE(IsSound(driverDefault));
    EXPECT_EQ(DevModeOf(driverDefault)->dmCopies, 1);
    EXPECT_EQ(DevModeOf(driverDefault)->dmPaperSize, nDefaultPaper);
}

TEST_F(ConvertDevMode, UsesStoredFactorySettingsThatHoldWhatTheySay) {
    const std::string NAME = "QZP_0000_Default DevMode";
    Bytes stored = GetDriverDefault();
    // Public and private copies are set alike, so the stored settings don't contradict themselves.
    DevModeOf(stored)->dmCopies = FindBlock<PD_MAIN>(DevModeOf(stored))->wCopies = 4;
    DevModeOf(stored)->dmFields |= DM_COPIES;
    DevModeOf(stored)->dmTTOption = DMTT_SUBDEV;
    WriteValue(NAME, stored);
    Bytes driverDefault = GetDriverDefault();
    EXPECT_EQ(DevModeOf(driverDefault)->dmTTOption, DMTT_DOWNLOAD);
    // The TrueType option is the one member expected to come back changed. It is set back here, so
    // the comparison below finds any other difference.
    DevModeOf(driverDefault)->dmTTOption = DMTT_SUBDEV;
    EXPECT_EQ(GetDifferences(driverDefault, stored), std::vector<SIZE_T>());

    Bytes endless = stored;
    // Fills all 32 characters of the name and leaves no terminating zero. The driver has to put
    // one into the last place.
    std::memset(&DevModeOf(endless)->dmFormName, 'x', sizeof DevModeOf(endless)->dmFormName);
    WriteValue(NAME, endless);
    driverDefault = GetDriverDefault();
    EXPECT_EQ(WCHAR(DevModeOf(driverDefault)->dmFormName[31]), 0);
    WriteValue(NAME, stored);

    host::AddFont({.face = u"Gulim", .file = "", .charsets = {129}});
    // With a Korean user and this font the option becomes DMTT_BITMAP. The language is set back
    // afterwards, as the rest of the test assumes the usual one.
    host::Settings().userLanguage = 0x0412;   // Korean
    driverDefault = GetDriverDefault();
    EXPECT_EQ(DevModeOf(driverDefault)->dmTTOption, DMTT_BITMAP);
    host::Settings().userLanguage = 0x0409;

    Bytes shorter = stored;   // an older layout
    // The size and the claim are cut down together, so the value still holds what it says and its
    // four copies are used.
    DevModeOf(shorter)->dmDriverExtra = 9000;
    shorter.resize(GetDevModeSize(DevModeOf(shorter)));
    WriteValue(NAME, shorter);
    driverDefault = GetDriverDefault();
    EXPECT_TRUE(IsSound(driverDefault));
    EXPECT_EQ(DevModeOf(driverDefault)->dmCopies, 4);

    // Here the device mode still claims 10392 bytes but only 5000 are stored. It is passed over,
    // and copies are back at one.
    stored.resize(5000);   // claims more than there is
    WriteValue(NAME, stored);
    driverDefault = GetDriverDefault();
    EXPECT_TRUE(IsSound(driverDefault));
    EXPECT_EQ(DevModeOf(driverDefault)->dmCopies, 1);
}

// Programs still have device modes whose public part is shorter.
TEST_F(ConvertDevMode, TakesNothingForForcedThatAProgramSaysIs) {
    constexpr SIZE_T cbOldPart = offsetof(DEVMODEW, dmPanningWidth);
    for (const bool bOldForm : {false, true}) {
        Bytes given = GetDriverDefault(), converted = given;
        PD_MAIN& main = *FindBlock<PD_MAIN>(DevModeOf(given));
        // Set through main before the bytes are erased below; the erasing moves the private block,
        // and main would no longer refer to it.
        main.Qvpm.Force.bForceNup = main.Qvpm.Force.bForceMono = 1;
        main.Qvpm.bForcedPagesPerSheet = 4;
        if (bOldForm) {
            DevModeOf(given)->dmSpecVersion = 0x400;
            DevModeOf(given)->dmSize = cbOldPart;
            // Takes out the 8 bytes from offset 212 to 220, so that the private part directly
            // follows the shorter public part.
            given.erase(given.begin() + cbOldPart, given.begin() + sizeof(DEVMODEW));
        }
        LONG cbConverted = DEVMODEW_FULL_SIZE;
        ASSERT_TRUE(Convert(DevModeOf(given), DevModeOf(converted), &cbConverted, CDM_CONVERT));
        const PD_MAIN& result = *FindBlock<PD_MAIN>(DevModeOf(converted));
        EXPECT_EQ(result.Qvpm.dwForceFlags, 0u) << bOldForm;
        // The four forced pages per sheet must not turn into an ordinary setting either.
        EXPECT_EQ(result.wPagesPerSheet, 1) << bOldForm;
    }
}

TEST_F(ConvertDevMode, ServesAUserWhoMayOnlyPrint) {
    // Still runs with the administrator's rights; the call after BecomeClient() is the one under
    // test.
    GetDriverDefault();
    BecomeClient();
    Bytes driverDefault = GetDriverDefault();
    EXPECT_TRUE(IsSound(driverDefault));
}

}   // namespace
