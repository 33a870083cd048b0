// The pages that the sample printers bring, as a person meets them.
#include <random>
#include "api/ModelIds.h"
#include "api/PrivateBlocks.h"
#include "host/DesktopFonts.h"
#include "host/SheetPerson.h"
#include "settings/PrintSize.h"
#include "tests/TidyWindow.h"
#include "tests/sheet/SheetTest.h"

namespace {

// Most tests follow one pattern: they queue what the person does, with Answer or host::OnSheet,
// and then open the sheet, which runs it. The queue must be filled first, and its last step must
// close the sheet.
class SamplePages : public SheetTest {
protected:
    void SetUp() override {
        SheetTest::SetUp();
        AddDesktopFonts();
    }

    // The tabs stand to the left of the page, so the right edge of the first tab should meet the
    // page's left edge. The tab's rectangle is relative to the tab control and the page's to the
    // screen, hence the conversion before they are compared. Two pixels of difference are allowed.
    static void ExpectTidyPage(HWND hwndSheet, const std::string& where) {
        const HWND hwndPage = reinterpret_cast<HWND>(SendMessageW(hwndSheet, PSM_GETCURRENTPAGEHWND, 0, 0));
        const HWND hwndTabs = GetDlgItem(hwndSheet, TABS);
        ExpectTidyWindow(hwndPage, where);
        RECT tab{}, page{};
        SendMessageW(hwndTabs, TCM_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&tab));
        GetWindowRect(hwndPage, &page);
        POINT edge = {tab.right, tab.top};
        ClientToScreen(hwndTabs, &edge);
        EXPECT_NEAR(edge.x, page.left, 2) << where << ": a gap between the tabs and the page";
    }

    // Opens the printer's properties or its printing preferences and returns how the sheet was
    // closed. The preferences start from freshly merged default settings. The output starts as a
    // copy of them, so after a cancel pOutput shows the defaults unless the driver wrote to it.
    // With bProperties, pOutput isn't touched.
    LONG OpenOf(const WCHAR* szPrinter, bool bProperties, Bytes* pOutput = nullptr) {
        if (bProperties) return host::OpenDeviceSheet(GetDriver(), nullptr, szPrinter);
        Bytes settings = Merge({}, DEVMODEW_FULL_SIZE, szPrinter), output = settings;
        const LONG lResult = host::OpenSheet(GetDriver(), nullptr, szPrinter, DevModeOf(settings), DevModeOf(output), PREFERENCES);
        if (pOutput) *pOutput = output;
        return lResult;
    }
};

TEST_F(SamplePages, PropertiesAreGreyForWhoCantSaveThem) {
    // The administrator's round comes first, because nothing in the loop takes BecomeClient back.
    for (const bool bClient : {false, true}) {
        if (bClient) BecomeClient();
        for (const bool bProperties : {false, true}) {
            host::OnSheet([&](HWND hwndSheet) {
                SheetPerson person(hwndSheet);
                const auto change = [&] { bProperties ? person.Set("Hard disk", "no") : person.Set("Copies", "2"); };
                // Only one of the four combinations is refused: a client in the printer's
                // properties. The same client may still change the copies in the preferences.
                if (bClient && bProperties)
                    EXPECT_THROW(change(), std::runtime_error);
                else
                    EXPECT_NO_THROW(change());
                host::Click(hwndSheet, CANCEL_BUTTON);
            });
            EXPECT_EQ(OpenOf(COLOUR, bProperties), CPSUI_CANCEL);
            // The sheet is opened a second time and closed with OK without a change. For a client
            // this must succeed too, even though the properties can't be written.
            Answer({Press(OK_BUTTON)});
            EXPECT_EQ(OpenOf(COLOUR, bProperties), CPSUI_OK) << "nothing was changed that couldn't be saved";
        }
    }
}

