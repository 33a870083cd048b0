// Drawing objects and device contexts, given back at the end of their scope.
#pragma once
#include <memory>
#include "platform/graphics.h"

inline constexpr int POINTS_PER_INCH = 72;   // in which fonts are measured

struct GdiObjectDeleter {
    void operator()(void* hObject) const { DeleteObject(hObject); }
};
template<class Handle>
using GdiObject = std::unique_ptr<std::remove_pointer_t<Handle>, GdiObjectDeleter>;
using Bitmap = GdiObject<HBITMAP>;
using Brush = GdiObject<HBRUSH>;
using Font = GdiObject<HFONT>;

struct DCDeleter {
    void operator()(HDC hdc) const { DeleteDC(hdc); }
};
using MemoryDC = std::unique_ptr<std::remove_pointer_t<HDC>, DCDeleter>;

class WindowDC {   // without a window: the screen's
public:
    explicit WindowDC(HWND hwnd) : m_hwnd(hwnd), m_hdc(GetDC(hwnd)) {}
    ~WindowDC() { ReleaseDC(m_hwnd, m_hdc); }
    WindowDC(const WindowDC&) = delete;
    WindowDC& operator=(const WindowDC&) = delete;

    operator HDC() const { return m_hdc; }

private:
    const HWND m_hwnd;
    const HDC m_hdc;
};

class SelectedObject {   // in the context until the end of the scope
public:
    SelectedObject(HDC hdc, HGDIOBJ hObject) : m_hdc(hdc), m_hPrevious(SelectObject(hdc, hObject)) {}
    ~SelectedObject() { SelectObject(m_hdc, m_hPrevious); }
    SelectedObject(const SelectedObject&) = delete;
    SelectedObject& operator=(const SelectedObject&) = delete;

private:
    const HDC m_hdc;
    const HGDIOBJ m_hPrevious;
};

inline int GetScreenDpi() { return GetDeviceCaps(WindowDC(nullptr), LOGPIXELSY); }
