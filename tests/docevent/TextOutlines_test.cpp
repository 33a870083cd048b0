/*
 * Watches the escapes that carry text as outlines out of a print job, for watermarks and for index
 * tabs. The tests edit the device mode of a job, create or reset the job, take the escapes that
 * were sent and read the outline blocks back. Tab outlines are expected when the process path is
 * that of SplWow64.exe, so the host settings are switched to and fro. The last test also renders
 * such outlines and compares the result with what an ordinary process draws.
 */
#include "host/RenderedPage.h"
#include "tabprint/CTabPrint.h"
#include "tabprint/TabPlace.h"
#include "tabprint/TextOutline.h"
#include "tests/docevent/JobTest.h"

namespace {

class OutlineEscapes : public JobTest {
protected:
    void SetUp() override {
        JobTest::SetUp();
        // The texts below need a face that can be measured, so the tabs name this same "Sans" in
        // their settings.
        host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    }
    bool PrintsPostersAndWatermarks() const override { return true; }

    // Header checks apply to outline escapes of both kinds, before the kind is compared, so a
    // malformed escape fails the test even when its kind isn't wanted. Escapes with another code
    // are skipped first, because their input need not start with a VESC_PATHDATA.
    static std::vector<host::Bytes> TakeOutlines(OutlineKind kind) {   // what follows the header
        std::vector<host::Bytes> outlines;
        for (const host::Escape& escape : host::TakeEscapes()) {
            if (escape.code != QZ_OUTLINE_ESC) continue;
            const VESC_PATHDATA& head = *reinterpret_cast<const VESC_PATHDATA*>(escape.in.data());
            EXPECT_EQ(std::string(head.Header.achMagic, 4), "VESC");
            EXPECT_EQ(head.Header.dwSize, escape.in.size());
            EXPECT_EQ(head.Header.dwCommand, 1u);
            if (head.dwKind == kind) outlines.emplace_back(escape.in.begin() + sizeof head, escape.in.end());
        }
        return outlines;
    }
    // A watermark block is a DWORD with the number of points, then the outline itself. The count
    // is compared with the points that were really read.
    static TextOutline ReadWatermark(const host::Bytes& block) {
        const TextOutline outline = TextOutline::Read(std::span(block).subspan(sizeof(DWORD)));
        EXPECT_EQ(*reinterpret_cast<const DWORD*>(block.data()), outline.points.size());
        return outline;
    }
};

TEST_F(OutlineEscapes, CarryTheWatermarkAroundTheOrigin) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    EXPECT_TRUE(TakeOutlines(OUTLINE_TEXT).empty());   // there is none
    const auto reset = [&](const WCHAR* szText, bool bBitmap) {
        PD_WATERMARK* const pWatermark = FindBlock<PD_WATERMARK>(job.GetPrinter().GetDevModeW());
        pWatermark->bWatermarkOn = 1;
        pWatermark->bBitmapWatermark = bBitmap;
        // The copy below brings no terminating zero, so the whole field is cleared first.
        // Otherwise the empty text would copy nothing and leave "HOH" in place.
        std::memset(&pWatermark->wszText, 0, sizeof pWatermark->wszText);
        std::memcpy(&pWatermark->wszText, szText, wcslen(szText) * sizeof(WCHAR));
        EXPECT_FALSE(job.Reset(job.GetPrinter().GetDevModeW()).empty());
        return TakeOutlines(OUTLINE_TEXT);
    };
    const std::vector<host::Bytes> sent = reset(u"HOH", false);
    ASSERT_EQ(sent.size(), 1u);
    const TextOutline outline = ReadWatermark(sent[0]);
    const RECT bounds = outline.GetBounds();
    // Left and right cancel out when the text is centred on the origin: -500 and 501 add up to 1,
    // which is within the tolerance for rounding.
    EXPECT_NEAR(bounds.left + bounds.right, 0, 3);
    EXPECT_GT(bounds.bottom - bounds.top, 200);
    // A figure starts with one PT_MOVETO. Each H is a single figure and the O has an outer and an
    // inner one, so 1 + 2 + 1 = 4.
    EXPECT_EQ(std::ranges::count(outline.types, PT_MOVETO), 4);
    // An empty text still sends a block, made of nothing but a zero count. A bitmap watermark, on
    // the next line, sends no outline at all.
    EXPECT_EQ(reset(u"", false), std::vector<host::Bytes>{host::Bytes(sizeof(DWORD))});   // no points
    EXPECT_TRUE(reset(u"", true).empty());
}

