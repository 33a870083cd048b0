// Devices that are stored with a printer, the latest first.
#pragma once
#include <vector>
#include "printerdata/CPrinterData.h"
#include "universal/search/NetworkDevice.h"

struct DeviceListKind {
    const char *szCountValue, *szDevicesValue;
    SIZE_T nMostDevices;
};
inline constexpr DeviceListKind RECENT_DEVICES{"QzUpdRecentDataCount", "QzUpdRecentData", 15};     // which the printer was set to
inline constexpr DeviceListKind KEPT_DEVICES{"QzUpdFavoriteDataCount", "QzUpdFavoriteData", 20};   // by the search for devices

class DeviceList {
public:
    static DeviceList Load(CPrinterData& printer, const DeviceListKind& kind);

    const std::vector<NetworkDevice>& Get() const { return m_devices; }
    void Add(NetworkDevice device);   // one that is there already moves to the front; the oldest may go
    void Update(SIZE_T nDevice, const NetworkDevice& device) { m_devices.at(nDevice) = device; }   // in its place
    BOOL Save(CPrinterData& printer) const;

private:
    explicit DeviceList(const DeviceListKind& kind) : m_kind(kind) {}

    DeviceListKind m_kind;
    std::vector<NetworkDevice> m_devices;
    bool m_bWhole = false;   // what couldn't be read is never written over
};
