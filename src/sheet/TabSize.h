// How large the tabs of a sheet are drawn, so that their titles fit in the sheet's language.
#pragma once
#include "printerdata/CPrinterData.h"

SIZE GetTabSize(CPrinterData& printerData);   // cx: from one tab to the next, cy: along the text
