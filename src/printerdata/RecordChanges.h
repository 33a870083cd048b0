// What one caller changed in settings that others may have changed since. What is chosen at one stroke goes together, whatever members
// it stands in: a row of a table each. Texts and numbers are carried whole, flags bit by bit, sizes and versions never.
#pragma once
#include "api/PrinterSetup.h"
#include "printerdata/CPrinterData.h"

// Lays what differs between the first two over the third.
void CarryChanges(const PRINTER_SETUP& before, const PRINTER_SETUP& after, PRINTER_SETUP& setup);
// But for the block of the id that is left out. The result may need the gate.
void CarryChanges(CPrinterData& printer, DEVMODEW& before, DEVMODEW& after, DEVMODEW& devMode, WORD wLeftOutID = 0);

// Only the public fields, and the main block if all of them have one.
void CarryChanges(DEVMODEW& before, DEVMODEW& after, DEVMODEW& devMode);
