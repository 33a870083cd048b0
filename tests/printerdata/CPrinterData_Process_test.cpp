/*
 * Feeds device modes of several shapes through ProcessDevMode and checks that the public fields
 * and the private blocks behind them agree afterwards. An input is either a copy of the printer's
 * own device mode or one built by TestDevModeW from chosen blocks. With DM_IN_BUFFER alone the
 * result is read from the printer object, whose own device mode the merge changes; with an output
 * buffer it can be read from there. A printer object therefore carries the effect of one call into
 * the next, and cases that must not influence each other open a new one.
 */
#include <array>
#include "api/ModelIds.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// Takes the input into the printer's settings and writes the result out in the same call.
constexpr DWORD MERGE = DM_IN_BUFFER | DM_OUT_BUFFER;

class ProcessDevModes : public PrinterTest {
protected:
    // A device mode of the printer with its blocks, in a buffer of just its size.
    static Bytes GetCurrent(CPrinterData& printerData) { return CopyDevMode(printerData.GetDevModeW()); }
    // The pointer looks into the vector's own storage, so it is stale once the vector is resized
    // or gone.
    static DEVMODEW* AsDevMode(Bytes& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }
    // Goes by the chain of blocks and not by a fixed offset. Where a test can't take a main block
    // for granted, it checks the pointer for null first.
    static PD_MAIN* GetMain(Bytes& bytes) { return reinterpret_cast<PD_MAIN*>(PrivateBlockChain(AsDevMode(bytes)).Find(PD_ID_MAIN)); }
};

TEST_F(ProcessDevModes, MergesTheFieldsThatTheCallerNames) {
    const PrinterData pPrinterData = Open();
    Bytes input = GetCurrent(*pPrinterData);
    DEVMODEW* pInput = AsDevMode(input);
    // Duplex is set below without its flag, so the merge has to leave the printer's own value
    // alone. The width has no flag either, but it belongs to the named paper: A3 is 297 mm wide,
    // which is 2970 in tenths of a millimetre.
    pInput->dmFields = DM_COPIES | DM_PAPERSIZE;
    pInput->dmCopies = 3;
    pInput->dmPaperSize = PAPER_A3;
    pInput->dmPaperWidth = 2970;
    pInput->dmDuplex = DMDUP_HORIZONTAL;
    const SHORT nDuplex = pPrinterData->GetDevModeW()->dmDuplex;
    const DWORD dwFields = pPrinterData->GetDevModeW()->dmFields;
    // If the printer already had this duplex, a field that was wrongly taken over would look the
    // same as one left alone.
    ASSERT_NE(nDuplex, DMDUP_HORIZONTAL);
    ASSERT_TRUE(pPrinterData->ProcessDevMode(pInput, nullptr, 0, DM_IN_BUFFER, FALSE));
    const DEVMODEW* pMerged = pPrinterData->GetDevModeW();
    EXPECT_EQ(pMerged->dmCopies, 3);
    EXPECT_EQ(pMerged->dmPaperSize, PAPER_A3);
    EXPECT_EQ(pMerged->dmPaperWidth, 2970);
    EXPECT_EQ(pMerged->dmDuplex, nDuplex);
    // The two flags of the input say what to take. They don't replace the set of fields that the
    // printer's device mode had before.
    EXPECT_EQ(pMerged->dmFields, dwFields);
}

TEST_F(ProcessDevModes, HandsOutNothingThatMakesNoSense) {
    const PrinterData pPrinterData = Open();
    TestDevModeW input({}, 0);
    input->dmFields = DM_SCALE | DM_FORMNAME;
    // Fills all 32 characters and leaves no terminator. The last one, at index 31, has to come
    // back as zero so that whoever reads the name stops within the field.
    std::memset(&input->dmFormName, 'x', sizeof input->dmFormName);
    ASSERT_TRUE(pPrinterData->ProcessDevMode(input.Get(), nullptr, 0, DM_IN_BUFFER, FALSE));
    EXPECT_EQ(pPrinterData->GetDevModeW()->dmScale, 100);
    EXPECT_EQ(WCHAR(pPrinterData->GetDevModeW()->dmFormName[31]), 0);
}

