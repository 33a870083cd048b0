// Learns from a device's own report which options it has.
#pragma once
#include "api/UniversalRecords.h"
#include "settings/DeviceOptions.h"
#include "universal/setup/OptionDeviceNames.h"

struct DeviceReport {
    TOOL_RETURN_VAL values;
    DeviceTrays trays;
};

// Options that the device doesn't tell about stay as they are. The setup, to which the options belong, has the device's memory.
void DetectOptions(const DeviceReport& report, const OptionDeviceNames& names, const MD_BASE& model, DeviceOptions& options);
