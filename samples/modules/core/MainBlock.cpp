/*
 * Builds the first private settings of a printer: fixed values, laid over with the model's
 * defaults and then with what the printer's setup says about the page language. MakeMainBlock
 * works on its own copy of the constant and returns it by value. The quality comes last, as it
 * depends on the language found in the setup.
 */
#include "MainBlock.h"
#include "api/ModelIds.h"
#include "modeldata/ModelLookup.h"
#include "settings/ListPositions.h"
#include "settings/Resolution.h"

namespace {

// Everything that isn't named is zero.
constexpr PD_MAIN BASIC_SETTINGS{
    .Header = {.dwSignature = PD_SIGNATURE, .wMainID = PD_ID_MAIN, .wVersion = PD_VERSION, .dwSize = sizeof(PD_MAIN)},

    .PrintFlags = {.bCollate = 1, .bNoScaleToFit = 1},
    .Duplex = {.wDuplex = DMDUP_VERTICAL},

    .PrintSize = {.wFitX = 100, .wFitY = 100, .bPrintSizeIsPaperSize = 1},
    .wFitScale = 100,
    .wPrintSizeScale = 100,

    .ColorCorrect = {.bStyle = 1},
    .InkSimulation = {.nKind = 1},
    .MonitorSimulation = {.nKind = 1},
    .Staple = {.nPosition = STAPLE_TOP_LEFT},
    .Punch = {.nCode = PUNCH_TWO},

    .wPagesPerSheet = 1,
    .wNupPageOrder = 12,
    .fScale = 1,

    .wResolutionClass = RES_600,
    .dwResolution = 600,
    .dwCustomQualityResolution = 600,
    .nQualityMode = QUALITY_NONE,

    .ColorAdjustMethod = {.nKind = 3},
    .dwColorAdjustSubKind = 2,
    .ColorTemperature = {.nCode = 3},
    .dwCIERedX = 640,
    .dwCIERedY = 330,
    .dwCIEGreenX = 300,
    .dwCIEGreenY = 600,
    .dwCIEBlueX = 150,
    .dwCIEBlueY = 60,
    .dwGamma = 22,

    .Qvpm = {.bForcedPagesPerSheet = 1},
    .dwColorEntries = {0, 0, 2},
};

// Fills in the default quality for a language and the fine mode that belongs to it.
void TakeQualityOfLanguage(CApiPrinterData& printer, WORD wPDL, PD_MAIN& main) {
    const auto wIndex =
        FindRecord<MD_PDLRESOLUTION>(printer, [wPDL](const MD_PDLRESOLUTION& record) { return record.PDLID == PdlForModelRecords(wPDL); });
    // A language without a record of its own gets the qualities of the first one. Only a model
    // without that record keeps the basic quality.
    const auto* pQualities = GetRecord<MD_PDLRESOLUTION>(printer, wIndex.value_or(0));
    if (!pQualities) return;
    main.nQualityMode = pQualities->DefPrintQua;
    // Custom quality is tested first, so its code is never looked up and fine mode stays off for
    // it.
    main.Fine.bFineMode = main.nQualityMode != QUALITY_CUSTOM && GetResolutionCode(*pQualities, main.nQualityMode) == RES_600_FINE;
}

}   // namespace

PD_MAIN MakeMainBlock(CApiPrinterData& printer) {
    PD_MAIN main = BASIC_SETTINGS;
    const MD_BASE& model = *printer.GetModelHeader();
    // These are positions in the model's lists, not ids. NotePositions gets the block after they
    // are filled in, so keep it below them.
    main.wPaperSizeIndex = main.wPrintSizeIndex = model.DefMediaSize;
    main.wMediaTypeIndex = model.DefMediaType;
    main.wPaperSourceIndex = model.DefMediaSource;
    main.wOutputBinIndex = model.DefOutputBin;
    main.wResolutionIndex = model.ResIndexDefault;
    NotePositions(printer, main);
    main.Color.nColorMode = model.Flags1.ColorDevice ? COLORMODE_FULL : COLORMODE_MONOCHROME;
    main.bAgreedColor = model.Flags1.ColorDevice ? DMCOLOR_COLOR : DMCOLOR_MONOCHROME;
    // Without a setup the language fields stay zero and the quality stays QUALITY_NONE.
    if (const PRINTER_SETUP* pSetup = printer.ViewPrinterSetup()) {
        main.wPDL = pSetup->bPdlID;
        main.dwQualityPDL = pSetup->bPdlID;
        TakeQualityOfLanguage(printer, pSetup->bPdlID, main);
    }
    return main;
}
