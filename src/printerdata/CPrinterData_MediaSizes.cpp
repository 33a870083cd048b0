/*
 * Works out the record and printable area of the document's paper and of the paper printed on, and
 * the scale between them. An index below the model's paper count means a model paper, and one from
 * there on a stored custom paper. Either way Publish puts the result both in a record owned by the
 * object and in the main private block. GetPrintSizeScale compares two papers without publishing
 * anything. The stored custom papers are read anew for each request.
 */
#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "common/DebugLog.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "settings/SettingPapers.h"

namespace {

constexpr char FREE_PAPER_NAME[] = "OrvayCustom";   // its size stands in the main block alone

// A size with one side missing counts as no size at all, and callers then look for another source.
bool IsComplete(SIZE size) { return size.cx > 0 && size.cy > 0; }
SIZE Turn(SIZE size, bool bLandscape) { return bLandscape ? SIZE{size.cy, size.cx} : size; }

struct PAPER_MARGINS {
    WORD wOffset;   // 0.1 mm
    WORD wBoth;     // dots of 600 dpi
};

PAPER_MARGINS GetCustomPaperMargins(const MD_BASE* pBase, WORD wPDL) {
    // Tested before the printer language, because a borderless model has no margins in any of
    // them.
    if (IsBorderlessCustomModel(pBase)) return {0, 0};
    if (IsInPdlSet(PdlSet(PDL_PCLXL, PDL_MERROW), wPDL)) return {42, 200};
    if (IsInPdlSet(PdlSet(PDL_VPDL, PDL_PDF), wPDL)) return {42, 201};
    return {50, 236};
}

// Without the lower bound, a paper smaller than its margins would wrap round to a huge printable
// length.
constexpr WORD ClampToWord(LONGLONG llValue) { return static_cast<WORD>(std::clamp<LONGLONG>(llValue, 0, 0xFFFF)); }

// Builds a record with a zeroed header and ValueID, since no model paper stands behind it. For a
// width of 2100 at 600 dpi with margins {42, 200}, the printable width is 600 * 2100 / 254 = 4961
// dots less 200, so 4761. A width of 50 gives 118 - 200, which becomes 0.
MD_PAPERSIZE MakeCustomPaper(const MD_BASE* pBase, SIZE size, PAPER_MARGINS margins) {
    const auto getPrintable = [&](WORD wDotsPerInch, WORD wLength) {
        return ClampToWord(MulDiv(wDotsPerInch, wLength, 254) - MulDiv(margins.wBoth, wDotsPerInch, 600));
    };
    MD_PAPERSIZE paper{};
    paper.PageSizeWidth = ClampToWord(size.cx);
    paper.PageSizeLength = ClampToWord(size.cy);
    paper.PageOffsetPortX = paper.PageOffsetPortY = paper.PageOffsetLandX = paper.PageOffsetLandY = margins.wOffset;
    // Landscape swaps the two lengths: what is the width in portrait is the length there.
    paper.PrintablePortWidth = paper.PrintableLandLength = getPrintable(pBase->RefResolutionX, paper.PageSizeWidth);
    paper.PrintablePortLength = paper.PrintableLandWidth = getPrintable(pBase->RefResolutionY, paper.PageSizeLength);
    return paper;
}

void SetPrintableArea(MD_PAPERSIZE* pPaper, const MD_PAPERAREA& area) {
    pPaper->PageOffsetPortX = area.PageOffsetPortX;
    pPaper->PageOffsetPortY = area.PageOffsetPortY;
    pPaper->PrintablePortWidth = area.PrintablePortWidth;
    pPaper->PrintablePortLength = area.PrintablePortLength;
    pPaper->PageOffsetLandX = area.PageOffsetLandX;
    pPaper->PageOffsetLandY = area.PageOffsetLandY;
    pPaper->PrintableLandWidth = area.PrintableLandWidth;
    pPaper->PrintableLandLength = area.PrintableLandLength;
}

// Callers get the object's own record, and the rest of the driver reads the sizes in the main block.
MD_RECORD* Publish(const MD_PAPERSIZE& paper, std::unique_ptr<MD_PAPERSIZE>& pOwnPaper, PAPER_AREA* pArea) {
    // The record is allocated once and then overwritten, so a pointer handed out earlier stays
    // valid but shows the newest paper.
    if (!pOwnPaper) pOwnPaper = std::make_unique<MD_PAPERSIZE>();
    *pOwnPaper = paper;
    // Copies one run of bytes, so the fields of MD_PAPERSIZE from PageSizeWidth on must keep the
    // order and types of PAPER_AREA.
    std::memcpy(pArea, reinterpret_cast<const BYTE*>(&paper) + offsetof(MD_PAPERSIZE, PageSizeWidth), sizeof *pArea);
    return &pOwnPaper->Header;
}

}   // namespace

