/*
 * Translates rows of bitmap memory to and from 0x00RRGGBB pixels. FromHeader checks a header and
 * takes over its colour table, GetRowSize gives the distance between rows, and Read and Write
 * convert one row whose start the caller finds with GetRow. Up to 8 bits a pixel is an index into
 * the colours; above that it holds the colour itself.
 */
#include "platform/graphics/PixelFormat.h"
#include <algorithm>
#include <array>
#include <cstring>

namespace platform {

namespace {

// At 32 bits a row then has at most 1,048,544 bits, so the offsets in Read and Write fit an int.
constexpr int LARGEST_SIDE = 32767;

constexpr int Red(Pixel pixel) { return pixel >> 16 & 0xFF; }
constexpr int Green(Pixel pixel) { return pixel >> 8 & 0xFF; }
constexpr int Blue(Pixel pixel) { return pixel & 0xFF; }

int GetDistance(Pixel left, Pixel right) {
    const int red = Red(left) - Red(right), green = Green(left) - Green(right), blue = Blue(left) - Blue(right);
    return red * red + green * green + blue * blue;
}

// Of equally near colours the first wins. An empty table gives 0.
unsigned FindNearest(const std::vector<Pixel>& colors, Pixel pixel) {
    const auto nearest = std::ranges::min_element(colors, {}, [=](Pixel color) { return GetDistance(color, pixel); });
    return static_cast<unsigned>(nearest - colors.begin());
}

// 16 bits: five each.
constexpr int Widen(int value) { return value << 3 | value >> 2; }

}   // namespace

std::optional<PixelFormat> PixelFormat::FromHeader(const BITMAPINFO& info) {
    const BITMAPINFOHEADER& header = info.bmiHeader;
    constexpr std::array DEPTHS = {1, 4, 8, 16, 24, 32};
    const bool isKnown = header.biSize >= sizeof header && header.biCompression == BI_RGB && std::ranges::count(DEPTHS, header.biBitCount);
    if (!isKnown || header.biWidth <= 0 || header.biWidth > LARGEST_SIDE) return {};
    // The lower limit also keeps the most negative LONG away from std::abs, which couldn't
    // represent the result.
    if (header.biHeight == 0 || header.biHeight > LARGEST_SIDE || header.biHeight < -LARGEST_SIDE) return {};
    PixelFormat format{header.biWidth, std::abs(header.biHeight), header.biBitCount, header.biHeight < 0, {}};
    if (format.bits > 8) return format;
    // biClrUsed of 0 stands for a full table, 16 colours at 4 bits. Larger counts are cut to that,
    // as no index could reach the rest.
    const DWORD most = 1u << format.bits, count = header.biClrUsed ? std::min(header.biClrUsed, most) : most;
    // The colours follow the header by its own stated size, so longer header versions work, too.
    // The caller's memory must reach that far.
    const auto* colors = reinterpret_cast<const RGBQUAD*>(reinterpret_cast<const BYTE*>(&info) + header.biSize);
    for (DWORD n = 0; n < count; ++n) format.colors.push_back(colors[n].rgbRed << 16 | colors[n].rgbGreen << 8 | colors[n].rgbBlue);
    return format;
}

std::size_t PixelFormat::GetHeaderSize(const BITMAPINFOHEADER& header) {
    const std::size_t all = header.biBitCount <= 8 ? 1u << header.biBitCount : 0;
    return header.biSize + sizeof(RGBQUAD) * (header.biClrUsed ? header.biClrUsed : all);
}

// Bits are rounded up to bytes, then bytes to the alignment: 10 pixels of 24 bits take 30 bytes,
// and 32 with an alignment of 4.
std::size_t PixelFormat::GetRowSize() const {
    const std::size_t bytes = (static_cast<std::size_t>(width) * bits + 7) / 8;
    return (bytes + rowAlignment - 1) / rowAlignment * rowAlignment;
}

void PixelFormat::Read(const BYTE* row, Pixel* pixels) const {
    for (int x = 0; x < width; ++x) {
        if (bits == 32) {
            std::memcpy(&pixels[x], row + x * 4, 4);
            pixels[x] &= WHITE_PIXEL;
        } else if (bits == 24) {
            pixels[x] = row[x * 3] | row[x * 3 + 1] << 8 | row[x * 3 + 2] << 16;
        } else if (bits == 16) {
            const int value = row[x * 2] | row[x * 2 + 1] << 8;
            pixels[x] = Widen(value >> 10 & 31) << 16 | Widen(value >> 5 & 31) << 8 | Widen(value & 31);
        } else {
            // The leftmost pixel has the highest bits. At 4 bits, x = 3 starts at bit 12: byte 1,
            // shift 8 - 4 - 4 = 0, the lower half. Indexes beyond a short table read as black.
            const int bit = x * bits, index = row[bit / 8] >> (8 - bits - bit % 8) & ((1 << bits) - 1);
            pixels[x] = static_cast<std::size_t>(index) < colors.size() ? colors[index] : 0;
        }
    }
}

void PixelFormat::Write(BYTE* row, const Pixel* pixels) const {
    for (int x = 0; x < width; ++x) {
        const Pixel pixel = pixels[x] & WHITE_PIXEL;
        if (bits >= 24) {
            std::memcpy(row + x * (bits / 8), &pixel, bits / 8);
        } else if (bits == 16) {
            const int value = Red(pixel) >> 3 << 10 | Green(pixel) >> 3 << 5 | Blue(pixel) >> 3;
            row[x * 2] = static_cast<BYTE>(value);
            row[x * 2 + 1] = static_cast<BYTE>(value >> 8);
        } else {
            const int bit = x * bits, shift = 8 - bits - bit % 8, mask = ((1 << bits) - 1) << shift;
            // Only this pixel's bits are replaced, since its neighbours share the byte.
            row[bit / 8] = static_cast<BYTE>((row[bit / 8] & ~mask) | FindNearest(colors, pixel) << shift);
        }
    }
}

}   // namespace platform
