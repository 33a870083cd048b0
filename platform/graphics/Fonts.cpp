/*
 * Keeps the list of the host's fonts, picks the nearest one for a wanted face and style, and
 * enumerates them for callers. One mutex guards the list and the cache of type faces built from
 * it. Find works under that lock, while FindWith and the enumerations walk a copy of the list, so
 * they can call back into functions that lock again. The enumerations share one path: FindFamilies
 * makes the entries and Report passes them to the callback.
 */
#include <algorithm>
#include <map>
#include <mutex>
#include <set>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/graphics.h"
#include "platform/graphics/TypeFace.h"
#include "platform/host.h"

namespace {

std::mutex g_lock;
std::vector<host::Font> g_fonts;

struct Style {
    host::Text foldedFace;
    bool bold, italic;
    auto operator<=>(const Style&) const = default;
};
std::map<Style, std::shared_ptr<platform::TypeFace>> g_typeFaces;   // found before; forgotten when a font is added

// Needs g_lock held and at least one font, since the nearest one is dereferenced unchecked. The
// result points into g_fonts and is good only while the lock is held.
const host::Font& FindNearest(const Style& style) {
    const auto distance = [&](const host::Font& font) {
        constexpr WORD SEMIBOLD = 600;
        // The name weighs more than weight and slant together: the right face in the wrong weight
        // and slant scores 2 + 1 = 3, another face in the right style scores 4. On a tie the font
        // added first wins.
        return 4 * (FoldName(font.face) != style.foldedFace) + 2 * ((font.weight >= SEMIBOLD) != style.bold) +
               (font.italic != style.italic);
    };
    const auto nearest = std::ranges::min_element(g_fonts, {}, distance);
    // At 4 or more no font has the name, so the first one added stands in, whatever its style.
    return distance(*nearest) < 4 ? *nearest : g_fonts.front();
}

const platform::RegisterPart g_part({"fonts", 40, nullptr,
                                     [] {
                                         const std::lock_guard guard(g_lock);
                                         g_fonts.clear();
                                         // A type face that is still in use lives on through its
                                         // shared pointer.
                                         g_typeFaces.clear();
                                     },
                                     nullptr});

std::vector<host::Font> InstalledFonts() {
    const std::lock_guard guard(g_lock);
    return g_fonts;
}

template<class Character, std::size_t Size>
std::basic_string<Character> BoundedText(const Character (&text)[Size]) {
    // Stops at the terminator or at the end of the array, as a name may fill its field.
    return {text, std::find(text, text + Size, Character{0})};
}

struct Family {
    host::Text face;
    BYTE charset;
    // Points into the list that was given to FindFamilies, so the caller must keep that list alive
    // and unchanged while it uses the families.
    const host::Font* font;
};

// Each face once for each of its character sets, whatever weights and slants the table has of it.
std::vector<Family> FindFamilies(const std::vector<host::Font>& fonts, const host::Text& wantedFace, BYTE wantedCharset) {
    std::vector<Family> families;
    std::set<std::pair<host::Text, BYTE>> seen;
    const host::Text wanted = FoldName(wantedFace);
    const auto add = [&](const host::Font& font, const host::Text& face) {
        const host::Text folded = FoldName(face);
        // An empty wanted name matches every face.
        if (!wanted.empty() && folded != wanted) return;
        // A face in regular and bold with the same two character sets gives two entries, not four,
        // and both point to the font that came first.
        for (BYTE charset : font.charsets)
            if ((wantedCharset == DEFAULT_CHARSET || charset == wantedCharset) && seen.emplace(folded, charset).second)
                families.push_back({face, charset, &font});
    };
    for (const host::Font& font : fonts) {
        add(font, font.face);
        // A vertical font is listed a second time under its name with "@", which counts as a face
        // of its own.
        if (font.vertical) add(font, u"@" + font.face);
    }
    return families;
}

void SetFace(LOGFONTW& logical, const host::Text& face) { StringCchCopyW(logical.lfFaceName, std::size(logical.lfFaceName), face.c_str()); }
void SetFace(LOGFONTA& logical, const host::Text& face) {
    StringCchCopyA(logical.lfFaceName, std::size(logical.lfFaceName), platform::ToAnsi(face).c_str());
}

template<class LogicalFont>
int Report(const std::vector<Family>& families, int (*pfnFound)(const LogicalFont*, const TEXTMETRICW*, DWORD, LPARAM), LPARAM lParam) {
    // Stays 1 if there is nothing to report.
    int result = 1;
    for (const Family& family : families) {
        LogicalFont logical = {};
        TEXTMETRICW metrics = {};
        SetFace(logical, family.face);
        logical.lfWeight = metrics.tmWeight = family.font->weight;
        logical.lfItalic = metrics.tmItalic = family.font->italic;
        logical.lfCharSet = metrics.tmCharSet = family.charset;
        // No lock is held here, so the callback may itself enumerate or add fonts. If it returns
        // 0, that ends the listing and becomes the result.
        result = pfnFound(&logical, &metrics, TRUETYPE_FONTTYPE, lParam);
        if (result == 0) break;
    }
    return result;
}

}   // namespace

