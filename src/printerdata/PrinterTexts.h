// The driver's texts by number, as a printer's user reads them.
#pragma once
#include <string>
#include "api/CApiPrinterData.h"

std::u16string GetPrinterText(CApiPrinterData& printer, WORD wStringID);
std::u16string GetPlainPrinterText(CApiPrinterData& printer, WORD wStringID);   // without the mark of its access key

UINT GetMessageReading(LANGID wLanguage);   // styles of messages that are read from the right: in Arabic and Hebrew
