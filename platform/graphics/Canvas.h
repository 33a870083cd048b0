// A context's pixels while a call draws on them. Not for the driver.
#pragma once
#include "platform/graphics/DeviceContext.h"

namespace platform {

class Canvas {
public:
    explicit Canvas(DeviceContext& context);
    ~Canvas();   // what was drawn gets into the bitmap
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    cairo_t* GetCairo();   // clipped, in whole pixels
    void SetColor(COLORREF color);
    void Fill(const RECT& rect, COLORREF color);

    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }
    bool IsVisible(int x, int y) const;   // inside of the picture and of the clip
    std::vector<RECT> GetVisibleParts(const RECT& rect) const;
    Pixel GetPixel(int x, int y) const { return Row(y)[x] & WHITE_PIXEL; }
    bool ShowsParent(int x, int y) const { return m_context.window && !Row(y)[x]; }   // nothing has been drawn there
    void SetPixel(int x, int y, Pixel pixel) { Row(y)[x] = pixel | OPAQUE_PIXEL; }

private:
    static constexpr Pixel OPAQUE_PIXEL = 0xFF000000;
    Pixel* Row(int y) const { return reinterpret_cast<Pixel*>(m_pixels + static_cast<std::ptrdiff_t>(m_stride) * y); }
    void OpenBitmap(Bitmap& bitmap);

    DeviceContext& m_context;
    cairo_surface_t* m_surface = nullptr;
    cairo_t* m_cairo = nullptr;
    Bitmap* m_converted = nullptr;   // its pixels are in another form than the surface's
    BYTE* m_pixels = nullptr;
    int m_width = 0, m_height = 0, m_stride = 0;
};

}   // namespace platform
