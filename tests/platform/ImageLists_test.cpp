/*
 * Checks image lists by the pixels that a list view paints from them, and by the rules for
 * dragging. A strip of two pictures is drawn in memory and added with one colour as the mask. The
 * test then looks at a masked pixel and at its neighbour in the painted row, since the mask shows
 * its effect only there.
 */
#include "platform/graphics.h"
#include "tests/platform/ControlTest.h"

namespace {

constexpr int SIZE_OF_PICTURE = 4;
// The masked colour occurs in neither picture's visible part, so masking cannot remove any red or
// blue.
constexpr COLORREF MASKED = RGB(255, 0, 255), RED = RGB(200, 0, 0), BLUE = RGB(0, 0, 200);

class ImageListsTest : public ControlTest {
protected:
    // Two pictures side by side, each with a column of the masked colour at its left.
    static HBITMAP MakeStrip() {
        const HDC screen = GetDC(nullptr);
        // The bitmap is made for the screen, because one made for a fresh memory context would be
        // monochrome.
        const HBITMAP strip = CreateCompatibleBitmap(screen, 2 * SIZE_OF_PICTURE, SIZE_OF_PICTURE);
        const HDC context = CreateCompatibleDC(screen);
        ReleaseDC(nullptr, screen);
        const HGDIOBJ previous = SelectObject(context, strip);
        for (int picture = 0; picture < 2; ++picture) {
            const int left = picture * SIZE_OF_PICTURE;
            Fill(context, {left, 0, left + 1, SIZE_OF_PICTURE}, MASKED);
            // The right edge of a rectangle is not filled. For the second picture, column 4 is
            // masked and columns 5 to 7 are blue.
            Fill(context, {left + 1, 0, left + SIZE_OF_PICTURE, SIZE_OF_PICTURE}, picture ? BLUE : RED);
        }
        // A bitmap can be selected into one context at a time, so it has to be taken out before
        // others can use it.
        SelectObject(context, previous);
        DeleteDC(context);
        return strip;
    }
    static void Fill(HDC hdc, const RECT& place, COLORREF color) {
        const HBRUSH brush = CreateSolidBrush(color);
        FillRect(hdc, &place, brush);
        DeleteObject(brush);
    }
};

// A list view is where the pictures are seen.
TEST_F(ImageListsTest, MaskedPixelsShowWhatLiesBelow) {
    const HIMAGELIST images = ImageList_Create(SIZE_OF_PICTURE, SIZE_OF_PICTURE, ILC_COLOR24 | ILC_MASK, 1, 1);
    const HBITMAP strip = MakeStrip();
    // The strip is 8 pixels wide, so it is cut into two pictures although the list was created
    // with room for one. The result is the index of the first.
    EXPECT_EQ(ImageList_AddMasked(images, strip, MASKED), 0);
    // The list keeps its own copy of the pixels.
    DeleteObject(strip);
    const HWND list = Make(WC_LISTVIEW, LVS_REPORT | LVS_NOCOLUMNHEADER);
    SendMessageW(list, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(images));
    LVCOLUMNW column = {};
    column.mask = LVCF_WIDTH;
    column.cx = 100;
    SendMessageW(list, LVM_INSERTCOLUMNW, 0, reinterpret_cast<LPARAM>(&column));
    LVITEMW item = {};
    item.mask = LVIF_IMAGE;
    // The second picture is chosen, so a strip cut at the wrong place would show red or no blue.
    item.iImage = 1;
    SendMessageW(list, LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
    UpdateWindow(list);
    const HDC context = GetDC(list);
    // The picture begins at x = 3. Its first column is masked and shows the white background, and
    // the blue starts one pixel further on.
    EXPECT_EQ(GetPixel(context, 3, 10), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(context, 4, 10), BLUE);
    ReleaseDC(list, context);
    EXPECT_TRUE(ImageList_Destroy(images));
    // A destroyed list is recognised by its handle: destroying it again and adding to it both
    // fail.
    EXPECT_FALSE(ImageList_Destroy(images));
    EXPECT_EQ(ImageList_Add(images, nullptr, nullptr), -1);
}

TEST_F(ImageListsTest, OnePictureAtATimeIsDragged) {
    const HIMAGELIST images = ImageList_Create(SIZE_OF_PICTURE, SIZE_OF_PICTURE, ILC_COLOR24 | ILC_MASK, 1, 1);
    EXPECT_FALSE(ImageList_DragMove(5, 5));
    EXPECT_TRUE(ImageList_BeginDrag(images, 0, 1, 1));
    // A drag is already under way, so a second one is refused until ImageList_EndDrag. Moving
    // works only between the two as well.
    EXPECT_FALSE(ImageList_BeginDrag(images, 0, 0, 0));
    EXPECT_TRUE(ImageList_DragEnter(nullptr, 20, 20));
    EXPECT_TRUE(ImageList_DragLeave(nullptr));
    ImageList_EndDrag();
    EXPECT_FALSE(ImageList_DragMove(5, 5));
    ImageList_Destroy(images);
}

}   // namespace
