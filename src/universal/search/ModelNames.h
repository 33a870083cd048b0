// Models of network printers, and what users call them.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

bool IsPartnerBrand(CPrinterData& printer);                                                  // whose printers don't bear the maker's name
std::u16string GetPrinterNameForModel(CPrinterData& printer, const std::u16string& model);   // of a printer that is remembered
std::u16string GetModelDisplayName(CPrinterData& printer, const std::u16string& model);      // in lists of devices

// What the universal driver's list of models says of one. Open: it comes in both forms, the device itself knows.
enum class ListedColour { NotListed, Colour, BlackAndWhite, Open };
ListedColour GetModelColorKind(CPrinterData& printer, const std::string& model);
