// What a person sees of a window: its own surface, over it those of its children, over all the lists that have dropped down.
#include <cairo.h>
#include <algorithm>
#include "platform/host.h"
#include "platform/windows/Look.h"
#include "platform/windows/MessageQueue.h"
#include "platform/windows/Painting.h"
#include "platform/windows/controls/Painter.h"

using namespace platform;

namespace {

void SetColor(cairo_t* cairo, COLORREF color) {
    // A COLORREF has red in its lowest byte: 0x0080FF gives red 1.0, green 128 / 255 = 0.5 and
    // blue 0.
    cairo_set_source_rgb(cairo, (color & 0xFF) / 255.0, (color >> 8 & 0xFF) / 255.0, (color >> 16 & 0xFF) / 255.0);
}

void Fill(cairo_t* cairo, int x, int y, int cx, int cy, COLORREF color) {
    SetColor(cairo, color);
    cairo_rectangle(cairo, x, y, cx, cy);
    cairo_fill(cairo);
}

// Owns a surface and the context that draws on it. The surface has to be declared first, because
// members are made in that order and the context needs it. A copy would destroy both twice, hence
// none is allowed.
class Sheet {
public:
    Sheet(int width, int height)
        : m_surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), m_cairo(cairo_create(m_surface)) {}
    ~Sheet() {
        cairo_destroy(m_cairo);
        cairo_surface_destroy(m_surface);
    }
    Sheet(const Sheet&) = delete;

    cairo_t* GetCairo() const { return m_cairo; }
    cairo_surface_t* GetSurface() const { return m_surface; }

private:
    cairo_surface_t* const m_surface;
    cairo_t* const m_cairo;
};

COLORREF GetBorderColor(const Window& control) {
    // Being disabled counts before having the focus.
    if (control.Has(WS_DISABLED)) return look::LIGHT_BORDER;
    return control.handle == GetFocus() ? look::HIGHLIGHT : look::BORDER;
}

// The drawing's origin is the corner of the window's client area.
void DrawInside(cairo_t* cairo, const Window& window) {
    const RECT client = ClientOf(window);
    cairo_save(cairo);
    cairo_rectangle(cairo, 0, 0, client.right, client.bottom);
    // Cuts off what children would draw outside this client area. The clip holds for the whole
    // recursion and ends with the restore below.
    cairo_clip(cairo);
    cairo_set_source_surface(cairo, SurfaceOf(window.handle), 0, 0);
    cairo_paint(cairo);
    const std::vector<WindowRef> children = WindowTable::Get().ChildrenOf(window.handle);
    // The list has the topmost child first, so it is drawn from its end and upper children cover
    // lower ones.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (!(*child)->Has(WS_VISIBLE)) continue;
        const POINT place = (*child)->position;
        const RECT frame = FrameOf(**child);
        const SIZE size = (*child)->size;
        cairo_save(cairo);
        // A child's position is the corner of its frame, while its drawing starts at its client
        // area.
        cairo_translate(cairo, place.x + frame.left, place.y + frame.top);
        DrawInside(cairo, **child);
        cairo_restore(cairo);
        if (!frame.left) continue;
        SetColor(cairo, GetBorderColor(**child));
        cairo_set_line_width(cairo, 1);
        // A line one pixel wide runs through the middle of pixels, hence the halves. At position
        // 10 with size 20 it goes from 10.5 to 29.5 and fills exactly the pixels 10 and 29; on
        // whole numbers it would blur over two.
        cairo_rectangle(cairo, place.x + 0.5, place.y + 0.5, size.cx - 1, size.cy - 1);
        cairo_stroke(cairo);
    }
    cairo_restore(cairo);
}