TEST_F(ProcessDevModes, HandsOutNoHalvesThatDisagree) {
    const PrinterData pPrinterData = Open();
    pPrinterData->GetDevModeW()->dmDuplex = DMDUP_HORIZONTAL;   // as programs change what they were given
    Bytes output(DEVMODEW_FULL_SIZE);
    // There is no input, and the object isn't told of the change through DevModeChanged. Writing
    // out has to notice that the public duplex differs and bring the private one into line.
    ASSERT_TRUE(pPrinterData->ProcessDevMode(nullptr, AsDevMode(output), DEVMODEW_FULL_SIZE, DM_OUT_BUFFER, FALSE));
    EXPECT_EQ(AsDevMode(output)->dmDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(GetMain(output)->Duplex.wDuplex, DMDUP_HORIZONTAL);
}

// A document may still have the private data of the printer that it was last printed on.
TEST_F(ProcessDevModes, GoesByThePublicFieldsOfOtherDrivers) {
    Open()->GetPrinterSetup();   // the first one adds its own block
    // Four private areas without a usable main block: none, 600 bytes of filler, the same filler
    // in an area of the default size, and 9 bytes that hold no block. The size alone must not make
    // the third one pass for the driver's own.
    TestDevModeW publicOnly({}, 0), foreign({Bytes(600, 0x55)}, 600), ofOurSize({Bytes(600, 0x55)}), tiny({}, 9);
    for (TestDevModeW* pInput : {&publicOnly, &foreign, &ofOurSize, &tiny}) {
        SCOPED_TRACE(WORD{(*pInput)->dmDriverExtra});
        (*pInput)->dmFields = DM_PAPERSIZE | DM_DUPLEX | DM_COLOR;
        (*pInput)->dmPaperSize = PAPER_B5;
        (*pInput)->dmDuplex = DMDUP_VERTICAL;
        (*pInput)->dmColor = DMCOLOR_MONOCHROME;
        for (const BYTE bPrivateCopy : {FALSE, TRUE}) {
            const PrinterData pPrinterData = Open();
            Bytes output(DEVMODEW_FULL_SIZE);
            ASSERT_TRUE(pPrinterData->ProcessDevMode(pInput->Get(), nullptr, 0, DM_IN_BUFFER, bPrivateCopy));
            // A second new printer takes the same input, as the first one has already merged it.
            // One result is read from the object and the other from the buffer, and they must not
            // differ in a single byte, blocks included.
            ASSERT_TRUE(Open()->ProcessDevMode(pInput->Get(), AsDevMode(output), DEVMODEW_FULL_SIZE, MERGE, bPrivateCopy));
            EXPECT_EQ(GetDifferences(GetCurrent(*pPrinterData), output), std::vector<SIZE_T>());
            EXPECT_EQ(AsDevMode(output)->dmPaperSize, PAPER_B5);
            EXPECT_EQ(AsDevMode(output)->dmDuplex, DMDUP_VERTICAL);
            const PD_MAIN& main = *GetMain(output);
            // The main block holds a position in the model's list of papers, not an ID. The record
            // at that position shows whether the private half followed the public B5.
            const auto* pPaper = reinterpret_cast<MD_PAPERSIZE*>(pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, main.wPaperSizeIndex));
            EXPECT_EQ(pPaper->ValueID, PAPER_B5);
            EXPECT_EQ(main.DuplexFlags.bDuplex, 1);
            EXPECT_EQ(main.Color.nColorMode, COLORMODE_MONOCHROME);
        }
    }
}

TEST_F(ProcessDevModes, TakesTheOldPublicPartAndNoOther) {
    const PrinterData pPrinterData = Open();
    Bytes input = GetCurrent(*pPrinterData);
    // Has to be set while the layout is still whole, because the cut below moves the blocks.
    GetMain(input)->wPagesPerSheet = 4;
    AsDevMode(input)->dmOrientation = 0;
    AsDevMode(input)->dmFields = DM_ORIENTATION;
    // Takes the last 8 of the 220 bytes out of the public part, so that the private blocks now
    // begin at 212. dmSize must follow, as it tells where they start.
    input.erase(input.begin() + 212, input.begin() + 220);
    AsDevMode(input)->dmSize = 212;
    // With the specification version copied from the printer, a public part of 212 bytes is
    // refused. The same bytes are taken once the version is 0x400.
    EXPECT_FALSE(pPrinterData->ProcessDevMode(AsDevMode(input), nullptr, 0, DM_IN_BUFFER, FALSE));
    AsDevMode(input)->dmSpecVersion = 0x400;
    ASSERT_TRUE(pPrinterData->ProcessDevMode(AsDevMode(input), nullptr, 0, DM_IN_BUFFER, FALSE));
    // Orientation is named, but its 0 is neither portrait (1) nor landscape (2), so portrait takes
    // its place.
    EXPECT_EQ(pPrinterData->GetDevModeW()->dmOrientation, DMORIENT_PORTRAIT);
    // Comes out as 4 if the blocks were looked for behind 212 bytes and not behind 220.
    EXPECT_EQ(pPrinterData->GetMainPrivateData()->wPagesPerSheet, 4);
}

