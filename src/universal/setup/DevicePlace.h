// Where a device is, and by which port jobs go there.
#pragma once
#include <vector>
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"

// That of its device, also while a print-management server answers in the printer's place: empty then if nobody has chosen a device yet.
std::u16string FindDevicePort(CPrinterData& printer);
bool IsDeviceChosen(CPrinterData& printer);   // by somebody, at any time

struct DevicePlace {
    NetworkDevice device;   // with the address that it has now, and its port, which may still have to be made ...
    std::u16string host;    // ... to this one: by name, if it's kept so, as the port stays right then when the device moves
};

// Fresh: somebody has just found the device there, or typed it. Noted: it may have moved since, and somebody else may be there now.
enum class DeviceAddress { Fresh, Noted };
DevicePlace FindPlace(CPrinterData& printer, const NetworkDevice& device, DeviceAddress address);

// Of remembered devices only the address, in two steps: looking up names takes its time, and the printer data isn't for several threads.
std::vector<std::u16string> FindKeptHosts(CPrinterData& printer, const NetworkDevice& device);   // the first one that leads anywhere counts
void FollowHosts(NetworkDevice& device, const std::vector<std::u16string>& hosts);               // none does: the noted address stays
