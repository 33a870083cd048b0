/*
 * Draws figures on a cairo image of 100 pixels per inch and writes it as a PNG file. The
 * constructor paints the paper white and sets a scale that stays in force, so that later calls can
 * give everything in the printer's dots. Fill does the drawing, and FillWithin calls it inside a
 * clip. Both put back the transformation that they found, so one drawing doesn't shift the next.
 */
#include "host/PagePicture.h"
#include <cairo.h>
#include <cerrno>
#include <numbers>
#include <stdexcept>
#include <system_error>
#include "platform/graphics.h"

namespace {

constexpr double DPI = 100;
constexpr COLORREF EDGE = 0xC0C0C0;   // of the paper and of what bounds a drawing

// Cuts off the fraction: 4960 dots at 600 per inch are 826 pixels.
int ToPixels(LONG dots, LONG dotsPerInch) { return static_cast<int>(dots * DPI / dotsPerInch); }

void SetColor(cairo_t* cairo, COLORREF color) {
    constexpr double MOST = 0xFF;
    cairo_set_source_rgb(cairo, (color & 0xFF) / MOST, (color >> 8 & 0xFF) / MOST, (color >> 16 & 0xFF) / MOST);
}

COLORREF ToGrey(COLORREF color) {   // as light as people see the colour
    // The weights add up to 1000, so white stays 255, while pure red becomes 255 * 299 / 1000 =
    // 76.
    const BYTE grey = ((color & 0xFF) * 299 + (color >> 8 & 0xFF) * 587 + (color >> 16 & 0xFF) * 114) / 1000;
    return RGB(grey, grey, grey);
}

}   // namespace

void PagePicture::Deleter::operator()(_cairo_surface* surface) const { cairo_surface_destroy(surface); }
void PagePicture::Deleter::operator()(_cairo* cairo) const { cairo_destroy(cairo); }

PagePicture::PagePicture(SIZE paper, LONG dotsPerInch, Inks inks)
    : m_surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, ToPixels(paper.cx, dotsPerInch), ToPixels(paper.cy, dotsPerInch))),
      m_cairo(cairo_create(m_surface.get())),
      m_inks(inks) {
    cairo_set_source_rgb(m_cairo.get(), 1, 1, 1);
    cairo_paint(m_cairo.get());
    cairo_scale(m_cairo.get(), DPI / dotsPerInch, DPI / dotsPerInch);
    // The scale applies to lines, too: 6 dots at 600 per inch are one pixel.
    cairo_set_line_width(m_cairo.get(), dotsPerInch / DPI);
    cairo_rectangle(m_cairo.get(), 0, 0, paper.cx, paper.cy);
    SetColor(m_cairo.get(), EDGE);
    cairo_stroke(m_cairo.get());
}

void PagePicture::Fill(const Figures& figures, COLORREF color, const Place& place) {
    cairo_t* const cairo = m_cairo.get();
    cairo_save(cairo);
    cairo_translate(cairo, place.x, place.y);
    cairo_rotate(cairo, place.angle * std::numbers::pi / 180);
    cairo_scale(cairo, place.scale, place.scale);
    for (const std::vector<POINT>& figure : figures) {
        for (const POINT& point : figure) cairo_line_to(cairo, point.x, point.y);
        cairo_close_path(cairo);
        // Closing leaves the current point at the figure's start, from where the next figure would
        // otherwise begin with a stray line.
        cairo_new_sub_path(cairo);
    }
    // The path holds points that are already transformed and isn't part of the saved state, so it
    // stays as it is for the fill.
    cairo_restore(cairo);
    SetColor(cairo, m_inks == Inks::BLACK ? ToGrey(color) : color);
    cairo_fill(cairo);
}

void PagePicture::FillWithin(const Figures& figures, COLORREF color, const Place& place, const RECT& clip) {
    cairo_t* const cairo = m_cairo.get();
    cairo_save(cairo);
    cairo_rectangle(cairo, clip.left + place.x, clip.top + place.y, clip.right - clip.left, clip.bottom - clip.top);
    SetColor(cairo, EDGE);
    // Keeps the rectangle for cairo_clip, which then clears it, so that Fill begins with an empty
    // path.
    cairo_stroke_preserve(cairo);
    cairo_clip(cairo);
    Fill(figures, color, place);
    cairo_restore(cairo);
}

void PagePicture::Save(const std::string& pngFile) const {
    errno = 0;   // it has the reason where the library tells only that it couldn't write
    const cairo_status_t status = cairo_surface_write_to_png(m_surface.get(), pngFile.c_str());
    if (status == CAIRO_STATUS_SUCCESS) return;
    const std::string reason = errno ? std::generic_category().message(errno) : cairo_status_to_string(status);
    throw std::runtime_error("Can't write " + pngFile + ": " + reason + ".");
}
