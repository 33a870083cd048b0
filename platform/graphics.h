// Device contexts that draw into pictures, and the fonts that the host knows.
#pragma once
#include "platform/base.h"

// Declares drawing, measuring and picture access around a device context, which holds the selected
// font, bitmap, colors and modes that later calls use. A caller gets a context, selects objects
// into it, draws or measures, selects the former objects back, and then deletes its objects and
// the context. Fonts are described by a logical font and found by enumeration. Glyphs can be had
// as pixels in a bitmap, as a path of points or as raw font tables.
inline constexpr int LOGPIXELSX = 88;
inline constexpr int LOGPIXELSY = 90;
inline constexpr DWORD TRUETYPE_FONTTYPE = 4;
inline constexpr BYTE DEFAULT_CHARSET = 1;

#define LOGICAL_FONT_FIELDS(Character)                                                                                \
    LONG lfHeight, lfWidth, lfEscapement, lfOrientation, lfWeight;                                                    \
    BYTE lfItalic, lfUnderline, lfStrikeOut, lfCharSet, lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily; \
    Character lfFaceName[32];
// Both widths share the first 28 bytes; only the face name differs, 64 bytes or 32. A positive
// lfHeight is the height of the cell, a negative one that of the characters: 10 points at 96 dots
// per inch are -13.
struct LOGFONTW {
    LOGICAL_FONT_FIELDS(WCHAR)
};
struct LOGFONTA {
    LOGICAL_FONT_FIELDS(char)
};
#undef LOGICAL_FONT_FIELDS
static_assert(sizeof(LOGFONTW) == 92 && sizeof(LOGFONTA) == 60);

// The fields add up to 57 bytes and padding brings them to 60. Narrow font callbacks receive this
// wide form too, so only the LOGFONT changes with the text width.
struct TEXTMETRICW {
    LONG tmHeight, tmAscent, tmDescent, tmInternalLeading, tmExternalLeading, tmAveCharWidth, tmMaxCharWidth, tmWeight;
    LONG tmOverhang, tmDigitizedAspectX, tmDigitizedAspectY;
    WCHAR tmFirstChar, tmLastChar, tmDefaultChar, tmBreakChar;
    BYTE tmItalic, tmUnderlined, tmStruckOut, tmPitchAndFamily, tmCharSet;
};
static_assert(sizeof(TEXTMETRICW) == 60);

using FONTENUMPROCW = int (*)(const LOGFONTW*, const TEXTMETRICW*, DWORD dwFontType, LPARAM lParam);
using FONTENUMPROCA = int (*)(const LOGFONTA*, const TEXTMETRICW*, DWORD dwFontType, LPARAM lParam);

// ---- device contexts -----------------------------------------------------------------------------------------------------
HDC GetDC(HWND hwnd);
// Only for contexts from GetDC; those that were created end with DeleteDC.
int ReleaseDC(HWND hwnd, HDC hdc);
int GetDeviceCaps(HDC hdc, int nIndex);
HDC CreateCompatibleDC(HDC hdc);
// "DISPLAY": the screen. "WINSPOOL" with a printer's name and settings: that printer.
HDC CreateDCW(const WCHAR* szDriver, const WCHAR* szDevice, const WCHAR* szPort, const DEVMODEW* pDevMode);
BOOL DeleteDC(HDC hdc);
int ExtEscape(HDC hdc, int nEscape, int cbIn, const void* pIn, int cbOut, void* pOut);   // to the host's renderer
HDC ResetDCW(HDC hdc, const DEVMODEW* pDevMode);

// Keep the returned object and select it back before deleting the new one. Otherwise DeleteObject
// answers FALSE and the object remains.
HGDIOBJ SelectObject(HDC hdc, HGDIOBJ hObject);   // the one that it replaces
BOOL DeleteObject(HGDIOBJ hObject);               // FALSE while it is selected
// For a font the buffer is a LOGFONTW of 92 bytes; the A form fills a LOGFONTA of 60. For bitmaps
// the text width makes no difference.
int GetObjectW(HGDIOBJ hObject, int cbBuffer, void* pBuffer);
int GetObjectA(HGDIOBJ hObject, int cbBuffer, void* pBuffer);
inline constexpr DWORD NULL_BRUSH = 5;
HGDIOBJ GetStockObject(int nObject);

