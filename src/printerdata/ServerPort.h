// Which ports lead to a print-management server: CPrinterData::IsTPHServerPort. A server is silent, and so are some devices: what is
// silent is the server that the printer's setup names or, where it names none, whatever nobody has chosen as a device.
#pragma once
#include "printerdata/CPrinterData.h"

inline constexpr char CHOSEN_HOST[] = "UniversalDeviceHost";   // with the printer, for everybody: the device that it was set to

bool LeadsToServer(CPrinterData& printer, const std::u16string& portName);   // or is the print-management product's own port

// Somebody stays at the device behind the printer's port, and at no server. One that has answered is a device in any case.
void NoteDevicePort(CPrinterData& printer, bool bHasAnswered = false);
void DoubtServerPort(CPrinterData& printer);   // it is asked once more, the next time, when it was off: it may be a device
