// Printer ports to devices in the network.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

std::u16string GetClusterServer(CPrinterData& printer);   // that has the printer and its ports; empty: this computer
bool IsAddPrinterPossible(CPrinterData& printer);         // whether this user may add ports; asked once for each user and printer

std::u16string GetPortNameForDevice(const std::u16string& address);   // under which its port is looked for and added

// The port to a device, under this name or, where that leads to another device, with a number behind it: "10.0.0.22_1". It may still have
// to be made. A port that doesn't tell its device is taken for the right one.
std::u16string FindPortToDevice(CPrinterData& printer, const std::u16string& portName, const std::u16string& host);
bool PortExists(CPrinterData& printer, const std::u16string& portName);

// Where the printer is. Answers the result code: a port that the monitor refuses isn't there.
DWORD AddStandardTcpIpPort(CPrinterData& printer, const std::u16string& portName, const std::u16string& host,
                           const std::u16string& community = u"public");