// ---- fonts and texts --------------------------------------------------------------------------------------------------------
// One call for each face and character set; the callback's 0 ends it. Of the metrics only weight, slant and character set
// are known before a font has a size.
int EnumFontFamiliesExW(HDC hdc, const LOGFONTW* pWanted, FONTENUMPROCW pfnFound, LPARAM lParam, DWORD dwFlags);
int EnumFontFamiliesExA(HDC hdc, const LOGFONTA* pWanted, FONTENUMPROCA pfnFound, LPARAM lParam, DWORD dwFlags);
int EnumFontsA(HDC hdc, const char* szFace, FONTENUMPROCA pfnFound, LPARAM lParam);   // one call for each face, by its first set

inline constexpr DWORD OUT_TT_PRECIS = 4;
inline constexpr DWORD OUT_TT_ONLY_PRECIS = 7;
inline constexpr DWORD CLIP_EMBEDDED = 128;
inline constexpr DWORD PROOF_QUALITY = 2;
inline constexpr DWORD CLEARTYPE_QUALITY = 5;
// cbSize has to hold 504 before the structure is passed on, since it identifies the layout. The
// five fonts are wide and make up 460 of those bytes.
struct NONCLIENTMETRICSW {
    UINT cbSize;
    int iBorderWidth, iScrollWidth, iScrollHeight, iCaptionWidth, iCaptionHeight;
    LOGFONTW lfCaptionFont;
    int iSmCaptionWidth, iSmCaptionHeight;
    LOGFONTW lfSmCaptionFont;
    int iMenuWidth, iMenuHeight;
    LOGFONTW lfMenuFont, lfStatusFont, lfMessageFont;
    int iPaddedBorderWidth;
};
static_assert(sizeof(NONCLIENTMETRICSW) == 504);

// Texts are measured and drawn by the files of the host's fonts; unknown faces by its first one.
HFONT CreateFontIndirectA(const LOGFONTA* pFont);
HFONT CreateFontIndirectW(const LOGFONTW* pFont);
HFONT CreateFontW(int cHeight, int cWidth, int nEscapement, int nOrientation, int nWeight, DWORD bItalic, DWORD bUnderline,
                  DWORD bStrikeOut, DWORD nCharSet, DWORD nOutPrecision, DWORD nClipPrecision, DWORD nQuality, DWORD nPitchAndFamily,
                  const WCHAR* szFaceName);
HFONT CreateFontA(int cHeight, int cWidth, int nEscapement, int nOrientation, int nWeight, DWORD bItalic, DWORD bUnderline,
                  DWORD bStrikeOut, DWORD nCharSet, DWORD nOutPrecision, DWORD nClipPrecision, DWORD nQuality, DWORD nPitchAndFamily,
                  const char* szFaceName);
BOOL GetTextMetricsW(HDC hdc, TEXTMETRICW* pMetrics);
// Measures with the font selected in hdc, so select the font first; the size is in the context's
// logical units.
BOOL GetTextExtentPoint32W(HDC hdc, const WCHAR* szText, int cchText, SIZE* pSize);   // FALSE, too, when the host has no fonts

inline constexpr DWORD TRANSPARENT = 1;
inline constexpr DWORD OPAQUE = 2;
// A value of two bits, not a single flag: compare it whole after masking, since TA_RIGHT is 2 and
// would also pass a test with &.
inline constexpr DWORD TA_CENTER = 6;
inline constexpr DWORD TA_TOP = 0;
inline constexpr DWORD DT_CENTER = 1;
inline constexpr DWORD DT_RIGHT = 2;
// Takes effect only together with DT_SINGLELINE.
inline constexpr DWORD DT_VCENTER = 4;
inline constexpr DWORD DT_WORDBREAK = 0x10;
inline constexpr DWORD DT_SINGLELINE = 0x20;
inline constexpr DWORD DT_CALCRECT = 0x400;   // measures: the rectangle becomes as large as the text
inline constexpr DWORD DT_NOPREFIX = 0x800;   // shows every "&"
inline constexpr DWORD DT_RTLREADING = 0x20000;
BOOL TextOutW(HDC hdc, int x, int y, const WCHAR* szText, int cchText);
BOOL TextOutA(HDC hdc, int x, int y, const char* szText, int cchText);
int DrawTextW(HDC hdc, const WCHAR* szText, int cchText, RECT* pRect, UINT uFormat);   // the height
// Like the three calls below, it returns the former setting, which lets a caller restore it.
COLORREF SetTextColor(HDC hdc, COLORREF crColor);
COLORREF SetBkColor(HDC hdc, COLORREF crColor);
int SetBkMode(HDC hdc, int nMode);
UINT SetTextAlign(HDC hdc, UINT uAlign);