// Neither with the printer nor, in a program with a restricted token, for himself.
TEST_F(SamplePages, OpenForWhoCanStoreNothing) {
    BecomeClient();
    for (const bool bRestricted : {true, false})
        for (const WCHAR* szPrinter : {CONNECTION, MONO}) {
            // Both registry calls are made to fail for longer than a sheet could need them. The
            // choice must reach the calling program all the same: 12 copies in the output,
            // although nothing could be stored.
            if (bRestricted)
                for (const char* szCall : {"RegCreateKeyExW", "RegSetValueExW"}) host::Fail(szCall, ERROR_ACCESS_DENIED, 0, 1'000'000);
            Answer({[](HWND hwndSheet) { SheetPerson(hwndSheet).Set("Copies", "12"); }, Press(OK_BUTTON)});
            Bytes output;
            EXPECT_EQ(OpenOf(szPrinter, false, &output), CPSUI_OK) << Utf8FromUtf16(szPrinter) << bRestricted;
            EXPECT_EQ(DevModeOf(output)->dmCopies, 12);
            // Takes the failures back before the next round, where the calls would otherwise still
            // be refused without a restricted token.
            for (const char* szCall : {"RegCreateKeyExW", "RegSetValueExW"}) host::Fail(szCall, 0, 0, 0);
        }
}

TEST_F(SamplePages, NothingIsCutOffOrOverlaps) {
    constexpr LANGID ENGLISH = 0x0409, GERMAN = 0x0407;
    // Between 120 and 143 dots per inch, pages are narrower than the modules reckon with.
    constexpr std::pair<LANGID, int> SCREENS[] = {{ENGLISH, 96},  {GERMAN, 96},  {ENGLISH, 120}, {ENGLISH, 144}, {GERMAN, 144},
                                                  {ENGLISH, 192}, {GERMAN, 192}, {ENGLISH, 240}, {GERMAN, 240}};
    // Nine screens, two printers and two kinds of sheet make 36 openings. Each ends with Cancel,
    // so no round starts from choices that another one made.
    for (const auto& [language, nDpi] : SCREENS) {
        host::Settings().userLanguage = language;
        host::Settings().dpi = nDpi;
        for (const WCHAR* szPrinter : {COLOUR, MONO}) {
            for (const bool bProperties : {false, true}) {
                host::OnSheet([&](HWND hwndSheet) {
                    SheetPerson person(hwndSheet);
                    for (const std::string& page : person.GetPageNames()) {
                        person.OpenPage(page);
                        const std::string where = Utf8FromUtf16(szPrinter) + " " + page + " " + std::to_string(nDpi);
                        ExpectTidyPage(hwndSheet, where);
                        SavePicture(hwndSheet, where);
                    }
                    host::Click(hwndSheet, CANCEL_BUTTON);
                });
                EXPECT_EQ(OpenOf(szPrinter, bProperties), CPSUI_CANCEL);
            }
        }
    }
}

TEST_F(SamplePages, ChoicesArriveWithOKOnly) {
    // Each comparison below is tested against bOK, so with OK all five choices must arrive and
    // with Cancel none may. This works only while the default settings differ from every choice
    // made here.
    for (const int nButton : {OK_BUTTON, CANCEL_BUTTON}) {
        Answer({[&](HWND hwndSheet) {
                    SheetPerson person(hwndSheet);
                    person.Set("Paper size", "A3");
                    person.Set("Both sides", "Turn at the short edge");
                    person.Set("Pages per sheet", "2");   // the driver holds such jobs back, and turns the sheets itself
                    person.Set("Staples", "Two staples");
                    person.Set("Copies", "12");
                },
                Press(nButton)});
        Bytes output;
        const bool bOK = nButton == OK_BUTTON;
        EXPECT_EQ(OpenOf(COLOUR, false, &output), bOK ? CPSUI_OK : CPSUI_CANCEL);
        DEVMODEW* pDevMode = DevModeOf(output);
        const auto* pMain = FindBlock<PD_MAIN>(pDevMode);
        ASSERT_TRUE(pMain);
        EXPECT_EQ(pDevMode->dmPaperSize == PAPER_A3, bOK);
        // In a DEVMODE, turning at the short edge is DMDUP_HORIZONTAL; DMDUP_VERTICAL would be the
        // long edge.
        EXPECT_EQ(pDevMode->dmDuplex == DMDUP_HORIZONTAL, bOK);
        EXPECT_EQ(pDevMode->dmCopies == 12, bOK);
        EXPECT_EQ(pMain->Staple.bOn && pMain->Staple.nPosition == STAPLE_DUAL, bOK);
        EXPECT_EQ(pMain->wPagesPerSheet == 2, bOK);
    }
}

