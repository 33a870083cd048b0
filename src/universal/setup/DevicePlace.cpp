#include "universal/search/DevicePlace.h"
#include "common/Reachability.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "printerdata/PortAddress.h"

std::u16string FindKeptHost(CPrinterData& printer, const NetworkDevice& device) {
    if (!device.port.empty() && device.port == device.hostName) return device.hostName;
    const bool bPort = !device.port.empty() && FindPort(device.port);   // the name of one that is gone may be another computer's
    return bPort ? FindDeviceHost(printer, device.port) : device.address;
}

void FollowHost(NetworkDevice& device, const std::u16string& host) {
    if (IsAddressText(host.c_str())) return;
    const std::u16string address = WidenName(FindHostAddress(NarrowName(host)));
    if (IsAddressText(address.c_str())) device.address = address;
}

NetworkDevice LocateDevice(CPrinterData& printer, const NetworkDevice& device) {
    NetworkDevice located = device;
    FollowHost(located, FindKeptHost(printer, device));
    return located;
}

std::u16string GetHostForPort(const NetworkDevice& located) {
    return FindHostAddress(NarrowName(located.port)) == NarrowName(located.address) ? located.port : located.address;
}
