/*
 * Checks how a printer object makes, loads, converts and replaces its device settings, the public
 * DEVMODE fields together with the private blocks behind them. Most tests first prepare the world,
 * by editing the model file or by storing settings through a short-lived object, and then open a
 * new object to see what it reads back. Settings come from two stored places, of which the user's
 * wins over the printer's, or from a default that the driver makes from model and system.
 * Comparisons run on byte copies, because the pointers an object hands out show its live state.
 * The tests with random damage look for sound sizes and blocks that are there, not for particular
 * values.
 */
#include <fstream>
#include <functional>
#include <sstream>
#include "api/ModelIds.h"
#include "settings/Resolution.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {
// What GetDifferences gives when two copies agree byte for byte.
const std::vector<SIZE_T> NONE;
template<class Character, class DevMode>
std::basic_string<Character> GetName(const DevMode* pDevMode) {
    // The name field has 32 characters and need not end in a zero. The 33rd element stays zero, so
    // a name that fills the field is still ended here.
    Character szName[33] = {};
    std::memcpy(szName, &pDevMode->dmDeviceName, sizeof pDevMode->dmDeviceName);
    return szName;
}

DEVMODEW* DevModeOf(Bytes& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }

class DevModeOfPrinter : public PrinterTest {
protected:
    static constexpr DWORD PRINTER_DEFAULT = 8, USER_DEFAULT = 9;

    // PRINTER_INFO_8W also serves for level 9, whose structure is likewise a single DEVMODE
    // pointer. The object used for writing is a temporary, so a test must open another one to see
    // the stored settings as read afresh.
    static void Store(DEVMODEW* pDevMode, DWORD dwLevel = PRINTER_DEFAULT) {
        PRINTER_INFO_8W info = {pDevMode};
        EXPECT_TRUE(Open()->SetPrinterInfo(dwLevel, &info, 0));
    }

    // The default belongs to a temporary object that ends with the statement, so the caller gets a
    // copy of the bytes and no pointer.
    static Bytes MakeDefault() {
        Open()->GetPrinterSetup();   // with the first one the object also gets its settings for the printer language
        return CopyDevMode(Open()->CreateDefaultDevMode());
    }

    // Replaces only the first place where the text occurs, and fails if there is none, so that a
    // test cannot go on unnoticed with an unchanged model. The tests call it before they open the
    // printer that is to see the change.
    static void EditModel(const std::string& text, const std::string& replacement) {
        const std::string path = PlatformPath((host::Text(DRIVER_FOLDER) + u"SMPC1412.XML").c_str());
        std::stringstream file;
        // The whole file has to be in memory before the output stream opens the same path, since
        // that empties the file.
        file << std::ifstream(path).rdbuf();
        std::string model = file.str();
        ASSERT_NE(model.find(text), std::string::npos);
        std::ofstream(path) << model.replace(model.find(text), text.size(), replacement);
    }
};

// ---- the driver's default -----------------------------------------------------------------------------------------------------
TEST_F(DevModeOfPrinter, DefaultIsWholeAndHasTheModulesBlocks) {
    const auto pData = Open();
    const DEVMODEW* pDevMode = pData->CreateDefaultDevMode();
    ASSERT_TRUE(HasCurrentSizes(pDevMode));
    const DEVMODEW devMode = *pDevMode;
    EXPECT_EQ(devMode.dmSpecVersion, 0x401);
    EXPECT_EQ(devMode.dmDriverVersion, 0x103);
    EXPECT_EQ(GetName<WCHAR>(pDevMode), COLOUR);
    // DM_SCALE is in the mask but not in the expected value, so the comparison also demands that
    // this bit is off.
    EXPECT_EQ(devMode.dmFields & (DM_COPIES | DM_YRESOLUTION | DM_MEDIATYPE | DM_SCALE), DWORD{DM_COPIES | DM_YRESOLUTION | DM_MEDIATYPE});
    EXPECT_EQ(devMode.dmPrintQuality, 600);
    EXPECT_EQ(devMode.dmCopies, 1);
    ASSERT_NE(pData->GetMainPrivateData(), nullptr);
    // A second call hands out the same block, which the object keeps.
    EXPECT_EQ(pData->CreateDefaultDevMode(), pDevMode);
    // 220 bytes of public DEVMODEW and 10172 bytes of private area make 10392.
    EXPECT_EQ(pData->GetDefaultDevModeSize(), 10392u);
}

