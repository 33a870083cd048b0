/*
 * Works out how far a page is scaled to fit its paper and whether custom sizes are long or within
 * a source's limits. UpdatePageScaling stores what GetPageScaling computes for the print size, and
 * CheckLongPaper records its answer in the printer's current device mode. Lengths are compared in
 * tenths of a millimetre or thousandths of an inch, depending on the unit.
 */
#include <algorithm>
#include "constraint/CDMConstraint.h"
#include "printerdata/CPrinterData.h"
#include "settings/SettingPapers.h"

namespace {

constexpr DWORD LARGEST_FIT = 0xFFF;   // percent that a device mode can hold

struct LengthLimit {
    // The same limit in both units, so that no rounding moves it: 488.1 mm stands beside 19.22
    // inches. Reaching it exactly counts.
    DWORD dwTenthsMM, dwMilliInch;
    bool IsReached(DWORD dwLength, DWORD dwUnit) const { return dwLength >= (IsMetricPaperUnit(dwUnit) ? dwTenthsMM : dwMilliInch); }
};

}   // namespace

// Returns the smaller of the two fits, so the whole page goes on the sheet. Either pointer may be
// null, and without rules for the settings all results are 0.
DWORD CDMConstraint::GetPageScaling(const Settings& settings, DWORD dwPaperIndex, DWORD* pdwX, DWORD* pdwY, BYTE bPhysical) {
    DWORD dwX = 0, dwY = 0;
    if (HasRulesFor(settings))
        ToPrinterData(m_pPrinterData)->GetPrintSizeScale(settings.pDevMode, static_cast<WORD>(dwPaperIndex), &dwX, &dwY, bPhysical);
    dwX = std::min(dwX, LARGEST_FIT);
    dwY = std::min(dwY, LARGEST_FIT);
    if (pdwX) *pdwX = dwX;
    if (pdwY) *pdwY = dwY;
    return std::min(dwX, dwY);
}

void CDMConstraint::UpdatePageScaling(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    DWORD dwX = 0, dwY = 0;
    const DWORD dwFit = GetPageScaling(settings, main.wPrintSizeIndex, &dwX, &dwY, FALSE);
    main.PrintSize.wFitX = dwX;
    main.PrintSize.wFitY = dwY;
    main.wFitScale = static_cast<WORD>(dwFit);
    // Both factors are percentages: a fit of 50 with a scale of 80 gives 0.4.
    main.fScale = static_cast<float>(dwFit) * main.wPrintSizeScale / 10000;
    const auto getOffset = [=](DWORD dwOwnFit) {   // centres the page where it leaves room
        // With fits of 100 and 50 the roomier direction gets 25 and the tighter one 0. The
        // comparison also keeps a zero fit out of the division.
        return dwOwnFit > dwFit ? (1 - static_cast<float>(dwFit) / static_cast<float>(dwOwnFit)) * 50 : 0;
    };
    main.fScaleOffsetX = getOffset(dwX);
    main.fScaleOffsetY = getOffset(dwY);
}

bool CDMConstraint::CheckLongPaper() {
    const Settings current(m_pPrinterData, m_pPrinterData ? m_pPrinterData->GetDevModeW() : nullptr);
    if (!m_pBase || !current.pMain) return false;
    current.pMain->bLongPaper = !GetJudgedPaper(current) && IsLongCustomPaper(current);
    return current.pMain->bLongPaper;
}

bool CDMConstraint::IsLongCustomPaper(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    // These models measure the print custom length, all others the custom length of the paper.
    if (IsModelIn(GetModelId(m_pBase), {{3, 51, 52}, {3, 58, 59}, {3, 62, 65}, {3, 88, 89}}))
        return LengthLimit{4881, 19220}.IsReached(main.dwPrintCustomLength, main.PrintCustomUnit.nUnit);
    const LengthLimit limit = m_pBase->Flags2.A3_or_A4_Machine ? LengthLimit{4701, 18510} : LengthLimit{3561, 14020};
    return limit.IsReached(main.dwCustomLength, main.CustomUnit.nUnit);
}

bool CDMConstraint::IsSizeInRange(DWORD dwSourceIndex, DWORD dwWidth, DWORD dwLength, DWORD dwUnit) {
    // The index is checked against the record count before the source is fetched.
    if (!m_pBase || dwSourceIndex >= m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSOURCE)) return false;
    const MEDIASOURCE_TABLE_ENTRY source = GetPaperSource(static_cast<WORD>(dwSourceIndex));
    // Whole hundredths of an inch, as the limits are shown to users.
    const auto toUnit = [=](DWORD dwLimit) { return IsMetricPaperUnit(dwUnit) ? dwLimit : dwLimit * 100 / 254 * 10; };
    // The bounds are inclusive. In inches a limit of 2970 becomes 1169 hundredths and then 11690,
    // with the remainder dropped.
    return toUnit(source.wMinLength) <= dwLength && dwLength <= toUnit(source.wMaxLength) && toUnit(source.wMinWidth) <= dwWidth &&
           dwWidth <= toUnit(source.wMaxWidth);
}
