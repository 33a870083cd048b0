// The ports that this computer and its print servers print to.
#pragma once
#include <optional>
#include <string>
#include "platform/spooler.h"

struct SpoolerPort {
    std::u16string monitor, description;   // either may be empty
    bool bDescribed;                       // the monitor gave it a description, if only an empty one

    bool IsTcpIp() const { return description.find(u"TCP/IP") != description.npos; }
};

// The name to the letter. *pbListed: the spooler told its ports, whether or not this one is among them. No server: this computer.
std::optional<SpoolerPort> FindPort(const std::u16string& portName, bool* pbListed = nullptr, std::u16string server = {});
std::u16string GetPortName(HANDLE hPrinter);   // empty when the spooler doesn't tell
