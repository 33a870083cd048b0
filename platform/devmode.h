// The public device mode, in both text widths, and the values of its fields.
// Packed, because callers hand device modes over at any address.
#pragma once
#include "platform/types.h"

// Lays out printer settings once, as a field list, and stamps it out for wide and for narrow text,
// so the two structures can differ only in the width of their two names. Whoever fills in a field
// also sets its bit in dmFields, and a reader goes by those bits to tell which fields count. The
// assertions pin the offsets, because programs and drivers exchange these structures as raw
// memory. The request flags accompany a device mode in a call and are never stored in dmFields.
#define DEVICE_MODE_FIELDS(Character)                                                                                  \
    Character dmDeviceName[32];                                                                                        \
    WORD dmSpecVersion, dmDriverVersion, dmSize, dmDriverExtra;                                                        \
    DWORD dmFields;                                                                                                    \
    SHORT dmOrientation, dmPaperSize, dmPaperLength, dmPaperWidth, dmScale, dmCopies, dmDefaultSource, dmPrintQuality; \
    SHORT dmColor, dmDuplex, dmYResolution, dmTTOption, dmCollate;                                                     \
    Character dmFormName[32];                                                                                          \
    WORD dmLogPixels;                                                                                                  \
    DWORD dmBitsPerPel, dmPelsWidth, dmPelsHeight, dmDisplayFlags, dmDisplayFrequency;                                 \
    DWORD dmICMMethod, dmICMIntent, dmMediaType, dmDitherType, dmReserved1, dmReserved2, dmPanningWidth, dmPanningHeight;

// A driver's private data follows the 220 public bytes directly. A whole device mode is therefore
// dmSize + dmDriverExtra bytes long, and copying only sizeof(DEVMODEW) loses the private part.
struct PACKED DEVMODEW {
    DEVICE_MODE_FIELDS(WCHAR)
};
struct PACKED DEVMODEA {
    DEVICE_MODE_FIELDS(char)
};
#undef DEVICE_MODE_FIELDS

// 64 bytes of name and 8 of words put dmFields at 72; its own 4 bytes and thirteen 2-byte fields
// then put dmFormName at 102.
static_assert(sizeof(DEVMODEW) == 220 && offsetof(DEVMODEW, dmFields) == 72 && offsetof(DEVMODEW, dmFormName) == 102);
static_assert(offsetof(DEVMODEW, dmBitsPerPel) == 168 && offsetof(DEVMODEW, dmMediaType) == 196);
// Each name is 32 bytes shorter here, so offsets shrink by 32 after the first name and by 64 after
// the second: 220 - 64 = 156. No single block copy can convert one width to the other.
static_assert(sizeof(DEVMODEA) == 156 && offsetof(DEVMODEA, dmFields) == 40 && offsetof(DEVMODEA, dmFormName) == 70);

inline constexpr WORD DM_SPECVERSION = 0x401;   // of the layout above
inline constexpr int DM_ORIENTATION = 1;
inline constexpr int DM_PAPERSIZE = 2;
inline constexpr int DM_PAPERLENGTH = 4;
inline constexpr int DM_PAPERWIDTH = 8;
inline constexpr int DM_SCALE = 0x10;
inline constexpr int DM_POSITION = 0x20;
inline constexpr int DM_COPIES = 0x100;
inline constexpr int DM_DEFAULTSOURCE = 0x200;
inline constexpr int DM_PRINTQUALITY = 0x400;
inline constexpr int DM_COLOR = 0x800;
inline constexpr int DM_DUPLEX = 0x1000;
inline constexpr int DM_YRESOLUTION = 0x2000;
inline constexpr int DM_TTOPTION = 0x4000;
inline constexpr int DM_COLLATE = 0x8000;
inline constexpr int DM_FORMNAME = 0x10000;
inline constexpr int DM_LOGPIXELS = 0x20000;
inline constexpr int DM_BITSPERPEL = 0x40000;
inline constexpr int DM_PELSWIDTH = 0x80000;
inline constexpr int DM_PELSHEIGHT = 0x100000;
inline constexpr int DM_DISPLAYFLAGS = 0x200000;
inline constexpr int DM_ICMMETHOD = 0x800000;
inline constexpr int DM_ICMINTENT = 0x1000000;
inline constexpr int DM_MEDIATYPE = 0x2000000;
inline constexpr int DM_DITHERTYPE = 0x4000000;