// Set throws when a control or an entry can't be used. Transparencies block both sides and staples
// altogether, and plain paper must free them again. Cassette 1 blocks SRA3 alone: the list itself
// stays usable, as A4 shows.
TEST_F(SamplePages, WhatIsRuledOutCantBeChosen) {
    Answer({[](HWND hwndSheet) {
                SheetPerson person(hwndSheet);
                person.Set("Media type", "Transparency");
                EXPECT_THROW(person.Set("Both sides", "Turn at the long edge"), std::runtime_error);   // the whole control
                EXPECT_THROW(person.Set("Staples", "Two staples"), std::runtime_error);
                person.Set("Media type", "Plain");
                person.Set("Both sides", "Turn at the long edge");
                person.Set("Paper source", "Cassette 1");
                EXPECT_THROW(person.Set("Paper size", "SRA3"), std::runtime_error);   // one choice of many
                person.Set("Paper size", "A4");
            },
            Press(CANCEL_BUTTON)});
    OpenOf(COLOUR, false);
}

// Staples in the fold hold a booklet. Without any it is only folded.
TEST_F(SamplePages, StapledBookletsCanBeEnded) {
    // A corner staple or one page per sheet ends the booklet, and the result has one page per
    // sheet. Staples off keeps it as a folded booklet with two pages per sheet. In all three cases
    // the staples in the fold must be gone.
    for (const auto& [szControl, szValue, bBooklet] :
         {std::tuple{"Staples", "One staple, top left", false}, {"Pages per sheet", "1", false}, {"Staples", "Off", true}}) {
        Bytes settings = Merge({}, DEVMODEW_FULL_SIZE, COLOUR);
        // The reference points into the buffer of settings, which therefore must not change its
        // size while it is used. Only the staple is set: bBooklet and wPagesPerSheet are left as
        // they were merged, and the sheet has to bring them into line.
        PD_MAIN_Staple& staple = FindBlock<PD_MAIN>(DevModeOf(settings))->Staple;
        staple.bOn = 1;
        staple.nPosition = STAPLE_SADDLE;
        Answer({[&](HWND hwndSheet) {
                    SheetPerson person(hwndSheet);
                    EXPECT_EQ(person.Read("Staples"), "Two staples in the fold");
                    person.Set(szControl, szValue);
                },
                Press(OK_BUTTON)});
        Bytes output = settings;
        EXPECT_EQ(host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(output), PREFERENCES), CPSUI_OK);
        const PD_MAIN& main = *FindBlock<PD_MAIN>(DevModeOf(output));
        EXPECT_EQ(main.Booklet.bBooklet, bBooklet) << szValue;
        EXPECT_EQ(main.wPagesPerSheet, bBooklet ? 2 : 1) << szValue;
        EXPECT_FALSE(main.Staple.bOn && main.Staple.nPosition == STAPLE_SADDLE) << szValue;
    }
}

// Each locked setting has to refuse a change, and restricted colour must also show as black and
// white. The paper size isn't locked and can still be chosen, so the locks don't spread to the
// rest of the page.
TEST_F(SamplePages, LockedSettingsCantBeChosen) {
    PrinterData pPrinterData = Open();
    PRINTER_SETUP_JobFlags& locks = pPrinterData->GetPrinterSetup()->JobFlags;
    locks.bColorRestricted = locks.bLockDuplex = locks.bLockNup = locks.bLockTonerlite = 1;
    // The locks must be saved before the sheet is opened, since the sheet isn't given this
    // pPrinterData. Resetting it afterwards ends the test's own hold on the printer.
    pPrinterData->SavePrinterSetup();
    pPrinterData.reset();
    Answer({[](HWND hwndSheet) {
                SheetPerson person(hwndSheet);
                EXPECT_EQ(person.Read("Colour mode"), "Black and white");
                EXPECT_THROW(person.Set("Colour mode", "Colour"), std::runtime_error);
                EXPECT_THROW(person.Set("Both sides", "Turn at the long edge"), std::runtime_error);
                EXPECT_THROW(person.Set("Pages per sheet", "4"), std::runtime_error);
                EXPECT_THROW(person.Set("Toner saving", "yes"), std::runtime_error);
                person.Set("Paper size", "A3");
            },
            Press(CANCEL_BUTTON)});
    OpenOf(COLOUR, false);
}

