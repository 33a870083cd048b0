/*
 * Parses integers and reals from narrow and wide text through shared templates. ParseInteger
 * gathers sign, magnitude and an overflow mark, and its callers decide what overflow means: the
 * 32-bit functions keep the low bits of the wrapped value, the 64-bit ones clamp. ParseReal finds
 * the extent of the number itself and leaves its value to strtod_l. Both first set the end pointer
 * to the start of the text and move it only once they have found a number.
 */
#include <clocale>
#include <cstdlib>
#include <limits>
#include "platform/text.h"

namespace {

struct ParsedInteger {
    ULONGLONG magnitude = 0;   // modulo 2^64
    bool negative = false, tooLarge = false;

    // Negates modulo 2^64: a magnitude of 1 becomes 0xFFFFFFFFFFFFFFFF, which cut to 32 bits is
    // still -1.
    ULONGLONG Wrapped() const { return negative ? 0 - magnitude : magnitude; }
};

template<class Character>
const Character* SkipBlanks(const Character* p) {
    while (*p == ' ' || (*p >= '\t' && *p <= '\r')) ++p;
    return p;
}

template<class Character>
bool IsDigit(Character ch) {
    return ch >= '0' && ch <= '9';
}

template<class Character>
int DigitValue(Character ch) {
    if (IsDigit(ch)) return ch - '0';
    if (ch >= 'a' && ch <= 'z') return ch - 'a' + 10;
    if (ch >= 'A' && ch <= 'Z') return ch - 'A' + 10;
    // Larger than any base, so the digit loop ends at such a character, the terminator included.
    return std::numeric_limits<int>::max();
}

template<class Character>
ParsedInteger ParseInteger(const Character* szText, Character** pEnd, int nBase) {
    if (pEnd) *pEnd = const_cast<Character*>(szText);
    ParsedInteger parsed;
    if (nBase < 0 || nBase == 1 || nBase > 36) return parsed;

    const Character* p = SkipBlanks(szText);
    parsed.negative = *p == '-';
    if (*p == '-' || *p == '+') ++p;
    // The prefix counts only with a hex digit behind it. In "0xg" the 0 alone is the number, and
    // the end pointer is left at the x.
    const bool prefixed = p[0] == '0' && (p[1] == 'x' || p[1] == 'X') && DigitValue(p[2]) < 16;
    if (nBase == 0) nBase = prefixed ? 16 : *p == '0' ? 8 : 10;
    if (nBase == 16 && prefixed) p += 2;

    const Character* first = p;
    for (int digit; (digit = DigitValue(*p)) < nBase; ++p) {
        // Tested before multiplying, since the product could wrap unseen. In base 10,
        // 1844674407370955161 can still take a 5, which gives the largest value, but not a 6.
        parsed.tooLarge |= parsed.magnitude > (std::numeric_limits<ULONGLONG>::max() - digit) / nBase;
        parsed.magnitude = parsed.magnitude * nBase + digit;
    }
    if (pEnd && p != first) *pEnd = const_cast<Character*>(p);
    return parsed;
}

template<class Character>
LONGLONG ParseSigned(const Character* szText, Character** pEnd, int nBase) {
    using Limits = std::numeric_limits<LONGLONG>;
    const ParsedInteger parsed = ParseInteger(szText, pEnd, nBase);
    // The negative side reaches one further: 2^63 fits with a minus and is clamped to 2^63 - 1
    // without it.
    const ULONGLONG most = static_cast<ULONGLONG>(Limits::max()) + parsed.negative;
    if (parsed.tooLarge || parsed.magnitude > most) return parsed.negative ? Limits::min() : Limits::max();
    return static_cast<LONGLONG>(parsed.Wrapped());
}

template<class Character>
ULONGLONG ParseUnsigned(const Character* szText, Character** pEnd, int nBase) {
    const ParsedInteger parsed = ParseInteger(szText, pEnd, nBase);
    return parsed.tooLarge ? std::numeric_limits<ULONGLONG>::max() : parsed.Wrapped();
}

template<class Character>
const Character* SkipDigits(const Character* p) {
    while (IsDigit(*p)) ++p;
    return p;
}

template<class Character>
const Character* SkipExponent(const Character* p) {
    if (*p != 'e' && *p != 'E') return p;
    const Character* digits = p + (p[1] == '-' || p[1] == '+' ? 2 : 1);
    // An e without digits is not part of the number: "2em" ends after the 2.
    return IsDigit(*digits) ? SkipDigits(digits) : p;
}

template<class Character>
double ParseReal(const Character* szText, Character** pEnd) {
    if (pEnd) *pEnd = const_cast<Character*>(szText);
    const Character* first = SkipBlanks(szText);
    const Character* whole = *first == '-' || *first == '+' ? first + 1 : first;
    const Character* end = SkipDigits(whole);
    bool hasDigits = end != whole;
    // "5." and ".5" are numbers, a point alone is not.
    if (*end == '.' && (hasDigits || IsDigit(end[1]))) {
        end = SkipDigits(end + 1);
        hasDigits = true;
    }
    if (!hasDigits) return 0;
    end = SkipExponent(end);
    if (pEnd) *pEnd = const_cast<Character*>(end);

    // With the C locale the decimal sign is a point, whatever locale the process has set. Made
    // once and kept for good.
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return strtod_l(std::string(first, end).c_str(), nullptr, plain);
}

}   // namespace

LONG wcstol(const WCHAR* szText, WCHAR** pEnd, int nBase) { return static_cast<LONG>(ParseInteger(szText, pEnd, nBase).Wrapped()); }
ULONG wcstoul(const WCHAR* szText, WCHAR** pEnd, int nBase) { return static_cast<ULONG>(ParseInteger(szText, pEnd, nBase).Wrapped()); }
LONGLONG _wcstoi64(const WCHAR* szText, WCHAR** pEnd, int nBase) { return ParseSigned(szText, pEnd, nBase); }
ULONGLONG _wcstoui64(const WCHAR* szText, WCHAR** pEnd, int nBase) { return ParseUnsigned(szText, pEnd, nBase); }
double wcstod(const WCHAR* szText, WCHAR** pEnd) { return ParseReal(szText, pEnd); }

LONG _strtol(const char* szText, char** pEnd, int nBase) { return static_cast<LONG>(ParseInteger(szText, pEnd, nBase).Wrapped()); }
ULONG _strtoul(const char* szText, char** pEnd, int nBase) { return static_cast<ULONG>(ParseInteger(szText, pEnd, nBase).Wrapped()); }
LONGLONG _strtoi64(const char* szText, char** pEnd, int nBase) { return ParseSigned(szText, pEnd, nBase); }
ULONGLONG _strtoui64(const char* szText, char** pEnd, int nBase) { return ParseUnsigned(szText, pEnd, nBase); }
double _strtod(const char* szText, char** pEnd) { return ParseReal(szText, pEnd); }