TEST_F(OutlineEscapes, CarryTheTabsOfAProcessWithoutFonts) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    CPrinterData& printer = job.GetPrinter();
    TabSettings& settings = printer.GetMainPrivateData()->Tab;
    // Five characters, so that the terminating zero is copied too.
    std::copy_n("Sans", 5, settings.szFaceName);
    settings.nPointSize = 72;
    settings.bTabInsertOn = 1;
    CTabPrint tabs;
    for (WORD wPage = 1; wPage <= 60; ++wPage) {
        TabRecord tab = {};
        tab.wPage = wPage;
        tab.bEnabled = 1;
        // Six bytes are the three UTF-16 units without a terminator, which the zeroed record
        // supplies. Only the second line has text; the checks of acbLines rely on that.
        std::memcpy(&tab.wszLine2, u"HH\a", 6);   // a character that fonts don't have
        tabs.AddTab(&tab);
    }
    tabs.SaveTabsToDevMode(&printer);
    const auto reset = [&] {
        EXPECT_FALSE(job.Reset(printer.GetDevModeW()).empty());
        return TakeOutlines(OUTLINE_TABS);
    };
    // The process still has its usual path here, so no outlines are due although the tabs are on.
    EXPECT_TRUE(reset().empty());
    host::Settings().programPath = u"C:\\Windows\\SplWow64.exe";
    for (const WORD wDirection : {DIRECTION_ALONG_EDGE, DIRECTION_STACKED}) {
        printer.GetMainPrivateData()->Tab.wDirection = wDirection;
        const std::vector<host::Bytes> sent = reset();
        ASSERT_EQ(sent.size(), 1u);
        const std::vector<BYTE> data = CTabPrint::Decompress(sent[0]).value();
        const TabOutlineRecord& first = *reinterpret_cast<const TabOutlineRecord*>(data.data());
        // Of the sixty tabs, fifty arrive. The product holds because all tabs have the same text
        // and so their records have the same size.
        EXPECT_EQ(data.size(), 50 * SIZE_T{first.dwSize});
        EXPECT_TRUE(first.dwPage == 1 && !first.acbLines[0] && !first.acbLines[2]);
        // The outline of the second line directly follows the record, as the first line takes up
        // no bytes.
        const RECT text = TextOutline::Read({data.data() + sizeof first, first.acbLines[1]}).GetBounds();
        // Two letters side by side are wider than tall, and one above the other they are taller
        // than wide. The comparison must therefore be true for stacked text and false along the
        // edge.
        EXPECT_EQ(text.right - text.left < text.bottom - text.top, wDirection == DIRECTION_STACKED);
    }
}

// 32-bit programs print through a process without fonts.
TEST_F(OutlineEscapes, PutTabTextsWhereOtherProgramsHaveThem) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    CPrinterData& printer = job.GetPrinter();
    // Renders pages 1 and 2 with a new CTabPrint and returns the points of the filled paths. They
    // are turned into pairs because POINT has no comparison of its own. Empty outlines leave the
    // text to be drawn from the fonts of the process.
    const auto draw = [&](const host::Bytes& outlines) {
        constexpr TAB_PAGE_WORD FIRST_PAGE = {.dwPageNumber = 1, .dwFlags = TAB_SHEET};
        CTabPrint tabs(printer.GetMainPrivateData(), &printer);
        RenderedPage page(printer);
        page.SetTabOutlines(outlines);
        tabs.RenderTabs(0, nullptr, &page, 1, {}, 0, &FIRST_PAGE, 0);
        tabs.RenderTabs(0, page.GetDevice(), &page, 2, {}, 0, nullptr, 0);
        std::vector<std::vector<std::vector<std::pair<LONG, LONG>>>> texts;
        for (const FilledPath& path : page.GetPaths())
            for (auto& text = texts.emplace_back(); const std::vector<POINT>& figure : path.figures)
                for (auto& points = text.emplace_back(); const POINT& point : figure) points.emplace_back(point.x, point.y);
        return texts;
    };
    TabSettings& settings = printer.GetMainPrivateData()->Tab;
    std::copy_n("Sans", 5, settings.szFaceName);
    settings.nPointSize = 8;
    settings.dwTabKind = 6;
    settings.bTabInsertOn = 1;
    TabRecord tab = {};
    tab.nTabPosition = tab.wPage = tab.bEnabled = 1;
    std::memcpy(&tab.wszLine1, u"Apple", sizeof u"Apple");
    std::memcpy(&tab.wszLine2, u"Pie", sizeof u"Pie");
    CTabPrint tabs;
    tabs.AddTab(&tab);
    tabs.SaveTabsToDevMode(&printer);
    // Kept so that each round can go back to it before the second drawing.
    const host::Text usual = host::Settings().programPath;
    for (const LANGID language : {0x409, 0x411})   // Japanese stacks follow each other from right to left
        for (const SHORT nOrientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE})
            for (const bool bTurned : {false, true})
                for (const WORD wDirection : {DIRECTION_ALONG_EDGE, DIRECTION_STACKED, DIRECTION_UPRIGHT, DIRECTION_REVERSED}) {
                    SCOPED_TRACE(testing::Message() << language << " " << nOrientation << bTurned << wDirection);
                    host::Settings().userLanguage = language;
                    printer.GetDevModeW()->dmOrientation = nOrientation;
                    printer.GetMainPrivateData()->PrintFlags.bRotate180 = bTurned;
                    printer.GetMainPrivateData()->Tab.wDirection = wDirection;
                    // The path must change before the reset, which is what sends the outlines, and
                    // must be changed back before the drawing without outlines.
                    host::Settings().programPath = u"C:\\Windows\\SplWow64.exe";
                    EXPECT_FALSE(job.Reset(printer.GetDevModeW()).empty());
                    const std::vector<host::Bytes> sent = TakeOutlines(OUTLINE_TABS);
                    ASSERT_EQ(sent.size(), 1u);
                    const auto texts = draw(sent[0]);
                    // Two filled paths for the two lines, "Apple" and "Pie".
                    EXPECT_EQ(texts.size(), 2u);
                    host::Settings().programPath = usual;
                    // Compared point by point without tolerance, in all 2 * 2 * 2 * 4 = 32
                    // combinations.
                    EXPECT_TRUE(texts == draw({}));
                }
}

}   // namespace