TEST_F(DevModeOfPrinter, DefaultFollowsModelAndSystem) {
    struct Case {
        const char* szWhat;
        std::function<void()> prepare;
        std::function<bool(const DEVMODEW&)> isExpected;
    };
    // Each case changes one thing about system, user or model before the default is made, then
    // looks at the field that should follow from it.
    const Case cases[] = {
        {"Canada", [] { host::Settings().systemLanguage = 0x1009; }, [](auto& devMode) { return devMode.dmPaperSize == DMPAPER_LETTER; }},
        {"United Kingdom", [] { host::Settings().systemLanguage = 0x809; },
         [](auto& devMode) { return devMode.dmPaperSize == DMPAPER_A4; }},
        {"two-sided model", [] { EditModel("<EnergyStarV3>1<", "<EnergyStarV3>2<"); },
         [](auto& devMode) {
             // The registry value is compared as raw bytes: a little-endian DWORD of 1, beside a
             // public field that says DMDUP_VERTICAL.
             return devMode.dmDuplex == DMDUP_VERTICAL && ReadValue("QzDuplexDefault") == host::Bytes{1, 0, 0, 0};
         }},
        {"Japanese system", [] { EditModel("<Staple>YES<", "<SysJapanese>YES</SysJapanese><Staple>YES<"); },
         [](auto& devMode) { return devMode.dmPrintQuality == DMRES_HIGH && !(devMode.dmFields & DM_YRESOLUTION); }},
        {"Chinese user",
         [] {
             // 136 is the Big5 character set and 0x404 the language Chinese (Taiwan). Font and
             // user language are set together for this case.
             host::AddFont({.face = u"Ming", .file = "", .charsets = {136}});
             host::Settings().userLanguage = 0x404;
         },
         [](auto& devMode) { return devMode.dmTTOption == DMTT_BITMAP; }},
        {"texts as bitmaps", [] { EditModel("<Staple>YES<", "<Custom_UI>16</Custom_UI><Staple>YES<"); },
         [](auto& devMode) { return devMode.dmTTOption == DMTT_BITMAP; }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.szWhat);
        // The fixture is taken down and built again with an empty folder, so that an edited model
        // does not reach the next case. The calls stay paired, because the framework's own
        // TearDown ends the last SetUp.
        TearDown();
        std::filesystem::remove_all(m_folder);
        SetUp();
        c.prepare();
        Bytes devMode = MakeDefault();
        ASSERT_FALSE(devMode.empty());
        EXPECT_TRUE(c.isExpected(*DevModeOf(devMode)));
    }
}

TEST_F(DevModeOfPrinter, DefaultQualityHasItsResolution) {
    EditModel("<Staple>YES<", "<NewResolutionGroupID>3</NewResolutionGroupID><Staple>YES<");   // whose 1200 dpi are the fast ones
    // Makes HIGH the default quality, with 1200 dpi, in place of the 600 dpi default.
    EditModel("HIGH, STANDARD, DRAFT, CUSTOM DEFAULT 600", "HIGH DEFAULT 1200, STANDARD");
    const auto pData = Open();
    ASSERT_TRUE(pData->GetDevModeW());
    const PD_MAIN& main = *pData->GetMainPrivateData();
    EXPECT_EQ(main.nQualityMode, QUALITY_HIGH);
    // The 1200 dpi default ends up as 600 dpi with fine mode on: the private class is
    // RES_600_FINE, while the public dmPrintQuality says only 600.
    EXPECT_EQ(main.wResolutionClass, RES_600_FINE);
    EXPECT_TRUE(main.Fine.bFineMode);
    EXPECT_EQ(pData->GetDevModeW()->dmPrintQuality, 600);
}

