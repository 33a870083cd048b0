/*
 * Tests how the driver's preferences and device sheets treat their pages, and what they store or
 * hand back. Most tests describe the pages in the script, queue the user's steps and open a sheet;
 * hooks and steps run while that call lasts, and the result, the recorded events and the stored
 * values are compared. Events read as page id, order and happening, so "4/2 show" is the control
 * set of order 2 on page 4. Hooks, steps and test share locals by reference, which works because
 * the locals outlive the opening. A few tests at the colour data and the help call the driver's
 * functions without a sheet.
 */
#include <thread>
#include "api/StoredRecords.h"
#include "common/Handles.h"
#include "settings/PagesPerSheet.h"
#include "sheet/ColorData.h"
#include "sheet/PageLayout.h"
#include "sheet/SheetHelp.h"
#include "tests/RegistryValues.h"
#include "tests/StringResources.h"
#include "tests/platform/WebServer.h"
#include "tests/printerdata/HelpFiles.h"
#include "tests/sheet/SheetTest.h"

namespace {

using Events = std::vector<std::string>;
using Sheet = SheetTest;
constexpr WORD ANY_DIALOG = 0;

// Both control sets of page 4 share one tab and hear everything together, in their order. The set
// with dwSheetKind 1 belongs to another kind of sheet and leaves no event.
TEST_F(Sheet, PagesHearWhatHappensToThem) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"First"},
                              {.dwPageID = 4, .nOrder = 2, .szTitle = u"Second"},
                              {.dwPageID = 4, .nOrder = 3, .szTitle = u"Second"},
                              {.dwPageID = 5, .nOrder = 4, .szTitle = u"Elsewhere", .dwSheetKind = 1}};
    // OK first makes the current page leave and then applies page by page from the first, so page
    // 3 is applied though page 4 is in front.
    Answer({GoTo(1), Press(OK_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_EQ(m_pScript->TakeEvents(), (Events{"3/1 show", "3/1 active 0", "3/1 leave", "4/2 show", "4/3 show", "4/2 active 0",
                                               "4/3 active 0", "4/2 leave", "4/3 leave", "3/1 apply", "4/2 apply", "4/3 apply"}));
    Answer({Press(CANCEL_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL);
    // Page 4 was not visited this time, so it hears nothing of the reset. Cancel doesn't ask the
    // current page whether it may be left.
    EXPECT_EQ(m_pScript->TakeEvents(), (Events{"3/1 show", "3/1 active 0", "3/1 reset"}));
}

TEST_F(Sheet, APageThatRefusesToBeLeftStays) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"First"}, {.dwPageID = 4, .nOrder = 2, .szTitle = u"Second"}};
    bool bMayLeave = false;
    // Zero refuses to leave. The flag is held by reference, so a later step can change the answer
    // while the sheet is open.
    m_pScript->OnKillActive = [&](auto&, const auto&) { return BYTE{bMayLeave}; };
    const auto expectPage = [](LRESULT nPage) {
        return [=](HWND hwndSheet) { EXPECT_EQ(SendDlgItemMessageW(hwndSheet, TABS, TCM_GETCURSEL, 0, 0), nPage); };
    };
    // The first GoTo(1) is refused and tab 0 stays. The first OK is refused as well, which leaves
    // the sheet open for the step that sets the flag; after it the same two actions succeed.
    Answer({GoTo(1), expectPage(0), Press(OK_BUTTON), [&](HWND) { bMayLeave = true; }, GoTo(1), expectPage(1), Press(OK_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
}

// OK and Apply alike: the sheet stays open at the page that refuses, and those behind it aren't asked.
TEST_F(Sheet, APageThatDoesntTakeItsSettingsKeepsTheSheetOpen) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"First"},
                              {.dwPageID = 4, .nOrder = 2, .szTitle = u"Second"},
                              {.dwPageID = 5, .nOrder = 3, .szTitle = u"Third"}};
    // Page 4 gives 0 and refuses quietly, while the other pages give 1.
    const auto refuse = [](auto&, const ScriptedControlSet& controlSet) { return BYTE{controlSet.dwPageID != 4}; };
    const auto fail = [](auto&, const ScriptedControlSet& controlSet) {
        if (controlSet.dwPageID == 4) throw std::runtime_error("no room");
        return BYTE{TRUE};
    };
    // A page that returns 0 is expected to have told its user itself, so no message appears. One
    // that throws can't have, and the sheet names it by its title.
    for (const auto& [onApply, messages] : {std::pair(SheetScript::Event(refuse), std::vector<host::Text>()),
                                            {fail, {u"The page Second couldn't take over its settings. Check them and try again."}}}) {
        for (const int nButton : {OK_BUTTON, APPLY_BUTTON}) {
            m_pScript->OnApply = onApply;
            // The closing OK of the round before left apply events of pages 4 and 5, which would
            // spoil the counts below.
            m_pScript->TakeEvents();
            const auto lookAtPage = [&](HWND hwndSheet) {
                // Page 0 was in front when the button was pressed; the sheet turns to tab 1, the
                // page that refused.
                EXPECT_EQ(SendDlgItemMessageW(hwndSheet, TABS, TCM_GETCURSEL, 0, 0), 1);
                const Events events = m_pScript->TakeEvents();
                EXPECT_EQ(std::ranges::count(events, "4/2 apply"), 1);
                EXPECT_EQ(std::ranges::count(events, "5/3 apply"), 0);
                std::vector<host::Text> told;
                for (const host::Message& message : host::TakeMessages()) told.push_back(message.text);
                EXPECT_EQ(told, messages);
                // Without the hook the last OK meets no refusal and can close the sheet.
                m_pScript->OnApply = nullptr;
            };
            const auto change = [](HWND hwndSheet) { SendMessageW(hwndSheet, PSM_CHANGED, 0, 0); };
            // All three tabs are visited first, so the silence of page 5 can't come from its never
            // having been shown. The change makes Apply available before it is pressed.
            Answer({GoTo(1), GoTo(2), GoTo(0), change, Press(nButton), lookAtPage, Press(OK_BUTTON)});
            // With DM_USER_DEFAULT the sheet hides Apply, and this test has to press it.
            EXPECT_EQ(OpenPreferences(nullptr, PREFERENCES & ~DM_USER_DEFAULT), CPSUI_OK);
        }
    }
}

TEST_F(Sheet, ControlSetsThatThrowDontEndTheSheet) {
    m_pScript->controlSets = {
        {.dwPageID = 5999, .nOrder = 1}, {.dwPageID = 6000, .nOrder = 2}, {.dwPageID = DIALOG_PAGE_ID, .dwGroupID = 7, .nOrder = 3}};
    CApiUIManager* pManager = nullptr;
    m_pScript->OnShow = [](HWND) { throw std::runtime_error("no controls"); };
    // OnApply is left out on purpose of this list: a throw there keeps the sheet open, as the test
    // before shows. A throw from these hooks must not count as a refusal, or OK below couldn't
    // close the sheet.
    for (auto* pEvent : {&m_pScript->OnSetActive, &m_pScript->OnKillActive, &m_pScript->OnReset, &m_pScript->OnEndDialog})
        *pEvent = [&](CApiUIManager& manager, const auto&) -> BYTE {
            // Kept before the throw, so that the steps can use the manager although the hook
            // fails.
            pManager = &manager;
            throw std::runtime_error("no");
        };
    host::OnDialog(ANY_DIALOG, [](HWND hwndDialog) { host::Click(hwndDialog, OK_BUTTON); });
    // The dialog counts as shown even though its control set throws in OnShow.
    const Step showDialog = [&](HWND hwndSheet) { EXPECT_TRUE(pManager->ShowControlSetDialog(hwndSheet, 7)); };
    const Step failToShowDialog = [&](HWND hwndSheet) {
        // Now the system call itself fails, and that is what the caller must hear as FALSE.
        host::Fail("DialogBoxIndirectParamW", ERROR_NOT_ENOUGH_MEMORY);
        EXPECT_FALSE(pManager->ShowControlSetDialog(hwndSheet, 7));
    };
    Answer({showDialog, failToShowDialog, GoTo(1), Press(CANCEL_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL);
    Answer({GoTo(1), Press(OK_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
}

// Pages are told apart by their ids. If they were looked up by title, the tabs 2 and 1 would both
// bring up the controls of the first page.
TEST_F(Sheet, PagesOfEqualTitlesKeepTheirOwnControls) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Same"},
                              {.dwPageID = 4, .nOrder = 2, .szTitle = u"Same"},
                              {.dwPageID = 5, .nOrder = 3, .szTitle = u"Same"}};
    Answer({GoTo(2), GoTo(1), Press(CANCEL_BUTTON)});
    OpenPreferences();
    const Events events = m_pScript->TakeEvents();
    Events shown;
    // Only the order of creation matters here, so the events of activation, leaving and reset are
    // dropped.
    std::ranges::copy_if(events, std::back_inserter(shown), [](const std::string& event) { return event.ends_with("show"); });
    // Tab 2 is visited before tab 1, therefore 5/3 comes before 4/2.
    EXPECT_EQ(shown, (Events{"3/1 show", "5/3 show", "4/2 show"}));
}

// The page has no title of its own, so its id 3 is looked up in the string resources. Only the
// section 0009, English, has an entry 3; the German section 0007 has just entry 1.
TEST_F(Sheet, ATitleThatIsntTranslatedIsEnglish) {
    StringResources::Write(PlatformPath(DRIVER_FOLDER + host::Text(u"QVRc60_X.dll")),
                           {{170, "[0009]\n3 \"Extras\"\n"}, {172, "[0007]\n1 \"eins\"\n"}});
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1}};
    // 0x0407 is German, so the German section is the one asked first.
    host::Settings().userLanguage = host::Settings().userLocale = 0x0407;
    Answer({[](HWND hwndSheet) {
                WCHAR szTitle[64] = {};
                TCITEMW tab = {};
                tab.mask = TCIF_TEXT;
                tab.pszText = szTitle;
                // The length counts characters, not bytes: 64, with room for the terminating null.
                tab.cchTextMax = std::size(szTitle);
                SendDlgItemMessageW(hwndSheet, TABS, TCM_GETITEMW, 0, reinterpret_cast<LPARAM>(&tab));
                EXPECT_EQ(host::Text(szTitle), u"Extras");
            },
            Press(CANCEL_BUTTON)});
    OpenPreferences();
}

TEST_F(Sheet, ItsButtonsCanBeReachedOnASmallScreen) {
    m_pScript->controlSets = {{.dwPageID = 5999, .nOrder = 1}};
    // Smaller than the sheet would like to be, so it has to give way for its buttons to remain in
    // reach.
    constexpr SIZE SCREEN = {500, 400};
    host::Settings().desktopWidth = SCREEN.cx;
    host::Settings().desktopHeight = SCREEN.cy;
    Answer({[&](HWND hwndSheet) {
                for (const int nButton : {OK_BUTTON, CANCEL_BUTTON}) {
                    RECT button{};
                    GetWindowRect(GetDlgItem(hwndSheet, nButton), &button);
                    // Window rectangles are in screen coordinates. The right and bottom edges lie
                    // just outside the button, so 500 and 400 themselves are still allowed.
                    EXPECT_TRUE(button.left >= 0 && button.top >= 0 && button.right <= SCREEN.cx && button.bottom <= SCREEN.cy);
                }
            },
            Press(CANCEL_BUTTON)});
    OpenPreferences();
}

// Those of the standard pages have a size of their own.
TEST_F(Sheet, AllTabsLieOnTheSheet) {
    for (const int nDpi : {96, 120, 144, 240}) {
        host::Settings().dpi = nDpi;
        // Many tabs need several rows, and their height changes with the resolution, so each count
        // is tried at each of the four.
        for (DWORD nPages = 8; nPages <= 16; nPages += 2) {
            m_pScript->controlSets = {{.dwPageID = 5999, .nOrder = 1}};
            // For 8 pages this adds the ids 21 to 27 to page 5999. Different ids make separate
            // tabs although the titles and orders are equal.
            for (DWORD dwPage = 1; dwPage < nPages; ++dwPage)
                m_pScript->controlSets.push_back({.dwPageID = 20 + dwPage, .nOrder = 2, .szTitle = u"More"});
            Answer({[&](HWND hwndSheet) {
                        const HWND hwndTabs = GetDlgItem(hwndSheet, TABS);
                        RECT room{}, last{};
                        GetClientRect(hwndTabs, &room);
                        // The index starts at 0, so nPages - 1 is the last tab. Its rectangle and
                        // the client rectangle share the tab control's coordinates and can be
                        // compared directly.
                        EXPECT_TRUE(SendMessageW(hwndTabs, TCM_GETITEMRECT, nPages - 1, reinterpret_cast<LPARAM>(&last)));
                        EXPECT_LE(last.bottom, room.bottom) << nPages << " at " << nDpi;
                    },
                    Press(CANCEL_BUTTON)});
            OpenPreferences();
        }
    }
}

TEST_F(Sheet, ChangesEnableApplyAgainAndAgain) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    CApiUIManager* pManager = nullptr;
    // The comma expression keeps the manager for the later steps and still returns 0, as the hook
    // must return a BYTE.
    m_pScript->OnSetActive = [&](CApiUIManager& manager, const auto&) { return pManager = &manager, BYTE{}; };
    const auto expectEnabled = [](BOOL bEnabled) {
        return [=](HWND hwndSheet) { EXPECT_EQ(IsWindowEnabled(GetDlgItem(hwndSheet, APPLY_BUTTON)), bEnabled); };
    };
    // The manager is looked up when the step runs; at this point of the test the pointer is still
    // null.
    const Step change = [&](HWND) { pManager->SetPageChanged(); };
    // Apply is grey at first, comes with a change, goes once the settings are applied and has to
    // come back with the next change.
    Answer({expectEnabled(FALSE), change, expectEnabled(TRUE), Press(APPLY_BUTTON), expectEnabled(FALSE), change, expectEnabled(TRUE),
            Press(CANCEL_BUTTON)});
    OpenPreferences(nullptr, PREFERENCES & ~DM_USER_DEFAULT);
}

// The start page depends on two values together. Options 1 with default 0 starts at the second
// tab; options 1 with default 1, or options 2 with default 0, starts at the first.
TEST_F(Sheet, StartsBehindQuickPrintWhenThatIsOff) {
    constexpr char OPTIONS[] = "QzTabOptions", DEFAULT[] = "QzQPDefault";
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"First"}, {.dwPageID = 4, .nOrder = 2, .szTitle = u"Second"}};
    for (const auto& [nOptions, nDefault, nPage] : {std::tuple{1, 0, 1}, {1, 1, 0}, {2, 0, 0}}) {
        // A DWORD is stored with its lowest byte first, so {1, 0, 0, 0} is 1. This replaces the 0
        // from SetUp.
        WriteValue(OPTIONS, {static_cast<BYTE>(nOptions), 0, 0, 0}, REG_DWORD);
        WriteValue(DEFAULT, {static_cast<BYTE>(nDefault), 0, 0, 0}, REG_DWORD);
        Answer({[&](HWND hwndSheet) { EXPECT_EQ(SendDlgItemMessageW(hwndSheet, TABS, TCM_GETCURSEL, 0, 0), nPage); }, Press(OK_BUTTON)});
        OpenPreferences();
    }
}

