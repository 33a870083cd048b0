/*
 * Answers locale questions from the host's settings and a fixed table of languages. Both forms of
 * GetLocaleInfo look up a fact as an optional text and hand it to Answer, which checks the buffer
 * size and sets the error code. A type without a fact stays an empty optional and ends as
 * ERROR_INVALID_PARAMETER.
 */
#include <algorithm>
#include <array>
#include <optional>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"

namespace {

struct Language {
    WORD primary, regions;   // its locales are numbered from 1 to `regions`
};

constexpr Language INSTALLED[] = {
    {0x01, 16}, {0x02, 1}, {0x03, 1}, {0x04, 5}, {0x05, 1}, {0x06, 1}, {0x07, 5}, {0x08, 1}, {0x09, 13}, {0x0A, 20},
    {0x0B, 1},  {0x0C, 6}, {0x0D, 1}, {0x0E, 1}, {0x0F, 1}, {0x10, 2}, {0x11, 1}, {0x12, 1}, {0x13, 2},  {0x14, 2},
    {0x15, 1},  {0x16, 2}, {0x18, 1}, {0x19, 1}, {0x1A, 3}, {0x1B, 1}, {0x1C, 1}, {0x1D, 2}, {0x1E, 1},  {0x1F, 1},
    {0x20, 1},  {0x21, 1}, {0x22, 1}, {0x23, 1}, {0x24, 1}, {0x25, 1}, {0x26, 1}, {0x27, 1}, {0x29, 1},  {0x2A, 1},
    {0x2B, 1},  {0x2C, 2}, {0x2D, 1}, {0x2F, 1}, {0x36, 1}, {0x38, 1}, {0x39, 1}, {0x3E, 2}, {0x3F, 1},
};

std::optional<std::u16string> TextFact(DWORD dwType) {
    if (dwType == LOCALE_SSHORTDATE) return host::Settings().shortDate;
    if (dwType == LOCALE_STIMEFORMAT) return host::Settings().timeFormat;
    return std::nullopt;
}

std::optional<std::string> AnsiFact(LCID lcid, DWORD dwType) {
    if (const auto text = TextFact(dwType)) return platform::ToAnsi(*text);
    const auto digits = [](LANGID language) {
        // Room for four hex digits and the terminator: 0x0409 becomes "0409".
        std::array<char, 5> text;
        FormatA(text.data(), text.size(), "%04x", language);
        return std::string(text.data());
    };
    // Only LOCALE_SYSTEM_DEFAULT leads to the system's language; other locales get the user's.
    if (dwType == LOCALE_IDEFAULTLANGUAGE)
        return digits(lcid == LOCALE_SYSTEM_DEFAULT ? host::Settings().systemLanguage : host::Settings().userLanguage);
    if (dwType == LOCALE_ILANGUAGE) return digits(host::Settings().userLocale);
    return std::nullopt;
}

template<class Text, class Character>
int Answer(const std::optional<Text>& fact, Character* szText, int cchText) {
    if (!fact || cchText < 0) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    // Counts the terminator: a text of 8 characters answers 9, and a buffer of 8 is refused
    // without being written to.
    const int size = static_cast<int>(fact->size()) + 1;
    if (cchText == 0) return size;
    if (size > cchText) return SetLastError(ERROR_INSUFFICIENT_BUFFER), 0;
    std::copy_n(fact->c_str(), size, szText);
    return size;
}

}   // namespace

int GetLocaleInfoA(LCID lcid, DWORD dwType, char* szText, int cchText) {
    return platform::FailsAsPlanned("GetLocaleInfoA") ? 0 : Answer(AnsiFact(lcid, dwType), szText, cchText);
}

int GetLocaleInfoW(LCID, DWORD dwType, WCHAR* szText, int cchText) {
    return platform::FailsAsPlanned("GetLocaleInfoW") ? 0 : Answer(TextFact(dwType), szText, cchText);
}

LANGID GetSystemDefaultLangID() { return host::Settings().systemLanguage; }

BOOL IsValidLocale(LCID lcid, DWORD) {
    // 0x3409 gives primary 0x09 and region 13, the last of that row; 0x3809 gives region 14 and is
    // refused, as is 0x0009 with region 0.
    const DWORD dwRegion = lcid >> 10;   // a sort order above it makes it too large for any row
    return std::any_of(std::begin(INSTALLED), std::end(INSTALLED), [&](const Language& language) {
        return language.primary == PRIMARYLANGID(static_cast<LANGID>(lcid)) && dwRegion >= 1 && dwRegion <= language.regions;
    });
}
