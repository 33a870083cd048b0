/*
 * Hands out one shared table with the addresses of the commands, built at the first call and kept
 * for the rest of the run.
 */
#include "host/Command.h"

const std::vector<const Command*>& AllCommands() {
    static const std::vector<const Command*> commands{
        &accountsCommand,  &capabilitiesCommand, &configureCommand, &convertCommand, &demoCommand,   &eventCommand,       &findCommand,
        &installCommand,   &loadCommand,         &modelCommand,     &optionCommand,  &pluginCommand, &preferencesCommand, &printCommand,
        &printcapsCommand, &printersCommand,     &setupCommand,     &sheetCommand,   &ticketCommand};
    return commands;
}
