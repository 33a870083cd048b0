// Which ports lead to a print-management server: CPrinterData::IsTPHServerPort. A server is silent, and so are some devices: what is
// silent is the server that the printer's setup names or, where it names none, whatever nobody has chosen as a device.
#pragma once
#include <functional>
#include "printerdata/CPrinterData.h"

// What is known of the host where a printer's device is. Stored with the printer, for everybody.
struct PACKED DEVICE_NOTE {
    WCHAR wszHost[MAX_PATH];
    DWORD bNoServer;                        // somebody has chosen it, or it has told its options
    ULONGLONG ullMuteSince, ullMuteUntil;   // it answered echo requests, but no questions; 0: it does
};
static_assert(sizeof(DEVICE_NOTE) == 540 && offsetof(DEVICE_NOTE, bNoServer) == 520 && offsetof(DEVICE_NOTE, ullMuteSince) == 524);

std::u16string ReadLastKnownPort(CPrinterData& printer);   // of the device that was last chosen; empty, too, where it can't be read

// What was noted of another host doesn't count. Of one without a note it is known whether the last known port leads there.
std::optional<DEVICE_NOTE> ReadDeviceNote(CPrinterData& printer, const std::u16string& host);
void ChangeDeviceNote(CPrinterData& printer, const std::u16string& host, const std::function<void(DEVICE_NOTE&)>& change);

// Somebody stays at the device behind the printer's port, and at no server. A certain one is a device whoever manages the printer.
void NoteDevicePort(CPrinterData& printer, bool bCertain = false);

// Whether the port is the print-management product's own one, or leads to its server. A silent host that counts as a server is looked at
// again when that is doubted: it may be a device.
bool LeadsToServer(CPrinterData& printer, const std::u16string& portName, bool bDoubted);
