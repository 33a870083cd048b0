// The closed figures of an outline, filled on a page by the rendering side.
#pragma once
#include <array>
#include "api/ApiObject.h"
#include "api/ApiRender.h"
#include "tabprint/TextOutline.h"

class OutlineFill {
public:
    using Pattern = std::array<BYTE, 8>;   // one byte a row

    OutlineFill(CApiFeatureSetOwner& owner, const TextOutline& outline, const RECT& clip);
    bool IsReady() const { return m_path && m_clip && m_brush; }   // not without closed figures: nothing else can be filled

    void SetColor(COLORREF crFill);
    void SetPattern(COLORREF crFill, const Pattern& pattern);

    // Without the page's device nothing is drawn. In raster mode the owner's own target takes the drawing, if there is one.
    void Draw(const RECT& extent, bool bRasterMode, CApiRenderDevice* pDevice);

private:
    bool SetBrush(COLORREF crFill, DWORD dwMix);   // false for a brush that takes no colour

    CApiFeatureSetOwner& m_owner;
    ApiPtr<CApiRenderPath> m_path;
    ApiPtr<CApiRenderClip> m_clip;
    ApiPtr<CApiRenderBrush> m_brush;
    RENDER_DRAW_RECORD m_record = {};
};
