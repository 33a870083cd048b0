#include "common/Base64.h"
#include <array>

namespace {
constexpr std::u16string_view ALPHABET = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr BYTE NO_VALUE = 64;

constexpr auto VALUES = [] {
    std::array<BYTE, 128> values;
    values.fill(NO_VALUE);
    for (BYTE n = 0; n < ALPHABET.size(); ++n) values[ALPHABET[n]] = n;
    return values;
}();
}

std::u16string EncodeBase64(std::span<const BYTE> bytes) {
    std::u16string text((bytes.size() + 2) / 3 * 4, u'=');
    WCHAR* pText = text.data();
    const auto writeGroup = [&](DWORD dwGroup, SIZE_T cbGroup) {
        for (SIZE_T k = 0; k <= cbGroup; ++k) pText[k] = ALPHABET[dwGroup >> (18 - 6 * k) & 63];
        pText += 4;
    };
    SIZE_T i = 0;
    for (; i + 3 <= bytes.size(); i += 3) writeGroup(bytes[i] << 16 | bytes[i + 1] << 8 | bytes[i + 2], 3);
    const SIZE_T cbRest = bytes.size() - i;
    if (cbRest) writeGroup(bytes[i] << 16 | (cbRest == 2 ? bytes[i + 1] << 8 : 0), cbRest);
    return text;
}

std::vector<BYTE> DecodeBase64(std::u16string_view text) {
    std::vector<BYTE> bytes;
    bytes.reserve(text.size() / 4 * 3);
    DWORD dwBits = 0;
    int cBits = 0;
    for (const WCHAR ch : text) {
        const BYTE bValue = ch < VALUES.size() ? VALUES[ch] : NO_VALUE;
        if (bValue == NO_VALUE) continue;
        dwBits = dwBits << 6 | bValue;
        cBits += 6;
        if (cBits < 8) continue;
        cBits -= 8;
        bytes.push_back(static_cast<BYTE>(dwBits >> cBits));
    }
    return bytes;
}
