// The printer setup of a printer that nobody has set up yet.
#pragma once
#include "printerdata/CPrinterData.h"

struct MadeSetup {
    PRINTER_SETUP setup;
    bool bWhole;   // false: something that it depends on couldn't be read. It is good enough to print with, but never to be stored
};
MadeSetup MakeDefaultSetup(CPrinterData& printerData, const MD_BASE& base);

// Follows the hard disk, RAM disk and SSD that the setup says are installed.
void SetStorageOptions(PRINTER_SETUP& setup);
