/*
 * Lets InstallSamples install everything below the root folder, then prints a line for each
 * printer name it returned and, last, where it all is.
 */
#include <iostream>
#include "host/Command.h"
#include "host/Installation.h"

static void Run(const Arguments& arguments) {
    for (const std::string& printer : InstallSamples(arguments.root)) std::cout << "Installed \"" << printer << "\"\n";
    std::cout << "Everything is in " << arguments.root << "\n";
}

extern const Command installCommand{
    .name = "install",
    .operands = "",
    .summary = "Install the driver of this build and the sample printers",
    .details = "Printers that are there already are updated; their settings stay.\n",
    .options = {},
    .run = Run,
};
