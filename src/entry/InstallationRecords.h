// What the driver stores when it is set up for a printer, and what goes when the printer does.
#pragma once
#include "printerdata/CPrinterData.h"

void EnsureDriverInstalled(CPrinterData& printerData);   // sets the driver up unless it was done before
void RecordUserModeDriver(CPrinterData& printerData, CModuleMgr& moduleMgr);

BOOL RemoveAllRegistryData(CPrinterData& printerData);
void RemoveUserRegistryData(CPrinterData& printerData);   // for a connection: the printer's own data belong to its server
void RemoveParsedDataFile(CPrinterData& printerData);
