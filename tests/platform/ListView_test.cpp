/*
 * Drives a list view by messages, keys and clicks, and checks its rows as well as the
 * notifications that its parent receives. MakeList fills the list and keeps it in m_list, which
 * the other helpers use, so it has to run first. Tests read the collected notifications with
 * TakeTold, or answer them through m_answer and m_drawn while the list is still at work. Sorting
 * is the special case: its callbacks send messages back to the list in the middle of the sort.
 */
#include <algorithm>
#include "tests/platform/ControlTest.h"

namespace {

class ListViewTest : public ControlTest {
protected:
    // Filling the list causes notifications too; they are taken away at the end, so that a test
    // sees only what it causes itself.
    HWND MakeList(DWORD style = LVS_REPORT, const std::vector<std::u16string>& rows = {u"beta", u"alpha", u"gamma"}) {
        m_list = Make(WC_LISTVIEW, style);
        for (int column = 0; column < 2; ++column) {
            LVCOLUMNW heading = {};
            heading.mask = LVCF_WIDTH | LVCF_TEXT;
            heading.cx = 80;
            heading.pszText = const_cast<WCHAR*>(u"Heading");
            SendMessageW(m_list, LVM_INSERTCOLUMNW, column, reinterpret_cast<LPARAM>(&heading));
        }
        for (const std::u16string& row : rows) Add(const_cast<WCHAR*>(row.c_str()));
        TakeTold();
        return m_list;
    }
    void Add(WCHAR* szText) {
        LVITEMW item = {};
        item.mask = LVIF_TEXT | LVIF_PARAM;
        // The current count is the index after the last row, so rows keep the order in which they
        // are added.
        item.iItem = static_cast<int>(SendMessageW(m_list, LVM_GETITEMCOUNT, 0, 0));
        // The data starts at 100, so it cannot be mistaken for a row number.
        item.lParam = 100 + item.iItem;
        item.pszText = szText;
        SendMessageW(m_list, LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
    }
    std::u16string At(int row, int column = 0) const {
        WCHAR text[100] = {};
        LVITEMW item = {};
        item.iSubItem = column;
        item.pszText = text;
        item.cchTextMax = 100;
        SendMessageW(m_list, LVM_GETITEMTEXTW, row, reinterpret_cast<LPARAM>(&item));
        return text;
    }
    // Only the bits in the mask change. Row -1 applies the change to all rows.
    void SetState(int row, UINT state, UINT mask) {
        LVITEMW item = {};
        item.state = state;
        item.stateMask = mask;
        SendMessageW(m_list, LVM_SETITEMSTATE, row, reinterpret_cast<LPARAM>(&item));
    }
    // Writes one character for each row, 'x' for a selected one: "--x" means that the last of
    // three is selected.
    std::string Selected() const {
        std::string rows(static_cast<std::size_t>(SendMessageW(m_list, LVM_GETITEMCOUNT, 0, 0)), '-');
        // The search begins after the given row, so -1 starts at row 0 and each hit is the start
        // of the next search. The result -1 ends the loop.
        for (LRESULT row = -1; (row = SendMessageW(m_list, LVM_GETNEXTITEM, row, LVNI_SELECTED)) >= 0;) rows[row] = 'x';
        return rows;
    }
    int RowTop(int row) const {
        RECT header = {};
        GetClientRect(reinterpret_cast<HWND>(SendMessageW(m_list, LVM_GETHEADER, 0, 0)), &header);
        // The 5 moves the point inside the row: row 1 is hit 25 pixels below the heading.
        return header.bottom + row * 20 + 5;   // without a font, lines have 16 pixels
    }
    HWND m_list = nullptr;
};

TEST_F(ListViewTest, TellsOnceForEachRowThatChanges) {
    MakeList(LVS_REPORT | LVS_SINGLESEL);
    SetState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    // Two bits change in one row, and that makes one notification.
    EXPECT_EQ(TakeTold().size(), 1u);
    // The row is selected already, so nothing changes and nothing is told.
    SetState(0, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_TRUE(TakeTold().empty());
    SetState(2, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    // With single selection, row 0 loses its state as row 2 gains it: two rows, two notifications.
    EXPECT_EQ(TakeTold(), std::vector<Told>(2, {1, static_cast<int>(LVN_ITEMCHANGED)}));
    EXPECT_EQ(Selected(), "--x");
    // The key moves selection and focus from row 2 to row 1, so again two rows change.
    PressKey(m_list, VK_UP);
    EXPECT_EQ(TakeTold().size(), 2u);
    EXPECT_EQ(SendMessageW(m_list, LVM_GETNEXTITEM, -1, LVNI_SELECTED | LVNI_FOCUSED), 1);
    SetState(-1, 0, LVIS_SELECTED | LVIS_FOCUSED);
    EXPECT_EQ(Selected(), "---");
}

TEST_F(ListViewTest, AClickChoosesTheRowAndTells) {
    MakeList();
    ClickAt(m_list, 5, RowTop(1));
    EXPECT_EQ(Selected(), "-x-");
    // The click is told last, after the changes of selection that it causes.
    EXPECT_EQ(m_told.back(), (Told{1, static_cast<int>(NM_CLICK)}));
    // With the control key the row joins the selection instead of replacing it.
    ClickAt(m_list, 5, RowTop(2), MK_CONTROL);
    EXPECT_EQ(SendMessageW(m_list, LVM_GETSELECTEDCOUNT, 0, 0), 2);
    LVHITTESTINFO test = {};
    test.pt = {5, RowTop(2)};
    EXPECT_EQ(SendMessageW(m_list, LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&test)), 2);
    // Row 3 would lie just below the last row, where no item is hit.
    test.pt = {5, RowTop(3)};
    EXPECT_EQ(SendMessageW(m_list, LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&test)), -1);
}

TEST_F(ListViewTest, AsksForTextsAtEveryRead) {
    MakeList(LVS_REPORT, {});
    // This is a marker and not a text: the list stores nothing and asks its parent whenever it
    // needs the text.
    Add(LPSTR_TEXTCALLBACKW);
    int asked = 0;
    m_answer = [&](NMHDR* notification) -> LRESULT {
        if (notification->code != LVN_GETDISPINFOW) return 0;
        auto& item = reinterpret_cast<NMLVDISPINFOW*>(notification)->item;
        // The answer counts the requests, so a text that the list had kept from an earlier read
        // would show as a repeated digit.
        item.pszText[0] = static_cast<WCHAR>(u'0' + ++asked);
        return item.lParam;
    };
    EXPECT_EQ(At(0), u"1");
    EXPECT_EQ(At(0), u"2");
    UpdateWindow(m_list);
    // Painting needs the text once more, after the two reads.
    EXPECT_EQ(asked, 3);
}

// The comparing functions are plain functions without a place for the window, so the list has to
// be put here before it is sorted.
HWND g_sorted = nullptr;

std::u16string TextOfRow(int row) {
    WCHAR text[100] = {};
    LVITEMW item = {};
    item.pszText = text;
    item.cchTextMax = 100;
    SendMessageW(g_sorted, LVM_GETITEMTEXTW, row, reinterpret_cast<LPARAM>(&item));
    return text;
}
// Finds the row that holds the data at this moment; the search starts before the first row.
int FindByData(LPARAM data) {
    LVFINDINFOW wanted = {};
    wanted.flags = LVFI_PARAM;
    wanted.lParam = data;
    return static_cast<int>(SendMessageW(g_sorted, LVM_FINDITEMW, -1, reinterpret_cast<LPARAM>(&wanted)));
}
// Takes row numbers, as LVM_SORTITEMSEX passes them. The sign comes from the message's wParam, and
// -1 turns the order round.
int CompareRows(LPARAM left, LPARAM right, LPARAM sign) {
    return static_cast<int>(sign) * TextOfRow(static_cast<int>(left)).compare(TextOfRow(static_cast<int>(right)));
}
// LVM_SORTITEMS passes the items' data, which is first turned into rows. For this the list must
// still find its items while the sort runs.
int CompareData(LPARAM left, LPARAM right, LPARAM sign) { return CompareRows(FindByData(left), FindByData(right), sign); }
// Calls the left item smaller whichever way round a pair is given, so no order can satisfy it.
int ContradictItself(LPARAM, LPARAM, LPARAM) { return -1; }

// Whoever compares asks the list for its texts while it is sorted.
TEST_F(ListViewTest, SortsByDataOrByRow) {
    const struct {
        UINT message;
        PFNCOMPARE compare;
        int sign;
        std::u16string order;
    } cases[] = {
        {LVM_SORTITEMS, CompareData, 1, u"abcd"}, {LVM_SORTITEMS, CompareData, -1, u"dcba"}, {LVM_SORTITEMSEX, CompareRows, 1, u"abcd"}};
    for (const auto& [message, compare, sign, order] : cases) {
        g_sorted = MakeList(LVS_REPORT, {u"b", u"d", u"a", u"c"});
        // Row 1 is "d". The selection has to travel with it, to row 3 in "abcd" and to row 0 in
        // "dcba".
        SetState(1, LVIS_SELECTED, LVIS_SELECTED);
        SendMessageW(m_list, message, sign, reinterpret_cast<LPARAM>(compare));
        std::u16string sorted;
        for (int row = 0; row < 4; ++row) sorted += At(row);
        EXPECT_EQ(sorted, order);
        EXPECT_EQ(At(static_cast<int>(Selected().find('x'))), u"d");
        DestroyWindow(m_list);
    }
}

TEST_F(ListViewTest, SurvivesAnswersThatContradictEachOther) {
    MakeList(LVS_REPORT, std::vector<std::u16string>(100, u"row"));
    SendMessageW(m_list, LVM_SORTITEMS, 0, reinterpret_cast<LPARAM>(ContradictItself));
    // A sort that trusts its comparisons could run past the end here; the list must come out with
    // all its rows.
    EXPECT_EQ(SendMessageW(m_list, LVM_GETITEMCOUNT, 0, 0), 100);
}

TEST_F(ListViewTest, AHeadingTellsItsColumnAndKeepsItsSortMark) {
    MakeList();
    int column = -1;
    m_answer = [&](NMHDR* notification) -> LRESULT {
        if (notification->code == LVN_COLUMNCLICK) column = reinterpret_cast<const NMLISTVIEW*>(notification)->iSubItem;
        return 0;
    };
    const auto header = reinterpret_cast<HWND>(SendMessageW(m_list, LVM_GETHEADER, 0, 0));
    // The columns are 80 wide, so x = 120 falls into the second one, index 1.
    ClickAt(header, 120, 5);
    EXPECT_EQ(column, 1);
    EXPECT_EQ(SendMessageW(header, HDM_GETITEMCOUNT, 0, 0), 2);
    HDITEMW item = {};
    item.mask = HDI_FORMAT;
    item.fmt = HDF_SORTDOWN;
    EXPECT_TRUE(SendMessageW(header, HDM_SETITEMW, 1, reinterpret_cast<LPARAM>(&item)));
    // Cleared so that the value checked below must come from the heading and not from the line
    // above.
    item.fmt = 0;
    SendMessageW(header, HDM_GETITEMW, 1, reinterpret_cast<LPARAM>(&item));
    EXPECT_EQ(item.fmt, HDF_SORTDOWN);
    EXPECT_FALSE(SendMessageW(header, HDM_GETITEMW, 2, reinterpret_cast<LPARAM>(&item)));
}

TEST_F(ListViewTest, RowsDrawnByTheOwnerComeWithEveryPaint) {
    MakeList(LVS_REPORT | LVS_OWNERDRAWFIXED | LVS_SINGLESEL);
    std::vector<UINT> states;
    m_drawn = [&](const DRAWITEMSTRUCT& request) {
        EXPECT_EQ(request.CtlType, ODT_LISTVIEW);
        EXPECT_EQ(request.itemAction, ODA_DRAWENTIRE);
        states.push_back(request.itemState & ODS_SELECTED);
    };
    SetState(1, LVIS_SELECTED, LVIS_SELECTED);
    UpdateWindow(m_list);
    // The list was never painted before, so one update asks for the three rows from top to bottom,
    // and only the middle one is marked as selected.
    EXPECT_EQ(states, (std::vector<UINT>{0, ODS_SELECTED, 0}));
}

}   // namespace
