// The main block of a printer that nobody has set up yet.
#pragma once
#include "printerdata/CApiPrinterData.h"

PD_MAIN MakeMainBlock(CApiPrinterData& printer);   // the model header must be there
