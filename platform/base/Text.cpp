/*
 * Provides the basic wide string calls for 16-bit units, on top of char_traits and string_view
 * where these fit. Comparisons go by unit value, without locale or letter case.
 */
#include "platform/text.h"
#include <cstring>

using Traits = std::char_traits<WCHAR>;

std::size_t wcslen(const WCHAR* szText) { return Traits::length(szText); }

int wcscmp(const WCHAR* szLeft, const WCHAR* szRight) {
    while (*szLeft && *szLeft == *szRight) ++szLeft, ++szRight;
    return *szLeft - *szRight;
}

int wcsncmp(const WCHAR* szLeft, const WCHAR* szRight, std::size_t cch) {
    for (; cch > 0; --cch, ++szLeft, ++szRight)
        if (*szLeft != *szRight || !*szLeft) return *szLeft - *szRight;
    return 0;
}

// The search includes the terminator, so looking for 0 gives the end of the text.
const WCHAR* wcschr(const WCHAR* szText, WCHAR ch) { return Traits::find(szText, wcslen(szText) + 1, ch); }

const WCHAR* wcsrchr(const WCHAR* szText, WCHAR ch) {
    for (const WCHAR* p = szText + wcslen(szText);; --p) {
        if (*p == ch) return p;
        if (p == szText) return nullptr;
    }
}

const WCHAR* wcsstr(const WCHAR* szText, const WCHAR* szPart) {
    // An empty part is found at 0, so the text itself comes back.
    const std::size_t place = std::u16string_view(szText).find(szPart);
    return place == std::u16string_view::npos ? nullptr : szText + place;
}

char* strtok_s(char* szText, const char* szDelimiters, char** pszNext) { return strtok_r(szText, szDelimiters, pszNext); }
