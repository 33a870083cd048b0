#include "host/UniversalPrinter.h"
#include <stdexcept>
#include "host/PrinterDriver.h"
#include "host/PrinterList.h"

std::unique_ptr<CPrinterData> OpenUniversalPrinter() {
    for (const std::string& name : ListPrinters()) {
        auto printer = PrinterDriver(name).OpenSettings();
        if (printer->IsUniversalDriver() && !printer->GetUniversalDriverOFF()) return printer;
    }
    throw std::runtime_error("There is no printer with the universal driver; 'spoolhost install' adds one.");
}