TEST_F(Sheet, PrinterPreferencesHaveNoApply) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    // Hiding Apply would leave a gap, so Cancel moves to its place and OK stays to the left of it.
    // A hidden window still has a position that can be compared.
    const auto lookAtButtons = [](HWND hwndSheet) {
        const auto getLeft = [&](int nId) {
            RECT rect{};
            GetWindowRect(GetDlgItem(hwndSheet, nId), &rect);
            return rect.left;
        };
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(hwndSheet, APPLY_BUTTON)));
        EXPECT_EQ(getLeft(CANCEL_BUTTON), getLeft(APPLY_BUTTON));
        EXPECT_LT(getLeft(OK_BUTTON), getLeft(CANCEL_BUTTON));
    };
    Answer({lookAtButtons, Press(CANCEL_BUTTON)});
    OpenPreferences();
}

TEST_F(Sheet, GivesTheChosenSettingsOnlyAfterOK) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    // The page changes the sheet's own settings while it is applied; the caller's buffer gets them
    // when the sheet closes with OK.
    m_pScript->OnApply = [](CApiUIManager& manager, const auto&) {
        manager.GetPrinterData()->GetDevModeW()->dmCopies = 7;
        return BYTE{TRUE};
    };
    Bytes output;
    Answer({Press(OK_BUTTON)});
    EXPECT_EQ(OpenPreferences(&output), CPSUI_OK);
    EXPECT_EQ(DevModeOf(output)->dmCopies, 7);
    Answer({Press(CANCEL_BUTTON)});
    EXPECT_EQ(OpenPreferences(&output), CPSUI_CANCEL);
    // OpenPreferences hands back a new buffer each time, so the 7 of the first opening can't be
    // left over here. Cancel doesn't run OnApply.
    EXPECT_NE(DevModeOf(output)->dmCopies, 7);
}

