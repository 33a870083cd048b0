// What a device context remembers between calls. Not for the driver.
#pragma once
#include <cairo.h>
#include <memory>
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Font.h"
#include "platform/graphics/Path.h"
#include "platform/graphics/PenAndBrush.h"
#include "platform/windows/Window.h"

namespace platform {

struct RegionDeleter {
    void operator()(cairo_region_t* region) const { cairo_region_destroy(region); }
};
using Region = std::unique_ptr<cairo_region_t, RegionDeleter>;

class KeptDevMode {
public:
    void Copy(const DEVMODEW& mode) {
        const auto* bytes = reinterpret_cast<const BYTE*>(&mode);
        m_bytes.assign(bytes, bytes + mode.dmSize + mode.dmDriverExtra);
    }
    const DEVMODEW* Get() const { return m_bytes.size() >= sizeof(DEVMODEW) ? reinterpret_cast<const DEVMODEW*>(m_bytes.data()) : nullptr; }

private:
    host::Bytes m_bytes;
};

struct DeviceContext {
    const char* maker;       // the call that made it
    bool isBorrowed;         // goes back through ReleaseDC, not DeleteDC
    HWND window = nullptr;   // draws on its surface; without one on the bitmap
    bool isMemory = false;   // takes bitmaps

    Selection<Font> font{StockFont()};
    Selection<Pen> pen{StockPen()};
    Selection<Brush> brush{StockBrush()};
    Selection<Bitmap> bitmap{StockBitmap()};
    COLORREF textColor = 0, backColor = RGB(255, 255, 255);
    int backMode = OPAQUE, penOperation = R2_COPYPEN;
    UINT textAlign = TA_TOP;
    Path path;
    int graphicsMode = GM_COMPATIBLE;
    Region clip = nullptr;   // null: everything

    KeptDevMode deviceMode;   // of a printer
    bool isReset = false;     // the DEVMODE came with ResetDCW

    // In every new context; never deleted.
    static std::shared_ptr<Font> StockFont();
    static std::shared_ptr<Pen> StockPen();
    static std::shared_ptr<Brush> StockBrush();
    static std::shared_ptr<Bitmap> StockBitmap();
};

std::shared_ptr<DeviceContext> FindContext(HDC hdc);   // null sets the last error

}   // namespace platform
