/*
 * Draws into memory bitmaps, windows and device contexts and reads pixels, measures or outlines
 * back, so the graphics functions are judged by their results. The fixture owns what the tests
 * make: Keep and MakeContext note objects and contexts, and TearDown deletes the contexts, then
 * the objects, and then looks for leaks. DrawnTextTest adds a font and a white canvas on which the
 * box around the ink is measured, and PictureTest adds a module with pictures in its resources.
 * Brushes for plain filling are the exception and are deleted on the spot.
 */
#include <algorithm>
#include <cstring>
#include <fstream>
#include <memory>
#include "platform/graphics.h"
#include "platform/image.h"
#include "platform/windows.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"
#include "tests/platform/TinyFont.h"

namespace {

// A COLORREF has red in its lowest byte, so RED is 0x0000FF. The pixels of host::Show have alpha
// on top and blue lowest, where red is 0xFFFF0000; these constants don't fit there.
constexpr COLORREF BLACK = 0, WHITE = RGB(255, 255, 255), RED = RGB(255, 0, 0), GREEN = RGB(0, 255, 0), BLUE = RGB(0, 0, 255);
// A real font that has to be installed on the machine that runs the tests.
const char* const SANS = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf";

class DrawingTest : public HostTest {
protected:
    void TearDown() override {
        // Contexts go first: an object that is still selected can't be deleted, and the next line
        // expects each deletion to succeed.
        for (const HDC hdc : m_contexts) DeleteDC(hdc);
        for (const HGDIOBJ object : m_objects) EXPECT_TRUE(DeleteObject(object));
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
    // Passes the handle through with its own type, so that it can wrap the call that makes the
    // object. What is kept belongs to TearDown: deleting it in a test or keeping it twice would
    // make the deletion there fail.
    template<class Handle>
    Handle Keep(Handle object) {
        m_objects.push_back(object);
        return object;
    }
    // Keeps the bitmap as well, which makes it the last of m_objects right after the call; some
    // tests fetch it from there.
    HDC MakeContext(HBITMAP bitmap) {
        const HDC hdc = m_contexts.emplace_back(CreateCompatibleDC(nullptr));
        EXPECT_TRUE(SelectObject(hdc, Keep(bitmap)));
        return hdc;
    }
    // The first row gives the width, so there must be one and the others must be as long. Each
    // pixel is filled, because a bitmap made without data has no defined content.
    HDC MakePicture(const std::vector<std::vector<COLORREF>>& rows) {
        const int width = static_cast<int>(rows[0].size()), height = static_cast<int>(rows.size());
        const HDC hdc = MakeContext(CreateBitmap(width, height, 1, 32, nullptr));
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) Fill(hdc, {x, y, x + 1, y + 1}, rows[y][x]);
        return hdc;
    }
    static void Fill(HDC hdc, const RECT& rect, COLORREF color) {
        // FillRect takes the brush as an argument and doesn't leave it selected, so it can be
        // deleted at once.
        const HBRUSH brush = CreateSolidBrush(color);
        FillRect(hdc, &rect, brush);
        DeleteObject(brush);
    }
    static std::vector<COLORREF> ReadRow(HDC hdc, int width, int y = 0) {
        std::vector<COLORREF> row;
        for (int x = 0; x < width; ++x) row.push_back(GetPixel(hdc, x, y));
        return row;
    }

