#include "lists/LoginIDFormat.h"
#include <optional>
#include <string_view>
#include "api/ModelIds.h"

namespace {

constexpr LONG GOOD = 1, BAD_LENGTH = -1, LONG_LOCAL_PART = -2, MALFORMED = -3;
constexpr SIZE_T LONGEST_NUMBER = 1024, LONGEST_NAME = 64;

template<class Character>
struct Parts {
    std::basic_string_view<Character> local, domain;
    bool bHasAt, bWellFormed;
};

template<class Character>
Parts<Character> Split(std::basic_string_view<Character> id) {
    const SIZE_T nAt = id.find(Character{'@'});
    if (nAt == id.npos) return {id, {}, false, true};
    const auto local = id.substr(0, nAt), domain = id.substr(nAt + 1);
    const bool bWellFormed =
        !local.empty() && !domain.empty() && domain.find(Character{'@'}) == domain.npos && local.back() != Character{'.'};
    return {local, domain, true, bWellFormed};
}

template<class Character>
std::optional<LONG> CheckLength(const Character* szLoginID, WORD wMaxLength) {
    if (!szLoginID || !*szLoginID) return BAD_LENGTH;
    if (!wMaxLength) return GOOD;
    if (std::basic_string_view<Character>(szLoginID).size() > wMaxLength) return BAD_LENGTH;
    return {};
}

}   // namespace

LONG CheckUserIDFormatA(const char* szLoginID, WORD wMaxLength, WORD wIDKind) {
    if (const auto lResult = CheckLength(szLoginID, wMaxLength)) return *lResult;
    const auto parts = Split(std::string_view(szLoginID));
    if (!parts.bWellFormed) return MALFORMED;
    return parts.local.size() > (wIDKind == LOGIN_DIGITS ? LONGEST_NUMBER : LONGEST_NAME) ? LONG_LOCAL_PART : GOOD;
}

LONG CheckUserIDFormatW(const WCHAR* szLoginID, WORD wMaxLength, WORD wIDKind, WORD wMaxLocalPart) {
    if (const auto lResult = CheckLength(szLoginID, wMaxLength)) return *lResult;
    const auto parts = Split(std::u16string_view(szLoginID));
    if (!parts.bWellFormed || (parts.bHasAt && parts.domain.find(u'.') == parts.domain.npos)) return MALFORMED;
    if (wIDKind == LOGIN_TEXT && parts.local.size() > LONGEST_NAME) return parts.bHasAt ? GOOD : MALFORMED;
    const SIZE_T cchUsual = wMaxLocalPart ? wMaxLocalPart : LONGEST_NAME;
    return parts.local.size() > (wIDKind == LOGIN_DIGITS ? LONGEST_NUMBER : cchUsual) ? LONG_LOCAL_PART : GOOD;
}
