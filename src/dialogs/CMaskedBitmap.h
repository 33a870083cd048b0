// A picture whose ground is transparent: all pixels of the colour that its bottom right one has.
#pragma once
#include "common/GdiHandles.h"

class CMaskedBitmap {
public:
    bool CreateFromBitmap(HBITMAP hSource);   // the source stays the caller's
    bool TakeBitmap(HBITMAP hSource);         // deletes the source; false without one, and the picture stays as it was
    void Draw(HDC hdc, POINT position) const;
    void DrawRect(HDC hdc, POINT position, const RECT& source) const;
    SIZE GetSize() const { return m_size; }

    static HBITMAP CreateDIB(int cx, int cy, DWORD dwBitsPerPixel);   // rows from top to bottom; null for depths other than 16, 24, 32

private:
    Bitmap m_hImage;   // the ground is black
    Bitmap m_hMask;    // the ground is white, the rest black
    SIZE m_size = {};
};
