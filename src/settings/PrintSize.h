// The paper that pages are printed on: the document's own, unless somebody has chosen a print size, which then stays whatever papers
// come. Where it can't be had, another one stands in for it, and it comes back by itself.
#pragma once
#include "api/CApiPrinterData.h"
#include "api/PrivateBlocks.h"

void ChoosePrintSize(PD_MAIN& main, WORD wIndex);
void UseDocumentPaper(PD_MAIN& main);                                     // whatever was chosen
WORD GetChosenPrintSize(CApiPrinterData& printer, const PD_MAIN& main);   // the id, also while it is replaced; 0: none was chosen
WORD GetChosenPrintSize(const PD_MAIN& main);                             // of settings that the gate has passed

void ReplacePrintSize(CApiPrinterData& printer, PD_MAIN& main, WORD wIndex);   // for now
void RestorePrintSize(CApiPrinterData& printer, PD_MAIN& main);
inline bool IsPrintSizeReplaced(const PD_MAIN& main) { return main.Chosen.wReplacedPrintSize != 0; }
