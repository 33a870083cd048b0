/*
 * Compares what the graphics calls report with what each test has told the host through AddFont
 * and Settings. Fonts are enumerated through callbacks, which write into a container whose address
 * travels in lParam. Device contexts and fonts are followed from creation to release, with the
 * refusals in between, because a handle given back in the wrong way or order must stay usable.
 * Text is measured with a small font made for the test, so that the widths are known numbers.
 */
#include "platform/graphics.h"
#include <fstream>
#include "platform/windows.h"
#include "tests/HostTest.h"
#include "tests/platform/TinyFont.h"

namespace {

using Found = std::vector<std::pair<host::Text, int>>;

// A result other than 0 continues the enumeration, and the last one becomes the result of the
// whole call. The 7 lets Find tell a callback that ran from an enumeration without a match, which
// gives 1.
int RecordW(const LOGFONTW* pFont, const TEXTMETRICW*, DWORD dwType, LPARAM lParam) {
    EXPECT_EQ(dwType, TRUETYPE_FONTTYPE);
    reinterpret_cast<Found*>(lParam)->emplace_back(pFont->lfFaceName, pFont->lfCharSet);
    return 7;
}

// Returning 0 ends the enumeration after the first font, so one call appends one name at most.
int RecordFirstA(const LOGFONTA* pFont, const TEXTMETRICW*, DWORD, LPARAM lParam) {
    *reinterpret_cast<std::string*>(lParam) += pFont->lfFaceName;
    return 0;
}

class GraphicsTest : public HostTest {
protected:
    // The face may be empty, which matches all faces, and DEFAULT_CHARSET matches all character
    // sets. Each match is recorded as a pair of face and character set.
    Found Find(const host::Text& face, BYTE charset) {
        Found found;
        LOGFONTW wanted = {};
        wanted.lfCharSet = charset;
        StringCchCopyW(wanted.lfFaceName, std::size(wanted.lfFaceName), face.c_str());
        const int result = EnumFontFamiliesExW(nullptr, &wanted, RecordW, reinterpret_cast<LPARAM>(&found), 0);
        EXPECT_EQ(result, found.empty() ? 1 : 7);
        return found;
    }
};

TEST_F(GraphicsTest, FontFamiliesAreFoundByFaceAndCharacterSet) {
    host::AddFont({u"Sans", "", {0, 204}});
    // This differs from the first Sans by its 700 alone and adds no entry below: a face is
    // reported once for each character set. The third font is reported a second time with "@"
    // before its name.
    host::AddFont({u"Sans", "", {0, 204}, 700});
    host::AddFont({u"\u30B4", "", {128}, 400, false, true});
    EXPECT_EQ(Find(u"", DEFAULT_CHARSET), (Found{{u"Sans", 0}, {u"Sans", 204}, {u"\u30B4", 128}, {u"@\u30B4", 128}}));
    // The face is compared without regard to case but as a whole, so "San" finds nothing.
    EXPECT_EQ(Find(u"SANS", 204), (Found{{u"Sans", 204}}));
    EXPECT_EQ(Find(u"San", DEFAULT_CHARSET), Found());
    EXPECT_EQ(Find(u"", 129), Found());

    host::Settings().ansiCodePage = 932;
    LOGFONTA wanted = {};
    wanted.lfCharSet = DEFAULT_CHARSET;
    // In code page 932 the bytes 83 53 are U+30B4, so the name has to be converted on the way in
    // and again on the way to the callback.
    StringCchCopyA(wanted.lfFaceName, std::size(wanted.lfFaceName), "@\x83\x53");
    std::string first;
    EXPECT_EQ(EnumFontFamiliesExA(nullptr, &wanted, RecordFirstA, reinterpret_cast<LPARAM>(&first), 0), 0);
    EXPECT_EQ(first, "@\x83\x53");

    std::string once;
    EXPECT_EQ(EnumFontsA(nullptr, "sans", RecordFirstA, reinterpret_cast<LPARAM>(&once)), 0);
    EXPECT_EQ(EnumFontsA(nullptr, "unknown", RecordFirstA, reinterpret_cast<LPARAM>(&once)), 1);
    EXPECT_EQ(once, "Sans");
}

TEST_F(GraphicsTest, DeviceContextsGoBackTheWayTheyCame) {
    host::Settings().dpi = 144;
    const HDC screen = GetDC(nullptr), memory = CreateCompatibleDC(screen), display = CreateDCW(u"display", nullptr, nullptr, nullptr);
    for (HDC hdc : {screen, memory, display}) EXPECT_EQ(GetDeviceCaps(hdc, LOGPIXELSY), 144);
    // A context from GetDC goes back through ReleaseDC and a created one through DeleteDC. The
    // wrong call is refused and leaves the context valid, which is why the right calls still
    // succeed afterwards.
    EXPECT_FALSE(DeleteDC(screen));
    EXPECT_EQ(ReleaseDC(nullptr, memory), 0);
    EXPECT_EQ(ReleaseDC(nullptr, screen), 1);
    EXPECT_TRUE(DeleteDC(memory));
    EXPECT_FALSE(DeleteDC(memory));
    EXPECT_EQ(GetDeviceCaps(memory, LOGPIXELSX), 0);
    // The display context is left undeleted on purpose, to be named among the leaks.
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{"CreateDCW: a device context"});
}

