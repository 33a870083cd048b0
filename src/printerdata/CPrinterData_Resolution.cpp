#include <algorithm>
#include "api/ModelIds.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "settings/Resolution.h"

namespace {
constexpr SHORT FALLBACK_DPI = 300;

bool IsSameResolution(WORD wListed, WORD wCode) { return wListed == wCode || (wCode == RES_600 && wListed == RES_600_FINE); }

bool OffersResolution(const MD_PDLRESOLUTION& pdl, WORD wCode) {
    const SIZE_T nCodes = std::min<SIZE_T>(pdl.NumRes, std::size(pdl.RangeRes));
    for (SIZE_T i = 0; i < nCodes; ++i)
        if (IsSameResolution(pdl.RangeRes[i], wCode)) return true;
    return false;
}

bool IsQualityModeFor(const PD_MAIN& main, const MD_PDLRESOLUTION& pdl, WORD wCode, DWORD dwDpi) {
    switch (main.nQualityMode) {
        case QUALITY_HIGH:
            return IsSameResolution(pdl.DefResHighQua, wCode);
        case QUALITY_STANDARD:
            return IsSameResolution(pdl.DefResProof, wCode);
        case QUALITY_DRAFT:
            return IsSameResolution(pdl.DefResDraft, wCode);
        case QUALITY_CUSTOM:
            return main.dwCustomQualityResolution == dwDpi;
        default:
            return false;
    }
}

QualityMode ChooseQualityMode(const MD_PDLRESOLUTION& pdl, WORD wCode) {
    const auto offers = [&](QualityMode mode) { return pdl.MaskPrintQua >> mode & 1; };
    if (pdl.DefResHighQua == wCode && offers(QUALITY_HIGH)) return QUALITY_HIGH;
    if (pdl.DefResProof == wCode && offers(QUALITY_STANDARD)) return QUALITY_STANDARD;
    return QUALITY_CUSTOM;
}

// The resolution of the current device mode, in both text widths as far as they exist.
class CCurrentResolution {
public:
    CCurrentResolution(DEVMODEW* pWide, DEVMODEA* pNarrow) : m_pWide(pWide), m_pNarrow(pNarrow) {}
    SHORT GetX() const { return m_pWide ? m_pWide->dmPrintQuality : m_pNarrow->dmPrintQuality; }
    SHORT GetY() const { return m_pWide ? m_pWide->dmYResolution : m_pNarrow->dmYResolution; }
    void Set(SHORT nX, SHORT nY) {
        if (m_pWide) Set(*m_pWide, nX, nY);
        if (m_pNarrow) Set(*m_pNarrow, nX, nY);
    }
    bool Set(const MD_RECORD* pRecord) {
        const auto* pResolution = AsRecord<MD_RESOLUTION>(pRecord);
        if (pResolution) Set(pResolution->ResolutionX, pResolution->ResolutionY);
        return pResolution;
    }

private:
    template<class DevMode>
    static void Set(DevMode& devMode, SHORT nX, SHORT nY) {
        devMode.dmPrintQuality = nX;
        devMode.dmYResolution = nY;
    }

    DEVMODEW* m_pWide;
    DEVMODEA* m_pNarrow;
};

void LimitToPDL(CCurrentResolution& resolution, WORD wPDL, PD_MAIN* pMain) {
    const SHORT nDpi = static_cast<SHORT>(GetPrintedDpi(wPDL, resolution.GetX()));
    if (nDpi != resolution.GetX() || wPDL == PDL_PDF) resolution.Set(nDpi, nDpi);
    if (wPDL == PDL_PDF) pMain->Fine.bFineMode = 0;
}

// The record of the same resolution, else the first one with the same dots across.
const MD_RESOLUTION* FindResolution(CPrinterData& printerData, SHORT nX, SHORT nY) {
    const MD_RESOLUTION* pSameWidth = nullptr;
    for (DWORD i = 0, nRecords = printerData.GetModelRecordCount(MD_KIND_RESOLUTION); i < nRecords; ++i) {
        const auto* pRecord = GetRecord<MD_RESOLUTION>(printerData, i);
        if (!pRecord || pRecord->ResolutionX != nX) continue;
        if (pRecord->ResolutionY == nY) return pRecord;
        if (!pSameWidth) pSameWidth = pRecord;
    }
    return pSameWidth;
}

bool MatchModel(CPrinterData& printerData, const MD_BASE* pBase, const PRINTER_SETUP* pSetup, PD_MAIN* pMain,
                CCurrentResolution& resolution) {
    if (!pBase || !pMain) return false;
    if (resolution.GetX() < 1 || resolution.GetY() < 1) {
        pMain->wResolutionIndex = GetQualityResolution(*pBase, resolution.GetX(), pMain->wResolutionIndex);
        if (!resolution.Set(printerData.GetCurrentResolutionRecord())) return false;
        if (pSetup) LimitToPDL(resolution, pSetup->bPdlID, pMain);
        return true;
    }
    if (!pSetup) return false;
    LimitToPDL(resolution, pSetup->bPdlID, pMain);
    const MD_RESOLUTION* pRecord = FindResolution(printerData, resolution.GetX(), resolution.GetY());
    pMain->wResolutionIndex = pRecord ? pRecord->Header.Index : pBase->ResIndexDefault;
    if (!pRecord) return resolution.Set(printerData.GetCurrentResolutionRecord());
    const bool bExact = pRecord->ResolutionY == resolution.GetY();
    resolution.Set(&pRecord->Header);
    if (bExact) printerData.SyncPrintQualityMode();
    return true;
}
}

BOOL CPrinterData::ValidateResolution() {
    if (!m_pDevmode && m_abDevModeA.empty()) return FALSE;
    const MD_BASE* pBase = GetModelHeader();
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    PD_MAIN* pMain = GetMainPrivateData();
    CCurrentResolution resolution(m_pDevmode, m_abDevModeA.empty() ? nullptr : reinterpret_cast<DEVMODEA*>(m_abDevModeA.data()));

    if (!MatchModel(*this, pBase, pSetup, pMain, resolution)) {
        resolution.Set(FALLBACK_DPI, FALLBACK_DPI);
        return FALSE;
    }
    GetSourceMediaSize();
    return TRUE;
}

// Keeps the quality mode that the user sees in step with a resolution that was set by itself.
void CPrinterData::SyncPrintQualityMode() {
    static constexpr struct {
        SHORT nDpi;
        ResolutionCode code;
    } CODES[] = {{1200, RES_1200}, {600, RES_600}, {300, RES_300}};

    if (!m_pDevmode || m_pDevmode->dmPrintQuality != m_pDevmode->dmYResolution) return;
    const SHORT nDpi = m_pDevmode->dmPrintQuality;
    const auto* pCode = std::ranges::find(CODES, nDpi, [](const auto& entry) { return entry.nDpi; });
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    CPrinterCommonData* pCommonData = GetPrinterCommonData();
    PD_MAIN* pMain = GetMainPrivateData();
    if (pCode == std::end(CODES) || !pSetup || !pCommonData || !pMain) return;

    const MD_PDLRESOLUTION* pPDL = pCommonData->GetPDLResolutionRecord(pSetup->bPdlID);
    if (!pPDL || !OffersResolution(*pPDL, pCode->code) || IsQualityModeFor(*pMain, *pPDL, pCode->code, nDpi)) return;
    pMain->nQualityMode = ChooseQualityMode(*pPDL, pCode->code);
    if (pMain->nQualityMode == QUALITY_CUSTOM) pMain->dwCustomQualityResolution = nDpi;
}
