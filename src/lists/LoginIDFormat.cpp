#include "lists/LoginIDFormat.h"
#include <optional>
#include "api/ModelIds.h"

namespace {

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
std::optional<LoginIDCheck> CheckLength(std::basic_string_view<Character> id, SIZE_T cchMost) {
    if (id.empty()) return LOGIN_ID_BAD_LENGTH;
    if (!cchMost) return LOGIN_ID_GOOD;
    if (id.size() > cchMost) return LOGIN_ID_BAD_LENGTH;
    return {};
}

template<class Character>
LoginIDCheck Check(std::basic_string_view<Character> id, SIZE_T cchMost, SIZE_T cchMostLocal) {
    if (const auto result = CheckLength(id, cchMost)) return *result;
    const auto parts = Split(id);
    if (!parts.bWellFormed) return LOGIN_ID_MALFORMED;
    return parts.local.size() > cchMostLocal ? LOGIN_ID_LONG_LOCAL_PART : LOGIN_ID_GOOD;
}

}   // namespace

LoginIDCheck CheckUserName(std::u16string_view name, SIZE_T cchMost, SIZE_T cchMostLocal) { return Check(name, cchMost, cchMostLocal); }

LoginIDCheck CheckUserIDFormatA(const char* szLoginID, WORD wMaxLength, WORD wIDKind) {
    return Check(std::string_view(szLoginID ? szLoginID : ""), wMaxLength, wIDKind == LOGIN_DIGITS ? LONGEST_NUMBER : LONGEST_NAME);
}

LoginIDCheck CheckUserIDFormatW(const WCHAR* szLoginID, WORD wMaxLength, WORD wIDKind, WORD wMaxLocalPart) {
    const std::u16string_view id = szLoginID ? szLoginID : u"";
    if (const auto result = CheckLength(id, wMaxLength)) return *result;
    const auto parts = Split(id);
    if (!parts.bWellFormed || (parts.bHasAt && parts.domain.find(u'.') == parts.domain.npos)) return LOGIN_ID_MALFORMED;
    if (wIDKind == LOGIN_TEXT && parts.local.size() > LONGEST_NAME) return parts.bHasAt ? LOGIN_ID_GOOD : LOGIN_ID_MALFORMED;
    const SIZE_T cchUsual = wMaxLocalPart ? wMaxLocalPart : LONGEST_NAME;
    return parts.local.size() > (wIDKind == LOGIN_DIGITS ? LONGEST_NUMBER : cchUsual) ? LOGIN_ID_LONG_LOCAL_PART : LOGIN_ID_GOOD;
}
