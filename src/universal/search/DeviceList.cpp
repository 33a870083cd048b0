/*
 * Keeps a short list of devices in two values of a printer, a count and a block of fixed-size
 * entries. Changes go through Change(), which loads the list, lets the caller alter it and saves
 * it, all under the printer's lock. Load() also understands entries of the older layout without a
 * port and stores them again in the present one. A list that couldn't be read whole refuses to be
 * saved.
 */
#include "universal/search/DeviceList.h"
#include <algorithm>
#include <cstring>
#include "common/Bytes.h"
#include "common/PrinterLock.h"
#include "platform/registry.h"
#include "printerdata/JointValues.h"

namespace {

constexpr SIZE_T CB_OLD_ENTRY = offsetof(UPD_PRINTER_ENTRY, wszPort);   // without a port

// A slow device may have been chosen before it told any.
void KeepDetails(const NetworkDevice& former, NetworkDevice& device) {
    // A serial number means that the device has told its details this time, so those that are
    // empty are taken as really empty. Without one, each gap is filled from the former entry.
    if (!device.serial.empty()) return;
    for (const auto text :
         {&NetworkDevice::hostName, &NetworkDevice::contact, &NetworkDevice::location, &NetworkDevice::serial, &NetworkDevice::type})
        if ((device.*text).empty()) device.*text = former.*text;
}

}   // namespace

DeviceList DeviceList::Load(CPrinterData& printer, const DeviceListKind& kind) {
    DeviceList list(kind);
    const JointValuesReader values(ValueStore(printer, false));
    const std::optional<DWORD> count = values.Read(kind.szCountValue).Get<DWORD>();
    const std::optional<std::vector<BYTE>> stored = values.Read(kind.szDevicesValue).Take();
    list.m_bWhole = count && stored;
    if (!list.m_bWhole) return list;
    const DWORD dwCount = *count;
    const std::vector<BYTE>& data = *stored;
    // The layout is told by size alone: a count of 3 with exactly 3 * CB_OLD_ENTRY bytes is old.
    // The product is taken in 64 bits, as a large stored count could overflow 32.
    const bool bOld = data.size() == ULONGLONG{dwCount} * CB_OLD_ENTRY;
    const SIZE_T cbEntry = bOld ? CB_OLD_ENTRY : sizeof(UPD_PRINTER_ENTRY);
    // The smallest wins: a count of 5 with data for 3 entries gives 3, so nothing is read beyond
    // the data.
    const SIZE_T nDevices = std::min({SIZE_T{dwCount}, data.size() / cbEntry, kind.nMostDevices});
    for (SIZE_T n = 0; n < nDevices; ++n) {
        // Zeroed first, because an old entry doesn't reach the port, which then stays empty.
        UPD_PRINTER_ENTRY entry{};
        std::memcpy(&entry, data.data() + n * cbEntry, cbEntry);
        list.m_devices.push_back(FromPrinterEntry(entry));
    }
    if (bOld && nDevices) list.Save(printer);
    return list;
}

BOOL DeviceList::Change(CPrinterData& printer, const DeviceListKind& kind, const std::function<void(DeviceList&)>& change) {
    const PrinterLock lock(printer.GetFullPrinterName());
    if (!lock) return FALSE;
    DeviceList list = Load(printer, kind);
    change(list);
    return list.Save(printer);
}

void DeviceList::Add(NetworkDevice device) {
    const auto pFormer = std::ranges::find_if(m_devices, [&](const NetworkDevice& other) { return IsSameDevice(device, other); });
    if (pFormer != m_devices.end()) {
        // Another model at the same device entry means that the old details don't belong to it.
        // They are copied before erase() makes pFormer invalid.
        if (pFormer->model == device.model) KeepDetails(*pFormer, device);
        m_devices.erase(pFormer);
    }
    m_devices.insert(m_devices.begin(), std::move(device));
    // One entry came in, so one at most is too many: a sixteenth recent device drops the last.
    if (m_devices.size() > m_kind.nMostDevices) m_devices.pop_back();
}

void DeviceList::Replace(const NetworkDevice& former, const NetworkDevice& device) { std::ranges::replace(m_devices, former, device); }

BOOL DeviceList::Save(CPrinterData& printer) const {
    if (!m_bWhole) return FALSE;
    std::vector<UPD_PRINTER_ENTRY> entries;
    for (const NetworkDevice& device : m_devices) entries.push_back(ToPrinterEntry(device));
    const DWORD dwCount = static_cast<DWORD>(entries.size());
    const std::string names[] = {m_kind.szDevicesValue, m_kind.szCountValue};
    // Both values are replaced in one call, since Load() needs a count that fits the data to
    // recognise the layout.
    const NewValue values[] = {{names[0], REG_BINARY, AsBytes(entries)}, {names[1], REG_DWORD, AsBytes(dwCount)}};
    return ReplaceJointValues(ValueStore(printer, false), names, values);
}
