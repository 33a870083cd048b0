// What print tickets tell of the settings' papers.
#pragma once
#include "printerdata/DocumentPaper.h"
#include "printticket/provider/Keywords.h"
#include "printticket/provider/QzPTXMLHandler.h"

DWORD GetFit(const Settings& settings);   // percent by which pages change to fit the paper printed on

// Universal drivers learn the user's usual paper when a ticket is made.
void UseLocalePaper(const Settings& settings);

// The Property PageImageableSize of a ticket or of capabilities. S_FALSE: the size isn't known, and nothing is written.
HRESULT WritePageImageableSize(CApiPrinterData* pPrinterData, QzPTXMLHandler& document, DEVMODEW* pDevMode);
