#include "dialogs/CMaskedBitmap.h"
#include <cstdlib>

HBITMAP CMaskedBitmap::CreateDIB(int cx, int cy, DWORD dwBitsPerPixel) {
    if (dwBitsPerPixel != 16 && dwBitsPerPixel != 24 && dwBitsPerPixel != 32) return nullptr;
    BITMAPINFO info = {};
    info.bmiHeader.biSize = sizeof info.bmiHeader;
    info.bmiHeader.biWidth = cx;
    info.bmiHeader.biHeight = -std::abs(cy);
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = static_cast<WORD>(dwBitsPerPixel);
    return CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
}

bool CMaskedBitmap::CreateFromBitmap(HBITMAP hSource) {
    BITMAP source = {};
    GetObjectW(hSource, sizeof source, &source);
    m_size = {source.bmWidth, std::abs(source.bmHeight)};
    const auto [cx, cy] = m_size;
    m_hImage.reset(CreateDIB(cx, cy, 24));
    m_hMask.reset(CreateBitmap(cx, cy, 1, 1, nullptr));
    const Bitmap hPicturePixels(CreateBitmap(cx, cy, 1, 1, nullptr));

    const MemoryDC hdcSource(CreateCompatibleDC(nullptr)), hdcImage(CreateCompatibleDC(nullptr)), hdcMask(CreateCompatibleDC(nullptr)),
        hdcPicturePixels(CreateCompatibleDC(nullptr));
    const SelectedObject source1(hdcSource.get(), hSource), image(hdcImage.get(), m_hImage.get()), mask(hdcMask.get(), m_hMask.get()),
        picturePixels(hdcPicturePixels.get(), hPicturePixels.get());

    BitBlt(hdcImage.get(), 0, 0, cx, cy, hdcSource.get(), 0, 0, SRCCOPY);
    // On the way to one bit a pixel, the background colour becomes white and all others black.
    const COLORREF crPrevious = SetBkColor(hdcImage.get(), GetPixel(hdcImage.get(), cx - 1, cy - 1));
    BitBlt(hdcMask.get(), 0, 0, cx, cy, hdcImage.get(), 0, 0, SRCCOPY);
    BitBlt(hdcPicturePixels.get(), 0, 0, cx, cy, hdcImage.get(), 0, 0, NOTSRCCOPY);
    SetBkColor(hdcImage.get(), crPrevious);
    BitBlt(hdcImage.get(), 0, 0, cx, cy, hdcPicturePixels.get(), 0, 0, SRCAND);
    return true;
}

bool CMaskedBitmap::TakeBitmap(HBITMAP hSource) {
    if (!hSource) return false;
    const Bitmap owner(hSource);
    return CreateFromBitmap(hSource);
}

void CMaskedBitmap::Draw(HDC hdc, POINT position) const { DrawRect(hdc, position, {0, 0, m_size.cx, m_size.cy}); }

void CMaskedBitmap::DrawRect(HDC hdc, POINT position, const RECT& source) const {
    if (!m_hImage) return;
    const auto combine = [&](const Bitmap& hBitmap, DWORD dwOperation) {
        const MemoryDC hdcBitmap(CreateCompatibleDC(hdc));
        const SelectedObject selected(hdcBitmap.get(), hBitmap.get());
        BitBlt(hdc, position.x, position.y, source.right - source.left, source.bottom - source.top, hdcBitmap.get(), source.left,
               source.top, dwOperation);
    };
    combine(m_hMask, SRCAND);
    combine(m_hImage, SRCPAINT);
}
