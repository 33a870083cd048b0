/*
 * Makes bitmap objects from sizes, headers and resources, and reads pixels back out of them. The
 * makers work out a PixelFormat first, let MakeBitmap allocate zeroed storage for it and pass the
 * result to Add, which trades it for a handle. A null bitmap goes through Add as a null handle, so
 * a failed allocation needs no check of its own. Resources go from Load through ReadPacked to Add:
 * a Program bitmap keeps the format of the data, a Device bitmap is converted to 32 bits.
 */
#include <algorithm>
#include <cstring>
#include "platform/graphics/Canvas.h"
#include "platform/kernel.h"

using platform::Bitmap, platform::Canvas, platform::Pixel, platform::PixelFormat;

int Bitmap::GetInfo(void* buffer, int size) const {
    BITMAP info = {0,      m_format.width, m_format.height, static_cast<LONG>(m_format.GetRowSize()), 1, static_cast<WORD>(m_format.bits),
                   nullptr};
    if (m_kind == Kind::Program) info.bmBits = const_cast<BYTE*>(m_pixels.data());
    if (!buffer) return sizeof info;
    // A negative size copies nothing, and a large one stops at the end of the structure.
    const int copied = std::clamp<int>(size, 0, sizeof info);
    std::memcpy(buffer, &info, copied);
    return copied;
}

namespace {

constexpr std::size_t MOST_BYTES = 1 << 30;
constexpr WORD RT_BITMAP = 2;

std::shared_ptr<Bitmap> MakeBitmap(const PixelFormat& format, Bitmap::Kind kind) {
    // Tested before the vector is allocated; exactly 1 << 30 bytes still pass.
    if (format.GetSize() > MOST_BYTES) return SetLastError(ERROR_NOT_ENOUGH_MEMORY), nullptr;
    return std::make_shared<Bitmap>(format, kind);
}

HBITMAP Add(std::shared_ptr<Bitmap> bitmap, const char* maker) {
    return bitmap ? static_cast<HBITMAP>(platform::AddGdiObject(std::move(bitmap), maker)) : nullptr;
}

// The colours that a program means when it gives none.
std::vector<Pixel> GetUsualColors(UINT bits) {
    if (bits > 8) return {};
    std::vector<Pixel> greys;
    const Pixel most = (1u << bits) - 1;
    // Multiplying comes before dividing to keep the steps exact: with 4 bits, n = 7 gives 7 * 255
    // / 15 = 119, or 0x77, and the last factor repeats that byte for all three colours as
    // 0x777777.
    for (Pixel n = 0; n <= most; ++n) greys.push_back(n * 255 / most * 0x010101);
    return greys;
}

// A bitmap as resources hold it: header, colours, pixels.
std::shared_ptr<Bitmap> ReadPacked(std::span<const BYTE> data, Bitmap::Kind kind) {
    const auto& info = *reinterpret_cast<const BITMAPINFO*>(data.data());
    // The test against the fixed header size must come first, since the second one already reads
    // header fields.
    if (data.size() < sizeof(BITMAPINFOHEADER) || PixelFormat::GetHeaderSize(info.bmiHeader) > data.size()) return nullptr;
    const std::optional<PixelFormat> format = PixelFormat::FromHeader(info);
    const std::span<const BYTE> pixels = data.subspan(PixelFormat::GetHeaderSize(info.bmiHeader));
    if (!format || pixels.size() < format->GetSize()) return nullptr;
    if (kind == Bitmap::Kind::Program) {
        const auto bitmap = MakeBitmap(*format, kind);
        // The data may be longer than the picture, and the storage has room for the picture alone.
        if (bitmap) std::ranges::copy(pixels.first(format->GetSize()), bitmap->GetPixels().begin());
        return bitmap;
    }
    // In this form Canvas can draw right in the bitmap's memory instead of converting the whole
    // picture for every call.
    const auto bitmap = MakeBitmap({format->width, format->height, 32, true, {}}, kind);
    if (!bitmap) return nullptr;
    std::vector<Pixel> row(format->width);
    for (int y = 0; y < format->height; ++y) {
        format->Read(format->GetRow(pixels.data(), y), row.data());
        bitmap->GetFormat().Write(bitmap->GetFormat().GetRow(bitmap->GetPixels().data(), y), row.data());
    }
    return bitmap;
}

HBITMAP Load(HINSTANCE hInstance, const WCHAR* szName, Bitmap::Kind kind, const char* maker) {
    const HRSRC resource = FindResourceW(hInstance, szName, MakeIntResourceW(RT_BITMAP));
    const void* data = resource ? LockResource(LoadResource(hInstance, resource)) : nullptr;
    if (!data) return nullptr;
    return Add(ReadPacked({static_cast<const BYTE*>(data), SizeofResource(hInstance, resource)}, kind), maker);
}

}   // namespace

