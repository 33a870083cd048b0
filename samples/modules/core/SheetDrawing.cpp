/*
 * Draws a small picture of one printed sheet into a given room, with plain GDI shapes. Sheet works
 * out orientation and size, paints the back or a shadow, then the front, and passes the front's
 * rectangle on to Pages, Staples and Holes. Later shapes cover earlier ones, so this order
 * matters. Nearly all measures are fractions of the sheet, with least sizes in pixels that keep
 * details visible in a small room.
 */
#include "SheetDrawing.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "settings/FinishingFields.h"
#include "settings/PagesPerSheet.h"

namespace {

constexpr COLORREF PAPER = RGB(255, 255, 255), SHADOW = RGB(226, 230, 234), EDGE = RGB(150, 158, 166), INK = RGB(196, 200, 204);
constexpr COLORREF HEADING = RGB(120, 124, 128), STAPLE = RGB(60, 60, 60), HOLE = RGB(210, 216, 222);
// One colour for each bar of the diagram in Page; GREYS must have as many.
constexpr COLORREF COLORS[] = {RGB(0, 150, 200), RGB(230, 80, 130), RGB(245, 190, 40)};
constexpr COLORREF GREYS[] = {RGB(120, 120, 120), RGB(160, 160, 160), RGB(200, 200, 200)};

LONG WidthOf(const RECT& place) { return place.right - place.left; }
LONG HeightOf(const RECT& place) { return place.bottom - place.top; }
RECT Moved(const RECT& place, LONG x, LONG y) { return {place.left + x, place.top + y, place.right + x, place.bottom + y}; }

// The largest rectangle with the proportions of the size, centred in the room. A room of 200 by
// 100 and a paper of 2100 by 2970 give a width of 100 * 2100 / 2970 = 70 and a height of 99,
// placed at x = 65. The product is made in 64 bits so that it can't overflow. Both sides of the
// size must be above zero.
RECT FitInto(const RECT& room, SIZE size) {
    const LONGLONG llWidth = std::min<LONGLONG>(WidthOf(room), LONGLONG{HeightOf(room)} * size.cx / size.cy);
    const LONG cx = static_cast<LONG>(llWidth), cy = static_cast<LONG>(llWidth * size.cy / size.cx);
    const LONG x = room.left + (WidthOf(room) - cx) / 2, y = room.top + (HeightOf(room) - cy) / 2;
    return {x, y, x + cx, y + cy};
}

}   // namespace

void SheetDrawing::Fill(const RECT& place, COLORREF color) const {
    const HBRUSH hBrush = CreateSolidBrush(color);
    FillRect(m_hdc, &place, hBrush);
    DeleteObject(hBrush);
}

// Fills the whole place with the border colour and then all but one pixel on each side.
void SheetDrawing::Box(const RECT& place, COLORREF fill, COLORREF border) const {
    Fill(place, border);
    Fill({place.left + 1, place.top + 1, place.right - 1, place.bottom - 1}, fill);
}

