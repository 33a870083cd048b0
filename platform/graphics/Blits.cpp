// Copies of pixels between contexts.
#include "platform/graphics/Canvas.h"

using platform::Canvas, platform::DeviceContext, platform::Pixel, platform::PixelFormat;

namespace {

struct Block {
    int x, y, cx, cy;
};

Pixel Combine(DWORD dwOperation, Pixel target, Pixel source) {
    switch (dwOperation) {
        case SRCCOPY:
            return source;
        case SRCAND:
            return target & source;
        case SRCPAINT:
            return target | source;
        case SRCINVERT:
            return target ^ source;
        case NOTSRCCOPY:
            // This sets the top byte as well, which does no harm because SetPixel sets it anyway.
            return ~source;
        default:
            // Copy has turned away unknown operations through IsKnown. One that is added there but
            // not here would paint black.
            return 0;   // BLACKNESS
    }
}

// A source pixel that changes nothing. Where a window was never painted it leaves through what lies below, as masks rely on.
bool IsNeutral(DWORD dwOperation, Pixel source) {
    // Such pixels have to be skipped, not just combined: SetPixel sets the top byte, and after
    // that ShowsParent no longer takes the spot for unpainted.
    if (dwOperation == SRCAND) return source == platform::WHITE_PIXEL;
    return source == 0 && (dwOperation == SRCPAINT || dwOperation == SRCINVERT);
}

bool IsKnown(DWORD dwOperation) {
    for (const DWORD known : {SRCCOPY, SRCAND, SRCPAINT, SRCINVERT, NOTSRCCOPY, BLACKNESS})
        if (dwOperation == known) return true;
    return false;
}

// Every context carries a selected bitmap, even one for a window, so isMemory must be asked first.
bool IsMonochrome(const DeviceContext& context) { return context.isMemory && context.bitmap->IsMonochrome(); }

// Between one-colour and coloured pictures the background colours say what is set.
Pixel Convert(Pixel pixel, const DeviceContext& source, const DeviceContext& target) {
    // Going to one colour, just the pixels in the source's background colour become white; this is
    // how a mask is made from a coloured picture. Copy gets here only if exactly one side is
    // monochrome.
    if (IsMonochrome(target)) return pixel == platform::ToPixel(source.backColor) ? platform::WHITE_PIXEL : 0;
    return platform::ToPixel(pixel ? target.backColor : target.textColor);
}

// Which of the source's columns or rows stands at each of the target's; -1: it lies outside.
std::vector<int> MapLines(int from, int count, int size, int targetCount) {
    std::vector<int> lines(targetCount);
    for (int n = 0; n < targetCount; ++n) {
        // Stretching 4 columns to 8 puts column 5 * 4 / 8 = 2 at target column 5; shrinking 4 to 2
        // takes columns 0 and 2. The wide type keeps the product from overflowing, and Copy makes
        // sure that targetCount isn't 0.
        const int line = from + static_cast<int>(static_cast<LONGLONG>(n) * count / targetCount);
        lines[n] = line >= 0 && line < size ? line : -1;
    }
    return lines;
}

// The source's pixels in the size of the target, read before anything is drawn: both may be one picture.
std::vector<Pixel> ReadScaled(DeviceContext& source, const DeviceContext& target, const Block& from, const Block& to) {
    // Starts as zeros, which is what remains where the source has no pixel. Those zeros are
    // converted like the others, so from a monochrome source they take the target's text colour.
    std::vector<Pixel> pixels(static_cast<std::size_t>(to.cx) * to.cy);
    const Canvas canvas(source);
    const std::vector<int> columns = MapLines(from.x, from.cx, canvas.GetWidth(), to.cx);
    const std::vector<int> rows = MapLines(from.y, from.cy, canvas.GetHeight(), to.cy);
    const bool isConverted = IsMonochrome(source) != IsMonochrome(target);
    Pixel* pixel = pixels.data();
    for (const int row : rows)
        for (const int column : columns) {
            if (row >= 0 && column >= 0) *pixel = canvas.GetPixel(column, row);
            if (isConverted) *pixel = Convert(*pixel, source, target);
            ++pixel;
        }
    return pixels;
}

BOOL Copy(HDC hdc, const Block& to, HDC hdcSource, const Block& from, DWORD dwOperation) {
    constexpr int LARGEST = 32767;
    const auto target = platform::FindContext(hdc);
    // BLACKNESS needs no source, and hdcSource may be null then. The target stands in so that the
    // steps below work unchanged.
    const auto source = dwOperation == BLACKNESS ? target : platform::FindContext(hdcSource);
    if (!target || !source || !IsKnown(dwOperation) || to.cx > LARGEST || to.cy > LARGEST) return FALSE;
    // Zero and negative sizes count as success, though nothing is drawn.
    if (to.cx <= 0 || to.cy <= 0 || from.cx <= 0 || from.cy <= 0) return TRUE;
    // The source's Canvas is gone again when this returns. If both contexts hold one bitmap, its
    // write-back is over before the target's Canvas opens; two at once could overwrite each
    // other's rows.
    const std::vector<Pixel> pixels = ReadScaled(*source, *target, from, to);
    Canvas canvas(*target);
    for (const RECT& part : canvas.GetVisibleParts({to.x, to.y, to.x + to.cx, to.y + to.cy}))
        for (int y = part.top; y < part.bottom; ++y) {
            // The buffer covers the whole target block, but a part may start inside it: with to.cx
            // = 5, a part one row down and 2 columns in starts at 1 * 5 + 2 = 7.
            const Pixel* pixel = &pixels[static_cast<std::size_t>(y - to.y) * to.cx + (part.left - to.x)];
            for (int x = part.left; x < part.right; ++x, ++pixel)
                if (!IsNeutral(dwOperation, *pixel)) canvas.SetPixel(x, y, Combine(dwOperation, canvas.GetPixel(x, y), *pixel));
        }
    return TRUE;
}

}   // namespace

