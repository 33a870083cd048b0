// Rows of several columns under headings that sort them.
#include <algorithm>
#include <list>
#include <numeric>
#include <string>
#include <utility>
#include <vector>
#include "platform/base/CodePages.h"
#include "platform/windows/controls/Header.h"
#include "platform/windows/controls/ImageList.h"
#include "platform/windows/controls/RowsControl.h"

namespace platform {

namespace {

// Message numbers from LVM_FIRST up to, but not including, LVM_END go to OnListMessage, and the
// base class doesn't see them.
constexpr UINT LVM_FIRST = 0x1000, LVM_END = 0x1100;
// ALL_ROWS is the index by which SetStates addresses the whole list at once. The margins are
// pixels at 96 dpi and go through Scale before use.
constexpr int ALL_ROWS = -1, CELL_MARGIN = 6, PICTURE_MARGIN = 3;

// Keeps the rows itself, while the columns live in a child header window that is asked for their
// widths whenever something is measured or painted. Changes to columns, size or font run through
// ColumnsChanged, which sets the side bar's range and then places the header. State changes end in
// ChangeState, which tells the parent.
class ListView : public RowsControl {
public:
    ~ListView() override { ImageList_Destroy(m_images); }

protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    void OnPress(POINT point, HeldKeys keys) override;
    void OnMove(POINT point, bool isPressed) override;
    void OnRowPress(int row, POINT point, HeldKeys keys) override;
    void OnRelease(POINT point) override;

    int GetRowCount() const override { return static_cast<int>(m_rows.size()); }
    int GetRowHeight() const override;
    RECT GetRowsPlace() const override;
    bool MayScroll() const override { return !Has(LVS_NOSCROLL); }
    std::u16string GetRowText(int row) const override { return GetText(row, 0); }
    void PaintRow(const Painter& painter, int row, const RECT& place) override;
    bool HasManyChosen() const override { return !Has(LVS_SINGLESEL); }
    // Indexes without a check, so the row must exist.
    bool IsChosen(int row) const override { return m_rows[row].state & LVIS_SELECTED; }
    // Both bits stand in the mask, so a false clears its bit. Other rows are left alone; giving up
    // their selection or focus is the work of SetStates.
    void SetRowState(int row, bool isChosen, bool hasCaret) override {
        ChangeState(row, (isChosen ? LVIS_SELECTED : 0) | (hasCaret ? LVIS_FOCUSED : 0), LVIS_SELECTED | LVIS_FOCUSED);
    }

private:
    // A cell either holds its text or notes that the parent must be asked for it at each reading.
    struct Cell {
        std::u16string text;
        bool asksParent = false;

        // LPSTR_TEXTCALLBACKW is a marker and no readable address, so it is compared as a pointer
        // before anything reads the text. Null gives an empty text.
        void Set(const WCHAR* szText) {
            asksParent = szText == LPSTR_TEXTCALLBACKW;
            text = asksParent || !szText ? u"" : szText;
        }
    };
    // There may be fewer cells than columns: Apply adds them when a text arrives, and GetText
    // answers with an empty text for those not there. The data is the application's own value,
    // given back in notifications and to its sorting callback.
    struct Row {
        std::vector<Cell> cells;
        int image = 0;
        LPARAM data = 0;
        UINT state = 0;
    };
    // The index is unsigned, so a negative one cast to WPARAM becomes huge and fails the same
    // comparison. The pointer holds only until rows are inserted, sorted or deleted.
    Row* Find(WPARAM row) { return row < m_rows.size() ? &m_rows[row] : nullptr; }

    LRESULT OnListMessage(UINT uMessage, WPARAM wParam, LPARAM lParam);
    LRESULT OnHeader(const NMHEADERW& notification);
    // Usable only after MakeHeader has run, as the result is dereferenced at once.
    Header& GetHeader() const { return *static_cast<Header*>(FindControl(m_hwndHeader)); }
    void MakeHeader();
    void PlaceHeader();
    LRESULT InsertColumn(int index, const LVCOLUMNW& column);
    int GetColumnsWidth() const;
    // Columns of 200 and 150 in a client area 300 wide need the bar, since 350 > 300; at 350 wide
    // they don't.
    bool NeedsSideBar() const { return MayScroll() && GetColumnsWidth() > GetClient().right; }
    RECT GetSideBarPlace() const;
    void ColumnsChanged();

