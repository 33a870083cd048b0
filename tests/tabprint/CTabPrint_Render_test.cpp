/*
 * Draws tabs through CTabPrint onto a RenderedPage and checks the outlines and clip rectangles
 * that arrive there. RenderedTabs uses a new CTabPrint for each Draw, so what changes between
 * drawings is the printer's settings, which have to be written first. TabChoice keeps one
 * CTabPrint and its history of drawn tabs for a whole test, so there the order of the Find calls
 * decides the results. The last tests check the rounding and the matrix arithmetic on their own.
 */
#include <cmath>
#include "api/ModelIds.h"
#include "api/RendererBlocks.h"
#include "settings/PagesPerSheet.h"
#include "tabprint/CAffineMatrix.h"
#include "tabprint/TabDrawing.h"
#include "tests/tabprint/TabTest.h"

namespace {

// Puts the points of all figures into one outline, because TextOutline can already compute bounds.
// The point types stay empty.
RECT GetBounds(const FilledPath& path) {
    TextOutline all;
    for (const auto& figure : path.figures) all.points.insert(all.points.end(), figure.begin(), figure.end());
    return all.GetBounds();
}
bool IsWithin(const RECT& inner, const RECT& outer) {
    return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right && inner.bottom <= outer.bottom;
}

class RenderedTabs : public TabTest {
protected:
    // Draws a single tab for page 1 at the given position. Render has to report one tab even where
    // no path results, as for position 0, so callers check the paths themselves.
    RenderedPage Draw(std::initializer_list<const WCHAR*> lines, SHORT nPosition = 1) {
        CTabPrint tabs;
        const TabRecord tab = MakeTab(lines, 1, nPosition);
        tabs.AddTab(&tab);
        RenderedPage page(*m_pPrinter);
        EXPECT_EQ(Render(tabs, page), 1u);
        EXPECT_TRUE(page.IsComplete());
        return page;
    }
    // A reference into the printer's own data: what a test writes here holds for each later Draw
    // of that test.
    TabSettings& Settings() { return m_pPrinter->GetMainPrivateData()->Tab; }
};

TEST_F(RenderedTabs, StandOnTheirTabWhateverTheirDirection) {
    for (const SHORT nOrientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE})
        for (const bool bTurned : {false, true})
            for (const WORD wDirection : {DIRECTION_ALONG_EDGE, DIRECTION_STACKED, DIRECTION_UPRIGHT, DIRECTION_REVERSED}) {
                SCOPED_TRACE(testing::Message() << nOrientation << bTurned << wDirection);
                m_pPrinter->GetDevModeW()->dmOrientation = nOrientation;
                m_pPrinter->GetMainPrivateData()->PrintFlags.bRotate180 = bTurned;
                Settings().wDirection = wDirection;
                const RenderedPage page = Draw({u"Apple", u"Pear"}, 2);
                ASSERT_EQ(page.GetPaths().size(), 2u);
                SIZE paper;
                m_pPrinter->GetPhysicalPageSize(&paper, 0);
                for (const FilledPath& path : page.GetPaths()) {
                    EXPECT_TRUE(IsWithin(GetBounds(path), path.clip));
                    // The tab is longer along its edge than it is deep, so its clip is wider than
                    // high in landscape and higher than wide in portrait.
                    EXPECT_EQ(path.clip.right - path.clip.left > path.clip.bottom - path.clip.top, nOrientation == DMORIENT_LANDSCAPE);
                    EXPECT_LE(path.clip.right, paper.cx);
                    EXPECT_LE(path.clip.bottom, paper.cy);
                }
            }
}