    std::vector<HDC> m_contexts;
    std::vector<HGDIOBJ> m_objects;
};

using Row = std::vector<COLORREF>;

TEST_F(DrawingTest, PixelsAreCombined) {
    // Each result combines a source pixel with GREEN. RED and GREEN share no bits, so SRCAND gives
    // BLACK and SRCPAINT yellow, while SRCINVERT takes the green out of WHITE and leaves RGB(255,
    // 0, 255).
    const HDC source = MakePicture({{RED, WHITE, BLACK}});
    const struct {
        DWORD operation;
        Row expected;
    } cases[] = {
        {SRCCOPY, {RED, WHITE, BLACK}},
        {SRCAND, {BLACK, GREEN, BLACK}},
        {SRCPAINT, {RGB(255, 255, 0), WHITE, GREEN}},
        {SRCINVERT, {RGB(255, 255, 0), RGB(255, 0, 255), GREEN}},
        {NOTSRCCOPY, {RGB(0, 255, 255), BLACK, WHITE}},
        {BLACKNESS, {BLACK, BLACK, BLACK}},
    };
    for (const auto& c : cases) {
        // A new target for each case, since most operations depend on what is there already.
        const HDC target = MakePicture({{GREEN, GREEN, GREEN}});
        EXPECT_TRUE(BitBlt(target, 0, 0, 3, 1, source, 0, 0, c.operation));
        EXPECT_EQ(ReadRow(target, 3), c.expected) << std::hex << c.operation;
    }
    EXPECT_FALSE(BitBlt(source, 0, 0, 3, 1, source, 0, 0, 0x12345678));
}

TEST_F(DrawingTest, CopiesMayOverlapStretchAndReachOutside) {
    const HDC hdc = MakePicture({{RED, GREEN, BLUE, BLACK}});
    // Source and target overlap by two pixels. Copied in place from left to right, the first RED
    // would spread over the whole row.
    BitBlt(hdc, 1, 0, 3, 1, hdc, 0, 0, SRCCOPY);
    EXPECT_EQ(ReadRow(hdc, 4), (Row{RED, RED, GREEN, BLUE}));
    // Column 0 of the target is column 3 of the source, the BLUE from the copy before. What lies
    // outside on either side has to be left out, not read or written.
    BitBlt(hdc, -3, 0, 100, 50, hdc, 0, 0, SRCCOPY);
    EXPECT_EQ(GetPixel(hdc, 0, 0), BLUE);

    const HDC wide = MakePicture({{WHITE, WHITE, WHITE, WHITE}}), two = MakePicture({{RED, BLUE}});
    StretchBlt(wide, 0, 0, 4, 1, two, 0, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(ReadRow(wide, 4), (Row{RED, RED, BLUE, BLUE}));
    // GetPixel answers CLR_INVALID outside the bitmap.
    EXPECT_EQ(GetPixel(wide, 4, 0), 0xFFFFFFFF);
}

// This is how transparent pictures are drawn.
TEST_F(DrawingTest, MasksComeFromTheBackgroundColorsAndGoBackToThem) {
    const HDC picture = MakePicture({{RED, GREEN, RED}}), mask = MakeContext(CreateBitmap(3, 1, 1, 1, nullptr));
    // On the way to one bit, pixels in the source's background color become white and all others
    // black. On the way back the target's colors count: white turns into its background color,
    // black into its text color. RED, GREEN, RED thus becomes white, black, white and then BLUE,
    // GREEN, BLUE.
    SetBkColor(picture, RED);
    BitBlt(mask, 0, 0, 3, 1, picture, 0, 0, SRCCOPY);
    EXPECT_EQ(ReadRow(mask, 3), (Row{WHITE, BLACK, WHITE}));
    SetBkColor(picture, BLUE);
    SetTextColor(picture, GREEN);
    BitBlt(picture, 0, 0, 3, 1, mask, 0, 0, SRCCOPY);
    EXPECT_EQ(ReadRow(picture, 3), (Row{BLUE, GREEN, BLUE}));
}

TEST_F(DrawingTest, ProgramsShareThePixelsOfTheirBitmaps) {
    for (const WORD bits : {1, 4, 8, 16, 24, 32})
        for (const int height : {2, -2}) {
            SCOPED_TRACE(testing::Message() << bits << " bits, height " << height);
            // Room for the largest color table, that of 8 bits; the smaller depths use its
            // beginning.
            std::vector<BYTE> memory(sizeof(BITMAPINFOHEADER) + 256 * sizeof(RGBQUAD));
            auto& info = *reinterpret_cast<BITMAPINFO*>(memory.data());
            // A negative height means that the upper row comes first in memory, a positive one
            // that the lower does.
            info.bmiHeader = {sizeof(BITMAPINFOHEADER), 3, height, 1, bits, BI_RGB, 0, 0, 0, 0, 0};
            auto* colors = reinterpret_cast<RGBQUAD*>(memory.data() + sizeof(BITMAPINFOHEADER));
            // RGBQUAD starts with blue, so this is red. Up to 8 bits, drawing RED has to find this
            // entry; the zeroed ones are black.
            colors[1] = {0, 0, 255, 0};
            void* pixels = nullptr;
            const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &pixels, nullptr, 0);
            ASSERT_TRUE(bitmap && pixels);
            const HDC hdc = MakeContext(bitmap);
            Fill(hdc, {0, 0, 1, 1}, RED);
            EXPECT_EQ(ReadRow(hdc, 2), (Row{RED, BLACK}));

            BITMAP size = {};
            EXPECT_EQ(GetObjectW(bitmap, sizeof size, &size), static_cast<int>(sizeof size));
            EXPECT_EQ(size.bmBits, pixels);
            auto* row = static_cast<BYTE*>(pixels) + (height > 0 ? size.bmWidthBytes : 0);   // the upper one
            // Rows are padded to four bytes, so a DWORD can be read even from three pixels of one
            // bit. The mask leaves out the fourth byte, which carries no color at 32 bits.
            EXPECT_NE(*reinterpret_cast<DWORD*>(row) & 0xFFFFFF, 0u);
            // Writes past the drawing functions; GetPixel sees the change only if the bitmap
            // really uses this memory.
            std::memset(row, 0, size.bmWidthBytes);
            EXPECT_EQ(GetPixel(hdc, 0, 0), BLACK);
        }
    // 2^30 by 2^30 pixels of three bytes would take 3 * 2^60 bytes. The size has to be refused,
    // not wrapped to a small one.
    BITMAPINFO damaged = {{sizeof(BITMAPINFOHEADER), 1 << 30, 1 << 30, 1, 24, BI_RGB, 0, 0, 0, 0, 0}, {}};
    EXPECT_FALSE(CreateDIBSection(nullptr, &damaged, DIB_RGB_COLORS, nullptr, nullptr, 0));
}

TEST_F(DrawingTest, PixelsGoOutAndInAsRowsFromTheBottom) {
    MakePicture({{RED, GREEN}, {BLUE, WHITE}});
    const HDC spare = CreateCompatibleDC(nullptr);
    // The bitmap of the picture above, which MakeContext kept last.
    const auto bitmap = static_cast<HBITMAP>(m_objects.back());
    BITMAPINFO info = {{sizeof(BITMAPINFOHEADER), 0, 0, 0, 24, 0, 0, 0, 0, 0, 0}, {}};
    // Without a buffer the call fills in the header, whose width and height the next call relies
    // on.
    EXPECT_EQ(GetDIBits(spare, bitmap, 0, 0, nullptr, &info, DIB_RGB_COLORS), 2);
    EXPECT_EQ(info.bmiHeader.biWidth, 2);
    std::vector<BYTE> pixels(16);
    // Nine rows are asked for, but the result counts the two that exist. Each takes 2 * 3 = 6
    // bytes and is padded to 8, hence the 16.
    EXPECT_EQ(GetDIBits(spare, bitmap, 0, 9, pixels.data(), &info, DIB_RGB_COLORS), 2);
    // The lower row comes first, with blue before green and red: BLUE, WHITE and two bytes of
    // padding, then RED, GREEN and padding.
    EXPECT_EQ(pixels, (std::vector<BYTE>{255, 0, 0, 255, 255, 255, 0, 0, 0, 0, 255, 0, 255, 0, 0, 0}));
    DeleteDC(spare);

    const HDC target = MakePicture({{BLACK, BLACK, BLACK}, {BLACK, BLACK, BLACK}, {BLACK, BLACK, BLACK}});
    EXPECT_EQ(SetDIBitsToDevice(target, 1, 1, 2, 2, 0, 0, 0, 2, pixels.data(), &info, DIB_RGB_COLORS), 2);
    EXPECT_EQ(ReadRow(target, 3, 1), (Row{BLACK, RED, GREEN}));
    EXPECT_EQ(ReadRow(target, 3, 2), (Row{BLACK, BLUE, WHITE}));
}

TEST_F(DrawingTest, ObjectsInUseStay) {
    const HDC first = MakePicture({{RED}}), second = m_contexts.emplace_back(CreateCompatibleDC(nullptr));
    const HGDIOBJ bitmap = m_objects.back();
    EXPECT_FALSE(SelectObject(second, bitmap));   // one context at a time
    EXPECT_FALSE(DeleteObject(bitmap));
    const HGDIOBJ brush = Keep(CreateSolidBrush(BLUE));
    // Unlike a bitmap, a brush may be selected into several contexts.
    for (const HDC hdc : {first, second}) EXPECT_TRUE(SelectObject(hdc, brush));
    EXPECT_EQ(SelectObject(first, GetStockObject(NULL_BRUSH)), brush);
    // The first context has let go of it, the second hasn't. TearDown can delete it only because
    // the contexts are gone by then.
    EXPECT_FALSE(DeleteObject(brush));
}

TEST_F(DrawingTest, MasksLeaveThroughWhatLiesBelowAWindow) {
    WNDCLASSEXW glass = {};
    glass.cbSize = sizeof glass;
    // The class has no background brush, so the upper window erases nothing and what lies below
    // shows through.
    glass.lpfnWndProc = DefWindowProcW;
    glass.lpszClassName = u"Glass";
    RegisterClassExW(&glass);
    const HWND below = CreateWindowExW(0, u"Glass", u"", WS_POPUP | WS_VISIBLE, 0, 0, 2, 1, nullptr, nullptr, nullptr, nullptr);
    const HWND above = CreateWindowExW(0, u"Glass", u"", WS_CHILD | WS_VISIBLE, 0, 0, 2, 1, below, nullptr, nullptr, nullptr);
    // Gets outstanding painting done before the test draws, so that it doesn't come on top later.
    for (const HWND hwnd : {below, above}) UpdateWindow(hwnd);
    const HDC hdcBelow = GetDC(below), hdcAbove = GetDC(above);
    Fill(hdcBelow, {0, 0, 2, 1}, GREEN);
    // White in the mask keeps the GREEN below and black clears it; SRCPAINT then adds the picture.
    // The left pixel stays GREEN, as BLACK adds nothing, and the right one goes from BLACK to RED.
    BitBlt(hdcAbove, 0, 0, 2, 1, MakePicture({{WHITE, BLACK}}), 0, 0, SRCAND);
    BitBlt(hdcAbove, 0, 0, 2, 1, MakePicture({{BLACK, RED}}), 0, 0, SRCPAINT);
    ReleaseDC(below, hdcBelow);
    ReleaseDC(above, hdcAbove);
    EXPECT_EQ(host::Show(below).pixels, (std::vector<DWORD>{0xFF00FF00, 0xFFFF0000}));
    // A class can't be unregistered while a window of it exists.
    DestroyWindow(below);
    UnregisterClassW(u"Glass", nullptr);
}

TEST_F(DrawingTest, FontsTellWhatTheyWereMadeOf) {
    const HFONT font = Keep(CreateFontA(-20, 0, 0, 0, 700, 0, 0, 0, 0, 0, 0, 0, 0, "Sans"));
    LOGFONTA narrow = {};
    LOGFONTW wide = {};
    // The result is the number of bytes written, which differs between the two structures as their
    // face names do.
    EXPECT_EQ(GetObjectA(font, sizeof narrow, &narrow), static_cast<int>(sizeof narrow));
    EXPECT_EQ(GetObjectW(font, sizeof wide, &wide), static_cast<int>(sizeof wide));
    EXPECT_STREQ(narrow.lfFaceName, "Sans");
    EXPECT_EQ(host::Text(wide.lfFaceName), u"Sans");
    EXPECT_EQ(narrow.lfWeight, wide.lfWeight);
}

TEST_F(DrawingTest, ShapesKeepToTheirClip) {
    const HDC hdc = MakeContext(CreateBitmap(20, 10, 1, 32, nullptr));
    Fill(hdc, {0, 0, 20, 10}, WHITE);
    // From here on only columns 0 to 9 can be drawn on, so the rectangle loses its right part.
    ExcludeClipRect(hdc, 10, 0, 20, 10);
    SelectObject(hdc, Keep(CreateSolidBrush(BLUE)));
    SelectObject(hdc, Keep(CreatePen(PS_SOLID, 1, RED)));
    // The right and lower bounds are exclusive: the lower edge is drawn in row 7, and row 8 stays
    // white.
    Rectangle(hdc, 2, 2, 18, 8);
    EXPECT_EQ(ReadRow(hdc, 4, 2), (Row{WHITE, WHITE, RED, RED}));
    EXPECT_EQ(ReadRow(hdc, 4, 7), (Row{WHITE, WHITE, RED, RED}));
    EXPECT_EQ(GetPixel(hdc, 3, 3), BLUE);
    EXPECT_EQ(GetPixel(hdc, 2, 8), WHITE);
    EXPECT_EQ(GetPixel(hdc, 10, 5), 0xFFFFFFFF);   // nobody sees it

    const RECT focus = {0, 0, 6, 6};
    // The dots are drawn by inverting, so the same call a second time takes them away.
    DrawFocusRect(hdc, &focus);
    EXPECT_EQ(ReadRow(hdc, 3), (Row{BLACK, WHITE, BLACK}));
    DrawFocusRect(hdc, &focus);
    EXPECT_EQ(ReadRow(hdc, 3), (Row{WHITE, WHITE, WHITE}));
}

class DrawnTextTest : public DrawingTest {
protected:
    void SetUp() override {
        DrawingTest::SetUp();
        // The face has to be known before CreateFontW asks for it. A negative height is that of
        // the letters' em square without the internal leading, so -20 gives a line somewhat higher
        // than 20 pixels.
        host::AddFont({.face = u"Sans", .file = SANS});
        m_hdc = MakeContext(CreateBitmap(SIZE_X, SIZE_Y, 1, 32, nullptr));
        SelectObject(m_hdc, Keep(CreateFontW(-20, 0, 0, 0, 400, 0, 0, 0, 0, 0, 0, 0, 0, u"Sans")));
        Clear();
    }
    void Clear() { Fill(m_hdc, {0, 0, SIZE_X, SIZE_Y}, WHITE); }
    // Returns the smallest box around the ink, with exclusive right and lower bounds. An empty
    // canvas leaves the starting values, so a right bound of 0 means that nothing was drawn.
    RECT FindInk() {   // what isn't white
        RECT ink = {SIZE_X, SIZE_Y, 0, 0};
        for (int y = 0; y < SIZE_Y; ++y)
            for (int x = 0; x < SIZE_X; ++x)
                if (GetPixel(m_hdc, x, y) != WHITE)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1), std::max(ink.bottom, y + 1)};
        return ink;
    }

    static constexpr int SIZE_X = 200, SIZE_Y = 100;
    HDC m_hdc;
};