    LRESULT Insert(const LVITEMW& item);
    LRESULT InsertAnsi(const LVITEMA& item);
    LRESULT Set(const LVITEMW& item);
    LRESULT SetText(WPARAM row, const LVITEMW& item);
    void Apply(Row& row, const LVITEMW& item);
    std::u16string GetText(int row, int column) const;
    LRESULT DeleteAll();

    LRESULT SetStates(int row, UINT state, UINT mask);
    void ChangeState(int row, UINT state, UINT mask);
    LRESULT FindNext(int after, UINT state) const;
    LRESULT FindRow(int after, const LVFINDINFOW& wanted) const;
    LRESULT HitTest(LVHITTESTINFO& test) const;
    template<class Compare>
    LRESULT Sort(Compare isBefore);

    COLORREF GetGround(int row) const;
    void PaintCells(const Painter& painter, int row, const RECT& place);

    // In the order shown; a row's place here is the item index that applications use.
    std::vector<Row> m_rows;
    HWND m_hwndHeader = nullptr;
    HIMAGELIST m_images = nullptr;   // destroyed with the list
    HWND m_hwndToolTip = nullptr;
    DWORD m_extendedStyle = 0;
    DWORD m_iconSpacing = 0;
    // Which kind of press is under way. OnPress and OnRowPress set them, OnRelease clears them.
    bool m_isRowPressed = false, m_isSideBarPressed = false;
    // Lies on its side, so GetTop is the number of pixels scrolled to the right. Header, cells and
    // vertical grid lines all subtract it and must keep doing so together.
    ScrollBar m_sideBar{ScrollBar::Direction::Horizontal, 20};
};

const RegisterControlClass g_class{WC_LISTVIEW, ControlProcedure<ListView>};

LRESULT ListView::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_CREATE:
            // The header comes before the base class handles the message, because placing rows and
            // counting columns both need its window.
            MakeHeader();
            break;
        case WM_SETFONT:
            // The header gets the font first. Then the case goes on as for a new size, since the
            // line height decides the header's height.
            SendMessageW(m_hwndHeader, WM_SETFONT, wParam, lParam);
            [[fallthrough]];
        case WM_SIZE: {
            // The base class goes first, so that ColumnsChanged works with the new font or size;
            // its result is still what the sender gets.
            const LRESULT result = RowsControl::OnMessage(uMessage, wParam, lParam);
            return ColumnsChanged(), result;
        }
        case WM_NOTIFY:
            // Notifications of other children go on to the base class.
            if (reinterpret_cast<const NMHDR*>(lParam)->hwndFrom != m_hwndHeader) break;
            return OnHeader(*reinterpret_cast<const NMHEADERW*>(lParam));
    }
    return uMessage >= LVM_FIRST && uMessage < LVM_END ? OnListMessage(uMessage, wParam, lParam)
                                                       : RowsControl::OnMessage(uMessage, wParam, lParam);
}

