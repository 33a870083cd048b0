#include "host/UserLanguage.h"
#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string_view>
#include "common/Languages.h"
#include "host/PlatformText.h"
#include "platform/host.h"
#include "printerdata/PrinterTexts.h"

namespace {

constexpr LANGID ENGLISH = 0x0409;
constexpr DWORD FIRST_SHEET_TEXT = 5999, LAST_SHEET_TEXT = 6999;   // titles of pages, and labels on them

// By the beginning of a locale's name: countries before their languages.
constexpr struct {
    std::string_view locale;
    LANGID language;
} LANGUAGES[] = {
    {"ar", 0x0401},    {"ca", 0x0403}, {"cs", 0x0405}, {"da", 0x0406}, {"de", 0x0407},    {"el", 0x0408},    {"es", 0x0C0A}, {"fi", 0x040B},
    {"fr_CA", 0x0C0C}, {"fr", 0x040C}, {"he", 0x040D}, {"hu", 0x040E}, {"it", 0x0410},    {"ja", 0x0411},    {"ko", 0x0412}, {"nl", 0x0413},
    {"nb", 0x0414},    {"nn", 0x0414}, {"no", 0x0414}, {"pl", 0x0415}, {"pt_BR", 0x0416}, {"pt", 0x0816},    {"ro", 0x0418}, {"ru", 0x0419},
    {"sv", 0x041D},    {"th", 0x041E}, {"tr", 0x041F}, {"vi", 0x042A}, {"zh_TW", 0x0404}, {"zh_HK", 0x0404}, {"zh", 0x0804},
};

std::string_view GetLocale() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* const value = std::getenv(variable); value && *value) return value;
    return "";
}

LANGID FindLanguage(std::string_view locale) {
    const auto isMeant = [&](const auto& row) {
        const std::string_view rest = locale.substr(std::min(row.locale.size(), locale.size()));
        return locale.starts_with(row.locale) && (rest.empty() || std::string_view("_.@").find(rest[0]) != std::string_view::npos);
    };
    const auto* const row = std::ranges::find_if(LANGUAGES, isMeant);
    return row == std::end(LANGUAGES) ? ENGLISH : row->language;
}

std::string WithoutKey(std::u16string text) {
    std::erase(text, u'&');
    return ToUtf8(text);
}

void Speak(LANGID language) { host::Settings().userLanguage = host::Settings().userLocale = language; }

}   // namespace

UserLanguage::UserLanguage() : m_former(host::Settings().userLanguage) { Speak(FindLanguage(GetLocale())); }
UserLanguage::~UserLanguage() { Speak(m_former); }

EnglishTexts::EnglishTexts(CPrinterData& printer) {
    if (GetLanguage(printer.GetUILanguage()) == LANG_ENGLISH) return;
    const auto add = [&](DWORD first, DWORD last) {
        for (DWORD text = first; text <= last; ++text) {
            WCHAR english[400] = {};
            printer.GetString(static_cast<WORD>(text), english, std::size(english), nullptr, TRUE, 0);
            if (*english) m_english.emplace(WithoutKey(GetPrinterText(printer, static_cast<WORD>(text))), WithoutKey(english));
        }
    };
    add(FIRST_SHEET_TEXT, LAST_SHEET_TEXT);   // before others that are the same only in the user's language
    add(1, std::numeric_limits<WORD>::max());
}

std::string EnglishTexts::Translate(const std::string& shown) const {
    const auto known = m_english.find(shown);
    return known == m_english.end() ? shown : known->second;
}
