#include "tabprint/TabDrawing.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include "api/StoredRecords.h"
#include "tabprint/CAffineMatrix.h"
#include "tabprint/OutlineFill.h"
#include "tabprint/settings/TextDefaults.h"

namespace {

int GetQuarterTurns(const TabSheet& sheet, TabDrawing::Form form) {   // clockwise
    const bool bStack = form == TabDrawing::Form::Stack, bPortrait = sheet.IsPortrait();
    switch (sheet.main.Tab.wDirection) {
        case DIRECTION_STACKED:
            if (bPortrait) return bStack ? 0 : 1;
            return bStack ? -1 : 0;
        case DIRECTION_UPRIGHT:
            return bPortrait ? 0 : -1;
        case DIRECTION_REVERSED:
            if (bPortrait) return sheet.IsTurned() ? 1 : -1;
            return -2;
        default:
            if (bPortrait) return sheet.IsTurned() ? -1 : 1;
            return 0;
    }
}

// One axis of the page: where something begins on it and how long it is.
struct Extent {
    LONG lStart, lLength;

    LONG Align(LONG lOther, WORD wAlignment) const {   // the start of something else within
        if (wAlignment == ALIGN_START) return lStart;
        return lStart + (wAlignment == ALIGN_END ? lLength - lOther : (lLength - lOther) / 2);
    }
    LONG KeepWithin(const Extent& other) const {   // how far it must move; what is longer stays
        if (other.lLength > lLength) return 0;
        return std::clamp(other.lStart, lStart, lStart + lLength - other.lLength) - other.lStart;
    }
};

Extent GetExtent(const RECT& rect, bool bAcross) {
    return bAcross ? Extent{rect.left, rect.right - rect.left} : Extent{rect.top, rect.bottom - rect.top};
}

}   // namespace

// Programs may set texts without a style.
TextFont GetTabFont(CApiPrinterData& printer, const TabSettings& settings, LONG lDpi) {
    constexpr SHORT USUAL_SIZE = 10;
    const std::string face = STORED_TEXT(settings.szFaceName);
    return {.face = face.empty() ? GetDefaultFace(printer) : face,
            .lHeight = -MulDiv(settings.nPointSize > 0 ? SHORT{settings.nPointSize} : USUAL_SIZE, lDpi, POINTS_PER_INCH),
            .lStyle = static_cast<LONG>(settings.dwFontStyle)};
}

TextOutline DrawTabText(const OutlinePen& pen, const std::u16string& text, const TabSettings& settings) {
    const std::u16string visible = pen.DropControls(text);
    if (settings.wDirection == DIRECTION_STACKED) return pen.DrawStacked(visible);
    return pen.DrawCentred(visible).value_or(TextOutline());
}

TabDrawing::TabDrawing(const TabSheet& sheet, CApiFeatureSetOwner& owner, CApiRenderDevice* pPage, SHORT nPosition, DWORD cLines)
    : m_sheet(sheet), m_owner(owner), m_pPage(pPage), m_tab(ComputeTabRect(sheet, nPosition)), m_cLines(std::min(cLines, MOST_LINES)) {}

void TabDrawing::PlaceTabLine(DWORD dwLine, const TextOutline& outline, Form form) {
    if (!m_tab || dwLine >= m_cLines) return;
    const POINT centre = GetTabCentre(m_sheet, *m_tab);
    CAffineMatrix matrix, step;
    step.SetRotation(GetQuarterTurns(m_sheet, form) * std::numbers::pi / 2);
    matrix.Multiply(step);
    step.SetTranslation(centre.x, centre.y);
    matrix.Multiply(step);
    TextOutline& line = m_lines[dwLine] = outline;
    for (POINT& point : line.points) {
        const CAffinePoint placed = matrix.Transform(CAffinePoint(point.x, point.y));
        point = {RoundToPixel(placed.x), RoundToPixel(placed.y)};
    }
}