// The first OK must not close the sheet, so the second handler meets the same one with the wrong
// number still in it. It can't leave the page either. Only after a valid number does the second OK
// go through.
TEST_F(SamplePages, ANumberThatThePrinterDoesntTakeKeepsThePage) {
    Answer({[](HWND hwndSheet) { SheetPerson(hwndSheet).Set("Copies", "0"); }, Press(OK_BUTTON),
            [](HWND hwndSheet) {
                // Taken before anything else is tried, so that the one message counted is the one
                // that OK brought up.
                const auto messages = host::TakeMessages();
                ASSERT_EQ(messages.size(), 1u);
                EXPECT_EQ(messages[0].text, u"Enter a number from 1 to 999.");
                EXPECT_THROW(SheetPerson(hwndSheet).OpenPage("Output"), std::runtime_error);
                SheetPerson(hwndSheet).Set("Copies", "2");
            },
            Press(OK_BUTTON)});
    EXPECT_EQ(OpenOf(COLOUR, false), CPSUI_OK);
}

TEST_F(SamplePages, ANumberThatIsntValidYetStaysWhileOthersChange) {
    // One number above the range of 1 to 999 copies, one width that is too large and one empty
    // field.
    constexpr std::pair<const char*, const char*> TYPED[] = {{"Copies", "5000"}, {"Width (mm)", "1000"}, {"Length (mm)", ""}};
    for (const auto& [field, number] : TYPED) {
        Answer({[&](HWND hwndSheet) {
                    SheetPerson person(hwndSheet);
                    person.OpenPage("Paper");
                    // Custom has to be chosen before the number is typed, because choosing it
                    // fills in the measures of the paper before it and would replace a typed
                    // width.
                    person.Set("Paper size", "Custom");
                    person.Set(field, number);
                    person.Set("Orientation", "Landscape");
                    // Changing the orientation refreshes the page. The refresh must not put the
                    // last valid number over what is still being typed.
                    EXPECT_EQ(person.Read(field), number);
                },
                Press(OK_BUTTON),
                [&](HWND hwndSheet) {
                    const auto messages = host::TakeMessages();
                    ASSERT_EQ(messages.size(), 1u);
                    SheetPerson person(hwndSheet);
                    try {
                        // OpenPage has to throw here. Reaching the line after it means that the
                        // page was left with an invalid number, so the test fails. The text of the
                        // error must be the same message that OK gave.
                        person.OpenPage("Output");
                        ADD_FAILURE() << field << " was left";
                    } catch (const std::runtime_error& error) {
                        EXPECT_TRUE(std::string_view(error.what()).starts_with("Enter a number from ")) << error.what();
                        EXPECT_EQ(Utf8FromUtf16(messages[0].text), error.what());
                    }
                    EXPECT_EQ(person.Read(field), number);
                },
                Press(CANCEL_BUTTON)});
        EXPECT_EQ(OpenOf(COLOUR, false), CPSUI_CANCEL);
    }
}

