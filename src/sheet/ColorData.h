// The printer's colour data, which its modules keep. They change them at once while a sheet is open, and Cancel takes that back.
#pragma once
#include "printerdata/CPrinterData.h"

void BackupColorData(CPrinterData& printerData);    // once for each sheet: a copy that exists is kept
void RestoreColorData(CPrinterData& printerData);   // and forgets the copy
void ForgetColorData(CPrinterData& printerData);

// Before a sheet opens: the entry selected last stays so only when it goes with the settings.
void UpdateColorDataSelection(CPrinterData& printerData, DEVMODEW* pDevMode);