TEST_F(ProcessDevModes, WritesNoMoreThanTheCallerHasRoomFor) {
    const PrinterData pPrinterData = Open();
    const Bytes current = GetCurrent(*pPrinterData);
    TestDevModeW publicOnly({}, 0), someArea({MakeBlock({PD_ID_TABINSERT}, 40)}, 2048), foreign({}, 600);
    // Overwrites the whole private area, so that nothing in it reads as a chain of blocks.
    std::ranges::fill(foreign.GetBytes().begin() + sizeof(DEVMODEW), foreign.GetBytes().end(), BYTE{0x55});
    // cbMostPrivate is the most that dmDriverExtra may say when the buffer is smaller than the
    // printer's whole device mode. With 300 bytes there is room for 300 - 220 = 80 private ones:
    // no input, the 2048-byte area and the foreign one get 80, while the input without a private
    // area gets 0. A buffer that is large enough gets the full area whatever the input was.
    const struct {
        DEVMODEW* pInput;
        DWORD cbMostPrivate;
    } INPUTS[] = {{nullptr, PD_AREA_SIZE}, {publicOnly.Get(), 0}, {someArea.Get(), 2048}, {foreign.Get(), PD_AREA_SIZE}};

    for (const auto& input : INPUTS)
        for (const DWORD cbOutput : {220u, 221u, 300u, 7000u, 10391u, 10392u, 12000u}) {
            SCOPED_TRACE(cbOutput);
            Bytes output(cbOutput);
            ASSERT_TRUE(pPrinterData->ProcessDevMode(input.pInput, AsDevMode(output), cbOutput, MERGE, FALSE));
            const DWORD cbRoom = std::min<DWORD>(cbOutput - sizeof(DEVMODEW), PD_AREA_SIZE);
            EXPECT_EQ(AsDevMode(output)->dmDriverExtra, cbOutput < current.size() ? std::min(cbRoom, input.cbMostPrivate) : cbRoom);
            EXPECT_EQ(AsDevMode(output)->dmSize, sizeof(DEVMODEW));
        }
    // One byte less than the public part. The call has to fail, as there is no shorter form to
    // hand out.
    Bytes tooSmall(219);
    EXPECT_FALSE(pPrinterData->ProcessDevMode(nullptr, AsDevMode(tooSmall), 219, MERGE, FALSE));
}