// Their settings name a quality or have one number for both directions.
TEST_F(DevModeOfPrinter, JapaneseModelsKeepTheChosenResolution) {
    EditModel("<Staple>YES<", "<SysJapanese>YES</SysJapanese><Staple>YES<");
    EditModel("<Quality name=\"600 dpi*\">",
              "<Quality name=\"300 dpi\"><Resolution>300,300</Resolution></Quality><Quality name=\"600 dpi*\">");
    // There is no private area, and dmPrintQuality is the only field marked as set, so the
    // vertical resolution and the private dwResolution have to be derived from that one number.
    TestDevModeW input({}, 0);
    input->dmFields = DM_PRINTQUALITY;
    for (const WORD wCode : {RES_1200, RES_300, RES_600, RES_1200}) {
        const SHORT nDpi = static_cast<SHORT>(RESOLUTIONS[wCode].dwDpi);
        SCOPED_TRACE(nDpi);
        const auto pData = Open();
        // Public fields and main block must name the same resolution. For 300 dpi, both directions
        // and dwResolution are 300.
        const auto expectKept = [&](const char* szRoad) {
            EXPECT_EQ(pData->GetDevModeW()->dmPrintQuality, nDpi) << szRoad;
            EXPECT_EQ(pData->GetDevModeW()->dmYResolution, nDpi) << szRoad;
            EXPECT_EQ(pData->GetMainPrivateData()->dwResolution, static_cast<DWORD>(nDpi)) << szRoad;
        };
        input->dmPrintQuality = nDpi;
        ASSERT_TRUE(pData->ProcessDevMode(input.Get(), nullptr, 0, DM_IN_BUFFER, FALSE));
        expectKept("by a program");
        // Puts the public fields out of step first, at 600 and 0, so that values left from the
        // first road cannot pass for the result of the second.
        pData->GetDevModeW()->dmPrintQuality = 600;
        pData->GetDevModeW()->dmYResolution = 0;
        SetResolution(*pData->GetDevModeW(), *pData->GetMainPrivateData(), *pData->GetModelHeader(), wCode);
        // Without buffers and with mode 0 the object works on its own current settings, which
        // SetResolution has just changed.
        ASSERT_TRUE(pData->ProcessDevMode(nullptr, nullptr, 0, 0, FALSE));
        expectKept("by its quality");
    }
}

// ---- loading ------------------------------------------------------------------------------------------------------------------------
TEST_F(DevModeOfPrinter, IsTheUsersDefaultElseThePrinters) {
    Bytes devMode = MakeDefault();
    DevModeOf(devMode)->dmScale = 50;
    // Only the printer's default exists at this point. The order matters: once the user's default
    // is stored below, it hides this one.
    Store(DevModeOf(devMode), PRINTER_DEFAULT);
    EXPECT_EQ(GetDifferences(CopyDevMode(Open()->GetDevModeW()), devMode), NONE);
    // A scale of 70 instead of 50 tells the two stored defaults apart.
    DevModeOf(devMode)->dmScale = 70;
    Store(DevModeOf(devMode), USER_DEFAULT);
    EXPECT_EQ(GetDifferences(CopyDevMode(Open()->GetDevModeW()), devMode), NONE);
}

TEST_F(DevModeOfPrinter, KeepsTheSettingsOfOtherLayouts) {
    // The tests write through today's offset into blocks of older versions, which works only as
    // long as this field keeps its place.
    constexpr WORD PAGES_PER_SHEET_AT = offsetof(PD_MAIN, wPagesPerSheet);   // in all versions
    struct Case {
        WORD wVersion;
        DWORD cbMain;
        WORD cbArea;
    };
    // The same main block is tried with different areas around it. With 4650 bytes in 4651, or
    // 6016 in 6017, a single byte is left behind the block; 12000 leaves almost 6000.
    for (const Case& c : {Case{300, 4650, PD_AREA_SIZE}, Case{300, 4650, 4651}, Case{346, 5820, PD_AREA_SIZE}, Case{346, 5820, 9000},
                          Case{350, 6016, 6017}, Case{350, 6016, PD_AREA_SIZE}, Case{351, 6016, 12000}}) {
        SCOPED_TRACE(testing::Message() << "version " << c.wVersion << ", private area " << c.cbArea);
        Bytes main = MakeBlock({PD_ID_MAIN}, c.cbMain, c.wVersion);
        // Clears the settings but spares the header, which is needed to recognise the block and
        // its version.
        std::fill(main.begin() + sizeof(PD_HEADER), main.end(), 0);
        // Sets the low byte of a little-endian WORD. The high byte was cleared above, so the whole
        // field reads 4.
        main[PAGES_PER_SHEET_AT] = 4;
        TestDevModeW stored({main}, c.cbArea);
        stored->dmFields = DM_COPIES | DM_DUPLEX;
        stored->dmCopies = 3;
        stored->dmDuplex = DMDUP_HORIZONTAL;
        Store(stored.Get());

        const auto pData = Open();
        const DEVMODEW* pDevMode = pData->GetDevModeW();
        ASSERT_TRUE(HasCurrentSizes(pDevMode));
        EXPECT_EQ(pDevMode->dmCopies, 3);
        const PD_MAIN* pMain = pData->GetMainPrivateData();
        ASSERT_NE(pMain, nullptr);
        EXPECT_EQ(pMain->wPagesPerSheet, 4);
        // The main block held only zeros behind its header, so this value must have come from the
        // public dmDuplex.
        EXPECT_EQ(pMain->Duplex.wDuplex, DMDUP_HORIZONTAL);
    }
}

