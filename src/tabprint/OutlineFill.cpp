#include "tabprint/OutlineFill.h"
#include <algorithm>
#include "tabprint/ReAllocBuffer.h"

namespace {

constexpr DWORD FIGURE = 176, LAST_FIGURE = FIGURE + 256;
constexpr DWORD MIX_SOLID = 9, MIX_PATTERN = 13;
constexpr DWORD OPTION_FILL = 1, OPTION_PATTERN = 0x10000;

void AppendFigure(ReAllocBuffer& figures, std::span<const POINT> points, bool bLast) {
    const DWORD head[] = {bLast ? LAST_FIGURE : FIGURE, static_cast<DWORD>(points.size())};
    figures.WriteToBuffer(head, sizeof head);
    figures.WriteToBuffer(points.data(), static_cast<DWORD>(points.size_bytes()));
}

std::vector<BYTE> MakeFigures(const TextOutline& outline) {
    ReAllocBuffer figures;
    SIZE_T nStart = 0;
    for (SIZE_T n = 0; n < outline.points.size(); ++n) {
        if (!(outline.types[n] & PT_CLOSEFIGURE)) continue;
        AppendFigure(figures, std::span(outline.points).subspan(nStart, n + 1 - nStart), n + 1 == outline.points.size());
        nStart = n + 1;
    }
    return figures.TakeData();
}

}   // namespace

OutlineFill::OutlineFill(CApiFeatureSetOwner& owner, const TextOutline& outline, const RECT& clip) : m_owner(owner) {
    const std::vector<BYTE> figures = MakeFigures(outline);
    if (figures.empty()) return;
    m_path.reset(owner.CreatePath(nullptr));
    m_clip.reset(owner.CreateClip(nullptr));
    m_brush.reset(owner.CreateBrush(nullptr));
    if (!IsReady()) return;
    m_path->SetPathData(static_cast<DWORD>(figures.size()), 0, 0, figures.data(), 0);
    m_clip->SetClipRect(&clip, 0, 0);
    m_record.pContext = owner.GetDrawContext();
    m_record.pBrush = m_brush.get();
    m_record.pClip = m_clip.get();
    m_record.pPath = m_path.get();
    m_record.dwOptions = OPTION_FILL;
    m_brush->ResetBrush(0);
    m_brush->SetBrushContext(m_record.pContext);
}

bool OutlineFill::SetBrush(COLORREF crFill, DWORD dwMix) {
    DWORD* const pStyleAndColor = m_brush->GetColourData();
    if (!pStyleAndColor) return false;
    pStyleAndColor[0] = 0;
    pStyleAndColor[1] = crFill;
    m_record.dwMix1 = m_record.dwMix2 = dwMix;
    return true;
}

void OutlineFill::SetColor(COLORREF crFill) { SetBrush(crFill, MIX_SOLID); }

void OutlineFill::SetPattern(COLORREF crFill, const Pattern& pattern) {
    if (!SetBrush(crFill, MIX_PATTERN)) return;
    constexpr DWORD SIDE = std::tuple_size_v<Pattern>;
    m_brush->SetPattern(SIDE, SIDE, 1, 1, 0);
    if (DWORD* const pRows = m_brush->GetPatternRows()) std::ranges::copy(pattern, pRows);
    if (DWORD* const pColor = m_brush->GetPatternColour()) *pColor = crFill;
    m_record.dwOptions |= OPTION_PATTERN;
}

void OutlineFill::Draw(const RECT& extent, bool bRasterMode, CApiRenderDevice* pDevice) {
    m_record.rc = extent;
    if (bRasterMode) {
        if (CApiRenderTarget* const pTarget = m_owner.GetDrawTarget()) pTarget->DrawRecord(&m_record);
    } else if (pDevice) {
        pDevice->DrawRecord(1, &m_record);
    }
}
