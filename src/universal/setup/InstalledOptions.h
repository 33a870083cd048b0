// The optional devices of a printer that configures itself: taken from its setup, and given back to it.
#pragma once
#include <optional>
#include "printerdata/CPrinterData.h"
#include "settings/DeviceOptions.h"

inline constexpr DWORD FIRST_OPTION_ONLY = 1;   // what every model has

std::optional<DeviceOptions> GetDeviceOptions(CPrinterData& printer);   // none for models without any. Uses the printer's setup

bool IsDeviceKnown(CPrinterData& printer);   // always, but for universal printers

// What the setup is to hold. A universal printer whose device isn't known has the first option only.
DWORD GetInstalledOptions(CPrinterData& printer, const DeviceOptions& options);

// The directory service offers the printer as one that prints on both sides, or not.
void StoreDuplexSupport(CPrinterData& printer, bool bDuplex);
