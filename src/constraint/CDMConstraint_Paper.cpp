#include <algorithm>
#include "constraint/CDMConstraint.h"
#include "printerdata/CPrinterData.h"

namespace {

constexpr DWORD NOT_SCALED = 100, LARGEST_FIT = 0xFFF;   // percent; the largest that a device mode holds

DWORD GetFit(DWORD dwSource, DWORD dwDest) {
    if (!dwSource || !dwDest) return NOT_SCALED;   // nobody knows the size of one of them
    return static_cast<DWORD>(std::min<ULONGLONG>(ULONGLONG{dwDest} * 100 / dwSource, LARGEST_FIT));
}

struct LengthLimit {
    DWORD dwTenthsMM, dwMilliInch;
    bool IsReached(DWORD dwLength, DWORD dwUnit) const { return dwLength >= (IsMetricPaperUnit(dwUnit) ? dwTenthsMM : dwMilliInch); }
};

}   // namespace

// Listed papers are compared by their printable areas. As soon as a custom paper takes part, both are by their size.
DWORD CDMConstraint::GetPageScaling(DEVMODEW* pDevMode, DWORD dwPaperIndex, DWORD* pdwX, DWORD* pdwY, BYTE bPhysical) {
    DWORD dwX = 0, dwY = 0;
    if (const PD_MAIN* pMain = HasPrinter() ? FindMain(pDevMode) : nullptr) {
        const DWORD nPapers = m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
        const bool bBySize = bPhysical || pMain->wPaperSizeIndex >= nPapers || dwPaperIndex >= nPapers;
        PageSpan source = bBySize ? GetPaperSpan(pMain->wPaperSizeIndex) : GetPrintableSpan(pMain->wPaperSizeIndex);
        PageSpan dest = bBySize ? GetPaperSpan(dwPaperIndex) : GetPrintableSpan(dwPaperIndex);
        const bool bPortrait = pDevMode->dmOrientation == DMORIENT_PORTRAIT;
        dwX = bPortrait ? GetFit(source.dwPortX, dest.dwPortX) : GetFit(source.dwLandX, dest.dwLandX);
        dwY = bPortrait ? GetFit(source.dwPortY, dest.dwPortY) : GetFit(source.dwLandY, dest.dwLandY);
    }
    if (pdwX) *pdwX = dwX;
    if (pdwY) *pdwY = dwY;
    return std::min(dwX, dwY);
}

CDMConstraint::PageSpan CDMConstraint::GetPaperSpan(DWORD dwIndex) {
    const auto makeSpan = [](DWORD dwWidth, DWORD dwLength) { return PageSpan{dwWidth, dwLength, dwLength, dwWidth}; };
    const DWORD nPapers = m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
    if (dwIndex < nPapers) {
        const MD_PAPERSIZE* pPaper = GetPaper(static_cast<WORD>(dwIndex));
        return pPaper ? makeSpan(pPaper->PageSizeWidth, pPaper->PageSizeLength) : PageSpan{};
    }
    CUSTOM_PAPER_ENTRY custom;
    if (!ToPrinterData(m_pPrinterData)->GetCustomPaperEntry(dwIndex - nPapers, &custom)) return {};
    return makeSpan(GetPaperTenthsMM(custom.dwWidth, custom.dwUnit), GetPaperTenthsMM(custom.dwLength, custom.dwUnit));
}

CDMConstraint::PageSpan CDMConstraint::GetPrintableSpan(DWORD dwIndex) {
    const auto makeSpan = [](const auto& area) {
        return PageSpan{area.PrintablePortWidth, area.PrintablePortLength, area.PrintableLandWidth, area.PrintableLandLength};
    };
    const MD_PAPERSIZE* pPaper = GetPaper(static_cast<WORD>(dwIndex));
    if (!pPaper) return {};
    const MD_PAPERAREA* pArea = ToPrinterData(m_pPrinterData)->FindPaperArea(pPaper->ValueID, PdlForModelRecords(m_pSetup->bPdlID));
    return pArea ? makeSpan(*pArea) : makeSpan(*pPaper);
}

void CDMConstraint::UpdatePageScaling(DEVMODEW* pDevMode, PD_MAIN& main) {
    DWORD dwX = 0, dwY = 0;
    const DWORD dwFit = GetPageScaling(pDevMode, main.wPrintSizeIndex, &dwX, &dwY, FALSE);
    main.PrintSize.wFitX = dwX;
    main.PrintSize.wFitY = dwY;
    main.fScale = static_cast<float>(dwFit) * main.wPrintSizeScale / 10000;
    const auto getOffset = [=](DWORD dwOwnFit) {   // centres the page where it leaves room
        return dwOwnFit > dwFit ? (1 - static_cast<float>(dwFit) / static_cast<float>(dwOwnFit)) * 50 : 0;
    };
    main.fScaleOffsetX = getOffset(dwX);
    main.fScaleOffsetY = getOffset(dwY);
}

bool CDMConstraint::CheckLongPaper() {
    PD_MAIN* pMain = m_pPrinterData ? m_pPrinterData->GetMainPrivateData() : nullptr;
    if (!pMain || !m_pBase) return false;
    pMain->bLongPaper = !GetPaper(pMain->wPrintSizeIndex) && IsLongCustomPaper(*pMain);
    return pMain->bLongPaper;
}

bool CDMConstraint::IsLongCustomPaper(const PD_MAIN& main) {
    if (IsModelIn(GetModelId(m_pBase), {{3, 51, 52}, {3, 58, 59}, {3, 62, 65}, {3, 88, 89}}))
        return LengthLimit{4881, 19220}.IsReached(main.dwPrintCustomLength, main.PrintCustomUnit.nUnit);
    const LengthLimit limit = m_pBase->Flags2.A3_or_A4_Machine ? LengthLimit{4701, 18510} : LengthLimit{3561, 14020};
    return limit.IsReached(main.dwCustomLength, main.CustomUnit.nUnit);
}

bool CDMConstraint::IsSizeInRange(DWORD dwSourceIndex, DWORD dwWidth, DWORD dwLength, DWORD dwUnit) {
    if (!m_pBase || dwSourceIndex >= m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSOURCE)) return false;
    const MEDIASOURCE_TABLE_ENTRY source = GetPaperSource(static_cast<WORD>(dwSourceIndex));
    // Whole hundredths of an inch, as the limits are shown to users.
    const auto toUnit = [=](DWORD dwLimit) { return IsMetricPaperUnit(dwUnit) ? dwLimit : dwLimit * 100 / 254 * 10; };
    return toUnit(source.wMinLength) <= dwLength && dwLength <= toUnit(source.wMaxLength) && toUnit(source.wMinWidth) <= dwWidth &&
           dwWidth <= toUnit(source.wMaxWidth);
}
