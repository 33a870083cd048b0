/*
 * Writes the name of each printer on its own line. The number of those with unreadable names goes
 * to the error stream, so a program that reads the output gets names alone.
 */
#include <iostream>
#include "host/Command.h"
#include "host/PrintHost.h"
#include "host/PrinterList.h"

static void Run(const Arguments& arguments) {
    const PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    int unreadable = 0;
    for (const std::string& printer : ListPrinters(&unreadable)) std::cout << printer << "\n";
    if (unreadable) std::cerr << "Printers whose name can't be read are left out: " << unreadable << "\n";
}

extern const Command printersCommand{
    .name = "printers",
    .operands = "",
    .summary = "List the printers",
    .details = "",
    .options = {},
    .run = Run,
};
