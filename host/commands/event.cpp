/*
 * Passes one of three events in the life of a printer to its driver. The table pairs the word
 * typed for an event with the driver call that carries it out and with the words that report
 * success. Run looks the word up, opens the host and then the driver, and turns a false result of
 * the call into an error.
 */
#include <algorithm>
#include <iostream>
#include "host/Command.h"
#include "host/PrintHost.h"
#include "host/PrinterDriver.h"

static constexpr struct {
    const char *name, *done;
    bool (*tell)(PrinterDriver&);
} EVENTS[] = {
    {"install", "The driver is set up for", [](PrinterDriver& driver) { return driver.Tell(PRINTER_EVENT_INITIALIZE); }},
    {"upgrade", "The driver has upgraded", [](PrinterDriver& driver) { return driver.Upgrade(); }},
    {"remove", "The driver has removed its data of", [](PrinterDriver& driver) { return driver.Tell(PRINTER_EVENT_DELETE); }},
};

static void Run(const Arguments& arguments) {
    const std::string &printer = arguments.operands[0], &name = arguments.operands[1];
    // The word is looked up before the host is opened, so a mistyped event fails without touching
    // the root.
    const auto event = std::ranges::find(EVENTS, name, [](const auto& known) { return std::string(known.name); });
    if (event == std::end(EVENTS)) throw UsageError("There is no event '" + name + "': choose install, upgrade or remove");
    const PrintHost printHost(arguments.root);
    PrinterDriver driver(printer);
    if (!event->tell(driver)) throw std::runtime_error("The driver couldn't follow the event '" + name + "'.");
    std::cout << event->done << " \"" << printer << "\"\n";
}

extern const Command eventCommand{
    .name = "event",
    .operands = "PRINTER install|upgrade|remove",
    .summary = "Tell the driver that a printer was installed, upgraded or removed",
    .details = "\"remove\" deletes what the driver stored for the printer. The printer itself stays; \"install\" sets it up again.\n",
    .options = {},
    .run = Run,
};