// ---- the papers of the settings -----------------------------------------------------------------------------------------------

MD_RECORD* CPrinterData::GetDestMediaSize() {
    DEVMODEW* pDevMode = GetDevModeW();
    PD_MAIN* pMain = GetMainPrivateData();
    if (!pDevMode || !pMain) return nullptr;
    // A free size is the size of the output too, unless the print size is locked; then
    // wPrintSizeIndex decides.
    const bool bFreeSize = pDevMode->dmPaperSize == DMPAPER_USER && !pMain->bPrintSizeLocked;
    const SIZE size = bFreeSize ? GetFreePaperSize(pDevMode) : SIZE{};
    const DWORD dwIndex = pMain->wPrintSizeIndex, dwPapers = GetModelRecordCount(MD_KIND_PAPERSIZE);
    // For a free size with a model index the subtraction wraps: 3 - 40 gives 4294967259. That is
    // past any stored paper, so the size handed over is the one used.
    if (dwIndex >= dwPapers || IsComplete(size)) return BuildCustomPaperSizeRecord(TRUE, size.cx, size.cy, dwIndex - dwPapers);
    return UseModelPaper(dwIndex, PdlForModelRecords(GetCurrentPDL()), m_pDestPaper, &pMain->DestPaper);
}

MD_RECORD* CPrinterData::GetSourceMediaSize() {
    DEVMODEW* pDevMode = GetDevModeW();
    PD_MAIN* pMain = GetMainPrivateData();
    if (!pDevMode || !pMain) return nullptr;
    const WORD wPDL = GetCurrentPDL();
    const DWORD dwPapers = GetModelRecordCount(MD_KIND_PAPERSIZE);

    // Stays empty when a model paper or a stored index is to decide.
    SIZE size = {};
    if (pDevMode->dmPaperSize == DMPAPER_USER) {
        size = GetFreePaperSize(pDevMode);
    } else if (pDevMode->dmPaperSize < PAPER_STORED_CUSTOM) {
        SelectModelPaper(pDevMode->dmPaperSize, pMain);
    } else {
        size = {pDevMode->dmPaperWidth, pDevMode->dmPaperLength};
        // An ID beyond the last custom place with no size of its own can't be resolved. The usual
        // paper replaces it, and the device mode is rewritten so that its ID and size agree again.
        const bool bNoSuchPaper = !IsComplete(size) && pDevMode->dmPaperSize >= PAPER_STORED_CUSTOM + int{MAX_CUSTOM_PAPERS};
        if (bNoSuchPaper || wPDL == PDL_PDF) {
            size = SetDefaultPaperSize(pDevMode);
            pDevMode->dmPaperSize = IsLetterLanguage(GetUILanguage()) ? DMPAPER_LETTER : DMPAPER_A4;
        } else {
            // Custom papers are numbered on from the model's: with 40 model papers, the third
            // custom ID gives index 42, and the call below turns it back into 42 - 40 = 2.
            pMain->wPaperSizeIndex = static_cast<WORD>(dwPapers + pDevMode->dmPaperSize - PAPER_STORED_CUSTOM);
        }
    }
    const DWORD dwIndex = pMain->wPaperSizeIndex;
    if (dwIndex >= dwPapers || IsComplete(size)) return BuildCustomPaperSizeRecord(FALSE, size.cx, size.cy, dwIndex - dwPapers);
    return UseModelPaper(dwIndex, wPDL, m_pSourcePaper, &pMain->SourcePaper);
}