// Some programs store the public part alone, and the blocks may be damaged or of a driver that nobody can read any more.
TEST_F(DevModeOfPrinter, KeepsThePublicPartWhateverIsBehindIt) {
    // Five kinds of unusable private data: none at all, a main block whose first byte is
    // overwritten below, version 283 with 4000 bytes, 600 bytes of 0x55, and the same behind eight
    // zero bytes.
    TestDevModeW publicOnly({}, 0), damaged({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN))}), tooOld({MakeBlock({PD_ID_MAIN}, 4000, 283)}, 4100),
        foreign({Bytes(600, 0x55)}), foreignZeros({Bytes(8), Bytes(600, 0x55)});
    *damaged.GetArea() = 1;
    for (TestDevModeW* pStored : {&publicOnly, &damaged, &tooOld, &foreign, &foreignZeros}) {
        (*pStored)->dmFields = DM_COPIES | DM_DUPLEX;
        (*pStored)->dmDuplex = DMDUP_HORIZONTAL;
        // Fills the form name to its last character, so that it has no terminating zero. Loading
        // must put one at index 31, which leaves 31 characters.
        std::memset(&(*pStored)->dmFormName, 'x', sizeof(*pStored)->dmFormName);
        (*pStored)->dmCopies = 3;
        Store(pStored->Get(), USER_DEFAULT);
        const auto pData = Open();
        ASSERT_TRUE(HasCurrentSizes(pData->GetDevModeW()));
        EXPECT_EQ(pData->GetDevModeW()->dmCopies, 3);
        EXPECT_EQ(WCHAR(pData->GetDevModeW()->dmFormName[31]), 0);
        ASSERT_TRUE(pData->GetMainPrivateData());
        EXPECT_EQ(pData->GetMainPrivateData()->Duplex.wDuplex, DMDUP_HORIZONTAL);
    }
}

TEST_F(DevModeOfPrinter, KeepsItsSettingsWithoutModules) {
    // The modules have to be gone before the printer is opened, or the new object could still load
    // them.
    for (const auto& file : std::filesystem::directory_iterator(PlatformPath(DRIVER_FOLDER)))
        if (file.path().extension() == ".dll") std::filesystem::remove(file.path());
    Bytes main = MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN));
    main[offsetof(PD_MAIN, wPagesPerSheet)] = 4;
    // One area has the current size and one has 8000 bytes, so the second must be brought to the
    // current size without help from the modules.
    for (WORD cbArea : {PD_AREA_SIZE, WORD{8000}}) {
        SCOPED_TRACE(cbArea);
        TestDevModeW stored({main}, cbArea);
        stored->dmFields = DM_COPIES;
        stored->dmCopies = 3;
        Store(stored.Get());
        const auto pData = Open();
        ASSERT_TRUE(HasCurrentSizes(pData->GetDevModeW()));
        EXPECT_EQ(pData->GetDevModeW()->dmCopies, 3);
        ASSERT_NE(pData->GetMainPrivateData(), nullptr);
        // Only the low byte was written above, and the rest of the block was not cleared, so only
        // that byte is compared.
        EXPECT_EQ(BYTE(pData->GetMainPrivateData()->wPagesPerSheet), 4);
    }
}