TEST_F(ProcessDevModes, KeepsTheSettingsOfOlderDrivers) {
    constexpr WORD A4_INDEX = 6, A3_INDEX = 5;   // of the sample's papers
    for (const auto& [wVersion, cbMain] : {std::pair<WORD, DWORD>{300, 4652}, {346, 5656}}) {
        SCOPED_TRACE(wVersion);
        Bytes block = MakeBlock({PD_ID_MAIN}, cbMain, wVersion);
        // Zeroes what follows the header, so that the values checked later can't be leftovers of
        // MakeBlock.
        std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
        auto* pOld = reinterpret_cast<PD_MAIN*>(block.data());   // as far as the members stayed where they were
        pOld->wPagesPerSheet = 6;
        pOld->Punch.bOn = 1;
        pOld->Punch.nCode = PUNCH_FOUR;
        pOld->wPaperSizeIndex = A3_INDEX;   // printed on A4
        pOld->wPrintSizeIndex = A4_INDEX;
        TestDevModeW input({block}, static_cast<WORD>(cbMain + 17));
        input->dmFields = DM_COPIES | DM_PAPERSIZE;
        input->dmCopies = 7;
        input->dmPaperSize = PAPER_A3;
        for (const BYTE bPrivateCopy : {FALSE, TRUE}) {
            const PrinterData pPrinterData = Open();
            // The buffer starts with the printer's current settings, so a call that left it
            // untouched would fail the checks below.
            Bytes output = GetCurrent(*pPrinterData);
            ASSERT_TRUE(
                pPrinterData->ProcessDevMode(input.Get(), AsDevMode(output), static_cast<DWORD>(output.size()), MERGE, bPrivateCopy));
            const PD_MAIN* pMain = GetMain(output);
            ASSERT_TRUE(pMain);
            // The block must be in today's layout before its members can be read through PD_MAIN.
            EXPECT_EQ(pMain->Header.wVersion, PD_VERSION);
            EXPECT_EQ(pMain->wPagesPerSheet, 6);
            EXPECT_EQ(pMain->Punch.nCode, PUNCH_FOUR);
            EXPECT_EQ(pMain->wPaperSizeIndex, A3_INDEX);
            // Paper and print size differ in the input, 5 against 6, and must still differ. If the
            // named A3 were applied to both, the document would no longer be printed on A4.
            EXPECT_EQ(pMain->wPrintSizeIndex, A4_INDEX);
            EXPECT_EQ(AsDevMode(output)->dmCopies, 7);
        }
        const PrinterData pPrinterData = Open();
        Bytes output = GetCurrent(*pPrinterData);
        // Tells the call how much room the buffer has.
        DWORD cbOutput = DEVMODEW_FULL_SIZE;
        // Returns a Windows error code, so success is 0 here and not TRUE.
        ASSERT_EQ(pPrinterData->ZqCDMConvertDevMode(input.Get(), AsDevMode(output), &cbOutput), DWORD{ERROR_SUCCESS});
        EXPECT_EQ(GetMain(output)->Header.wVersion, PD_VERSION);
        EXPECT_EQ(GetMain(output)->wPagesPerSheet, 6);
    }
}

// A document comes with all of its settings, also those that it has switched off.
TEST_F(ProcessDevModes, TakesNothingOfTheUsersIntoSettingsOfOlderDrivers) {
    // Puts eight settings into one array so that a single comparison covers them. Pages per sheet
    // counts as switched on above 1: the document's 1 and the 0 of an empty PD_MAIN both give 0,
    // and the user's 4 gives 1.
    const auto getChosen = [](const PD_MAIN& main) {
        return std::array<DWORD, 8>{main.Staple.bOn,           main.Punch.bOn,
                                    main.Booklet.bBooklet,     main.bSecondCarbonCopy,
                                    main.FullBleed.bFullBleed, main.JobName.bCustomJobName,
                                    main.wTrappingLevel,       main.wPagesPerSheet > 1U};
    };
    // The last two cases give the user's own block another version than today's, as the result
    // must not depend on which driver stored it.
    static constexpr struct {
        WORD wVersion;
        DWORD cbMain;
        WORD wVersionOfUser;   // which driver stored his settings last
    } CASES[] = {{300, 4652, PD_VERSION}, {346, 5656, PD_VERSION}, {300, 4652, 350}, {346, 5656, PD_FIRST_CURRENT_LAYOUT}};
    for (const auto& [wVersion, cbMain, wVersionOfUser] : CASES)
        for (const BYTE bPrivateCopy : {FALSE, TRUE}) {
            SCOPED_TRACE(testing::Message() << wVersion << " into " << wVersionOfUser);
            Bytes block = MakeBlock({PD_ID_MAIN}, cbMain, wVersion);
            std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
            reinterpret_cast<PD_MAIN*>(block.data())->wPagesPerSheet = 1;
            TestDevModeW document({block}, static_cast<WORD>(cbMain + 17));
            document->dmFields = DM_COPIES;
            document->dmCopies = 7;
            const PrinterData pPrinterData = Open();
            // Refers to the printer's live main block, so these values are the user's settings at
            // the moment the merge begins.
            PD_MAIN& ofUser = *pPrinterData->GetMainPrivateData();
            ofUser.Staple.bAllowed = ofUser.Staple.bOn = ofUser.Punch.bAllowed = ofUser.Punch.bOn = ofUser.Booklet.bBooklet = 1;
            ofUser.bSecondCarbonCopy = ofUser.FullBleed.bFullBleed = ofUser.JobName.bCustomJobName = ofUser.wTrappingLevel = 1;
            ofUser.wPagesPerSheet = 4;
            ofUser.Header.wVersion = wVersionOfUser;
            Bytes output(DEVMODEW_FULL_SIZE);
            ASSERT_TRUE(pPrinterData->ProcessDevMode(document.Get(), AsDevMode(output), DEVMODEW_FULL_SIZE, MERGE, bPrivateCopy));
            EXPECT_EQ(getChosen(*GetMain(output)), getChosen({}));
            EXPECT_EQ(AsDevMode(output)->dmCopies, 7);
        }
}

