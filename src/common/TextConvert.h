// Conversion between 8-bit and UTF-16 text, as all parts of the driver do it.
#pragma once
#include <string>
#include <string_view>
#include "platform/base.h"

// The system's ANSI code page when its texts need a real conversion; otherwise 0, and each character is carried over
// by its value.
UINT GetTextCodePage();

// The code page in which texts of that language are stored; the system's own for other languages.
UINT GetLanguageCodePage(LANGID wLanguage);

enum class Conversion { ByCodePage, Forced };   // Forced: page 0 stands for the system's ANSI code page

// The capacity counts the terminator. Texts carried over by value are cut to it. A conversion that fails, for want of
// room too, leaves an empty text. FALSE for a failure and for a missing buffer or text.
BOOL ConvertText(WCHAR* szTarget, SIZE_T cchTarget, const char* szSource, UINT uCodePage, Conversion conversion = Conversion::ByCodePage);
BOOL ConvertText(char* szTarget, SIZE_T cbTarget, const WCHAR* szSource, UINT uCodePage, Conversion conversion = Conversion::ByCodePage);
// FALSE, too, when the code page lacks one of the letters: a secret would become another one.
BOOL ConvertWhole(char* szTarget, SIZE_T cbTarget, const WCHAR* szSource, UINT uCodePage, Conversion conversion = Conversion::ByCodePage);

// Whole texts, whatever their length. Page 0: each character carried over by its value.
std::string NarrowText(std::u16string_view text, UINT uCodePage);
std::u16string WidenText(std::string_view text, UINT uCodePage);

bool IsUtf8(std::string_view text);   // plain ASCII is, too

// In the system's ANSI code page, for those that know 8-bit text only.
std::string ToAnsi(std::u16string_view text);
std::u16string FromAnsi(std::string_view text);

// For plain ASCII: each character carried over by its value.
std::u16string WidenByValue(std::string_view text);
std::string NarrowByValue(std::u16string_view text);

// File and model names in that code page, for classes that take them as 8-bit text. Empty when there is none, or none that fits.
std::u16string WidenName(const char* szName);
std::string NarrowName(const WCHAR* szName);