TEST_F(DevModeOfPrinter, IsSoundWhateverIsStored) {
    // The fixed seed repeats the same sequence in every run, and the traced index then names the
    // round that failed.
    std::mt19937 random(2);
    for (int i = 0; i < 60; ++i) {
        SCOPED_TRACE(i);
        // Both levels get damaged settings, since the user's would otherwise be read in place of
        // the printer's.
        for (DWORD dwLevel : {PRINTER_DEFAULT, USER_DEFAULT}) {
            Bytes stored = MakeDamagedDevMode(random);
            Store(DevModeOf(stored), dwLevel);
        }
        const auto pData = Open();
        ASSERT_TRUE(HasCurrentSizes(pData->GetDevModeW()));
        EXPECT_NE(pData->GetMainPrivateData(), nullptr);
        EXPECT_NE(pData->GetDevModeA(), nullptr);
        // Nothing is expected of the values. The call is there to read the printer's default
        // through once.
        CopyDevMode(pData->GetDefaultSettingFromRegW());
    }
}

// ---- the spooler's default ------------------------------------------------------------------------------------------------------------
TEST_F(DevModeOfPrinter, AskingForThePrintersDefaultLeavesTheUsersSettingsAlone) {
    Bytes user = MakeDefault();
    DevModeOf(user)->dmCopies = 5;
    Store(DevModeOf(user), USER_DEFAULT);
    // The printer's default has an older version and a 7000-byte area, so it must be converted on
    // the way, which could disturb the current settings if they shared a buffer.
    Bytes main = MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN), 350);
    std::fill(main.begin() + sizeof(PD_HEADER), main.end(), 0);
    TestDevModeW printer({main}, 7000);
    printer->dmFields = DM_COPIES;
    printer->dmCopies = 9;
    Store(printer.Get(), PRINTER_DEFAULT);

    const auto pData = Open();
    // Pointer and content are both remembered: the current settings may be neither moved nor
    // changed by the question for the printer's default.
    DEVMODEW* pCurrent = pData->GetDevModeW();
    const Bytes before = CopyDevMode(pCurrent);
    const DEVMODEW* pDefault = pData->GetDefaultSettingFromRegW();
    ASSERT_TRUE(HasCurrentSizes(pDefault));
    EXPECT_EQ(pDefault->dmCopies, 9);
    EXPECT_EQ(pData->GetDevModeW(), pCurrent);
    EXPECT_EQ(GetDifferences(CopyDevMode(pCurrent), before), NONE);
    EXPECT_FALSE(pData->IsDevModeChanged());
    // The stored form stays available unconverted, still with its 7000-byte area, beside the
    // converted one in pDefault.
    EXPECT_EQ(GetDifferences(CopyDevMode(pData->GetPrinterDevMode()), printer.GetBytes()), NONE);
}

TEST_F(DevModeOfPrinter, PrintersDefaultIsCorrectedForTheModel) {
    auto pData = Open(MONO);
    DEVMODEW* pDevMode = pData->CreateDefaultDevMode();
    // The test counts on the main block being the one inside the default just made, so that the
    // impossible colour mode is stored with it.
    pData->GetMainPrivateData()->Color.nColorMode = COLORMODE_FULL;
    PRINTER_INFO_8W info = {pDevMode};
    ASSERT_TRUE(pData->SetPrinterInfo(PRINTER_DEFAULT, &info, 0));
    // A new object has to read the stored settings, for the old one still holds what the test
    // wrote into it.
    pData = Open(MONO);
    DEVMODEW* pDefault = pData->GetDefaultSettingFromRegW();
    ASSERT_NE(pDefault, nullptr);
    EXPECT_EQ(pData->GetMainPrivateDataFromDevMode(pDefault)->Color.nColorMode, COLORMODE_MONOCHROME);
}