// Picture programs leave sizes in the public fields that are no paper's.
TEST_F(ProcessDevModes, KeepsAFreeSizeThatWasChosenInEveryProgram) {
    using Size = std::pair<SHORT, SHORT>;
    // In tenths of a millimetre: 130 x 200 mm was chosen, 101.6 x 152.4 mm (4 x 6 inches) is what
    // a picture program left behind, and A4 is 210 x 297 mm.
    constexpr Size CHOSEN = {1300, 2000}, LEFT = {1016, 1524}, A4 = {2100, 2970};
    // The second member is the size expected when the program passes LEFT. Word.exe is believed;
    // the other three get A4.
    static constexpr std::pair<const WCHAR*, Size> PROGRAMS[] = {{u"C:\\Office\\Word.exe", LEFT},
                                                                 {u"C:\\Windows\\explorer.exe", A4},
                                                                 {u"C:\\Windows\\System32\\dllhost.exe", A4},
                                                                 {u"C:\\Office\\OIS.EXE", A4}};
    host::Settings().userLanguage = 0x0407;
    // Reads the size in three places, the public fields, the custom size and the source paper, and
    // requires them to agree before it returns one. A merge that changed just one half fails here
    // whatever size was expected.
    const auto getSize = [](Bytes& settings) {
        EXPECT_EQ(AsDevMode(settings)->dmPaperSize, DMPAPER_USER);
        const PD_MAIN& main = *GetMain(settings);
        const Size size = {SHORT{AsDevMode(settings)->dmPaperWidth}, SHORT{AsDevMode(settings)->dmPaperLength}};
        EXPECT_EQ(size, Size(main.dwCustomWidth, main.dwCustomLength));
        EXPECT_EQ(size, Size(main.SourcePaper.wPageWidth, main.SourcePaper.wPageLength));
        return size;
    };
    const auto setSize = [](DEVMODEW& devMode, Size size) {
        devMode.dmFields |= DM_PAPERSIZE;
        devMode.dmPaperSize = DMPAPER_USER;
        devMode.dmPaperWidth = size.first;
        devMode.dmPaperLength = size.second;
    };
    for (const auto& [szProgram, taken] : PROGRAMS) {
        SCOPED_TRACE(Utf8FromUtf16(szProgram));
        host::Settings().programPath = szProgram;
        const PrinterData pPrinterData = Open();
        setSize(*pPrinterData->GetDevModeW(), CHOSEN);   // as the sheet does
        // The size was written to the public fields alone. This has to come before the copy below,
        // in which getSize expects both halves to agree.
        pPrinterData->DevModeChanged();
        // Each merge begins with a new printer that is given the chosen settings, so no result
        // builds on the one before. The input is passed by value, which keeps the caller's copy as
        // it was.
        const auto merge = [&](Bytes input) {
            const PrinterData pOther = Open();
            pOther->SetCurrentDevMode(pPrinterData->GetDevModeW());
            Bytes output(DEVMODEW_FULL_SIZE);
            EXPECT_TRUE(pOther->ProcessDevMode(AsDevMode(input), AsDevMode(output), DEVMODEW_FULL_SIZE, MERGE, FALSE));
            return getSize(output);
        };
        Bytes settings = GetCurrent(*pPrinterData);
        EXPECT_EQ(getSize(settings), CHOSEN);
        EXPECT_EQ(merge(settings), CHOSEN);
        // Now the public fields say LEFT while the private block still says CHOSEN, and the
        // program decides which of them counts.
        setSize(*AsDevMode(settings), LEFT);
        EXPECT_EQ(merge(settings), taken);

        TestDevModeW publicOnly({}, 0);
        publicOnly->dmFields = DM_COPIES;
        // An input that names just the copies leaves the printer's size alone. Once it names a
        // paper size as well, the program decides again, though there is no private block to
        // compare with.
        EXPECT_EQ(merge(publicOnly.GetBytes()), CHOSEN);
        setSize(*publicOnly.Get(), LEFT);
        EXPECT_EQ(merge(publicOnly.GetBytes()), taken);
    }
}

