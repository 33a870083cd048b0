#include <iostream>
#include "host/Command.h"
#include "host/PrintHost.h"
#include "host/PrinterList.h"

static void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    for (const std::string& printer : ListPrinters()) std::cout << printer << "\n";
}

extern const Command printersCommand{
    .name = "printers",
    .operands = "",
    .summary = "List the printers",
    .details = "",
    .options = {},
    .run = Run,
};
