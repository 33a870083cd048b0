// The window that covers a page and is the parent of the control sets' controls. Its class lives as long as anybody holds it.
#pragma once
#include "platform/windows.h"

class OverlayWindowClass {
public:
    explicit OverlayWindowClass(HINSTANCE hInstance);
    ~OverlayWindowClass();
    OverlayWindowClass(const OverlayWindowClass&) = delete;
    OverlayWindowClass& operator=(const OverlayWindowClass&) = delete;

    HWND Create(HWND hwndPage, DWORD dwPageIndex) const;

private:
    const HINSTANCE m_hInstance;
};
