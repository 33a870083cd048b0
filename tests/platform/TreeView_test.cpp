/*
 * Drives a tree view with TVM_ messages, keys and mouse messages, and checks the items, labels and
 * notifications that result. SetUp builds the same small tree for each test: folder and last below
 * root, printer below folder. It empties the record of notifications at its end, so that a test
 * sees what it caused itself. Ask and Next carry an item to the control and bring its answer back,
 * while LabelOf fetches a text through a structure.
 */
#include "tests/platform/ControlTest.h"

namespace {

class TreeViewTest : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        m_tree = Make(WC_TREEVIEW, TVS_HASBUTTONS | TVS_EDITLABELS);
        m_root = Insert(TVI_ROOT, u"root");
        m_folder = Insert(m_root, u"folder");
        m_printer = Insert(m_folder, u"printer");
        m_last = Insert(m_root, u"last");
        TakeTold();
    }
    HTREEITEM Insert(HTREEITEM parent, const WCHAR* szText) const {
        TVINSERTSTRUCTW insertion = {};
        insertion.hParent = parent;
        insertion.hInsertAfter = TVI_LAST;
        insertion.item.mask = TVIF_TEXT;
        insertion.item.pszText = const_cast<WCHAR*>(szText);
        return reinterpret_cast<HTREEITEM>(SendMessageW(m_tree, TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&insertion)));
    }
    LRESULT Ask(UINT uMessage, WPARAM wParam, HTREEITEM item) const {
        return SendMessageW(m_tree, uMessage, wParam, reinterpret_cast<LPARAM>(item));
    }
    HTREEITEM Next(UINT relation, HTREEITEM item = nullptr) const {
        return reinterpret_cast<HTREEITEM>(Ask(TVM_GETNEXTITEM, relation, item));
    }
    std::u16string LabelOf(HTREEITEM hItem) const {
        WCHAR text[100] = {};
        TVITEMW item = {};
        item.mask = TVIF_TEXT;
        item.hItem = hItem;
        item.pszText = text;
        item.cchTextMax = 100;
        SendMessageW(m_tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        return text;
    }
    HWND m_tree = nullptr;
    HTREEITEM m_root = nullptr, m_folder = nullptr, m_printer = nullptr, m_last = nullptr;
};

TEST_F(TreeViewTest, KnowsItsItemsRelations) {
    EXPECT_EQ(Next(TVGN_ROOT), m_root);
    EXPECT_EQ(Next(TVGN_CHILD, m_root), m_folder);
    EXPECT_EQ(Next(TVGN_NEXT, m_folder), m_last);
    EXPECT_EQ(Next(TVGN_NEXT, m_last), nullptr);
    EXPECT_EQ(Next(TVGN_PARENT, m_printer), m_folder);
    EXPECT_EQ(Next(TVGN_PARENT, m_root), nullptr);
}

// The caret is on printer, which goes together with its parent folder, so it has to move to last,
// the sibling after folder. The old handle of printer is then refused, and TVI_ROOT stands for the
// whole tree.
TEST_F(TreeViewTest, DeletesAnItemWithWhatIsBelowIt) {
    Ask(TVM_SELECTITEM, TVGN_CARET, m_printer);
    EXPECT_EQ(TakeTold(), (std::vector<Told>{{1, static_cast<int>(TVN_SELCHANGED)}}));
    EXPECT_TRUE(Ask(TVM_DELETEITEM, 0, m_folder));
    EXPECT_EQ(Next(TVGN_CARET), m_last);
    EXPECT_EQ(Next(TVGN_CHILD, m_root), m_last);
    EXPECT_FALSE(Ask(TVM_DELETEITEM, 0, m_printer));
    EXPECT_TRUE(Ask(TVM_DELETEITEM, 0, TVI_ROOT));
    EXPECT_EQ(Next(TVGN_ROOT), nullptr);
}