// Whatever it is printed on.
TEST_F(SamplePages, TellTheDocumentsPaper) {
    // The measures are in tenths of a millimetre, so 1500 by 2500 must be shown as 150 by 250.
    constexpr CUSTOM_PAPER_ENTRY CARD = {"Card", 1500, 2500, PAPERUNIT_TENTH_MM, 0};
    // A DWORD with its lowest byte first: one stored paper. The entry itself follows below as raw
    // bytes, and both must be written before the sheet opens.
    WriteValue("ZqCPSCount", {1, 0, 0, 0}, REG_DWORD);
    const auto* const pCard = reinterpret_cast<const BYTE*>(&CARD);
    WriteValue("ZqCPSData", {pCard, pCard + sizeof CARD}, REG_BINARY);
    constexpr struct {
        WORD wPaper;
        const char *szName, *szWidth, *szLength;
    } CASES[] = {{PAPER_A3, "A3", "297", "420"}, {PAPER_STORED_CUSTOM, "Card", "150", "250"}};
    for (const auto& [wPaper, szName, szWidth, szLength] : CASES) {
        Bytes settings = Merge({}, DEVMODEW_FULL_SIZE, COLOUR);
        DevModeOf(settings)->dmPaperSize = wPaper;
        // The paper size was changed in the DEVMODE behind the driver's back, so the private block
        // has to be adjusted to it before the sheet reads both.
        ChoosePrintSize(*FindBlock<PD_MAIN>(DevModeOf(settings)), 0);
        Answer({[&](HWND hwndSheet) {
                    SheetPerson person(hwndSheet);
                    person.OpenPage("Paper");
                    const auto expectMeasures = [&] {
                        EXPECT_EQ(person.Read("Width (mm)"), szWidth);
                        EXPECT_EQ(person.Read("Length (mm)"), szLength);
                    };
                    EXPECT_EQ(person.Read("Paper size"), szName);
                    expectMeasures();
                    person.Set("Paper size", "Custom");   // which starts from there
                    expectMeasures();
                    person.Set("Paper size", "A5");
                    person.Set("Paper size", "Custom");
                    // Custom takes over the measures of whatever was chosen last, here the 148 mm
                    // of A5, and not those it had when it was chosen the first time.
                    EXPECT_EQ(person.Read("Width (mm)"), "148");
                },
                Press(CANCEL_BUTTON)});
        host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(settings), PREFERENCES);
    }
}

// Without the finisher, the folder can't be chosen and the job separator can. Of the options, bits
// 0, 5 and 6 must be left in the end, which is 1 + 32 + 64 = 97, so the finisher's and the
// folder's bits are both cleared.
TEST_F(SamplePages, DevicesExcludeAndNeedEachOther) {
    Answer({[](HWND hwndSheet) {
                SheetPerson person(hwndSheet);
                EXPECT_THROW(person.Set("Job separator", "yes"), std::runtime_error);   // in the finisher's place
                person.Set("Document finisher", "no");                                  // the folder goes with it
                EXPECT_THROW(person.Set("Booklet folder", "yes"), std::runtime_error);
                person.Set("Job separator", "yes");
            },
            Press(OK_BUTTON)});
    EXPECT_EQ(OpenOf(COLOUR, true), CPSUI_OK);
    constexpr DWORD FEEDER = 1, SEPARATOR = 1 << 5, HARD_DISK = 1 << 6;
    // Read through printer data opened after the sheet has closed, so this checks what was stored
    // and not what the sheet showed.
    EXPECT_EQ(DWORD{Open()->GetPrinterSetup()->dwInstalledOptions}, FEEDER | SEPARATOR | HARD_DISK);
}

TEST_F(SamplePages, ShowNothingThatARemovedDeviceDid) {
    Bytes stapled;
    Answer({[](HWND hwndSheet) { SheetPerson(hwndSheet).Set("Staples", "Two staples"); }, Press(OK_BUTTON)});
    ASSERT_EQ(OpenOf(COLOUR, false, &stapled), CPSUI_OK);
    Answer({[](HWND hwndSheet) { SheetPerson(hwndSheet).Set("Document finisher", "no"); }, Press(OK_BUTTON)});
    ASSERT_EQ(OpenOf(COLOUR, true), CPSUI_OK);
    Answer({[](HWND hwndSheet) { EXPECT_EQ(SheetPerson(hwndSheet).Read("Staples"), "Off"); }, Press(CANCEL_BUTTON)});
    // OpenOf would merge fresh settings, in which nothing is stapled. The settings saved while the
    // finisher was still there are needed here, as a document would bring them.
    host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(stapled), DevModeOf(stapled), PREFERENCES);
}

