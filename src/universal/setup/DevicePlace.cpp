#include "universal/setup/DevicePlace.h"
#include "common/Reachability.h"
#include "common/TextConvert.h"
#include "printerdata/PortAddress.h"
#include "universal/setup/TcpIpPort.h"

std::u16string FindKeptHost(CPrinterData& printer, const NetworkDevice& device) {
    if (!device.port.empty() && device.port == device.hostName) return device.hostName;
    if (!PortExists(printer, device.port)) return device.address;   // its name may be another computer's
    return FindDeviceHost(printer, device.port);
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