LRESULT ListView::OnListMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    // Means something only in the cases whose lParam points to an LVITEMW; the others cast lParam
    // for themselves.
    auto* const item = reinterpret_cast<LVITEMW*>(lParam);
    switch (uMessage) {
        case LVM_INSERTCOLUMNW:
            return InsertColumn(static_cast<int>(wParam), *reinterpret_cast<const LVCOLUMNW*>(lParam));
        case LVM_INSERTITEMW:
            return Insert(*item);
        case LVM_INSERTITEMA:
            return InsertAnsi(*reinterpret_cast<const LVITEMA*>(lParam));
        case LVM_SETITEMW:
            return Set(*item);
        case LVM_SETITEMTEXTW:
            return SetText(wParam, *item);
        case LVM_GETITEMTEXTW:
            return CopyText(GetText(static_cast<int>(wParam), item->iSubItem), item->pszText, item->cchTextMax);
        case LVM_GETITEMTEXTA: {
            const auto& target = *reinterpret_cast<const LVITEMA*>(lParam);
            return CopyText(ToAnsi(GetText(static_cast<int>(wParam), target.iSubItem)), target.pszText, target.cchTextMax);
        }
        case LVM_GETITEMCOUNT:
            return GetRowCount();
        case LVM_DELETEALLITEMS:
            return DeleteAll();
        case LVM_SETITEMSTATE:
            return SetStates(static_cast<int>(wParam), item->state, item->stateMask);
        case LVM_GETNEXTITEM:
            // LVNI_FOCUSED and LVNI_SELECTED have the same values as the LVIS bits, so they can be
            // compared with a row's state directly. With neither given, the next row matches
            // whatever its state.
            return FindNext(static_cast<int>(wParam), LOWORD(lParam) & (LVNI_FOCUSED | LVNI_SELECTED));
        case LVM_GETSELECTEDCOUNT:
            return std::count_if(m_rows.begin(), m_rows.end(), [](const Row& row) { return row.state & LVIS_SELECTED; });
        case LVM_FINDITEMW:
            return FindRow(static_cast<int>(wParam), *reinterpret_cast<const LVFINDINFOW*>(lParam));
        case LVM_HITTEST:
            return HitTest(*reinterpret_cast<LVHITTESTINFO*>(lParam));
        // The callback gets the data of two rows, and wParam as the application's own value. Below
        // zero means that the left one comes first.
        case LVM_SORTITEMS: {
            const auto compare = reinterpret_cast<PFNCOMPARE>(lParam);
            return Sort(
                [=, this](int left, int right) { return compare(m_rows[left].data, m_rows[right].data, static_cast<LPARAM>(wParam)) < 0; });
        }
        // As above, but the callback gets indices, which count in the order before sorting.
        case LVM_SORTITEMSEX: {
            const auto compare = reinterpret_cast<PFNCOMPARE>(lParam);
            return Sort([=](int left, int right) { return compare(left, right, static_cast<LPARAM>(wParam)) < 0; });
        }
        case LVM_SETIMAGELIST: {
            // Rows show small pictures only, so lists for other sizes are turned down and stay
            // with the caller.
            if (wParam != LVSIL_SMALL) return 0;
            // The previous list goes back to the caller, who has to destroy it; the destructor
            // takes care only of the one held last.
            const HIMAGELIST previous = std::exchange(m_images, reinterpret_cast<HIMAGELIST>(lParam));
            return RowsChanged(), reinterpret_cast<LRESULT>(previous);
        }
        case LVM_SETEXTENDEDLISTVIEWSTYLE: {
            // A mask of 0 means all bits. With old style 0x01, mask 0x20 and new value 0x20 the
            // result is 0x21; with mask 0 it is 0x20.
            const DWORD mask = wParam ? static_cast<DWORD>(wParam) : ~0u;
            Redraw();
            return std::exchange(m_extendedStyle, (m_extendedStyle & ~mask) | (static_cast<DWORD>(lParam) & mask));
        }
        case LVM_GETHEADER:
            return reinterpret_cast<LRESULT>(m_hwndHeader);
        case LVM_SETTOOLTIPS:
            return reinterpret_cast<LRESULT>(std::exchange(m_hwndToolTip, reinterpret_cast<HWND>(wParam)));
        case LVM_SETICONSPACING:   // rows have none
            return std::exchange(m_iconSpacing, static_cast<DWORD>(lParam));
    }
    return 0;
}

// ---- columns --------------------------------------------------------------------------------------------------------------

void ListView::MakeHeader() {
    // The header is made even when it isn't to be seen, because it holds the columns. Only its
    // visibility depends on the style.
    const DWORD visible = Has(LVS_NOCOLUMNHEADER) || !Has(LVS_REPORT) ? 0 : WS_VISIBLE;
    m_hwndHeader = CreateWindowExW(0, WC_HEADER, nullptr, WS_CHILD | visible, 0, 0, 0, 0, m_hwnd, nullptr, nullptr, nullptr);
}

// It is moved with the columns, so that each heading stays over its own.
void ListView::PlaceHeader() {
    // Without headings the height is 0, and GetRowsPlace then starts the rows at the top.
    const int height = Has(LVS_NOCOLUMNHEADER) ? 0 : GetLineHeight() + Scale(9), offset = m_sideBar.GetTop();
    // Moved left by the offset and widened by as much, so that it still reaches the right edge:
    // with a client width of 300 and an offset of 40 it runs from -40 for 340 pixels and ends at
    // 300.
    SetWindowPos(m_hwndHeader, nullptr, -offset, 0, GetClient().right + offset, height, SWP_NOZORDER);
    // Comes after the move, since GetRowsPlace reads the header's actual height.
    RowsChanged();
}

int ListView::GetColumnsWidth() const {
    int width = 0;
    for (const Header::Column& column : GetHeader().GetColumns()) width += column.width;
    return width;
}

