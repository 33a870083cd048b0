/*
 * Tests the fonts that plug-ins draw with: their height from points and resolution, their style
 * and name, and the character set taken from the font file. The tests share the printer's DEVMODE,
 * whose quality they change before building a font. For the character sets a tiny font is patched
 * byte by byte, added to the host and selected into a device context.
 */
#include "plugin/CPlugInFont.h"
#include "tests/platform/TinyFont.h"
#include "tests/printerdata/OpenPrinterTest.h"

namespace {

class PlugInFonts : public OpenPrinterTest {
protected:
    void SetUp() override {
        OpenPrinterTest::SetUp();
        m_pDevMode = m_pPrinter->GetDevModeW();
    }
    LOGFONTA Build(double fPoints, SHORT nQuality, const char* szFace = "Sans", DWORD dwStyle = 0) {
        m_pDevMode->dmPrintQuality = m_pDevMode->dmYResolution = nQuality;
        LOGFONTA font;
        EXPECT_TRUE(CPlugInFont(*m_pPrinter, m_pDevMode, szFace, dwStyle, fPoints).BuildLogFont(&font));
        return font;
    }

    DEVMODEW* m_pDevMode = nullptr;
};

TEST_F(PlugInFonts, AreAsHighAsTheirPointsOnThePaper) {
    // 12 points are 12/72 inch, and 12 * 600 / 72 is 100 pixels. The minus sign asks for the
    // height of the characters without the internal leading.
    EXPECT_EQ(Build(12, 600).lfHeight, -100);
    // 10 * 300 / 72 is 41.67, rounded to 42.
    EXPECT_EQ(Build(10, 300).lfHeight, -42);
    EXPECT_LT(Build(12, DMRES_HIGH).lfHeight, -40);   // a quality by its name
    const LOGFONTA font = Build(12, 600, "A name of forty characters, which is far", 6);
    // The field holds 32 characters including the terminator, so 31 of the name remain.
    EXPECT_EQ(std::string(font.lfFaceName), "A name of forty characters, whi");
    // The escapement counts tenths of a degree, so 2700 is 270 degrees.
    EXPECT_TRUE(font.lfWeight == 700 && font.lfItalic && font.lfEscapement == 2700);
}

TEST_F(PlugInFonts, TakeTheCharacterSetOfTheirFile) {
    host::Settings().ansiCodePage = 932;
    const std::string unicode = MakeTinyFont(), file = (m_folder / "font.ttf").string();
    // Finds the record for platform 3, encoding 1, and points at the low byte of the encoding. If
    // nothing is found, npos + 3 wraps to 2, which the assertion below catches.
    const SIZE_T nEncoding = unicode.find(std::string("\0\3\0\1\0\0\0\14", 8)) + 3;   // in the table of characters
    ASSERT_GT(nEncoding, 3u);
    // Encoding 2 is Shift-JIS and 5 is Wansung. For 1, which is Unicode, and the unknown 9 the
    // default character set is expected.
    for (const auto& [nCode, nCharSet] : {std::pair<char, BYTE>{1, DEFAULT_CHARSET}, {2, 128}, {5, 129}, {9, DEFAULT_CHARSET}}) {
        std::string bytes = unicode;
        bytes[nEncoding] = nCode;
        bytes[nEncoding + 6] = 4;   // characters in segments, as fonts have them
        const std::string path = file + std::to_string(nCode);
        std::ofstream(path, std::ios::binary) << bytes;
        const std::string face = "Tiny" + std::to_string(nCode);
        host::AddFont({.face = host::Text(face.begin(), face.end()), .file = path});
        const MemoryDC context(CreateCompatibleDC(nullptr));
        CPlugInFont font(*m_pPrinter, m_pDevMode, face.c_str(), 4, 12);
        const HGDIOBJ hBefore = font.SelectIntoDC(context.get());
        LOGFONTA selected;
        // Taking the font out again is the way to get its handle. It is put back afterwards, so
        // that Deselect finds the context as SelectIntoDC left it.
        const HGDIOBJ hFont = SelectObject(context.get(), hBefore);
        EXPECT_EQ(GetObjectA(hFont, sizeof selected, &selected), static_cast<int>(sizeof selected));
        SelectObject(context.get(), hFont);
        EXPECT_EQ(selected.lfCharSet, nCharSet) << int{nCode};
        EXPECT_EQ(selected.lfWeight, 700);
        font.Deselect();
        // Selecting returns the object it replaces, so this holds only if Deselect had already
        // restored the old font.
        EXPECT_EQ(SelectObject(context.get(), hBefore), hBefore);
    }
}

}   // namespace
