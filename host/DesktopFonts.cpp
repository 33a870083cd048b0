#include "host/DesktopFonts.h"
#include <filesystem>
#include "platform/host.h"

void AddDesktopFonts() {
    constexpr char FOLDER[] = "/usr/share/fonts/truetype/noto/";
    constexpr struct {
        const char* file;
        WORD weight;
        bool italic;
    } FACES[] = {{"NotoSans-Regular.ttf", 400, false},
                 {"NotoSans-Bold.ttf", 700, false},
                 {"NotoSans-Italic.ttf", 400, true},
                 {"NotoSans-BoldItalic.ttf", 700, true}};
    for (const auto& face : FACES)
        if (const std::string file = std::string(FOLDER) + face.file; std::filesystem::exists(file))
            host::AddFont({.face = u"Noto Sans", .file = file, .weight = face.weight, .italic = face.italic});
}
