/*
 * Hands out logical fonts as handles and measures text with them through FreeType.
 * CreateFontIndirectA puts a copy of the caller's LOGFONTA into one table behind a mutex,
 * DeleteFont takes it out, and the registered part reports and drops what is left. MeasureText
 * goes from the handle to the stored LOGFONTA, from there to a font file by way of FindFont, and
 * sums the advances of the characters. The FreeType library and face live for that one call.
 */
#include "platform/graphics/LogicalFonts.h"
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include <cmath>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <unordered_map>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/graphics.h"

struct HFONT__ {
    LOGFONTA font;
};

namespace {

constexpr LONG USUAL_HEIGHT = -16;
HFONT__ g_systemFont{};   // no face, no height: the first font in its usual size

class LogicalFonts {
public:
    // The handle is the address of the heap object that the map owns. It stays good when the map
    // grows, since only the owning pointers are moved.
    HFONT Make(const LOGFONTA& font) {
        auto made = std::make_unique<HFONT__>(HFONT__{font});
        const HFONT handle = made.get();
        const std::lock_guard guard(m_lock);
        m_fonts.emplace(handle, std::move(made));
        return handle;
    }
    // Gives a copy, so the caller can go on with it after the lock is released, even if another
    // thread deletes the font.
    std::optional<LOGFONTA> Get(HGDIOBJ handle) {
        if (handle == &g_systemFont) return LOGFONTA{};
        const std::lock_guard guard(m_lock);
        const auto entry = m_fonts.find(handle);
        return entry != m_fonts.end() ? std::optional(entry->second->font) : std::nullopt;
    }
    // The system font isn't in the map, so deleting it changes nothing and returns false, as for
    // an unknown handle.
    bool Delete(HGDIOBJ handle) {
        const std::lock_guard guard(m_lock);
        return m_fonts.erase(handle) != 0;
    }
    void ReportAndEndAll(std::vector<std::string>& leaks) {
        const std::lock_guard guard(m_lock);
        for (std::size_t n = 0; n < m_fonts.size(); ++n) leaks.push_back("CreateFontIndirectA: a font");
        m_fonts.clear();
    }

private:
    std::mutex m_lock;
    std::unordered_map<HGDIOBJ, std::unique_ptr<HFONT__>> m_fonts;
};

LogicalFonts g_fonts;

const platform::RegisterPart g_part({"logical fonts", 40, nullptr, nullptr, [](auto& leaks) { g_fonts.ReportAndEndAll(leaks); }});

struct LibraryDeleter {
    void operator()(FT_Library library) const { FT_Done_FreeType(library); }
};
struct FaceDeleter {
    void operator()(FT_Face face) const { FT_Done_Face(face); }
};

// Characters outside of the first plane are told in two units.
std::vector<FT_ULong> GetCharacters(std::u16string_view text) {
    std::vector<FT_ULong> characters;
    for (std::size_t n = 0; n < text.size(); ++n) {
        // U+1F600 comes as D83D DE00: 0x10000 + (0x3D << 10) + 0x200 = 0x1F600. A half without its
        // partner is passed on as it is.
        const bool pair = text[n] >= 0xD800 && text[n] < 0xDC00 && n + 1 < text.size() && text[n + 1] >= 0xDC00 && text[n + 1] < 0xE000;
        characters.push_back(pair ? 0x10000 + ((text[n] - 0xD800) << 10) + (text[n + 1] - 0xDC00) : text[n]);
        n += pair;
    }
    return characters;
}

// In pixels. Heights below 0 are those of the em square, above 0 of ascent and descent together.
SIZE Measure(FT_Face face, LONG height, std::u16string_view text) {
    // The descender is below the baseline and negative, so this adds up. With 1900, -500 and an em
    // of 2048, height -16 scales by 16 / 2048 and gives 18.75, so 19 pixels; height 16 gives 16.
    const double cell = face->ascender - face->descender;
    const double scale = std::abs(static_cast<double>(height)) / (height < 0 ? face->units_per_EM : cell);
    SIZE size = {0, static_cast<LONG>(std::lround(cell * scale))};
    for (const FT_ULong character : GetCharacters(text)) {
        FT_Fixed advance = 0;
        // Unscaled advances are in font units, so the face needs no size set. If the call fails,
        // the advance stays 0.
        FT_Get_Advance(face, FT_Get_Char_Index(face, character), FT_LOAD_NO_SCALE, &advance);
        size.cx += static_cast<LONG>(std::lround(advance * scale));
    }
    return size;
}

}   // namespace

HGDIOBJ platform::SystemFont() { return &g_systemFont; }
bool platform::IsFont(HGDIOBJ font) { return g_fonts.Get(font).has_value(); }
bool platform::DeleteFont(HGDIOBJ font) { return g_fonts.Delete(font); }

bool platform::MeasureText(HGDIOBJ font, std::u16string_view text, SIZE* pSize) {
    const std::optional<LOGFONTA> logical = g_fonts.Get(font);
    if (!logical) return false;
    constexpr LONG SEMIBOLD = 600;
    // A name that fills the whole array has no terminator, hence the bound.
    const std::string name(logical->lfFaceName, strnlen(logical->lfFaceName, std::size(logical->lfFaceName)));
    const std::optional<host::Font> found = FindFont(FromAnsi(name), logical->lfWeight >= SEMIBOLD, logical->lfItalic != 0);
    if (!found) return false;

    FT_Library library = nullptr;
    if (FT_Init_FreeType(&library)) return false;
    const std::unique_ptr<FT_LibraryRec_, LibraryDeleter> endLibrary(library);
    FT_Face face = nullptr;
    if (FT_New_Face(library, found->file.c_str(), 0, &face)) return false;
    // Declared after the library's owner, so the face is released first. FT_Done_FreeType also
    // ends the faces still open, and the other order would end this one twice.
    const std::unique_ptr<FT_FaceRec_, FaceDeleter> endFace(face);
    if (!FT_IS_SCALABLE(face)) return false;
    *pSize = Measure(face, logical->lfHeight ? logical->lfHeight : USUAL_HEIGHT, text);
    return true;
}

HFONT CreateFontIndirectA(const LOGFONTA* pFont) { return pFont ? g_fonts.Make(*pFont) : nullptr; }
