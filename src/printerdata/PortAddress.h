// Where a printer's device is, by what the spooler knows of the printer's port.
#pragma once
#include <optional>
#include <string>
#include "printerdata/CPrinterData.h"

struct PortAddress {
    enum class Kind { Unknown, Address, Host } kind = Kind::Unknown;   // Unknown: the text is empty
    std::u16string text;   // as the configuration tool is told it, with the number of its port behind a web address

    std::u16string GetHost() const;   // alone
};

bool IsWsdPort(const std::u16string& portName);   // one for web services is named after its device, not after an address

// Nothing when the port can't be asked, or tells what can't be an address: the text goes into a command line.
std::optional<PortAddress> FindPortAddress(CPrinterData& printer, const std::u16string& portName);

// Whom to ask about the device. A port that doesn't tell may bear its device's name.
std::u16string FindDeviceHost(CPrinterData& printer, const std::u16string& portName);

// A release queue, another monitor's port or a cable doesn't lead to any that can be asked.
bool HasDeviceAddress(CPrinterData& printer, const std::u16string& portName);
