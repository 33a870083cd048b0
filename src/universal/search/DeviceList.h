// Devices that are stored with a printer, the latest first.
#pragma once
#include <functional>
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

    // The one way to change what is stored: as it is now, whoever has changed it meanwhile. FALSE: it is as it was.
    static BOOL Change(CPrinterData& printer, const DeviceListKind& kind, const std::function<void(DeviceList&)>& change);

    const std::vector<NetworkDevice>& Get() const { return m_devices; }
    void Add(NetworkDevice device);   // one that is there already moves to the front; the oldest may go
    void Replace(const NetworkDevice& former, const NetworkDevice& device);   // in its place, if it is there
    BOOL Save(CPrinterData& printer) const;

private:
    explicit DeviceList(const DeviceListKind& kind) : m_kind(kind) {}

    DeviceListKind m_kind;
    std::vector<NetworkDevice> m_devices;
    bool m_bWhole = false;   // what couldn't be read is never written over
};