TEST_F(SamplePages, TabsTellWhatTheirPagesAreFor) {
    constexpr DWORD SELECTED = 0xFF0A9BCD, GROUND = 0xFFA9A9A9;
    const auto lookAtTab = [](int nTab, DWORD dwColor, const host::Text& tip) {
        // Captures by value, because the handler runs only when the sheet opens, long after
        // lookAtTab has returned.
        return [=](HWND hwndSheet) {
            const HWND hwndTabs = GetDlgItem(hwndSheet, TABS);
            RECT tab{};
            SendMessageW(hwndTabs, TCM_GETITEMRECT, static_cast<WPARAM>(nTab), reinterpret_cast<LPARAM>(&tab));
            // Goes from the tab control to the screen and on to the sheet, since the image covers
            // the whole sheet. Its pixels lie row by row: with the image's corner at 0, 0 and a
            // width of 600, the point 10, 50 is pixel 50 * 600 + 10 = 30010.
            POINT middle = {tab.left, (tab.top + tab.bottom) / 2};
            ClientToScreen(hwndTabs, &middle);
            ScreenToClient(hwndSheet, &middle);
            const host::Image image = host::Show(hwndSheet);
            const DWORD* const pLine = &image.pixels[static_cast<SIZE_T>((middle.y - image.top) * image.width + middle.x - image.left)];
            EXPECT_EQ(pLine[3], dwColor) << nTab;
            // Three pixels in from the tab's left edge there must be plain background. If the next
            // 28 are all of that colour too, the tab has no picture.
            EXPECT_GT(std::count_if(pLine + 3, pLine + 32, [=](DWORD dwPixel) { return dwPixel != dwColor; }), 0) << "no picture " << nTab;
            for (const int x : {3, 4}) host::Point(hwndTabs, tab.left + x, tab.top + 3);   // a tip follows the pointer on its tab
            WCHAR szTip[MAX_PATH] = {};
            // Tips are top-level windows of their own, so they aren't found below the sheet. One
            // that isn't visible is skipped, since it may belong to another control.
            for (const host::Child& window : host::Children(nullptr))
                if (window.windowClass == TOOLTIPS_CLASS && IsWindowVisible(window.window)) GetWindowTextW(window.window, szTip, MAX_PATH);
            EXPECT_EQ(szTip, tip);
        };
    };
    Answer({lookAtTab(0, SELECTED, u"The settings used most often"), lookAtTab(1, GROUND, u"Size, kind and source of the paper"),
            Press(CANCEL_BUTTON)});
    OpenOf(COLOUR, false);
}

TEST_F(SamplePages, TitlesFromTheRightStayWithinTheFrameOfTheOpenTab) {
    constexpr LANGID ARABIC = 0x0401, HEBREW = 0x040D;
    // The same colour as 0xFF0A9BCD in the test before: 0x0A, 0x9B and 0xCD are 10, 155 and 205.
    // GetPixel returns a COLORREF, which has red in its lowest byte, so the two notations can't be
    // exchanged.
    constexpr COLORREF SELECTED = RGB(10, 155, 205);
    for (const LANGID language : {ARABIC, HEBREW}) {
        host::Settings().userLanguage = language;
        Answer({[=](HWND hwndSheet) {
                    const HWND hwndTabs = GetDlgItem(hwndSheet, TABS);
                    RECT tab{};
                    SendMessageW(hwndTabs, TCM_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&tab));
                    // Carries out any painting still due, or GetPixel might read what was there
                    // before.
                    UpdateWindow(hwndTabs);
                    const HDC hdc = GetDC(hwndTabs);
                    int nStained = 0;
                    // Looks at two columns just inside the tab's right edge, without five pixels
                    // at the top and bottom. Titles written from the right begin there, and one
                    // that starts too far out would leave other colours. A pixel outside the
                    // visible area gives CLR_INVALID and counts as stained as well.
                    for (int y = tab.top + 5; y < tab.bottom - 5; ++y)
                        for (const int x : {tab.right - 4, tab.right - 3}) nStained += GetPixel(hdc, x, y) != SELECTED;
                    ReleaseDC(hwndTabs, hdc);
                    EXPECT_EQ(nStained, 0) << language;
                },
                Press(CANCEL_BUTTON)});
        OpenOf(COLOUR, false);
    }
}

