#include "common/Base64.h"
#include <algorithm>

namespace {
constexpr std::u16string_view ALPHABET = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
}

std::u16string EncodeBase64(std::span<const BYTE> bytes) {
    std::u16string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (SIZE_T i = 0; i < bytes.size(); i += 3) {
        const SIZE_T cbGroup = std::min<SIZE_T>(bytes.size() - i, 3);
        DWORD dwGroup = 0;
        for (SIZE_T k = 0; k < 3; ++k) dwGroup = dwGroup << 8 | (k < cbGroup ? bytes[i + k] : 0);
        for (SIZE_T k = 0; k < 4; ++k) text += k <= cbGroup ? ALPHABET[dwGroup >> (18 - 6 * k) & 63] : u'=';
    }
    return text;
}

std::vector<BYTE> DecodeBase64(std::u16string_view text) {
    std::vector<BYTE> bytes;
    bytes.reserve(text.size() / 4 * 3);
    DWORD dwBits = 0;
    int cBits = 0;
    for (const WCHAR ch : text) {
        const SIZE_T nValue = ALPHABET.find(ch);
        if (nValue == ALPHABET.npos) continue;
        dwBits = dwBits << 6 | static_cast<DWORD>(nValue);
        cBits += 6;
        if (cBits < 8) continue;
        cBits -= 8;
        bytes.push_back(static_cast<BYTE>(dwBits >> cBits));
    }
    return bytes;
}
