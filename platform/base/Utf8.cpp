/*
 * Converts between UTF-8 and UTF-16. Convert picks the overloads of ReadCharacter and Append by
 * its two text types: the first decodes one code point and moves the place on, the second encodes
 * it. Malformed input is no error: it becomes U+FFFD and reading goes on behind it.
 */
#include <algorithm>
#include "platform/surrogates.h"
#include "platform/text.h"

namespace {

constexpr char32_t REPLACEMENT = 0xFFFD;

struct Lead {
    int following = 0;   // continuation bytes; 0 = no valid lead byte
    char32_t bits = 0;
    BYTE least = 0x80, most = 0xBF;   // of the second byte: no overlong forms, no surrogates, nothing past 0x10FFFF
};

Lead ReadLead(BYTE byte) {
    if (byte >= 0xC2 && byte <= 0xDF) return {1, byte & 0x1Fu};
    if (byte >= 0xE0 && byte <= 0xEF) return {2, byte & 0x0Fu, BYTE(byte == 0xE0 ? 0xA0 : 0x80), BYTE(byte == 0xED ? 0x9F : 0xBF)};
    if (byte >= 0xF0 && byte <= 0xF4) return {3, byte & 0x07u, BYTE(byte == 0xF0 ? 0x90 : 0x80), BYTE(byte == 0xF4 ? 0x8F : 0xBF)};
    return {};
}

char32_t ReadCharacter(std::string_view text, std::size_t& place) {
    const BYTE first = text[place++];
    if (first < 0x80) return first;
    const Lead lead = ReadLead(first);
    if (lead.following == 0) return REPLACEMENT;
    char32_t character = lead.bits;
    for (int index = 0; index < lead.following; ++index, ++place) {
        const BYTE next = place < text.size() ? text[place] : 0;
        // The byte that does not fit is not consumed but read again as a first byte: E2 41 gives
        // U+FFFD and then A. The 0 that stands for a missing byte at the end fails the same test.
        if (next < (index ? 0x80 : lead.least) || next > (index ? 0xBF : lead.most)) return REPLACEMENT;
        character = character << 6 | (next & 0x3F);
    }
    return character;
}

void Append(std::u16string& text, char32_t character) {
    if (character < 0x10000) {
        text += static_cast<WCHAR>(character);
        return;
    }
    // For U+1F600 the difference is 0xF600, so the halves are 0xD83D and 0xDE00.
    text += static_cast<WCHAR>(0xD800 + ((character - 0x10000) >> 10));
    text += static_cast<WCHAR>(0xDC00 + (character & 0x3FF));
}

char32_t ReadCharacter(std::u16string_view text, std::size_t& place) {
    const WCHAR first = text[place++];
    if (!IsFirstHalf(first) && !IsSecondHalf(first)) return first;
    // A lone half uses up one unit only, so the unit after it is still read on its own.
    if (IsSecondHalf(first) || place == text.size() || !IsSecondHalf(text[place])) return REPLACEMENT;
    return JoinHalves(first, text[place++]);
}

void Append(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    const BYTE marks[] = {0, 0xC0, 0xE0, 0xF0};
    // U+20AC has 2 following bytes and becomes E2 82 AC.
    text += static_cast<char>(marks[following] | character >> (6 * following));
    for (int index = following; index-- > 0;) text += static_cast<char>(0x80 | (character >> (6 * index) & 0x3F));
}

template<class To, class From>
To Convert(From text) {
    // One pass shows whether any unit is above 0x7F. A negative char widens with its upper bits
    // set and is noticed as well.
    unsigned all = 0;
    for (const auto unit : text) all |= static_cast<unsigned>(unit);
    if ((all & ~0x7Fu) == 0) return To(text.begin(), text.end());   // mostly
    To result;
    result.reserve(text.size());
    for (std::size_t place = 0; place < text.size();) Append(result, ReadCharacter(text, place));
    return result;
}

}   // namespace

std::u16string Utf16FromUtf8(std::string_view text) { return Convert<std::u16string>(text); }
std::string Utf8FromUtf16(std::u16string_view text) { return Convert<std::string>(text); }
