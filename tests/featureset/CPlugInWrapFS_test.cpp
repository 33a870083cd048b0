// A plug-in hears of a document's pages and draws on them.
#include "featureset/CPlugInWrapFS.h"
#include <functional>
#include "api/ModelIds.h"
#include "common/GdiHandles.h"
#include "featureset/Dib24.h"
#include "host/RenderedPage.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// Holds no pixels itself: header and bits go to the Dib24 it refers to, so a test can still read
// them once the bitmap has been destroyed. That target must outlive it.
class PageBitmap final : public CApiRenderBitmap {   // keeps what it is given where it outlives it
public:
    explicit PageBitmap(Dib24& target) : m_target(target) {}
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
    void Clear() override {}
    BITMAPINFOHEADER* GetInfoHeader() override { return &m_target.header; }
    void* GetBits() override { return m_target.pixels.data(); }
    // Copies the bytes, so the caller may free its own afterwards. The header isn't touched here;
    // it is filled through GetInfoHeader.
    void SetBits(const void* pBits, DWORD cbBits, DWORD) override {
        const BYTE* const pBytes = static_cast<const BYTE*>(pBits);
        m_target.pixels.assign(pBytes, pBytes + cbBits);
    }

private:
    Dib24& m_target;
};

// Records what reaches the page: raw output and the latest bitmap here, paths and placed bitmaps
// in RenderedPage. The transform is handed out by address, so a test may change it between pages.
class PrintingSide final : public RenderedPage {
public:
    using RenderedPage::RenderedPage;
    const RENDER_TRANSFORM* GetTransform() override { return &transform; }
    // Appends to what earlier pages wrote; nothing clears it in between.
    DWORD WriteRaw(const void* pData, DWORD cbData) override { return raw.append(static_cast<const char*>(pData), cbData), TRUE; }

    // Every bitmap writes to the same member, so only the last one can be examined. The new object
    // belongs to the caller.
    CApiRenderBitmap* CreateBitmap(void*) override { return new PageBitmap(bitmap); }

    RENDER_TRANSFORM transform = {};
    std::string raw;
    Dib24 bitmap;
};

// Its callbacks return different numbers, so a test can tell whose result the wrapper passes on.
// SetHelper must have been called before OnStartDoc or OnEndPage, as both use the helper
// unchecked.
class PlugIn final : public CApiPlugInFeatureSet {
public:
    explicit PlugIn(std::function<void(CApiPlugInFSHelper_121&)> onEndPage) : m_onEndPage(std::move(onEndPage)) {}
    LONG GetSDKVersion() override { return 124; }
    PFN_PLUGIN_DELETER GetDeleter() override {
        // Without captures the lambda converts to a plain function pointer; the cast restores the
        // type that was created with new.
        return [](void* pObject) { delete static_cast<PlugIn*>(pObject); };
    }
    void SetHelper(CApiPlugInFSHelper_121* pHelper) override { m_pHelper = pHelper; }
    DWORD OnStartDoc(DWORD) override {
        // A change that the wrapper has to undo: the test expects a single copy after the start of
        // the document.
        m_pHelper->GetPlugInUtil()->GetDevMode()->dmCopies = 77;
        return 1;
    }
    DWORD OnStartPage(DWORD, ULONGLONG) override { throw std::runtime_error("no pages today"); }
    // Runs the test's own action first; the 3 proves to AtEndOfPage that it ran to its end.
    DWORD OnEndPage(DWORD, ULONGLONG) override { return m_onEndPage(*m_pHelper), 3; }
    DWORD OnEndDoc(DWORD) override { return 4; }
    DWORD OnCommand(DWORD, DWORD, DWORD) override { return 5; }

private:
    const std::function<void(CApiPlugInFSHelper_121&)> m_onEndPage;
    CApiPlugInFSHelper_121* m_pHelper = nullptr;
};

class FeatureSetWrapper : public PrinterTest {
protected:
    // The kinds of page differ in what a plug-in may do: extra pages begin only at the end of a
    // DRAWING, texts are drawn only at the end of a SHEET.
    static constexpr DWORD SHEET = 0, DRAWING = 2;