TEST_F(Sheet, KeepsAFreePaperSizeInEveryProgram) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    const SheetScript::Event choose = [](CApiUIManager& manager, const auto&) {
        DEVMODEW& devMode = *manager.GetPrinterData()->GetDevModeW();
        devMode.dmPaperSize = DMPAPER_USER;
        // In tenths of a millimetre: 130 mm by 200 mm.
        devMode.dmPaperWidth = 1300;
        devMode.dmPaperLength = 2000;
        return BYTE{TRUE};
    };
    const SheetScript::Event changeNothing = [](auto&, const auto&) { return BYTE{TRUE}; };
    // The sheet must treat the size alike whichever program opens it, hence one path of the
    // system's shell and one of another program.
    for (const WCHAR* szProgram : {u"C:\\Windows\\explorer.exe", u"C:\\Office\\Word.exe"}) {
        host::Settings().programPath = szProgram;
        // The first opening chooses the size. The second changes nothing and must still give it
        // back, which shows that it survives being stored and read.
        for (const auto& onApply : {choose, changeNothing}) {
            m_pScript->OnApply = onApply;
            Bytes output;
            Answer({Press(OK_BUTTON)});
            EXPECT_EQ(OpenPreferences(&output), CPSUI_OK);
            EXPECT_EQ(DevModeOf(output)->dmPaperSize, DMPAPER_USER);
            EXPECT_EQ(DevModeOf(output)->dmPaperWidth, 1300);
            EXPECT_EQ(DevModeOf(output)->dmPaperLength, 2000);
            PRINTER_INFO_9W info = {DevModeOf(output)};
            // Level 9 sets the user's own default settings. They carry the size to the next
            // opening, as OpenPreferences starts from newly merged settings.
            EXPECT_TRUE(Open()->SetPrinterInfo(9, &info, 0));
        }
    }
}

