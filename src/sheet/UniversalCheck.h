// Before a sheet of a universal printer opens, its device is sought or chosen.
#pragma once
#include "universal/dialogs/CUPD.h"

// Printers of other drivers pass. False: the sheet isn't to open, since the user cancelled, or is being asked for another one.
bool CheckUniversalPrinter(CPrinterData& printer, SheetKind kind);
