/*
 * Finds the translation of a system text, with the English text itself as the key. The lookup
 * picks the table for the primary language in the host's settings and searches it from top to
 * bottom. Without a match the caller gets its own pointer back.
 */
#include "platform/windows/SystemTexts.h"
#include <span>
#include <string_view>
#include "platform/host.h"
#include "platform/kernel.h"

namespace platform {
namespace {

struct Translation {
    std::u16string_view english;
    const WCHAR* szText;
};
// Keys must match in full, including ampersands and leading blanks: "&Apply" is found, "Apply"
// isn't.
constexpr Translation GERMAN[] = {{u"Cancel", u"Abbrechen"},
                                  {u"&Apply", u"Ü&bernehmen"},
                                  {u"Help", u"Hilfe"},
                                  {u"&Yes", u"&Ja"},
                                  {u"&No", u"&Nein"},
                                  {u" Printing Preferences", u" - Druckeinstellungen"},
                                  {u" Properties", u" - Eigenschaften"}};

constexpr struct {
    LANGID wPrimary;
    std::span<const Translation> texts;   // those that are left out appear in English
} LANGUAGES[] = {{0x07, GERMAN}};

}   // namespace

const WCHAR* InUserLanguage(const WCHAR* szEnglish) {
    // PRIMARYLANGID drops the regional part, so 0x0407 and 0x0807 both lead to the entry 0x07.
    for (const auto& language : LANGUAGES)
        if (language.wPrimary == PRIMARYLANGID(host::Settings().userLanguage))
            for (const Translation& translation : language.texts)
                if (translation.english == szEnglish) return translation.szText;
    return szEnglish;
}

}   // namespace platform
