#include "platform/windows/SystemTexts.h"
#include <string_view>
#include "platform/host.h"

namespace platform {

const WCHAR* InUserLanguage(const WCHAR* szEnglish) {
    constexpr LANGID PRIMARY_LANGUAGE = 0x3FF, GERMAN = 7;
    constexpr struct {
        std::u16string_view english;
        const WCHAR* szGerman;
    } TEXTS[] = {{u"Cancel", u"Abbrechen"},
                 {u"&Apply", u"Ü&bernehmen"},
                 {u"Help", u"Hilfe"},
                 {u"&Yes", u"&Ja"},
                 {u"&No", u"&Nein"},
                 {u" Printing Preferences", u" - Druckeinstellungen"},
                 {u" Properties", u" - Eigenschaften"}};
    if ((host::Settings().userLanguage & PRIMARY_LANGUAGE) != GERMAN) return szEnglish;
    for (const auto& text : TEXTS)
        if (text.english == szEnglish) return text.szGerman;
    return szEnglish;
}

}   // namespace platform