TEST_F(SamplePages, TellAboutThemselves) {
    std::u16string printer;
    // Has to be set up before the sheet opens, because the dialog appears while the sheet is still
    // handling the press on its button. If it never appeared, printer would stay empty and the
    // last comparison would fail.
    host::OnDialog(101, [&](HWND hwndDialog) {
        printer = host::Read(hwndDialog, 1001);
        SavePicture(hwndDialog, "About");
        host::Click(hwndDialog, OK_BUTTON);
    });
    Answer({Press(ABOUT_CONTROL), Press(CANCEL_BUTTON)});
    OpenOf(COLOUR, false);
    EXPECT_EQ(printer, COLOUR);
}

// ---- from one entry to another --------------------------------------------------------------------------------------------------
TEST_F(SamplePages, WhatIsPassedOnTheWayLeavesNothingBehind) {
    // Passing Transparency switches off both sides and the staples, but going straight back to
    // plain paper restores them. Once something else has been changed, the transparency counts as
    // chosen and what it ruled out stays off.
    Answer({[](HWND hwndSheet) {
                SheetPerson person(hwndSheet);
                person.Set("Both sides", "Turn at the long edge");
                person.Set("Staples", "Two staples");
                person.Set("Media type", "Transparency");
                EXPECT_EQ(person.Read("Both sides"), "Off");
                person.Set("Media type", "Plain");
                EXPECT_EQ(person.Read("Both sides"), "Turn at the long edge");
                EXPECT_EQ(person.Read("Staples"), "Two staples");
                person.Set("Media type", "Transparency");
                person.Set("Copies", "2");   // from now on it was chosen
                person.Set("Media type", "Plain");
                EXPECT_EQ(person.Read("Both sides"), "Off");
            },
            Press(CANCEL_BUTTON)});
    OpenOf(COLOUR, false);
}

TEST_F(SamplePages, TheEndKeyLeadsToTheLastEntryThatIsPossible) {
    Answer({[](HWND hwndSheet) {
                SheetPerson person(hwndSheet);
                person.Set("Paper size", "A3");   // its copies can't lie across each other
                // Starting from Off, the End key has to move to Offset. Starting from Offset, it
                // has to stay there and not go on to an entry that A3 rules out.
                for (const char* szBefore : {"Off", "Offset"}) {
                    person.Set("Separate copies", szBefore);
                    host::Press(GetFocus(), VK_END);
                    EXPECT_EQ(person.Read("Separate copies"), "Offset");
                }
            },
            Press(CANCEL_BUTTON)});
    OpenOf(COLOUR, false);
}

// Compares choosing an entry by keys with choosing it by a click. A scripted page provides the
// manager, through which the settings are read and put back while the sheet is open. Its page has
// to be opened first, because m_pManager is null until then.
class EntriesByKeys : public SamplePages {
protected:
    void SetUp() override {
        SamplePages::SetUp();
        m_pScript->controlSets = {{.dwPageID = 20, .nOrder = 9, .szTitle = u"Scripted"}};   // when it opens, it tells the manager
        m_pScript->OnSetActive = [&](CApiUIManager& manager, const auto&) { return m_pManager = &manager, BYTE{}; };
    }

    Bytes GetSettings() const { return CopyDevMode(m_pManager->GetPrinterData()->GetDevModeW()); }
    // Overwrites the open printer data's DEVMODE in place, without checking the size, so it takes
    // only what GetSettings returned for the same sheet. UpdateCollections then makes the manager
    // work from the restored values.
    void PutBack(const Bytes& settings) const {
        std::ranges::copy(settings, reinterpret_cast<BYTE*>(m_pManager->GetPrinterData()->GetDevModeW()));
        m_pManager->UpdateCollections();
    }

    // The count must be above zero, since it is the divisor. The generator has a fixed seed, so it
    // yields the same series of numbers in every run.
    int Draw(LRESULT nCount) { return static_cast<int>(m_random() % static_cast<unsigned>(nCount)); }
    bool DrawList(HWND hwndSheet) {   // false: there is none on this page
        std::vector<ShownControl> lists;
        CollectShown(reinterpret_cast<HWND>(SendMessageW(hwndSheet, PSM_GETCURRENTPAGEHWND, 0, 0)), lists);
        std::erase_if(lists, [this](const ShownControl& control) {   // the same one again would go on with what it did
            return !control.Is(u"COMBOBOX") || !IsWindowEnabled(control.child.window) || control.child.window == m_hwndList;
        });
        // Without a suitable list, m_hwndList keeps the one from before. The caller then has to
        // skip the trial.
        if (!lists.empty()) m_hwndList = lists[static_cast<SIZE_T>(Draw(static_cast<LRESULT>(lists.size())))].child.window;
        return !lists.empty();
    }

