// Which ports lead to a print-management server: CPrinterData::IsTPHServerPort.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

// Somebody has chosen the device behind this port: for this user it is one, whatever it answers.
void NoteDevicePort(CPrinterData& printer, const std::u16string& portName);
