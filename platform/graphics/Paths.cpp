/*
 * Turns text into the points and types that GetPath hands out. BeginPath drops the former path and
 * opens a new one, AddText lets cairo trace and flatten the laid text, and Add translates cairo's
 * parts into GDI's. EndPath closes the recording; before that, FlattenPath and GetPath fail.
 */
#include <algorithm>
#include <cmath>
#include "platform/graphics/DeviceContext.h"

using platform::Path;

namespace {

template<class Object>
using CairoOwner = std::unique_ptr<Object, void (*)(Object*)>;

POINT ToPoint(const cairo_path_data_t& data) {
    return {static_cast<LONG>(std::lround(data.point.x)), static_cast<LONG>(std::lround(data.point.y))};
}

}   // namespace

void Path::AddText(const LaidText& text, POINT corner, bool isCentered, bool withCell) {
    // Without bounds: cairo leaves out characters that lie far outside a surface.
    const CairoOwner<cairo_surface_t> surface(cairo_recording_surface_create(CAIRO_CONTENT_ALPHA, nullptr), cairo_surface_destroy);
    const CairoOwner<cairo_t> cairo(cairo_create(surface.get()), cairo_destroy);
    constexpr double HALF_PIXEL = 0.5;
    cairo_set_tolerance(cairo.get(), HALF_PIXEL / 2);   // rounding the points takes its part, too
    text.MoveOriginTo(cairo.get(), corner, isCentered);
    if (withCell) cairo_rectangle(cairo.get(), 0, 0, text.GetWidth(), text.GetHeight());
    text.AddOutline(cairo.get());
    // Cairo gives a copied path in the coordinates of the current matrix. Without this reset the
    // points would be relative to the text's own origin.
    cairo_identity_matrix(cairo.get());
    const CairoOwner<cairo_path_t> path(cairo_copy_path_flat(cairo.get()), cairo_path_destroy);
    if (path->status == CAIRO_STATUS_SUCCESS) Add(*path);
}

void Path::Add(const cairo_path_t& path) {
    // The length counts the header and its points, so it leads to the next header. A flat path has
    // only moves, lines and closings, and the first two carry one point, at part[1].
    for (int n = 0; n < path.num_data; n += path.data[n].header.length) {
        const cairo_path_data_t* part = &path.data[n];
        if (part->header.type == CAIRO_PATH_CLOSE_PATH) {
            CloseFigure();
            continue;
        }
        const bool isStart = part->header.type == CAIRO_PATH_MOVE_TO;
        if (isStart && !m_types.empty() && m_types.back() == PT_MOVETO) m_points.pop_back(), m_types.pop_back();   // led nowhere
        m_points.push_back(ToPoint(part[1]));
        m_types.push_back(isStart ? PT_MOVETO : PT_LINETO);
    }
    // Cairo adds a move after a closed figure; at the end of the path no figure follows it.
    if (!m_types.empty() && m_types.back() == PT_MOVETO) m_points.pop_back(), m_types.pop_back();
}

// The figure's start isn't told again at its end.
void Path::CloseFigure() {
    // Searched from the back, so this is the start of the current figure. A figure that is only a
    // start has no line that could carry the closing flag.
    const auto start = std::find(m_types.rbegin(), m_types.rend(), PT_MOVETO);
    if (start == m_types.rbegin() || start == m_types.rend()) return;
    const POINT first = m_points[m_types.rend() - start - 1], last = m_points.back();
    // A square told as (0,0) (10,0) (10,10) (0,10) (0,0) keeps four points, and the fourth gets
    // the flag. The last test keeps a lone line, so that the flag doesn't land on a move.
    if (first.x == last.x && first.y == last.y && m_types.end()[-2] != PT_MOVETO) m_points.pop_back(), m_types.pop_back();
    m_types.back() |= PT_CLOSEFIGURE;
}

BOOL BeginPath(HDC hdc) {
    const auto context = platform::FindContext(hdc);
    if (context) context->path.Begin();
    return context != nullptr;
}

BOOL EndPath(HDC hdc) {
    const auto context = platform::FindContext(hdc);
    if (!context || !context->path.IsOpen()) return FALSE;
    context->path.End();
    return TRUE;
}

// There is nothing left to flatten, so this only tells whether a finished path exists.
BOOL FlattenPath(HDC hdc) {
    const auto context = platform::FindContext(hdc);
    return context && context->path.IsMade();
}

int GetPath(HDC hdc, POINT* pPoints, BYTE* pTypes, int cPoints) {
    const auto context = platform::FindContext(hdc);
    if (!context || !context->path.IsMade()) return -1;
    const std::vector<POINT>& points = context->path.GetPoints();
    const int count = static_cast<int>(points.size());
    // A count of 0 asks for the size, and the pointers may then be null. Otherwise the arrays must
    // hold the whole path, or nothing is written.
    if (cPoints == 0) return count;
    if (cPoints < count || !pPoints || !pTypes) return SetLastError(ERROR_INVALID_PARAMETER), -1;
    std::ranges::copy(points, pPoints);
    std::ranges::copy(context->path.GetTypes(), pTypes);
    return count;
}
