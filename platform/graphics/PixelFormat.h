// How the pixels of a bitmap lie in memory: 1, 4, 8, 16, 24 or 32 bits each. Not for the driver.
#pragma once
#include <cstdint>
#include <optional>
#include <vector>
#include "platform/graphics.h"

namespace platform {

using Pixel = std::uint32_t;   // 0x00RRGGBB
constexpr Pixel WHITE_PIXEL = 0xFFFFFF;
constexpr Pixel ToPixel(COLORREF color) { return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF); }

struct PixelFormat {
    int width = 0, height = 0;
    int bits = 0;
    bool isTopDown = false;
    std::vector<Pixel> colors;   // up to 8 bits
    int rowAlignment = 4;        // in bytes

    // Nothing for headers that can't be true or that this layer doesn't read.
    static std::optional<PixelFormat> FromHeader(const BITMAPINFO& info);
    static std::size_t GetHeaderSize(const BITMAPINFOHEADER& header);   // with the colours: where a packed bitmap's pixels start

    std::size_t GetRowSize() const;
    std::size_t GetSize() const { return GetRowSize() * height; }
    const BYTE* GetRow(const BYTE* pixels, int y) const { return pixels + GetRowSize() * (isTopDown ? y : height - 1 - y); }
    BYTE* GetRow(BYTE* pixels, int y) const { return const_cast<BYTE*>(GetRow(const_cast<const BYTE*>(pixels), y)); }
    // One row at a time.
    void Read(const BYTE* row, Pixel* pixels) const;
    void Write(BYTE* row, const Pixel* pixels) const;   // the nearest colours
};

}   // namespace platform
