// Rows in a tree, whose labels can be typed over and dragged.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "platform/windows/controls/RowsControl.h"

// An HTREEITEM is the address of one of these, so an item must stay at the same address as long as
// it exists.
struct TreeItem {
    // Null only in the root and in an item not yet linked; GetLevel and Select climb through it to
    // the root.
    TreeItem* parent = nullptr;
    // Owns the items below. As they are held by pointer, their addresses stay the same when the
    // vector grows or shifts.
    std::vector<std::unique_ptr<TreeItem>> children;
    std::u16string text;
    int image = 0, selectedImage = 0;
    LPARAM data = 0;
    bool isExpanded = false;
};

namespace platform {

class TreeView : public RowsControl {
public:
    void EndEdit(bool isCancelled);   // of the label that is being typed

protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void OnKey(WORD key, HeldKeys keys) override;
    void OnRowPress(int row, POINT point, HeldKeys keys) override;
    void OnMove(POINT point, bool isPressed) override;
    void OnRelease(POINT point) override;

    int GetRowCount() const override { return static_cast<int>(m_rows.size()); }
    int GetRowHeight() const override;
    bool MayScroll() const override { return true; }
    std::u16string GetRowText(int row) const override { return m_rows[row]->text; }
    void PaintRow(const Painter& painter, int row, const RECT& place) override;
    bool IsChosen(int row) const override { return m_rows[row] == m_selected; }
    // Only choosing has an effect: one item is selected at a time, and it loses that when another
    // is chosen.
    void SetRowState(int row, bool isChosen, bool) override {
        if (isChosen) Select(m_rows[row]);
    }

private:
    // Runs from left to right; HitTest uses the values as indexes into its flags.
    enum class Part { Indent, Button, Picture, Label, Right };
    struct Layout {
        int button, picture, label, end;   // where each begins
    };

    LRESULT OnTreeMessage(UINT uMessage, WPARAM wParam, LPARAM lParam);
    bool Holds(const TreeItem& below, HTREEITEM hItem) const;
    TreeItem* Find(HTREEITEM hItem);   // null: it isn't in the tree any more
    int GetRow(const TreeItem* item) const;
    int GetLevel(const TreeItem& item) const;
    void RowsMoved();

    HTREEITEM Insert(const TVINSERTSTRUCTW& insertion);
    bool Delete(HTREEITEM hItem);
    void Expand(TreeItem& item, bool isExpanded);
    HTREEITEM GetNext(UINT relation, HTREEITEM hItem);
    HTREEITEM GetLastVisible() const;
    bool SelectAs(UINT kind, HTREEITEM hItem);
    void Select(TreeItem* item);
    bool GetItem(TVITEMW& wanted);
    bool SetItem(const TVITEMW& change);
    TVITEMW Describe(TreeItem* item) const;
    HTREEITEM HitTest(TVHITTESTINFO& test);

    void OnDoubleClick(POINT point);
    HWND StartEdit(HTREEITEM hItem);
    Layout GetLayout(int row) const;
    Part GetPartAt(int row, int x) const;

    // Holds the top items but is never a row itself, and its handle isn't given out.
    TreeItem m_root;
    std::vector<TreeItem*> m_rows;   // what isn't folded away
    // Plain pointers into the tree: Delete must clear or move each one before the item it points
    // to is destroyed.
    TreeItem *m_selected = nullptr, *m_dropTarget = nullptr, *m_edited = nullptr, *m_pressed = nullptr;
    POINT m_pressedAt = {};
    bool m_isClickedAgain = false;   // on the label that was selected before
    // Outlives m_edited for a moment: while the parent is told that typing ended, the field still
    // exists.
    HWND m_hwndEdit = nullptr;
    HIMAGELIST m_images = nullptr;   // its owner destroys it
};

}   // namespace platform
