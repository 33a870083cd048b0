// The help behind a sheet's Help button.
#pragma once
#include "printerdata/CPrinterData.h"

// Light sheets have help files of their own.
void ShowSheetHelp(CPrinterData& printerData, DWORD dwPageID, bool bLight);

DWORD GetModelNumber(CPrinterData& printerData);   // 0 for a model that no help file tells apart