void TabDrawing::DrawTabLines() {
    if (!m_tab) return;
    LayoutTabLines();
    for (const TextOutline& line : m_lines)
        if (!line.points.empty()) DrawLine(line);
}

// Along the edge of the paper the lines are aligned on the tab, across it they follow each other; upright ones follow each other
// along the edge.
void TabDrawing::LayoutTabLines() {
    const TabSettings& settings = m_sheet.main.Tab;
    const bool bPortrait = m_sheet.IsPortrait(), bUpright = settings.wDirection == DIRECTION_UPRIGHT;
    const bool bReversed = settings.wDirection == DIRECTION_STACKED || settings.wDirection == DIRECTION_REVERSED;
    const bool bFollowAcross = bPortrait != bUpright;   // the axis on which they follow each other
    const bool bBackwards = !bUpright && bPortrait != bReversed;

    std::array<RECT, MOST_LINES> boxes;
    std::ranges::transform(m_lines, boxes.begin(), &TextOutline::GetBounds);
    const auto getHeight = [&](DWORD dwLine) { return boxes[dwLine].bottom - boxes[dwLine].top; };
    if (m_lines[1].points.empty() && !m_lines[0].points.empty() && !m_lines[2].points.empty())
        boxes[1] = boxes[getHeight(0) <= getHeight(2) ? 2 : 0];   // an empty line keeps its place between the others

    const LONG lGap = ToDot(m_sheet.GetDots(settings.fLineSpacing)), lEdgeShift = ToDot(m_sheet.GetDots(settings.fEdgeShift));
    LONG lTotal = lGap * static_cast<LONG>(m_cLines - 1);
    for (const RECT& box : boxes) lTotal += GetExtent(box, bFollowAcross).lLength;

    LONG lNext = GetExtent(*m_tab, bFollowAcross).Align(lTotal, bUpright ? settings.wAlignment : WORD{0});
    if (bBackwards) lNext += lTotal;
    for (DWORD dwLine = 0; dwLine < m_cLines; ++dwLine) {
        const Extent follow = GetExtent(boxes[dwLine], bFollowAcross), other = GetExtent(boxes[dwLine], !bFollowAcross);
        if (bBackwards) lNext -= follow.lLength;
        const LONG lFollow = lNext - follow.lStart;
        const Extent tab = GetExtent(*m_tab, !bFollowAcross);
        const LONG lOther = bUpright ? tab.KeepWithin(other) : tab.Align(other.lLength, settings.wAlignment) - other.lStart;
        lNext += bBackwards ? -lGap : follow.lLength + lGap;
        m_lines[dwLine].Move(bFollowAcross ? lFollow : lOther, bFollowAcross ? lOther : lFollow);
        m_lines[dwLine].Move(bPortrait ? lEdgeShift : 0, bPortrait ? 0 : -lEdgeShift);
    }
}

void TabDrawing::DrawLine(const TextOutline& line) {
    constexpr WORD CUSTOM_COLOR = 8;
    const PRINTER_SETUP* const pSetup = m_sheet.printer.ViewPrinterSetup();
    OutlineFill fill(m_owner, line, *m_tab);
    if (!fill.IsReady() || !pSetup) return;
    const TabSettings& settings = m_sheet.main.Tab;
    fill.SetColor(settings.wTextColorMode == CUSTOM_COLOR ? settings.crCustomText : settings.crText);
    const bool bRaster = pSetup->RasterFlags.bRasterMode;
    SIZE extent = {m_tab->right, m_tab->bottom};
    if (!bRaster) m_sheet.printer.GetPhysicalPageSize(&extent, 0);
    fill.Draw({0, 0, extent.cx, extent.cy}, bRaster, m_pPage);
}

// Up only from more than the half on, and never below zero.
LONG TabDrawing::RoundToPixel(double value) {
    const double thousandths = std::fmod(std::floor(value * 1000), 1000);
    return ToDot(std::floor(value)) + (thousandths >= 501 ? 1 : 0);
}
