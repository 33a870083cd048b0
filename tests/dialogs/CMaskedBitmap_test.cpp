/*
 * Checks how a bitmap with a transparent colour is kept and drawn. Rows of one pixel's height are
 * painted in memory, handed to TakeBitmap, drawn onto a row of paper and read back pixel by pixel.
 * The last pixel of a row names the colour that lets the paper show.
 */
#include "dialogs/CMaskedBitmap.h"
#include "tests/HostTest.h"

namespace {

constexpr COLORREF RED = RGB(200, 10, 20), GROUND = RGB(0, 128, 128), PAPER = RGB(1, 2, 3), BLACK = RGB(0, 0, 0);

class MaskedBitmap : public HostTest {
protected:
    // A row of pixels; the last one tells what is transparent.
    static HBITMAP MakeRow(const std::vector<COLORREF>& colors) {
        const HBITMAP hBitmap = CMaskedBitmap::CreateDIB(static_cast<int>(colors.size()), 1, 24);
        const MemoryDC hdc(CreateCompatibleDC(nullptr));
        const SelectedObject selected(hdc.get(), hBitmap);
        for (int x = 0; x < static_cast<int>(colors.size()); ++x) FillPixel(hdc.get(), x, colors[static_cast<SIZE_T>(x)]);
        return hBitmap;
    }
    // The picture starts at x = 1, so pixel 0 must stay paper: RED, GROUND, GROUND gives PAPER,
    // RED, PAPER, PAPER.
    static std::vector<COLORREF> DrawOnPaper(const CMaskedBitmap& bitmap) {
        constexpr int WIDTH = 4;
        const MemoryDC hdc(CreateCompatibleDC(nullptr));
        const Bitmap hBitmap(CMaskedBitmap::CreateDIB(WIDTH, 1, 24));
        const SelectedObject selected(hdc.get(), hBitmap.get());
        for (int x = 0; x < WIDTH; ++x) FillPixel(hdc.get(), x, PAPER);
        bitmap.Draw(hdc.get(), {1, 0});
        std::vector<COLORREF> colors;
        for (int x = 0; x < WIDTH; ++x) colors.push_back(GetPixel(hdc.get(), x, 0));
        return colors;
    }

private:
    static void FillPixel(HDC hdc, int x, COLORREF color) {
        // Right and bottom edges don't belong to a RECT, so this covers one pixel.
        const RECT pixel = {x, 0, x + 1, 1};
        FillRect(hdc, &pixel, Brush(CreateSolidBrush(color)).get());
    }
};

TEST_F(MaskedBitmap, LetsTheGroundThrough) {
    CMaskedBitmap bitmap;
    EXPECT_EQ(DrawOnPaper(bitmap), (std::vector{PAPER, PAPER, PAPER, PAPER}));
    EXPECT_FALSE(bitmap.TakeBitmap(nullptr));
    EXPECT_TRUE(bitmap.TakeBitmap(MakeRow({RED, GROUND, GROUND})));
    EXPECT_EQ(DrawOnPaper(bitmap), (std::vector{PAPER, RED, PAPER, PAPER}));
    EXPECT_FALSE(bitmap.TakeBitmap(nullptr));
    EXPECT_EQ(DrawOnPaper(bitmap), (std::vector{PAPER, RED, PAPER, PAPER})) << "keeps its picture";
    // A new picture brings its own transparent colour: BLACK is last now, so RED shows at x = 2.
    EXPECT_TRUE(bitmap.TakeBitmap(MakeRow({BLACK, RED, BLACK})));
    EXPECT_EQ(DrawOnPaper(bitmap), (std::vector{PAPER, PAPER, RED, PAPER}));
}

TEST_F(MaskedBitmap, MakesColourBitmapsOnly) {
    for (const DWORD dwBits : {16, 24, 32}) EXPECT_TRUE(Bitmap(CMaskedBitmap::CreateDIB(3, 2, dwBits)));
    // Null is expected here, so there is no handle to free.
    for (const DWORD dwBits : {1, 8}) EXPECT_FALSE(CMaskedBitmap::CreateDIB(3, 2, dwBits));
}

}   // namespace
