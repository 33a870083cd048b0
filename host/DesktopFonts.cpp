#include "host/DesktopFonts.h"
#include <filesystem>
#include "platform/host.h"

void AddDesktopFonts() {
    constexpr char FOLDER[] = "/usr/share/fonts/truetype/";
    constexpr struct {
        const WCHAR* face;
        const char* file;
        WORD weight = 400;
        bool italic = false;
    } FONTS[] = {
        {u"Noto Sans", "noto/NotoSans-Regular.ttf"},
        {u"Noto Sans", "noto/NotoSans-Bold.ttf", 700},
        {u"Noto Sans", "noto/NotoSans-Italic.ttf", 400, true},
        {u"Noto Sans", "noto/NotoSans-BoldItalic.ttf", 700, true},
        // scripts that the first one lacks
        {u"Noto Sans Thai", "noto/NotoSansThai-Regular.ttf"},
        {u"Noto Sans Thai", "noto/NotoSansThai-Bold.ttf", 700},
        {u"Noto Sans Hebrew", "noto/NotoSansHebrew-Regular.ttf"},
        {u"Noto Sans Hebrew", "noto/NotoSansHebrew-Bold.ttf", 700},
        {u"Noto Sans Arabic", "noto/NotoSansArabic-Regular.ttf"},
        {u"Noto Sans Arabic", "noto/NotoSansArabic-Bold.ttf", 700},
        {u"Droid Sans Fallback", "droid/DroidSansFallbackFull.ttf"},
    };
    for (const auto& font : FONTS)
        if (const std::string file = std::string(FOLDER) + font.file; std::filesystem::exists(file))
            host::AddFont({.face = font.face, .file = file, .weight = font.weight, .italic = font.italic});
}
