#include <iostream>
#include "host/Command.h"
#include "host/GivenFile.h"
#include "host/PrintHost.h"
#include "host/PrinterSettings.h"
#include "host/TicketProvider.h"

namespace {

void Run(const Arguments& arguments) {
    if (arguments.options.contains("read") && arguments.operands.size() > 1)
        throw UsageError("'" + arguments.operands[1] + "' has no meaning beside --read, which takes the settings from the ticket");
    const PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    PrinterDriver driver(arguments.operands[0]);
    DeviceMode settings = ChangeSettings(driver, std::span(arguments.operands).subspan(1));
    TicketProvider provider(driver);
    if (const std::string file = arguments.GetOption("read"); !file.empty()) {
        const bool isInput = file == "-";
        const std::string name = isInput ? "The standard input" : file;
        std::ifstream opened;
        if (!isInput) opened = OpenGivenFile(file);
        settings = provider.ReadTicket(*LoadXml(isInput ? std::cin : opened, name).Get(), settings, name);
        PrintSettings(driver, settings);
    } else {
        std::cout << IndentXml(*provider.GetTicket(settings).Get()) << "\n";
    }
}

}   // namespace

extern const Command ticketCommand{
    .name = "ticket",
    .operands = "PRINTER [SETTING=VALUE...]",
    .summary = "Print the print ticket of a user's settings",
    .details = "Settings given here stand in the ticket only; \"preferences\" tells their names and keeps them.\n",
    .options = {{"read", "FILE", "show the settings that this print ticket gives instead; - is the standard input"}},
    .run = Run,
};