    void SetUp() override {
        PrinterTest::SetUp();
        // Texts are drawn as outlines, so a real font file has to stand behind the face name that
        // the records use.
        host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
        m_pPrinter = Open();
        m_pPrinter->GetDevModeW();
        m_pOwner = std::make_unique<PrintingSide>(*m_pPrinter);
    }
    void TearDown() override {
        // The page was built on the printer, so it goes first.
        m_pOwner.reset();
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }
    // Whatever the plug-in does at the end of a page of that kind.
    void AtEndOfPage(DWORD dwKind, std::function<void(CApiPlugInFSHelper_121&)> act) {
        // Each call has a wrapper of its own, so no page count or extra page carries over; the
        // printer and the recorded page do.
        CPlugInWrapFS wrapper;
        wrapper.SetOwner(m_pOwner.get());
        wrapper.SetPlugInFeatureSet(PlugInFeatureSetPtr(new PlugIn(std::move(act))));
        EXPECT_EQ(wrapper.OnEndPage(dwKind, 0), 3u);
    }

    PrinterData m_pPrinter;
    std::unique_ptr<PrintingSide> m_pOwner;
};

TEST_F(FeatureSetWrapper, CountsPagesAndUndoesChangesOfTheStart) {
    CPlugInWrapFS wrapper;
    CApiPlugInFSHelper_121* pHelper = nullptr;
    wrapper.SetPlugInFeatureSet(PlugInFeatureSetPtr(new PlugIn([&](CApiPlugInFSHelper_121& helper) { pHelper = &helper; })));
    EXPECT_EQ(wrapper.SetOwner(m_pOwner.get()), m_pPrinter.get());
    EXPECT_EQ(wrapper.OnStartDoc(1), 1u);
    EXPECT_EQ(m_pPrinter->GetDevModeW()->dmCopies, 1);
    wrapper.OnEndPage(SHEET, 0);
    ASSERT_NE(pHelper, nullptr);
    // The page number is the low half of the value: 0x80'0000'000C gives 12. It is taken although
    // the plug-in throws, and the exception becomes a result of 0. The 99 below isn't taken over:
    // the next SHEET counts on to 13, and the DRAWING after it leaves the count alone.
    EXPECT_EQ(wrapper.OnStartPage(SHEET, 0x80'0000'000Cull), 0u) << "the plug-in throws";
    EXPECT_EQ(*pHelper->GetPageNumber(), 12u);
    wrapper.OnStartPage(SHEET, 99);
    wrapper.OnStartPage(DRAWING, 99);
    EXPECT_EQ(*pHelper->GetPageNumber(), 13u);
}

TEST_F(FeatureSetWrapper, EndsExtraPagesWithTheirEvent) {
    const SHORT nPaper = m_pPrinter->GetDevModeW()->dmPaperSize;
    m_pPrinter->GetDevModeW()->dmDuplex = DMDUP_VERTICAL;
    // Carries the public duplex setting over to the private block. The assertion that follows
    // makes sure that duplex was on, or finding it off later would prove nothing.
    m_pPrinter->DevModeChanged();
    ASSERT_TRUE(m_pPrinter->GetMainPrivateData()->DuplexFlags.bDuplex);
    AtEndOfPage(DRAWING, [&](CApiPlugInFSHelper_121& helper) {
        EXPECT_TRUE(helper.BeginExtraPage(FALSE, DMPAPER_A4));
        EXPECT_FALSE(m_pPrinter->GetMainPrivateData()->DuplexFlags.bDuplex);
        // Only one extra page can be open at a time.
        EXPECT_FALSE(helper.BeginExtraPage(FALSE, DMPAPER_A4));
        EXPECT_EQ(m_pPrinter->GetDevModeW()->dmPaperSize, DMPAPER_A4);
    });
    // The plug-in never ended its page: the wrapper did so with the event and put the paper back.
    EXPECT_EQ(m_pPrinter->GetDevModeW()->dmPaperSize, nPaper);
    AtEndOfPage(SHEET, [&](CApiPlugInFSHelper_121& helper) { EXPECT_FALSE(helper.BeginExtraPage(FALSE, DMPAPER_A4)); });
}

