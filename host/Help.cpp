#include "host/Help.h"
#include <algorithm>
#include <iomanip>
#include <iostream>
#include "host/CommandLine.h"
#include "host/Places.h"

namespace {

using Row = std::pair<std::string, std::string>;

void PrintRows(std::ostream& out, const char* heading, const std::vector<Row>& rows) {
    std::size_t width = 0;
    for (const Row& row : rows) width = std::max(width, row.first.size());
    out << "\n" << heading << "\n";
    for (const auto& [left, right] : rows) out << "  " << std::left << std::setw(static_cast<int>(width) + 2) << left << right << "\n";
}

std::vector<Row> OptionRows(const std::vector<Option>& ownOptions) {
    std::vector<Row> rows;
    for (const auto* options : {&ownOptions, &CommonOptions()})
        for (const Option& option : *options)
            rows.emplace_back(std::string("--") + option.name + (option.value ? std::string(" ") + option.value : ""), option.help);
    return rows;
}

}   // namespace

void PrintHelp(std::ostream& out, const Command* command) {
    if (command) {
        out << "Usage: spoolhost " << command->name << " [OPTION...]" << (*command->operands ? " " : "") << command->operands << "\n\n"
            << command->summary << ".\n"
            << command->details;
    } else {
        std::vector<Row> rows;
        for (const Command* each : AllCommands()) rows.emplace_back(each->name, each->summary);
        out << "Usage: spoolhost COMMAND [OPTION...] [ARGUMENT...]\n\n"
            << "A small print host: it plays the spooler and the applications that load the printer driver.\n";
        PrintRows(out, "Commands (each has a --help of its own):", rows);
    }
    PrintRows(out, "Options:", OptionRows(command ? command->options : std::vector<Option>{}));
    out << "\nWithout --root the folder is " << DefaultRoot() << ".\n";
}