// ---- outlines and glyphs ---------------------------------------------------------------------------------------------------
inline constexpr int GM_COMPATIBLE = 1;
inline constexpr int GM_ADVANCED = 2;
int SetGraphicsMode(HDC hdc, int nMode);   // texts turn by their font's angle in both
int GetGraphicsMode(HDC hdc);

// Texts written between the two leave their outline, each figure closed; with an opaque background their cell's, too.
inline constexpr BYTE PT_CLOSEFIGURE = 1;
// PT_MOVETO is 6 and contains this bit, so testing with & would take a move for a line. Remove
// PT_CLOSEFIGURE first, then compare: 3 is a line that also closes its figure, as 3 & ~1 = 2.
inline constexpr BYTE PT_LINETO = 2;
inline constexpr BYTE PT_MOVETO = 6;
BOOL BeginPath(HDC hdc);
BOOL EndPath(HDC hdc);
// Goes between EndPath and GetPath. It replaces curves by short lines, so a reader afterwards
// needs to handle only moves and lines.
BOOL FlattenPath(HDC hdc);
// Both arrays need room for the number of points that the first call told.
int GetPath(HDC hdc, POINT* pPoints, BYTE* pTypes, int cPoints);   // 0 points: tells their number; -1: there is no path

inline constexpr UINT GGO_METRICS = 0;
struct GLYPHMETRICS {
    UINT gmBlackBoxX, gmBlackBoxY;
    POINT gmptGlyphOrigin;   // from the base line up
    SHORT gmCellIncX, gmCellIncY;
};
static_assert(sizeof(GLYPHMETRICS) == 20);
// A fixed-point number, value + fract / 65536. 1.5 is value 1 with fract 0x8000; -0.5 is value -1
// with the same fract, because fract is always added.
struct FIXED {
    WORD fract;
    SHORT value;
};
// The unchanged glyph needs eM11 and eM22 at value 1, fract 0, and the other two at zero. A matrix
// of only zeros would collapse it.
struct MAT2 {
    FIXED eM11, eM12, eM21, eM22;
};
DWORD GetGlyphOutlineW(HDC hdc, UINT uCharacter, UINT uFormat, GLYPHMETRICS* pMetrics, DWORD cbBuffer, void* pBuffer, const MAT2* pMatrix);
// With this flag, characters that the font lacks get the index 0xFFFF; without it they can't be
// told from the font's default glyph.
inline constexpr DWORD GGI_MARK_NONEXISTING_GLYPHS = 1;
DWORD GetGlyphIndicesW(HDC hdc, const WCHAR* szText, int cchText, WORD* pIndices, DWORD dwFlags);
// The name's four bytes are taken in memory order, so "head" is 0x64616568 on a little-endian
// machine.
DWORD GetFontData(HDC hdc, DWORD dwTable, DWORD dwOffset, void* pBuffer, DWORD cbBuffer);   // a table by its name; 0xFFFFFFFF: none

// ---- bitmaps ------------------------------------------------------------------------------------------------------------------
struct BITMAP {
    LONG bmType, bmWidth, bmHeight, bmWidthBytes;
    WORD bmPlanes, bmBitsPixel;
    void* bmBits;
};
static_assert(sizeof(BITMAP) == 32);
// Packed to match the file format: unpacked, bfSize would move from offset 2 to 4 and the header
// would grow to 16 bytes.
struct PACKED BITMAPFILEHEADER {
    WORD bfType;
    DWORD bfSize;
    WORD bfReserved1, bfReserved2;
    DWORD bfOffBits;
};
static_assert(sizeof(BITMAPFILEHEADER) == 14);
// A positive biHeight means that the bottom line comes first, a negative one the top line. Lines
// are padded to 4 bytes: 3 pixels of 24 bits are 9 bytes, stored as 12.
struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth, biHeight;
    WORD biPlanes, biBitCount;
    DWORD biCompression, biSizeImage;
    LONG biXPelsPerMeter, biYPelsPerMeter;
    DWORD biClrUsed, biClrImportant;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);