TEST_F(FeatureSetWrapper, TransformsPoints) {
    // All cases move the point 3, 4 with a scale of 2 and offsets of 10 and 20. Flag 2 only
    // shifts: 13, 24. Flag 1 scales and shifts: 3 * 2 + 10 = 16 and 4 * 2 + 20 = 28. With flag 4
    // added, the axes also change places: portrait gives 10 - 4 * 2 = 2 and 20 + 3 * 2 = 26,
    // landscape turns the other way to 10 + 8 = 18 and 20 - 6 = 14. Without flags the point stays.
    const struct {
        DWORD dwFlags;
        SHORT nOrientation;
        POINT expected;
    } CASES[] = {{5, 1, {2, 26}}, {5, 2, {18, 14}}, {1, 1, {16, 28}}, {2, 1, {13, 24}}, {0, 1, {3, 4}}};
    for (const auto& [dwFlags, nOrientation, expected] : CASES) {
        m_pOwner->transform = {.dwFlags = dwFlags, .fScale = 2, .adwUnused = {}, .xOffset = 10, .yOffset = 20};
        m_pPrinter->GetDevModeW()->dmOrientation = nOrientation;
        AtEndOfPage(SHEET, [&](CApiPlugInFSHelper_121& helper) {
            POINT point = {3, 4};
            // Source and target are the same point: in a turn the new y needs the old x, so x must
            // not be overwritten too early.
            helper.TransformPoints(&point, &point, 1);
            EXPECT_EQ(point.x, expected.x) << dwFlags;
            EXPECT_EQ(point.y, expected.y) << dwFlags;
        });
    }
}

TEST_F(FeatureSetWrapper, DrawsTextsInTheirSizeAndTellsPostScriptOfThem) {
    const PlugInTextRecord text = {
        .szText = "H", .szFaceName = "Sans", .x = 1000, .y = 2000, .crText = 0xFF, .dwGap = 0, .dPoints = 72, .lStyle = 0, .lAngle = 0};
    // A quality in place of a number: the model's resolution counts.
    m_pPrinter->GetDevModeW()->dmPrintQuality = m_pPrinter->GetDevModeW()->dmYResolution = -4;
    // The order matters: raw output adds up, and PCL XL must be seen to write nothing before VPDL
    // adds its lines.
    for (const PdlId nPDL : {PDL_PCLXL, PDL_VPDL}) {
        m_pPrinter->GetPrinterSetup()->bPdlID = static_cast<BYTE>(nPDL);
        AtEndOfPage(DRAWING, [&](CApiPlugInFSHelper_121& helper) { EXPECT_FALSE(helper.DrawTextAsPath(&text)); });
        AtEndOfPage(SHEET, [&](CApiPlugInFSHelper_121& helper) { EXPECT_TRUE(helper.DrawTextAsPath(&text)); });
        EXPECT_EQ(m_pOwner->raw, nPDL == PDL_VPDL ? "%%BeginFeature: Watermark\n%%EndFeature\n" : "");
    }
    // One path for each language; the refused calls on a DRAWING left none.
    ASSERT_EQ(m_pOwner->GetPaths().size(), 2u);
    const FilledPath& path = m_pOwner->GetPaths()[0];
    EXPECT_EQ(path.color, 0xFFu);
    ASSERT_EQ(path.figures.size(), 1u);
    const auto [top, bottom] = std::ranges::minmax(path.figures[0], {}, &POINT::y);
    // The given y is the top of the text, not its baseline, so the whole letter lies below 2000.
    EXPECT_GT(top.y, 2000);
    // 72 points are one inch. A capital fills only part of that height, hence the wide limits; a
    // size worked out from the -4 would miss them.
    EXPECT_GT(bottom.y - top.y, 200);   // of an inch's 600 dots
    EXPECT_LT(bottom.y - top.y, 600);
}