    LRESULT CountEntries() const { return SendMessageW(m_hwndList, CB_GETCOUNT, 0, 0); }
    int GetChoice() const { return static_cast<int>(SendMessageW(m_hwndList, CB_GETCURSEL, 0, 0)); }
    void StepTo(int nEntry) const {   // as near as the keys lead
        // The number of steps is an upper limit. From entry 2 to entry 5 it allows three presses,
        // but if the keys skip entry 3, two are enough and the loop ends early. If they can't
        // reach the entry at all, the limit ends it.
        const int nSteps = nEntry - GetChoice();
        for (int n = 0; n < std::abs(nSteps) && GetChoice() != nEntry; ++n) host::Press(m_hwndList, nSteps > 0 ? VK_DOWN : VK_UP);
    }

    // First clicks the entry and notes the result, then restores the settings and goes there by
    // keys, by way of nOnTheWay. The detour must leave no trace: the settings have to match those
    // after the click byte for byte. An entry that the click couldn't choose must be out of reach
    // for the keys too, and then the settings aren't compared.
    bool ExpectSameAsByAClick(int nEntry, int nOnTheWay) const {   // false: the entry can't be chosen now
        const Bytes before = GetSettings();
        host::Choose(m_hwndList, nEntry);
        const bool bPossible = GetChoice() == nEntry;
        const Bytes clicked = GetSettings();
        PutBack(before);
        StepTo(nOnTheWay);
        StepTo(nEntry);
        const std::string chosen = Utf8FromUtf16(host::Read(GetParent(m_hwndList), GetDlgCtrlID(m_hwndList)));
        EXPECT_EQ(GetChoice() == nEntry, bPossible) << chosen;
        EXPECT_TRUE(!bPossible || GetSettings() == clicked) << chosen;
        return bPossible;
    }
    // F4 opens the list, so the steps only move within it, and Escape has to undo all of them.
    // Without F4 each step would be a choice of its own.
    void ExpectNothingAfterEscape(int nOnTheWay) const {
        const Bytes before = GetSettings();
        host::Press(m_hwndList, VK_F4);
        StepTo(nOnTheWay);
        host::Press(m_hwndList, VK_ESCAPE);
        EXPECT_TRUE(GetSettings() == before);
    }

private:
    std::mt19937 m_random{27};
    CApiUIManager* m_pManager = nullptr;
    HWND m_hwndList = nullptr;
};

TEST_F(EntriesByKeys, GiveTheSameAsByAClick) {
    constexpr int TRIALS = 30, TRIALS_ON_A_PAGE = 5;
    int nPossible = 0;
    host::OnSheet([&](HWND hwndSheet) {
        SheetPerson person(hwndSheet);
        const std::vector<std::string> pages = person.GetPageNames();
        // Lets the scripted page hand over its manager before the first trial needs it. The page
        // names were read already, and the trials draw their pages from them.
        person.OpenPage("Scripted");
        for (int nTrial = 0; nTrial < TRIALS; ++nTrial) {
            // Trials 0, 5, 10 and so on each draw a page, which makes six draws in 30 trials.
            if (nTrial % TRIALS_ON_A_PAGE == 0) person.OpenPage(pages[static_cast<SIZE_T>(Draw(static_cast<LRESULT>(pages.size())))]);
            if (!DrawList(hwndSheet)) continue;
            nPossible += ExpectSameAsByAClick(Draw(CountEntries()), Draw(CountEntries()));
            ExpectNothingAfterEscape(Draw(CountEntries()));
        }
        host::Click(hwndSheet, CANCEL_BUTTON);
    });
    OpenOf(COLOUR, false);
    // Trials without a list and entries that can't be chosen count for nothing. At least 16 of the
    // 30 must have chosen something, or the test could pass with hardly a comparison made.
    EXPECT_GT(nPossible, TRIALS / 2);
}

}   // namespace
