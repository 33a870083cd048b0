/*
 * Finds the size of the paper that a document's settings name and brings the units of the
 * different sources to micrometres. Paper indexes run through the model's records first and then
 * through the stored custom papers, so the model's record count separates the two kinds. Where
 * several sources could know a custom size, they are asked in turn until one has a usable answer.
 */
#include "printerdata/DocumentPaper.h"
#include <algorithm>
#include <limits>
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "settings/SettingPapers.h"

// A size of the application's own; without its flag the public field is a left-over.
static bool HasFreeSize(const DEVMODEW& devMode) { return devMode.dmFields & DM_PAPERSIZE && devMode.dmPaperSize == PAPER_CUSTOM; }

// A metric 2100 gives 210000, and 8500 thousandths of an inch give 215900; the 0.5 rounds, as the
// cast cuts off. The sum is done in double and capped, because a large DWORD would overflow a
// LONG: 4000000000 metric gives 2147483647.
LONG ToMicrometres(DWORD dwLength, bool bMetric) {
    const double length = bMetric ? dwLength * 100.0 : dwLength * 25.4 + 0.5;
    return static_cast<LONG>(std::min<double>(length, std::numeric_limits<LONG>::max()));
}

PaperExtent GetExtent(const MD_PAPERSIZE& paper) { return {paper.PageSizeWidth * 100, paper.PageSizeLength * 100}; }
PaperExtent GetExtent(const CUSTOM_PAPER_ENTRY& paper) {
    const bool bMetric = IsMetricPaperUnit(paper.dwUnit);
    return {ToMicrometres(paper.dwWidth, bMetric), ToMicrometres(paper.dwLength, bMetric)};
}

bool IsCustomPaper(const Settings& settings) {
    if (HasFreeSize(*settings.pDevMode)) return true;
    // Without the driver's own fields or the printer data the index can't be judged, and the paper
    // doesn't count as custom.
    return settings.pMain && settings.pPrinterData &&
           settings.pMain->wPaperSizeIndex >= settings.pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
}

// A free size stands in the public fields, a stored paper in its list; the driver's own fields know the last one of both.
PaperExtent GetCustomExtent(const Settings& settings) {
    const DEVMODEW& devMode = *settings.pDevMode;
    const PaperExtent given{devMode.dmPaperWidth * 100, devMode.dmPaperLength * 100};
    if (HasFreeSize(devMode) && given) return given;
    CUSTOM_PAPER_ENTRY entry;
    // Without a free size, IsCustomPaper is true only when pMain and pPrinterData are both set, so
    // they can be used here. With 40 model papers, index 45 is entry 5 of the stored list.
    if (!HasFreeSize(devMode) && IsCustomPaper(settings)) {
        const DWORD dwPapers = settings.pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
        if (ToPrinterData(settings.pPrinterData)->GetCustomPaperEntry(settings.pMain->wPaperSizeIndex - dwPapers, &entry))
            return GetExtent(entry);
    }
    if (!settings.pMain) return given;
    const bool bMetric = settings.pMain->CustomUnit.nUnit == PAPERUNIT_TENTH_MM;
    const DWORD dwWidth = settings.pMain->dwCustomWidth, dwLength = settings.pMain->dwCustomLength;
    // Both sides must be known; a single one is no size. Otherwise the public fields are the last
    // resort, even if they are empty.
    return dwWidth && dwLength ? PaperExtent{ToMicrometres(dwWidth, bMetric), ToMicrometres(dwLength, bMetric)} : given;
}

const MD_PAPERSIZE* GetModelPaper(CApiPrinterData* pPrinterData, DWORD dwIndex) {
    if (!pPrinterData || dwIndex >= pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE)) return nullptr;
    return GetRecord<MD_PAPERSIZE>(*pPrinterData, dwIndex);
}

// The offset counts on both sides: a width of 2100 with an offset of 50 leaves 200000.
PaperExtent GetPrintableArea(const MD_PAPERSIZE& paper) {
    return {(paper.PageSizeWidth - 2 * paper.PageOffsetPortX) * 100, (paper.PageSizeLength - 2 * paper.PageOffsetPortY) * 100};
}

PaperExtent GetPrintSizeArea(const Settings& settings) {
    if (!settings.pMain) return {};
    const SettingPaper paper = GetPrintedPaper(settings);
    if (paper.pOfModel) return GetPrintableArea(*paper.pOfModel);
    // A paper smaller than its two margins gives a negative side, which PaperExtent takes for
    // empty.
    return {paper.size.cx * 100 - 2 * CUSTOM_MARGIN, paper.size.cy * 100 - 2 * CUSTOM_MARGIN};
}

bool IsReducedToA4(const Settings& settings) {
    // An unknown model doesn't count as a small printer; then only the forced print size can lead
    // to a reduction.
    const bool bSmallPrinter = settings.pModel && !settings.pModel->Flags2.A3_or_A4_Machine;
    const bool bForced = settings.pMain && settings.pMain->Qvpm.Force.bForcePrintSize;
    return (bSmallPrinter || bForced) && IsOneOf(settings.pDevMode->dmPaperSize, PAPER_STOCK_FORM, PAPER_A3, PAPER_B4);
}
