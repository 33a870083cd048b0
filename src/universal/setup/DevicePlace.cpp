#include "universal/setup/DevicePlace.h"
#include "common/Reachability.h"
#include "common/SpoolerPorts.h"
#include "printerdata/PortAddress.h"
#include "printerdata/ServerPort.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/TcpIpPort.h"

namespace {

bool IsKeptByName(const NetworkDevice& device) { return !device.port.empty() && device.port == device.hostName; }

bool LeadsToDevice(const std::u16string& host, const NetworkDevice& device) { return FindHostAddress(host) == device.address; }

// A port that leads elsewhere is another device's.
DevicePlace FindPlaceAtAddress(CPrinterData& printer, const NetworkDevice& device) {
    DevicePlace place{device, LeadsToDevice(device.port, device) ? device.port : device.address};
    const std::u16string portName = GetPortNameForDevice(device.port.empty() ? device.address : device.port);
    place.device.port = FindPortToDevice(printer, portName, device.address);
    return place;
}

}   // namespace

std::u16string FindDevicePort(CPrinterData& printer) {
    // An administrator may have set another one than the last known.
    return printer.IsDeviceVerified() ? ReadLastKnownPort(printer) : GetPortName(printer.GetPrinterHandle());
}

bool IsDeviceChosen(CPrinterData& printer) {
    return !ReadLastKnownPort(printer).empty() || !DeviceList::Load(printer, RECENT_DEVICES).Get().empty();
}

DevicePlace FindPlace(CPrinterData& printer, const NetworkDevice& device, DeviceAddress address) {
    if (address == DeviceAddress::Fresh) return FindPlaceAtAddress(printer, device);
    NetworkDevice located = device;
    FollowHosts(located, FindKeptHosts(printer, device));
    const bool bFoundByName = IsKeptByName(device) && LeadsToDevice(device.hostName, located);
    if (!bFoundByName && PortExists(printer, device.port)) return {located, located.address};
    return FindPlaceAtAddress(printer, located);
}

std::vector<std::u16string> FindKeptHosts(CPrinterData& printer, const NetworkDevice& device) {
    constexpr DWORD TIMEOUT = 1000;   // milliseconds
    std::vector<std::u16string> hosts;
    if (IsKeptByName(device)) hosts.push_back(device.hostName);
    // The name of a port that isn't there any more may be another computer's.
    if (!PortExists(printer, device.port) || !HasDeviceAddress(printer, device.port)) return hosts;
    const std::u16string host = FindDeviceHost(printer, device.port);
    // An administrator may have given a port with the device's name to another one.
    const bool bReplaced = !hosts.empty() && host != device.hostName && host != device.address && PingDevice(host, TIMEOUT);
    hosts.insert(bReplaced ? hosts.begin() : hosts.end(), host);
    return hosts;
}

void FollowHosts(NetworkDevice& device, const std::vector<std::u16string>& hosts) {
    for (const std::u16string& host : hosts) {
        const std::u16string address = FindHostAddress(host);
        if (!IsAddressText(address.c_str())) continue;
        device.address = address;
        return;
    }
}