TEST_F(Sheet, GivesNoMoreThanTheCallerHasRoomFor) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    // Room for everything, room for the public part alone, and less than that. The first two
    // succeed; with 100 bytes not even a DEVMODEW fits, so the sheet gives CPSUI_CANCEL in spite
    // of the OK.
    for (const SIZE_T cbRoom : {SIZE_T{DEVMODEW_FULL_SIZE}, sizeof(DEVMODEW), SIZE_T{100}}) {
        Bytes settings = Merge({}), output(cbRoom);   // exactly as large
        Answer({Press(OK_BUTTON)});
        const LONG lResult =
            host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(output), PREFERENCES, static_cast<DWORD>(cbRoom));
        EXPECT_EQ(lResult, cbRoom >= sizeof(DEVMODEW) ? CPSUI_OK : CPSUI_CANCEL) << cbRoom;
    }
}

TEST_F(Sheet, CancelTakesBackColourData) {
    constexpr char COLOR_DATA[] = "QZColorData2";
    const host::Bytes before(1728, 0), changed(1728, 2);   // nothing is selected
    WriteValue(COLOR_DATA, before);
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    // Writes straight to the stored value while the sheet is open. Cancel therefore can't just
    // drop a copy in memory; it has to put the former bytes back.
    const Step change = [&](HWND) { WriteValue(COLOR_DATA, changed); };
    Answer({change, Press(CANCEL_BUTTON)});
    OpenPreferences();
    EXPECT_EQ(ReadValue(COLOR_DATA), before);
    Answer({change, Press(OK_BUTTON)});
    OpenPreferences();
    EXPECT_EQ(ReadValue(COLOR_DATA), changed);
    // After OK the changed data stay and nothing remains under the name of the backup.
    EXPECT_TRUE(ReadValue("QZColorData2_Backup").empty());
}

TEST_F(Sheet, ColourDataKeepASelectionThatGoesWithTheSettings) {
    constexpr DWORD ENTRY = 5, CODE_OF_STYLE_10 = 4;
    const PrinterData pPrinterData = Open();
    Bytes settings = Merge({});
    PD_MAIN* pMain = FindBlock<PD_MAIN>(DevModeOf(settings));
    pMain->dwColorAdjustID = 0;
    pMain->ColorCorrect.bStyle = TRUE;
    // Writes the colour data anew for each case, lets the driver bring the selection into line
    // with the settings, and returns what is stored then. A result thus can't depend on the case
    // before.
    const auto getSelection = [&](WORD wStyle, DWORD dwEntry) {
        COLOR_DATA2 data{};
        data.dwSelected2 = dwEntry;
        // Entry 5 holds code 4, which goes with style 10. The other entries are 0.
        data.adwColorMode[ENTRY] = CODE_OF_STYLE_10;
        pPrinterData->SetPrinterRegData("QZColorData2", REG_BINARY, &data, sizeof data);
        pMain->wColorCorrectStyle = wStyle;
        UpdateColorDataSelection(*pPrinterData, DevModeOf(settings));
        DWORD cbData = sizeof data;
        EXPECT_TRUE(pPrinterData->GetPrinterRegData("QZColorData2", &data, &cbData));
        // Only dwSelected2 was set above, so the update has to bring both fields to the same
        // value.
        EXPECT_EQ(data.dwSelected, data.dwSelected2);
        return data.dwSelected;
    };
    // Style 10 agrees with the code of entry 5, so 5 stays. Style 11 doesn't, and the selection
    // falls back to 0, as it does for an index far beyond the table.
    EXPECT_EQ(getSelection(10, ENTRY), ENTRY);
    EXPECT_EQ(getSelection(11, ENTRY), 0u);
    EXPECT_EQ(getSelection(10, 0xFFFFFFFF), 0u) << "there is no such entry";
}

// An administrator who looks at a connection's preferences isn't at the server to change it.
TEST_F(Sheet, ColourDataOfAConnectionAreTheUsersOwn) {
    constexpr char COLOR_DATA[] = "QZColorData2";
    const PrinterData pPrinterData = Open(CONNECTION);
    // The rest means something only if the printer is a connection to another machine.
    ASSERT_FALSE(pPrinterData->IsThisClient());
    COLOR_DATA2 data{};
    // Entry 5 doesn't go with the settings, so an update that touched these data would set the
    // selection to 0. That makes it visible which copy was changed.
    data.dwSelected2 = 5;
    data.adwColorMode[5] = 6;   // not that of the settings
    ASSERT_TRUE(pPrinterData->SetPrinterRegData(COLOR_DATA, REG_BINARY, &data, sizeof data));
    Bytes settings = Merge({});
    UpdateColorDataSelection(*pPrinterData, DevModeOf(settings));
    // The user has no data yet, and the update must not create any: a copy would cut the user off
    // from later changes to the shared data.
    EXPECT_TRUE(pPrinterData->ReadUserValue(COLOR_DATA).IsAbsent()) << "who has none goes on with everybody's";
    ASSERT_TRUE(pPrinterData->SetUserReg(COLOR_DATA, &data, REG_BINARY, sizeof data));
    UpdateColorDataSelection(*pPrinterData, DevModeOf(settings));
    // Now both copies exist with selection 5. The shared one keeps its 5, and the user's own falls
    // back to 0.
    EXPECT_EQ(pPrinterData->ReadPrinterValue(COLOR_DATA).Get<COLOR_DATA2>()->dwSelected2, 5u);
    EXPECT_EQ(pPrinterData->ReadUserValue(COLOR_DATA).Get<COLOR_DATA2>()->dwSelected2, 0u);
}

