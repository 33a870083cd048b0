// The printer setup of a printer that nobody has set up yet.
#pragma once
#include "printerdata/CPrinterData.h"

PRINTER_SETUP MakeDefaultSetup(CPrinterData& printerData, const MD_BASE& base);

// Follows the hard disk, RAM disk and SSD that the setup says are installed.
void SetStorageOptions(PRINTER_SETUP& setup);
