/*
 * Opens the property sheets of the test module Sheets.dll and plays their user. A function given
 * to host::OnSheet runs while the sheet is open and clicks, types or sends messages;
 * host::OpenSheet returns once the sheet has closed. Meanwhile the module logs what its sheet and
 * pages are told, and the tests compare these notes, in order, with the expected course. The first
 * page is called Basic in the notes, the second More.
 */
#include <thread>
#include "platform/controls.h"
#include "platform/driver.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {

// ID_APPLY and ID_HELP are buttons of the sheet itself, whereas ID_COPIES and ID_STAY are looked
// up on the active page.
constexpr int ID_TABS = 12320, ID_APPLY = 12321, ID_HELP = 9, ID_COPIES = 1002, ID_STAY = 1003;
using Lines = std::vector<std::string>;

class PropertySheetTest : public HostTest {
protected:
    void SetUp() override {
        // This goes first: copy_file makes no folders, so System32 must exist under m_folder
        // before the module is copied there.
        HostTest::SetUp();
        host::AddFont({.face = u"Segoe UI", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
        const std::filesystem::path folder = m_folder / "C/Windows/System32";
        for (const char* name : {"Sheets.dll", "Sheets.dll.res"})
            std::filesystem::copy_file(std::filesystem::path(MODULE_FOLDER) / name, folder / name);
        m_module = LoadLibraryW(u"Sheets.dll");
        // A fatal failure in SetUp keeps the test's body from running with a null module.
        ASSERT_TRUE(m_module);
    }
    void TearDown() override {
        FreeLibrary(m_module);
        // Reading the list also empties it. A test that leaves a sheet unanswered on purpose must
        // therefore read it itself, or this check fails.
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        HostTest::TearDown();
        // Leaks are asked for last, when the module has been freed and the host's own TearDown is
        // done.
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
    // The name chooses one of the module's sheets and is also the prefix of its notes. What the
    // sheet takes over lands in m_out.
    LONG Open(const host::Text& name) { return host::OpenSheet(m_module, nullptr, name, nullptr, &m_out, DM_COPY); }

    // What the module wrote down for one of its sheets.
    static Lines TakeNotes(const std::string& name = "P") {
        // Taking the log empties it, so lines of other sheets are lost here. With the name "P",
        // the line "P: start" becomes "start": the name and the two characters after it are cut
        // off.
        Lines notes;
        for (const host::Text& line : host::TakeLog())
            if (const std::string text = Utf8FromUtf16(line); text.starts_with(name + ": ")) notes.push_back(text.substr(name.size() + 2));
        return notes;
    }
    // The answer changes with the active tab, so ask again after turning a page.
    static HWND GetPage(HWND sheet) { return reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETCURRENTPAGEHWND, 0, 0)); }
    static HWND GetTabs(HWND sheet) { return reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0)); }

    HMODULE m_module = nullptr;
    DEVMODEW m_out = {};
};

TEST_F(PropertySheetTest, OkTakesAllPagesOver) {
    host::OnSheet([](HWND sheet) {
        WCHAR caption[64];
        GetWindowTextW(sheet, caption, 64);
        EXPECT_EQ(host::Text(caption), u"P Printing Preferences");
        host::Type(GetDlgItem(GetPage(sheet), ID_COPIES), u"12");
        host::Choose(GetTabs(sheet), 1);
        host::Click(sheet, ID_HELP);
        host::Click(sheet, IDOK);
    });
    EXPECT_EQ(Open(u"P"), CPSUI_OK);
    EXPECT_EQ(m_out.dmCopies, 12);
    // A page is made when it is first shown, hence More comes after Basic was left. OK asks only
    // the active page for leave, then applies both pages in their order; they are destroyed after
    // the result.
    EXPECT_EQ(TakeNotes(), (Lines{"start", "header", "icon", "Basic made", "Basic active", "Basic leave", "More made", "More active",
                                  "More help", "More leave", "Basic apply finally", "More apply finally", "take over", "result",
                                  "Basic destroyed", "More destroyed", "end"}));
}

