// The printer's plug-ins may change the settings of each document that starts, where this computer allows it.
#pragma once
#include "printerdata/CPrinterData.h"

bool RunStartDocPlugIns(CPrinterData& printer, HDC hdc);   // whether there was one