TEST_F(Sheet, StoresThePrintersSetup) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    m_pScript->OnApply = [](CApiUIManager& manager, const auto&) {
        manager.GetPrinterData()->GetPrinterSetup()->dwMemorySize = 1024;
        return BYTE{TRUE};
    };
    Answer({Press(OK_BUTTON)});
    EXPECT_EQ(host::OpenDeviceSheet(GetDriver(), nullptr, COLOUR), CPSUI_OK);
    // Opens the printer again, so the value comes from what was stored and not from the sheet's
    // memory.
    EXPECT_EQ(Open()->GetPrinterSetup()->dwMemorySize, 1024u);
}

// Defaults would stand in for them, and OK would store these.
TEST_F(Sheet, DoesntOpenWithSettingsThatCouldNotBeRead) {
    // Each round lets one more read succeed before one fails, so the failure reaches a different
    // read each time, for both kinds of sheet.
    constexpr int READS = 25;
    // Static, so that the hook below can use it without a capture; EXPECT_EQ takes its arguments
    // by reference.
    static constexpr DWORD MEMORY = 999;
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    m_pScript->OnApply = [](CApiUIManager& manager, const auto&) {
        // If the sheet opens despite the failure, it must work with the stored 999 and not with a
        // default.
        EXPECT_EQ(manager.GetPrinterData()->GetPrinterSetup()->dwMemorySize, MEMORY);
        return BYTE{TRUE};
    };
    const PrinterData pPrinterData = Open();
    pPrinterData->GetPrinterSetup()->dwMemorySize = MEMORY;
    ASSERT_TRUE(pPrinterData->SavePrinterSetup());
    Bytes settings = Merge({}), output(DEVMODEW_FULL_SIZE);
    int nRefused = 0;
    for (int nSkipped = 0; nSkipped < READS; ++nSkipped)
        for (const bool bPrinter : {true, false}) {
            Answer({Press(OK_BUTTON)});
            host::Fail("GetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY, nSkipped);
            const LONG lResult = bPrinter
                                     ? host::OpenDeviceSheet(GetDriver(), nullptr, COLOUR)
                                     : host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(output), PREFERENCES);
            // Takes the failure back. An opening with fewer reads than were skipped would
            // otherwise leave it waiting for a later one.
            host::Fail("GetPrinterDataW", 0, 0, 0);
            nRefused += lResult != CPSUI_OK;
        }
    // At least one failure must have kept a sheet from opening, or the loop would have proved
    // nothing.
    EXPECT_GT(nRefused, 0);
    // Pressing OK up to 50 times has not put defaults in place of the stored value.
    EXPECT_EQ(Open()->GetPrinterSetup()->dwMemorySize, MEMORY);
}

TEST_F(Sheet, SaysSoWhenThePrintersSetupIsntStored) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    Answer({Press(OK_BUTTON)});
    // Without permission OK still succeeds as long as the setup is unchanged.
    EXPECT_EQ(host::OpenDeviceSheet(GetDriver(), nullptr, COLOUR, DPS_NOPERMISSION), CPSUI_OK) << "there was nothing to store";
    m_pScript->OnApply = [](CApiUIManager& manager, const auto&) {
        manager.GetPrinterData()->GetPrinterSetup()->dwMemorySize = 1024;
        return BYTE{TRUE};
    };
    Answer({Press(OK_BUTTON)});
    // This time there is a change that can't be stored. The result is CPSUI_CANCEL although OK was
    // pressed, and the stored size stays as it was.
    EXPECT_EQ(host::OpenDeviceSheet(GetDriver(), nullptr, COLOUR, DPS_NOPERMISSION), CPSUI_CANCEL);
    EXPECT_NE(Open()->GetPrinterSetup()->dwMemorySize, 1024u);
}

TEST_F(Sheet, HelpOpensAtThePagesTopic) {
    constexpr int HELP_BUTTON = 9;
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"First"}, {.dwPageID = 6000, .nOrder = 2}};
    // Help is asked for on both tabs of one sheet, so the topic has to follow the current page: 14
    // for page 3 and 1 for page 6000.
    Answer({Press(HELP_BUTTON), GoTo(1), Press(HELP_BUTTON), Press(OK_BUTTON)});
    OpenPreferences();
    const std::vector<host::Help> help = host::TakeHelp();
    ASSERT_EQ(help.size(), 2u);
    EXPECT_EQ(help[0].data, 14u);
    EXPECT_EQ(help[1].data, 1u);
    EXPECT_EQ(help[0].file, u"QVGEN.HLP");
}

class LightHelp : public HelpFiles {
protected:
    // Asks for help on a fixed page and compares the file and topic that were opened. Taking the
    // help also empties the record, so each call sees its own request alone.
    static void ExpectHelp(CPrinterData& printerData, bool bLight, const host::Text& fileName, ULONGLONG nTopic) {
        constexpr DWORD PAGE_WITH_TOPIC_10 = 2;
        ShowSheetHelp(printerData, PAGE_WITH_TOPIC_10, bLight);
        const std::vector<host::Help> help = host::TakeHelp();
        // Ends this function at once if nothing was opened, before the first element is read.
        ASSERT_EQ(help.size(), 1u);
        EXPECT_EQ(help[0].file, DRIVER_FOLDER + fileName);
        EXPECT_EQ(help[0].data, nTopic);
    }
};

TEST_F(LightHelp, IsShorterForSomeModelsAndJapaneseForJapanese) {
    const PrinterData pPrinterData = OpenWithHelp({{1033, u"Englis01.chm"}, {1041, u"Japane01.chm"}});
    AddFile(u"Englis01.chm");
    // For Japanese the printer names Japane01.chm, but only this file is put in place, and it is
    // the one expected to open.
    AddFile(u"Japane86.CHM");
    ExpectHelp(*pPrinterData, false, u"Englis01.chm", 10);
    ExpectHelp(*pPrinterData, true, u"QVLHEN86.CHM", 10);
    host::AddFont({.face = u"East", .file = "", .charsets = {0, 128}});   // else Japanese isn't shown
    // 0x411 is 1041, the Japanese language under which the file was named above.
    host::Settings().userLanguage = host::Settings().userLocale = 0x411;
    // Opened again after the change of language; the first object was made while English applied.
    const PrinterData pJapanese = Open();
    ExpectHelp(*pJapanese, false, u"Japane86.CHM", 10);
    // The short Japanese help is a file of its own with other topic numbers: the page whose topic
    // is 10 elsewhere has 576 here.
    ExpectHelp(*pJapanese, true, u"Jaiane86.CHM", 576);
}