// Two-sided sheets show their back behind them, at the edge around which they are turned.
void SheetDrawing::Sheet(const Settings& settings, SIZE paper, const RECT& room) const {
    // FitInto divides by both sides of the paper.
    if (paper.cx <= 0 || paper.cy <= 0 || WidthOf(room) <= 0 || HeightOf(room) <= 0) return;
    const bool bLandscape = settings.pDevMode->dmOrientation == DMORIENT_LANDSCAPE;
    // Landscape and a sheet turned for its number of pages cancel each other out: with both, the
    // paper is drawn as it is.
    const bool bTurned = bLandscape != (IsSheetTurned(settings.pMain->wPagesPerSheet) != 0);
    const RECT sheet = FitInto(room, bTurned ? SIZE{paper.cy, paper.cx} : paper);
    // A room whose shorter side is 280 gives a step of 10; below 112 it stays at 3.
    const LONG nStep = std::max<LONG>(std::min(WidthOf(room), HeightOf(room)) / 28, 3);
    const SHORT nDuplex = settings.pDevMode->dmDuplex;
    if (nDuplex == DMDUP_VERTICAL || nDuplex == DMDUP_HORIZONTAL) {
        // Binding at the long edge moves the back to the right on an upright sheet and downwards
        // on a turned one. Binding at the short edge does the opposite.
        const bool bSideways = (nDuplex == DMDUP_VERTICAL) != bTurned;
        Box(Moved(sheet, bSideways ? nStep : 0, bSideways ? 0 : nStep), SHADOW, EDGE);
    } else {
        // One-sided sheets get a borderless shadow, a third of the step away in both directions.
        Fill(Moved(sheet, nStep / 3, nStep / 3), SHADOW);
    }
    Box(sheet, PAPER, EDGE);
    Pages(settings, sheet);
    Staples(settings, sheet);
    Holes(settings, sheet);
}

void SheetDrawing::Pages(const Settings& settings, const RECT& sheet) const {
    const NupGrid grid = GetNupGrid(settings);
    const LONG nMargin = std::min(WidthOf(sheet), HeightOf(sheet)) / 14;
    const RECT area = {sheet.left + nMargin, sheet.top + nMargin, sheet.right - nMargin, sheet.bottom - nMargin};
    // Whole pixels only: three columns in 100 pixels get 33 each, and the last pixel stays empty
    // at the right.
    const LONG cx = WidthOf(area) / grid.cColumns, cy = HeightOf(area) / grid.cRows;
    const bool bMany = settings.pMain->wPagesPerSheet > 1, bColor = settings.pDevMode->dmColor == DMCOLOR_COLOR;
    for (int nRow = 0; nRow < grid.cRows; ++nRow) {
        for (int nColumn = 0; nColumn < grid.cColumns; ++nColumn) {
            // Each page keeps this distance on all sides, so neighbours are two gaps apart. A
            // single page fills the area.
            const LONG nGap = bMany ? std::max<LONG>(std::min(cx, cy) / 20, 1) : 0;
            const LONG x = area.left + nColumn * cx, y = area.top + nRow * cy;
            const RECT page = {x + nGap, y + nGap, x + cx - nGap, y + cy - nGap};
            if (bMany && settings.pMain->Nup.bBorder) Box(page, PAPER, EDGE);
            Page(page, bColor);
        }
    }
}

// A heading, some lines and a small diagram.
void SheetDrawing::Page(const RECT& place, bool bColor) const {
    const LONG nMargin = WidthOf(place) / 12, cx = WidthOf(place) - 2 * nMargin, cy = HeightOf(place) - 2 * nMargin;
    const LONG x = place.left + nMargin, y = place.top + nMargin, nLine = std::max<LONG>(cy / 40, 1);
    Fill({x, y, x + cx / 2, y + 2 * nLine}, HEADING);
    for (LONG n = 0; n < 6; ++n) {
        // The six lines begin at 4/32 to 14/32 of the height, which leaves the lower part to the
        // diagram. The last is shorter, like the end of a paragraph.
        const LONG nTop = y + cy * (4 + 2 * n) / 32;
        Fill({x, nTop, x + (n == 5 ? cx * 2 / 3 : cx), nTop + nLine}, INK);
    }
    const LONG nBottom = y + cy, nBar = cx / 6;
    for (LONG n = 0; n < 3; ++n) {
        // Bars and the spaces between them are a sixth of the width. Their heights are 4, 6 and 8
        // twentieths, so the tallest ends below the text.
        const LONG nLeft = x + nBar * 2 * n, nHeight = cy * (4 + 2 * n) / 20;
        Fill({nLeft, nBottom - nHeight, nLeft + nBar, nBottom}, bColor ? COLORS[n] : GREYS[n]);
    }
}