// Excel loses the public duplex field. Whoever chose another edge since, or a booklet beside one side, hasn't lost anything.
TEST_F(ProcessDevModes, KeepsNupTwoSidedForExcel) {
    constexpr PD_MAIN_DuplexFlags ONE_SIDE = {}, BOTH_SIDES = {.bDuplex = 1}, BY_HAND = {.bManualDuplex = 1};
    // The flags are the private half, nGiven is the public field, and the edge remembered in the
    // main block is vertical in every case. With bDuplex = 1 and a public simplex the two
    // contradict each other: Excel gets vertical back, while Word keeps simplex.
    const struct {
        const char* szCase;
        PD_MAIN_DuplexFlags flags;
        SHORT nGiven, nInExcel;
        bool bBooklet = false;
    } cases[] = {
        {"the edge stays chosen beside one side", ONE_SIDE, DMDUP_SIMPLEX, DMDUP_SIMPLEX},
        {"lost", BOTH_SIDES, DMDUP_SIMPLEX, DMDUP_VERTICAL},
        {"lost, by hand", BY_HAND, DMDUP_SIMPLEX, DMDUP_VERTICAL},
        {"the other edge", BOTH_SIDES, DMDUP_HORIZONTAL, DMDUP_HORIZONTAL},
        {"booklet", BOTH_SIDES, DMDUP_SIMPLEX, DMDUP_SIMPLEX, true},
    };
    WriteValue("QZDuplexDefault", {1, 0, 0, 0}, REG_DWORD);
    for (const bool bExcel : {false, true}) {
        host::Settings().programPath = bExcel ? u"C:\\Office\\EXCEL.EXE" : u"C:\\Office\\Word.exe";
        for (const auto& test : cases) {
            const PrinterData pPrinterData = Open();
            Bytes input = GetCurrent(*pPrinterData);
            PD_MAIN& main = *GetMain(input);
            AsDevMode(input)->dmFields = DM_DUPLEX;
            AsDevMode(input)->dmDuplex = test.nGiven;
            main.DuplexFlags = test.flags;
            main.Duplex.wDuplex = DMDUP_VERTICAL;
            main.wPagesPerSheet = 2;
            main.Booklet.bBooklet = main.Booklet.bBookletAllowed = test.bBooklet;
            ASSERT_TRUE(pPrinterData->ProcessDevMode(AsDevMode(input), nullptr, 0, DM_IN_BUFFER, FALSE));
            // A booklet beside simplex is no contradiction, so in Excel, too, the field stays and
            // the booklet is still on.
            EXPECT_EQ(pPrinterData->GetDevModeW()->dmDuplex, bExcel ? test.nInExcel : test.nGiven) << test.szCase;
            EXPECT_EQ(pPrinterData->GetMainPrivateData()->Booklet.bBooklet, test.bBooklet) << test.szCase;
        }
    }
}

TEST_F(ProcessDevModes, KeepsBlocksWholeWhileThereAreNoModules) {
    // Both files are removed before a printer is opened, so that it finds none of them.
    for (const WCHAR* szModule : {u"QVFs60_X.dll", u"QVPd60_X.dll"}) DeleteFileW((host::Text(DRIVER_FOLDER) + szModule).c_str());
    // The main block has today's size but an old version, so only its version tells that it hasn't
    // been converted.
    TestDevModeW input({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN), 346), MakeBlock({PD_ID_WATERMARK}, 836)});
    for (const BYTE bPrivateCopy : {FALSE, TRUE}) {
        const PrinterData pPrinterData = Open();
        Bytes output(DEVMODEW_FULL_SIZE);
        ASSERT_TRUE(pPrinterData->ProcessDevMode(input.Get(), AsDevMode(output), DEVMODEW_FULL_SIZE, MERGE, bPrivateCopy));
        EXPECT_TRUE(PrivateBlockChain(AsDevMode(output)).Find(PD_ID_WATERMARK));
        ASSERT_TRUE(GetMain(output));
        EXPECT_EQ(GetMain(output)->Header.wVersion, 346);   // so that it is converted when there is a module again
    }
}

}   // namespace