// Without the client's module nobody can sign in.
TEST_F(Sheet, OpensForNobodyWhoCantSignInAtPrintManagement) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    const PrinterData pPrinterData = Open();
    pPrinterData->GetPrinterSetup()->bPolicyManagerInstalled = pPrinterData->GetPrinterSetup()->bPolicyManagerOn = TRUE;
    // The sheet opens the printer for itself, so the two flags have to be stored before it can see
    // them.
    pPrinterData->SavePrinterSetup();
    // The sheet must not appear at all. If it does, the test fails and closes it, so that the call
    // below comes back.
    host::OnSheet([](HWND hwndSheet) {
        ADD_FAILURE() << "shows the settings";
        host::Close(hwndSheet);
    });
    EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL);
    // Not even the modules' pages may have been created.
    EXPECT_EQ(m_pScript->TakeEvents(), Events());
}

// A client that was removed may have been switched on.
TEST_F(Sheet, HasModulesFindNoServerWithoutItsClient) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    const PrinterData pPrinterData = Open();
    PRINTER_SETUP& setup = *pPrinterData->GetPrinterSetup();
    // The client is switched on but not installed, a state in which the module must not go looking
    // for a server.
    setup.bPolicyManagerOn = setup.bAutoDetectSiteServer = 1;
    setup.bPolicyManagerInstalled = 0;
    ASSERT_TRUE(pPrinterData->SavePrinterSetup());
    Answer({Press(CANCEL_BUTTON)});
    OpenPreferences();
    // Four zero bytes, the DWORD 0, although 1 was saved above. The sheet was only opened and
    // cancelled.
    EXPECT_EQ(ReadValue("IsAutoDetectSiteServer"), Bytes(sizeof(DWORD)));
}

// ---- more control sets than a page holds ------------------------------------------------------------------------------------------------
TEST_F(Sheet, ArrowsLeadToSubPages) {
    constexpr int NAVIGATOR = 0, BACK = 1001, FORWARD = 1002, NUMBER = 1004, COUNT = 4;
    // Each control set is too large to share the page with another, so the four become four
    // sub-pages of one tab.
    for (LONG nOrder = 1; nOrder <= COUNT; ++nOrder)
        m_pScript->controlSets.push_back({.dwPageID = 3, .nOrder = nOrder, .size = {600, 300}, .szTitle = u"Only"});
    HWND hwndOverlay = nullptr;
    // The hook may be called with no parent; the last window is kept then. The control sets are
    // its children, with their order as control id.
    m_pScript->OnShow = [&](HWND hwndParent) { hwndOverlay = hwndParent ? hwndParent : hwndOverlay; };
    const auto turn = [&](int nArrow, int nShown) {
        // The window is held by reference because it is still null when the steps are put
        // together; it is known once the page has been shown.
        return [=, &hwndOverlay](HWND) {
            const HWND hwndNavigator = GetDlgItem(hwndOverlay, NAVIGATOR);
            host::Click(hwndNavigator, nArrow);
            EXPECT_EQ(host::Read(hwndNavigator, NUMBER), Utf16FromUtf8(std::to_string(nShown)));
            // Exactly one control set may be visible, the one whose number the navigator shows.
            for (int nOrder = 1; nOrder <= COUNT; ++nOrder)
                EXPECT_EQ(IsWindowVisible(GetDlgItem(hwndOverlay, nOrder)) != 0, nOrder == nShown) << nOrder;
            // There is no way back from the first sub-page and no way forward from the last, so
            // the arrow there is hidden.
            EXPECT_EQ(IsWindowVisible(GetDlgItem(hwndNavigator, BACK)) != 0, nShown > 1);
            EXPECT_EQ(IsWindowVisible(GetDlgItem(hwndNavigator, FORWARD)) != 0, nShown < COUNT);
            // The arrow just clicked may have vanished, as on reaching 4 or 1. The focus must not
            // stay on a hidden window, or the keyboard would lead nowhere.
            EXPECT_TRUE(IsWindowVisible(GetFocus()));
        };
    };
    Answer({turn(FORWARD, 2), turn(FORWARD, 3), turn(FORWARD, 4), turn(BACK, 3), turn(BACK, 2), turn(BACK, 1), Press(OK_BUTTON)});
    OpenPreferences();
}

TEST_F(Sheet, PagesOfTheSameTitleKeepTheirOwnControls) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Same"}, {.dwPageID = 4, .nOrder = 2, .szTitle = u"Same"}};
    Answer({GoTo(1), Press(CANCEL_BUTTON)});
    OpenPreferences();
    // Page 3 is reset although it is no longer in front: having been shown is enough.
    EXPECT_EQ(m_pScript->TakeEvents(),
              (Events{"3/1 show", "3/1 active 0", "3/1 leave", "4/2 show", "4/2 active 0", "3/1 reset", "4/2 reset"}));
}

