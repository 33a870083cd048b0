// Draws the text lines of one tab, arranged on it.
#pragma once
#include <array>
#include "api/ApiRender.h"
#include "tabprint/TabPlace.h"
#include "tabprint/TextOutline.h"

TextFont GetTabFont(CApiPrinterData& printer, const TabSettings& settings, LONG lDpi);
TextOutline DrawTabText(const OutlinePen& pen, const std::u16string& text, const TabSettings& settings);   // one line, to be placed

class TabDrawing {
public:
    static constexpr DWORD MOST_LINES = 3;
    enum class Form { Line, Stack };   // Stack: upright characters one below the other

    // Without a page the owner's own target takes the drawing, if there is one.
    TabDrawing(const TabSheet& sheet, CApiFeatureSetOwner& owner, CApiRenderDevice* pPage, SHORT nPosition, DWORD cLines);

    void PlaceTabLine(DWORD dwLine, const TextOutline& outline, Form form);   // from 0 on, centred on the origin
    void DrawTabLines();

    static LONG RoundToPixel(double value);

private:
    void LayoutTabLines();
    void DrawLine(const TextOutline& line);

    const TabSheet& m_sheet;
    CApiFeatureSetOwner& m_owner;
    CApiRenderDevice* const m_pPage;
    const std::optional<RECT> m_tab;
    const DWORD m_cLines;
    std::array<TextOutline, MOST_LINES> m_lines;
};
