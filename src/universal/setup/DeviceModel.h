// Which model a printer's device is, as it tells itself.
#pragma once
#include <optional>
#include <string>
#include "universal/setup/DeviceContact.h"

struct DeviceModel {
    std::string name;   // empty: another maker's
    bool bColour;
};

// Nothing when the device is silent, or falls silent before it has told all.
std::optional<DeviceModel> AskDeviceModel(CPrinterData& printer, DeviceContact* pContact);   // null: nobody has looked for it yet
