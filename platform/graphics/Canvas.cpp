/*
 * Lends a context's pixels to one call as a Cairo image surface, for drawing through Cairo or for
 * direct access by row. A window's surface and a 32-bit top-down bitmap are used in place; other
 * bitmaps are converted on opening and written back by the destructor. The context and its bitmap
 * must therefore outlive the Canvas, and changes to a converted bitmap show only after its end.
 */
#include "platform/graphics/Canvas.h"

namespace platform {

Canvas::Canvas(DeviceContext& context) : m_context(context) {
    if (context.window) {
        m_surface = SurfaceOf(context.window);
        // Takes a reference of its own, so the destructor can give one up whichever way the
        // surface came about.
        if (m_surface) cairo_surface_reference(m_surface);
    } else {
        OpenBitmap(*context.bitmap);
    }
    // With a size of 0 by 0 nothing is visible, so callers that ask first touch no pixels.
    if (!m_surface) m_surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 0, 0);   // the window is gone
    // Cairo requires this before its memory is accessed directly.
    cairo_surface_flush(m_surface);
    m_pixels = cairo_image_surface_get_data(m_surface);
    m_stride = cairo_image_surface_get_stride(m_surface);
    m_width = cairo_image_surface_get_width(m_surface);
    m_height = cairo_image_surface_get_height(m_surface);
}

void Canvas::OpenBitmap(Bitmap& bitmap) {
    const PixelFormat& format = bitmap.GetFormat();
    if (format.bits == 32 && format.isTopDown) {
        m_surface = cairo_image_surface_create_for_data(bitmap.GetPixels().data(), CAIRO_FORMAT_RGB24, format.width, format.height,
                                                        static_cast<int>(format.GetRowSize()));
        return;
    }
    m_surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, format.width, format.height);
    // m_converted is still null here, which keeps the destructor from writing back rows that don't
    // exist.
    if (cairo_surface_status(m_surface)) return;
    m_converted = &bitmap;
    // Row needs these two already, before the constructor sets them for all cases.
    m_pixels = cairo_image_surface_get_data(m_surface);
    m_stride = cairo_image_surface_get_stride(m_surface);
    for (int y = 0; y < format.height; ++y) format.Read(format.GetRow(bitmap.GetPixels().data(), y), Row(y));
    cairo_surface_mark_dirty(m_surface);
}

Canvas::~Canvas() {
    if (m_cairo) cairo_destroy(m_cairo);
    // Drawing has to be finished in memory before the rows below are read from it.
    cairo_surface_flush(m_surface);
    if (m_converted) {
        const PixelFormat& format = m_converted->GetFormat();
        for (int y = 0; y < format.height; ++y) format.Write(format.GetRow(m_converted->GetPixels().data(), y), Row(y));
    }
    cairo_surface_mark_dirty(m_surface);
    cairo_surface_destroy(m_surface);
}

cairo_t* Canvas::GetCairo() {
    if (m_cairo) return m_cairo;
    m_cairo = cairo_create(m_surface);
    cairo_set_line_width(m_cairo, 1);
    // The clip is taken over once, at the first call; later changes to the context's clip don't
    // reach this cairo_t.
    if (!m_context.clip) return m_cairo;
    for (int n = 0; n < cairo_region_num_rectangles(m_context.clip.get()); ++n) {
        cairo_rectangle_int_t rect;
        cairo_region_get_rectangle(m_context.clip.get(), n, &rect);
        cairo_rectangle(m_cairo, rect.x, rect.y, rect.width, rect.height);
    }
    // A clip without rectangles leaves an empty path, and clipping to that hides everything.
    cairo_clip(m_cairo);
    return m_cairo;
}

void Canvas::SetColor(COLORREF color) {
    // A COLORREF has red in its lowest byte: 0x0000FF gives 1.0, 0, 0.
    const auto part = [=](int shift) { return (color >> shift & 0xFF) / 255.0; };
    cairo_set_source_rgb(GetCairo(), part(0), part(8), part(16));
}

void Canvas::Fill(const RECT& rect, COLORREF color) {
    SetColor(color);
    cairo_rectangle(GetCairo(), rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
    cairo_fill(GetCairo());
}

bool Canvas::IsVisible(int x, int y) const {
    return x >= 0 && y >= 0 && x < m_width && y < m_height && (!m_context.clip || cairo_region_contains_point(m_context.clip.get(), x, y));
}

std::vector<RECT> Canvas::GetVisibleParts(const RECT& rect) const {
    const auto toRegion = [](const RECT& part) {
        const cairo_rectangle_int_t area = {part.left, part.top, std::max(part.right - part.left, 0), std::max(part.bottom - part.top, 0)};
        return Region(cairo_region_create_rectangle(&area));
    };
    // Starting from the picture's bounds lets callers use the parts as row and column numbers
    // without further checks. The parts don't overlap, so an operation such as SRCINVERT meets
    // each pixel once.
    const Region visible = toRegion({0, 0, m_width, m_height});
    cairo_region_intersect(visible.get(), toRegion(rect).get());
    if (m_context.clip) cairo_region_intersect(visible.get(), m_context.clip.get());
    std::vector<RECT> parts(cairo_region_num_rectangles(visible.get()));
    for (std::size_t n = 0; n < parts.size(); ++n) {
        cairo_rectangle_int_t part;
        cairo_region_get_rectangle(visible.get(), static_cast<int>(n), &part);
        parts[n] = {part.x, part.y, part.x + part.width, part.y + part.height};
    }
    return parts;
}

}   // namespace platform