TEST_F(DrawnTextTest, TextsStandInTheirCell) {
    SIZE size;
    ASSERT_TRUE(GetTextExtentPoint32W(m_hdc, u"Height", 6, &size));
    EXPECT_TRUE(TextOutW(m_hdc, 10, 10, u"Height", 6));   // on a white ground
    const RECT ink = FindInk();
    EXPECT_NEAR(ink.left, 11, 2);
    EXPECT_NEAR(ink.right, 10 + size.cx, 3);
    EXPECT_GT(ink.top, 10);
    EXPECT_LE(ink.bottom, 10 + size.cy);

    Clear();
    // With a colored ground the whole cell counts as ink, so its bounds can be compared exactly
    // with the measured size. Centering puts its left edge at 100 minus half the width.
    SetBkColor(m_hdc, BLUE);
    SetTextAlign(m_hdc, TA_CENTER);
    TextOutA(m_hdc, 100, 10, "Height", 6);
    const RECT cell = FindInk();
    EXPECT_EQ(cell.left, 100 - size.cx / 2);
    EXPECT_EQ(cell.right, cell.left + size.cx);
    EXPECT_EQ(cell.bottom - cell.top, size.cy);
}

TEST_F(DrawnTextTest, LettersThatAFontLacksAreDrawnByAnother) {
    SetBkMode(m_hdc, TRANSPARENT);
    TextOutW(m_hdc, 10, 10, u"x", 1);
    const RECT letter = FindInk();
    Clear();
    const std::string file = (m_folder / "tiny.ttf").string();
    // The temporary stream closes at the end of this statement, so the file is complete when
    // AddFont names it.
    std::ofstream(file, std::ios::binary) << MakeTinyFont();
    host::AddFont({.face = u"Tiny", .file = file});
    SelectObject(m_hdc, Keep(CreateFontW(-20, 0, 0, 0, 400, 0, 0, 0, 0, 0, 0, 0, 0, u"Tiny")));
    // The "x" starts at 0 + 10, the same place as the first one drawn with Sans, so the columns
    // match if Sans has lent it. Rows aren't compared.
    TextOutW(m_hdc, 0, 10, u"Ax", 2);   // its own "A" leaves no ink, only 10 pixels of room
    const RECT ink = FindInk();
    EXPECT_EQ(ink.left, letter.left);
    EXPECT_EQ(ink.right, letter.right);
}

