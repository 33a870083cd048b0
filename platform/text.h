// UTF-16 text, code pages and locale facts.
#pragma once
#include <string>
#include <string_view>
#include "platform/types.h"

// ---- comparing and searching: by code unit, never by the process locale ---------------------------------------------
std::size_t wcslen(const WCHAR* szText);
// Units are compared as numbers, so a capital Z (0x5A) sorts before a small a (0x61). Test the
// sign of the result, not a particular value.
int wcscmp(const WCHAR* szLeft, const WCHAR* szRight);
int wcsncmp(const WCHAR* szLeft, const WCHAR* szRight, std::size_t cch);
// As in the C library, the terminator belongs to the text: looking for 0 finds the end rather than
// nothing.
const WCHAR* wcschr(const WCHAR* szText, WCHAR ch);
const WCHAR* wcsrchr(const WCHAR* szText, WCHAR ch);
const WCHAR* wcsstr(const WCHAR* szText, const WCHAR* szPart);
// The cast to const picks the overload above; without it this function would call itself forever.
// Taking const away again is allowed because the caller's text was writable to begin with.
inline WCHAR* wcschr(WCHAR* szText, WCHAR ch) { return const_cast<WCHAR*>(wcschr(static_cast<const WCHAR*>(szText), ch)); }
inline WCHAR* wcsrchr(WCHAR* szText, WCHAR ch) { return const_cast<WCHAR*>(wcsrchr(static_cast<const WCHAR*>(szText), ch)); }
inline WCHAR* wcsstr(WCHAR* szText, const WCHAR* szPart) { return const_cast<WCHAR*>(wcsstr(static_cast<const WCHAR*>(szText), szPart)); }

// ---- letter case: only a to z fold ------------------------------------------------------------------------------------
int _wcsicmp(const WCHAR* szLeft, const WCHAR* szRight);
int _wcsnicmp(const WCHAR* szLeft, const WCHAR* szRight, std::size_t cch);
// Works in place, so the text has to be writable. Folding just a to z swaps one unit for another
// and leaves the length as it was.
WCHAR* _wcslwr(WCHAR* szText);
WCHAR* _wcsupr(WCHAR* szText);
WCHAR towupper(WCHAR ch);
WCHAR towlower(WCHAR ch);
int _stricmp(const char* szLeft, const char* szRight);
int _strnicmp(const char* szLeft, const char* szRight, std::size_t cch);
char* _strlwr(char* szText);
char* _strupr(char* szText);

// ---- bounded copies: always terminated; a cut text is reported ---------------------------------------------------------
HRESULT StringCchCopyW(WCHAR* szTarget, SIZE_T cchTarget, const WCHAR* szSource);
// cchTarget is the size of the whole buffer, with the text already in it and the terminator, not
// the room that is left.
HRESULT StringCchCatW(WCHAR* szTarget, SIZE_T cchTarget, const WCHAR* szSource);
HRESULT StringCchCopyA(char* szTarget, SIZE_T cchTarget, const char* szSource);
HRESULT StringCchCatA(char* szTarget, SIZE_T cchTarget, const char* szSource);

// Writes terminators into szText, so the text is used up, and the place reached is kept in
// pszNext. Later calls pass null for the text: "a,,b" cut at commas gives "a", then "b", then
// null.
char* strtok_s(char* szText, const char* szDelimiters, char** pszNext);   // the first call has the text; empty fields vanish

// ---- numbers: white space, sign, longest valid prefix; "." whatever the locale -------------------------------------------
LONG wcstol(const WCHAR* szText, WCHAR** pEnd, int nBase);
// Results have the fixed widths of types.h. The C library's long has 64 bits on 64-bit Linux, so
// its functions would report overflow at other limits.
ULONG wcstoul(const WCHAR* szText, WCHAR** pEnd, int nBase);
LONGLONG _wcstoi64(const WCHAR* szText, WCHAR** pEnd, int nBase);
ULONGLONG _wcstoui64(const WCHAR* szText, WCHAR** pEnd, int nBase);
double wcstod(const WCHAR* szText, WCHAR** pEnd);
LONG _strtol(const char* szText, char** pEnd, int nBase);
ULONG _strtoul(const char* szText, char** pEnd, int nBase);
LONGLONG _strtoi64(const char* szText, char** pEnd, int nBase);
ULONGLONG _strtoui64(const char* szText, char** pEnd, int nBase);
double _strtod(const char* szText, char** pEnd);

// ---- code pages ----------------------------------------------------------------------------------------------------------
inline constexpr UINT CP_ACP = 0;
inline constexpr UINT CP_UTF8 = 65001;
inline constexpr DWORD MB_PRECOMPOSED = 1;

// Sizes count bytes on the char side and UTF-16 units on the other. A source length of -1 means
// terminated text, and a target size of 0 asks for the size needed.
int MultiByteToWideChar(UINT uCodePage, DWORD dwFlags, const char* szSource, int cbSource, WCHAR* szTarget, int cchTarget);
// One unit can need three bytes in UTF-8, and a pair of halves needs four, so a target of
// cchSource bytes may be too small.
int WideCharToMultiByte(UINT uCodePage, DWORD dwFlags, const WCHAR* szSource, int cchSource, char* szTarget, int cbTarget,
                        const char* szDefault, BOOL* pbUsedDefault);
UINT GetACP();

// ---- locale ----------------------------------------------------------------------------------------------------------------
inline constexpr LCID LOCALE_USER_DEFAULT = 0x400;
inline constexpr LCID LOCALE_SYSTEM_DEFAULT = 0x800;
inline constexpr DWORD LOCALE_ILANGUAGE = 1;
inline constexpr DWORD LOCALE_IDEFAULTLANGUAGE = 9;
inline constexpr DWORD LOCALE_SSHORTDATE = 0x1F;
inline constexpr DWORD LOCALE_STIMEFORMAT = 0x1003;
inline constexpr DWORD LCID_INSTALLED = 1;

int GetLocaleInfoA(LCID lcid, DWORD dwType, char* szText, int cchText);
int GetLocaleInfoW(LCID lcid, DWORD dwType, WCHAR* szText, int cchText);
LANGID GetSystemDefaultLangID();
BOOL IsValidLocale(LCID lcid, DWORD dwFlags);

// ---- for the layer itself and for programs around the driver ---------------------------------------------------------------
std::u16string FoldName(std::u16string_view text);   // the one case folding of file, module, registry and spooler names
std::u16string Utf16FromUtf8(std::string_view text);
// A view carries its own length, so the text needs no terminator, and the result belongs to the
// caller.
std::string Utf8FromUtf16(std::u16string_view text);
