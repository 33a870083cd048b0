// Whether a network printer prints in colour.
#pragma once
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"

// A remembered device is asked again. For a silent one the model list answers, or else the type that was stored with it.
bool IsColourDevice(CPrinterData& printer, const NetworkDevice& device);
