#include "printticket/provider/TicketPaper.h"
#include <algorithm>
#include <utility>
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"

namespace {

PaperExtent GetMargins(const Settings& settings, const MD_PAPERSIZE& paper) {
    const bool bLandscape = settings.pDevMode->dmOrientation == DMORIENT_LANDSCAPE;
    const auto marginsOf = [=](const auto& area) -> PaperExtent {
        return bLandscape ? PaperExtent{area.PageOffsetLandX * 100, area.PageOffsetLandY * 100}
                          : PaperExtent{area.PageOffsetPortX * 100, area.PageOffsetPortY * 100};
    };
    const WORD wPDL = settings.pSetup ? PdlForModelRecords(settings.pSetup->bPdlID) : 0;
    const MD_PAPERAREA* pArea = ToPrinterData(settings.pPrinterData)->FindPaperArea(paper.ValueID, wPDL);
    return pArea ? marginsOf(*pArea) : marginsOf(paper);
}

// What is reduced to A4 is fitted from there to the paper in use.
DWORD GetFitFromA4(const Settings& settings) {
    const MD_PAPERSIZE *pA4 = nullptr, *pTarget = GetModelPaper(settings.pPrinterData, settings.pMain->wPrintSizeIndex);
    for (DWORD i = 0; !pA4; ++i) {
        const MD_PAPERSIZE* pPaper = GetModelPaper(settings.pPrinterData, i);
        if (!pPaper) return 100;
        if (pPaper->ValueID == PAPER_A4) pA4 = pPaper;
    }
    if (!pTarget) return 100;
    const PaperExtent from = GetPrintableArea(*pA4), to = GetPrintableArea(*pTarget);
    if (!from || !to) return 100;
    return static_cast<DWORD>(std::min(from.lWidth * 100LL / to.lWidth, from.lLength * 100LL / to.lLength));
}

}   // namespace

void UseLocalePaper(const Settings& settings) {
    PD_MAIN* const pMain = settings.pMain;
    if (!pMain || !settings.pPrinterData || pMain->wPaperCode != PAPERCODE_LOCALE_DEFAULT) return;
    if (!IsUniversalDriverName(settings.pPrinterData->GetDriverName())) return;
    pMain->wPaperCode = IsLetterLanguage(CPTPCSupport::GetUILanguage()) ? PAPERCODE_LETTER : PAPERCODE_A4;
    pMain->wPaperSizeIndex = 0;
    const DWORD dwPapers = settings.pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
    for (DWORD i = 0; i < dwPapers; ++i) {
        const MD_PAPERSIZE* pPaper = GetModelPaper(settings.pPrinterData, i);
        if (pPaper && pPaper->StringID == pMain->wPaperCode) pMain->wPaperSizeIndex = static_cast<WORD>(i);
    }
    if (pMain->PrintSize.bPrintSizeIsPaperSize) pMain->wPrintSizeIndex = pMain->wPaperSizeIndex;
}

DWORD GetFit(const Settings& settings) {
    const WORD wTarget = settings.pMain->wPrintSizeIndex;
    const DWORD dwFit = CDMConstraint(settings.pPrinterData).GetPageScaling(settings, wTarget, nullptr, nullptr, FALSE);
    return dwFit == 100 && IsReducedToA4(settings) ? GetFitFromA4(settings) : dwFit;
}

HRESULT WritePageImageableSize(CApiPrinterData* pPrinterData, QzPTXMLHandler& document, DEVMODEW* pDevMode) {
    const Settings settings(pPrinterData, pDevMode);
    if (!pPrinterData || !settings.pMain) return S_FALSE;
    UseLocalePaper(settings);
    const MD_PAPERSIZE* pPaper = IsCustomPaper(settings) ? nullptr : GetModelPaper(pPrinterData, settings.pMain->wPaperSizeIndex);
    const PaperExtent margins = pPaper ? GetMargins(settings, *pPaper) : PaperExtent{CUSTOM_MARGIN, CUSTOM_MARGIN};
    PaperExtent page = pPaper ? GetExtent(*pPaper) : GetCustomExtent(settings);
    if (!page) return S_FALSE;
    if (pDevMode->dmOrientation == DMORIENT_LANDSCAPE) std::swap(page.lWidth, page.lLength);

    ElementPtr pSize, pArea;
    HRESULT hr = document.WriteProperty(nullptr, Psk(u"PageImageableSize"), {}, nullptr, pSize.Out());
    const auto write = [&](const ElementPtr& pParent, const WCHAR* szName, LONG lValue) {
        if (SUCCEEDED(hr)) hr = document.WriteProperty(pParent.Get(), Psk(szName), lValue);
    };
    write(pSize, u"ImageableSizeWidth", page.lWidth);
    write(pSize, u"ImageableSizeHeight", page.lLength);
    if (SUCCEEDED(hr)) hr = document.WriteProperty(pSize.Get(), Psk(u"ImageableArea"), {}, nullptr, pArea.Out());
    write(pArea, u"OriginWidth", margins.lWidth);
    write(pArea, u"OriginHeight", margins.lLength);
    write(pArea, u"ExtentWidth", page.lWidth - 2 * margins.lWidth);
    write(pArea, u"ExtentHeight", page.lLength - 2 * margins.lLength);
    return hr;
}