void ListView::ColumnsChanged() {
    // The range is set before PlaceHeader reads the bar's offset.
    m_sideBar.SetRange(GetColumnsWidth(), GetClient().right);
    PlaceHeader();
}

RECT ListView::GetSideBarPlace() const {
    const RECT client = GetClient();
    return {client.left, client.bottom - ScrollBar::GetWidth(), client.right, client.bottom};
}

// What the header above and the side bar below leave over. In a very low window the top is held at
// the bottom, so the place becomes empty rather than inverted: a header of 25 in a client area 10
// high gives a top of 10.
RECT ListView::GetRowsPlace() const {
    RECT header = {}, place = GetClient();
    GetClientRect(m_hwndHeader, &header);
    if (NeedsSideBar()) place.bottom = GetSideBarPlace().top;
    place.top = std::min(header.bottom, place.bottom);
    return place;
}

LRESULT ListView::InsertColumn(int index, const LVCOLUMNW& column) {
    if (index < 0) return -1;
    Header::Column added;
    // Only the fields named in the mask are read; the others keep the defaults of Header::Column.
    if (column.mask & LVCF_TEXT && column.pszText) added.text = column.pszText;
    if (column.mask & LVCF_WIDTH) added.width = std::max(column.cx, 0);
    if (column.mask & LVCF_FMT) added.format = column.fmt;
    // The header decides on the final place, and from here on that one counts, not the index asked
    // for.
    const int place = GetHeader().Insert(index, std::move(added));
    // Cells at or behind the new column move on by one, so that texts stay under their headings.
    // At place 1, a row of three cells gets an empty second one; a row of one cell stays as it is,
    // since a missing cell reads as empty.
    for (Row& row : m_rows)
        if (place < static_cast<int>(row.cells.size())) row.cells.insert(row.cells.begin() + place, Cell());
    ColumnsChanged();
    return place;
}

// A changed heading leads to a new layout. A click is passed to the parent as LVN_COLUMNCLICK; the
// list doesn't sort by itself but waits for a sorting message.
LRESULT ListView::OnHeader(const NMHEADERW& notification) {
    if (notification.hdr.code == HDN_ITEMCHANGEDW) ColumnsChanged();
    if (notification.hdr.code != HDN_ITEMCLICKW) return 0;
    NMLISTVIEW click = {};
    // No row is concerned; the column stands in iSubItem.
    click.iItem = -1;
    click.iSubItem = notification.iItem;
    return NotifyParent(click.hdr, LVN_COLUMNCLICK);
}

// ---- rows and their texts -----------------------------------------------------------------------------------------------

void ListView::Apply(Row& row, const LVITEMW& item) {
    if (item.mask & LVIF_TEXT) {
        // Text for column 3 in a row of one cell makes four cells, with empty ones between. The
        // index must not be negative, which Insert and Set check beforehand.
        if (item.iSubItem >= static_cast<int>(row.cells.size())) row.cells.resize(item.iSubItem + 1);
        row.cells[item.iSubItem].Set(item.pszText);
    }
    // Picture and data belong to the whole row, so they are taken only with column 0.
    if (item.mask & LVIF_IMAGE && item.iSubItem == 0) row.image = item.iImage;
    if (item.mask & LVIF_PARAM && item.iSubItem == 0) row.data = item.lParam;
}

LRESULT ListView::Insert(const LVITEMW& item) {
    if (item.iItem < 0 || item.iSubItem != 0) return -1;
    // An index past the end appends: 1000 in a list of five rows gives place 5.
    const int place = std::min(item.iItem, GetRowCount());
    Row row;
    Apply(row, item);
    m_rows.insert(m_rows.begin() + place, std::move(row));
    // The caret stays with its row: at 3, an insertion at 3 or before moves it to 4. Without a
    // caret the value is -1, below any place, and nothing moves.
    if (GetCaretRow() >= place) SetCaretRow(GetCaretRow() + 1);
    RowsChanged();
    // The state is set only once the row is in the list, so that SetStates can take focus and
    // single selection from the others and the parent is told. Without a mask, the bits given
    // serve as their own mask.
    if (item.mask & LVIF_STATE) SetStates(place, item.state, item.stateMask ? item.stateMask : item.state);
    return place;
}

