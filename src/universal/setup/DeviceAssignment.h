// Which device of the network a printer prints to.
#pragma once
#include "universal/setup/TcpIpPort.h"

bool IsAtOtherPort(CPrinterData& printer, const std::u16string& portName);

// An existing one. With the printer's own port, others only hear that the printer has changed.
bool MoveToPort(CPrinterData& printer, const std::u16string& portName);

// A print-management server answers in its printers' place. While somebody chooses a printer's device, the printer prints to the device
// itself. Where it goes back to is stored before: whoever opens the printer next sees to it when this program doesn't come to that.
bool MoveToDevice(CPrinterData& printer, const std::u16string& portName);   // false: it stays where it belongs
bool MoveBack(CPrinterData& printer);                                       // not when somebody has moved it since. False: next time
std::u16string FindPortToReturnTo(CPrinterData& printer);                   // where MoveBack leaves it: its own port in most cases

// Makes the port when it's missing. False: the printer keeps its former one.
bool AssignPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host);
