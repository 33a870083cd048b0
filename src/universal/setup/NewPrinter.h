// A printer of its own for one device of the network.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

struct NewPrinter {
    std::u16string name;      // under which it is added; with a number behind it when it's taken
    std::u16string address;   // or host name, to which its port is made when it's missing
    std::u16string model;     // as the device tells it
    bool bColour = false;
    std::u16string port = {};   // empty: one that is called after the address
};

inline constexpr SIZE_T LONGEST_PRINTER_NAME = 220;    // leaves room for its server's name before it
bool IsValidPrinterName(const std::u16string& name);   // for the spooler: it has characters of its own

// By its model; no other printer has the name.
std::u16string GetDefaultPrinterName(CPrinterData& universal, const std::u16string& model);

// With the universal printer's driver, its port made when it's missing. Answers the name; empty: there is no new printer, and
// the last error tells why.
std::u16string AddPrinterForDevice(CPrinterData& universal, const NewPrinter& printer);