LRESULT ListView::InsertAnsi(const LVITEMA& item) {
    LVITEMW wide = {};
    // Copies the fields that both forms share through their common base; picture, data and text
    // lie outside it and follow one by one.
    static_cast<LVITEMBASE&>(wide) = item;
    wide.iImage = item.iImage;
    wide.lParam = item.lParam;
    // Must outlive the call of Insert, which copies the characters into the cell.
    std::u16string text;
    // Recognised before the conversion, which would otherwise read from the marker as if it were a
    // text.
    const bool asksParent = reinterpret_cast<const WCHAR*>(item.pszText) == LPSTR_TEXTCALLBACKW;
    if (item.mask & LVIF_TEXT && item.pszText && !asksParent) text = FromAnsi(item.pszText);
    wide.pszText = asksParent ? LPSTR_TEXTCALLBACKW : text.data();
    return Insert(wide);
}

LRESULT ListView::Set(const LVITEMW& item) {
    Row* const row = Find(static_cast<WPARAM>(item.iItem));
    // Find also turns down negative rows. The bound on the column lets column 0 through even while
    // there are no columns.
    if (!row || item.iSubItem < 0 || item.iSubItem > static_cast<int>(GetHeader().GetColumns().size())) return FALSE;
    Apply(*row, item);
    Redraw();
    // Unlike in Insert, a mask of 0 changes nothing here.
    if (item.mask & LVIF_STATE) SetStates(item.iItem, item.state, item.stateMask);
    return TRUE;
}

// The row comes from the message, and of the item only column and text are read. A fresh item
// keeps its other fields, which the sender need not have filled, away from Set.
LRESULT ListView::SetText(WPARAM row, const LVITEMW& item) {
    LVITEMW text = {};
    text.mask = LVIF_TEXT;
    text.iItem = static_cast<int>(row);
    text.iSubItem = item.iSubItem;
    text.pszText = item.pszText;
    return Set(text);
}

// Rows and cells that don't exist give an empty text. For a cell that asks the parent, the answer
// isn't kept, so each painting, search or reading asks again.
std::u16string ListView::GetText(int row, int column) const {
    if (row < 0 || row >= GetRowCount()) return {};
    const Row& found = m_rows[row];
    if (column < 0 || column >= static_cast<int>(found.cells.size())) return {};
    if (!found.cells[column].asksParent) return found.cells[column].text;
    // Room of 260 units, offered to the parent to write into.
    std::u16string buffer(260, u'\0');
    NMLVDISPINFOW request = {};
    request.item.mask = LVIF_TEXT;
    request.item.iItem = row;
    request.item.iSubItem = column;
    request.item.pszText = buffer.data();
    request.item.cchTextMax = static_cast<int>(buffer.size());
    request.item.lParam = found.data;
    NotifyParent(request.hdr, LVN_GETDISPINFOW);
    // Read through the request and not from the buffer, because the parent may have put a pointer
    // to its own text there instead.
    return request.item.pszText ? request.item.pszText : u"";
}

// Columns and pictures stay.
LRESULT ListView::DeleteAll() {
    m_rows.clear();
    SetCaretRow(-1);
    RowsChanged();
    return TRUE;
}

// ---- states -----------------------------------------------------------------------------------------------------------------

void ListView::ChangeState(int row, UINT state, UINT mask) {
    // Bits outside the mask survive: previous 3 with state 0 and mask 1 gives 2.
    const UINT previous = m_rows[row].state, changed = (previous & ~mask) | (state & mask);
    // Without this, a parent that sets the same state again in its handler would be notified
    // without end.
    if (changed == previous) return;
    // Stored before the parent hears of it, so that a handler which asks for the state gets the
    // new one.
    m_rows[row].state = changed;
    Redraw();
    NMLISTVIEW notification = {};
    notification.iItem = row;
    notification.uNewState = changed;
    notification.uOldState = previous;
    notification.uChanged = LVIF_STATE;
    notification.lParam = m_rows[row].data;
    NotifyParent(notification.hdr, LVN_ITEMCHANGED);
}

