/*
 * Checks the document-properties call of the driver: the size it reports, how it brings a caller's
 * device mode and the driver's private block together, and how much it writes. Most tests take the
 * settings that Merge({}) returns, change members in them, merge them again and look at the
 * result. Where pointers, sizes or mode flags matter, a test fills a DOCUMENTPROPERTYHEADER itself
 * and calls CallDocumentProperties.
 */
#include "api/ModelIds.h"
#include "tests/entry/DriverTest.h"

namespace {

class DocumentProperties : public DriverTest {};

// The result points into the device mode's own buffer, so writing through it changes what the next
// Merge reads.
PD_MAIN* MainBlock(DEVMODEW* pDevMode) { return AsWholeBlock<PD_MAIN>(PrivateBlockChain(pDevMode).Find(PD_ID_MAIN)); }

TEST_F(DocumentProperties, TellsTheSizeWithoutAPrinter) {
    DOCUMENTPROPERTYHEADER header = MakeHeader(u"No such printer");
    DEVMODEW devMode;
    EXPECT_EQ(CallDocumentProperties(&header), LONG{DEVMODEW_FULL_SIZE});
    EXPECT_EQ(header.cbOut, DEVMODEW_FULL_SIZE);
    header.pdmOut = &devMode;   // without a mode
    EXPECT_EQ(CallDocumentProperties(&header), LONG{DEVMODEW_FULL_SIZE});
    // devMode is the bare public structure without room for private blocks; a call that filled it
    // up to the size in cbOut would run past it.
    header.fMode = DM_OUT_BUFFER;
    EXPECT_EQ(CallDocumentProperties(&header), 0);
    EXPECT_EQ(CallDocumentProperties(nullptr), 0);
}

TEST_F(DocumentProperties, MergesPublicSettingsAndKeepsTheDriversOwnInStep) {
    Bytes settings = Merge({});
    ASSERT_EQ(settings.size(), DEVMODEW_FULL_SIZE);
    ASSERT_TRUE(MainBlock(DevModeOf(settings)));
    DevModeOf(settings)->dmCopies = 7;
    DevModeOf(settings)->dmColor = DMCOLOR_MONOCHROME;
    DevModeOf(settings)->dmFields |= DM_COPIES | DM_COLOR;
    Bytes merged = Merge(settings);
    ASSERT_FALSE(merged.empty());
    EXPECT_EQ(DevModeOf(merged)->dmCopies, 7);
    // Either colour mode may come out, but the public member and the private block must agree on
    // it.
    EXPECT_EQ(DevModeOf(merged)->dmColor == DMCOLOR_MONOCHROME, MainBlock(DevModeOf(merged))->Color.nColorMode == COLORMODE_MONOCHROME);
}

// Without its modules, which would do the same.
TEST_F(DocumentProperties, TakesColourFromTheDriversSettingsUnlessPowerPointPrints) {
    Bytes settings = Merge({}, DEVMODEW_FULL_SIZE, MONO);
    MainBlock(DevModeOf(settings))->Color.nColorMode = COLORMODE_MONOCHROME;
    // Contradicts the private block on purpose, so that the merged dmColor tells which side won.
    DevModeOf(settings)->dmColor = DMCOLOR_COLOR;
    DevModeOf(settings)->dmFields |= DM_COLOR;
    host::AddDriver({COLOUR, DRIVER_MODULE, u"SMPC1412.XML", DRIVER_MODULE, {}});
    Bytes merged = Merge(settings);
    ASSERT_TRUE(MainBlock(DevModeOf(merged)));
    EXPECT_EQ(DevModeOf(merged)->dmColor, DMCOLOR_MONOCHROME);
    // Nothing else changes between the two merges, so the foreground program alone makes the
    // public colour win.
    host::Settings().foregroundProgram = u"C:\\Office\\POWERPNT.EXE";
    merged = Merge(settings);
    EXPECT_EQ(DevModeOf(merged)->dmColor, DMCOLOR_COLOR);
}

TEST_F(DocumentProperties, NeverWritesPastTheCallersBuffer) {
    const Bytes whole = Merge({});
    for (const SIZE_T cbOut : {220, 235, 236, 1000, 6236, 6237, 10391, 10392, 20000}) {
        for (const Bytes& input : {Bytes(), whole}) {
            Bytes merged = Merge(input, cbOut);   // exactly as large: the sanitizer sees every byte too much
            ASSERT_FALSE(merged.empty()) << cbOut;
            EXPECT_LE(GetDevModeSize(DevModeOf(merged)), cbOut);
        }
    }
    // 219 is one byte short of the public DEVMODEW, the smallest size accepted above.
    EXPECT_TRUE(Merge(whole, 219).empty()) << "said to be written, but wasn't";
}

TEST_F(DocumentProperties, FillsAWholeDeviceModeForCallersThatGiveNoSize) {
    Bytes merged(DEVMODEW_FULL_SIZE);
    DOCUMENTPROPERTYHEADER header = MakeHeader(COLOUR);
    header.pdmOut = DevModeOf(merged);
    header.fMode = DM_OUT_BUFFER;
    EXPECT_EQ(CallDocumentProperties(&header), IDOK);
    EXPECT_EQ(GetDevModeSize(DevModeOf(merged)), DEVMODEW_FULL_SIZE);
    EXPECT_EQ(header.cbOut, DEVMODEW_FULL_SIZE);
}

TEST_F(DocumentProperties, CarriesDuplexOverForProgramsThatForgetToSaySo) {
    Bytes settings = Merge({});
    DevModeOf(settings)->dmDuplex = DMDUP_VERTICAL;
    // 0x2F03 lacks DM_DUPLEX (0x1000), yet dmDuplex is honoured. 0x2F02 below differs only in
    // DM_ORIENTATION, and there the same dmDuplex is ignored and simplex comes out.
    DevModeOf(settings)->dmFields = 0x2F03;
    Bytes merged = Merge(settings);
    EXPECT_EQ(DevModeOf(merged)->dmDuplex, DMDUP_VERTICAL);
    EXPECT_EQ(MainBlock(DevModeOf(merged))->DuplexFlags.bDuplex, 1);
    EXPECT_EQ(DevModeOf(settings)->dmFields, 0x2F03u);
    DevModeOf(settings)->dmFields = 0x2F02;
    merged = Merge(settings);
    EXPECT_EQ(DevModeOf(merged)->dmDuplex, DMDUP_SIMPLEX);
}

TEST_F(DocumentProperties, TellsAllFieldsAlsoWhereTheInputStood) {
    Bytes settings = Merge({});
    const DWORD dwFields = DevModeOf(settings)->dmFields;
    DevModeOf(settings)->dmFields = 0x2F03;
    DOCUMENTPROPERTYHEADER header = MakeHeader(COLOUR);
    // With one buffer for both, the result overwrites the input: the full set of fields must
    // replace the 0x2F03 that was read from there.
    header.pdmIn = header.pdmOut = DevModeOf(settings);
    header.cbOut = DEVMODEW_FULL_SIZE;
    header.fMode = DM_IN_BUFFER | DM_OUT_BUFFER;
    ASSERT_EQ(CallDocumentProperties(&header), IDOK);
    EXPECT_EQ(DevModeOf(settings)->dmFields, dwFields);
}

TEST_F(DocumentProperties, RefusesDeviceModesWithoutFields) {
    // The buffer ends right before dmFields and dmSize says so, which means that dmSize must be
    // checked before dmFields is read.
    Bytes tiny(offsetof(DEVMODEW, dmFields));   // the sanitizer sees every byte too much
    DevModeOf(tiny)->dmSize = static_cast<WORD>(tiny.size());
    EXPECT_TRUE(Merge(tiny).empty());
}

TEST_F(DocumentProperties, ShowsNoSheetToCallersWithoutOne) {
    DOCUMENTPROPERTYHEADER document = MakeHeader(COLOUR);
    PROPSHEETUI_INFO info{};
    info.lParamInit = reinterpret_cast<LPARAM>(&document);
    // Any value but 0 will do: it shows that the call itself clears the result.
    info.Result = 5;
    EXPECT_EQ(Export<PFN_DRVDOCUMENTPROPERTYSHEETS>("DrvDocumentPropertySheets")(&info, 0), 0);
    EXPECT_EQ(info.Result, 0u);
    const auto pfnDeviceSheets = Export<PFN_DRVDOCUMENTPROPERTYSHEETS>("DrvDevicePropertySheets");
    EXPECT_EQ(pfnDeviceSheets(&info, 0), 0);
    EXPECT_EQ(pfnDeviceSheets(nullptr, 0), -1);
}

}   // namespace
