/*
 * Keeps a tree of items and shows the unfolded part of it as the rows of a list control that
 * answers the standard tree view messages. OnMessage passes tree messages on to OnTreeMessage, and
 * item handles from outside are looked up in the tree before they are followed. Changes to the
 * tree's shape end in RowsMoved, which rebuilds m_rows, the flat list through which painting and
 * hit tests find an item. Selecting, dragging and label typing notify the parent window, which may
 * send messages back and change the tree before the notification returns.
 */
#include "platform/windows/controls/TreeView.h"
#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>
#include "platform/windows/controls/ImageList.h"
#include "platform/windows/controls/LabelEdit.h"

namespace platform {

namespace {

// A half-open range: 0x11FF is the last message that OnMessage hands to OnTreeMessage.
constexpr UINT TVM_FIRST = 0x1100, TVM_END = 0x1200;
// Lengths before scaling; they go through Scale wherever they are used.
constexpr int INDENT = 18, GAP = 3, DRAG_DISTANCE = 4, EDIT_WIDTH = 120;
constexpr UINT_PTR EDIT_TIMER = 43;
constexpr UINT DOUBLE_CLICK_TIME = 500;   // milliseconds

const RegisterControlClass g_class{WC_TREEVIEW, ControlProcedure<TreeView>};

}   // namespace

// Cases that break still reach the base class, while those that return keep the message from it.
LRESULT TreeView::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage >= TVM_FIRST && uMessage < TVM_END) return OnTreeMessage(uMessage, wParam, lParam);
    switch (uMessage) {
        case WM_VSCROLL:
        case WM_SIZE:
            // The edit field was placed over its row once and doesn't follow it, so scrolling or
            // resizing would leave it over another row. What was typed is offered to the parent,
            // not dropped.
            EndEdit(false);
            break;
        case WM_TIMER:
            if (wParam == EDIT_TIMER) return StartEdit(m_selected), 0;
            break;
        case WM_KEYDOWN:
        case WM_KILLFOCUS:
            // A key or the loss of focus between the click and the timer calls off the edit that
            // the click would have started.
            KillTimer(m_hwnd, EDIT_TIMER);
            break;
        case WM_LBUTTONDOWN:
            // Noted before the base class sees the press: a click that only brings the focus here
            // must not start an edit. OnRowPress narrows this down further.
            m_isClickedAgain = HasFocus();
            break;
        case WM_LBUTTONDBLCLK:
            return OnDoubleClick(PointFrom(lParam)), 0;
    }
    return RowsControl::OnMessage(uMessage, wParam, lParam);
}

// Answers in the form each message defines: a handle, a truth value or, for messages not handled
// here, 0.
LRESULT TreeView::OnTreeMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    const auto hItem = reinterpret_cast<HTREEITEM>(lParam);
    switch (uMessage) {
        case TVM_INSERTITEMW:
            return reinterpret_cast<LRESULT>(Insert(*reinterpret_cast<const TVINSERTSTRUCTW*>(lParam)));
        case TVM_DELETEITEM:
            return Delete(hItem);
        case TVM_EXPAND:
            // The answer is TRUE for an item that exists, even if Expand found nothing to change.
            if (TreeItem* const item = Find(hItem)) return Expand(*item, wParam & TVE_EXPAND), TRUE;
            return FALSE;
        case TVM_GETNEXTITEM:
            return reinterpret_cast<LRESULT>(GetNext(static_cast<UINT>(wParam), hItem));
        case TVM_SELECTITEM:
            return SelectAs(static_cast<UINT>(wParam), hItem);
        case TVM_GETITEMW:
            return GetItem(*reinterpret_cast<TVITEMW*>(lParam));
        case TVM_SETITEMW:
            return SetItem(*reinterpret_cast<const TVITEMW*>(lParam));
        case TVM_HITTEST:
            return reinterpret_cast<LRESULT>(HitTest(*reinterpret_cast<TVHITTESTINFO*>(lParam)));
        case TVM_EDITLABELW:
            return reinterpret_cast<LRESULT>(StartEdit(hItem));
        case TVM_ENDEDITLABELNOW:
            if (!m_hwndEdit) return FALSE;
            return EndEdit(wParam != 0), TRUE;
        case TVM_GETEDITCONTROL:
            return reinterpret_cast<LRESULT>(m_hwndEdit);
        case TVM_SETIMAGELIST: {
            // Here lParam is an image list, and hItem serves only as a test for null. The caller
            // gets the previous list back, and the rows are measured again because pictures affect
            // their height.
            const HIMAGELIST previous = std::exchange(m_images, hItem ? reinterpret_cast<HIMAGELIST>(lParam) : nullptr);
            return RowsChanged(), reinterpret_cast<LRESULT>(previous);
        }
    }
    return 0;
}

