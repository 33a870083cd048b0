// Lists of texts, of which one or several are chosen.
#include <algorithm>
#include <vector>
#include "platform/windows/controls/RowsControl.h"

namespace platform {

namespace {

constexpr LRESULT LB_ERR = -1;

// Holds the items and answers the base class's questions about them. LBS_EXTENDEDSEL divides the
// messages: with it SetSelected works and SetOnlyChoice refuses, without it the reverse. In both
// modes the choice lives in the items' isChosen, apart from the caret row.
class ListBox : public RowsControl {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    int GetRowCount() const override { return static_cast<int>(m_items.size()); }
    int GetRowHeight() const override { return GetLineHeight(); }
    std::u16string GetRowText(int row) const override { return m_items[row].text; }
    void PaintRow(const Painter& painter, int row, const RECT& place) override;
    bool HasManyChosen() const override { return Has(LBS_EXTENDEDSEL); }
    bool IsChosen(int row) const override { return m_items[row].isChosen; }
    void SetRowState(int row, bool isChosen, bool) override { m_items[row].isChosen = isChosen; }
    // Neither SetSelected nor SetOnlyChoice calls this itself; they change the items directly.
    void OnChosen() override {
        if (Has(LBS_NOTIFY)) TellParent(LBN_SELCHANGE);
    }

private:
    struct Item {
        std::u16string text;
        LPARAM data = 0;
        bool isChosen = false;
    };
    // A row of -1 turns into the largest WPARAM and gives null as well. The pointer holds only
    // until m_items grows.
    Item* Find(WPARAM row) { return row < m_items.size() ? &m_items[row] : nullptr; }
    LRESULT Add(const WCHAR* szText);
    LRESULT SetSelected(bool isChosen, LPARAM row);
    LRESULT SetOnlyChoice(WPARAM row);
    LRESULT GetOnlyChoice() const;

    std::vector<Item> m_items;
};

const RegisterControlClass g_class{u"LISTBOX", ControlProcedure<ListBox>};

LRESULT ListBox::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    // Looked up for every message, though wParam is a row only in some; the other cases leave it
    // unused.
    Item* const item = Find(wParam);
    switch (uMessage) {
        case LB_ADDSTRING:
            return Add(reinterpret_cast<const WCHAR*>(lParam));
        case LB_GETCOUNT:
            return GetRowCount();
        case LB_GETTEXT:
            // The message carries no buffer size, so the text's length plus the terminator is
            // passed, 4 for "abc". The caller must provide that much room.
            return item ? CopyText(item->text, reinterpret_cast<WCHAR*>(lParam), static_cast<int>(item->text.size()) + 1) : LB_ERR;
        case LB_GETITEMDATA:
            return item ? item->data : LB_ERR;
        case LB_SETITEMDATA:
            if (item) item->data = lParam;
            return item ? 0 : LB_ERR;
        case LB_SETSEL:
            return SetSelected(wParam != 0, lParam);
        case LB_GETSEL:
            return item ? item->isChosen : LB_ERR;
        case LB_GETSELCOUNT:
            return Has(LBS_EXTENDEDSEL) ? std::count_if(m_items.begin(), m_items.end(), [](const Item& each) { return each.isChosen; })
                                        : LB_ERR;
        case LB_SETCURSEL:
            return SetOnlyChoice(wParam);
        case LB_GETCURSEL:
            // Where several rows can be chosen, the caret row stands for the current one, and
            // having no caret counts as row 0.
            return Has(LBS_EXTENDEDSEL) ? std::max(GetCaretRow(), 0) : GetOnlyChoice();
        case LB_GETCARETINDEX:
            return std::max(GetCaretRow(), 0);
    }
    return RowsControl::OnMessage(uMessage, wParam, lParam);
}

LRESULT ListBox::Add(const WCHAR* szText) {
    const Item item{szText ? szText : u""};
    const auto isBefore = [](const Item& left, const Item& right) { return FoldName(left.text) < FoldName(right.text); };
    // Equal names go behind those already there: "b" added to "a", "b", "c" becomes row 2. The
    // search relies on the items being in order, which each sorted insertion preserves.
    const auto place = Has(LBS_SORT) ? std::upper_bound(m_items.begin(), m_items.end(), item, isBefore) : m_items.end();
    // Counted before the insertion, which may move the storage and make the iterator invalid.
    const auto row = static_cast<int>(place - m_items.begin());
    m_items.insert(place, item);
    // Keeps the caret on its item: a caret at 2 moves to 3 when row 1 is inserted. Without a
    // caret, -1 is below every row and stays.
    if (GetCaretRow() >= row) SetCaretRow(GetCaretRow() + 1);
    RowsChanged();
    return row;
}

LRESULT ListBox::SetSelected(bool isChosen, LPARAM row) {
    // Row -1 is allowed and means all rows.
    if (!Has(LBS_EXTENDEDSEL) || row < -1 || row >= GetRowCount()) return LB_ERR;
    for (int each = 0; each < GetRowCount(); ++each)
        if (row == -1 || row == each) m_items[each].isChosen = isChosen;
    // A change to all rows names no single one, so the caret and the scroll position are left
    // alone.
    if (row >= 0) {
        SetCaretRow(static_cast<int>(row));
        ShowRow(static_cast<int>(row));
    }
    return Redraw(), 0;
}

LRESULT ListBox::SetOnlyChoice(WPARAM row) {
    if (Has(LBS_EXTENDEDSEL)) return LB_ERR;
    Item* const chosen = Find(row);
    // Compares addresses, so one pass sets the new choice and clears the old. For an unknown row,
    // -1 included, nothing matches: the choice is cleared, and the answer is still LB_ERR.
    for (Item& item : m_items) item.isChosen = &item == chosen;
    SetCaretRow(chosen ? static_cast<int>(row) : -1);
    ShowRow(GetCaretRow());
    Redraw();
    return chosen ? static_cast<LRESULT>(row) : LB_ERR;
}

LRESULT ListBox::GetOnlyChoice() const {
    const auto chosen = std::find_if(m_items.begin(), m_items.end(), [](const Item& item) { return item.isChosen; });
    return chosen == m_items.end() ? LB_ERR : chosen - m_items.begin();
}

void ListBox::PaintRow(const Painter& painter, int row, const RECT& place) {
    const Item& item = m_items[row];
    // A disabled list shows its choice on a pale ground with the ordinary text colour. The test
    // for the text below must match this one, or highlighted text would stand on the pale ground.
    if (item.isChosen) painter.Fill(place, IsEnabled() ? look::HIGHLIGHT : look::LIGHT_BORDER);
    painter.Text(Shrunk(place, Scale(3), 0), item.text, item.isChosen && IsEnabled() ? look::HIGHLIGHT_TEXT : GetTextColor());
    // Drawn last because DrawFocusRect inverts what is already there. The caret row gets it even
    // if it isn't chosen.
    if (HasFocus() && row == GetCaretRow()) DrawFocusRect(painter.GetContext(), &place);
}

}   // namespace

}   // namespace platform