HBITMAP CreateBitmap(int cx, int cy, UINT cPlanes, UINT cBits, const void* pBits) {
    // The negative height makes the rows start at the top. One colour is declared as used because
    // info has room for one; 0 would stand for a full table at 8 bits or fewer.
    BITMAPINFO info = {{sizeof(BITMAPINFOHEADER), cx, -cy, 1, static_cast<WORD>(cBits), BI_RGB, 0, 0, 0, 1, 0}, {}};
    std::optional<PixelFormat> format = cPlanes == 1 && cy > 0 ? PixelFormat::FromHeader(info) : std::nullopt;
    if (!format) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    format->colors = GetUsualColors(cBits);
    // Has to be set before MakeBitmap: the storage, and with it the number of bytes copied from
    // pBits, is sized by the format.
    format->rowAlignment = 2;
    auto bitmap = MakeBitmap(*format, Bitmap::Kind::Device);
    if (bitmap && pBits) std::memcpy(bitmap->GetPixels().data(), pBits, bitmap->GetPixels().size());
    return Add(std::move(bitmap), "CreateBitmap");
}

HBITMAP CreateCompatibleBitmap(HDC hdc, int cx, int cy) {
    const auto context = platform::FindContext(hdc);
    // Just the depth is taken from the selected bitmap; CreateBitmap gives the new one its own
    // greys.
    return context ? CreateBitmap(cx, cy, 1, context->isMemory ? context->bitmap->GetFormat().bits : 32, nullptr) : nullptr;
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* pInfo, UINT uUsage, void** ppBits, HANDLE hSection, DWORD) {
    if (ppBits) *ppBits = nullptr;
    const std::optional<PixelFormat> format = pInfo ? PixelFormat::FromHeader(*pInfo) : std::nullopt;
    if (!format || uUsage != DIB_RGB_COLORS || hSection) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    auto bitmap = MakeBitmap(*format, Bitmap::Kind::Program);
    // The pointer leads into the bitmap's own vector, so it is good only as long as the bitmap
    // lives.
    if (bitmap && ppBits) *ppBits = bitmap->GetPixels().data();
    return Add(std::move(bitmap), "CreateDIBSection");
}

HBITMAP LoadBitmapW(HINSTANCE hInstance, const WCHAR* szName) { return Load(hInstance, szName, Bitmap::Kind::Device, "LoadBitmapW"); }

HANDLE LoadImageW(HINSTANCE hInstance, const WCHAR* szName, UINT uType, int, int, UINT uFlags) {
    if (uType != IMAGE_BITMAP) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    return Load(hInstance, szName, uFlags & LR_CREATEDIBSECTION ? Bitmap::Kind::Program : Bitmap::Kind::Device, "LoadImageW");
}

COLORREF GetPixel(HDC hdc, int x, int y) {
    const auto context = platform::FindContext(hdc);
    constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
    if (!context) return CLR_INVALID;
    const Canvas canvas(*context);
    return canvas.IsVisible(x, y) ? platform::ToPixel(canvas.GetPixel(x, y)) : CLR_INVALID;   // the way back is the same
}

// Rows count from the bottom, whichever way they lie in the bitmap.
int GetDIBits(HDC hdc, HBITMAP hBitmap, UINT nStart, UINT cLines, void* pBits, BITMAPINFO* pInfo, UINT uUsage) {
    const auto bitmap = platform::FindGdiObjectAs<Bitmap>(hBitmap);
    if (!platform::FindContext(hdc) || !bitmap || !pInfo || uUsage != DIB_RGB_COLORS) return 0;
    const PixelFormat& own = bitmap->GetFormat();
    BITMAPINFOHEADER& header = pInfo->bmiHeader;
    if (!pBits) {
        const WORD bits = header.biBitCount ? header.biBitCount : static_cast<WORD>(own.bits);
        header = {header.biSize, own.width, own.height, 1, bits, BI_RGB, static_cast<DWORD>(own.GetSize()), 0, 0, 0, 0};
        return own.height;
    }
    if (header.biBitCount <= 8 && header.biBitCount != own.bits) return 0;   // other colours than its own aren't chosen for it
    // The caller's table must have room for all of these colours. They are filled in before
    // FromHeader reads the table, so that wanted knows them when it writes pixels.
    for (std::size_t n = 0; header.biBitCount <= 8 && n < own.colors.size(); ++n) std::memcpy(&pInfo->bmiColors[n], &own.colors[n], 4);
    const std::optional<PixelFormat> wanted = PixelFormat::FromHeader(*pInfo);
    // Keeps the unsigned subtraction below from wrapping round.
    if (!wanted || wanted->width != own.width || nStart >= static_cast<UINT>(own.height)) return 0;
    const int count = static_cast<int>(std::min(cLines, own.height - nStart));
    std::vector<Pixel> row(own.width);
    for (int n = 0; n < count; ++n) {
        // With a height of 10 and nStart = 2, the first row read is 7, the third from the bottom.
        own.Read(own.GetRow(bitmap->GetPixels().data(), own.height - 1 - static_cast<int>(nStart) - n), row.data());
        const int line = wanted->isTopDown ? count - 1 - n : n;
        wanted->Write(static_cast<BYTE*>(pBits) + wanted->GetRowSize() * line, row.data());
    }
    return count;
}
