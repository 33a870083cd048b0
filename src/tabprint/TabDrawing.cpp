#include "tabprint/TabDrawing.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include "api/ApiObject.h"
#include "tabprint/CAffineMatrix.h"
#include "tabprint/ReAllocBuffer.h"

namespace {

enum TabDirection : WORD { DIRECTION_STACKED = 2, DIRECTION_UPRIGHT = 3, DIRECTION_REVERSED = 4 };   // any other: along the edge
enum TabAlignment : WORD { ALIGN_START = 1, ALIGN_END = 3 };                                         // any other: centred

constexpr DWORD FIGURE = 176, LAST_FIGURE = FIGURE + 256;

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

void AppendFigure(ReAllocBuffer& figures, std::span<const POINT> points, bool bLast) {
    const DWORD head[] = {bLast ? LAST_FIGURE : FIGURE, static_cast<DWORD>(points.size())};
    figures.WriteToBuffer(head, sizeof head);
    figures.WriteToBuffer(points.data(), static_cast<DWORD>(points.size_bytes()));
}

std::vector<BYTE> MakeFigures(const TextOutline& line) {   // only closed ones can be filled
    ReAllocBuffer figures;
    SIZE_T nStart = 0;
    for (SIZE_T n = 0; n < line.points.size(); ++n) {
        if (!(line.types[n] & PT_CLOSEFIGURE)) continue;
        AppendFigure(figures, std::span(line.points).subspan(nStart, n + 1 - nStart), n + 1 == line.points.size());
        nStart = n + 1;
    }
    return figures.TakeData();
}

}   // namespace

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
    constexpr DWORD COPY = 9;
    constexpr WORD CUSTOM_COLOR = 8;
    const std::vector<BYTE> figures = MakeFigures(line);
    const ApiPtr<CApiRenderPath> path(m_owner.CreatePath(nullptr));
    const ApiPtr<CApiRenderClip> clip(m_owner.CreateClip(nullptr));
    const ApiPtr<CApiRenderBrush> brush(m_owner.CreateBrush(nullptr));
    const PRINTER_SETUP* const pSetup = m_sheet.printer.GetPrinterSetup();
    if (figures.empty() || !path || !clip || !brush || !pSetup) return;

    path->SetPathData(static_cast<DWORD>(figures.size()), 0, 0, figures.data(), 0);
    clip->SetClipRect(&*m_tab, 0, 0);
    RENDER_DRAW_RECORD record = {};
    record.pContext = m_owner.GetDrawContext();
    record.pBrush = brush.get();
    record.pClip = clip.get();
    record.pPath = path.get();
    record.dwOptions = 1;
    const bool bRaster = pSetup->RasterFlags.bRasterMode;
    SIZE extent = {m_tab->right, m_tab->bottom};
    if (!bRaster) m_sheet.printer.GetPhysicalPageSize(&extent, 0);
    record.rc = {0, 0, extent.cx, extent.cy};
    brush->ResetBrush(0);
    brush->SetBrushContext(record.pContext);
    if (DWORD* const pColour = brush->GetColourData()) {
        const TabSettings& settings = m_sheet.main.Tab;
        pColour[0] = 0;
        pColour[1] = settings.wTextColorMode == CUSTOM_COLOR ? settings.crCustomText : settings.crText;
        record.dwMix1 = record.dwMix2 = COPY;
    }
    if (bRaster) {
        if (CApiRenderTarget* const pTarget = m_owner.GetDrawTarget()) pTarget->DrawRecord(&record);
    } else if (m_pPage) {
        m_pPage->DrawRecord(1, &record);
    }
}

// Up only from more than the half on, and never below zero.
LONG TabDrawing::RoundToPixel(double value) {
    const double thousandths = std::fmod(std::floor(value * 1000), 1000);
    return ToDot(std::floor(value)) + (thousandths >= 501 ? 1 : 0);
}