WORD CPrinterData::GetCurrentPDL() {
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    return pSetup ? pSetup->bPdlID : WORD{PDL_PCLXL};
}

// Keeps the former paper when the model has none with the id.
void CPrinterData::SelectModelPaper(WORD wPaperID, PD_MAIN* pMain) {
    // Counts positions as GetModelRecord does, so the index stays valid for it even when that
    // leaves papers out. The first match wins, and a null record ends the search.
    for (WORD n = 0; const MD_RECORD* pRecord = GetModelRecord(MD_KIND_PAPERSIZE, n); ++n) {
        if (AsRecord<MD_PAPERSIZE>(pRecord)->ValueID != wPaperID) continue;
        pMain->wPaperSizeIndex = n;
        return;
    }
}

// The main block is dereferenced unchecked, so callers must have made sure that there is one.
SIZE CPrinterData::GetFreePaperSize(DEVMODEW* pDevMode) { return CompleteFreeSize(*this, *pDevMode, *GetMainPrivateData()); }

// Writes the usual size into the device mode as well; the caller still has to set the matching
// paper ID.
SIZE CPrinterData::SetDefaultPaperSize(DEVMODEW* pDevMode) {
    const SIZE size = GetUsualPaperSize(*this);
    pDevMode->dmPaperWidth = static_cast<SHORT>(size.cx);
    pDevMode->dmPaperLength = static_cast<SHORT>(size.cy);
    return size;
}

// ---- papers of the model --------------------------------------------------------------------------------------------------------

// A copy, so that the printable area of one printer language never stays in the model.
MD_RECORD* CPrinterData::UseModelPaper(DWORD dwIndex, WORD wPDL, std::unique_ptr<MD_PAPERSIZE>& pOwnPaper, PAPER_AREA* pArea) {
    const MD_RECORD* pRecord = GetModelRecord(MD_KIND_PAPERSIZE, static_cast<WORD>(dwIndex));
    if (!pRecord) return nullptr;
    MD_PAPERSIZE paper = *AsRecord<MD_PAPERSIZE>(pRecord);
    // Without an area for this language, the paper's own printable area stays.
    if (const MD_PAPERAREA* pPrintable = FindPaperArea(paper.ValueID, wPDL)) SetPrintableArea(&paper, *pPrintable);
    return Publish(paper, pOwnPaper, pArea);
}

const MD_PAPERAREA* CPrinterData::FindPaperArea(WORD wPaperID, WORD wPDL) {
    const MD_BASE* pBase = GetModelHeader();
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    // The setting makes PCL XL use another language's areas, provided the model allows it.
    if (wPDL == PDL_PCLXL && pBase && pBase->Flags3.CompatiblePrintArea && pSetup && pSetup->PclxlOptions.bPclxlPrintArea) wPDL = PDL_ZIVER;
    for (WORD n = 0; const MD_RECORD* pRecord = GetModelRecord(MD_KIND_PAPERAREA, n); ++n) {
        const auto* pArea = AsRecord<MD_PAPERAREA>(pRecord);
        if (pArea->PDLID == wPDL && pArea->ValueID == wPaperID) return pArea;
    }
    return nullptr;
}

// ---- from the document's paper to the one that is printed on ---------------------------------------------------------------------

DWORD CPrinterData::GetPrintSizeScale(WORD wPaperIndex, DWORD* pdwScaleX, DWORD* pdwScaleY, BYTE bWholePaper) {
    return GetPrintSizeScale(GetDevModeW(), wPaperIndex, pdwScaleX, pdwScaleY, bWholePaper);
}

