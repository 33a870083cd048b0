// Where a remembered device is now: one that is kept by its host name may have moved since.
#pragma once
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"

// In two steps, as looking up a name takes its time, and the printer data isn't for several threads.
std::u16string FindKeptHost(CPrinterData& printer, const NetworkDevice& device);   // its name, or an address
void FollowHost(NetworkDevice& device, const std::u16string& host);                // a name that leads nowhere leaves the noted address

NetworkDevice LocateDevice(CPrinterData& printer, const NetworkDevice& device);   // both

std::u16string GetHostForPort(const NetworkDevice& located);   // by name, if it's kept so: the port stays right when the device moves