TEST_F(TreeViewTest, KeysFoldAndWalk) {
    Ask(TVM_SELECTITEM, TVGN_CARET, m_root);
    // Folded items are passed over. The first Down finds nothing unfolded below root and stays,
    // Right unfolds root, and Down from folder reaches last because printer is still folded away.
    // Left on last, which has no children, climbs to its parent.
    const struct {
        WORD key;
        HTREEITEM selected;
    } steps[] = {{VK_DOWN, m_root}, {VK_RIGHT, m_root}, {VK_DOWN, m_folder}, {VK_DOWN, m_last}, {VK_LEFT, m_root}};
    for (const auto& [key, selected] : steps) {
        PressKey(m_tree, key);
        EXPECT_EQ(LabelOf(Next(TVGN_CARET)), LabelOf(selected)) << key;
    }
}

TEST_F(TreeViewTest, ALabelIsTypedInARealEditFieldAndTakenWhenTheParentAgrees) {
    // The cases work on the same item in turn, so the two that keep the label come before the one
    // that changes it.
    const struct {
        WORD key;
        bool agrees;
        std::u16string label;
    } cases[] = {{VK_ESCAPE, true, u"last"}, {VK_RETURN, false, u"last"}, {VK_RETURN, true, u"new"}};
    for (const auto& [key, agrees, label] : cases) {
        // Other notifications get 0, which lets the editing begin: a nonzero answer to
        // TVN_BEGINLABELEDIT would forbid it. agrees is copied because m_answer outlives this pass
        // of the loop.
        m_answer = [&, agrees = agrees](NMHDR* notification) -> LRESULT { return notification->code == TVN_ENDLABELEDIT && agrees; };
        const auto edit = reinterpret_cast<HWND>(Ask(TVM_EDITLABELW, 0, m_last));
        ASSERT_TRUE(IsWindow(edit));
        EXPECT_EQ(reinterpret_cast<HWND>(Ask(TVM_GETEDITCONTROL, 0, nullptr)), edit);
        TypeText(edit, u"new");
        PressKey(edit, key);
        EXPECT_FALSE(IsWindow(edit));
        EXPECT_EQ(LabelOf(m_last), label);
    }
}

TEST_F(TreeViewTest, ADragBeginsWhenThePressedPointerMoves) {
    SendMessageW(m_tree, WM_LBUTTONDOWN, MK_LBUTTON, MAKELONG(50, 5));
    // One pixel is still part of a click, 20 pixels each way are a drag. SetUp emptied m_told, so
    // back() relies on the press having told something.
    SendMessageW(m_tree, WM_MOUSEMOVE, MK_LBUTTON, MAKELONG(51, 5));
    EXPECT_NE(m_told.back().code, static_cast<int>(TVN_BEGINDRAG));
    SendMessageW(m_tree, WM_MOUSEMOVE, MK_LBUTTON, MAKELONG(70, 25));
    EXPECT_EQ(m_told.back().code, static_cast<int>(TVN_BEGINDRAG));
}

TEST_F(TreeViewTest, ASecondClickTypesTheLabelAndADoubleClickFolds) {
    constexpr int X = 25, Y = 5;   // on the root's label
    host::Settings().timeScale = 0.01;
    SetFocus(m_tree);
    const auto isTyping = [&] { return Ask(TVM_GETEDITCONTROL, 0, nullptr) != 0; };
    const auto isUnfolded = [&] {
        TVITEMW item = {};
        item.mask = TVIF_STATE;
        item.hItem = m_root;
        SendMessageW(m_tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        return (item.state & TVIS_EXPANDED) != 0;
    };
    ClickAt(m_tree, X, Y);
    ClickAt(m_tree, X, Y);
    // The second click met an item that was already selected, which starts a delay before its
    // label is edited. The double click has to cancel that delay.
    SendMessageW(m_tree, WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELONG(X, Y));
    EXPECT_TRUE(isUnfolded());
    SetTimer(m_window, 1, 1000, nullptr);   // later than one of the tree's would be
    MSG message = {};
    // Serves messages up to the first timer of the given window. That one is dispatched too, since
    // the tree opens its edit field in answer to its timer.
    const auto serveTimers = [&](HWND hwndLast) {
        while (GetMessageW(&message, nullptr, 0, 0) && !(message.message == WM_TIMER && message.hwnd == hwndLast))
            DispatchMessageW(&message);
        DispatchMessageW(&message);
    };
    serveTimers(m_window);
    EXPECT_FALSE(isTyping());
    ClickAt(m_tree, X, Y);
    serveTimers(m_tree);
    EXPECT_TRUE(isTyping());
}

}   // namespace
