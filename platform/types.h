// The platform's basic types: fixed widths, UTF-16 text, opaque handles.
#pragma once
#include <cstddef>
#include <cstdint>

// Gives the rest of the platform its vocabulary: integers of fixed width, handles, small
// structures and helpers that split or join words. LONG and DWORD are built on 32-bit types, since
// long has 64 bits on 64-bit Linux. Most handles point to structures that are declared but not
// defined here, so the compiler keeps an HWND and an HDC apart, while HANDLE, HGDIOBJ and HGLOBAL
// are plain void pointers.
#define PACKED __attribute__((packed))
#define EXPORTED extern "C" __attribute__((visibility("default")))   // found in the module by name
#define WINAPI
#define CALLBACK
// Pastes the prefix on, so the argument must be a literal: a variable named text would become the
// unknown name utext.
#define TEXT(text) u##text

using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using SHORT = std::int16_t;
using USHORT = std::uint16_t;
using LANGID = WORD;
using ATOM = WORD;
using INT = std::int32_t;
using LONG = std::int32_t;
using BOOL = std::int32_t;
using HRESULT = std::int32_t;
using UINT = std::uint32_t;
using DWORD = std::uint32_t;
using ULONG = std::uint32_t;
using FLOAT = float;
using COLORREF = std::uint32_t;
using LCID = std::uint32_t;
using LONGLONG = std::int64_t;
using ULONGLONG = std::uint64_t;
using WCHAR = char16_t;
using ULONG_PTR = std::uintptr_t;
using INT_PTR = std::intptr_t;
using UINT_PTR = std::uintptr_t;
using LONG_PTR = std::intptr_t;
using SIZE_T = std::size_t;
using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;

inline constexpr BOOL TRUE = 1;
inline constexpr BOOL FALSE = 0;
inline constexpr int MAX_PATH = 260;

using HANDLE = void*;
using HGDIOBJ = void*;
using HGLOBAL = void*;
using HWND = struct HWND__*;
using HDC = struct HDC__*;
using HKEY = struct HKEY__*;
using HMODULE = struct HMODULE__*;
using HINSTANCE = HMODULE;
using HRSRC = struct HRSRC__*;
using HBITMAP = struct HBITMAP__*;
using HFONT = struct HFONT__*;
using HBRUSH = struct HBRUSH__*;
using HPEN = struct HPEN__*;
using HICON = struct HICON__*;
using HCURSOR = HICON;
using HHOOK = struct HHOOK__*;
using HIMAGELIST = struct HIMAGELIST__*;
using FARPROC = std::intptr_t (*)();

// Not constexpr, because a reinterpret_cast is not allowed in a constant expression. It differs
// from null, so a test for null does not catch it.
inline const HANDLE INVALID_HANDLE_VALUE = reinterpret_cast<HANDLE>(std::intptr_t{-1});

struct GUID {
    DWORD Data1;
    WORD Data2, Data3;
    BYTE Data4[8];
    friend bool operator==(const GUID&, const GUID&) = default;
};
using IID = GUID;
using CLSID = GUID;
using REFGUID = const GUID&;
using REFIID = const GUID&;
using REFCLSID = const GUID&;

struct POINT {
    LONG x, y;
};
struct SIZE {
    LONG cx, cy;
};
struct RECT {
    LONG left, top, right, bottom;
};

// Two halves, low one first; a 64-bit value is high << 32 | low.
struct FILETIME {
    DWORD dwLowDateTime, dwHighDateTime;
};
struct SYSTEMTIME {
    WORD wYear, wMonth, wDayOfWeek, wDay, wHour, wMinute, wSecond, wMilliseconds;
};

constexpr WORD LOWORD(ULONG_PTR value) { return static_cast<WORD>(value); }
// Bits above 31 are dropped: 0x123456789 gives 0x2345.
constexpr WORD HIWORD(ULONG_PTR value) { return static_cast<WORD>(value >> 16); }
constexpr DWORD MAKELONG(WORD low, WORD high) { return low | static_cast<DWORD>(high) << 16; }
// Keeps the low ten bits: 0x0409 gives 9, whatever the sublanguage.
constexpr LANGID PRIMARYLANGID(LANGID language) { return language & 0x3FF; }
// Zero and positive codes both count as success, so a comparison with 0 is stricter than this
// test.
constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }
