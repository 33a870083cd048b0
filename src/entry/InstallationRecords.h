// What the driver stores when it is set up for a printer, and what goes when the printer does.
#pragma once
#include "printerdata/CPrinterData.h"

// Sets the driver up unless it was done before. FALSE when something couldn't be read or stored: the next call tries again.
BOOL EnsureDriverInstalled(CPrinterData& printerData);

// Both remove what they can and answer FALSE when something is left.
BOOL RemoveAllRegistryData(CPrinterData& printerData);
BOOL RemoveUserRegistryData(CPrinterData& printerData);   // for a connection: the printer's own data belong to its server
void RemoveParsedDataFile(CPrinterData& printerData);
