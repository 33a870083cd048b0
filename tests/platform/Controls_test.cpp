/*
 * Drives the host's controls by messages and by the pointer, and checks them through their state,
 * the notifications that ControlTest collects, and the pixels they draw. The controls run from
 * buttons, edits and lists to tabs and tooltips. Tests take the collected notifications after a
 * step, to separate what a person does, which is told, from what a program sets by message, which
 * often isn't.
 */
#include <algorithm>
#include "platform/graphics.h"
#include "tests/platform/ControlTest.h"

namespace {

using Lines = std::vector<const WCHAR*>;

// One row for each kind of list, so the same steps run on both. add, choose and get have to be the
// matching messages of className.
struct Choice {
    const char* name;
    const WCHAR* className;
    DWORD style;
    UINT add, choose, get;   // messages
    int told;
};

class ChoiceTest : public ControlTest, public testing::WithParamInterface<Choice> {};

TEST_P(ChoiceTest, IsToldOfAPersonsDoingOnly) {
    const Choice& choice = GetParam();
    const HWND control = Make(choice.className, choice.style);
    for (const WCHAR* line : Lines{u"alpha", u"beta", u"gamma"}) SendMessageW(control, choice.add, 0, reinterpret_cast<LPARAM>(line));
    SendMessageW(control, choice.choose, 1, 0);
    EXPECT_EQ(SendMessageW(control, choice.get, 0, 0), 1);
    EXPECT_TRUE(TakeTold().empty());
    PressKey(control, VK_DOWN);
    EXPECT_EQ(SendMessageW(control, choice.get, 0, 0), 2);
    EXPECT_EQ(TakeTold(), (std::vector<Told>{{1, choice.told}}));
    // Goes to the row that begins with the letter, alpha at 0, and is told once like the arrow
    // key.
    TypeText(control, u"a");
    EXPECT_EQ(SendMessageW(control, choice.get, 0, 0), 0);
    EXPECT_EQ(TakeTold().size(), 1u);
}

INSTANTIATE_TEST_SUITE_P(
    Lists, ChoiceTest,
    testing::Values(Choice{"ComboBox", u"COMBOBOX", CBS_DROPDOWNLIST, CB_ADDSTRING, CB_SETCURSEL, CB_GETCURSEL, CBN_SELCHANGE},
                    Choice{"ListBox", u"LISTBOX", LBS_NOTIFY, LB_ADDSTRING, LB_SETCURSEL, LB_GETCURSEL, LBN_SELCHANGE}),
    [](const auto& info) { return info.param.name; });

class ControlsTest : public ControlTest {};

TEST_F(ControlsTest, EscapeBringsBackWhatWasChosenWhenTheListOpened) {
    for (const int before : {1, -1}) {
        const HWND control = Make(u"COMBOBOX", CBS_DROPDOWNLIST);
        for (const WCHAR* line : Lines{u"alpha", u"beta", u"gamma"}) SendMessageW(control, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(line));
        SendMessageW(control, CB_SETCURSEL, static_cast<WPARAM>(before), 0);
        // From 1, Down goes to 2 and Escape back to 1, which is told twice. The second round ends
        // with Return, which keeps the 2, with only one notification. From -1 the same steps give
        // 0 and -1, then 0.
        for (const auto& [key, choice, told] : {std::tuple{VK_ESCAPE, before, 2}, {VK_RETURN, before + 1, 1}}) {
            for (const WORD pressed : {VK_F4, VK_DOWN, key}) PressKey(control, pressed);
            EXPECT_EQ(SendMessageW(control, CB_GETCURSEL, 0, 0), choice);
            EXPECT_EQ(TakeTold(), std::vector<Told>(told, {1, CBN_SELCHANGE}));
        }
        DestroyWindow(control);
    }
}

TEST_F(ControlsTest, TheirVersionIsWhatTheHostSays) {
    host::Settings().commonControls = 5;
    const HMODULE module = LoadLibraryW(u"comctl32.dll");
    const auto getVersion =
        reinterpret_cast<HRESULT (*)(DLLVERSIONINFO*)>(reinterpret_cast<void*>(GetProcAddress(module, "DllGetVersion")));
    ASSERT_TRUE(getVersion);
    DLLVERSIONINFO info = {};
    // cbSize is still 0, and DllGetVersion must refuse a structure without its size.
    EXPECT_TRUE(FAILED(getVersion(&info)));
    info.cbSize = sizeof info;
    EXPECT_TRUE(SUCCEEDED(getVersion(&info)));
    EXPECT_EQ(info.dwMajorVersion, 5u);
    FreeLibrary(module);
}

TEST_F(ControlsTest, ACheckBoxChangesByItselfAndTells) {
    const HWND box = Make(u"BUTTON", BS_AUTOCHECKBOX);
    SendMessageW(box, BM_SETCHECK, BST_CHECKED, 0);
    EXPECT_TRUE(TakeTold().empty());
    ClickAt(box, 5, 50);
    EXPECT_EQ(SendMessageW(box, BM_GETCHECK, 0, 0), BST_UNCHECKED);
    PressKey(box, VK_SPACE);
    EXPECT_EQ(SendMessageW(box, BM_GETCHECK, 0, 0), BST_CHECKED);
    // The click and the key are told; the check set by BM_SETCHECK was not.
    EXPECT_EQ(TakeTold(), (std::vector<Told>{{1, BN_CLICKED}, {1, BN_CLICKED}}));
}

TEST_F(ControlsTest, TheFocusIsSeenWhereTheParentShowsThrough) {
    const HWND box = Make(u"BUTTON", BS_AUTOCHECKBOX);
    const HDC hdc = GetDC(box);
    const RECT focus = {40, 0, 60, 20};
    DrawFocusRect(hdc, &focus);
    EXPECT_EQ(GetPixel(hdc, 40, 0), RGB(0, 0, 0));
    ReleaseDC(box, hdc);
}

TEST_F(ControlsTest, AButtonReleasedElsewhereIsNotClicked) {
    const HWND button = Make(u"BUTTON", BS_PUSHBUTTON);
    SendMessageW(button, WM_LBUTTONDOWN, MK_LBUTTON, MAKELONG(5, 5));
    SendMessageW(button, WM_LBUTTONUP, 0, MAKELONG(5, 500));
    EXPECT_TRUE(TakeTold().empty());
}

TEST_F(ControlsTest, ARadioButtonTurnsOffTheOthersOfItsGroup) {
    const DWORD radio = BS_AUTORADIOBUTTON;
    // WS_GROUP starts a group, which makes {1, 2} and {3, 4}. The last click turns off 3 but
    // leaves 1 on. All four lie at the same place, which doesn't matter because ClickAt addresses
    // each directly.
    const HWND buttons[] = {Make(u"BUTTON", radio | WS_GROUP, 1), Make(u"BUTTON", radio, 2), Make(u"BUTTON", radio | WS_GROUP, 3),
                            Make(u"BUTTON", radio, 4)};
    ClickAt(buttons[0], 5, 5);
    ClickAt(buttons[2], 5, 5);
    ClickAt(buttons[3], 5, 5);
    std::vector<LRESULT> checks;
    for (const HWND button : buttons) checks.push_back(SendMessageW(button, BM_GETCHECK, 0, 0));
    EXPECT_EQ(checks, (std::vector<LRESULT>{1, 0, 0, 1}));
}

TEST_F(ControlsTest, ACheckBoxMayStandAtTheRight) {
    const HWND box = Make(u"BUTTON", BS_AUTOCHECKBOX);
    const auto draw = [&] {
        InvalidateRect(m_window, nullptr, TRUE);
        const host::Image image = host::Show(m_window);
        // Row 60 is the middle of the control, which spans 10 to 110. Pixel 16 is 6 in from its
        // left edge at 10, and 203 is 6 in from its last pixel, 209, so the two mirror each other.
        const DWORD* const pRow = &image.pixels[60 * image.width];
        return std::pair(pRow[16], pRow[203]);
    };
    const auto [boxAtLeft, nothingAtRight] = draw();
    SetWindowLongPtrW(box, GWL_EXSTYLE, WS_EX_RIGHT);
    // If both pixels looked the same, the swap checked next would prove nothing.
    EXPECT_NE(boxAtLeft, nothingAtRight);
    EXPECT_EQ(draw(), std::pair(nothingAtRight, boxAtLeft));
}

TEST_F(ControlsTest, AWindowMayBeLaidOutFromTheRight) {
    host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    const auto isDrawn = [&](const RECT& area) {
        const host::Image image = host::Show(m_window);
        for (int y = area.top; y < area.bottom; ++y)
            for (int x = area.left; x < area.right; ++x)
                if (image.pixels[y * image.width + x] != image.pixels[0]) return true;
        return false;
    };
    for (const bool isSetFirst : {false, true}) {
        // Runs both ways: children made before the window is mirrored, and children made in one
        // that already is. They must end at the same place.
        SetWindowLongPtrW(m_window, GWL_EXSTYLE, isSetFirst ? WS_EX_LAYOUTRTL : 0);
        const HWND label = Make(u"STATIC", 0, 1, u"Name", {10, 10, 210, 40}),
                   box = Make(u"BUTTON", BS_AUTOCHECKBOX, 2, u"", {10, 50, 210, 80});
        SetWindowLongPtrW(m_window, GWL_EXSTYLE, WS_EX_LAYOUTRTL);
        // In a window 600 wide, x from 10 to 210 becomes 390 to 590. The text and the box start at
        // the right edge, 590, so nothing may be drawn left of 500.
        EXPECT_FALSE(isDrawn({0, 0, 500, 100})) << isSetFirst;
        EXPECT_TRUE(isDrawn({560, 10, 590, 40})) << "the text " << isSetFirst;
        EXPECT_TRUE(isDrawn({577, 50, 590, 80})) << "the box " << isSetFirst;
        DestroyWindow(label);
        DestroyWindow(box);
    }
}

TEST_F(ControlsTest, AStaticTellsOfClicksWhenAsked) {
    ClickAt(Make(u"STATIC", SS_LEFT, 1), 5, 5);
    ClickAt(Make(u"STATIC", SS_NOTIFY, 2), 5, 5);
    EXPECT_EQ(TakeTold(), (std::vector<Told>{{2, STN_CLICKED}}));
}

TEST_F(ControlsTest, TheLimitOfAnEditBindsTypingAlone) {
    const HWND edit = Make(u"EDIT", ES_AUTOHSCROLL);
    SendMessageW(edit, EM_SETLIMITTEXT, 4, 0);
    // Six characters go in though the limit is 4, and this is told as a change. After that a typed
    // character is refused without a notification.
    SetWindowTextW(edit, u"123456");
    EXPECT_EQ(TakeTold(), (std::vector<Told>{{1, EN_CHANGE}}));
    EXPECT_EQ(TextOf(edit), u"123456");
    TypeText(edit, u"7");
    EXPECT_TRUE(TakeTold().empty());
    SendMessageW(edit, EM_SETSEL, 1, -1);
    // The selection from 1 to the end is replaced by "a", then "b" and "c" fill the text up to 4
    // characters and "d" is refused. That makes three changes.
    TypeText(edit, u"abcd");
    EXPECT_EQ(TextOf(edit), u"1abc");
    EXPECT_EQ(TakeTold().size(), 3u);
    DWORD start = 0, end = 0;
    SendMessageW(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    EXPECT_EQ(start, 4u);
    EXPECT_EQ(end, 4u);
}

TEST_F(ControlsTest, AnEditTakesWhatItsStyleAllows) {
    // \b takes back the character before it, so "a1\bb" leaves "ab". The emoji arrives as two
    // units, yet one \b has to remove both.
    const struct {
        DWORD style;
        std::u16string typed, text;
    } cases[] = {
        {0, u"a1\bb", u"ab"},        {ES_NUMBER, u"a1b2", u"12"}, {ES_READONLY, u"a1", u""},
        {ES_PASSWORD, u"a1", u"a1"}, {0, u"\U0001F600\b", u""},
    };
    for (const auto& [style, typed, text] : cases) {
        const HWND edit = Make(u"EDIT", style);
        TypeText(edit, typed);
        EXPECT_EQ(TextOf(edit), text) << style;
        DestroyWindow(edit);
    }
}

TEST_F(ControlsTest, ADoubleClickSelectsAWord) {
    const HWND edit = Make(u"EDIT", 0, 1, u"first second third");
    // x = 5000 is far beyond the end of the text, so the last word is the one selected, and typing
    // replaces it.
    SendMessageW(edit, WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELONG(5000, 5));
    SendMessageW(edit, WM_LBUTTONUP, 0, MAKELONG(5000, 5));
    TypeText(edit, u"last");
    EXPECT_EQ(TextOf(edit), u"first second last");
}

TEST_F(ControlsTest, AnEditShowsWhatIsLeftOfALongText) {
    host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    const HWND edit = Make(u"EDIT", 0);
    TypeText(edit, u"annabellabob");
    const std::vector<DWORD> before = host::Show(m_window).pixels;
    // The fifty letters are too wide for the 200 pixels of the control. Once they are deleted, the
    // short text has to stand exactly where it stood before.
    TypeText(edit, std::u16string(50, u'm'));
    TypeText(edit, std::u16string(50, VK_BACK));
    EXPECT_TRUE(host::Show(m_window).pixels == before);
}

TEST_F(ControlsTest, AnEditFollowsTextsFromTheRight) {
    host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    host::AddFont({.face = u"Hebrew", .file = "/usr/share/fonts/truetype/noto/NotoSansHebrew-Regular.ttf"});
    const HWND edit = Make(u"EDIT", 0, 1, u"\u05D0\u05D1\u05D2");
    const auto type = [&](const std::u16string& text) {
        TypeText(edit, text);
        return TextOf(edit);
    };
    // Hebrew runs from right to left, so a click at the left edge sets the caret behind the last
    // letter.
    ClickAt(edit, 5, 5);
    EXPECT_EQ(type(u"1"), u"\u05D0\u05D1\u05D21") << "the text ends on the left";
    // Right of the text is its beginning, before the first letter.
    ClickAt(edit, 190, 5);
    EXPECT_EQ(type(u"2"), u"2\u05D0\u05D1\u05D21");
    // Left moves forward in a text from the right: from index 1, after the "2", to 2, past the
    // first letter. Later, Right twice goes back from 3 to 1.
    PressKey(edit, VK_LEFT);
    EXPECT_EQ(type(u"3"), u"2\u05D03\u05D1\u05D21");
    PressKey(edit, VK_RIGHT);
    PressKey(edit, VK_RIGHT);
    EXPECT_EQ(type(u"4"), u"24\u05D03\u05D1\u05D21");
}

TEST_F(ControlsTest, ASortedListBoxTellsThePlace) {
    const HWND list = Make(u"LISTBOX", LBS_SORT | LBS_EXTENDEDSEL | LBS_NOTIFY);
    const auto add = [&](const WCHAR* line) { return SendMessageW(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(line)); };
    EXPECT_EQ(add(u"beta"), 0);
    // Case is ignored: by character codes "Gamma" would come before "beta".
    EXPECT_EQ(add(u"Gamma"), 1);
    EXPECT_EQ(add(u"Alpha"), 0);
    SendMessageW(list, LB_SETITEMDATA, 1, 42);
    // The new row goes before beta, which moves from 1 to 2 and has to take its data along. With
    // four rows, 4 is past the end and gives -1.
    EXPECT_EQ(add(u"alpha 2"), 1);
    EXPECT_EQ(SendMessageW(list, LB_GETITEMDATA, 2, 0), 42);
    EXPECT_EQ(SendMessageW(list, LB_GETITEMDATA, 4, 0), -1);
}

TEST_F(ControlsTest, AListBoxOfManyChoicesAddsRowsWithControlAndRangesWithShift) {
    const HWND list = Make(u"LISTBOX", LBS_EXTENDEDSEL | LBS_NOTIFY);
    for (int line = 0; line < 5; ++line) SendMessageW(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"line"));
    const auto chosen = [&] {
        std::string rows;
        for (int row = 0; row < 5; ++row) rows += SendMessageW(list, LB_GETSEL, row, 0) > 0 ? 'x' : '-';
        return rows;
    };
    SendMessageW(list, LB_SETSEL, TRUE, 0);
    EXPECT_EQ(chosen(), "x----");
    EXPECT_TRUE(TakeTold().empty());
    const auto rowAt = [&](int row) { return row * 16 + 5; };   // without a font, lines have 16 pixels
    // Ctrl adds row 2 and makes it the start for the next range, so Shift at row 4 selects 2 to 4
    // and drops row 0.
    ClickAt(list, 5, rowAt(2), MK_CONTROL);
    EXPECT_EQ(chosen(), "x-x--");
    EXPECT_EQ(SendMessageW(list, LB_GETSELCOUNT, 0, 0), 2);
    ClickAt(list, 5, rowAt(4), MK_SHIFT);
    EXPECT_EQ(chosen(), "--xxx");
    // Ctrl on a selected row takes it out, but the caret still moves there.
    ClickAt(list, 5, rowAt(3), MK_CONTROL);
    EXPECT_EQ(chosen(), "--x-x");
    EXPECT_EQ(SendMessageW(list, LB_GETCARETINDEX, 0, 0), 3);
    ClickAt(list, 5, rowAt(1));
    EXPECT_EQ(chosen(), "-x---");
    EXPECT_EQ(TakeTold(), std::vector<Told>(4, {1, LBN_SELCHANGE}));
}

TEST_F(ControlsTest, AComboBoxKeepsItsChoiceWhenOthersGo) {
    const HWND combo = Make(u"COMBOBOX", CBS_DROPDOWNLIST);
    for (const WCHAR* line : Lines{u"one", u"two", u"three"}) SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(line));
    SendMessageW(combo, CB_SETCURSEL, 2, 0);
    // CB_DELETESTRING returns how many rows are left. "three" moves from 2 to 1 and stays chosen.
    EXPECT_EQ(SendMessageW(combo, CB_DELETESTRING, 0, 0), 2);
    EXPECT_EQ(SendMessageW(combo, CB_GETCURSEL, 0, 0), 1);
    EXPECT_EQ(TextOf(combo), u"three");
    SendMessageW(combo, CB_DELETESTRING, 1, 0);
    EXPECT_EQ(SendMessageW(combo, CB_GETCURSEL, 0, 0), -1);
    EXPECT_EQ(SendMessageW(combo, CB_DELETESTRING, 5, 0), -1);
}