DWORD CPrinterData::GetPrintSizeScale(DEVMODEW* pDevMode, WORD wPaperIndex, DWORD* pdwScaleX, DWORD* pdwScaleY, BYTE bWholePaper) {
    *pdwScaleX = *pdwScaleY = 0;
    const PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    // The setup is tested here for GetPaperExtent too, which reads it without a check.
    if (!pDevMode || !pMain || !ViewPrinterSetup()) return 0;
    const DWORD dwPapers = GetModelRecordCount(MD_KIND_PAPERSIZE);
    const bool bFreeSize = pDevMode->dmPaperSize == DMPAPER_USER && pMain->bPrintSizeLocked;   // otherwise it is printed as it is
    // One custom paper on either side makes both be measured whole. Otherwise tenths of a
    // millimetre would be divided by dots.
    const bool bCustom = bFreeSize || pMain->wPaperSizeIndex >= dwPapers || wPaperIndex >= dwPapers;
    const bool bWhole = bWholePaper || bCustom;   // custom papers have no area
    const bool bLandscape = pDevMode->dmOrientation == DMORIENT_LANDSCAPE;
    const SIZE from = bFreeSize ? Turn({pDevMode->dmPaperWidth, pDevMode->dmPaperLength}, bLandscape)
                                : GetPaperExtent(pMain->wPaperSizeIndex, bWhole, bLandscape);
    const SIZE to = GetPaperExtent(wPaperIndex, bWhole, bLandscape);
    // An unknown size on either side gives 100 percent and avoids dividing by zero.
    const bool bKnown = IsComplete(from) && IsComplete(to);
    *pdwScaleX = bKnown ? to.cx * 100 / from.cx : 100;
    *pdwScaleY = bKnown ? to.cy * 100 / from.cy : 100;
    // The smaller factor makes the page fit both ways. From 2159 x 2794 to 2100 x 2970, measured
    // whole, the factors are 97 and 106, rounded down, and the answer is 97.
    return std::min(*pdwScaleX, *pdwScaleY);
}

// The whole paper in 0.1 mm, else its printable area in dots.
SIZE CPrinterData::GetPaperExtent(DWORD dwIndex, bool bWhole, bool bLandscape) {
    const DWORD dwPapers = GetModelRecordCount(MD_KIND_PAPERSIZE);
    CUSTOM_PAPER_ENTRY custom = {};
    // A custom paper that is no longer stored gives an empty size, which the caller takes as
    // unknown.
    if (dwIndex >= dwPapers) return GetCustomPaperEntry(dwIndex - dwPapers, &custom) ? Turn(GetStoredSize(custom), bLandscape) : SIZE{};
    const MD_RECORD* pRecord = GetModelRecord(MD_KIND_PAPERSIZE, static_cast<WORD>(dwIndex));
    if (!pRecord) return {};
    MD_PAPERSIZE paper = *AsRecord<MD_PAPERSIZE>(pRecord);
    if (bWhole) return Turn({paper.PageSizeWidth, paper.PageSizeLength}, bLandscape);
    if (const MD_PAPERAREA* pArea = FindPaperArea(paper.ValueID, PdlForModelRecords(ViewPrinterSetup()->bPdlID)))
        SetPrintableArea(&paper, *pArea);
    // The record has separate landscape figures, so these are picked rather than turned.
    return bLandscape ? SIZE{paper.PrintableLandWidth, paper.PrintableLandLength}
                      : SIZE{paper.PrintablePortWidth, paper.PrintablePortLength};
}

// ---- custom papers ----------------------------------------------------------------------------------------------------------------

