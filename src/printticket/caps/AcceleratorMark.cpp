#include "printticket/caps/AcceleratorMark.h"
#include <algorithm>

void StripAccelerator(std::u16string& text, LANGID wLanguage) {
    // Arabic, Chinese, Hebrew, Japanese, Korean, Thai, Farsi; the driver's own codes for Chinese
    constexpr BYTE MARKED_BEHIND[] = {1, 4, 13, 17, 18, 30, 41, 192, 193};
    if (std::ranges::find(MARKED_BEHIND, static_cast<BYTE>(wLanguage)) != std::end(MARKED_BEHIND)) {
        constexpr std::u16string_view MARK = u"(&?)";
        if (const SIZE_T nMark = text.find(MARK.substr(0, 2)); nMark != text.npos) text.erase(nMark, MARK.size());
        return;
    }
    if (text.find(u"&&") != text.npos) return;
    if (const SIZE_T nMark = text.find(u'&'); nMark != text.npos) text.erase(nMark, 1);
}
