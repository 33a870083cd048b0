/*
 * Installs a plug-in file for a printer or removes it. Both functions take the same two arguments,
 * so the option --remove merely chooses which of them is called. The message is reached only if
 * that call didn't throw.
 */
#include <iostream>
#include "host/Command.h"
#include "host/Installation.h"
#include "host/PrintHost.h"

static void Run(const Arguments& arguments) {
    const std::string &printer = arguments.operands[0], &file = arguments.operands[1];
    const bool remove = arguments.options.contains("remove");
    const PrintHost printHost(arguments.root);
    (remove ? RemovePlugIn : InstallPlugIn)(printer, file);
    std::cout << (remove ? "Removed " : "Installed ") << file << (remove ? " from \"" : " for \"") << printer << "\"\n";
}

extern const Command pluginCommand{
    .name = "plugin",
    .operands = "PRINTER FILE",
    .summary = "Install a plug-in for a printer, or remove it",
    .details = "The next \"spoolhost print\" shows what it makes of a document's settings.\n",
    .options = {{"remove", nullptr, "remove it; FILE needs no folder"}},
    .run = Run,
};
