// Draws a sample printer from the front: its cassettes, what lies at its sides, and in another colour the part where paper goes in.
#include <algorithm>
#include <cstring>
#include <vector>
#include "platform/graphics.h"

namespace {

// One scene for the whole module: the exported setters ignore their first argument, and the next
// picture is drawn with what was set last.
struct Scene {
    DWORD dwParts = 0;
    COLORREF crMarked = RGB(98, 151, 193);
} g_scene;

// In hundredths of the picture, from its left and top.
struct Part {
    // Bits that mark this part. Several bits may share one rectangle, and 0 can't be marked.
    DWORD dwPart;
    int left, top, right, bottom;
};
constexpr DWORD MANUAL_FEEDERS = 2048 | 4096, LARGE_FEEDERS = 256 | 512 | 1024;
constexpr Part PARTS[] = {{0, 32, 20, 68, 46},   // the print unit
                          {1, 32, 47, 68, 57},
                          {2, 32, 58, 68, 68},
                          {4, 32, 69, 68, 79},
                          {8 | 16 | 32 | 64, 32, 80, 68, 90},
                          {MANUAL_FEEDERS, 69, 30, 84, 34},
                          {LARGE_FEEDERS, 69, 58, 84, 90}};
// Drawn last and over the parts, in one colour whether or not the part below is marked; their
// dwPart isn't looked at.
constexpr Part DETAILS[] = {{0, 36, 15, 64, 19}, {0, 36, 24, 52, 30}, {0, 46, 51, 54, 53},
                            {0, 46, 62, 54, 64}, {0, 46, 73, 54, 75}, {0, 46, 84, 54, 86}};

class Picture {
public:
    // Rows of a bitmap file take a multiple of 4 bytes: a width of 50 needs 150 bytes and gets
    // 152.
    Picture(int width, int height) : m_width(width), m_height(height), m_line((width * 3 + 3) / 4 * 4) {}
    DWORD GetSize() const { return static_cast<DWORD>(sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER)) + m_line * m_height; }

    // Needs room for GetSize() bytes, which GetBitmapStream checks before the call.
    void Write(BYTE* pFile) {
        const DWORD dwBits = sizeof(BITMAPFILEHEADER) + sizeof(BITMAPINFOHEADER);
        const BITMAPFILEHEADER file{.bfType = 0x4D42, .bfSize = GetSize(), .bfReserved1 = 0, .bfReserved2 = 0, .bfOffBits = dwBits};
        BITMAPINFOHEADER info{};
        info.biSize = sizeof info;
        info.biWidth = m_width;
        // A positive height means that the bottom row comes first in the file; Fill turns the rows
        // accordingly.
        info.biHeight = m_height;
        info.biPlanes = 1;
        info.biBitCount = 24;
        std::memcpy(pFile, &file, sizeof file);
        std::memcpy(pFile + sizeof file, &info, sizeof info);
        // Has to be set before the first Fill, which writes through it.
        m_pBits = pFile + dwBits;
        Fill({0, 0, 0, 100, 100}, RGB(240, 240, 240));   // as the dialog
        // With dwParts 16 the part of 8, 16, 32 and 64 gives 16, not 0, and is drawn in the
        // marking colour.
        for (const Part& part : PARTS) Fill(part, part.dwPart & g_scene.dwParts ? g_scene.crMarked : RGB(205, 208, 212));
        for (const Part& detail : DETAILS) Fill(detail, RGB(120, 125, 132));
    }

private:
    void Fill(const Part& part, COLORREF cr) {
        // A COLORREF has red in its lowest byte, while the file wants blue, green, red: RGB(98,
        // 151, 193) becomes 193, 151, 98.
        const BYTE pixel[] = {static_cast<BYTE>(cr >> 16), static_cast<BYTE>(cr >> 8), static_cast<BYTE>(cr)};
        // The right and bottom edges don't belong to the part. At a height of 200 the print unit,
        // from 20 to 46, covers rows 40 to 91, and row 40 is written as row 159 of the file.
        for (int y = part.top * m_height / 100; y < part.bottom * m_height / 100; ++y)
            for (int x = part.left * m_width / 100; x < part.right * m_width / 100; ++x)
                std::copy_n(pixel, 3, m_pBits + (m_height - 1 - y) * m_line + x * 3);
    }

    const int m_width, m_height, m_line;
    BYTE* m_pBits = nullptr;
};

}   // namespace

EXPORTED void PW3Da_SetHighlight(void*, DWORD, DWORD dwParts) { g_scene.dwParts = dwParts; }
EXPORTED void PW3Da_SetColor(void*, DWORD dwIndex, COLORREF cr) {
    // Other indexes are ignored, as the picture has only one colour that can be set.
    if (dwIndex == 1) g_scene.crMarked = cr;
}
// Callers may ask for the size first: with no buffer, or one that is too small, nothing is drawn,
// and *pcbFile returns the bytes needed. With a buffer, *pcbFile must hold its size on entry.
EXPORTED void PW3Da_GetBitmapStream(DWORD cx, DWORD cy, BYTE* pFile, DWORD* pcbFile) {
    Picture picture(static_cast<int>(cx), static_cast<int>(cy));
    if (pFile && *pcbFile >= picture.GetSize()) picture.Write(pFile);
    *pcbFile = picture.GetSize();
}

// This printer looks the same from every side, and nothing on it moves.
EXPORTED void PW3Da_SetPicture(void*, WORD, WORD, DWORD, WORD) {}
EXPORTED void PW3Da_SetOption(void*, DWORD) {}
EXPORTED void PW3Da_ShowLeftSide(void*) {}
EXPORTED void PW3Da_SetDistance(void*, float) {}
EXPORTED void PW3Da_CreateBmp(DWORD) {}
EXPORTED void PW3Da_SetDataPath(void*, const char*) {}
EXPORTED void PW3Da_SetAlert(HWND, WORD) {}
EXPORTED void PW3Da_SetMotionID(void*, DWORD) {}
EXPORTED void PW3Da_SetCameraID(void*, DWORD) {}
EXPORTED void PW3Da_Create() {}
EXPORTED void PW3Da_SetMotionIDS() {}
EXPORTED void PW3Da_GetMotionID() {}
EXPORTED void PW3Da_GetCameraID() {}
