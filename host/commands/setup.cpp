#include <iostream>
#include "host/Command.h"
#include "host/DriverModules.h"
#include "host/Json.h"
#include "host/Listing.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"
#include "host/UniversalPrinter.h"
#include "universal/search/DeviceQueries.h"
#include "universal/setup/NewPrinter.h"

namespace {

NewPrinter AskDevice(CPrinterData& universal, const std::string& device) {
    const std::u16string address = ToPlatform(device);
    const DeviceQueries queries(universal);
    std::u16string model = WidenDeviceText(queries.AskModelName(address));
    if (model.empty()) model = WidenDeviceText(queries.AskDeviceDescription(address));
    if (model.empty()) throw std::runtime_error("No printer answers at '" + device + "'.");
    return {.name = {}, .address = address, .model = model, .bColour = queries.QueryColorCapability(address)};
}

std::u16string ReadName(const Arguments& arguments) {   // empty: none was given
    const auto given = arguments.options.find("name");
    if (given == arguments.options.end()) return {};
    const std::u16string name = ToPlatform(given->second);
    if (name.size() > LONGEST_PRINTER_NAME)
        throw UsageError("A printer's name can have " + std::to_string(LONGEST_PRINTER_NAME) + " characters");
    if (!IsValidPrinterName(name)) throw UsageError("A printer's name can't have the characters ! \\ ,");
    if (name.find_first_not_of(u' ') == name.npos) throw UsageError("The name is empty");
    return name;
}

void Run(const Arguments& arguments) {
    const std::u16string wantedName = ReadName(arguments);
    const PrintHost printHost(arguments.root);
    const DriverModules modules;
    const auto universal = OpenUniversalPrinter();
    NewPrinter printer = AskDevice(*universal, arguments.operands[0]);
    printer.name = wantedName.empty() ? GetDefaultPrinterName(*universal, printer.model) : wantedName;
    const std::string name = ToUtf8(AddPrinterForDevice(*universal, printer)), model = ToUtf8(printer.model);
    if (name.empty())
        throw std::runtime_error(GetLastError() == ERROR_ACCESS_DENIED ? "The printer can't be added; only administrators may do that."
                                                                       : "The printer can't be added. The printers are as they were.");
    PrinterDriver(name).Tell(PRINTER_EVENT_INITIALIZE);   // as the spooler does
    if (arguments.options.contains("json"))
        std::cout << "{\"printer\": " << QuoteJson(name) << ", \"model\": " << QuoteJson(model)
                  << ", \"device\": " << QuoteJson(arguments.operands[0]) << "}\n";
    else
        std::cout << "Added \"" << name << "\": " << model << " at " << arguments.operands[0] << "\n";
}

}   // namespace

extern const Command setupCommand{
    .name = "setup",
    .operands = "DEVICE",
    .summary = "Add a printer for a device of the network, given by address or host name",
    .details = "",
    .options = {{"name", "NAME", "what to call it; otherwise it's named after its model"},
                {"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
