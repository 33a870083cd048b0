/*
 * Carries a favourite's picture along with the pointer for as long as the object lives, and
 * highlights the folder it would drop into. The constructor starts the drag picture, the mouse
 * capture and the timer, and the destructor undoes all of them. FollowPointer and OnTimer both
 * renew the highlight, the one when the pointer moves, the other when the tree may have scrolled.
 */
#include "universal/dialogs/FavouriteDrag.h"
#include <utility>

namespace {

constexpr WPARAM SCROLL_TIMER = 1;
constexpr UINT SCROLL_PERIOD = 100;   // milliseconds

POINT GetPointer() {
    POINT place{};
    GetCursorPos(&place);
    return place;
}

}   // namespace

FavouriteDrag::FavouriteDrag(HWND hwndPage, FavouriteTree& tree, HTREEITEM hPrinter, ImageList hPicture)
    : m_hwndPage(hwndPage), m_tree(tree), m_hPrinter(hPrinter), m_hPicture(std::move(hPicture)) {
    const POINT pointer = GetPointer();
    ImageList_BeginDrag(m_hPicture.get(), 0, 0, 0);
    // Without a window the picture is drawn over the whole screen, so this and ImageList_DragMove
    // take screen coordinates.
    ImageList_DragEnter(nullptr, pointer.x, pointer.y);
    ShowCursor(FALSE);
    // The capture keeps mouse messages coming to the page when the pointer leaves it.
    SetCapture(m_hwndPage);
    SetTimer(m_hwndPage, SCROLL_TIMER, SCROLL_PERIOD, nullptr);
    MarkTarget(FindTarget());
}

FavouriteDrag::~FavouriteDrag() {
    KillTimer(m_hwndPage, SCROLL_TIMER);
    // The capture may have gone to another window by now, and that one must keep it.
    if (GetCapture() == m_hwndPage) ReleaseCapture();
    // ShowCursor counts its calls, so this has to match the constructor's one exactly.
    ShowCursor(TRUE);
    ImageList_DragLeave(nullptr);
    ImageList_EndDrag();
    MarkTarget(nullptr);
}

void FavouriteDrag::FollowPointer() {
    const POINT pointer = GetPointer();
    ImageList_DragMove(pointer.x, pointer.y);
    MarkTarget(FindTarget());
}

void FavouriteDrag::OnTimer(WPARAM wTimer) {
    constexpr LONG EDGE = 40;   // pixels
    if (wTimer != SCROLL_TIMER) return;
    const POINT place = GetPlaceInTree();
    RECT tree{};
    GetClientRect(m_tree.GetWindow(), &tree);
    // No scrolling outside the tree. In one 300 pixels high, 0 to 39 scrolls up and 260 to 299
    // scrolls down, a line per tick.
    if (place.x < 0 || place.x >= tree.right || place.y < 0 || place.y >= tree.bottom) return;
    if (place.y < EDGE)
        SendMessageW(m_tree.GetWindow(), WM_VSCROLL, SB_LINEUP, 0);
    else if (place.y >= tree.bottom - EDGE)
        SendMessageW(m_tree.GetWindow(), WM_VSCROLL, SB_LINEDOWN, 0);
    // Scrolling moves other items under a pointer that rests, so the target is looked up again.
    MarkTarget(FindTarget());
}

POINT FavouriteDrag::GetPlaceInTree() const {
    POINT place = GetPointer();
    ScreenToClient(m_tree.GetWindow(), &place);
    return place;
}

HTREEITEM FavouriteDrag::FindTarget() const {
    TVHITTESTINFO test{};
    test.pt = GetPlaceInTree();
    return m_tree.GetFolder(reinterpret_cast<HTREEITEM>(SendMessageW(m_tree.GetWindow(), TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&test))));
}

// The drop highlight is separate from the selection, which stays as it was; null removes the
// highlight.
void FavouriteDrag::MarkTarget(HTREEITEM hFolder) {
    SendMessageW(m_tree.GetWindow(), TVM_SELECTITEM, TVGN_DROPHILITE, reinterpret_cast<LPARAM>(hFolder));
}
