// Settings of former drivers, of others and of programs are converted before tickets have to do with them.
#pragma once
#include "printerdata/CPrinterData.h"

// Current ones only lose the driver's notes. What can't be converted stays as it is.
inline std::vector<BYTE> GetInCurrentForm(CPrinterData& printer, const DEVMODEW* pDevMode) {
    std::vector<BYTE> converted = printer.ConvertStoredDevMode(CopyDevMode(pDevMode));
    return converted.empty() ? CopyDevMode(pDevMode) : converted;
}
