// The small text language in which all model files write their values: numbers, lists with commas, quoted words.
#pragma once
#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <string_view>
#include "platform/base.h"

// Decimal, hexadecimal after "0x", or binary after "0b"; leading blanks are allowed, what follows the number is ignored.
// False, with the number untouched, when there is none.
bool ToNumber(std::u16string_view text, LONGLONG* pllNumber);

// The part behind the n-th comma, without its leading blanks; the last part when there are fewer.
std::u16string_view PickPart(std::u16string_view text, int nPart);

// Cuts the fraction off; what doesn't fit becomes the nearest number that does.
template<class Integer>
Integer TruncateTo(float fNumber) {
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(fNumber)) return 0;
    return static_cast<Integer>(std::clamp<double>(fNumber, Limits::min(), Limits::max()));
}

std::u16string_view TrimBlanks(std::u16string_view text);   // spaces and tabs at both ends

// Takes the decimal number before the first comma off the text. Without a number there the answer is 0 and the text keeps
// the part that was to be one.
LONG NextNumber(std::u16string_view* pText);

// Takes the word before the first comma off the text; a word that begins with a double quote ends with the next one.
std::u16string_view NextToken(std::u16string_view* pText);

inline bool Contains(std::u16string_view text, std::u16string_view word) { return text.find(word) != text.npos; }

// The text in capitals and without the characters that only please the eye: so keywords are looked for.
std::u16string Condense(std::u16string_view text, std::u16string_view unwanted = u" ");