struct RGBQUAD {
    BYTE rgbBlue, rgbGreen, rgbRed, rgbReserved;
};
// Holds one color but stands for a table of them. A picture with 1 bit per pixel needs two
// entries, 48 bytes in all, so allocate more than sizeof.
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];
};
// Red ends up in the lowest byte, the reverse of RGBQUAD: RGB(1, 2, 3) is 0x030201. Pixels copied
// between the two forms need red and blue swapped.
constexpr COLORREF RGB(BYTE red, BYTE green, BYTE blue) { return red | green << 8 | blue << 16; }

inline constexpr DWORD SRCCOPY = 0xCC0020;
inline constexpr DWORD SRCPAINT = 0xEE0086;
// Followed by SRCPAINT, this draws a shape with transparent surroundings: a mask that is black
// inside the shape clears it, then the picture, black outside, is added.
inline constexpr DWORD SRCAND = 0x8800C6;
inline constexpr DWORD SRCINVERT = 0x660046;
inline constexpr DWORD NOTSRCCOPY = 0x330008;
inline constexpr DWORD BLACKNESS = 0x42;
inline constexpr DWORD BI_RGB = 0;
inline constexpr DWORD DIB_RGB_COLORS = 0;
inline constexpr DWORD IMAGE_BITMAP = 0;
inline constexpr DWORD LR_LOADMAP3DCOLORS = 0x1000;
inline constexpr DWORD LR_CREATEDIBSECTION = 0x2000;
BOOL BitBlt(HDC hdc, int x, int y, int cx, int cy, HDC hdcSource, int xSource, int ySource, DWORD dwOperation);
BOOL StretchBlt(HDC hdc, int x, int y, int cx, int cy, HDC hdcSource, int xSource, int ySource, int cxSource, int cySource,
                DWORD dwOperation);
HBITMAP CreateBitmap(int cx, int cy, UINT cPlanes, UINT cBits, const void* pBits);
HBITMAP CreateCompatibleBitmap(HDC hdc, int cx, int cy);
// The pixels at *ppBits belong to the bitmap and are gone once it is deleted, unless hSection
// supplied the memory.
HBITMAP CreateDIBSection(HDC hdc, const BITMAPINFO* pInfo, UINT uUsage, void** ppBits, HANDLE hSection, DWORD dwOffset);
COLORREF GetPixel(HDC hdc, int x, int y);
// The bitmap must not be selected into a context during the call. On entry, pInfo states the
// format wanted, which may differ from the bitmap's own.
int GetDIBits(HDC hdc, HBITMAP hBitmap, UINT nStart, UINT cLines, void* pBits, BITMAPINFO* pInfo, UINT uUsage);
int SetDIBitsToDevice(HDC hdc, int x, int y, DWORD cx, DWORD cy, int xSource, int ySource, UINT nStart, UINT cLines, const void* pBits,
                      const BITMAPINFO* pInfo, UINT uUsage);
HBITMAP LoadBitmapW(HINSTANCE hInstance, const WCHAR* szName);
HANDLE LoadImageW(HINSTANCE hInstance, const WCHAR* szName, UINT uType, int cx, int cy, UINT uFlags);

// ---- shapes ---------------------------------------------------------------------------------------------------------------------
inline constexpr int PS_SOLID = 0;
inline constexpr int COLOR_WINDOW = 5;
inline constexpr DWORD R2_MASKPEN = 9;
inline constexpr DWORD R2_COPYPEN = 13;
HBRUSH CreateSolidBrush(COLORREF crColor);
HPEN CreatePen(int nStyle, int cWidth, COLORREF crColor);
// The right and bottom edges are left out, so adjoining rectangles don't overlap.
int FillRect(HDC hdc, const RECT* pRect, HBRUSH hBrush);
// Drawn by inverting, so a second call with the same rectangle removes it.
BOOL DrawFocusRect(HDC hdc, const RECT* pRect);
BOOL RoundRect(HDC hdc, int left, int top, int right, int bottom, int cxCorner, int cyCorner);
BOOL Rectangle(HDC hdc, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC hdc, int left, int top, int right, int bottom);
int SetROP2(HDC hdc, int nOperation);
