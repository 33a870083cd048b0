/*
 * Tries whether a module can be loaded and unloaded again. The success line comes last, after the
 * module and the host have been closed, so an exception from any step before it keeps it from
 * being printed.
 */
#include <iostream>
#include "host/Command.h"
#include "host/Installation.h"
#include "host/LoadedModule.h"
#include "host/PlatformText.h"
#include "host/PrintHost.h"

static void Run(const Arguments& arguments) {
    const std::u16string name = arguments.operands.empty() ? DRIVER_MODULE : ToPlatform(arguments.operands[0]);
    // A name without a slash or backslash is looked for in the driver's folder; one that has
    // either is taken as a whole path.
    const bool bareName = name.find_first_of(u"\\/") == std::u16string::npos;
    const std::u16string path = bareName ? DRIVER_FOLDER + name : name;
    PrintHost printHost(arguments.root, PrintHost::Root::OnlyRead);
    const std::string version = FileVersion(path);
    { const LoadedModule module(path); }
    printHost.Close();
    std::cout << ToUtf8(name) << (version.empty() ? "" : " " + version) << " loads and unloads cleanly\n";
}

extern const Command loadCommand{
    .name = "load",
    .operands = "[MODULE]",
    .summary = "Load a module and unload it again",
    .details = "MODULE is a file of the driver's folder, or a whole platform path; without it, the driver's own module.\n",
    .options = {},
    .run = Run,
};