// ---- what modules do to a sheet ----
TEST_F(Sheet, ModulesFindTheirWay) {
    constexpr DWORD NO_ANSWER = 0xFFFFFFFF, FIRST = 3, OTHER = 4;
    m_pScript->controlSets = {{.dwPageID = FIRST, .dwGroupID = 31, .nOrder = 1, .szTitle = u"First"},
                              {.dwPageID = OTHER, .dwGroupID = 41, .nOrder = 2, .szTitle = u"Other"},
                              {.dwPageID = ABOUT_PAGE_ID, .nOrder = 3, .szTitle = u"Special"}};
    CApiUIManager* pManager = nullptr;
    HWND hwndOverlay = nullptr;
    m_pScript->OnSetActive = [&](CApiUIManager& manager, const auto&) { return pManager = &manager, BYTE{}; };
    m_pScript->OnShow = [&](HWND hwndParent) { hwndOverlay = hwndParent ? hwndParent : hwndOverlay; };
    const auto expectPage = [&](DWORD dwPageID, DWORD dwStandardID) {
        // The manager is held by reference, since it becomes known only when the first page is
        // activated.
        return [=, &pManager](HWND) {
            EXPECT_EQ(pManager->GetCurrentPageID(), dwPageID);
            EXPECT_EQ(pManager->GetCurrentStdPageID(), dwStandardID);
        };
    };
    const auto ask = [&](HWND hwndSheet) {
        EXPECT_EQ(pManager->GetSheetWindow(), hwndSheet);
        EXPECT_EQ(pManager->GetPageIndexFromID(OTHER), 1u);
        EXPECT_EQ(pManager->GetPageIndexFromID(99), NO_ANSWER);
        // The answer for a known page is the group of its control set, 41 here; an unknown page
        // gives 0xFFFFFFFF.
        EXPECT_EQ(pManager->QueryControlSets(OTHER, 0, 0), 41u);
        EXPECT_EQ(pManager->QueryControlSets(99, 0, 0), NO_ANSWER);
        // None of the pages has the id 1, so 1 can only mean the second tab, the same page that
        // has the id 4.
        for (const DWORD dwPage : {DWORD{1}, OTHER}) {   // by its index and by its id
            pManager->EnablePage(dwPage, FALSE);
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(hwndOverlay, 2)));
            pManager->EnablePage(dwPage, TRUE);
            EXPECT_TRUE(IsWindowEnabled(GetDlgItem(hwndOverlay, 2)));
        }
    };
    // Pages of modules are numbered from 6000 in the order of their tabs, while the special one
    // keeps its id; all three give 9999 as standard page. The fourth tab, 5999, stands in none of
    // the control sets above and is a standard page itself.
    Answer({expectPage(6000, 9999), GoTo(1), expectPage(6001, 9999), ask, GoTo(2), expectPage(ABOUT_PAGE_ID, 9999), GoTo(3),
            expectPage(5999, 5999), Press(CANCEL_BUTTON)});
    OpenPreferences();
}

TEST_F(Sheet, AModuleShowsADialogOnTop) {
    constexpr DWORD GROUP = 7;
    m_pScript->controlSets = {{.dwPageID = 5999, .nOrder = 1},
                              {.dwPageID = DIALOG_PAGE_ID, .dwGroupID = GROUP, .nOrder = 2, .size = {300, 60}},
                              {.dwPageID = DIALOG_PAGE_ID, .dwGroupID = GROUP + 1, .nOrder = 3}};
    CApiUIManager* pManager = nullptr;
    m_pScript->OnSetActive = [&](CApiUIManager& manager, const auto&) { return pManager = &manager, BYTE{}; };
    HWND hwndDialog = nullptr;
    host::Settings().userLanguage = 0x407;
    host::OnDialog(ANY_DIALOG, [&](HWND hwnd) {
        hwndDialog = hwnd;
        // While the dialog is open it takes the place of the active page, so that modules put
        // their messages and windows on top of it.
        EXPECT_EQ(pManager->GetActivePageWindow(), hwnd);
        EXPECT_TRUE(GetDlgItem(hwnd, 2));
        EXPECT_EQ(host::Read(hwnd, CANCEL_BUTTON), u"Abbrechen");
        host::Click(hwnd, OK_BUTTON);
    });
    const Step showDialog = [&](HWND hwndSheet) {
        const HWND hwndPage = pManager->GetActivePageWindow();
        // Drops the events of the page, so that those of the dialog can be compared alone.
        m_pScript->TakeEvents();
        EXPECT_TRUE(pManager->ShowControlSetDialog(hwndSheet, GROUP));
        // The control set of group 8 has the same page id but doesn't appear, as the group
        // decides.
        EXPECT_EQ(m_pScript->TakeEvents(), (Events{"200/2 show", "200/2 dialog ok"}));
        // Closing the dialog has to bring back the page window from before, or later calls would
        // get a window that is gone.
        EXPECT_EQ(pManager->GetActivePageWindow(), hwndPage);
        EXPECT_FALSE(pManager->ShowControlSetDialog(hwndSheet, 99));
    };
    // The dialog is shown twice to see that the first showing leaves nothing behind that hinders
    // the second.
    Answer({showDialog, showDialog, Press(OK_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_TRUE(hwndDialog);
}

TEST_F(Sheet, AModuleEndsItsSheetWhenItLikes) {
    m_pScript->controlSets = {{.dwPageID = 5999, .nOrder = 1}, {.dwPageID = 6000, .nOrder = 2}};
    const auto close = [](CApiUIManager& manager, const auto&) {
        SendMessageW(manager.GetSheetWindow(), WM_CLOSE, 0, 0);
        return BYTE{TRUE};
    };
    const auto destroy = [](CApiUIManager& manager, const auto&) {
        DestroyWindow(manager.GetSheetWindow());
        return BYTE{TRUE};
    };
    // A sheet may vanish in the middle of a call to a module, by a polite WM_CLOSE or by plain
    // destruction. The driver must come through both without using the windows that are gone.
    for (const SheetScript::Event& end : {SheetScript::Event(close), SheetScript::Event(destroy)}) {
        for (auto* pEvent : {&m_pScript->OnSetActive, &m_pScript->OnKillActive}) {
            *pEvent = end;
            // OnSetActive runs as soon as the first page appears and OnKillActive when GoTo(1)
            // leaves it, so the sheet ends at two different moments.
            Answer({GoTo(1), GoTo(0)});
            EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL);
            *pEvent = nullptr;
        }
        m_pScript->OnApply = end;
        Answer({Press(OK_BUTTON)});
        // The result is left open here, since OK was already under way; what counts is that the
        // call returns.
        OpenPreferences();
        m_pScript->OnApply = nullptr;
    }
}

TEST_F(Sheet, OpensWithoutModulesThatFail) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    // Two further modules and a class name that doesn't exist in Pages.dll are registered beside
    // the working pages. None of them may keep the sheet from opening and closing with OK.
    RegisterTestModule("Missing.dll", "CScriptedPages");
    RegisterTestModule("Throwing.dll", "CScriptedPages");
    LoadTestModule("Throwing.dll");
    RegisterTestModule("Pages.dll", "NoSuchClass");
    Answer({Press(OK_BUTTON)});
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
}

TEST_F(Sheet, SheetsOfSeveralThreadsLeaveEachOtherAlone) {
    m_pScript->controlSets = {
        {.dwPageID = 5999, .nOrder = 1}, {.dwPageID = 6000, .nOrder = 2}, {.dwPageID = DIALOG_PAGE_ID, .dwGroupID = 7, .nOrder = 3}};
    std::atomic<int> nOpen = 0;
    const auto runSheet = [&](bool bPreferences) {
        EXPECT_EQ(bPreferences ? OpenPreferences() : host::OpenDeviceSheet(GetDriver(), nullptr, COLOUR), CPSUI_OK);
    };
    // Runs on the threads of both sheets at once, hence the atomic counter. The first to reach
    // page 6000 waits for the other, so the sheets are sure to overlap when each shows its dialog.
    m_pScript->OnSetActive = [&](CApiUIManager& manager, const ScriptedControlSet& controlSet) {
        if (controlSet.dwPageID != 6000) return BYTE{};
        ++nOpen;
        while (nOpen < 2) Sleep(1);   // both are open
        EXPECT_TRUE(manager.ShowControlSetDialog(manager.GetSheetWindow(), 7));
        return BYTE{};
    };
    host::OnDialog(ANY_DIALOG, [](HWND hwndDialog) { host::Click(hwndDialog, OK_BUTTON); });
    // Answer won't do here, because both sheets would draw from one sequence of steps. This
    // handler keeps no state and reads from the sheet's own tab what to do next.
    host::OnSheet([](HWND hwndSheet) {
        const HWND hwndTabs = GetDlgItem(hwndSheet, TABS);
        if (SendMessageW(hwndTabs, TCM_GETCURSEL, 0, 0) == 0)
            host::Choose(hwndTabs, 1);
        else
            host::Click(hwndSheet, OK_BUTTON);
    });
    // One thread opens the device sheet and the other the preferences, so the two kinds run side
    // by side.
    std::thread other(runSheet, false);
    runSheet(true);
    // The other thread uses locals of this test by reference and has to end before they go.
    other.join();
}

// Under a policy, too.
TEST_F(Sheet, AProfileThatAModulePutsInIsWhollyChosen) {
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};
    SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Nup", 2);
    const Bytes profile = Merge({});   // one page on a sheet
    Bytes settings = profile, output(DEVMODEW_FULL_SIZE);
    // The caller's settings start with 2, so a 1 in the output can only come from the profile.
    SetPagesPerSheet(*FindBlock<PD_MAIN>(DevModeOf(settings)), 2);
    m_pScript->OnSetActive = [&](CApiUIManager& manager, const auto&) {
        // The profile is const and is handed over as a copy that may be written to.
        Bytes copy = profile;
        EXPECT_TRUE(manager.GetPrinterData()->SetProfileDevModeW(DevModeOf(copy)));
        manager.GetPrinterData()->DevModeChanged();
        // While the sheet is open the policy's 2 overrides the 1 of the profile.
        EXPECT_EQ(FindBlock<PD_MAIN>(manager.GetPrinterData()->GetDevModeW())->wPagesPerSheet, 2) << "forced";
        return BYTE{};
    };
    Answer({Press(OK_BUTTON)});
    EXPECT_EQ(host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(output), PREFERENCES), CPSUI_OK);
    // The policy's value is not taken for the user's choice: the output holds the 1 that the
    // profile brought.
    EXPECT_EQ(FindBlock<PD_MAIN>(DevModeOf(output))->wPagesPerSheet, 1);
}