TEST_F(DrawnTextTest, TextsTurnAroundTheirCorner) {
    // The third argument turns the line, in tenths of a degree: 900 is a quarter turn to the left.
    // The text then climbs from (50, 90), and its cell extends to the right of that corner.
    SelectObject(m_hdc, Keep(CreateFontW(-20, 0, 900, 0, 400, 0, 0, 0, 0, 0, 0, 0, 0, u"Sans")));
    SetBkMode(m_hdc, TRANSPARENT);
    TextOutW(m_hdc, 50, 90, u"Upwards", 7);
    const RECT ink = FindInk();
    EXPECT_GE(ink.left, 50);
    EXPECT_LE(ink.bottom, 90);
    EXPECT_GT(ink.bottom - ink.top, 2 * (ink.right - ink.left));
}

TEST_F(DrawnTextTest, TextsFillRectangles) {
    SetBkMode(m_hdc, TRANSPARENT);
    SIZE line;
    // The rectangle below is five pixels wider than this word, so one fits on a line and two
    // don't.
    GetTextExtentPoint32W(m_hdc, u"words", 5, &line);
    const struct {
        const WCHAR* text;
        UINT format;
        int lines;
    } cases[] = {
        {u"words words words", DT_WORDBREAK, 3},
        {u"words\r\nwords", 0, 2},
        {u"words\nwords", DT_SINGLELINE, 1},
        {u"&words", DT_WORDBREAK, 1},
        {u"", 0, 0},
        {u"wordswordswords words", DT_WORDBREAK, 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(std::u16string(c.text)));
        // Made anew for each case because DT_CALCRECT writes the measured size into it. A word
        // that is too wide stays whole on its own line, "\\r\\n" is a single break, and an empty
        // text has no height.
        RECT place = {0, 0, line.cx + 5, SIZE_Y};
        EXPECT_EQ(DrawTextW(m_hdc, c.text, -1, &place, c.format | DT_CALCRECT), c.lines * line.cy);
        EXPECT_EQ(place.bottom, c.lines * line.cy);
    }
    EXPECT_EQ(FindInk().right, 0);   // only measured

    RECT place = {50, 20, 150, 80};
    // DT_VCENTER works only together with DT_SINGLELINE. The middle of 20 to 80 is 50.
    DrawTextW(m_hdc, u"words", -1, &place, DT_SINGLELINE | DT_VCENTER | DT_RIGHT);
    const RECT ink = FindInk();
    EXPECT_NEAR(ink.right, 150, 3);
    EXPECT_NEAR((ink.top + ink.bottom) / 2, 50, 4);
    Clear();
    place = {50, 20, 60, 80};
    DrawTextW(m_hdc, u"words", -1, &place, 0);   // what doesn't fit is cut
    EXPECT_LE(FindInk().right, 60);
}

