/*
 * Writes the capabilities that TicketProvider makes for a printer as indented XML to the standard
 * output. The root is opened only for reading, since the command just asks the driver.
 */
#include <iostream>
#include "host/Command.h"
#include "host/PrintHost.h"
#include "host/TicketProvider.h"

static void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    const PrinterDriver driver(arguments.operands[0]);
    std::cout << IndentXml(*TicketProvider(driver).GetCapabilities().Get()) << "\n";
}

extern const Command printcapsCommand{
    .name = "printcaps",
    .operands = "PRINTER",
    .summary = "Print what a printer offers to print tickets",
    .details = "Options that this printer can't do as it is set up are constrained by \"DeviceSettings\".\n",
    .options = {},
    .run = Run,
};
