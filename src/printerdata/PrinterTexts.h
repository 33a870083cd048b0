// The driver's texts by number, as a printer's user reads them.
#pragma once
#include <string>
#include "api/CApiPrinterData.h"

inline constexpr WORD SUB_TABLE_TEXT = 2050;   // a whole table of its own, the same in all languages

std::u16string GetPrinterText(CApiPrinterData& printer, WORD wStringID);
std::u16string GetPlainPrinterText(CApiPrinterData& printer, WORD wStringID);   // without the mark of its access key

UINT GetMessageReading(LANGID wLanguage);   // styles of messages that are read from the right: in Arabic and Hebrew