// Texts are drawn by device contexts only, so the caption is made in a bitmap first.
void DrawCaption(cairo_t* cairo, const Window& window, const RECT& place) {
    const int cx = place.right - place.left, cy = place.bottom - place.top;
    BITMAPINFO info = {};
    // The negative height puts the top row first, as cairo expects it.
    info.bmiHeader = {sizeof info.bmiHeader, cx, -cy, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* pixels = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &pixels, nullptr, 0);
    if (!bitmap) return;
    const HDC hdc = CreateCompatibleDC(nullptr);
    const HGDIOBJ previous = SelectObject(hdc, bitmap);
    {
        // The block ends the painter while its device context still exists.
        const Painter painter(hdc, nullptr);
        const int margin = cy / 3;
        painter.Fill({0, 0, cx, cy}, look::WINDOW);
        // The text stops one and a half caption heights before the right edge, to leave the close
        // box free. With cx 300 and cy 30 it runs from 10 to 255, and the cross begins at 270. The
        // maximum keeps the rectangle from turning inside out in a narrow window.
        painter.Text({margin, 0, std::max(margin, cx - cy * 3 / 2), cy}, window.text, look::TEXT_COLOR);
    }
    // RGB24 ignores the fourth byte of a pixel, so it doesn't matter what the text drawing leaves
    // there. Both sides use four bytes a pixel, so the rows match: 100 pixels are 400 bytes.
    const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_RGB24, cx);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(static_cast<BYTE*>(pixels), CAIRO_FORMAT_RGB24, cx, cy, stride);
    cairo_set_source_surface(cairo, surface, place.left, place.top);
    cairo_paint(cairo);
    // The surface merely borrows the bitmap's pixels, so all painting from it has to be done
    // before DeleteObject. The bitmap in turn must leave its device context before it is deleted.
    cairo_surface_destroy(surface);
    SelectObject(hdc, previous);
    DeleteDC(hdc);
    DeleteObject(bitmap);
}

void DrawCloseBox(cairo_t* cairo, const RECT& caption) {
    // The cross takes the middle third of the height: in a caption of 30 it is 10 in size,
    // starting 10 below the top and 30 before the right edge.
    const int height = caption.bottom - caption.top, size = height / 3;
    const int x = caption.right - height, y = caption.top + (height - size) / 2;
    SetColor(cairo, look::TEXT_COLOR);
    cairo_set_line_width(cairo, 1);
    cairo_move_to(cairo, x, y);
    cairo_line_to(cairo, x + size, y + size);
    cairo_move_to(cairo, x + size, y);
    cairo_line_to(cairo, x, y + size);
    cairo_stroke(cairo);
}

// Around a client area at the origin.
void DrawFrame(cairo_t* cairo, const Window& window) {
    const RECT frame = FrameOf(window);
    const SIZE size = window.size;
    // The whole window is filled with the border's colour first; client area and caption then
    // cover it and leave the border standing.
    if (frame.left) Fill(cairo, -frame.left, -frame.top, size.cx, size.cy, look::BORDER);
    const RECT client = ClientOf(window);
    // A window with WS_EX_TRANSPARENT gets no ground, so what lies below shows where it draws
    // nothing.
    if (!(window.exStyle & WS_EX_TRANSPARENT)) Fill(cairo, 0, 0, client.right, client.bottom, look::FACE);
    if (!window.HasCaption()) return;
    // The client area begins at 0, so the caption lies at negative heights. It starts one pixel
    // late to keep the border's top row: a frame of 30 gives -29 to 0.
    const RECT caption = {0, 1 - frame.top, client.right, 0};
    DrawCaption(cairo, window, caption);
    if (window.Has(WS_SYSMENU)) DrawCloseBox(cairo, caption);
}

RECT OnScreen(const Window& window, bool withFrame) {
    const POINT origin = OriginOf(window);
    const RECT client = ClientOf(window);
    // OriginOf is the corner of the client area, so the frame is added outwards on all sides.
    const RECT frame = withFrame ? FrameOf(window) : RECT{};
    return {origin.x - frame.left, origin.y - frame.top, origin.x + client.right + frame.right, origin.y + client.bottom + frame.bottom};
}

bool BelongsTo(const Window& window, HWND hwndTop) {
    constexpr const WCHAR* DROPPED_LIST = u"ComboLBox";
    // Dropped lists and topmost windows are top-level windows of their own. Only the parent handle
    // tells whose they are.
    const bool isPart = window.windowClass->name == DROPPED_LIST || window.exStyle & WS_EX_TOPMOST;
    return isPart && window.Has(WS_VISIBLE) && window.parent == hwndTop;
}