void SheetDrawing::Staples(const Settings& settings, const RECT& sheet) const {
    const LONG lStaples = GetStaples(settings), nSize = std::min(WidthOf(sheet), HeightOf(sheet));
    // Measured on the shorter side, so that staples keep their size when the sheet is turned.
    const LONG nLength = nSize / 9, nWidth = std::max<LONG>(nSize / 70, 2), nEdge = nSize / 24;
    const LONG nRight = sheet.right - nEdge, nBottom = sheet.bottom - nEdge;
    const auto drawAcross = [&](LONG x, bool bTop) {
        const LONG y = bTop ? sheet.top + nEdge : nBottom - nWidth;
        Fill({x, y, x + nLength, y + nWidth}, STAPLE);
    };
    const auto drawDown = [&](LONG y, bool bLeft) {
        const LONG x = bLeft ? sheet.left + nEdge : nRight - nWidth;
        Fill({x, y, x + nWidth, y + nLength}, STAPLE);
    };
    // False for the lower corners and STAPLE_DUAL_BOTTOM; staples down the side don't use it.
    const bool bTop = IsOneOf(lStaples, STAPLE_TOP_LEFT, STAPLE_TOP_RIGHT, STAPLE_DUAL_TOP);
    if (IsOneOf(lStaples, STAPLE_TOP_LEFT, STAPLE_BOTTOM_LEFT)) drawAcross(sheet.left + nEdge, bTop);
    if (IsOneOf(lStaples, STAPLE_TOP_RIGHT, STAPLE_BOTTOM_RIGHT)) drawAcross(nRight - nLength, bTop);
    if (!IsDualStaple(lStaples)) return;
    // Two staples are centred on the first and third quarter. On a width of 360 with staples of 40
    // they begin at 70 and 250.
    for (const LONG nQuarter : {1, 3}) {
        // Every other dual value goes down the side, on the left unless it is STAPLE_DUAL_RIGHT.
        if (IsOneOf(lStaples, STAPLE_DUAL_TOP, STAPLE_DUAL_BOTTOM))
            drawAcross(sheet.left + WidthOf(sheet) * nQuarter / 4 - nLength / 2, bTop);
        else
            drawDown(sheet.top + HeightOf(sheet) * nQuarter / 4 - nLength / 2, lStaples != STAPLE_DUAL_RIGHT);
    }
}

// Holes stand in a column near the left edge of the drawing; a count of zero draws none.
void SheetDrawing::Holes(const Settings& settings, const RECT& sheet) const {
    const LONG nHoles = setting::GetPunchedHoles(settings).wCount, nSize = std::min(WidthOf(sheet), HeightOf(sheet));
    const LONG nDiameter = std::max<LONG>(nSize / 24, 4), x = sheet.left + nSize / 40, nDistance = HeightOf(sheet) / 5;
    const HBRUSH hBrush = CreateSolidBrush(HOLE);
    const HPEN hPen = CreatePen(PS_SOLID, 1, EDGE);
    const HGDIOBJ hOldBrush = SelectObject(m_hdc, hBrush), hOldPen = SelectObject(m_hdc, hPen);
    for (LONG n = 0; n < nHoles; ++n) {
        // Spreads the holes evenly around the middle. On a sheet from 0 to 500, two holes 20 wide
        // lie at 190 and 290, so their centres are at 200 and 300. Halving comes last, to keep odd
        // distances exact until then.
        const LONG y = (sheet.top + sheet.bottom - nDiameter + (2 * n - nHoles + 1) * nDistance) / 2;
        // Corners as wide as the whole square make it a circle.
        RoundRect(m_hdc, x, y, x + nDiameter, y + nDiameter, nDiameter, nDiameter);
    }
    // GDI objects must not be deleted while they are selected, so the old ones go back first.
    SelectObject(m_hdc, hOldBrush);
    SelectObject(m_hdc, hOldPen);
    DeleteObject(hBrush);
    DeleteObject(hPen);
}
