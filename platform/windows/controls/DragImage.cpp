// The picture that follows the pointer while something is dragged: a window that lets the pointer through.
#include <utility>
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ImageList.h"

namespace platform {

namespace {

constexpr const WCHAR* CLASS_NAME = u"DragImage";

// The one drag of this thread, shared by the ImageList_ functions and the window's painting. A
// drag is running while images is set.
struct Drag {
    HIMAGELIST images = nullptr;
    int image = 0;
    POINT hotspot = {};
    HWND window = nullptr, over = nullptr;   // over: whose client area places are in; null: the screen
};
thread_local Drag t_drag;

class DragImage : public Control {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override {
        // The window lies right under the pointer; without this answer it would take the messages
        // meant for the windows beneath.
        return uMessage == WM_NCHITTEST ? HTTRANSPARENT : Control::OnMessage(uMessage, wParam, lParam);
    }
    void Paint(const Painter& painter) override {
        if (const ImageList* const images = FindImageList(t_drag.images)) images->Draw(painter.GetContext(), t_drag.image, 0, 0);
    }
    bool TakesFocus() const override { return false; }
};

const RegisterControlClass g_class{CLASS_NAME, ControlProcedure<DragImage>};

POINT GetCorner(int x, int y) {
    // The hotspot is the point of the picture that stays under the pointer: at 50, 40 with hotspot
    // 8, 8 the corner is 42, 32, still in the client area of the window that was entered.
    POINT corner = {x - t_drag.hotspot.x, y - t_drag.hotspot.y};
    if (t_drag.over) ClientToScreen(t_drag.over, &corner);
    return corner;
}

}   // namespace

}   // namespace platform

using namespace platform;

BOOL ImageList_BeginDrag(HIMAGELIST hImages, int nImage, int dxHotspot, int dyHotspot) {
    const ImageList* const images = FindImageList(hImages);
    // A second drag is refused until ImageList_EndDrag has ended the first.
    if (!images || t_drag.images) return FALSE;
    t_drag = {hImages, nImage, {dxHotspot, dyHotspot}};
    // The window starts out hidden, and ImageList_DragEnter shows it.
    t_drag.window = CreateWindowExW(WS_EX_TOPMOST | WS_EX_TRANSPARENT, CLASS_NAME, nullptr, WS_POPUP, 0, 0, images->GetWidth(),
                                    images->GetHeight(), GetActiveWindow(), nullptr, nullptr, nullptr);
    return t_drag.window != nullptr;
}

BOOL ImageList_DragEnter(HWND hwnd, int x, int y) {
    t_drag.over = hwnd;
    // Moved before it is shown, so that the picture doesn't flash up at its last place.
    if (!ImageList_DragMove(x, y)) return FALSE;
    ShowWindow(t_drag.window, SW_SHOWNA);
    return TRUE;
}

BOOL ImageList_DragMove(int x, int y) {
    if (!t_drag.window) return FALSE;
    const POINT corner = GetCorner(x, y);
    return SetWindowPos(t_drag.window, nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE);
}

BOOL ImageList_DragLeave(HWND) {
    if (!t_drag.window) return FALSE;
    // This only hides the picture; the drag goes on and may enter another window.
    ShowWindow(t_drag.window, SW_HIDE);
    return TRUE;
}

void ImageList_EndDrag() {
    // The state is emptied before the window goes, so whatever runs during its destruction finds
    // no drag. Without a drag the call does nothing.
    const Drag drag = std::exchange(t_drag, {});
    if (drag.window) DestroyWindow(drag.window);
}
