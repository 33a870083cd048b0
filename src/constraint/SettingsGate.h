// The gate that all settings pass, whatever road they come by: merged device modes, jobs, options by number, tickets and sheets.
#pragma once
#include "api/CApiPrinterData.h"

// Makes settings valid on this printer and keeps what was chosen wherever it can. Valid ones stay as they are, to the last bit.
// Only the device mode changes, not the printer's setup. False: it isn't one of this driver, and nothing happened.
bool MakeValid(CApiPrinterData& printer, DEVMODEW& devMode);
