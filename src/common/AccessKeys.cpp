#include "common/AccessKeys.h"
#include <algorithm>
#include <iterator>

std::u16string RemoveAccessKeyMarker(std::u16string text, LANGID wLanguage) {
    constexpr BYTE KEY_IN_BRACKETS[] = {1, 13, 17, 18, 30, 41, 192, 193};
    constexpr std::size_t BRACKETS_LENGTH = 4;
    const auto removeMark = [&] {
        if (const std::size_t nMark = text.find(u'&'); nMark != text.npos) text.erase(nMark, 1);
    };
    if (std::ranges::find(KEY_IN_BRACKETS, static_cast<BYTE>(wLanguage)) == std::end(KEY_IN_BRACKETS)) {
        if (text.find(u"&&") == text.npos) removeMark();
    } else if (const std::size_t nKey = text.find(u"(&"); nKey != text.npos) {
        text.erase(nKey, BRACKETS_LENGTH);
    } else {
        removeMark();
    }
    return text;
}
