/*
 * Sorts a login into usual, East Asian or refused, by the kind of login the model takes. Without a
 * model only digits pass.
 */
#include "prompts/LoginText.h"
#include <algorithm>
#include <iterator>
#include "api/ModelIds.h"
#include "common/TypedText.h"

LoginText CheckLoginText(const MD_BASE* pModel, std::u16string_view text) {
    constexpr WCHAR LAST_USUAL = 0x7FF;   // Latin, Greek, Cyrillic, Hebrew, Arabic
    constexpr struct {
        WCHAR chFirst, chLast;
    } EAST_ASIAN[] = {{0x0001, 0x007E}, {0x3000, 0x30FF}, {0x31F0, 0x4DBF}, {0x4E00, 0x9FFF}, {0xFF00, 0xFFEF}};

    if (text.empty()) return LoginText::Usual;   // whatever the model takes: people begin with it
    const WORD wKind = pModel ? WORD{pModel->ExtUserLogin} : WORD{LOGIN_DIGITS};
    if (wKind == LOGIN_DIGITS) return IsDigitsOnly(text) ? LoginText::Usual : LoginText::Refused;
    if (wKind != LOGIN_TEXT) return LoginText::Refused;
    if (std::ranges::all_of(text, [](WCHAR ch) { return ch <= LAST_USUAL; })) return LoginText::Usual;
    const bool bEastAsian =
        pModel->JPUserLogin && std::ranges::all_of(text, [&](WCHAR ch) {
            return std::ranges::any_of(EAST_ASIAN, [=](const auto& range) { return ch >= range.chFirst && ch <= range.chLast; });
        });
    return bEastAsian ? LoginText::EastAsian : LoginText::Refused;
}