// ---- replacing and converting -----------------------------------------------------------------------------------------------------------
TEST_F(DevModeOfPrinter, SurvivesTheWayThroughTheOtherTextWidth) {
    const auto pData = Open();
    // The private block has an id of its own and there is no main block, so the conversion has to
    // carry bytes across that it does not interpret.
    TestDevModeW original({MakeBlock({20000}, 60)}, 100);
    const std::u16string name(32, u'x');   // without an end
    std::memcpy(&original->dmDeviceName, name.data(), sizeof original->dmDeviceName);
    original->dmCopies = 5;
    original->dmPrintQuality = original->dmYResolution = 300;   // as without a main block
    original->dmScale = 100;
    // This is the last field of the public part, so a conversion that ends too early would lose
    // it.
    original->dmPanningHeight = 77;
    pData->SetCurrentDevMode(original.Get());
    const DEVMODEA* pNarrow = pData->GetDevModeA();
    ASSERT_NE(pNarrow, nullptr);
    // 156 bytes of DEVMODEA and the 100 private bytes make 256.
    EXPECT_EQ(pData->GetDevModeSizeA(), 256u);
    EXPECT_EQ(GetName<char>(pNarrow), std::string(31, 'x'));
    EXPECT_EQ(pNarrow->dmCopies, 5);

    // With the wide form gone, the next request must build it from the narrow one. Otherwise the
    // test would only see the original again.
    pData->FreeDevModeW();
    const DEVMODEW* pWide = pData->GetDevModeW();
    ASSERT_NE(pWide, nullptr);
    // The one permitted loss is the 32nd character of the name, which gave way to the terminating
    // zero.
    original->dmDeviceName[31] = 0;
    EXPECT_EQ(GetDifferences(CopyDevMode(pWide), original.GetBytes()), NONE);
}

TEST_F(DevModeOfPrinter, CanBeReplacedByItself) {
    const auto pData = Open();
    pData->SetCurrentDevMode(pData->GetDevModeW());   // corrects the resolution
    const Bytes before = CopyDevMode(pData->GetDevModeW());
    // Source and destination are the same memory here, so the settings must be taken over before
    // the old block is released or overwritten.
    pData->SetCurrentDevMode(pData->GetDevModeW());
    EXPECT_EQ(GetDifferences(CopyDevMode(pData->GetDevModeW()), before), NONE);
}

TEST_F(DevModeOfPrinter, TakesPrivateDataOfAnySize) {
    for (DWORD cbArea : {0, 7000, 10172, 12000}) {
        SCOPED_TRACE(cbArea);
        const auto pData = Open();
        Bytes area(cbArea);
        // The smallest area that is not empty has 7000 bytes, and PD_MAIN must fit into it for
        // this copy.
        if (cbArea) std::memcpy(area.data(), pData->GetMainPrivateData(), sizeof(PD_MAIN));
        if (cbArea) area[offsetof(PD_MAIN, wPagesPerSheet)] = 4;
        // For an empty area the return value is left open. What counts is that a main block is
        // still there, with its one page per sheet.
        EXPECT_TRUE(pData->SetPrivateData(area.data(), cbArea) || !cbArea);
        ASSERT_NE(pData->GetMainPrivateData(), nullptr);
        EXPECT_EQ(pData->GetMainPrivateData()->wPagesPerSheet, cbArea ? 4 : 1);
    }
    // 70000 is more than the 65535 that the WORD dmDriverExtra can hold, so the call must refuse
    // it.
    EXPECT_FALSE(Open()->SetPrivateData(Bytes(70000).data(), 70000));
}

TEST_F(DevModeOfPrinter, IsBackedUpOnce) {
    const auto pData = Open();
    EXPECT_EQ(pData->GetBackupDevMode(), nullptr);
    pData->GetDevModeW()->dmCopies = 2;
    EXPECT_EQ(pData->BackupDevMode(), 0u);
    pData->GetDevModeW()->dmCopies = 3;
    // The second call reports success as well but keeps the first backup, so the count below is 2
    // and not 3.
    EXPECT_EQ(pData->BackupDevMode(), 0u);
    EXPECT_EQ(pData->GetBackupDevMode()->dmCopies, 2);
}

// Old main blocks have no flag for it: the last byte of the private area tells.
TEST_F(DevModeOfPrinter, TrueTypeOptionIsCorrectedOnce) {
    EditModel("<Staple>YES<", "<Custom_UI>16</Custom_UI><Staple>YES<");
    // The two versions lie on either side of the change. For 326 the mark goes into the last
    // private byte, which becomes 1; for 327 that byte stays 0.
    for (WORD wVersion : {326, 327}) {
        SCOPED_TRACE(wVersion);
        Bytes main = MakeBlock({PD_ID_MAIN}, 4650, wVersion);
        std::fill(main.begin() + sizeof(PD_HEADER), main.end(), 0);
        TestDevModeW devMode({main});
        devMode->dmTTOption = DMTT_DOWNLOAD;
        const auto pData = Open();
        pData->SetCurrentDevMode(devMode.Get());
        EXPECT_EQ(pData->GetDevModeW()->dmTTOption, DMTT_BITMAP);
        EXPECT_EQ(CopyDevMode(pData->GetDevModeW()).back(), wVersion == 326);

        pData->GetDevModeW()->dmTTOption = DMTT_DOWNLOAD;   // the user's choice
        // The narrow form is made from the user's choice and the wide one is then rebuilt from it.
        // The mark has to make this journey too, or the option would be corrected to bitmaps a
        // second time.
        EXPECT_EQ(pData->GetDevModeA()->dmTTOption, DMTT_DOWNLOAD);
        pData->FreeDevModeW();
        EXPECT_EQ(pData->GetDevModeW()->dmTTOption, DMTT_DOWNLOAD);
    }
}

