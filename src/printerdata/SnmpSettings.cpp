/*
 * Cuts the text between the first start tag and the first end tag of a name out of the settings.
 */
#include "printerdata/SnmpSettings.h"

std::u16string GetSNMPElementText(std::u16string_view settings, std::u16string_view name) {
    constexpr size_t MOST_CHARACTERS = 259;
    const std::u16string startTag = u'<' + std::u16string(name) + u'>', endTag = u"</" + std::u16string(name) + u'>';
    const size_t nStart = settings.find(startTag), nEnd = settings.find(endTag);
    // In <Auth></Auth> the text would start at 6, where the end tag stands: empty, but valid.
    if (nStart == settings.npos || nEnd == settings.npos || nEnd < nStart + startTag.size()) return {};
    const std::u16string_view text = settings.substr(nStart + startTag.size(), nEnd - nStart - startTag.size());
    return std::u16string(text.substr(0, MOST_CHARACTERS));
}
