#include "universal/dialogs/CUPD.h"

bool CUPD::CheckPrinterAssignment(SheetKind, bool) { return true; }