TEST_F(ControlsTest, AComboBoxDropsDownAListToClick) {
    const HWND combo = Make(u"COMBOBOX", CBS_DROPDOWNLIST);
    for (const WCHAR* line : Lines{u"one", u"two", u"three"}) SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(line));
    host::Point(combo, 5, 5, 1);
    // The open list holds the capture, which is how the test gets its handle.
    const HWND list = GetCapture();
    ASSERT_TRUE(IsWindow(list));
    // With lines of 16 pixels, y = 20 falls into row 1.
    host::Point(list, 5, 20, 1);
    EXPECT_EQ(SendMessageW(combo, CB_GETCURSEL, 0, 0), 1);
    EXPECT_EQ(TakeTold(), (std::vector<Told>{{1, CBN_SELCHANGE}}));
    EXPECT_FALSE(IsWindow(list));

    host::Point(combo, 5, 5, 1);
    const HWND again = GetCapture();
    // Coordinates count from the list, so this is above it. The click closes the list and gives
    // the capture back without choosing anything.
    host::Point(again, 5, -40, 1);   // beside it
    EXPECT_FALSE(IsWindow(again));
    EXPECT_EQ(GetCapture(), nullptr);
    EXPECT_TRUE(TakeTold().empty());
}

class TabsTest : public ControlTest {
protected:
    HWND MakeTabs(DWORD style) {
        const HWND tabs = Make(WC_TABCONTROL, style);
        for (int index = 0; index < 3; ++index) {
            TCITEMW item = {};
            item.mask = TCIF_TEXT;
            // pszText isn't const because the same structure also receives texts; inserting only
            // reads it.
            item.pszText = const_cast<WCHAR*>(u"Page");
            SendMessageW(tabs, TCM_INSERTITEMW, index, reinterpret_cast<LPARAM>(&item));
        }
        return tabs;
    }
};

