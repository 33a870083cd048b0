// Which device of the network a printer prints to.
#pragma once
#include "universal/setup/TcpIpPort.h"

bool IsAtOtherPort(CPrinterData& printer, const std::u16string& portName);

// An existing one. With the printer's own port, others only hear that the printer has changed.
bool MoveToPort(CPrinterData& printer, const std::u16string& portName);

// Makes the port when it's missing. False: the printer keeps its former one.
bool AssignPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host);
