// Which ports lead to a print-management server: CPrinterData::IsTPHServerPort.
#pragma once
#include "printerdata/CPrinterData.h"

// This user has chosen the device behind the printer's port, and no server: to him it is one from now on, whatever it answers, as long
// as the port leads there.
void NoteDevicePort(CPrinterData& printer);