TEST_F(TabsTest, APageThatIsNotReadyStays) {
    const HWND tabs = MakeTabs(0);
    // A non-zero answer to TCN_SELCHANGING forbids the change; other notifications get 0.
    m_answer = [](NMHDR* notification) -> LRESULT { return notification->code == TCN_SELCHANGING; };
    PressKey(tabs, VK_RIGHT);
    EXPECT_EQ(SendMessageW(tabs, TCM_GETCURSEL, 0, 0), 0);
    m_answer = nullptr;
    PressKey(tabs, VK_RIGHT);
    EXPECT_EQ(SendMessageW(tabs, TCM_GETCURSEL, 0, 0), 1);
    EXPECT_EQ(m_told.back().code, static_cast<int>(TCN_SELCHANGE));
}

TEST_F(TabsTest, AVerticalStripIsDrawnByItsOwner) {
    const HWND tabs = MakeTabs(TCS_VERTICAL | TCS_FIXEDWIDTH | TCS_OWNERDRAWFIXED);
    // Each tab is 25 high and 80 wide here, so the third spans 2 * 25 = 50 to 75.
    SendMessageW(tabs, TCM_SETITEMSIZE, 0, MAKELONG(25, 80));
    RECT place = {};
    SendMessageW(tabs, TCM_GETITEMRECT, 2, reinterpret_cast<LPARAM>(&place));
    EXPECT_EQ(place.top, 50);
    EXPECT_EQ(place.right, 80);
    EXPECT_EQ(place.bottom, 75);
    std::vector<std::pair<UINT, UINT>> drawn;
    m_drawn = [&](const DRAWITEMSTRUCT& request) { drawn.push_back({request.itemID, request.itemState & ODS_SELECTED}); };
    // y = 30 lies in the second tab, 25 to 50. UpdateWindow then paints at once instead of waiting
    // for a message loop.
    ClickAt(tabs, 5, 30);
    UpdateWindow(tabs);
    EXPECT_EQ(drawn, (std::vector<std::pair<UINT, UINT>>{{0, 0}, {1, ODS_SELECTED}, {2, 0}}));
}

