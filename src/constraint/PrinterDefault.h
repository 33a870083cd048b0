// The device mode with which everybody starts who has none of his own.
#pragma once
#include "printerdata/CPrinterData.h"

// Lays what differs between the two over the printer's default as it is now: nobody else's change is lost, and nothing that the
// current user has set goes along. bOfPrinter: the first one was the printer's default, not a job's.
bool ChangePrinterDefault(CPrinterData& printer, DEVMODEW& before, DEVMODEW& after, bool bOfPrinter);

// While these are locked, all print in black and white, or with basic quality, but the default keeps its own: unlocking brings it back.
struct LockedParts {
    bool bColor = false, bQuality = false;
};
LockedParts GetLockedParts(CPrinterData& printer);
void TakeFromDefault(CPrinterData& printer, LockedParts parts, DEVMODEW* pDevMode);