// The window and what has popped up from it, the lowest first.
std::vector<WindowRef> LayersOf(const WindowRef& top) {
    std::vector<WindowRef> layers = {top};
    const std::vector<WindowRef> windows = WindowTable::Get().ChildrenOf(nullptr);
    // From the end of the list, as with children, so that the topmost is drawn last.
    for (auto window = windows.rbegin(); window != windows.rend(); ++window)
        if (BelongsTo(**window, top->handle)) layers.push_back(*window);
    return layers;
}

struct Drawing {
    RECT place;   // on the screen
    std::unique_ptr<Sheet> sheet;
};

// Goes over the layers twice, because the sheet can be made only when the rectangle around all of
// them is known. A window at {100, 100, 300, 200} with a list at {120, 180, 220, 260} gives {100,
// 100, 300, 260}, a sheet of 200 by 160.
Drawing Draw(const WindowRef& top, bool withFrame) {
    const std::vector<WindowRef> layers = LayersOf(top);
    RECT all = OnScreen(*top, withFrame);
    for (const WindowRef& layer : layers) {
        // Brings the surfaces up to date before they are copied. The window procedures run on the
        // calling thread here, so this has to be the windows' own thread.
        PaintAll(layer);
        // The wish for no frame concerns the window itself; what has popped up keeps its frame.
        const RECT place = OnScreen(*layer, withFrame || layer != top);
        all = {std::min(all.left, place.left), std::min(all.top, place.top), std::max(all.right, place.right),
               std::max(all.bottom, place.bottom)};
    }
    Drawing drawing{all, std::make_unique<Sheet>(all.right - all.left, all.bottom - all.top)};
    cairo_t* cairo = drawing.sheet->GetCairo();
    for (const WindowRef& layer : layers) {
        constexpr double DRAGGED = 0.6;   // so that its target stays readable
        const bool isDragged = layer->exStyle & WS_EX_TRANSPARENT;
        const POINT origin = OriginOf(*layer);
        cairo_save(cairo);
        // From screen coordinates to those of the sheet, whose corner is the corner of the common
        // rectangle.
        cairo_translate(cairo, origin.x - all.left, origin.y - all.top);
        // The layer is first drawn as a whole and then faded once. Fading its parts singly would
        // let the lower ones show through the upper.
        if (isDragged) cairo_push_group(cairo);
        if (withFrame || layer != top) DrawFrame(cairo, *layer);
        DrawInside(cairo, *layer);
        if (isDragged) {
            cairo_pop_group_to_source(cairo);
            cairo_paint_with_alpha(cairo, DRAGGED);
        }
        cairo_restore(cairo);
    }
    // Drawing must be finished before the pixels are read directly.
    cairo_surface_flush(drawing.sheet->GetSurface());
    return drawing;
}

}   // namespace

host::Image host::Show(HWND topWindow) {
    const WindowRef top = FindWindow(topWindow);
    if (!top) return {};
    const Drawing drawing = Draw(top, false);
    const POINT origin = OriginOf(*top);
    // Place of the picture relative to the client area: 0, 0 as long as nothing sticks out to the
    // left or above, and x = -10 if a list begins 10 pixels further left.
    Image image{drawing.place.left - origin.x,
                drawing.place.top - origin.y,
                drawing.place.right - drawing.place.left,
                drawing.place.bottom - drawing.place.top,
                {}};
    const auto* first = reinterpret_cast<const DWORD*>(cairo_image_surface_get_data(drawing.sheet->GetSurface()));
    // Copied, because the sheet and its pixels end with this function. The product is formed as
    // size_t so that it can't overflow an int.
    image.pixels.assign(first, first + std::size_t(image.width) * image.height);   // rows of whole pixels have no gaps between them
    return image;
}

ULONGLONG host::CountWork(HWND topWindow) {
    const WindowRef top = FindWindow(topWindow);
    return top ? top->queue->served : 0;
}

bool host::Picture(HWND hwnd, const std::string& pngFile) {
    const WindowRef window = FindWindow(hwnd);
    if (!window) return false;
    const Drawing drawing = Draw(window, true);
    // False as well when the file can't be written.
    return cairo_surface_write_to_png(drawing.sheet->GetSurface(), pngFile.c_str()) == CAIRO_STATUS_SUCCESS;
}
