#include "host/Command.h"

const std::vector<const Command*>& AllCommands() {
    static const std::vector<const Command*> commands{&capabilitiesCommand, &convertCommand,  &demoCommand,  &eventCommand,
                                                      &installCommand,      &loadCommand,     &modelCommand, &preferencesCommand,
                                                      &printcapsCommand,    &printersCommand, &ticketCommand};
    return commands;
}
