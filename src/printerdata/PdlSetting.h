// The choices of printer language and output that every device mode carries, as part of a printer's setup.
#pragma once
#include <functional>
#include "printerdata/CPrinterData.h"

PRINTER_SETUP ReadPdlSetting(const PD_PDLSETTING& block);   // what the block doesn't have is zero

// From now on it is newer than what is stored. False when the device mode has no room for the block.
bool ChangePdlSetting(CPrinterData& printerData, DEVMODEW& devMode, const std::function<void(PRINTER_SETUP&)>& change);