TEST_F(RenderedTabs, HaveTheUsualFontWithoutAStyle) {
    // Arial gets a font file of its own here, so that its measures can differ from those of Sans.
    host::AddFont({.face = u"Arial", .file = "/usr/share/fonts/truetype/noto/NotoSans-Bold.ttf"});
    const auto measure = [&](const char* szFace, SHORT nPoints) {
        // Clearing the whole field first also ends the string, since the copy below leaves out the
        // terminating zero.
        std::memset(Settings().szFaceName, 0, sizeof Settings().szFaceName);
        std::copy_n(szFace, strlen(szFace), Settings().szFaceName);
        Settings().nPointSize = nPoints;
        const RenderedPage page = Draw({u"Apple"});
        const RECT bounds = page.GetPaths().empty() ? RECT{} : GetBounds(page.GetPaths()[0]);
        return std::pair(bounds.right - bounds.left, bounds.bottom - bounds.top);
    };
    EXPECT_EQ(measure("", 0), measure("Arial", 10));
    // Shows that the measures do tell two fonts apart; without this the equality above would prove
    // little.
    EXPECT_NE(measure("Sans", 0), measure("Arial", 10));
}

// Whatever the document's pages are: a tab lies at an edge of the paper in the printer.
TEST_F(RenderedTabs, LieAtTheEdgeOfTheSheet) {
    const struct {
        const char* what;
        WORD wDocument, wSheet;   // ids of papers; 256 with a size of its own
        double fWidth, fLength;   // of the sheet in millimetres
    } PAPERS[] = {{"A4", PAPER_A4, PAPER_A4, 210, 297},
                  {"A3 on A4", PAPER_A3, PAPER_A4, 210, 297},
                  {"Letter on A3", DMPAPER_LETTER, PAPER_A3, 297, 420},
                  {"custom", PAPER_CUSTOM, PAPER_CUSTOM, 200, 300}};
    DEVMODEW& devMode = *m_pPrinter->GetDevModeW();
    PD_MAIN& main = *m_pPrinter->GetMainPrivateData();
    // A paper without a record gets the record count, one past the last valid index.
    const auto find = [&](WORD wPaper) {
        const auto index = FindRecordById<MD_PAPERSIZE>(*m_pPrinter, wPaper);
        return index ? *index : static_cast<WORD>(m_pPrinter->GetModelRecordCount(MD_KIND_PAPERSIZE));
    };
    for (const auto& [what, wDocument, wSheet, fWidth, fLength] : PAPERS)
        for (const SHORT nOrientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE})
            for (const WORD wPages : {1, 2, 4, 6})
                for (const SHORT nDpi : {600, 1200}) {
                    SCOPED_TRACE(testing::Message() << what << ", " << nOrientation << ", " << wPages << " pages, " << nDpi);
                    devMode.dmPaperSize = wDocument;
                    // In tenths of a millimetre, so 2000 is the 200 mm of the custom paper. For
                    // the other papers the fields hold 297 x 420 mm whatever the id says: the A4
                    // case passes only if the id wins over them.
                    devMode.dmPaperWidth = wDocument == PAPER_CUSTOM ? 2000 : 2970;   // as programs leave them
                    devMode.dmPaperLength = wDocument == PAPER_CUSTOM ? 3000 : 4200;
                    devMode.dmOrientation = nOrientation;
                    devMode.dmPrintQuality = devMode.dmYResolution = nDpi;
                    // The document's paper and the sheet in the printer are set apart; the
                    // expected edges below follow the sheet.
                    main.wPaperSizeIndex = find(wDocument);
                    main.wPrintSizeIndex = find(wSheet);
                    SetPagesPerSheet(main, wPages);
                    const RenderedPage page = Draw({u"Apple"}, 2);
                    ASSERT_EQ(page.GetPaths().size(), 1u);
                    const RECT tab = page.GetPaths()[0].clip;
                    EXPECT_TRUE(IsWithin(GetBounds(page.GetPaths()[0]), tab));

                    // The corner is the distance from the sheet's edge to the printable area, and
                    // tab coordinates count from that area. Adding the corner therefore gives the
                    // place on the paper. Twice the corner plus the area makes up the whole sheet
                    // only if opposite margins are equal.
                    POINT corner;
                    SIZE area;
                    ASSERT_TRUE(m_pPrinter->GetImageableOrigin(&corner, 0) && m_pPrinter->GetImageableSize(&area, 0, nullptr));
                    const auto inMillimetres = [&](LONG lDots) { return lDots * 25.4 / devMode.dmPrintQuality; };
                    // Either landscape or a page count that turns the sheet puts the tab at the
                    // top edge; both together cancel out and it is at the right edge again.
                    const bool bLandscape = (nOrientation == DMORIENT_LANDSCAPE) != IsSheetTurned(wPages);
                    if (bLandscape)
                        EXPECT_NEAR(inMillimetres(tab.top + corner.y), 0, 0.2);
                    else
                        EXPECT_NEAR(inMillimetres(tab.right + corner.x), fWidth, 0.2);
                    // Watermarks stand in the middle of the printable area.
                    EXPECT_NEAR(inMillimetres(2 * corner.x + area.cx), bLandscape ? fLength : fWidth, 0.5);
                    EXPECT_NEAR(inMillimetres(2 * corner.y + area.cy), bLandscape ? fWidth : fLength, 0.5);
                }
}