TEST_F(PropertySheetTest, APageThatIsNotReadyIsNotLeft) {
    host::OnSheet([](HWND sheet) {
        const HWND page = GetPage(sheet);
        // The first click makes the page refuse to be left, the second one further down lifts that
        // again.
        host::Click(page, ID_STAY);
        host::Choose(GetTabs(sheet), 1);
        EXPECT_EQ(GetPage(sheet), page);
        EXPECT_EQ(SendMessageW(GetTabs(sheet), TCM_GETCURSEL, 0, 0), 0);
        host::Click(sheet, IDOK);
        EXPECT_TRUE(IsWindowVisible(page));
        host::Click(page, ID_STAY);
        host::Click(sheet, IDOK);
    });
    EXPECT_EQ(Open(u"P"), CPSUI_OK);
    // Basic is asked to leave three times: for the tab, for the refused OK and for the OK that
    // works. More was never shown, so it isn't made or applied.
    EXPECT_EQ(TakeNotes(), (Lines{"start", "header", "icon", "Basic made", "Basic active", "Basic leave", "Basic leave", "Basic leave",
                                  "Basic apply finally", "take over", "result", "Basic destroyed", "end"}));
}

TEST_F(PropertySheetTest, KeysWithCtrlTurnThePages) {
    host::OnSheet([](HWND sheet) {
        const HWND copies = GetDlgItem(GetPage(sheet), ID_COPIES);
        // Presses a key while Ctrl, and Shift if wanted, is held, and returns the index of the tab
        // that is active afterwards.
        const auto press = [&](WORD key, bool withShift = false) {
            const auto hold = [&](bool isDown) {
                host::MoveKey(sheet, VK_CONTROL, isDown);
                if (withShift) host::MoveKey(sheet, VK_SHIFT, isDown);
            };
            hold(true);
            // The copies field is hidden while the second page shows, so the key then goes to the
            // sheet.
            host::Press(IsWindowVisible(copies) ? copies : sheet, key);
            hold(false);
            return SendMessageW(GetTabs(sheet), TCM_GETCURSEL, 0, 0);
        };
        EXPECT_EQ(press(VK_TAB), 1);
        EXPECT_EQ(press(VK_TAB), 0) << "the last page is followed by the first";
        EXPECT_EQ(press(VK_NEXT), 1);
        EXPECT_EQ(press(VK_PRIOR), 0);
        // Going backwards from the first page wraps as well: from 0 to the last page, 1.
        EXPECT_EQ(press(VK_TAB, true), 1);
        EXPECT_TRUE(IsWindowVisible(GetPage(sheet)) && !IsWindowVisible(copies));
        host::Click(sheet, IDCANCEL);
    });
    Open(u"P");
}

TEST_F(PropertySheetTest, ApplyKeepsTheSheetOpen) {
    host::OnSheet([](HWND sheet) {
        const HWND apply = GetDlgItem(sheet, ID_APPLY);
        EXPECT_FALSE(IsWindowEnabled(apply));
        host::Type(GetDlgItem(GetPage(sheet), ID_COPIES), u"3");
        EXPECT_TRUE(IsWindowEnabled(apply));
        host::Click(sheet, ID_APPLY);
        EXPECT_FALSE(IsWindowEnabled(apply));
        host::Click(sheet, IDCANCEL);
    });
    // Cancel after Apply still returns CPSUI_CANCEL, but the 3 copies applied before stay in
    // m_out.
    EXPECT_EQ(Open(u"P"), CPSUI_CANCEL);
    EXPECT_EQ(m_out.dmCopies, 3);
    // Apply makes the page leave and become active again, without the "finally" that OK gives. The
    // later Cancel resets it.
    EXPECT_EQ(TakeNotes(), (Lines{"start", "header", "icon", "Basic made", "Basic active", "Basic leave", "Basic apply", "take over",
                                  "result", "Basic active", "Basic reset", "cancelled", "Basic destroyed", "end"}));
}

TEST_F(PropertySheetTest, WaysToCancel) {
    const Lines cancelled = {"start", "header", "icon", "More made", "More active", "More reset", "cancelled", "More destroyed", "end"};
    const std::function<void(HWND)> ways[] = {
        host::Close,
        [](HWND sheet) { host::Press(GetDlgItem(GetPage(sheet), ID_COPIES), VK_ESCAPE); },
        [](HWND) { PostQuitMessage(0); },
    };
    for (const auto& way : ways) {
        host::OnSheet(way);
        EXPECT_EQ(Open(u"Second"), CPSUI_CANCEL);   // opens on its second page
        EXPECT_EQ(TakeNotes("Second"), cancelled);
        // A quit message may still wait in this thread's queue after the last way; left there, it
        // could end the next sheet.
        MSG message;
        PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE);
    }
    // With nobody to play the user, the sheet is cancelled and noted as unanswered.
    host::OnSheet(nullptr);
    EXPECT_EQ(Open(u"Second"), CPSUI_CANCEL);
    EXPECT_EQ(host::Unanswered().size(), 1u);
}

