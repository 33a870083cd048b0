// Values in INI files.
#include <fstream>
#include <optional>
#include "platform/base/CodePages.h"
#include "platform/kernel.h"
#include "platform/kernel/TextResults.h"

namespace {

std::string_view Trim(std::string_view text) {
    constexpr const char* BLANKS = " \t\r";
    const std::size_t first = text.find_first_not_of(BLANKS);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(BLANKS) + 1 - first);
}

bool IsSame(std::string_view text, const char* szName) {
    return text.size() == std::string_view(szName).size() && _strnicmp(text.data(), szName, text.size()) == 0;
}

std::string_view WithoutQuotes(std::string_view value) {
    const bool isQuoted = value.size() > 1 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0];
    return isQuoted ? value.substr(1, value.size() - 2) : value;
}

std::optional<std::string> FindValue(const char* szSection, const char* szKey, const char* szPath) {
    std::ifstream file(PlatformPath(platform::FromAnsi(szPath)));
    bool isInSection = false;
    for (std::string line; std::getline(file, line);) {
        const std::string_view text = Trim(line);
        const std::size_t sign = text.find('=');
        if (text.starts_with('['))
            isInSection = IsSame(Trim(text.substr(1, text.find(']') - 1)), szSection);
        else if (isInSection && sign != text.npos && IsSame(Trim(text.substr(0, sign)), szKey))
            return std::string(WithoutQuotes(Trim(text.substr(sign + 1))));
    }
    return std::nullopt;
}

}   // namespace

UINT GetPrivateProfileIntA(const char* szSection, const char* szKey, INT nDefault, const char* szPath) {
    const auto value = FindValue(szSection, szKey, szPath);
    return static_cast<UINT>(value ? _strtol(value->c_str(), nullptr, 10) : nDefault);
}

DWORD GetPrivateProfileStringA(const char* szSection, const char* szKey, const char* szDefault, char* szText, DWORD cchText,
                               const char* szPath) {
    if (!szText || !cchText) return 0;
    const std::string value = FindValue(szSection, szKey, szPath).value_or(szDefault ? szDefault : "");
    return platform::GiveText(std::string_view(value).substr(0, cchText - 1), szText, cchText);
}