// Languages that have no half-tones of their own get coloured texts as patterns; a raster takes everything as it is.
TEST_F(FeatureSetWrapper, FillsTextsAsThePrintersLanguageCanShowThem) {
    constexpr COLORREF RED = 0x0000FF, GREY = 0x808080, LIGHT_GREY = 0xE6E6E6, BLACK = 0;
    // The first two rows of the pattern, the first in the high byte. 0xAA and 0x55 are shifted by
    // one dot against each other, which makes a checkerboard; two equal rows of 0xAA make upright
    // lines.
    constexpr DWORD SOLID = 0, CHECKERBOARD = 0xAA55, LINES = 0xAAAA;
    // crFill and dwFirstRows are what is expected. Red in VPDL becomes a checkerboard, or lines in
    // fine mode, but stays solid in raster mode. Black is solid in VPDL and patterned in PDF.
    // Where colour is restricted, red turns light grey, while a grey stays as it is.
    const struct {
        PdlId nPDL;
        COLORREF crText;
        bool bFine, bRaster, bGreyOnly;
        COLORREF crFill;
        DWORD dwFirstRows;
    } CASES[] = {{PDL_PCLXL, RED, false, false, false, RED, SOLID},
                 {PDL_VPDL, RED, false, false, false, RED, CHECKERBOARD},
                 {PDL_VPDL, RED, true, false, false, RED, LINES},
                 {PDL_VPDL, BLACK, false, false, false, BLACK, SOLID},
                 {PDL_PDF, BLACK, false, false, false, BLACK, CHECKERBOARD},
                 {PDL_VPDL, RED, false, true, false, RED, SOLID},
                 {PDL_PCLXL, RED, false, false, true, LIGHT_GREY, SOLID},
                 {PDL_PCLXL, GREY, false, true, true, GREY, SOLID}};
    PRINTER_SETUP& setup = *m_pPrinter->GetPrinterSetup();
    PD_MAIN& main = *m_pPrinter->GetMainPrivateData();
    // Stays 0 throughout, so the restriction set for each case is what decides between red and
    // grey.
    main.bColorAllowed = 0;
    for (const auto& [nPDL, crText, bFine, bRaster, bGreyOnly, crFill, dwFirstRows] : CASES) {
        setup.bPdlID = static_cast<BYTE>(nPDL);
        setup.RasterFlags.bRasterMode = bRaster;
        setup.JobFlags.bColorRestricted = bGreyOnly;
        main.Fine.bFineMode = bFine;
        const PlugInTextRecord text = {
            .szText = "H", .szFaceName = "Sans", .x = 0, .y = 0, .crText = crText, .dwGap = 0, .dPoints = 72, .lStyle = 0, .lAngle = 0};
        AtEndOfPage(SHEET, [&](CApiPlugInFSHelper_121& helper) { EXPECT_TRUE(helper.DrawTextAsPath(&text)); });
        const FilledPath& path = m_pOwner->GetPaths().back();
        EXPECT_EQ(path.color, crFill);
        EXPECT_EQ(path.pattern[0] << 8 | path.pattern[1], dwFirstRows);
        EXPECT_EQ(path.inRaster, bRaster);
    }
    // Each case added exactly one path, so back() above was the one just drawn.
    EXPECT_EQ(m_pOwner->GetPaths().size(), std::size(CASES));
}

TEST_F(FeatureSetWrapper, TurnsBitmapsToTheNearestQuarter) {
    constexpr DWORD PIXELS[] = {0x010101, 0x020202, 0x030303, 0x040404, 0x050505, 0x060606};   // 3 wide, from the top
    const Bitmap bitmap(CreateBitmap(3, 2, 1, 32, PIXELS));
    // Angles are rounded to quarters, halves upwards: 44 becomes 0, 45 becomes 90, 315 becomes a
    // full turn. Bitmaps are stored from the bottom row, so the first pixel is the bottom left: 4
    // when unturned, 1 after a quarter counterclockwise (36/25/14), 3 upside down, 6 after three
    // quarters. Negative angles count backwards: -90 is 270.
    const struct {
        LONG lAngle, lWidth;
        BYTE nFirst;   // at the bottom left
    } CASES[] = {{44, 3, 4}, {45, 2, 1}, {135, 3, 3}, {270, 2, 6}, {-90, 2, 6}, {-360, 3, 4}, {315, 3, 4}};
    for (const auto& [lAngle, lWidth, nFirst] : CASES) {
        // Lets the negative angles cover raster mode as well.
        const bool bRaster = lAngle < 0;
        m_pPrinter->GetPrinterSetup()->RasterFlags.bRasterMode = bRaster;
        const PlugInBitmapRecord record = {.hBitmap = bitmap.get(), .x = 7, .y = 8, .cx = 3, .cy = 2, .lAngle = lAngle, .dwValue = 0};
        AtEndOfPage(SHEET, [&](CApiPlugInFSHelper_121& helper) { EXPECT_TRUE(helper.DrawBitmap(&record)); });
        EXPECT_EQ(m_pOwner->bitmap.header.biWidth, lWidth) << lAngle;
        ASSERT_FALSE(m_pOwner->bitmap.pixels.empty());
        // The three bytes of each pixel are equal, so the order of the colours doesn't matter
        // here.
        EXPECT_EQ(m_pOwner->bitmap.pixels[0], nFirst) << lAngle;
        ASSERT_FALSE(m_pOwner->GetBitmaps().empty());
        const PlacedBitmap& placed = m_pOwner->GetBitmaps().back();
        // The place on the page is passed on as given: still 3 by 2, even where the turned bitmap
        // is 2 wide.
        EXPECT_EQ(std::tuple(placed.x, placed.y, placed.cx, placed.cy, placed.inRaster), std::tuple(7, 8, 3, 2, bRaster)) << lAngle;
    }
}

