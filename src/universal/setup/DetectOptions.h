// Learns from a device's own report which options it has.
#pragma once
#include "api/UniversalRecords.h"
#include "constraint/DeviceOptions.h"
#include "universal/setup/OptionDeviceNames.h"

class CPrinterData;

struct DeviceReport {
    TOOL_RETURN_VAL values;
    DeviceTrays trays;
};

// Options that the device doesn't tell about stay as they are. The setup, to which the options belong, has the device's memory.
void DetectOptions(const DeviceReport& report, const OptionDeviceNames& names, const MD_BASE& model, DeviceOptions& options);

// The directory service offers the printer as one that prints on both sides, or not.
void StoreDuplexSupport(CPrinterData& printer, bool bDuplex);
