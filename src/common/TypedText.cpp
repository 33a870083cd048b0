/*
 * Strips the spaces around a typed text and tells whether a text holds nothing but the digits 0 to
 * 9.
 */
#include "common/TypedText.h"
#include <algorithm>

std::u16string TrimSpaces(std::u16string_view text, Spaces spaces) {
    const WCHAR* const szSpaces = spaces == Spaces::Ideographic ? u" \u3000" : u" ";
    const SIZE_T nFirst = text.find_first_not_of(szSpaces);
    if (nFirst == text.npos) return {};
    // Both ends count: in u" ab " nFirst is 1 and the last hit 2, so 2 - 1 + 1 = 2 characters
    // remain.
    return std::u16string(text.substr(nFirst, text.find_last_not_of(szSpaces) - nFirst + 1));
}

bool IsDigitsOnly(std::u16string_view text) {
    return std::ranges::all_of(text, [](WCHAR ch) { return ch >= u'0' && ch <= u'9'; });
}
