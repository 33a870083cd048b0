// Watermarks: what is shown, and on which pages.
#pragma once
#include "api/StoredRecords.h"
#include "settings/CPTPCSupport.h"
#include "settings/SettingFields.h"

namespace setting {

inline bool HasWatermark(const Settings& settings) { return settings.pWatermark; }
#define WATERMARK_FIELD(member) FIELD_OF(HasWatermark, pWatermark, member)

// ---- kinds and conditions ------------------------------------------------------------------------------------------------------
enum WatermarkKind : LONG { NO_WATERMARK, TEXT_WATERMARK, BITMAP_WATERMARK };

// Reads the block without a check, like the two tests below, so HasWatermark must hold first.
inline bool IsWatermarkOn(const Settings& settings) { return settings.pWatermark->bWatermarkOn == 1; }
inline bool IsTextWatermark(const Settings& settings) { return IsWatermarkOn(settings) && !settings.pWatermark->bBitmapWatermark; }
inline bool IsBitmapWatermark(const Settings& settings) { return IsWatermarkOn(settings) && settings.pWatermark->bBitmapWatermark; }

// Reading gives a kind only when there is something to show: a bitmap needs a path, a text needs
// both its words and a font. After TEXT_WATERMARK is set on a block without a font, reading still
// gives NO_WATERMARK.
inline constexpr SettingField WATERMARK = {
    HasWatermark,
    [](const Settings& settings) -> double {
        const PD_WATERMARK& watermark = *settings.pWatermark;
        if (!watermark.bWatermarkOn) return NO_WATERMARK;
        if (watermark.bBitmapWatermark) return watermark.wszBitmapPath[0] ? BITMAP_WATERMARK : NO_WATERMARK;
        return watermark.wszText[0] && watermark.szFontName[0] ? TEXT_WATERMARK : NO_WATERMARK;
    },
    [](const Settings& settings, double value) {
        const LONG lKind = static_cast<LONG>(value);
        settings.pWatermark->bWatermarkOn = lKind != NO_WATERMARK;
        // Switching off leaves bBitmapWatermark as it was, so the block still tells the last kind.
        if (lKind != NO_WATERMARK) settings.pWatermark->bBitmapWatermark = lKind == BITMAP_WATERMARK;
    },
};

// ---- pages -------------------------------------------------------------------------------------------------------------------------
enum WatermarkPages : LONG { ON_NO_PAGES = -1, ON_ALL_PAGES, ON_FIRST_PAGE, ON_ALL_BUT_FIRST, ON_GIVEN_PAGES };

// ON_NO_PAGES is only reported, for a watermark that is off. It can't be stored: a negative value
// is ignored, so writing back what was read keeps the former selection.
inline constexpr SettingField WATERMARK_PAGES = {
    HasWatermark,
    [](const Settings& settings) -> double { return IsWatermarkOn(settings) ? settings.pWatermark->dwPageSelection : double{ON_NO_PAGES}; },
    [](const Settings& settings, double value) {
        if (value >= 0) settings.pWatermark->dwPageSelection = static_cast<DWORD>(value);
    },
};

// The block stores the opposite, the density: a transparency of 30 is kept as 70 and read as 30
// again. Texts report 50 whatever is stored; a value set meanwhile shows only once the watermark
// is no longer a text.
inline constexpr SettingField TRANSPARENCY = {
    HasWatermark,
    [](const Settings& settings) -> double {
        constexpr LONG OF_TEXTS = 50;
        return IsTextWatermark(settings) ? OF_TEXTS : 100 - static_cast<LONG>(settings.pWatermark->dwDensity);
    },
    [](const Settings& settings, double value) { settings.pWatermark->dwDensity = static_cast<DWORD>(100 - value); },
};

// ---- texts --------------------------------------------------------------------------------------------------------------------------
#define WATERMARK_TEXT_FIELD(member)                                                                      \
    SettingText {                                                                                         \
        [](const Settings& settings) { return STORED_TEXT(settings.pWatermark->member); },                \
            [](const Settings& settings, const std::u16string& text) {                                    \
                SetWideFieldText(&settings.pWatermark->member, sizeof settings.pWatermark->member, text); \
                return true;                                                                              \
            }                                                                                             \
    }
// The macro names the member itself, so the size passed on is that of the whole field and not of a
// pointer. Setting reports success whatever the text is.
inline constexpr SettingText WATERMARK_TEXT = WATERMARK_TEXT_FIELD(wszText), BITMAP_PATH = WATERMARK_TEXT_FIELD(wszBitmapPath);

std::u16string GetWatermarkFont(const Settings& settings);
bool SetWatermarkFont(const Settings& settings, const std::u16string& text);
// Unlike a SettingField, a SettingText has no condition of its own: callers must know that the
// block exists.
inline constexpr SettingText FONT_NAME = {GetWatermarkFont, SetWatermarkFont};

std::u16string GetWatermarkPages(const Settings& settings);   // as in "1,3-5"
bool SetWatermarkPages(const Settings& settings, const std::u16string& text);
// Setting fails for characters other than digits, commas, semicolons, hyphens and spaces; whether
// the ranges make sense isn't checked.
inline constexpr SettingText PAGE_RANGE = {GetWatermarkPages, SetWatermarkPages};

}   // namespace setting