TEST_F(RenderedTabs, KeepThePlaceOfAnEmptyLine) {
    Settings().wDirection = DIRECTION_UPRIGHT;   // one below the other
    const RenderedPage three = Draw({u"HH", u"HH", u"HH"}), gap = Draw({u"HH", u"", u"HH"});
    ASSERT_EQ(three.GetPaths().size(), 3u);
    ASSERT_EQ(gap.GetPaths().size(), 2u);
    // The empty line yields no path, so the second path of gap is its third line and has to stand
    // where the third path of three does.
    for (const auto& [nGap, nThree] : {std::pair{0, 0}, {1, 2}}) {
        const RECT there = GetBounds(gap.GetPaths()[nGap]), expected = GetBounds(three.GetPaths()[nThree]);
        EXPECT_EQ(there.top, expected.top);
        EXPECT_EQ(there.bottom, expected.bottom);
    }
}

TEST_F(RenderedTabs, AreWholeWhenTheyJustFit) {
    Settings().wDirection = DIRECTION_UPRIGHT;
    Settings().nPointSize = 10;
    const RenderedPage page = Draw({u"Second"});   // 12 of 14 millimetres
    ASSERT_EQ(page.GetPaths().size(), 1u);
    EXPECT_TRUE(IsWithin(GetBounds(page.GetPaths()[0]), page.GetPaths()[0].clip));
}

TEST_F(RenderedTabs, AreCutWhenTheyAreTooLongAndLeaveNothingBehind) {
    CTabPrint tabs;
    // Page 1 gets a text that is too long, page 2 an empty line and a no-break space, page 3 a
    // plain space.
    for (const TabRecord& tab : {MakeTab({u"A text that is much too long for the small tab on which it is to stand"}, 1),
                                 MakeTab({u"", u"\u00A0"}, 2), MakeTab({u" "}, 3)})   // a second line without any outline
        tabs.AddTab(&tab);
    RenderedPage longText(*m_pPrinter), noOutline(*m_pPrinter), blank(*m_pPrinter);
    EXPECT_EQ(Render(tabs, longText, 1), 1u);
    ASSERT_EQ(longText.GetPaths().size(), 1u);
    // The outline itself stays whole and reaches beyond the clip rectangle; it is the clip that
    // cuts it.
    EXPECT_FALSE(IsWithin(GetBounds(longText.GetPaths()[0]), longText.GetPaths()[0].clip));
    // A no-break space makes the tab count as drawn though it leaves no path, while a tab with
    // just a plain space counts as none. Page 9 has no tab at all.
    EXPECT_EQ(Render(tabs, noOutline, 2), 1u);
    EXPECT_TRUE(noOutline.GetPaths().empty());
    EXPECT_EQ(Render(tabs, blank, 3), 0u);
    EXPECT_EQ(Render(tabs, blank, 9), 0u);
}

