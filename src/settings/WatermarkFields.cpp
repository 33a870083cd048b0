/*
 * Reads and writes the watermark's page range and font name, which are stored as char texts. Both
 * setters check the text first and leave the stored one alone when they refuse it.
 */
#include "settings/WatermarkFields.h"
#include <cstring>
#include "common/TextConvert.h"

namespace setting {

std::u16string GetWatermarkPages(const Settings& settings) { return WidenByValue(FieldText(settings.pWatermark->szPageRange)); }
bool SetWatermarkPages(const Settings& settings, const std::u16string& text) {
    char(&range)[std::size(decltype(PD_WATERMARK::szPageRange){})] = settings.pWatermark->szPageRange;
    // The last byte stays free for the terminator; an empty text passes and clears the range.
    if (text.size() >= std::size(range) || text.find_first_not_of(u"0123456789,;- ") != text.npos) return false;
    std::memset(range, 0, sizeof range);
    NarrowByValue(text).copy(range, std::size(range) - 1);
    return true;
}

std::u16string GetWatermarkFont(const Settings& settings) {
    return CPTPCSupport::WidenUserText(FieldText(settings.pWatermark->szFontName));
}
bool SetWatermarkFont(const Settings& settings, const std::u16string& text) {
    char szName[std::size(decltype(PD_WATERMARK::szFontName){})] = {};
    const UINT uCodePage = GetLanguageCodePage(CPTPCSupport::GetUILanguage());
    // Converted in a local buffer, so that a failure keeps the old font.
    if (text.empty() || !ConvertWhole(szName, sizeof szName, text.c_str(), uCodePage)) return false;
    std::memcpy(settings.pWatermark->szFontName, szName, sizeof szName);
    return true;
}

}   // namespace setting