class ToolTipTest : public ControlTest {
protected:
    HWND MakeToolTip(HWND tool, WCHAR* szText) {
        const HWND tip =
            CreateWindowExW(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, m_window, nullptr, nullptr, nullptr);
        TTTOOLINFOW info = ToolOf(tool);
        info.lpszText = szText;
        SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&info));
        return tip;
    }
    // hwnd and uId identify the tool, so this also serves to ask for its text later. With
    // TTF_IDISHWND uId is the window handle of the tool, and with TTF_SUBCLASS the tip watches its
    // mouse messages itself.
    TTTOOLINFOW ToolOf(HWND tool) const {
        TTTOOLINFOW info = {};
        info.cbSize = sizeof info;
        info.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
        info.hwnd = m_window;
        info.uId = reinterpret_cast<UINT_PTR>(tool);
        return info;
    }
};

TEST_F(ToolTipTest, KeepsItsOwnCopyOfAText) {
    const HWND button = Make(u"BUTTON", 0);
    std::u16string text = u"What it does";
    const HWND tip = MakeToolTip(button, text.data());
    // The caller's text changes after TTM_ADDTOOLW, so the first text can only come from a copy
    // the tip made.
    text = u"gone";
    WCHAR answer[400] = {};
    TTTOOLINFOW info = ToolOf(button);
    info.lpszText = answer;
    EXPECT_TRUE(SendMessageW(tip, TTM_GETTOOLINFOW, 0, reinterpret_cast<LPARAM>(&info)));
    EXPECT_EQ(answer, std::u16string(u"What it does"));
    host::Point(button, 5, 5);
    EXPECT_TRUE(IsWindowVisible(tip));
    EXPECT_EQ(TextOf(tip), u"What it does");
}