TEST_F(RenderedTabs, FollowTheKindOfTheirPaper) {
    const LONG lDpi = GetDotsPerInch(*m_pPrinter, *m_pPrinter->GetDevModeW()).x;
    // Rounds to tenths of a millimetre: at 600 dots per inch, 300 dots are 127 tenths, or 12.7.
    const auto inMillimetres = [&](LONG lDots) { return std::lround(lDots * 254.0 / lDpi) / 10.0; };
    Settings().fLineSpacing = 0;
    struct Case {
        DWORD dwKind;
        WORD wBasePaper;
        SHORT nTabs;
        double fTop, fLength, fDepth;   // of the third tab
    };
    constexpr double MARGIN = 4.2, WIDTH = 215.9, LENGTH = 279.4;   // the paper is Letter
    // Two tabs lie before the third, hence the factor 2. The first case starts at 12.7 - 4.2 +
    // 101.6 = 110.1 mm. In the third, five tabs share the length of Letter, 55.88 mm each,
    // starting at 107.56. In the last, 1000 tabs would leave 0.28 mm each on Letter, yet 2.5 mm is
    // expected.
    for (const Case& c : {Case{2, 0, 0, 12.7 - MARGIN + 2 * 50.8, 50.8, 12.7}, Case{6, 0, 0, 2 * 59.1 - 2, 59.1, 14},
                          Case{1, 1, 5, 2 * LENGTH / 5 - MARGIN, LENGTH / 5, 10}, Case{1, 2, 1000, 2 * 2.5 - 2, 2.5, 10}}) {
        SCOPED_TRACE(testing::Message() << c.dwKind << c.wBasePaper);
        Settings().dwTabKind = c.dwKind;
        Settings().wBasePaper = c.wBasePaper;
        Settings().nTabsPerBank = c.nTabs;
        // Sets the depth for kind 1 only; kinds 2 and 6 are expected to keep their own 12.7 and 14
        // mm.
        Settings().fStripDepth = 10;
        const RenderedPage page = Draw({u"i"}, 3);
        ASSERT_EQ(page.GetPaths().size(), 1u);
        const RECT tab = page.GetPaths()[0].clip;
        EXPECT_NEAR(inMillimetres(tab.top), c.fTop, 0.15);
        EXPECT_NEAR(inMillimetres(tab.bottom - tab.top), c.fLength, 0.15);
        EXPECT_NEAR(inMillimetres(tab.right - tab.left), c.fDepth, 0.15);
        EXPECT_NEAR(inMillimetres(tab.right), WIDTH - MARGIN, 0.15);
    }
    // Not a number, a huge margin and the highest position: where the tab lands is left open, but
    // Draw still demands one tab and a complete page. These settings also hold for the last line.
    Settings().fLineSpacing = std::nanf("");
    Settings().fLeadingMargin = 1e30f;
    Draw({u"i", u"i"}, 32767);   // without harm
    EXPECT_TRUE(Draw({u"i"}, 0).GetPaths().empty());
}

// Characters of two halves, and letters with marks on them.
TEST_F(RenderedTabs, StackWholeLetters) {
    const OutlinePen pen({.face = "Sans", .lHeight = 100, .lStyle = 0});
    // A surrogate pair, a letter with one mark, a letter with two marks and an emoji. Each is one
    // letter of several code units, so stacking it alone must give the same size as drawing it in
    // a row. Splitting it would put its parts below one another.
    for (const WCHAR* const szLetter : {u"\U00010780", u"e\u0301", u"e\u0323\u0301", u"\U0001F600"}) {
        const RECT alone = pen.Draw(szLetter)->GetBounds(), first = pen.DrawStacked(szLetter).GetBounds();
        EXPECT_EQ(first.right - first.left, alone.right - alone.left);
        EXPECT_EQ(first.bottom - first.top, alone.bottom - alone.top);
        // Two letters have to be more than one letter height lower than one: if the first ends at
        // 70 and is 70 high, the pair must end below 140.
        EXPECT_GT(pen.DrawStacked(host::Text(szLetter) + szLetter).GetBounds().bottom, first.bottom + alone.bottom - alone.top);
    }
}