MD_RECORD* CPrinterData::BuildCustomPaperSizeRecord(DWORD dwDestination, DWORD dwWidth, DWORD dwLength, DWORD dwCustomIndex) {
    const MD_BASE* pBase = GetModelHeader();
    const DEVMODEW* pDevMode = GetDevModeW();
    PD_MAIN* pMain = GetMainPrivateData();
    if (!pBase || !pDevMode || !pMain) return nullptr;
    if (!GetCurrentResolutionRecord()) {
        // An index that finds no record is replaced by the model's default, and the change stays
        // in the main block.
        pMain->wResolutionIndex = pBase->ResIndexDefault;
        if (!GetCurrentResolutionRecord()) return nullptr;
    }
    const auto publish = [&](SIZE size, PAPER_MARGINS margins) {
        const MD_PAPERSIZE paper = MakeCustomPaper(pBase, size, margins);
        return dwDestination ? Publish(paper, m_pDestPaper, &pMain->DestPaper) : Publish(paper, m_pSourcePaper, &pMain->SourcePaper);
    };
    // Comparing at most 32 characters keeps the test inside the array even if the name fills it
    // without an end.
    const auto isFreePaper = [](const char(&szName)[32]) { return std::strncmp(szName, FREE_PAPER_NAME, std::size(szName)) == 0; };
    const PAPER_MARGINS pclxlMargins = {42, 200};
    // The output's own free paper comes first; without one, the document's free paper serves both.
    if (dwDestination && isFreePaper(pMain->szPrintCustomName))
        return publish({ClampToWord(pMain->dwPrintCustomWidth), ClampToWord(pMain->dwPrintCustomLength)}, pclxlMargins);
    if (isFreePaper(pMain->szCustomName))
        return publish({ClampToWord(pMain->dwCustomWidth), ClampToWord(pMain->dwCustomLength)}, pclxlMargins);

    SIZE size = {ClampToWord(dwWidth), ClampToWord(dwLength)};
    const std::vector<CUSTOM_PAPER_ENTRY> papers = ReadCustomPapers();
    const bool bUserSize = IsComplete(size) && pDevMode->dmPaperSize == DMPAPER_USER;
    // Index papers.size() is one past the last entry and stands for the usual paper: with three
    // stored papers, index 3 takes it. A complete size typed in by the user is left alone.
    if (!bUserSize && (papers.empty() || dwCustomIndex == papers.size())) size = GetUsualPaperSize(*this);
    const bool bStored = pDevMode->dmPaperSize >= PAPER_STORED_CUSTOM;   // what the device mode says may be the former paper's
    // With three stored papers, index 1 takes the second one's size. Index 7 matches nothing, so
    // the size passed in stays, and without one the result is null.
    if (dwCustomIndex < papers.size() && (bStored || !IsComplete(size))) size = GetStoredSize(papers[dwCustomIndex]);
    if (!IsComplete(size)) return nullptr;
    return publish(size, GetCustomPaperMargins(pBase, GetCurrentPDL()));
}

// A failed read looks like an empty list here; ReadStoredPapers tells the two apart.
std::vector<CUSTOM_PAPER_ENTRY> CPrinterData::ReadCustomPapers() { return ReadStoredPapers().value_or(StoredPapers()).papers; }

// Count and papers always come from the same place.
std::optional<StoredPapers> CPrinterData::ReadStoredPapers() {
    constexpr char COUNT[] = "ZqCPSCount";
    // On a client the user's count wins as soon as it exists, even if it is 0 or can't be read;
    // the printer's papers are then not consulted.
    const StoredValue countOfUser = IsThisClient() ? ReadUserValue(COUNT) : StoredValue::Absent();
    const bool bOfUser = !countOfUser.IsAbsent();
    const std::optional<DWORD> count = (bOfUser ? countOfUser : ReadPrinterValue(COUNT)).Get<DWORD>();
    // A count of 0 is a valid empty list, so the data aren't read and can't make it fail.
    const std::optional<Bytes> stored = count.value_or(0) ? ReadSetting("ZqCPSData", bOfUser).Take() : Bytes();
    if (!count || !stored) return {};
    // Takes the smaller of the count and the whole entries present: a count of 5 with data for
    // three and a half papers gives 3.
    std::vector<CUSTOM_PAPER_ENTRY> papers(std::min<SIZE_T>(*count, stored->size() / sizeof(CUSTOM_PAPER_ENTRY)));
    if (!papers.empty()) std::memcpy(papers.data(), stored->data(), papers.size() * sizeof papers[0]);
    return StoredPapers{std::move(papers), bOfUser};
}

BOOL CPrinterData::GetCustomPaperEntry(DWORD dwCustomIndex, CUSTOM_PAPER_ENTRY* pEntry) {
    const std::vector<CUSTOM_PAPER_ENTRY> papers = ReadCustomPapers();
    // On failure *pEntry is left untouched.
    if (!pEntry || dwCustomIndex >= papers.size()) return FALSE;
    *pEntry = papers[dwCustomIndex];
    return TRUE;
}
