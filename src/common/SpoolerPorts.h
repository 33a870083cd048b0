// The ports that this computer prints to.
#pragma once
#include <optional>
#include <string>
#include "platform/spooler.h"

struct SpoolerPort {
    std::u16string monitor, description;   // either may be empty
};
std::optional<SpoolerPort> FindPort(const std::u16string& portName);   // the name to the letter
std::u16string GetPortName(HANDLE hPrinter);                           // empty when the spooler doesn't tell
