// Which of the driver's empty page templates a sheet uses: it decides how large the whole sheet is.
#pragma once
#include "printerdata/CPrinterData.h"

inline constexpr WORD DEVICE_PAGE_TEMPLATE = 110;

WORD ChoosePageTemplateID(CPrinterData& printerData, bool bDocumentSheet);
