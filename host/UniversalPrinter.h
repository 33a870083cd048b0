// The printer whose driver serves all devices of the network.
#pragma once
#include <memory>
#include "printerdata/CPrinterData.h"

std::unique_ptr<CPrinterData> OpenUniversalPrinter();   // one that isn't bound to a device itself; throws when there is none
