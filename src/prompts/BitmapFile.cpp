/*
 * Reads an uncompressed bitmap file from memory and draws it unscaled. The constructor keeps the
 * file only if header, palette and lines all fit inside it, and leaves the object empty otherwise.
 */
#include "prompts/BitmapFile.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

constexpr WORD MOST_BITS_WITH_PALETTE = 8;

// Above 8 bits there is no palette. With 4 bits, a told count of 0 means all 16, and 20 is cut to
// 16.
DWORD CountColours(const BITMAPINFOHEADER& header) {
    if (header.biBitCount > MOST_BITS_WITH_PALETTE) return 0;
    const DWORD dwAll = 1u << header.biBitCount;
    return header.biClrUsed ? std::min(header.biClrUsed, dwAll) : dwAll;
}

bool HasAllLines(const BITMAPINFOHEADER& header, ULONGLONG cbBits) {
    if (header.biWidth <= 0 || !header.biBitCount || header.biCompression != BI_RGB) return false;
    // Lines are padded to 4 bytes: 10 pixels of 24 bits are 240 bits, thus 32 bytes.
    const ULONGLONG cbLine = (static_cast<ULONGLONG>(header.biWidth) * header.biBitCount + 31) / 32 * 4;
    // Dividing instead of multiplying can't overflow. The height is negative in files stored from
    // the top down.
    return static_cast<ULONGLONG>(std::llabs(header.biHeight)) <= cbBits / cbLine;
}

}   // namespace

BitmapFile::BitmapFile(std::vector<BYTE> file) {
    BITMAPFILEHEADER start;
    BITMAPINFOHEADER header;
    if (file.size() < sizeof start + sizeof header) return;
    std::memcpy(&start, file.data(), sizeof start);
    std::memcpy(&header, file.data() + sizeof start, sizeof header);
    const SIZE_T cbInfo = sizeof header + CountColours(header) * sizeof(RGBQUAD);
    if (header.biSize != sizeof header || start.bfOffBits < sizeof start + cbInfo || start.bfOffBits > file.size()) return;
    if (!HasAllLines(header, file.size() - start.bfOffBits)) return;
    // Held as DWORDs, so that the header is aligned when Draw casts it.
    m_info.resize(cbInfo / sizeof(DWORD));
    std::memcpy(m_info.data(), file.data() + sizeof start, cbInfo);
    m_dwBits = start.bfOffBits;
    m_file = std::move(file);
}

void BitmapFile::Draw(HDC hdc, const RECT& frame) const {
    const DWORD dwWidth = frame.right - frame.left, dwHeight = frame.bottom - frame.top;
    SetDIBitsToDevice(hdc, frame.left, frame.top, dwWidth, dwHeight, 0, 0, 0, dwHeight, m_file.data() + m_dwBits,
                      reinterpret_cast<const BITMAPINFO*>(m_info.data()), DIB_RGB_COLORS);
}
