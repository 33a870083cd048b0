// Keeps what is stored for a printer in step with its driver: registered modules, setup, default settings, and what other programs
// read there. A stamp, written last, tells which driver and model that was done for. Without the right one all is done again, so
// an installation or upgrade may break off anywhere. Nothing is cleared first: what can't be renewed stays as it was.
#pragma once
#include "printerdata/CPrinterData.h"

bool IsUpToDate(CPrinterData& printerData);      // also while the spooler can't tell
BOOL BringUpToDate(CPrinterData& printerData);   // FALSE when something is left to do
// Where the printer still has no modules, as on the server of another system: registers the driver's own. Who may not do that has them in
// memory, until somebody else does it.
void ProvideModules(CPrinterData& printerData);
// For when the driver was installed again: somebody may have opened the printer after only some of its files had been replaced.
BOOL ForgetUpdate(CPrinterData& printerData);
