// Device contexts of the screen and the fonts that the host knows.
#pragma once
#include "platform/base.h"

inline constexpr int LOGPIXELSX = 88;
inline constexpr int LOGPIXELSY = 90;
inline constexpr DWORD TRUETYPE_FONTTYPE = 4;
inline constexpr BYTE DEFAULT_CHARSET = 1;

#define LOGICAL_FONT_FIELDS(Character)                                                                                \
    LONG lfHeight, lfWidth, lfEscapement, lfOrientation, lfWeight;                                                    \
    BYTE lfItalic, lfUnderline, lfStrikeOut, lfCharSet, lfOutPrecision, lfClipPrecision, lfQuality, lfPitchAndFamily; \
    Character lfFaceName[32];
struct LOGFONTW {
    LOGICAL_FONT_FIELDS(WCHAR)
};
struct LOGFONTA {
    LOGICAL_FONT_FIELDS(char)
};
#undef LOGICAL_FONT_FIELDS
static_assert(sizeof(LOGFONTW) == 92 && sizeof(LOGFONTA) == 60);

struct TEXTMETRICW {
    LONG tmHeight, tmAscent, tmDescent, tmInternalLeading, tmExternalLeading, tmAveCharWidth, tmMaxCharWidth, tmWeight;
    LONG tmOverhang, tmDigitizedAspectX, tmDigitizedAspectY;
    WCHAR tmFirstChar, tmLastChar, tmDefaultChar, tmBreakChar;
    BYTE tmItalic, tmUnderlined, tmStruckOut, tmPitchAndFamily, tmCharSet;
};
static_assert(sizeof(TEXTMETRICW) == 60);

using FONTENUMPROCW = int (*)(const LOGFONTW*, const TEXTMETRICW*, DWORD dwFontType, LPARAM lParam);
using FONTENUMPROCA = int (*)(const LOGFONTA*, const TEXTMETRICW*, DWORD dwFontType, LPARAM lParam);

HDC GetDC(HWND hwnd);
int ReleaseDC(HWND hwnd, HDC hdc);
int GetDeviceCaps(HDC hdc, int nIndex);
HDC CreateCompatibleDC(HDC hdc);
// Only "DISPLAY": the screen.
HDC CreateDCW(const WCHAR* szDriver, const WCHAR* szDevice, const WCHAR* szPort, const DEVMODEW* pDevMode);
BOOL DeleteDC(HDC hdc);
// One call for each face and character set; the callback's 0 ends it. Of the metrics only weight, slant and character set
// are known before a font has a size.
int EnumFontFamiliesExW(HDC hdc, const LOGFONTW* pWanted, FONTENUMPROCW pfnFound, LPARAM lParam, DWORD dwFlags);
int EnumFontFamiliesExA(HDC hdc, const LOGFONTA* pWanted, FONTENUMPROCA pfnFound, LPARAM lParam, DWORD dwFlags);

// Texts are measured by the files of the host's fonts; unknown faces by its first one, with the advances of its own weight.
HFONT CreateFontIndirectA(const LOGFONTA* pFont);
HGDIOBJ SelectObject(HDC hdc, HGDIOBJ hObject);                                       // fonts only
BOOL DeleteObject(HGDIOBJ hObject);                                                   // FALSE while it is selected
BOOL GetTextExtentPoint32W(HDC hdc, const WCHAR* szText, int cchText, SIZE* pSize);   // FALSE, too, when the host has no fonts
