// Characters outside of the first plane, which take two units of UTF-16.
#pragma once
#include "platform/types.h"

constexpr bool IsFirstHalf(WCHAR ch) { return ch >= 0xD800 && ch < 0xDC00; }
constexpr bool IsSecondHalf(WCHAR ch) { return ch >= 0xDC00 && ch < 0xE000; }
constexpr char32_t JoinHalves(WCHAR first, WCHAR second) { return 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00); }
