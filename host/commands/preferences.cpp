/*
 * Shows the settings a printer has for its user, after changing them if any words follow the
 * printer's name. Without such words the root is opened only for reading.
 */
#include "host/Command.h"
#include "host/PrintHost.h"
#include "host/PrinterSettings.h"

namespace {

void Run(const Arguments& arguments) {
    const bool changes = arguments.operands.size() > 1;
    const PrintHost printHost(arguments.root, changes ? PrintHost::Root::Existing : PrintHost::Root::OnlyRead);
    PrinterDriver driver(arguments.operands[0]);
    if (changes) driver.ChangeUserSettings([&] { return ChangeSettings(driver, std::span(arguments.operands).subspan(1)); });
    // Read from the driver again after a change, so the output shows what was kept and not merely
    // what was typed.
    DeviceMode settings = driver.GetUserSettings();
    PrintSettings(driver, settings);
}

}   // namespace

extern const Command preferencesCommand{
    .name = "preferences",
    .operands = "PRINTER [SETTING=VALUE...]",
    .summary = "Show how a printer is set for its user, or change it",
    .details =
        "For example: spoolhost preferences \"Sample Colour\" paper=A3 duplex=long copies=3\n"
        "Paper of any other size, in millimetres: paper=Custom width=200 length=300\n"
        "A setting or value that doesn't exist is answered by those that do.\n",
    .options = {},
    .run = Run,
};
