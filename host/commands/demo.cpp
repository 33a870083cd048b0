#include <iostream>
#include "host/Command.h"

static void Run(const Arguments& arguments) {
    installCommand.run({.root = arguments.root, .operands = {}, .options = {}});
    loadCommand.run({.root = arguments.root, .operands = {}, .options = {}});
    for (const char* printer : {"Sample Colour", "Sample Mono"}) {
        std::cout << "\nWhat \"" << printer << "\" can do\n";
        capabilitiesCommand.run({.root = arguments.root, .operands = {printer}, .options = {}});
        std::cout << "\nThe settings of \"" << printer << "\"\n";
        preferencesCommand.run({.root = arguments.root, .operands = {printer}, .options = {}});
    }
}

extern const Command demoCommand{
    .name = "demo",
    .operands = "",
    .summary = "Install the sample printers and show the driver at work",
    .details = "",
    .options = {},
    .run = Run,
};
