/*
 * Shows the entries of a combo box in a popup below it, or above it where the desktop ends too
 * soon. The list keeps no entries of its own: it reads them from its owner, which also paints
 * them. OpenDropList makes the window and gives it the pointer but not the focus, so keys stay
 * with the combo box, which passes its choice on by LB_SETCURSEL. Pointer moves only mark a row; a
 * release on one closes the list and then hands the row to the owner's Choose.
 */
#include "platform/windows/controls/DropList.h"
#include <algorithm>
#include <utility>
#include "platform/host.h"
#include "platform/windows/controls/ComboBox.h"

namespace platform {

namespace {

constexpr const WCHAR* CLASS_NAME = u"ComboLBox";
constexpr int MOST_ROWS = 16;

class DropList : public RowsControl {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    bool TakesFocus() const override { return false; }
    // Messages can come before WM_CREATE has set the owner, hence the answers for none here and in
    // GetRowHeight.
    int GetRowCount() const override { return m_owner ? static_cast<int>(m_owner->GetItems().size()) : 0; }
    int GetRowHeight() const override { return m_owner ? m_owner->GetItemHeight() : 1; }
    std::u16string GetRowText(int row) const override { return m_owner->GetItems()[row].text; }
    void PaintRow(const Painter& painter, int row, const RECT& place) override;
    bool IsChosen(int row) const override { return row == m_marked; }
    void SetRowState(int row, bool isChosen, bool) override {
        // Only one row is marked at a time, so marking a row replaces the former one and taking a
        // mark away needs no work.
        if (isChosen) m_marked = row;
    }
    void OnPress(POINT point, HeldKeys keys) override;
    void OnMove(POINT point, bool isPressed) override;
    void OnRelease(POINT point) override;
    // A press on a row chooses nothing yet; that waits for the release.
    void OnRowPress(int, POINT, HeldKeys) override {}

private:
    void Mark(int row);

    ComboBox* m_owner = nullptr;   // it closes this list before it goes
    int m_marked = -1;
    bool m_isScrolling = false;
};

const RegisterControlClass g_class{CLASS_NAME, ControlProcedure<DropList>};

LRESULT DropList::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_CREATE) {
        const auto* creation = reinterpret_cast<const CREATESTRUCTW*>(lParam);
        m_owner = dynamic_cast<ComboBox*>(FindControl(static_cast<HWND>(creation->lpCreateParams)));
        // An answer of -1 to WM_CREATE makes CreateWindowExW fail, so a list that has opened has
        // an owner.
        if (!m_owner) return -1;
    }
    if (uMessage == LB_SETCURSEL) {
        Mark(static_cast<int>(wParam));
        return ShowRow(m_marked), 0;
    }
    const LRESULT result = RowsControl::OnMessage(uMessage, wParam, lParam);
    // Control gives the pointer up at each release. A list that is still open, after scrolling for
    // example, needs it back to notice a press outside. After a choice the window is gone, hence
    // the check.
    if (uMessage == WM_LBUTTONUP && IsWindow(m_hwnd)) SetCapture(m_hwnd);   // a release has ended it
    return result;
}

void DropList::Mark(int row) {
    if (row == m_marked) return;
    m_marked = row;
    Redraw();
}

void DropList::OnPress(POINT point, HeldKeys keys) {
    if (!Contains(GetClient(), point)) return m_owner->CloseList();
    // Inside the client area but on no row, the press is left to RowsControl, as are the moves
    // until the release.
    m_isScrolling = GetRowAt(point) < 0;
    RowsControl::OnPress(point, keys);
}

void DropList::OnMove(POINT point, bool isPressed) {
    if (m_isScrolling) return RowsControl::OnMove(point, isPressed);
    // The mark follows the pointer without a button being held, and stays where it was when the
    // pointer leaves the rows.
    if (const int row = GetRowAt(point); row >= 0) Mark(row);
}

void DropList::OnRelease(POINT point) {
    RowsControl::OnRelease(point);
    // The release that ends scrolling chooses nothing, even if it happens over a row.
    if (std::exchange(m_isScrolling, false)) return;
    const int row = GetRowAt(point);
    if (row < 0) return;
    // CloseList destroys this window, so the owner is fetched first. This object itself lives on
    // until ControlProcedure lets go of it. The list closes before the choice, so the parent is
    // told when nothing is dropped down any more.
    ComboBox* const owner = m_owner;
    owner->CloseList();
    owner->Choose(row, false);
}

void DropList::PaintRow(const Painter& painter, int row, const RECT& place) {
    const bool isMarked = row == m_marked;
    if (isMarked) painter.Fill(place, look::HIGHLIGHT);
    m_owner->PaintRow(painter, Shrunk(place, Scale(4), 0), row, isMarked ? look::HIGHLIGHT_TEXT : look::TEXT_COLOR,
                      isMarked ? ODS_SELECTED : 0);
}

}   // namespace

HWND OpenDropList(HWND hwndComboBox) {
    const auto* owner = dynamic_cast<ComboBox*>(FindControl(hwndComboBox));
    if (!owner || owner->GetItems().empty()) return nullptr;
    RECT place = {};
    GetWindowRect(hwndComboBox, &place);
    // With 40 entries of height 20 there are 16 rows and a height of 16 * 20 + 2 = 322.
    const int rows = std::min(static_cast<int>(owner->GetItems().size()), MOST_ROWS), height = rows * owner->GetItemHeight() + 2;
    const bool fitsBelow = place.bottom + height <= host::Settings().desktopHeight;
    // With that height, a combo box from 876 to 900 on a desktop of 1080 would need 1222 below, so
    // the list begins at 876 - 322 = 554. A list too high for the space above begins at 0.
    const int top = fitsBelow ? place.bottom : std::max<int>(place.top - height, 0);
    const HWND list = CreateWindowExW(WS_EX_TOPMOST, CLASS_NAME, nullptr, WS_POPUP | WS_BORDER | WS_VSCROLL, place.left, top,
                                      place.right - place.left, height, hwndComboBox, nullptr, nullptr, hwndComboBox);
    if (!list) return nullptr;
    SendMessageW(list, WM_SETFONT, static_cast<WPARAM>(SendMessageW(hwndComboBox, WM_GETFONT, 0, 0)), FALSE);
    ShowWindow(list, SW_SHOWNA);
    SetCapture(list);
    return list;
}

}   // namespace platform
