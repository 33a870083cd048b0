// The printer's colour data as they were before a sheet was opened. Modules change them at once, and Cancel takes that back.
#pragma once
#include "printerdata/CPrinterData.h"

void BackupColorData(CPrinterData& printerData);    // once for each sheet: a copy that exists is kept
void RestoreColorData(CPrinterData& printerData);   // and forgets the copy
void ForgetColorData(CPrinterData& printerData);