TEST_F(GraphicsTest, TextsAreMeasuredByTheHostsFonts) {
    const HDC hdc = CreateCompatibleDC(nullptr);
    LOGFONTA wanted = {};
    // A negative height asks for the size of the characters without the internal leading; the
    // whole line is then 1200 high.
    wanted.lfHeight = -1000;
    StringCchCopyA(wanted.lfFaceName, std::size(wanted.lfFaceName), "Unknown");
    const HFONT font = CreateFontIndirectA(&wanted);
    const HGDIOBJ former = SelectObject(hdc, font);
    ASSERT_TRUE(former);
    SIZE size = {7, 7};
    // The host has no font yet, so measuring fails and leaves the 7 in place.
    EXPECT_FALSE(GetTextExtentPoint32W(hdc, u"AB", 2, &size));
    EXPECT_EQ(size.cx, 7);

    const std::string file = (m_folder / "tiny.ttf").string();
    std::ofstream(file, std::ios::binary) << MakeTinyFont();
    // The font in the context asks for "Unknown", yet it is measured with this one as soon as the
    // host has it, without being selected again.
    host::AddFont({.face = u"Tiny", .file = file});
    EXPECT_TRUE(GetTextExtentPoint32W(hdc, u"ABA", 3, &size));
    // A is 500 wide and B 1000, so "ABA" gives 500 + 1000 + 500.
    EXPECT_EQ(size.cx, 2000);
    EXPECT_EQ(size.cy, 1200);
    // The two units are a surrogate pair and count as one missing character: one box of 700, not
    // two.
    EXPECT_TRUE(GetTextExtentPoint32W(hdc, u"\xD83D\xDE00", 2, &size));   // one character that the font lacks
    EXPECT_EQ(size.cx, 700);

    // Another font has the letter; the text's own one is still what the driver hears of.
    host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    SIZE mixed = {};
    EXPECT_TRUE(GetTextExtentPoint32W(hdc, u"A\u0416", 2, &mixed));
    EXPECT_NE(mixed.cx, 500 + 700);   // with the box of the letter that it lacks
    EXPECT_EQ(mixed.cy, 1200);
    WORD glyphs[2] = {};
    // Unlike measuring, this looks in the selected font alone and marks the letter from the other
    // font as missing.
    EXPECT_EQ(GetGlyphIndicesW(hdc, u"A\u0416", 2, glyphs, GGI_MARK_NONEXISTING_GLYPHS), 2u);
    EXPECT_NE(glyphs[0], 0xFFFF);
    EXPECT_EQ(glyphs[1], 0xFFFF);

    EXPECT_FALSE(DeleteObject(font));   // still selected
    // The former font has to go back in before the deletion can succeed.
    EXPECT_EQ(SelectObject(hdc, former), font);
    EXPECT_TRUE(DeleteObject(font));
    EXPECT_EQ(SelectObject(hdc, font), nullptr);
    DeleteDC(hdc);
}

TEST_F(GraphicsTest, TheDesktopIsAsLargeAsTheHostSays) {
    host::Settings().desktopWidth = 1280;
    RECT rect;
    ASSERT_TRUE(GetWindowRect(GetDesktopWindow(), &rect));
    EXPECT_EQ(rect.right, 1280);
    // The height was not set, so this is the host's default.
    EXPECT_EQ(rect.bottom, 1080);
    EXPECT_EQ(GetSystemMetrics(SM_CXFULLSCREEN), 1280);
    EXPECT_FALSE(GetWindowRect(nullptr, &rect));
}

}   // namespace
