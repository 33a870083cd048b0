// Languages by the low byte of their ids, in which this system tells the two Chinese scripts apart.
#pragma once
#include "platform/types.h"

enum Language : BYTE {
    LANG_ARABIC = 1,
    LANG_BULGARIAN = 2,
    LANG_CATALAN = 3,
    LANG_CZECH = 5,
    LANG_DANISH = 6,
    LANG_GERMAN = 7,
    LANG_GREEK = 8,
    LANG_ENGLISH = 9,
    LANG_SPANISH = 10,
    LANG_FINNISH = 11,
    LANG_FRENCH = 12,
    LANG_HEBREW = 13,
    LANG_HUNGARIAN = 14,
    LANG_ITALIAN = 16,
    LANG_JAPANESE = 17,
    LANG_KOREAN = 18,
    LANG_DUTCH = 19,
    LANG_NORWEGIAN = 20,
    LANG_POLISH = 21,
    LANG_PORTUGUESE = 22,
    LANG_ROMANIAN = 24,
    LANG_RUSSIAN = 25,
    LANG_SWEDISH = 29,
    LANG_THAI = 30,
    LANG_TURKISH = 31,
    LANG_LITHUANIAN = 39,
    LANG_FARSI = 41,
    LANG_VIETNAMESE = 42,
    LANG_CHINESE_SIMPLIFIED = 192,
    LANG_CHINESE_TRADITIONAL = 193,
};

// Countries whose texts or letters differ from those of their language elsewhere.
inline constexpr LANGID FRENCH_CANADA = 0x0C0C, PORTUGUESE_BRAZIL = 0x0416, PORTUGUESE_PORTUGAL = 0x0816;

constexpr Language GetLanguage(LANGID id) { return static_cast<Language>(id & 0xFF); }
constexpr bool IsRightToLeftLanguage(LANGID id) {
    const Language language = GetLanguage(id);
    return language == LANG_ARABIC || language == LANG_HEBREW || language == LANG_FARSI;
}
