/*
 * Supplies the texts of the ticket's numeric parameters: custom paper size, scaling offsets and
 * scale, watermark origin, and the device mode as Base64. The methods for width and height share
 * one helper and differ only in the member or axis that they pass. S_OK with untouched text means
 * that the parameter doesn't apply to these settings; S_FALSE means that data needed for it are
 * missing.
 */
#include <algorithm>
#include <cmath>
#include "api/CApiPrinterData.h"
#include "common/Base64.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/TicketPaper.h"
#include "printticket/provider/WatermarkPlace.h"
#include "settings/PagesPerSheet.h"

namespace {

std::u16string NumberText(LONG lValue) {
    // Room for the longest LONG, -2147483648, which has 11 characters, and the terminator.
    WCHAR szNumber[12];
    FormatW(szNumber, std::size(szNumber), u"%d", lValue);
    return szNumber;
}

HRESULT GetCustomLength(const Settings& settings, LONG PaperExtent::*pLength, std::u16string* pText) {
    if (!settings.pMain) return S_FALSE;
    // Only custom paper has lengths to tell; pText stays as it is for the others.
    if (!IsCustomPaper(settings)) return S_OK;
    const PaperExtent extent = GetCustomExtent(settings);
    if (!extent) return S_FALSE;
    *pText = NumberText(extent.*pLength);
    return S_OK;
}

// Reads pMain unchecked, so callers test it first.
bool HasScaleToTell(const Settings& settings) { return settings.pMain->wPrintSizeScale != 100 || settings.pDevMode->dmScale != 100; }

constexpr double LARGEST_OFFSET = 1e6;   // as the capabilities tell; none is negative
HRESULT GetScalingOffset(const Settings& settings, FLOAT fPercent, int cPages, LONG SIZE::*pExtent, std::u16string* pText) {
    SIZE area = {};
    // A percentage that isn't finite has to stop here, since clamping doesn't turn a NaN into a
    // number.
    if (!settings.pPrinterData || !settings.pPrinterData->GetImageableSize(&area, 0, nullptr) || !std::isfinite(fPercent)) return S_FALSE;
    // The percentage is shared out among the pages in that direction, and 0.5 rounds to the
    // nearest unit. With 50 percent, 2 columns and an area 4000 wide it is 50 / 2 * 4000 * 0.01 +
    // 0.5 = 1000.5, which is cut to 1000. Clamping comes before the cast, as a double beyond the
    // range of LONG has no defined result.
    const double offset = fPercent / cPages * area.*pExtent * 0.01 + 0.5;
    *pText = NumberText(static_cast<LONG>(std::clamp(offset, 0.0, LARGEST_OFFSET)));
    return S_OK;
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
    if (!HasScaleToTell(m_Settings)) return S_OK;
    // Width goes with columns and cx, height below with rows and cy; the pairs have to stay
    // together.
    return GetScalingOffset(m_Settings, m_Settings.pMain->fScaleOffsetX, GetNupGrid(m_Settings).cColumns, &SIZE::cx, pText);
}

HRESULT IQzDM2PT::InitPageScalingOffsetHeight(std::u16string* pText) {
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) return S_OK;
    if (!m_Settings.pMain) return S_FALSE;
    if (!HasScaleToTell(m_Settings)) return S_OK;
    return GetScalingOffset(m_Settings, m_Settings.pMain->fScaleOffsetY, GetNupGrid(m_Settings).cRows, &SIZE::cy, pText);
}

HRESULT IQzDM2PT::InitPageScalingScale(std::u16string* pText) {
    if (!(m_Settings.pDevMode->dmFields & DM_SCALE)) return S_OK;
    if (!m_Settings.pMain || !m_pPrinterData) return S_FALSE;
    if (!HasScaleToTell(m_Settings)) return S_OK;
    *pText = NumberText(static_cast<LONG>(ULONGLONG{m_Settings.pMain->wPrintSizeScale} * GetFit(m_Settings) / 100));
    return S_OK;
}

HRESULT IQzDM2PT::InitPageWatermarkOriginWidth(std::u16string* pText) { return GetOrigin(m_Settings, Axis::Across, pText); }
HRESULT IQzDM2PT::InitPageWatermarkOriginHeight(std::u16string* pText) { return GetOrigin(m_Settings, Axis::Down, pText); }

// The whole device mode, for settings that the schema has no words for.
HRESULT IQzDM2PT::InitPageDevmodeSnapshot(std::u16string* pText) {
    *pText = EncodeBase64({m_DevMode.data(), GetDevModeSize(m_Settings.pDevMode)});
    return S_OK;
}
