#include <algorithm>
#include <cmath>
#include "common/Base64.h"
#include "constraint/CDMConstraint.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/TicketPaper.h"
#include "printticket/provider/WatermarkPlace.h"
#include "settings/PagesPerSheet.h"

namespace {

std::u16string NumberText(LONG lValue) {
    WCHAR szNumber[12];
    FormatW(szNumber, std::size(szNumber), u"%d", lValue);
    return szNumber;
}

HRESULT GetCustomLength(const Settings& settings, LONG PaperExtent::*pLength, std::u16string* pText) {
    if (!settings.pMain) return S_FALSE;
    if (!IsCustomPaper(settings)) return S_OK;
    const PaperExtent extent = GetCustomExtent(settings);
    if (!extent) return S_FALSE;
    *pText = NumberText(extent.*pLength);
    return S_OK;
}

bool IsScaled(const Settings& settings) { return settings.pMain->wPrintSizeScale != 100 || settings.pDevMode->dmScale != 100; }

HRESULT GetScalingOffset(const Settings& settings, FLOAT fPercent, int cPages, LONG SIZE::*pExtent, std::u16string* pText) {
    SIZE area = {};
    if (!settings.pPrinterData || !settings.pPrinterData->GetImageableSize(&area, 0, nullptr) || !std::isfinite(fPercent)) return S_FALSE;
    const double offset = fPercent / cPages * area.*pExtent * 0.01 + 0.5;
    *pText = NumberText(static_cast<LONG>(std::clamp(offset, -1e9, 1e9)));
    return S_OK;
}

// What is reduced to A4 is fitted from there to the paper in use.
DWORD GetScalingFromA4(const Settings& settings) {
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

HRESULT GetOrigin(const Settings& settings, Axis eAxis, std::u16string* pText) {
    if (!settings.pWatermark) return S_FALSE;
    if (settings.pWatermark->bWatermarkOn != 1) return S_OK;
    const std::optional<LONG> lOrigin = GetWatermarkOrigin(settings, eAxis);
    if (!lOrigin) return S_FALSE;
    *pText = NumberText(*lOrigin);
    return S_OK;
}

}   // namespace

HRESULT IQzDM2PT::InitPageMediaSizeMediaSizeWidth(std::u16string* pText) {
    return GetCustomLength(m_Settings, &PaperExtent::lWidth, pText);
}

HRESULT IQzDM2PT::InitPageMediaSizeMediaSizeHeight(std::u16string* pText) {
    return GetCustomLength(m_Settings, &PaperExtent::lLength, pText);
}

HRESULT IQzDM2PT::InitPageScalingOffsetWidth(std::u16string* pText) {
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) return S_OK;
    if (!m_Settings.pMain) return S_FALSE;
    if (!IsScaled(m_Settings)) return S_OK;
    return GetScalingOffset(m_Settings, m_Settings.pMain->fScaleOffsetX, GetNupGrid(m_Settings).cColumns, &SIZE::cx, pText);
}

HRESULT IQzDM2PT::InitPageScalingOffsetHeight(std::u16string* pText) {
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) return S_OK;
    if (!m_Settings.pMain) return S_FALSE;
    if (!IsScaled(m_Settings)) return S_OK;
    return GetScalingOffset(m_Settings, m_Settings.pMain->fScaleOffsetY, GetNupGrid(m_Settings).cRows, &SIZE::cy, pText);
}

HRESULT IQzDM2PT::InitPageScalingScale(std::u16string* pText) {
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) return S_OK;
    if (!m_Settings.pMain || !m_pPrinterData) return S_FALSE;
    if (!IsScaled(m_Settings)) return S_OK;
    const WORD wTarget = m_Settings.pMain->wPrintSizeIndex;
    DWORD dwFit = CDMConstraint(m_pPrinterData).GetPageScaling(m_Settings.pDevMode, wTarget, nullptr, nullptr, FALSE);
    if (dwFit == 100 && IsReducedToA4(m_Settings)) dwFit = GetScalingFromA4(m_Settings);
    *pText = NumberText(static_cast<LONG>(ULONGLONG{m_Settings.pMain->wPrintSizeScale} * dwFit / 100));
    return S_OK;
}

HRESULT IQzDM2PT::InitPageWatermarkOriginWidth(std::u16string* pText) { return GetOrigin(m_Settings, Axis::Across, pText); }
HRESULT IQzDM2PT::InitPageWatermarkOriginHeight(std::u16string* pText) { return GetOrigin(m_Settings, Axis::Down, pText); }

// The whole device mode, for settings that the schema has no words for.
HRESULT IQzDM2PT::InitPageDevmodeSnapshot(std::u16string* pText) {
    *pText = EncodeBase64({m_DevMode.data(), GetDevModeSize(m_Settings.pDevMode)});
    return S_OK;
}