TEST_F(DevModeOfPrinter, ColorModelsPrintVpdlWithDeviceFonts) {
    const auto pData = Open();
    PRINTER_SETUP* pSetup = pData->GetPrinterSetup();
    ASSERT_NE(pSetup, nullptr);
    Bytes devMode = CopyDevMode(pData->GetDevModeW());
    // Asks for the main block at each call, because SetCurrentDevMode may put another block in its
    // place.
    const auto GetMark = [&] { return pData->GetMainPrivateData()->PrintFlags.bTrueTypeAdjusted; };
    DevModeOf(devMode)->dmTTOption = DMTT_DOWNLOAD;
    pSetup->RasterFlags.bRasterMode = 0;
    pSetup->bPdlID = PDL_VPDL;
    pData->SetCurrentDevMode(DevModeOf(devMode));
    EXPECT_EQ(pData->GetDevModeW()->dmTTOption, DMTT_SUBDEV);
    EXPECT_TRUE(GetMark());

    // The copy carries the mark from the first half, so the second half shows that it is taken
    // back once the printer language no longer calls for the change.
    devMode = CopyDevMode(pData->GetDevModeW());
    DevModeOf(devMode)->dmTTOption = DMTT_DOWNLOAD;
    pSetup->bPdlID = PDL_PCLXL;
    pData->SetCurrentDevMode(DevModeOf(devMode));
    EXPECT_EQ(pData->GetDevModeW()->dmTTOption, DMTT_DOWNLOAD);
    EXPECT_FALSE(GetMark());
}

// Each asks for the other when it is read for the first time.
TEST_F(DevModeOfPrinter, IsTheSameWhetherTheSetupWasReadBefore) {
    Bytes devMode = MakeDefault();
    DevModeOf(devMode)->dmScale = 50;
    Store(DevModeOf(devMode));
    // The first object reads its settings before the setup, the second the setup before its
    // settings.
    const auto pFirst = Open(), pSecond = Open();
    const Bytes expected = CopyDevMode(pFirst->GetDevModeW());
    pSecond->GetPrinterSetup();
    EXPECT_EQ(GetDifferences(CopyDevMode(pSecond->GetDevModeW()), expected), NONE);
    // Equal results alone would also come from two objects that both lost the stored settings. The
    // scale of 50 rules that out.
    EXPECT_EQ(pSecond->GetDevModeW()->dmScale, 50);
}

TEST_F(DevModeOfPrinter, AnyCanBeMadeTheCurrentOne) {
    std::mt19937 random(3);
    // One object goes through all rounds, so whatever a damaged block leaves behind in it meets
    // the next one.
    const auto pData = Open();
    for (int i = 0; i < 200; ++i) {
        SCOPED_TRACE(i);
        Bytes devMode = MakeDamagedDevMode(random);
        pData->SetCurrentDevMode(DevModeOf(devMode));
        ASSERT_NE(pData->GetDevModeA(), nullptr);
        // Dropping the wide form forces the way back from the narrow one, now with damaged
        // content.
        pData->FreeDevModeW();
        ASSERT_NE(pData->GetDevModeW(), nullptr);
        // The first 30 bytes of the damaged settings serve as arbitrary content for the block.
        pData->SetTabInsertBlock(devMode.data(), 30);
        const PrivateBlockChain chain(DevModeOf(devMode));
        pData->SetPrivateData(chain.GetArea(), chain.GetAreaSize());
        EXPECT_TRUE(HasCurrentSizes(pData->GetDevModeW()));
    }
}
}