// Sets the masked bits of one row, or of all for ALL_ROWS. In a list of one choice with row 2
// selected, selecting row 5 first clears row 2 and then sets row 5, so the parent hears of the
// loss before the gain.
LRESULT ListView::SetStates(int row, UINT state, UINT mask) {
    if (row < ALL_ROWS || row >= GetRowCount()) return FALSE;
    // One row at most has the focus, and in lists of one choice the selection.
    const UINT single = LVIS_FOCUSED | (Has(LVS_SINGLESEL) ? LVIS_SELECTED : 0), taken = row == ALL_ROWS ? 0 : state & mask & single;
    // Only bits being set are taken from other rows; clearing a bit leaves them alone.
    if (taken & LVIS_FOCUSED) SetCaretRow(row);
    if (row == ALL_ROWS && mask & ~state & LVIS_FOCUSED) SetCaretRow(-1);
    // The count is read anew at each step, because ChangeState notifies the parent, whose handler
    // may remove rows.
    for (int each = 0; each < GetRowCount(); ++each)
        if (row == ALL_ROWS)
            ChangeState(each, state, mask);
        else if (each != row && taken)
            ChangeState(each, 0, taken);
    // Checked again for the same reason: the row may have gone during the loop.
    if (row >= 0 && row < GetRowCount()) ChangeState(row, state, mask);
    return TRUE;
}

LRESULT ListView::FindNext(int after, UINT state) const {
    // Starts behind the given row, so -1 starts at the first. All the bits asked for must be set.
    for (int row = std::max(after, -1) + 1; row < GetRowCount(); ++row)
        if ((m_rows[row].state & state) == state) return row;
    return -1;
}

// Compares the data when LVFI_PARAM is set, otherwise the whole text of the first column, for
// which the parent may be asked. Like FindNext it starts behind the given row and gives -1 when
// nothing matches.
LRESULT ListView::FindRow(int after, const LVFINDINFOW& wanted) const {
    for (int row = std::max(after, -1) + 1; row < GetRowCount(); ++row) {
        const bool isFound = wanted.flags & LVFI_PARAM ? m_rows[row].data == wanted.lParam : wanted.psz && GetText(row, 0) == wanted.psz;
        if (isFound) return row;
    }
    return -1;
}

LRESULT ListView::HitTest(LVHITTESTINFO& test) const {
    constexpr UINT LVHT_NOWHERE = 1, LVHT_ONITEM = 0xE;
    test.iItem = GetRowAt(test.pt);
    // Says only whether a row was hit, not which part of it.
    test.flags = test.iItem < 0 ? LVHT_NOWHERE : LVHT_ONITEM;
    return test.iItem;
}

// The rows stay where they are until their order is known: whoever compares asks for them by index and data. A list sorts
// itself safely, too, when the answers contradict each other.
template<class Compare>
LRESULT ListView::Sort(Compare isBefore) {
    // Only indices are sorted. Rows that compare as equal keep their order, as std::list sorts
    // stably.
    std::list<int> order(m_rows.size());
    std::iota(order.begin(), order.end(), 0);
    order.sort(isBefore);
    std::vector<Row> sorted;
    int caret = -1;
    for (const int row : order) {
        // The caret follows its row: if it was at 2 and the new order is 2, 0, 1, it goes to 0.
        // Without a caret it stays -1.
        if (row == GetCaretRow()) caret = static_cast<int>(sorted.size());
        // Each index occurs once, so no row is read after it has been moved from. Selection
        // travels along in the row's state.
        sorted.push_back(std::move(m_rows[row]));
    }
    m_rows = std::move(sorted);
    SetCaretRow(caret);
    Redraw();
    return TRUE;
}

// ---- pointer and painting ----------------------------------------------------------------------------------------------------

void ListView::OnPress(POINT point, HeldKeys keys) {
    // Decided once at the press and kept until the release, so that a drag goes on when the
    // pointer leaves the bar.
    m_isSideBarPressed = NeedsSideBar() && Contains(GetSideBarPlace(), point);
    if (!m_isSideBarPressed) return RowsControl::OnPress(point, keys);
    m_sideBar.Press(GetSideBarPlace(), point);
    // Brings header and rows to the bar's new offset.
    PlaceHeader();
}

void ListView::OnMove(POINT point, bool isPressed) {
    if (!m_isSideBarPressed || !isPressed) return RowsControl::OnMove(point, isPressed);
    m_sideBar.Drag(GetSideBarPlace(), point);
    PlaceHeader();
}

void ListView::OnRowPress(int row, POINT point, HeldKeys keys) {
    // Set for a press below the last row, too, so that the parent hears of that click as well.
    m_isRowPressed = true;
    // A plain press beside the rows clears the selection; with Shift or Control it is kept.
    if (row < 0 && !keys.shift && !keys.control) SetStates(ALL_ROWS, 0, LVIS_SELECTED);
    RowsControl::OnRowPress(row, point, keys);
}

