// The automatic configuration of one printer: what its device tells about itself, by the maker's tool and over the network.
#pragma once
#include <optional>
#include <string>
#include "printerdata/CPrinterData.h"

class CVSACT {
public:
    explicit CVSACT(CPrinterData& printer) : m_printer(printer) {}

    BOOL Init();   // FALSE: the printer can't be configured by the tool

    // Empty when no device of that name is known; nothing at all when the thread can't use COM.
    static std::optional<std::u16string> GetIPAddressFromWSDPort(const std::u16string& portName);

private:
    bool IsToolSupported(const MD_BASE& model);
    bool IsToolPresent(const MD_BASE& model);
    bool IsNetworkPort();

    CPrinterData& m_printer;
};
