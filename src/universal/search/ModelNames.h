// Models of network printers, and what users call them.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

std::u16string GetPrinterNameForModel(CPrinterData& printer, const std::string& model);   // proposed for a new printer
std::u16string GetListedModelName(CPrinterData& printer, const std::string& model);       // in lists of devices

bool IsModelServed(CPrinterData& printer, const std::string& model);   // by the universal driver