class TabChoice : public TabTest {
protected:
    void Add(std::initializer_list<WORD> pages) {
        for (const WORD wPage : pages) {
            // Positions count up from 1 through all calls of Add, which lets Find tell tabs of the
            // same page apart.
            const TabRecord tab = MakeTab({m_tabs.GetTabCount() % 2 ? u"i" : u"H"}, wPage, static_cast<SHORT>(m_tabs.GetTabCount() + 1));
            m_tabs.AddTab(&tab);
        }
        // The arrays and counters stay members of the test, so it can look at the history and
        // alter it between drawings.
        m_tabs.SetTabHistory(m_drawn, &m_cDrawn, m_outlines, &m_cOutlines);
    }
    // Draws the tab for a page and finds its position again by comparing the top of the clip with
    // the computed rectangles. The lowest position with that top is returned, and the search ends
    // only at a match. The drawing also enters the history, so a second call with the same page
    // may give another tab.
    SIZE_T Find(DWORD dwPage, DWORD dwSheetIndex = 0) {   // from 1 on; 0: none
        RenderedPage page(*m_pPrinter);
        if (!Render(m_tabs, page, dwPage, dwSheetIndex)) return 0;
        const LONG lTop = page.GetPaths().at(0).clip.top;
        for (SHORT nPosition = 1;; ++nPosition)
            if (ComputeTabRect({*m_pPrinter, *m_pPrinter->GetMainPrivateData(), *m_pPrinter->GetDevModeW()}, nPosition)->top == lTop)
                return nPosition;
    }

    CTabPrint m_tabs;
    DWORD m_drawn[50] = {}, m_cDrawn = 0, m_outlines[50] = {}, m_cOutlines = 0;
};

TEST_F(TabChoice, TakesTabsOfAPageInTurn) {
    Add({5, 5, 7});
    // Without a page number the sheet index counts, from 0 on, so 4 stands for page 5 and takes
    // the first of its two tabs.
    EXPECT_EQ(Find(0, 4), 1u);   // the fifth sheet
    EXPECT_EQ(Find(5), 2u);
    // Both tabs of page 5 are used up while that of page 7 is still waiting. Once it has been
    // drawn too, page 5 starts again with its first tab.
    EXPECT_EQ(Find(5), 0u);
    EXPECT_EQ(Find(7), 3u);
    EXPECT_EQ(Find(5), 1u);   // a new round
}

TEST_F(TabChoice, FindsPagesBehindSkippedOnesWherePrintersSkipThem) {
    Add({3, 6});
    EXPECT_EQ(Find(2), 0u);
    // With these two settings page 2 gets the tab of page 3, the next one that follows. Page 7
    // still gets none, as no tab lies behind it.
    m_pPrinter->GetPrinterSetup()->bPdlID = 0;
    m_pPrinter->GetPrinterSetup()->DeviceFlags.bBlankPagePclxl = 1;
    EXPECT_EQ(Find(2), 1u);
    EXPECT_EQ(Find(7), 0u);
}

TEST_F(TabChoice, SurvivesMoreTabsThanItRemembers) {
    for (int n = 0; n < 70; ++n) Add({1});
    // Far beyond the 50 entries of the array: the counter has to be brought back into range before
    // it is used as an index.
    m_cDrawn = 4000;   // of a careless renderer
    for (int n = 0; n < 200; ++n) EXPECT_NE(Find(1), 0u);
    EXPECT_LE(m_cDrawn, 50u);
}

