#include "dialogs/DialogFont.h"
#include "common/HostInfo.h"

namespace {
constexpr BYTE SHIFTJIS_CHARSET = 128, HANGUL_CHARSET = 129, GB2312_CHARSET = 134, CHINESEBIG5_CHARSET = 136, THAI_CHARSET = 222;
constexpr DialogFont OLD_FONT = {u"Microsoft Sans Serif", 8, DEFAULT_CHARSET};
constexpr DialogFont SEGOE_UI = {u"Segoe UI", 8, DEFAULT_CHARSET};
}

bool IsSegoeUILanguage(LANGID language) {
    switch (GetLanguage(language)) {
        case LANG_GERMAN:
        case LANG_ENGLISH:
        case LANG_SPANISH:
        case LANG_ITALIAN:
        case LANG_DUTCH:
            return true;
        case LANG_FRENCH:
            return language != FRENCH_CANADA;
        case LANG_PORTUGUESE:
            return language != PORTUGUESE_PORTUGAL;
        default:
            return false;
    }
}

DialogFont ChooseDialogFont(LANGID textLanguage, LANGID userLanguage) {
    switch (GetLanguage(textLanguage)) {
        case LANG_THAI:
            return {u"Microsoft Sans Serif", 8, THAI_CHARSET};
        case LANG_JAPANESE:
            return {u"Ms UI Gothic", 9, SHIFTJIS_CHARSET};
        case LANG_KOREAN:
            return {u"Gulim", 9, HANGUL_CHARSET};
        case LANG_CHINESE_SIMPLIFIED:
            return {u"Simsun", 9, GB2312_CHARSET};
        case LANG_CHINESE_TRADITIONAL:
            return {u"PMingliu", 9, CHINESEBIG5_CHARSET};
        case LANG_ENGLISH:
            return IsWindowsVistaOrLater() ? SEGOE_UI : OLD_FONT;
        default:
            return IsWindowsVistaOrLater() && IsSegoeUILanguage(userLanguage) ? SEGOE_UI : OLD_FONT;
    }
}

Font DialogFont::Create(int nExtraPoints, int nWeight, int nDpi) const {
    return Font(CreateFontW(-MulDiv(wPoints + nExtraPoints, nDpi, POINTS_PER_INCH), 0, 0, 0, nWeight, FALSE, FALSE, FALSE, nCharSet,
                            OUT_TT_PRECIS, CLIP_EMBEDDED, PROOF_QUALITY, 0, szFace));
}
