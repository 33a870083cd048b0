// Whether a network printer prints in colour.
#pragma once
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"

// A remembered device is asked again. When it doesn't tell, the model list answers, and for a silent one the type stored with it.
bool IsColourDevice(CPrinterData& printer, const NetworkDevice& device);