// ---- items ------------------------------------------------------------------------------------------------------------------

bool TreeView::Holds(const TreeItem& below, HTREEITEM hItem) const {
    // Compares addresses and never follows hItem, so a handle whose item has been deleted can be
    // asked about. It may walk the whole subtree.
    return std::any_of(below.children.begin(), below.children.end(),
                       [&](const auto& child) { return child.get() == hItem || Holds(*child, hItem); });
}

// Neither null nor the hidden root is found, so callers for whom TVI_ROOT has a meaning test for
// it first.
TreeItem* TreeView::Find(HTREEITEM hItem) { return hItem && Holds(m_root, hItem) ? hItem : nullptr; }

// Gives -1 for null and for an item inside a folded parent.
int TreeView::GetRow(const TreeItem* item) const {
    const auto found = std::find(m_rows.begin(), m_rows.end(), item);
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

// Counts the steps up to m_root: a top item has level 0, its child 1. The item must not be m_root
// itself, which has no parent to follow.
int TreeView::GetLevel(const TreeItem& item) const { return item.parent == &m_root ? 0 : 1 + GetLevel(*item.parent); }

// Must follow every change of children or isExpanded, since m_rows holds plain pointers that would
// otherwise be stale. The walk goes depth first: an unfolded A with children A1 and A2, followed
// by B, gives A, A1, A2, B. With A folded it gives A, B, though A1 keeps its own isExpanded for
// later.
void TreeView::RowsMoved() {
    m_rows.clear();
    const std::function<void(const TreeItem&)> add = [&](const TreeItem& parent) {
        for (const auto& child : parent.children) {
            m_rows.push_back(child.get());
            if (child->isExpanded) add(*child);
        }
    };
    add(m_root);
    // The selected item may have moved to another row, so the caret is set anew from the item;
    // with nothing selected it becomes -1.
    SetCaretRow(GetRow(m_selected));
    RowsChanged();
}

HTREEITEM TreeView::Insert(const TVINSERTSTRUCTW& insertion) {
    TreeItem* parent = &m_root;
    // A null parent means the top level, while a handle that isn't in the tree makes the insertion
    // fail.
    if (insertion.hParent && insertion.hParent != TVI_ROOT) parent = Find(insertion.hParent);
    if (!parent) return nullptr;
    auto& siblings = parent->children;
    auto place = siblings.end();
    if (insertion.hInsertAfter == TVI_FIRST) place = siblings.begin();
    // TVI_FIRST goes to the front and a known sibling puts the new item right after it. Whatever
    // else is given leaves it at the end.
    const auto after =
        std::find_if(siblings.begin(), siblings.end(), [&](const auto& item) { return item.get() == insertion.hInsertAfter; });
    if (after != siblings.end()) place = after + 1;
    TreeItem* const item = siblings.insert(place, std::make_unique<TreeItem>())->get();
    item->parent = parent;
    TVITEMW content = insertion.item;
    // The item is already linked into the tree, as SetItem looks it up by this handle and would
    // otherwise refuse it.
    content.hItem = item;
    SetItem(content);
    RowsMoved();
    return item;
}

bool TreeView::Delete(HTREEITEM hItem) {
    // Null and TVI_ROOT both empty the tree. The edit and the selection end first, while the items
    // they describe to the parent still exist.
    if (hItem == TVI_ROOT || !hItem) {
        EndEdit(true);
        Select(nullptr);
        m_dropTarget = m_pressed = nullptr;
        m_root.children.clear();
        return RowsMoved(), true;
    }
    TreeItem* const item = Find(hItem);
    if (!item) return false;
    // True for the item itself and for everything below it, since both go when it is erased.
    const auto isGone = [&](const TreeItem* other) { return other && (other == item || Holds(*item, const_cast<TreeItem*>(other))); };
    if (isGone(m_edited)) EndEdit(true);
    auto& siblings = item->parent->children;
    const auto place = std::find_if(siblings.begin(), siblings.end(), [&](const auto& each) { return each.get() == item; });
    if (isGone(m_selected)) {
        TreeItem* const parent = item->parent == &m_root ? nullptr : item->parent;
        const bool hasNext = place + 1 != siblings.end();
        // The selection goes to the next sibling, else the previous one, else the parent. Of A, B,
        // C, deleting B selects C and deleting C selects B; deleting an only child selects its
        // parent, and a lone top item leaves nothing selected.
        Select(hasNext ? (place + 1)->get() : place != siblings.begin() ? (place - 1)->get() : parent);
    }
    if (!Find(hItem)) return true;   // whoever was told has deleted it
    if (isGone(m_dropTarget)) m_dropTarget = nullptr;
    if (isGone(m_pressed)) m_pressed = nullptr;
    // Searches afresh instead of using the earlier position, which is void if the parent window
    // added or removed siblings when it was told of the selection. Erasing destroys the whole
    // subtree.
    std::erase_if(item->parent->children, [&](const auto& each) { return each.get() == item; });
    return RowsMoved(), true;
}

void TreeView::Expand(TreeItem& item, bool isExpanded) {
    if (item.isExpanded == isExpanded || item.children.empty()) return;
    // Set before Select, whose RowsMoved then already leaves out the folded rows.
    item.isExpanded = isExpanded;
    // What is folded away can't stay selected.
    if (!isExpanded && m_selected && Holds(item, m_selected)) Select(&item);
    RowsMoved();
}

HTREEITEM TreeView::GetLastVisible() const {
    // With top row 5, a page of 10 and 12 rows, min(15, 12) - 1 gives row 11. An empty tree gives
    // -1 and so null.
    const int last = std::min(GetTopRow() + GetPage(), GetRowCount()) - 1;
    return last < 0 ? nullptr : m_rows[last];
}

HTREEITEM TreeView::GetNext(UINT relation, HTREEITEM hItem) {
    const auto firstOf = [](const TreeItem& parent) { return parent.children.empty() ? nullptr : parent.children.front().get(); };
    switch (relation) {
        case TVGN_ROOT:
            return firstOf(m_root);
        case TVGN_CARET:
            return m_selected;
        case TVGN_DROPHILITE:
            return m_dropTarget;
        case TVGN_LASTVISIBLE:
            return GetLastVisible();
    }
    // Null or TVI_ROOT asks for the first top item; this must come before Find, which knows
    // neither.
    if (relation == TVGN_CHILD && (!hItem || hItem == TVI_ROOT)) return firstOf(m_root);
    const TreeItem* const item = Find(hItem);
    if (!item) return nullptr;
    if (relation == TVGN_CHILD) return firstOf(*item);
    // The hidden root is never handed out, so a top item has no parent to the outside.
    if (relation == TVGN_PARENT) return item->parent == &m_root ? nullptr : item->parent;
    if (relation != TVGN_NEXT) return nullptr;
    const auto& siblings = item->parent->children;
    const auto place = std::find_if(siblings.begin(), siblings.end(), [&](const auto& each) { return each.get() == item; });
    return place + 1 == siblings.end() ? nullptr : (place + 1)->get();
}

bool TreeView::SelectAs(UINT kind, HTREEITEM hItem) {
    TreeItem* const item = Find(hItem);
    // A null handle is allowed and clears the selection or drop target; an unknown one is refused.
    if (hItem && !item) return false;
    if (kind == TVGN_DROPHILITE) {
        m_dropTarget = item;
        Redraw();
    }
    if (kind == TVGN_CARET) Select(item);
    return true;
}

// Selecting the same item again does nothing, so the parent isn't told twice. Otherwise it is told
// last, when rows, caret and scroll position already fit the new selection.
void TreeView::Select(TreeItem* item) {
    if (item == m_selected) return;
    NMTREEVIEWW notification = {};
    // Described before m_selected changes, so the old item still carries TVIS_SELECTED; the new
    // one is described afterwards for the same reason.
    notification.itemOld = Describe(m_selected);
    m_selected = item;
    notification.itemNew = Describe(item);
    // Unfolds every ancestor so that the item has a row to show. Without an item the loop starts
    // at the root and ends at once.
    for (TreeItem* parent = item ? item->parent : &m_root; parent != &m_root; parent = parent->parent) parent->isExpanded = true;
    RowsMoved();
    ShowRow(GetRow(item));
    NotifyParent(notification.hdr, TVN_SELCHANGED);
}

// Leaves the text out, as the mask says; EndEdit adds it itself. Null gives a description with a
// null handle and no state.
TVITEMW TreeView::Describe(TreeItem* item) const {
    TVITEMW description = {};
    description.mask = TVIF_HANDLE | TVIF_PARAM | TVIF_STATE;
    description.hItem = item;
    if (!item) return description;
    description.lParam = item->data;
    description.state = (item == m_selected ? TVIS_SELECTED : 0) | (item->isExpanded ? TVIS_EXPANDED : 0);
    return description;
}

bool TreeView::GetItem(TVITEMW& wanted) {
    TreeItem* const item = Find(wanted.hItem);
    if (!item) return false;
    if (wanted.mask & TVIF_TEXT) CopyText(item->text, wanted.pszText, wanted.cchTextMax);
    if (wanted.mask & TVIF_IMAGE) wanted.iImage = item->image;
    if (wanted.mask & TVIF_SELECTEDIMAGE) wanted.iSelectedImage = item->selectedImage;
    if (wanted.mask & TVIF_PARAM) wanted.lParam = item->data;
    if (wanted.mask & TVIF_STATE) wanted.state = Describe(item).state;
    if (wanted.mask & TVIF_CHILDREN) wanted.cChildren = !item->children.empty();
    return true;
}

bool TreeView::SetItem(const TVITEMW& change) {
    TreeItem* const item = Find(change.hItem);
    if (!item) return false;
    if (change.mask & TVIF_TEXT) item->text = change.pszText ? change.pszText : u"";
    if (change.mask & TVIF_IMAGE) item->image = change.iImage;
    if (change.mask & TVIF_SELECTEDIMAGE) item->selectedImage = change.iSelectedImage;
    if (change.mask & TVIF_PARAM) item->data = change.lParam;
    // Only the unfolded state can be set this way, and only if stateMask names it; selecting goes
    // through Select.
    if (change.mask & TVIF_STATE && change.stateMask & TVIS_EXPANDED) item->isExpanded = change.state & TVIS_EXPANDED;
    return RowsMoved(), true;
}

// ---- a person's keys and pointer ---------------------------------------------------------------------------------------------

void TreeView::OnKey(WORD key, HeldKeys keys) {
    // The parent hears of the key first, and m_selected is read only afterwards, since the parent
    // may have changed it.
    NMTVKEYDOWN notification = {{}, key, 0};
    NotifyParent(notification.hdr, TVN_KEYDOWN);
    if (key == VK_LEFT && m_selected) {
        // Left folds an unfolded item first and moves to the parent on the next press. On a folded
        // top item it does nothing.
        if (m_selected->isExpanded) return Expand(*m_selected, false);
        if (m_selected->parent != &m_root) Select(m_selected->parent);
        return;
    }
    // Right unfolds first, then moves to the first child. An item without children leaves the key
    // to the base class.
    if (key == VK_RIGHT && m_selected && !m_selected->children.empty()) {
        if (!m_selected->isExpanded) return Expand(*m_selected, true);
        return Select(m_selected->children.front().get());
    }
    RowsControl::OnKey(key, keys);
}

void TreeView::OnRowPress(int row, POINT point, HeldKeys keys) {
    KillTimer(m_hwnd, EDIT_TIMER);
    EndEdit(false);
    m_pressed = nullptr;
    if (row < 0 || row >= GetRowCount()) return;
    TreeItem& item = *m_rows[row];
    // A press on the button only folds or unfolds: it neither selects nor leaves m_pressed set, so
    // no drag or edit can grow out of it.
    if (GetPartAt(row, point.x) == Part::Button) return Expand(item, !item.isExpanded);
    m_pressed = &item;
    m_pressedAt = point;
    // Must be decided before the base class handles the press, which may select this very item and
    // make a first click look like a second.
    m_isClickedAgain &= &item == m_selected && GetPartAt(row, point.x) == Part::Label;
    RowsControl::OnRowPress(row, point, keys);
}

void TreeView::OnMove(POINT point, bool isPressed) {
    RowsControl::OnMove(point, isPressed);
    if (!isPressed || !m_pressed) return;
    // The longer of the two distances counts: 3 across and 3 down is still a click, 4 across alone
    // is a drag (before scaling).
    if (std::max(std::abs(point.x - m_pressedAt.x), std::abs(point.y - m_pressedAt.y)) < Scale(DRAG_DISTANCE)) return;
    NMTREEVIEWW notification = {};
    // Clearing m_pressed makes this one notification per press, and keeps the release from
    // starting an edit.
    notification.itemNew = Describe(std::exchange(m_pressed, nullptr));
    notification.ptDrag = point;
    ReleaseCapture();   // whoever is told takes the pointer
    NotifyParent(notification.hdr, TVN_BEGINDRAG);
}

// A click on the selected label starts typing, unless a second one follows.
void TreeView::OnRelease(POINT point) {
    // The wait leaves room for a double click, which stops the timer. The release after that
    // double click finds m_pressed already null and starts no new one.
    if (std::exchange(m_pressed, nullptr) && m_isClickedAgain) SetTimer(m_hwnd, EDIT_TIMER, DOUBLE_CLICK_TIME, nullptr);
    RowsControl::OnRelease(point);
}

void TreeView::OnDoubleClick(POINT point) {
    KillTimer(m_hwnd, EDIT_TIMER);
    const int row = GetRowAt(point);
    if (row >= 0) Expand(*m_rows[row], !m_rows[row]->isExpanded);
}

HTREEITEM TreeView::HitTest(TVHITTESTINFO& test) {
    const int row = GetRowAt(test.pt);
    test.hItem = row < 0 ? nullptr : m_rows[row];
    test.flags = TVHT_NOWHERE;
    if (row < 0) return nullptr;
    // Indexed by Part, so the order here must match that enum.
    constexpr UINT FLAGS[] = {TVHT_ONITEMINDENT, TVHT_ONITEMBUTTON, TVHT_ONITEMICON, TVHT_ONITEMLABEL, TVHT_ONITEMRIGHT};
    test.flags = FLAGS[static_cast<int>(GetPartAt(row, test.pt.x))];
    return test.hItem;
}

// ---- typing a label -----------------------------------------------------------------------------------------------------------

HWND TreeView::StartEdit(HTREEITEM hItem) {
    // A Windows timer repeats until it is killed, so this also keeps the edit from being started
    // again.
    KillTimer(m_hwnd, EDIT_TIMER);
    TreeItem* const item = Find(hItem);
    if (!item || !Has(TVS_EDITLABELS)) return nullptr;
    EndEdit(false);
    Select(item);
    const int row = GetRow(item);
    ShowRow(row);
    RECT place = GetRowPlace(row);
    place.left = GetLayout(row).label - Scale(GAP) - 1;
    // Wide enough for the label but at least EDIT_WIDTH, and never past the row. Unscaled, a label
    // from 79 to 132 gives left 75 and right max(138, 195) = 195.
    place.right = std::min<LONG>(place.right, std::max(GetLayout(row).end + Scale(2 * GAP), place.left + Scale(EDIT_WIDTH)));
    m_hwndEdit = OpenLabelEdit(m_hwnd, place, item->text.c_str());
    if (!m_hwndEdit) return nullptr;
    m_edited = item;
    NMTVDISPINFOW notification = {{}, Describe(item)};
    if (NotifyParent(notification.hdr, TVN_BEGINLABELEDIT)) {
        // Cleared before the window goes, so an EndEdit that its destruction sets off finds
        // nothing to end.
        m_edited = nullptr;
        DestroyWindow(std::exchange(m_hwndEdit, nullptr));
        return nullptr;
    }
    SetFocus(m_hwndEdit);
    SendMessageW(m_hwndEdit, EM_SETSEL, 0, -1);
    return m_hwndEdit;
}

void TreeView::EndEdit(bool isCancelled) {
    // Whoever is told still finds the edit field, but can't end the edit again.
    TreeItem* const item = std::exchange(m_edited, nullptr);
    if (!item) return;
    std::u16string text = TextOf(m_hwndEdit);
    NMTVDISPINFOW notification = {{}, Describe(item)};
    notification.item.mask |= TVIF_TEXT;
    // A null text tells the parent that typing was cancelled.
    notification.item.pszText = isCancelled ? nullptr : text.data();
    notification.item.cchTextMax = static_cast<int>(text.size()) + 1;
    const bool isTaken = NotifyParent(notification.hdr, TVN_ENDLABELEDIT) && !isCancelled;
    // The text is kept only if the parent accepts it, and only if the item still exists, as the
    // parent may have deleted it meanwhile.
    if (isTaken && Find(item)) item->text = text;
    // Asked before the field is destroyed, since afterwards it can no longer hold the focus. If
    // the focus has gone elsewhere it stays there.
    const bool hadFocus = GetFocus() == m_hwndEdit;
    DestroyWindow(std::exchange(m_hwndEdit, nullptr));
    if (hadFocus) SetFocus(m_hwnd);
    Redraw();
}

// ---- painting -------------------------------------------------------------------------------------------------------------------

int TreeView::GetRowHeight() const {
    const ImageList* const images = FindImageList(m_images);
    // Whichever needs more room decides: unscaled, a line of 15 with pictures of 16 gives max(19,
    // 18) = 19, and pictures of 32 give 34.
    return std::max(GetLineHeight() + Scale(4), images ? images->GetHeight() + Scale(2) : 0);
}

// Unscaled, an item at level 2 with pictures 16 wide has its button at 3 + 2 * 18 = 39, its
// picture at 57 and its label at 57 + 19 + 3 = 79. A text 50 wide ends at 132. Without images the
// label starts at 60.
TreeView::Layout TreeView::GetLayout(int row) const {
    const TreeItem& item = *m_rows[row];
    const ImageList* const images = FindImageList(m_images);
    Layout layout = {};
    layout.button = Scale(GAP) + GetLevel(item) * Scale(INDENT);
    layout.picture = layout.button + Scale(INDENT);
    layout.label = layout.picture + (images ? images->GetWidth() + Scale(GAP) : 0) + Scale(GAP);
    layout.end = layout.label + MeasuringPainter(GetFont())->GetWidth(item.text) + Scale(GAP);
    return layout;
}

TreeView::Part TreeView::GetPartAt(int row, int x) const {
    const Layout layout = GetLayout(row);
    if (x < layout.button) return Part::Indent;
    // An item without children has no button to hit, so the place counts as indent.
    if (x < layout.picture) return m_rows[row]->children.empty() ? Part::Indent : Part::Button;
    // The label begins one gap before its text, matching the ground that PaintRow fills.
    if (x < layout.label - Scale(GAP)) return Part::Picture;
    return x < layout.end ? Part::Label : Part::Right;
}

void TreeView::PaintRow(const Painter& painter, int row, const RECT& place) {
    const TreeItem& item = *m_rows[row];
    const Layout layout = GetLayout(row);
    // Without the focus the selection is shown only if TVS_SHOWSELALWAYS asks for it.
    const bool isSelected = &item == m_selected && (HasFocus() || Has(TVS_SHOWSELALWAYS));
    const COLORREF ground = IsEnabled() ? look::WINDOW : look::FACE;
    if (!item.children.empty() && Has(TVS_HASBUTTONS))
        painter.Mark(item.isExpanded ? MARK_DOWN : MARK_RIGHT, {layout.button, place.top, layout.picture, place.bottom}, look::GREY_TEXT,
                     ground);
    const RECT label = {layout.label - Scale(GAP), place.top, std::min<LONG>(layout.end, place.right), place.bottom};
    if (isSelected) painter.Fill(label, HasFocus() ? look::CHOSEN_ROW : look::QUIET_ROW);
    // Painted after the selection, so a drop target stands out even on the selected row.
    if (&item == m_dropTarget) painter.Fill(label, look::HIGHLIGHT);
    if (const ImageList* const images = FindImageList(m_images))
        images->Draw(painter.GetContext(), &item == m_selected ? item.selectedImage : item.image, layout.picture,
                     (place.top + place.bottom - images->GetHeight()) / 2);
    const COLORREF color = &item == m_dropTarget ? look::HIGHLIGHT_TEXT : GetTextColor();
    painter.Text({layout.label, place.top, place.right, place.bottom}, item.text, color);
    if (HasFocus() && &item == m_selected) DrawFocusRect(painter.GetContext(), &label);
}

}   // namespace platform
