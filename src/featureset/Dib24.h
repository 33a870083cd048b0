// Images of 24 bits a pixel as the rendering side takes them: rows from the bottom, each padded to 4 bytes.
#pragma once
#include <vector>
#include "platform/graphics.h"

struct Dib24 {
    BITMAPINFOHEADER header = {};
    std::vector<BYTE> pixels;   // empty without an image
};

SIZE_T DibImageSize(LONG lWidth, LONG lHeight, WORD wBitsPerPixel);

Dib24 Create24BitDIB(LONG lWidth, LONG lHeight);   // black; empty for sizes that no bitmap has
Dib24 Read24BitDIB(HBITMAP hBitmap);

Dib24 Rotate180Dib24(const Dib24& image);
Dib24 RotateDib90(const Dib24& image, bool bFirstRowLeft);   // the first row becomes the first column, else the last one