// A process without fonts gets the outlines from the one that prints.
TEST_F(TabChoice, TakesReadyOutlinesByTheSizesThatFit) {
    host::Settings().programPath = u"C:\\Windows\\SysWOW64\\splwow64.exe";
    Add({1, 2});
    std::vector<BYTE> outlines;
    for (const DWORD dwPage : {1, 2}) {
        TextOutline square{.points = {{-9, -9}, {9, -9}, {9, 9}}, .types = {PT_MOVETO, PT_LINETO, PT_LINETO | PT_CLOSEFIGURE}};
        // Three points of 8 bytes and three type bytes make 27; the record before them takes 20,
        // so each tab fills 47 bytes.
        const TabOutlineRecord record = {.dwPage = dwPage, .dwSize = 20 + 27, .acbLines = {27, 0, 0}};
        const BYTE* const pRecord = reinterpret_cast<const BYTE*>(&record);
        outlines.insert(outlines.end(), pRecord, pRecord + sizeof record);
        square.AppendTo(outlines);
    }
    const auto draw = [&](const std::vector<BYTE>& data) {
        RenderedPage page(*m_pPrinter);
        page.SetTabOutlines(CTabPrint::Compress(data).value());
        // Forgets the earlier drawings; otherwise the tab of page 2 could count as used from the
        // second call on.
        m_cDrawn = m_cOutlines = m_drawn[0] = m_drawn[1] = m_outlines[0] = m_outlines[1] = 0;
        return Render(m_tabs, page, 2) ? page.GetPaths().size() : 0;
    };
    EXPECT_EQ(draw(outlines), 1u);
    // Offset 4 is the first record's size and 8, 12 and 16 are its line sizes. The second record
    // starts at 47, so 51 and 55 are its size and first line size. Page 2 is drawn, so the reader
    // has to get past the first record, and damage in either one must cost the path.
    for (const SIZE_T nByte : {4, 8, 12, 16, 51, 55}) {   // sizes
        for (const BYTE value : {0, 1, 255}) {
            std::vector<BYTE> damaged = outlines;
            // Changes the lowest and the highest byte, so 255 gives 0xFF0000FF. At 12 and 16 the
            // value 0 changes nothing, and there the path must still appear.
            damaged[nByte + 3] = damaged[nByte] = value;
            EXPECT_EQ(draw(damaged), damaged == outlines) << nByte;
        }
    }
    // Without any outlines handed over, the tab still counts as drawn but leaves no path.
    RenderedPage nothing(*m_pPrinter);
    EXPECT_EQ(Render(m_tabs, nothing, 1), 1u);
    EXPECT_TRUE(nothing.GetPaths().empty());
}

TEST(Dots, AreRoundedUpOnlyFromMoreThanTheHalf) {
    // An exact half stays down: 2.5 gives 2, 2.501 gives 3. Negative values do not go to the
    // nearest number: -2.3 gives -3.
    for (const auto& [value, lExpected] : {std::pair{2.5, 2}, {2.501, 3}, {2.502, 3}, {-2.3, -3}, {7.0, 7}})
        EXPECT_EQ(TabDrawing::RoundToPixel(value), lExpected) << value;
}

TEST(AffineMatrix, ScalesThenTurnsThenMoves) {
    CAffineMatrix matrix, step;
    matrix.SetScale(2);
    step.SetRotation(-std::acos(0.0));
    matrix.Multiply(step);
    step.SetTranslation(10, 20);
    matrix.Multiply(step);
    // Doubling gives (2, 2), the quarter turn (2, -2) and the move (12, 18). In another order the
    // result would differ, so Multiply has to append its step after the earlier ones.
    const CAffinePoint point = matrix.Transform({1, 1});
    EXPECT_NEAR(point.x, 12, 1e-9);
    EXPECT_NEAR(point.y, 18, 1e-9);
    EXPECT_EQ(point.w, 1);
    matrix.SetTranslation(1, 2);
    // The matrix is its own operand, so Multiply must not read entries it has already overwritten.
    // Moving by 2 twice gives 4.
    matrix.Multiply(matrix);
    EXPECT_EQ(matrix.Transform({0, 0}).y, 4);
}

}   // namespace