TEST_F(PropertySheetTest, ModulesMayWantNoSheet) {
    EXPECT_EQ(Open(u"Refusing"), 0);
    EXPECT_EQ(Open(u"Quitting"), CPSUI_CANCEL);
    MSG message;
    // The quit that ended the second sheet must not stay behind in the caller's queue.
    EXPECT_FALSE(PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(host::OpenDeviceSheet(m_module, nullptr, u"P"), -1);
}

TEST_F(PropertySheetTest, CommandsOfAddedControlsReachTheActivePage) {
    host::OnSheet([](HWND sheet) {
        const HWND added = CreateWindowExW(0, u"BUTTON", u"About...", WS_CHILD | WS_VISIBLE, 7, 7, 20, 20, sheet,
                                           reinterpret_cast<HANDLE>(std::intptr_t{30000}), nullptr, nullptr);
        // The low word is the control's ID, and the zero high word is BN_CLICKED.
        SendMessageW(sheet, WM_COMMAND, 30000, reinterpret_cast<LPARAM>(added));
        host::Click(sheet, IDCANCEL);
    });
    Open(u"P");
    // Notes 0 to 4 are start, header, icon, Basic made and Basic active, so the command is number
    // 5.
    EXPECT_EQ(TakeNotes()[5], "Basic gets the command of another control");
}

TEST_F(PropertySheetTest, TabsAtTheSideMakeTheSheetWider) {
    host::OnSheet([](HWND sheet) {
        const auto getPlace = [](HWND hwnd) {
            RECT place;
            GetWindowRect(hwnd, &place);
            return place;
        };
        const auto getWidth = [](const RECT& place) { return place.right - place.left; };
        const HWND tabs = GetTabs(sheet), page = GetPage(sheet), ok = GetDlgItem(sheet, IDOK);
        const RECT before = getPlace(page), sheetBefore = getPlace(sheet), okBefore = getPlace(ok);
        // Four horizontal units are one average character width. Here that is 6 pixels: 240 / 4 *
        // 6 = 360.
        EXPECT_EQ(getWidth(before), 360);   // 240 dialog units
        SetWindowLongPtrW(tabs, GWL_STYLE, GetWindowLongPtrW(tabs, GWL_STYLE) | TCS_VERTICAL | TCS_FIXEDWIDTH);
        // The item size is 40 wide and 122 high. With vertical tabs the height lies across the
        // sheet, so the 122 is what the page and the buttons move by.
        SendMessageW(tabs, TCM_SETITEMSIZE, 0, MAKELONG(40, 122));
        // Sent after both changes, since the new layout depends on the style and the item size
        // together.
        SendMessageW(sheet, PSM_RECALCPAGESIZES, 0, 0);
        EXPECT_EQ(getWidth(getPlace(page)), 360);
        EXPECT_EQ(getPlace(page).left, before.left + 122);
        EXPECT_EQ(getWidth(getPlace(sheet)), getWidth(sheetBefore) + 122);
        EXPECT_EQ(getPlace(ok).left, okBefore.left + 122);
        host::Click(sheet, IDCANCEL);
    });
    Open(u"P");
}

TEST_F(PropertySheetTest, EachThreadHasItsSheet) {
    host::OnSheet([](HWND sheet) { host::Click(sheet, IDOK); });
    const auto open = [this](const host::Text& name) {
        // No output is passed, because both threads would write to the same m_out.
        for (int n = 0; n < 5; ++n) EXPECT_EQ(host::OpenSheet(m_module, nullptr, name, nullptr, nullptr, DM_COPY), CPSUI_OK);
    };
    std::thread other(open, u"Other");
    open(u"P");
    other.join();
    std::map<std::string, int> counts;
    // The lines of the two threads can mix in any order, so they are counted, not compared as a
    // sequence. The join above makes sure that all have been written.
    for (const host::Text& line : host::TakeLog()) ++counts[Utf8FromUtf16(line)];
    for (const char* note : {"P: result", "Other: result", "P: end", "Other: end"}) EXPECT_EQ(counts[note], 5) << note;
}

}   // namespace