TEST_F(ToolTipTest, MayStartAtTheRight) {
    host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    const HWND button = Make(u"BUTTON", 0);
    std::u16string text = u"A longer line\nO";
    const HWND tip = MakeToolTip(button, text.data());
    host::Point(button, 5, 5);
    const auto isLastLineAt = [&](bool isRight) {
        const host::Image image = host::Show(tip);
        // Three quarters down lies the second line, the short "O". The third pixel of the row
        // serves as background, and two pixels at each side are left out.
        const auto row = image.pixels.begin() + image.height * 3 / 4 * image.width, half = row + image.width / 2, margin = row + 2;
        const auto isDrawn = [&](auto first, auto last) { return std::any_of(first, last, [&](DWORD pixel) { return pixel != *margin; }); };
        return isDrawn(isRight ? half : margin, isRight ? row + image.width - 2 : half);
    };
    EXPECT_TRUE(isLastLineAt(false) && !isLastLineAt(true));
    SetWindowLongPtrW(tip, GWL_EXSTYLE, WS_EX_LAYOUTRTL | WS_EX_RIGHT);
    InvalidateRect(tip, nullptr, TRUE);
    EXPECT_TRUE(isLastLineAt(true) && !isLastLineAt(false));
}

TEST_F(ToolTipTest, AsksTheOwnerWhenThePointerRests) {
    const HWND button = Make(u"BUTTON", 0);
    const HWND tip = MakeToolTip(button, LPSTR_TEXTCALLBACKW);
    // Nothing is asked while the tool is added; LPSTR_TEXTCALLBACKW puts that off until the
    // pointer rests on the button.
    EXPECT_TRUE(TakeTold().empty());
    m_answer = [](NMHDR* notification) -> LRESULT {
        if (notification->code == TTN_GETDISPINFOW) reinterpret_cast<NMTTDISPINFOW*>(notification)->lpszText = const_cast<WCHAR*>(u"Asked");
        return 0;
    };
    host::Point(button, 5, 5);
    EXPECT_EQ(TextOf(tip), u"Asked");
    host::Point(button, 6, 6, 1);
    EXPECT_FALSE(IsWindowVisible(tip));
}

}   // namespace
