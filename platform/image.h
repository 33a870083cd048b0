// Pictures from PNG resources, drawn with their transparency.
#pragma once
#include <vector>
#include "platform/graphics.h"
#include "platform/kernel.h"

inline constexpr DWORD CXIMAGE_FORMAT_PNG = 4;

// A missing or damaged picture makes an invalid image, which draws nothing.
class CxImage {
public:
    explicit CxImage(DWORD dwFormat = 0);

    bool LoadResource(HRSRC hResource, DWORD dwFormat, HMODULE hModule);
    bool IsValid() const { return !m_pixels.empty(); }
    DWORD GetWidth() const { return m_width; }
    DWORD GetHeight() const { return m_height; }

    // For pictures without transparency of their own: what is transparent in them once an index is set. Of pictures with a
    // palette that is the index's colour.
    void SetTransColor(COLORREF crColor) { m_transparentColor = crColor; }
    void SetTransIndex(int nIndex) { m_transparentIndex = nIndex; }

    // A size below 0 is the picture's own.
    bool Draw(HDC hdc, int x, int y, int cx = -1, int cy = -1, const RECT* pClip = nullptr) const;
    bool Draw2(HDC hdc, int x, int y, int cx, int cy) const { return Draw(hdc, x, y, cx, cy); }
    HBITMAP MakeBitmap(HDC hdc) const;   // without transparency; the caller deletes it

private:
    bool Decode(const void* data, std::size_t size);
    std::vector<DWORD> GetBlendedPixels() const;

    std::vector<DWORD> m_pixels;   // 0xAARRGGBB, from the top
    std::vector<DWORD> m_palette;
    DWORD m_width = 0, m_height = 0;
    bool m_hasAlpha = false;
    COLORREF m_transparentColor = 0;
    int m_transparentIndex = -1;
};
