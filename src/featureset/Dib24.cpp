#include "featureset/Dib24.h"
#include <algorithm>
#include "common/GdiHandles.h"

namespace {

constexpr WORD BITS = 24;
constexpr SIZE_T PIXEL = BITS / 8;

SIZE_T GetOffset(const Dib24& image, LONG lRow, LONG lColumn) {
    return DibImageSize(image.header.biWidth, 1, BITS) * lRow + PIXEL * lColumn;
}

template<class Move>   // a pixel's new row and column
Dib24 MovePixels(const Dib24& image, Dib24 target, Move move) {
    for (LONG lRow = 0; lRow < image.header.biHeight; ++lRow)
        for (LONG lColumn = 0; lColumn < image.header.biWidth; ++lColumn) {
            const auto [lNewRow, lNewColumn] = move(lRow, lColumn);
            std::copy_n(&image.pixels[GetOffset(image, lRow, lColumn)], PIXEL, &target.pixels[GetOffset(target, lNewRow, lNewColumn)]);
        }
    return target;
}

struct Position {
    LONG lRow, lColumn;
};

}   // namespace

SIZE_T DibImageSize(LONG lWidth, LONG lHeight, WORD wBitsPerPixel) {
    constexpr SIZE_T ROW_UNIT = 32;
    return (SIZE_T{static_cast<DWORD>(lWidth)} * wBitsPerPixel + ROW_UNIT - 1) / ROW_UNIT * (ROW_UNIT / 8) * static_cast<DWORD>(lHeight);
}

Dib24 Create24BitDIB(LONG lWidth, LONG lHeight) {
    constexpr LONG PIXELS_PER_METRE = 2834, LONGEST = 0x7FFF;
    if (lWidth <= 0 || lHeight <= 0 || lWidth > LONGEST || lHeight > LONGEST) return {};
    return {.header = {.biSize = sizeof(BITMAPINFOHEADER),
                       .biWidth = lWidth,
                       .biHeight = lHeight,
                       .biPlanes = 1,
                       .biBitCount = BITS,
                       .biCompression = BI_RGB,
                       .biSizeImage = 0,
                       .biXPelsPerMeter = PIXELS_PER_METRE,
                       .biYPelsPerMeter = PIXELS_PER_METRE,
                       .biClrUsed = 0,
                       .biClrImportant = 0},
            .pixels = std::vector<BYTE>(DibImageSize(lWidth, lHeight, BITS))};
}

Dib24 Read24BitDIB(HBITMAP hBitmap) {
    BITMAP bitmap = {};
    if (!GetObjectA(hBitmap, sizeof bitmap, &bitmap)) return {};
    Dib24 image = Create24BitDIB(bitmap.bmWidth, bitmap.bmHeight);
    BITMAPINFO info = {.bmiHeader = image.header, .bmiColors = {}};
    const MemoryDC context(CreateCompatibleDC(nullptr));
    if (image.pixels.empty() || !GetDIBits(context.get(), hBitmap, 0, bitmap.bmHeight, image.pixels.data(), &info, DIB_RGB_COLORS))
        return {};
    return image;
}

Dib24 Rotate180Dib24(const Dib24& image) {
    const LONG lWidth = image.header.biWidth, lHeight = image.header.biHeight;
    return MovePixels(image, Create24BitDIB(lWidth, lHeight), [=](LONG lRow, LONG lColumn) {
        return Position{lHeight - 1 - lRow, lWidth - 1 - lColumn};
    });
}

Dib24 RotateDib90(const Dib24& image, bool bFirstRowLeft) {
    const LONG lWidth = image.header.biWidth, lHeight = image.header.biHeight;
    return MovePixels(image, Create24BitDIB(lHeight, lWidth), [=](LONG lRow, LONG lColumn) {
        return bFirstRowLeft ? Position{lWidth - 1 - lColumn, lRow} : Position{lColumn, lHeight - 1 - lRow};
    });
}
