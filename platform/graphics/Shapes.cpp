/*
 * Makes pens and solid brushes, and draws rectangles, rounded ones and focus frames. Each drawing
 * call looks up the context and puts a Canvas on it for that call. FillRect takes its brush as an
 * argument, while RoundRect uses the pen, brush and pen operation that the context holds at that
 * moment, so these have to be selected before.
 */
#include <cmath>
#include <numbers>
#include "platform/graphics/Canvas.h"

using platform::Canvas, platform::DeviceContext;

namespace {

// Window classes name a colour of the desktop in place of a brush, counted from 1.
COLORREF GetDesktopColor(int index) {
    constexpr int COLOR_BTNFACE = 15;
    // FillRect has already taken off the 1, so a brush value of 16 arrives here as 15 and gives
    // the grey. Other indexes are white.
    return index == COLOR_BTNFACE ? RGB(240, 240, 240) : RGB(255, 255, 255);
}

bool IsDesktopColor(HBRUSH hBrush) {
    constexpr std::uintptr_t COLORS = 31;
    // Values 1 to 31 count as colours. A null brush wraps to the largest number and so isn't one.
    return reinterpret_cast<std::uintptr_t>(hBrush) - 1 < COLORS;
}

// cx and cy are the radii of the corners. Cairo's angles run clockwise on the screen, so the
// corners go from bottom right by way of bottom left and top left to top right, and each arc is
// joined to the last one by a straight side.
void AddRoundedPath(cairo_t* cairo, double left, double top, double right, double bottom, double cx, double cy) {
    if (cx <= 0 || cy <= 0) return cairo_rectangle(cairo, left, top, right - left, bottom - top);
    constexpr double QUARTER = std::numbers::pi / 2;
    const auto corner = [&](double x, double y, int quarter) {
        cairo_save(cairo);
        cairo_translate(cairo, x, y);
        cairo_scale(cairo, cx, cy);
        cairo_arc(cairo, 0, 0, 1, quarter * QUARTER, (quarter + 1) * QUARTER);
        // The points already added keep their stretched places, but the pen set later mustn't be
        // stretched with them.
        cairo_restore(cairo);
    };
    cairo_new_path(cairo);
    corner(right - cx, bottom - cy, 0);
    corner(left + cx, bottom - cy, 1);
    corner(left + cx, top + cy, 2);
    corner(right - cx, top + cy, 3);
    cairo_close_path(cairo);
}

}   // namespace

HBRUSH CreateSolidBrush(COLORREF crColor) {
    return static_cast<HBRUSH>(platform::AddGdiObject(std::make_shared<platform::Brush>(crColor), "CreateSolidBrush"));
}

// The style is ignored: every pen draws a solid line.
HPEN CreatePen(int, int cWidth, COLORREF crColor) {
    return static_cast<HPEN>(platform::AddGdiObject(std::make_shared<platform::Pen>(cWidth, crColor), "CreatePen"));
}

int FillRect(HDC hdc, const RECT* pRect, HBRUSH hBrush) {
    const auto context = platform::FindContext(hdc);
    if (!context || !pRect) return FALSE;
    if (IsDesktopColor(hBrush)) {
        Canvas(*context).Fill(*pRect, GetDesktopColor(static_cast<int>(reinterpret_cast<std::uintptr_t>(hBrush)) - 1));
        return TRUE;
    }
    const auto brush = platform::FindGdiObjectAs<platform::Brush>(hBrush);
    if (!brush) return FALSE;
    if (brush->IsVisible()) Canvas(*context).Fill(*pRect, brush->GetColor());
    return TRUE;
}

// Every other pixel is inverted, so drawing it again takes it away.
BOOL DrawFocusRect(HDC hdc, const RECT* pRect) {
    const auto context = platform::FindContext(hdc);
    if (!context || !pRect) return FALSE;
    Canvas canvas(*context);
    const auto invert = [&](int x, int y) {
        // Odd sums are left out, negative ones too, where the remainder is -1.
        if ((x + y) % 2 || !canvas.IsVisible(x, y)) return;
        const platform::Pixel ground = canvas.ShowsParent(x, y) ? platform::WHITE_PIXEL : canvas.GetPixel(x, y);
        canvas.SetPixel(x, y, ground ^ platform::WHITE_PIXEL);
    };
    for (int x = pRect->left; x < pRect->right; ++x) {
        invert(x, pRect->top);
        // In a frame one pixel high, top and bottom are the same row, and inverting it twice would
        // leave nothing to see. The sides below leave out the corners for the same reason.
        if (pRect->bottom - 1 > pRect->top) invert(x, pRect->bottom - 1);
    }
    for (int y = pRect->top + 1; y < pRect->bottom - 1; ++y) {
        invert(pRect->left, y);
        if (pRect->right - 1 > pRect->left) invert(pRect->right - 1, y);
    }
    return TRUE;
}

BOOL RoundRect(HDC hdc, int left, int top, int right, int bottom, int cxCorner, int cyCorner) {
    const auto context = platform::FindContext(hdc);
    if (!context) return FALSE;
    const int width = context->pen->GetWidth();
    // A shape with no room inside its outline isn't drawn, but that is no failure.
    if (right - left <= width || bottom - top <= width) return TRUE;
    Canvas canvas(*context);
    cairo_t* cairo = canvas.GetCairo();
    // Cairo lays half of the line on each side of the path. With a pen of 1 from 10 to 20, the
    // path runs from 10.5 to 19.5 and the line covers exactly the pixels 10 to 19.
    const double half = width / 2.0;
    AddRoundedPath(cairo, left + half, top + half, right - half, bottom - half, cxCorner / 2.0, cyCorner / 2.0);
    // Only black and white pens are drawn so; for them this is what a bitwise "and" gives.
    cairo_set_operator(cairo, context->penOperation == R2_MASKPEN ? CAIRO_OPERATOR_MULTIPLY : CAIRO_OPERATOR_OVER);
    if (context->brush->IsVisible()) {
        canvas.SetColor(context->brush->GetColor());
        // Keeps the path for the outline, which comes second so that the fill doesn't cover its
        // inner half.
        cairo_fill_preserve(cairo);
    }
    canvas.SetColor(context->pen->GetColor());
    cairo_set_line_width(cairo, width);
    cairo_stroke(cairo);
    return TRUE;
}

BOOL Rectangle(HDC hdc, int left, int top, int right, int bottom) { return RoundRect(hdc, left, top, right, bottom, 0, 0); }

int SetROP2(HDC hdc, int nOperation) {
    const auto context = platform::FindContext(hdc);
    return context ? std::exchange(context->penOperation, nOperation) : 0;
}