std::shared_ptr<platform::TypeFace> platform::TypeFace::Find(const host::Text& face, bool bold, bool italic) {
    const bool isVertical = face.starts_with(u'@');   // the same file
    // Without its "@" the name leads to the same cache entry as the upright face.
    const Style style = {FoldName(isVertical ? face.substr(1) : face), bold, italic};
    const std::lock_guard guard(g_lock);
    if (const auto known = g_typeFaces.find(style); known != g_typeFaces.end()) return known->second;
    if (g_fonts.empty()) return nullptr;
    const host::Font& font = FindNearest(style);
    // Stored under the style that was asked for, even if the nearest font differs from it, so
    // later requests skip the search.
    return g_typeFaces[style] = std::make_shared<TypeFace>(font, bold, italic);
}

std::shared_ptr<platform::TypeFace> platform::TypeFace::FindWith(char32_t character, bool bold, bool italic) {
    // The loop runs over a copy because Find takes g_lock itself. Fonts are tried in the order
    // they were added, each in the wanted style.
    for (const host::Font& font : InstalledFonts()) {
        const std::shared_ptr<TypeFace> face = Find(font.face, bold, italic);
        if (face && face->IsValid() && face->GetGlyph(character).index) return face;
    }
    return nullptr;
}

void host::AddFont(const Font& font) {
    const std::lock_guard guard(g_lock);
    g_fonts.push_back(font);
    // The new font may be nearer to a style that has already been answered.
    g_typeFaces.clear();
}

int EnumFontFamiliesExW(HDC, const LOGFONTW* pWanted, FONTENUMPROCW pfnFound, LPARAM lParam, DWORD) {
    const std::vector<host::Font> fonts = InstalledFonts();
    return Report<LOGFONTW>(FindFamilies(fonts, BoundedText(pWanted->lfFaceName), pWanted->lfCharSet), pfnFound, lParam);
}

int EnumFontFamiliesExA(HDC, const LOGFONTA* pWanted, FONTENUMPROCA pfnFound, LPARAM lParam, DWORD) {
    const std::vector<host::Font> fonts = InstalledFonts();
    const host::Text face = platform::FromAnsi(BoundedText(pWanted->lfFaceName));
    return Report<LOGFONTA>(FindFamilies(fonts, face, pWanted->lfCharSet), pfnFound, lParam);
}

int EnumFontsA(HDC, const char* szFace, FONTENUMPROCA pfnFound, LPARAM lParam) {
    const std::vector<host::Font> fonts = InstalledFonts();
    std::vector<Family> families = FindFamilies(fonts, szFace ? platform::FromAnsi(szFace) : u"", DEFAULT_CHARSET);
    std::set<host::Text> seen;
    // Keeps one entry for each face name, where FindFamilies gives one for each character set.
    std::erase_if(families, [&](const Family& family) { return !seen.insert(FoldName(family.face)).second; });
    return Report<LOGFONTA>(families, pfnFound, lParam);
}
