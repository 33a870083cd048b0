// The main block of a printer that nobody has set up yet.
#pragma once
#include "api/CApiPrinterData.h"

PD_MAIN MakeMainBlock(CApiPrinterData& printer);   // the model header must be there
