/*
 * Decodes PNG resources into 32-bit pixels and draws them through cairo or hands them out as a
 * bitmap. LoadResource drops the old picture and Decode fills in the new one. The pixels are kept
 * unblended, so transparency by index or colour can still be applied at each Draw, by
 * GetBlendedPixels.
 */
#include "platform/image.h"
#include <png.h>
#include <cstring>
#include <memory>
#include <span>
#include "platform/graphics/Canvas.h"

namespace {

// 67,108,864 pixels, which take 256 MiB at 4 bytes each.
constexpr std::size_t MOST_PIXELS = 1 << 26;

// The simple reading functions give colours only, but an index may name the transparent one. The data have been decoded before,
// so the chunks in front of the pixels are whole.
std::vector<DWORD> FindPalette(std::span<const BYTE> data) {
    // A chunk is a length of 4 bytes, a name of 4, the data and a checksum of 4: the data begin
    // after 8, and 12 bytes come on top of their length.
    constexpr std::size_t SIGNATURE = 8, AROUND = 12, HEADER = 8;
    for (std::size_t place = SIGNATURE; place + AROUND <= data.size();) {
        const BYTE* chunk = data.data() + place;
        // The length has its highest byte first: 00 00 03 00 is 768 bytes, or 256 colours of 3
        // bytes.
        const std::size_t length = chunk[0] << 24 | chunk[1] << 16 | chunk[2] << 8 | chunk[3];
        // The loop's condition keeps this subtraction from wrapping. The palette stands before the
        // pixels, so the search can end at the first IDAT.
        if (length > data.size() - place - AROUND || std::memcmp(chunk + 4, "IDAT", 4) == 0) break;
        if (std::memcmp(chunk + 4, "PLTE", 4) == 0) {
            std::vector<DWORD> palette;
            for (const BYTE* color = chunk + HEADER; color + 3 <= chunk + HEADER + length; color += 3)
                palette.push_back(color[0] << 16 | color[1] << 8 | color[2]);
            return palette;
        }
        place += length + AROUND;
    }
    return {};
}

struct SurfaceDeleter {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};

}   // namespace

CxImage::CxImage(DWORD) {}

bool CxImage::LoadResource(HRSRC hResource, DWORD dwFormat, HMODULE hModule) {
    // Cleared first, so that a failed load leaves no old picture behind.
    m_pixels.clear();
    m_width = m_height = 0;
    const void* data = hResource ? LockResource(::LoadResource(hModule, hResource)) : nullptr;
    return data && dwFormat == CXIMAGE_FORMAT_PNG && Decode(data, SizeofResource(hModule, hResource));
}

bool CxImage::Decode(const void* data, std::size_t size) {
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    // Frees the reader's state on each way out, also after a failure.
    const std::unique_ptr<png_image, void (*)(png_image*)> release(&image, png_image_free);
    if (!png_image_begin_read_from_memory(&image, data, size)) return false;
    // What the file holds must be read here, before format is overwritten with the layout wanted
    // for the output.
    m_hasAlpha = image.format & PNG_FORMAT_FLAG_ALPHA;
    const bool hasPalette = image.format & PNG_FORMAT_FLAG_COLORMAP;
    image.format = PNG_FORMAT_BGRA;
    // Widened before multiplying, as the product of two 32-bit sizes may not fit into 32 bits.
    const std::size_t count = static_cast<std::size_t>(image.width) * image.height;
    if (count == 0 || count > MOST_PIXELS) return false;
    // Decoded into a local vector, so that a picture that breaks off half-way never reaches the
    // members.
    std::vector<DWORD> pixels(count);
    if (!png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr)) return false;
    m_pixels = std::move(pixels);
    m_palette = hasPalette ? FindPalette({static_cast<const BYTE*>(data), size}) : std::vector<DWORD>();
    m_width = image.width;
    m_height = image.height;
    return true;
}

std::vector<DWORD> CxImage::GetBlendedPixels() const {
    const auto index = static_cast<std::size_t>(m_transparentIndex);
    // An index beyond the palette, or a picture without one, falls back to the transparent colour.
    const DWORD transparent = index < m_palette.size() ? m_palette[index] : platform::ToPixel(m_transparentColor);
    // A picture with its own alpha ignores the transparent index and colour.
    const bool usesColor = !m_hasAlpha && m_transparentIndex >= 0;
    std::vector<DWORD> blended(m_pixels.size());
    for (std::size_t n = 0; n < m_pixels.size(); ++n) {
        const DWORD pixel = m_pixels[n], alpha = pixel >> 24;
        // The skipped pixel stays 0, which is fully transparent.
        if (usesColor && (pixel & platform::WHITE_PIXEL) == transparent) continue;
        // Cairo's ARGB32 wants colours already multiplied by alpha. The 127 rounds to the nearest:
        // 200 at alpha 128 gives (25600 + 127) / 255 = 100.
        const auto part = [=](int shift) { return ((pixel >> shift & 0xFF) * alpha + 127) / 255 << shift; };
        blended[n] = alpha << 24 | part(16) | part(8) | part(0);
    }
    return blended;
}

bool CxImage::Draw(HDC hdc, int x, int y, int cx, int cy, const RECT* pClip) const {
    const auto context = platform::FindContext(hdc);
    if (!context || !IsValid()) return false;
    const int width = static_cast<int>(m_width), height = static_cast<int>(m_height);
    // A negative size stands for the picture's own.
    if (cx < 0) cx = width;
    if (cy < 0) cy = height;
    // Nothing to draw counts as success. A scale of 0 further down would put cairo into an error
    // state.
    if (cx == 0 || cy == 0) return true;

    std::vector<DWORD> pixels = GetBlendedPixels();
    // Cairo uses the vector's memory without copying it, so pixels must be declared first and stay
    // unchanged until the surface is gone.
    const std::unique_ptr<cairo_surface_t, SurfaceDeleter> picture(
        cairo_image_surface_create_for_data(reinterpret_cast<BYTE*>(pixels.data()), CAIRO_FORMAT_ARGB32, width, height, width * 4));
    platform::Canvas canvas(*context);
    cairo_t* cairo = canvas.GetCairo();
    if (pClip) {
        cairo_rectangle(cairo, pClip->left, pClip->top, pClip->right - pClip->left, pClip->bottom - pClip->top);
        // Clips intersect, so only what lies in both pClip and the target is painted. Both are set
        // before the scaling, in the context's own units.
        cairo_clip(cairo);
    }
    cairo_rectangle(cairo, x, y, cx, cy);
    // Needed because the padded pattern has no end, and the paint below would cover everything
    // around the picture.
    cairo_clip(cairo);
    cairo_translate(cairo, x, y);
    // From here on one unit is one pixel of the picture: 16 pixels drawn 40 wide give a factor of
    // 2.5.
    cairo_scale(cairo, static_cast<double>(cx) / width, static_cast<double>(cy) / height);
    cairo_set_source_surface(cairo, picture.get(), 0, 0);
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);   // stretched edges stay whole
    cairo_paint(cairo);
    return true;
}

HBITMAP CxImage::MakeBitmap(HDC hdc) const {
    if (!IsValid() || !platform::FindContext(hdc)) return nullptr;
    // Passes the pixels as decoded, neither multiplied by alpha nor with the transparent colour
    // applied.
    return CreateBitmap(static_cast<int>(m_width), static_cast<int>(m_height), 1, 32, m_pixels.data());
}