void ListView::OnRelease(POINT point) {
    m_isSideBarPressed = false;
    m_sideBar.Release();
    RowsControl::OnRelease(point);
    // Only a press that began among the rows becomes a click, not one on the side bar. The row
    // reported is the one under the pointer at release, or negative if there is none.
    if (!std::exchange(m_isRowPressed, false)) return;
    NMLISTVIEW click = {};
    click.iItem = GetRowAt(point);
    click.ptAction = point;
    NotifyParent(click.hdr, NM_CLICK);
}

int ListView::GetRowHeight() const {
    const ImageList* const images = FindImageList(m_images);
    // The taller of text and picture: at 96 dpi a line of 16 needs 20, but pictures of 32 make the
    // row 32 high.
    return std::max(GetLineHeight() + Scale(4), images ? images->GetHeight() : 0);
}

void ListView::Paint(const Painter& painter) {
    RowsControl::Paint(painter);
    if (NeedsSideBar()) m_sideBar.Paint(painter, GetSideBarPlace());
    if (!(m_extendedStyle & LVS_EX_GRIDLINES)) return;
    // The vertical lines run through the whole place, also below the last row.
    const RECT place = GetRowsPlace(), row = GetRowPlace(0);
    // Starts at the scrolled offset: with widths 100 and 80 and an offset of 30, the lines end at
    // 70 and 150.
    int right = -m_sideBar.GetTop();
    for (const Header::Column& column : GetHeader().GetColumns()) {
        right += column.width;
        if (right <= row.right) painter.Fill({right - 1, place.top, right, place.bottom}, look::GRID_LINE);
    }
}

COLORREF ListView::GetGround(int row) const {
    // Without the focus a selected row looks like any other, unless LVS_SHOWSELALWAYS asks for the
    // quieter colour.
    if (!IsChosen(row) || (!HasFocus() && !Has(LVS_SHOWSELALWAYS))) return IsEnabled() ? look::WINDOW : look::FACE;
    return HasFocus() ? look::CHOSEN_ROW : look::QUIET_ROW;
}

void ListView::PaintRow(const Painter& painter, int row, const RECT& place) {
    // The parent paints the whole row, so neither ground, cells nor focus are drawn here.
    if (Has(LVS_OWNERDRAWFIXED)) {
        const UINT state = (IsChosen(row) ? ODS_SELECTED : 0) | (HasFocus() && row == GetCaretRow() ? ODS_FOCUS : 0);
        return AskForDrawing(painter, ODT_LISTVIEW, row, state, place, m_rows[row].data);
    }
    painter.Fill(place, GetGround(row));
    PaintCells(painter, row, place);
    // Lies in the last pixel line of the row itself, so that each row can be painted alone.
    if (m_extendedStyle & LVS_EX_GRIDLINES) painter.Fill({place.left, place.bottom - 1, place.right, place.bottom}, look::GRID_LINE);
    // Comes last, because DrawFocusRect inverts what is already there.
    if (HasFocus() && row == GetCaretRow()) DrawFocusRect(painter.GetContext(), &place);
}

void ListView::PaintCells(const Painter& painter, int row, const RECT& place) {
    int left = place.left - m_sideBar.GetTop(), column = 0;
    for (const Header::Column& heading : GetHeader().GetColumns()) {
        // At 96 dpi a column of 100 starting at 0 has its text between 6 and 98. The row's right
        // edge cuts columns that reach beyond it.
        RECT cell = {left + Scale(CELL_MARGIN), place.top, std::min<LONG>(left + heading.width - Scale(2), place.right), place.bottom};
        // Pictures stand in the first column only.
        if (const ImageList* const images = column == 0 ? FindImageList(m_images) : nullptr) {
            const int x = left + Scale(PICTURE_MARGIN), y = (place.top + place.bottom - images->GetHeight()) / 2;
            // Drawn only if it fits as a whole. The text moves aside in either case: at 96 dpi a
            // picture 16 wide stands at 3, and the text starts at 22.
            if (x + images->GetWidth() <= cell.right) images->Draw(painter.GetContext(), m_rows[row].image, x, y);
            cell.left = x + images->GetWidth() + Scale(PICTURE_MARGIN);
        }
        // A column too narrow for text is skipped, which also spares asking the parent for it.
        if (cell.left < cell.right) painter.Text(cell, GetText(row, column), GetTextColor());
        left += heading.width;
        ++column;
    }
}

}   // namespace

}   // namespace platform
