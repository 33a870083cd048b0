// What a command of spoolhost is. Each one has a file of its own and a row in the table of Commands.cpp.
#pragma once
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

struct Option {
    const char* name;    // as typed after "--"
    const char* value;   // what to call its value in the help; null: the option is a switch
    const char* help;
};

struct Arguments {
    std::string root;                             // folder with the printers, their files and their store
    std::vector<std::string> operands;            // as many as the command's synopsis allows
    std::map<std::string, std::string> options;   // those given; a switch has an empty value

    std::string GetOption(const std::string& name, const std::string& missing = "") const {
        const auto given = options.find(name);
        return given == options.end() ? missing : given->second;
    }
};

struct Command {
    const char* name;
    const char* operands;   // synopsis: "PRINTER [FILE]"; "..." ends the last word that may be repeated
    const char* summary;    // one line, starts with a verb
    const char* details;    // further lines of the command's help; may be empty
    std::vector<Option> options;
    void (*run)(const Arguments&);   // reports failure by throwing
};

// Wrong use of a command, found while it runs: exit code 2 where any other exception gives 1. The text is one sentence.
struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

extern const Command accountsCommand, capabilitiesCommand, configureCommand, convertCommand, demoCommand, eventCommand, findCommand,
    installCommand, loadCommand, modelCommand, optionCommand, pluginCommand, preferencesCommand, printCommand, printcapsCommand,
    printersCommand, setupCommand, sheetCommand, ticketCommand;

const std::vector<const Command*>& AllCommands();   // in the order of the help