BOOL BitBlt(HDC hdc, int x, int y, int cx, int cy, HDC hdcSource, int xSource, int ySource, DWORD dwOperation) {
    return Copy(hdc, {x, y, cx, cy}, hdcSource, {xSource, ySource, cx, cy}, dwOperation);
}

BOOL StretchBlt(HDC hdc, int x, int y, int cx, int cy, HDC hdcSource, int xSource, int ySource, int cxSource, int cySource,
                DWORD dwOperation) {
    return Copy(hdc, {x, y, cx, cy}, hdcSource, {xSource, ySource, cxSource, cySource}, dwOperation);
}

// The source's origin counts from the bottom of the picture, unless its rows start at the top.
int SetDIBitsToDevice(HDC hdc, int x, int y, DWORD cx, DWORD cy, int xSource, int ySource, UINT nStart, UINT cLines, const void* pBits,
                      const BITMAPINFO* pInfo, UINT uUsage) {
    const auto context = platform::FindContext(hdc);
    const std::optional<PixelFormat> format = pInfo ? PixelFormat::FromHeader(*pInfo) : std::nullopt;
    if (!context || !format || !pBits || uUsage != DIB_RGB_COLORS || nStart >= static_cast<UINT>(format->height)) return 0;
    // pBits may hold a band of the picture: its first row is row nStart, and cLines is cut to the
    // rows left from there.
    const int lines = static_cast<int>(std::min(cLines, format->height - nStart));
    Canvas canvas(*context);
    std::vector<Pixel> row(format->width);
    for (int line = 0; line < lines; ++line) {
        // Wide and signed, because the row may lie before ySource.
        const LONGLONG up = static_cast<LONGLONG>(nStart) + line - ySource;   // in the part that is copied
        if (up < 0 || up >= cy) continue;
        // With cy = 10, up = 0 lands on y + 9 if the rows start at the bottom, and on y if they
        // start at the top.
        const int targetY = static_cast<int>(y + (format->isTopDown ? up : cy - 1 - up));
        // Counts from the start of pBits without nStart, since the buffer begins with that row.
        format->Read(static_cast<const BYTE*>(pBits) + format->GetRowSize() * line, row.data());
        // Columns outside the picture leave the target as it was, whereas Copy treats them as
        // zeros.
        for (int column = std::max(xSource, 0); column < format->width && column - xSource < static_cast<LONGLONG>(cx); ++column)
            if (canvas.IsVisible(x + column - xSource, targetY)) canvas.SetPixel(x + column - xSource, targetY, row[column]);
    }
    // Counts the rows taken from the buffer, including those that fell outside the copied part.
    return lines;
}