// Each text beside its letters one by one, as they stand from left to right. In this size letters are whole pixels wide.
TEST_F(DrawnTextTest, HebrewIsReadFromTheRight) {
    host::AddFont({.face = u"Hebrew", .file = "/usr/share/fonts/truetype/noto/NotoSansHebrew-Regular.ttf"});
    SelectObject(m_hdc, Keep(CreateFontW(-1000, 0, 0, 0, 400, 0, 0, 0, 0, 0, 0, 0, 0, u"Sans")));
    // An opaque ground would add its own rectangle to each outline, and a text would then have
    // fewer of them than its single letters.
    SetBkMode(m_hdc, TRANSPARENT);
    using Points = std::vector<std::pair<LONG, LONG>>;
    // Records the text as an outline instead of drawing it, so its size may go far beyond the
    // canvas and positions compare exactly. GetPath is called twice, first for the number of
    // points.
    const auto trace = [this](const host::Text& text, int x) {
        BeginPath(m_hdc);
        TextOutW(m_hdc, x, 0, text.c_str(), static_cast<int>(text.size()));
        EndPath(m_hdc);
        std::vector<POINT> points(GetPath(m_hdc, nullptr, nullptr, 0));
        std::vector<BYTE> types(points.size());
        GetPath(m_hdc, points.data(), types.data(), static_cast<int>(points.size()));
        Points found;
        for (const POINT& point : points) found.emplace_back(point.x, point.y);
        return found;
    };
    // Numbers and Latin words keep their direction inside Hebrew, and brackets are mirrored so
    // that they still enclose the same letters. In the last case the invisible mark ties the "!"
    // to "Ab"; it isn't in the seen text, so it may leave neither outline nor room.
    const struct {
        const WCHAR *text, *seen;
    } cases[] = {
        {u"\u05D0\u05D1\u05D2", u"\u05D2\u05D1\u05D0"},
        {u"\u05D0 12 \u05D1", u"\u05D1 12 \u05D0"},
        {u"\u05D0 Ab \u05D1", u"\u05D1 Ab \u05D0"},
        {u"Ab \u05D0\u05D1, c", u"Ab \u05D1\u05D0, c"},
        {u"(\u05D0\u05D1) \u05D2", u"\u05D2 (\u05D1\u05D0)"},
        {u"\u05D0\u05D1...", u"...\u05D1\u05D0"},
        {u"\u05D0 Ab!\u200E", u"Ab! \u05D0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(std::u16string(c.text)));
        Points expected;
        int x = 0;
        // Puts each letter where the ones before it end. Points are compared in sequence, so the
        // whole text has to be drawn in the order in which it is seen.
        for (const WCHAR letter : std::u16string(c.seen)) {
            SIZE size;
            std::ranges::copy(trace({letter}, x), std::back_inserter(expected));
            GetTextExtentPoint32W(m_hdc, &letter, 1, &size);
            x += size.cx;
        }
        EXPECT_EQ(trace(c.text, 0), expected);
    }
}

TEST_F(DrawnTextTest, ArabicLettersAreJoined) {
    host::AddFont({.face = u"Arabic", .file = "/usr/share/fonts/truetype/noto/NotoSansArabic-Regular.ttf"});
    SetBkMode(m_hdc, TRANSPARENT);
    // Counts the columns between the first and the last ink that have none themselves. The
    // selected font is still Sans, so the letters have to come from the added one.
    const auto countGaps = [this](const host::Text& text) {
        Clear();
        TextOutW(m_hdc, 10, 10, text.c_str(), static_cast<int>(text.size()));
        const RECT ink = FindInk();
        int gaps = 0;
        for (int x = ink.left; x < ink.right; ++x) {
            bool isWhite = true;
            for (int y = ink.top; y < ink.bottom; ++y) isWhite &= GetPixel(m_hdc, x, y) == WHITE;
            gaps += isWhite;
        }
        return gaps;
    };
    EXPECT_EQ(countGaps(u"\u0628\u064A\u062A"), 0);
    EXPECT_GT(countGaps(u"\u0628\u200C\u064A\u200C\u062A"), 0) << "kept apart on purpose";
}

// A name at a line's beginning doesn't turn the rest of the line.
TEST_F(DrawnTextTest, AllLinesOfAParagraphAreReadTheSameWay) {
    host::AddFont({.face = u"Hebrew", .file = "/usr/share/fonts/truetype/noto/NotoSansHebrew-Regular.ttf"});
    SetBkMode(m_hdc, TRANSPARENT);
    SIZE line;
    // Together with the three spare pixels this makes the second line fit exactly, while a word
    // before it has to stay on the first.
    GetTextExtentPoint32W(m_hdc, u"\u05D0\u05D1 iii", 6, &line);
    const auto draw = [&](const host::Text& text) {
        Clear();
        RECT place = {0, 0, line.cx + 3, SIZE_Y};
        DrawTextW(m_hdc, text.c_str(), -1, &place, DT_WORDBREAK);
        std::vector<Row> rows;
        // Only the second line is compared, as the first differs on purpose.
        for (int y = line.cy; y < 2 * line.cy; ++y) rows.push_back(ReadRow(m_hdc, SIZE_X, y));
        return rows;
    };
    // Latin at the beginning makes the paragraph run from the left, also in its second line. After
    // "\\n" a new paragraph begins with Hebrew and runs from the right, as does the last text,
    // which starts with Hebrew and is only wrapped.
    const std::vector<Row> afterLatin = draw(u"iiiiiii \u05D0\u05D1 iii"), alone = draw(u"\n\u05D0\u05D1 iii");
    EXPECT_NE(afterLatin, alone);
    EXPECT_EQ(draw(u"\u05D0\u05D0\u05D0\u05D0\u05D0 \u05D0\u05D1 iii"), alone);
}

TEST_F(DrawnTextTest, OutlinesConsistOfClosedFigures) {
    EXPECT_EQ(GetPath(m_hdc, nullptr, nullptr, 0), -1);
    SetBkMode(m_hdc, TRANSPARENT);
    // Flattening turns curves into lines, so only moves, lines and closing lines are left to
    // count. A failure gives -1, which can't be mistaken for the 0 of an empty outline.
    const auto trace = [this](const host::Text& text) {
        BeginPath(m_hdc);
        TextOutW(m_hdc, 0, 0, text.c_str(), static_cast<int>(text.size()));
        return EndPath(m_hdc) && FlattenPath(m_hdc) ? GetPath(m_hdc, nullptr, nullptr, 0) : -1;
    };
    EXPECT_EQ(trace(u" "), 0);
    EXPECT_EQ(trace(std::u16string(100, u'i')), 100 * trace(u"i"));
    const int count = trace(u"iL");   // the dot, the stem and an L
    std::vector<POINT> points(count);
    std::vector<BYTE> types(count);
    // A buffer that is too small by one point is refused as a whole.
    EXPECT_EQ(GetPath(m_hdc, points.data(), types.data(), count - 1), -1);
    ASSERT_EQ(GetPath(m_hdc, points.data(), types.data(), count), count);
    EXPECT_EQ(std::ranges::count(types, PT_MOVETO), 3);
    EXPECT_EQ(std::ranges::count(types, PT_LINETO | PT_CLOSEFIGURE), 3);
    EXPECT_EQ(types.front(), PT_MOVETO);
    EXPECT_EQ(types.back(), PT_LINETO | PT_CLOSEFIGURE);
    EXPECT_EQ(FindInk().right, 0);   // nothing was drawn

    TEXTMETRICW metrics;
    ASSERT_TRUE(GetTextMetricsW(m_hdc, &metrics));
    // The text was put at 0, so its base line lies at tmAscent, and y grows downwards.
    EXPECT_EQ(std::ranges::max(points, {}, &POINT::y).y, metrics.tmAscent);   // both stand on the base line

    SetBkMode(m_hdc, OPAQUE);
    // The ground of the space is now part of the outline, a rectangle with four corners.
    EXPECT_EQ(trace(u" "), 4);
}

TEST_F(DrawnTextTest, FontsTellTheirMeasuresAndGlyphs) {
    TEXTMETRICW metrics;
    SIZE size;
    ASSERT_TRUE(GetTextMetricsW(m_hdc, &metrics));
    ASSERT_TRUE(GetTextExtentPoint32W(m_hdc, u"x", 1, &size));
    EXPECT_EQ(metrics.tmHeight, size.cy);
    EXPECT_EQ(metrics.tmHeight, metrics.tmAscent + metrics.tmDescent);
    // The 20 that SetUp asked for with its negative height.
    EXPECT_EQ(metrics.tmHeight - metrics.tmInternalLeading, 20);

    // A FIXED has its fraction first, so {0, 1} is 1 and the matrix changes nothing.
    const MAT2 identity = {{0, 1}, {0, 0}, {0, 0}, {0, 1}};
    GLYPHMETRICS large, small, low;
    for (const auto& [character, glyph] : {std::pair(u'H', &large), std::pair(u'x', &small), std::pair(u'_', &low)})
        EXPECT_EQ(GetGlyphOutlineW(m_hdc, character, GGO_METRICS, glyph, 0, nullptr, &identity), 0u);
    // The origin is the upper left corner of the glyph's box, measured upwards from the base line.
    // It equals the box's height when the glyph stands on that line, and is less when the glyph
    // reaches below.
    EXPECT_EQ(large.gmptGlyphOrigin.y, static_cast<LONG>(large.gmBlackBoxY));
    EXPECT_GT(large.gmptGlyphOrigin.y, small.gmptGlyphOrigin.y);
    EXPECT_LT(low.gmptGlyphOrigin.y, static_cast<LONG>(low.gmBlackBoxY));   // reaches below the base line

    WORD indices[2] = {};
    // The flag marks characters without a glyph with 0xFFFF; the second one is a control
    // character.
    EXPECT_EQ(GetGlyphIndicesW(m_hdc, u"A\u0007", 2, indices, GGI_MARK_NONEXISTING_GLYPHS), 2u);
    EXPECT_NE(indices[0], 0xFFFF);
    EXPECT_EQ(indices[1], 0xFFFF);
}

TEST_F(DrawnTextTest, FontTablesAreReadByName) {
    // The first letter of a table's name goes into the lowest byte.
    constexpr DWORD CMAP = 'c' | 'm' << 8 | 'a' << 16 | 'p' << 24, UNKNOWN = 'x';
    const DWORD size = GetFontData(m_hdc, CMAP, 0, nullptr, 0);
    // Checked before the vector is made, since the error value would be taken for a size of almost
    // 4 GB.
    ASSERT_NE(size, 0xFFFFFFFFu);
    std::vector<BYTE> table(size);
    EXPECT_EQ(GetFontData(m_hdc, CMAP, 0, table.data(), size), size);
    // Numbers in font files have their high byte first, so these are the low bytes of the first
    // two.
    EXPECT_EQ(table[1], 0);   // its version
    EXPECT_GT(table[3], 0);   // encodings
    // Only two bytes are left from there, and the result says so although more were asked for.
    EXPECT_EQ(GetFontData(m_hdc, CMAP, size - 2, table.data(), size), 2u);
    EXPECT_EQ(GetFontData(m_hdc, UNKNOWN, 0, nullptr, 0), 0xFFFFFFFFu);
}

TEST_F(DrawingTest, PrintersHaveContextsInTheirResolution) {
    // The queue names its driver and port, so those are added first.
    host::AddPort({u"LPT1:", u"Local", u"Port"});
    host::AddDriver({u"Driver", u"D.dll", u"D.dat", u"D.dll", {}});
    host::AddQueue({u"Printer", u"Driver", u"LPT1:", u""});
    DEVMODEW mode = {};
    mode.dmSize = sizeof mode;
    // Says which members count. A positive quality is the horizontal resolution in dots per inch,
    // and dmYResolution gives the vertical one.
    mode.dmFields = DM_PRINTQUALITY | DM_YRESOLUTION;
    mode.dmPrintQuality = 600;
    mode.dmYResolution = 1200;
    const HDC hdc = m_contexts.emplace_back(CreateDCW(u"WINSPOOL", u"Printer", nullptr, &mode));
    EXPECT_EQ(GetDeviceCaps(hdc, LOGPIXELSX), 600);
    EXPECT_EQ(GetDeviceCaps(hdc, LOGPIXELSY), 1200);
    EXPECT_FALSE(host::ResetMode(hdc));
    EXPECT_FALSE(CreateDCW(u"WINSPOOL", u"Unknown", nullptr, &mode));
}

class PictureTest : public DrawingTest {
protected:
    void SetUp() override {
        DrawingTest::SetUp();
        // The module is loaded by its bare name below, so it has to lie where the system looks for
        // libraries.
        const std::filesystem::path folder = m_folder / "C/Windows/System32";
        for (const char* name : {"Notes.dll", "Notes.dll.res"})
            std::filesystem::copy_file(std::filesystem::path(MODULE_FOLDER) / name, folder / name);
        m_module = LoadLibraryW(u"Notes.dll");
        ASSERT_TRUE(m_module);
    }
    void TearDown() override {
        // Before the base's TearDown, which counts the leaks.
        FreeLibrary(m_module);
        DrawingTest::TearDown();
    }
    // Doesn't report a missing or damaged picture; the caller learns it from IsValid.
    CxImage Load(WORD id) {
        CxImage image(0);
        image.LoadResource(FindResourceW(m_module, MakeIntResourceW(id), u"PNGS"), CXIMAGE_FORMAT_PNG, m_module);
        return image;
    }
    HMODULE m_module = nullptr;
};

TEST_F(PictureTest, PicturesAreBlended) {
    const HDC hdc = MakePicture({{WHITE, WHITE, WHITE, WHITE}});
    const CxImage image = Load(2);   // half transparent red, then blue
    EXPECT_EQ(image.GetWidth(), 2u);
    EXPECT_TRUE(image.Draw(hdc, 0, 0));
    // Half of the white ground shines through the red: red stays at 255, green and blue fall to
    // 127. The third pixel lies beyond the picture.
    EXPECT_EQ(ReadRow(hdc, 3), (Row{RGB(255, 127, 127), BLUE, WHITE}));
    // Drawn from column 2, the picture covers columns 2 and 3, but the clip admits only 3, which
    // gets the blue. A size of -1 stands for the picture's own.
    const RECT clip = {3, 0, 4, 1};
    image.Draw(hdc, 2, 0, -1, -1, &clip);
    EXPECT_EQ(ReadRow(hdc, 4), (Row{RGB(255, 127, 127), BLUE, WHITE, BLUE}));

    // The new bitmap belongs to the caller, here to the fixture. It has the plain colors, so the
    // red is no longer blended.
    const HDC copy = MakeContext(image.MakeBitmap(hdc));
    EXPECT_EQ(ReadRow(copy, 2), (Row{RED, BLUE}));
}

TEST_F(PictureTest, PicturesWithPaletteNameTheirTransparentColor) {
    const HDC hdc = MakePicture({{WHITE, WHITE}});
    CxImage image = Load(1);
    image.SetTransIndex(0);
    image.Draw(hdc, 0, 0);
    EXPECT_EQ(ReadRow(hdc, 2), (Row{WHITE, RED}));
    // -1 means that no index is transparent, so the first pixel now shows its palette color.
    image.SetTransIndex(-1);
    image.Draw(hdc, 0, 0);
    EXPECT_EQ(ReadRow(hdc, 2), (Row{RGB(0, 128, 128), RED}));
}

TEST_F(PictureTest, DamagedAndMissingPicturesDrawNothing) {
    const HDC hdc = MakePicture({{GREEN}});
    // One picture is damaged and the other missing; both must end as an invalid image that refuses
    // to draw.
    for (const WORD id : {3, 9}) {
        const CxImage image = Load(id);
        EXPECT_FALSE(image.IsValid());
        EXPECT_FALSE(image.Draw(hdc, 0, 0));
        EXPECT_FALSE(image.MakeBitmap(hdc));
    }
    EXPECT_EQ(GetPixel(hdc, 0, 0), GREEN);
}

TEST_F(PictureTest, BitmapsComeFromResources) {
    const HDC hdc = MakeContext(LoadBitmapW(m_module, MakeIntResourceW(4)));
    EXPECT_EQ(ReadRow(hdc, 2, 0), (Row{BLUE, WHITE}));
    EXPECT_EQ(ReadRow(hdc, 2, 1), (Row{RED, GREEN}));
    EXPECT_FALSE(LoadBitmapW(m_module, MakeIntResourceW(5)));

    // A size of 0 takes that of the picture, and the flag keeps the depth of the resource instead
    // of adapting it to the screen.
    const HANDLE image = Keep(LoadImageW(m_module, MakeIntResourceW(4), IMAGE_BITMAP, 0, 0, LR_CREATEDIBSECTION));
    BITMAP size = {};
    GetObjectA(image, sizeof size, &size);
    EXPECT_EQ(size.bmBitsPixel, 24);
}

TEST_F(DrawingTest, EscapesGoToTheRenderer) {
    const HDC hdc = m_contexts.emplace_back(CreateCompatibleDC(nullptr));
    BYTE out[2] = {};
    EXPECT_EQ(ExtEscape(hdc, 5, 0, nullptr, 2, out), 0);
    // What the renderer returns becomes the result of ExtEscape, here the code itself.
    host::SetRenderer([](HDC, int code, std::span<const BYTE> in, std::span<BYTE> out) {
        out[0] = in[0];
        return code;
    });
    EXPECT_EQ(ExtEscape(hdc, 5, 3, "abc", 2, out), 5);
    EXPECT_EQ(ExtEscape(nullptr, 5, 3, "abc", 2, out), 0);
    const std::vector<host::Escape> escapes = host::TakeEscapes();
    // Of the three calls only the one that reached the renderer is noted: the first had none, the
    // last no context.
    ASSERT_EQ(escapes.size(), 1u);
    // The whole output buffer is noted, also the byte that the renderer left at 0.
    EXPECT_EQ(escapes[0].out, (host::Bytes{'a', 0}));

    EXPECT_FALSE(host::ResetMode(hdc));
    DEVMODEW mode = {};
    mode.dmSize = sizeof mode;
    mode.dmCopies = 7;
    EXPECT_EQ(ResetDCW(hdc, &mode), hdc);
    // Changed after the call to show that the context keeps a copy of the mode, still with 7
    // copies.
    mode.dmCopies = 8;
    EXPECT_EQ(host::ResetMode(hdc)->dmCopies, 7);
}

}   // namespace
