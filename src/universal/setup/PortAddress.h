// Where the configuration tool finds a printer's device, by what the spooler knows of the printer's port.
#pragma once
#include <optional>
#include <string>
#include "printerdata/CPrinterData.h"

struct PortAddress {
    enum class Kind { Unknown, Address, Host } kind = Kind::Unknown;   // Unknown: the text is empty
    std::u16string text;
};

// Nothing when the port can't be asked, or tells what can't be an address: the text goes into a command line.
std::optional<PortAddress> FindPortAddress(CPrinterData& printer, const std::u16string& portName);