TEST_F(FeatureSetWrapper, DrawsBitmapsAnywhereOnThePage) {
    const Bitmap bitmap(CreateBitmap(1, 1, 1, 32, nullptr));
    for (const SHORT nDpi : {600, 1200}) {
        m_pPrinter->GetDevModeW()->dmPrintQuality = m_pPrinter->GetDevModeW()->dmYResolution = nDpi;
        const PlugInBitmapRecord record = {.hBitmap = bitmap.get(), .x = 0, .y = 0, .cx = 1, .cy = 1, .lAngle = 0, .dwValue = 0};
        AtEndOfPage(SHEET, [&](CApiPlugInFSHelper_121& helper) { EXPECT_TRUE(helper.DrawBitmap(&record)); });
        ASSERT_FALSE(m_pOwner->GetBitmaps().empty());
        // The clip must span the printable page, not the single pixel drawn: at 600 dpi about 4902
        // by 6402 dots, give or take 6.
        const RECT& clip = m_pOwner->GetBitmaps().back().clip;
        EXPECT_NEAR(clip.right, 8.17 * nDpi, nDpi / 100) << "Letter but for its margins";
        EXPECT_NEAR(clip.bottom, 10.67 * nDpi, nDpi / 100);
    }
}

TEST(Dib24, TurnsByQuarters) {
    // Rows are padded to a multiple of 4 bytes: 4 pixels fill 12 exactly, 5 pixels need 15 and
    // take 16.
    EXPECT_EQ(DibImageSize(4, 10, 24), 120u);
    EXPECT_EQ(DibImageSize(5, 1, 24), 16u);
    Dib24 image = Create24BitDIB(3, 2);
    // A row of 3 pixels has 9 bytes and takes 12, so pixel 4 lies at 12 + 3 = 15.
    for (int n = 0; n < 6; ++n) image.pixels[n / 3 * 12 + n % 3 * 3] = static_cast<BYTE>(n + 1);   // 1 2 3 / 4 5 6
    // Lists the rows as they lie in memory, by the first byte of each pixel. As the bottom row
    // comes first there, a turn looks the other way round on paper.
    const auto list = [](const Dib24& dib) {
        std::string text;
        for (LONG y = 0; y < dib.header.biHeight; ++y, text += '/')
            for (LONG x = 0; x < dib.header.biWidth; ++x)
                text += static_cast<char>('0' + dib.pixels[DibImageSize(dib.header.biWidth, 1, 24) * y + 3 * x]);
        return text;
    };
    EXPECT_EQ(list(image), "123/456/");
    EXPECT_EQ(list(Rotate180Dib24(image)), "654/321/");
    EXPECT_EQ(list(RotateDib90(image, true)), "36/25/14/");
    EXPECT_EQ(list(RotateDib90(image, false)), "41/52/63/");
    // An impossible width gives an empty image, not an attempt to allocate it.
    EXPECT_TRUE(Create24BitDIB(-1, 5).pixels.empty());
}

}   // namespace