TEST_F(Sheet, ReportsSettingsOnlyOfUsersWhoAgree) {
    constexpr char HOST[] = "reports.example", PROPERTY[] = "standard";
    const std::string certificateFile = m_folder / "certificate.pem";
    WebServer server(200, HOST, certificateFile);
    // Leads requests for the reports' host at port 443 to the test's own server, whose certificate
    // is made out to that name.
    host::RouteHttp(HOST, 443, server.GetPort(), certificateFile);
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Velmora\\DuRerevo");
    // The size of the array counts the terminating null, which a REG_SZ value should contain.
    RegSetValueExA(hKey.get(), "UsageReportHost", 0, REG_SZ, reinterpret_cast<const BYTE*>(HOST), sizeof HOST);
    RegSetValueExA(hKey.get(), "UsageReportProperty", 0, REG_SZ, reinterpret_cast<const BYTE*>(PROPERTY), sizeof PROPERTY);
    m_pScript->controlSets = {{.dwPageID = 3, .nOrder = 1, .szTitle = u"Only"}};

    constexpr SIZE_T REPORT = 8;   // events
    // Opening sends 8 events and OK another 8: 16 for OK, 8 for Cancel, and none from a user who
    // doesn't agree, even with OK.
    for (const auto& [bAgreed, nButton, nEvents] : {std::tuple{1, OK_BUTTON, 2 * REPORT}, {1, CANCEL_BUTTON, REPORT}, {0, OK_BUTTON, 0}}) {
        Bytes settings = Merge({}), output(DEVMODEW_FULL_SIZE);
        PD_MAIN* const pMain = FindBlock<PD_MAIN>(DevModeOf(settings));
        pMain->bUsageReport1 = TRUE;
        // The first flag stays on throughout, so the second alone makes the difference between the
        // cases.
        pMain->bUsageReport2 = static_cast<BYTE>(bAgreed);
        Answer({Press(nButton)});
        host::OpenSheet(GetDriver(), nullptr, COLOUR, DevModeOf(settings), DevModeOf(output), PREFERENCES | DM_MODIFY);
        const std::vector<std::string> reports = server.TakeRequests();
        ASSERT_EQ(reports.size(), nEvents);
        // The events of loading come first: 0 to 7 are Load, 8 to 15 are Save.
        for (SIZE_T i = 0; i < nEvents; ++i) EXPECT_NE(reports[i].find(i < REPORT ? "&ea=Load%20" : "&ea=Save%20"), std::string::npos);
    }
}

}   // namespace
