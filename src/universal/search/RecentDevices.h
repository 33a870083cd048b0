// The devices that a printer was last set to, the latest first. Stored with the printer.
#pragma once
#include <vector>
#include "api/CApiPrinterData.h"
#include "universal/search/NetworkDevice.h"

class RecentDevices {
public:
    static RecentDevices Load(CApiPrinterData& printer);

    const std::vector<NetworkDevice>& Get() const { return m_devices; }
    void Add(NetworkDevice device);   // one that is there already moves to the front; the oldest may go
    BOOL Save(CApiPrinterData& printer) const;

private:
    std::vector<NetworkDevice> m_devices;
};
