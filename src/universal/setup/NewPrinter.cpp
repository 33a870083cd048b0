#include "universal/setup/NewPrinter.h"

std::u16string GetDefaultPrinterName(CPrinterData&, const std::u16string& model) { return model; }
std::u16string AddPrinterForDevice(CPrinterData&, const NewPrinter&) { return {}; }
