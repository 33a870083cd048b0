// Papers, copies and how the pages lie on their sheets.
#include <algorithm>
#include <climits>
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "options/CDriverControl.h"
#include "options/ExtraSheetOptions.h"
#include "options/PossibleSettings.h"
#include "settings/FinishingFields.h"
#include "settings/LayoutFields.h"
#include "settings/ListPositions.h"
#include "settings/PrintSize.h"

namespace {

// ---- papers --------------------------------------------------------------------------------------------------------------------
bool IsStoredPaper(const OptionCall& call, DWORD dwPaperID) {
    return dwPaperID >= PAPER_STORED_CUSTOM && dwPaperID - PAPER_STORED_CUSTOM < call.printer.ReadCustomPapers().size();
}

// Papers of other ids have their own size: the caller's record may end behind the id, in both directions.
OptionResult SetPageSize(const OptionCall& call, const PAGE_SIZE_OPTION* pValue) {
    DEVMODEW& devMode = call.devMode;
    const DWORD dwPaperID = pValue->dwPaperID;
    const bool bOwnSize = dwPaperID == PAPER_CUSTOM;
    const LONG lLength = bOwnSize ? LONG{pValue->lLength} : 0, lWidth = bOwnSize ? LONG{pValue->lWidth} : 0;
    if (bOwnSize && (std::min(lLength, lWidth) < 1 || std::max(lLength, lWidth) > SHRT_MAX)) return REFUSED_SILENTLY;
    if (dwPaperID >= PAPER_STORED_CUSTOM && !IsStoredPaper(call, dwPaperID)) return REFUSED_SILENTLY;
    devMode.dmFields &= ~(DM_PAPERLENGTH | DM_PAPERWIDTH);
    if (bOwnSize) devMode.dmFields |= DM_PAPERLENGTH | DM_PAPERWIDTH;
    devMode.dmPaperLength = static_cast<SHORT>(lLength);
    devMode.dmPaperWidth = static_cast<SHORT>(lWidth);
    devMode.dmPaperSize = static_cast<SHORT>(dwPaperID);
    return DONE;
}

OptionResult GetPageSize(const OptionCall& call, PAGE_SIZE_OPTION* pValue) {
    pValue->dwPaperID = static_cast<WORD>(call.devMode.dmPaperSize);
    if (pValue->dwPaperID != PAPER_CUSTOM) return DONE;
    pValue->lLength = call.devMode.dmPaperLength;
    pValue->lWidth = call.devMode.dmPaperWidth;
    return DONE;
}

// The stored papers follow those of the model.
OptionResult SetPrintSize(const OptionCall& call, DWORD dwPaperID) {
    if (!dwPaperID) {
        UseDocumentPaper(call.main);
        return DONE;
    }
    const CMDXData& model = call.control.GetModel();
    DWORD dwIndex = dwPaperID - PAPER_STORED_CUSTOM + static_cast<DWORD>(model.GetRecords(MD_KIND_PAPERSIZE).size());
    if (dwPaperID < PAPER_STORED_CUSTOM) {
        const MD_PAPERSIZE* pPaper = model.FindPaperSizeById(static_cast<WORD>(dwPaperID));
        if (!pPaper || pPaper->PageSizeWidth > model.GetMaxCustomWidth() || pPaper->PageSizeLength > model.GetMaxCustomLength())
            return REFUSED_SILENTLY;
        dwIndex = pPaper->Header.Index;
    } else if (!IsStoredPaper(call, dwPaperID)) {
        return REFUSED_SILENTLY;
    }
    ChoosePrintSize(call.main, static_cast<WORD>(dwIndex));
    return DONE;
}

OptionResult GetPrintSize(const OptionCall& call, DWORD& dwPaperID) {
    dwPaperID = GetChosenPrintSize(call.printer, call.main);
    return dwPaperID == NO_ID ? OPTERR_NO_HEADER : DONE;
}

OptionResult SetMediaType(const OptionCall& call, DWORD dwMediaType) {
    const std::optional<WORD> wIndex = FindRecordById<MD_MEDIATYPE>(call.printer, dwMediaType);
    if (!wIndex) return REFUSED_SILENTLY;
    call.main.wMediaTypeIndex = *wIndex;
    call.devMode.dmMediaType = dwMediaType;
    call.devMode.dmFields |= DM_MEDIATYPE;
    return DONE;
}
OptionResult GetMediaType(const OptionCall& call, DWORD& dwMediaType) {
    dwMediaType = call.devMode.dmMediaType;
    return DONE;
}

// ---- public fields that say by a flag that they were set ---------------------------------------------------------------------------
#define MARKED_FIELD(member, flag)                                                                \
    SettingField {                                                                                \
        HasDevMode, [](const Settings& settings) -> double { return settings.pDevMode->member; }, \
            [](const Settings& settings, double value) {                                          \
                settings.pDevMode->member = ToMember<SHORT>(value);                               \
                settings.pDevMode->dmFields |= flag;                                              \
            }                                                                                     \
    }
constexpr SettingField COPIES = {
    HasDevMode,
    [](const Settings& settings) -> double { return settings.pDevMode->dmFields & DM_COPIES ? settings.pDevMode->dmCopies : 1; },
    MARKED_FIELD(dmCopies, DM_COPIES).set};

// ---- several pages on a sheet, one page on several ---------------------------------------------------------------------------------
void ResetGutter(PD_MAIN& main) {
    main.dGutter = main.dGutterY = 0;
    main.PrintFlags.bNoScaleToFit = 0;
}

OptionResult SetNUP(const OptionCall& call, const NUP_OPTION& value) {
    PD_MAIN& main = call.main;
    const WORD wPageOrder = static_cast<WORD>(value.dwPageOrder);
    if (!IsPagesPerSheet(value.dwPagesPerSheet) || wPageOrder > NUP_ORDER_AUTOMATIC) return REFUSED_SILENTLY;
    ChoosePagesPerSheet(main, static_cast<WORD>(value.dwPagesPerSheet), {value.bBorder != 0, wPageOrder}, NUP_WORD_OF_OPTIONS);
    EndPoster(call.settings);
    RecalcJobBuffered(main);
    return DONE;
}
OptionResult GetNUP(const OptionCall& call, NUP_OPTION& value) {
    value = {call.main.wPagesPerSheet, call.main.Nup.bBorder, call.main.wNupPageOrder};
    return DONE;
}

constexpr SettingField SCALING = {HasMain, setting::ZOOM.get,   // without what fits the page to another paper
                                  [](const Settings& settings, double value) {
                                      setting::ZOOM.set(settings, value);
                                      settings.pMain->fScale = static_cast<FLOAT>(value / 100);
                                      EndPoster(settings);
                                  }};

OptionResult SetDuplex(const OptionCall& call, DWORD dwDuplex) {
    PD_MAIN& main = call.main;
    if (dwDuplex < DMDUP_SIMPLEX || dwDuplex > DMDUP_HORIZONTAL) return REFUSED_SILENTLY;
    const bool bOn = dwDuplex != DMDUP_SIMPLEX;
    call.devMode.dmDuplex = static_cast<SHORT>(dwDuplex);
    call.devMode.dmFields |= DM_DUPLEX;
    main.DuplexFlags.bDuplex = bOn;
    if (bOn) main.DuplexFlags.bDuplexAllowed = 1;
    main.Duplex.wDuplex = static_cast<WORD>(bOn ? dwDuplex : DMDUP_VERTICAL);
    ClearInsertions(call);
    if (!IsBookletMade(main)) ResetGutter(main);
    return DONE;
}
OptionResult GetDuplex(const OptionCall& call, DWORD& dwDuplex) {
    dwDuplex = call.devMode.dmDuplex;
    return DONE;
}

enum BookletKind : DWORD { BOOKLET_OFF, BOOKLET_LEFT, BOOKLET_RIGHT };   // where it is bound

OptionResult SetBooklet(const OptionCall& call, DWORD dwKind) {
    PD_MAIN& main = call.main;
    const bool bOn = dwKind != BOOKLET_OFF;
    if (bOn && (dwKind > BOOKLET_RIGHT || !call.model.Flags1.Booklet)) return REFUSED_SILENTLY;
    if (!bOn && !main.Booklet.bBooklet) return DONE_SILENTLY;
    ClearInsertions(call);
    main.Booklet.nBookletEdge = dwKind == BOOKLET_RIGHT;
    main.DuplexFlags.bDuplex = bOn;
    EndPoster(call.settings);
    if (!bOn) {
        EndBooklet(main);
        SetPagesPerSheet(main, 1);
        return DONE;
    }
    BeginBooklet(main);
    ReplacePagesPerSheet(main, 2, {});
    ResetGutter(main);
    RecalcJobBuffered(main);
    return DONE;
}
OptionResult GetBooklet(const OptionCall& call, DWORD& dwKind) {
    dwKind = !setting::IsBooklet(call.settings) ? BOOKLET_OFF : call.main.Booklet.nBookletEdge ? BOOKLET_RIGHT : BOOKLET_LEFT;
    return DONE;
}

OptionResult SetGutter(const OptionCall& call, const GUTTER_OPTION& value) {
    constexpr FLOAT WIDEST = 0.80315F;
    const auto isGutter = [](FLOAT inches) { return inches >= 0 && inches <= WIDEST; };   // not for what isn't a number
    if (IsBookletMade(call.main) || !isGutter(value.fGutter) || !isGutter(value.fGutterY)) return REFUSED_SILENTLY;
    call.main.dGutter = value.fGutter;
    call.main.dGutterY = value.fGutterY;
    call.main.PrintFlags.bNoScaleToFit = !value.bScaleToFit;
    return DONE;
}
OptionResult GetGutter(const OptionCall& call, GUTTER_OPTION& value) {
    value = {static_cast<FLOAT>(call.main.dGutter), static_cast<FLOAT>(call.main.dGutterY), !call.main.PrintFlags.bNoScaleToFit};
    return DONE;
}

constexpr DWORD CROP_MARKS = 1, ASSEMBLY_MARKS = 2;

OptionResult SetPoster(const OptionCall& call, const POSTER_OPTION& value) {
    constexpr WORD MOST_SHEETS = 5;
    PD_PRINTFORMAT* pFormat = call.settings.pFormat;
    if (value.wColumns != value.wRows || value.wRows < 1 || value.wRows > MOST_SHEETS || !pFormat) return REFUSED_SILENTLY;
    pFormat->dwPosterLayout = DWORD{value.wRows} << 16 | value.wColumns;
    pFormat->dwSheetsPerPage = DWORD{value.wColumns} * value.wRows;
    pFormat->dwCropMarks = (value.dwMarks & CROP_MARKS) != 0;
    pFormat->dwAssemblyMarks = (value.dwMarks & ASSEMBLY_MARKS) != 0;
    pFormat->wPrintFormat = static_cast<WORD>(value.dwPrintFormat);
    pFormat->dwOverlapSize = value.dwOverlapSize;
    pFormat->dwOverlapEdges = value.dwOverlapSize != 0;
    std::memset(&pFormat->abCleared34, 0, sizeof pFormat->abCleared34);
    call.main.PrintFlags.bPoster = pFormat->dwPosterLayout != POSTER_OFF;
    return DONE;
}
OptionResult GetPoster(const OptionCall& call, POSTER_OPTION& value) {
    const PD_PRINTFORMAT* pFormat = call.settings.pFormat;
    if (!pFormat) return REFUSED_SILENTLY;
    value = {static_cast<WORD>(pFormat->dwPosterLayout), static_cast<WORD>(pFormat->dwPosterLayout >> 16),
             (pFormat->dwCropMarks ? CROP_MARKS : 0) | (pFormat->dwAssemblyMarks ? ASSEMBLY_MARKS : 0), pFormat->wPrintFormat,
             pFormat->dwOverlapSize};
    return DONE;
}

// ---- to the edge: where the other settings and the printer's language leave it ------------------------------------------------------
OptionError CheckFullBleed(const OptionCall& call) {
    if (IsOneOf(call.setup.bPdlID, PDL_PDF, PDL_XPS)) return OPTERR_NOT_AVAILABLE;
    const auto printToEdge = [](const Settings& settings) { settings.pMain->FullBleed.bFullBleed = 1; };
    const auto isToEdge = [](const Settings& settings) { return settings.pMain->FullBleed.bFullBleed != 0; };
    return IsPossible(call.settings, printToEdge, isToEdge) ? OPTERR_NONE : OPTERR_CONFLICT;
}
OptionResult SetFullBleed(const OptionCall& call, DWORD dwMode) {
    constexpr DWORD MOST_MODES = 3;
    if (!call.settings.pFormat) return OPTERR_NOT_READY;
    if (dwMode > MOST_MODES) return OPTERR_ARGUMENT;
    if (const OptionError eError = CheckFullBleed(call)) return eError;
    PD_MAIN& main = call.main;
    main.FullBleed.bFullBleed = dwMode != 0;
    main.FullBleed.nMode = static_cast<WORD>(dwMode ? dwMode - 1 : 0);
    main.LayoutFeature1.bOn = main.LayoutFeature2.bOn = main.LayoutFeature3.bOn = 0;
    main.Tab.bTabInsertOn = 0;
    main.ChapterInsert.bChapterInsert = 0;
    return DONE;
}
OptionResult GetFullBleed(const OptionCall& call, DWORD& dwMode) {
    constexpr WORD LAST_MODE = 2;
    if (!call.settings.pFormat) return OPTERR_NOT_READY;
    const PD_MAIN_FullBleed fullBleed = call.main.FullBleed;
    if (CheckFullBleed(call) || !fullBleed.bFullBleed)
        dwMode = 0;
    else if (fullBleed.nMode <= LAST_MODE)
        dwMode = fullBleed.nMode + 1;
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetPageSize, GetPageSize>(1, "PageSize").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetPrintSize, GetPrintSize>(2, "PrintSize", OptionForm::Number),
    NumberOption(3, "Copies", COPIES, {1, 999, OPTERR_VALUE}),
    NumberOption(4, "Orientation", MARKED_FIELD(dmOrientation, DM_ORIENTATION), {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}),
    FlagOption(5, "Rotated", MAIN_FIELD(PrintFlags.bRotate180)).WithoutValue(REFUSED_SILENTLY, OPTERR_ARGUMENT),
    NumberOption(6, "InputBin", DEVMODE_FIELD(dmDefaultSource)),
    OwnOption<SetMediaType, GetMediaType>(7, "MediaType", OptionForm::Number),
    OwnOption<SetNUP, GetNUP>(20, "NUP").LockedBy(LOCK_NUP).WithoutValue(REFUSED_SILENTLY),
    NumberOption(21, "Scaling", SCALING, {20, 500}),
    OwnOption<SetDuplex, GetDuplex>(22, "Duplex", OptionForm::Number).LockedBy(LOCK_DUPLEX),
    OwnOption<SetBooklet, GetBooklet>(23, "Booklet", OptionForm::Number),
    OwnOption<SetGutter, GetGutter>(24, "Gutter").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetPoster, GetPoster>(25, "Poster"),
    OwnOption<SetFullBleed, GetFullBleed>(26, "FullBleed", OptionForm::Number),
};

}   // namespace

std::span<const OptionRow> GetPageOptions() { return OPTIONS; }
