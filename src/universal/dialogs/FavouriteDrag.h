// A printer that is dragged to another folder: its picture follows the pointer, the folder below is marked, and near its edges the tree
// scrolls. The drag lasts as long as the object.
#pragma once
#include "universal/dialogs/FavouriteTree.h"
#include "universal/dialogs/UniversalDlg.h"

class FavouriteDrag {
public:
    FavouriteDrag(HWND hwndPage, FavouriteTree& tree, HTREEITEM hPrinter, ImageList hPicture);   // the page gets the pointer's messages
    ~FavouriteDrag();
    FavouriteDrag(const FavouriteDrag&) = delete;
    FavouriteDrag& operator=(const FavouriteDrag&) = delete;

    void FollowPointer();
    void OnTimer(WPARAM wTimer);
    HTREEITEM GetPrinter() const { return m_hPrinter; }
    HTREEITEM FindTarget() const;   // the folder or root below the pointer; null: neither

private:
    POINT GetPlaceInTree() const;
    void MarkTarget(HTREEITEM hFolder);

    const HWND m_hwndPage;
    FavouriteTree& m_tree;
    const HTREEITEM m_hPrinter;
    const ImageList m_hPicture;
};