// What a caller asks for when it hands device modes over.
inline constexpr DWORD DM_UPDATE = 1;
inline constexpr DWORD DM_OUT_BUFFER = 2;
inline constexpr DWORD DM_PROMPT = 4;
// The request flags reuse the numbers of field bits: 8 is also DM_PAPERWIDTH. Only the place where
// a value is used tells them apart.
inline constexpr DWORD DM_IN_BUFFER = 8;
inline constexpr DWORD DM_ADVANCED = 16;
inline constexpr DWORD DM_NOPERMISSION = 32;
inline constexpr DWORD DM_USER_DEFAULT = 64;

inline constexpr int DMORIENT_PORTRAIT = 1;
inline constexpr int DMORIENT_LANDSCAPE = 2;
inline constexpr int DMPAPER_LETTER = 1;
inline constexpr int DMPAPER_A4 = 9;
inline constexpr int DMPAPER_USER = 256;
inline constexpr int DMBIN_LOWER = 2;
inline constexpr int DMBIN_MIDDLE = 3;
inline constexpr int DMBIN_MANUAL = 4;
inline constexpr int DMBIN_ENVELOPE = 5;
inline constexpr int DMBIN_ENVMANUAL = 6;
inline constexpr int DMBIN_AUTO = 7;
inline constexpr int DMBIN_LARGECAPACITY = 11;
inline constexpr int DMBIN_CASSETTE = 14;
// The named qualities are negative because a positive dmPrintQuality is a resolution in dots per
// inch. Test the sign before using it as a number.
inline constexpr int DMRES_DRAFT = -1;
inline constexpr int DMRES_LOW = -2;
inline constexpr int DMRES_MEDIUM = -3;
inline constexpr int DMRES_HIGH = -4;
inline constexpr int DMCOLOR_MONOCHROME = 1;
inline constexpr int DMCOLOR_COLOR = 2;
inline constexpr int DMDUP_SIMPLEX = 1;
inline constexpr int DMDUP_VERTICAL = 2;
inline constexpr int DMDUP_HORIZONTAL = 3;
inline constexpr int DMTT_BITMAP = 1;
inline constexpr int DMTT_DOWNLOAD = 2;
inline constexpr int DMTT_SUBDEV = 3;
inline constexpr int DMTT_DOWNLOAD_OUTLINE = 4;
inline constexpr int DMCOLLATE_FALSE = 0;
inline constexpr int DMCOLLATE_TRUE = 1;
inline constexpr int DMICMMETHOD_NONE = 1;
inline constexpr int DMICMMETHOD_SYSTEM = 2;
inline constexpr int DMICMMETHOD_DRIVER = 3;
inline constexpr int DMICMMETHOD_DEVICE = 4;
inline constexpr int DMICM_SATURATE = 1;
inline constexpr int DMICM_CONTRAST = 2;
inline constexpr int DMICM_COLORIMETRIC = 3;
inline constexpr int DMICM_ABS_COLORIMETRIC = 4;
// These are bits that can be joined, unlike the DMTT values, which exclude each other. The numbers
// don't match either: SUBDEV is 3 there and 4 here, where 4 there means DOWNLOAD_OUTLINE.
inline constexpr int DCTT_BITMAP = 1;
inline constexpr int DCTT_DOWNLOAD = 2;
inline constexpr int DCTT_SUBDEV = 4;
