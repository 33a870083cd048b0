#include "settings/PrintSize.h"
#include "settings/ListPositions.h"

namespace {

bool StandsInForAnother(CApiPrinterData& printer, const PD_MAIN& main) {
    return IsPrintSizeReplaced(main) && main.Chosen.wFittedPrintSize == GetPaperId(printer, main.wPrintSizeIndex);
}

// Modules and older settings tell a choice only by the position.
bool DiffersFromPaper(const PD_MAIN& main) {
    return !main.PrintSize.bPrintSizeIsPaperSize && !main.FullBleed.bFullBleed && main.wPrintSizeIndex != main.wPaperSizeIndex;
}

WORD GetChosen(const PD_MAIN& main, bool bStandIn, WORD wPrintSize) {
    if (!main.bPrintSizeLocked && (bStandIn || !DiffersFromPaper(main))) return 0;
    return bStandIn ? WORD{main.Chosen.wReplacedPrintSize} : wPrintSize;
}

void ForgetReplaced(PD_MAIN& main) { main.Chosen.wReplacedPrintSize = main.Chosen.wFittedPrintSize = 0; }

}   // namespace

void ChoosePrintSize(PD_MAIN& main, WORD wIndex) {
    ForgetReplaced(main);
    main.wPrintSizeIndex = wIndex;
    main.bPrintSizeLocked = 1;
    main.PrintSize.bPrintSizeIsPaperSize = wIndex == main.wPaperSizeIndex;
}

void UseDocumentPaper(PD_MAIN& main) {
    ForgetReplaced(main);
    main.wPrintSizeIndex = main.wPaperSizeIndex;
    main.bPrintSizeLocked = 0;
    main.PrintSize.bPrintSizeIsPaperSize = 1;
}

WORD GetChosenPrintSize(CApiPrinterData& printer, const PD_MAIN& main) {
    return GetChosen(main, StandsInForAnother(printer, main), GetPaperId(printer, main.wPrintSizeIndex));
}
WORD GetChosenPrintSize(const PD_MAIN& main) { return GetChosen(main, IsPrintSizeReplaced(main), main.Chosen.wPrintSize); }

void ReplacePrintSize(CApiPrinterData& printer, PD_MAIN& main, WORD wIndex) {
    if (main.wPrintSizeIndex == wIndex) return;
    // A second replacement keeps the first size: id 9 replaced by 11 and then by 12 still notes 9.
    if (!StandsInForAnother(printer, main)) main.Chosen.wReplacedPrintSize = GetPaperId(printer, main.wPrintSizeIndex);
    main.wPrintSizeIndex = wIndex;
    main.Chosen.wFittedPrintSize = GetPaperId(printer, wIndex);
    main.PrintSize.bPrintSizeIsPaperSize = wIndex == main.wPaperSizeIndex;
}

void RestorePrintSize(CApiPrinterData& printer, PD_MAIN& main) {
    // A position that differs without the lock becomes a locked choice here, so that later
    // replacements can give it back.
    if (!StandsInForAnother(printer, main))
        main.bPrintSizeLocked = main.bPrintSizeLocked || DiffersFromPaper(main);
    else if (main.bPrintSizeLocked)
        main.wPrintSizeIndex = FindPaperPosition(printer, main.Chosen.wReplacedPrintSize).value_or(WORD{main.wPrintSizeIndex});
    ForgetReplaced(main);
}
