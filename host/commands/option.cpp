#include <charconv>
#include <iomanip>
#include <iostream>
#include "host/Command.h"
#include "host/Json.h"
#include "host/PrintHost.h"
#include "host/PrinterOptions.h"

namespace {

const OptionRow& ParseNumber(const std::string& word) {
    DWORD id = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), id);
    const OptionRow* const option = error == std::errc{} && end == word.data() + word.size() ? FindOption(id) : nullptr;
    if (!option) throw UsageError("There is no option '" + word + "'; without a number, all are listed");
    return *option;
}

void PrintJson(PrinterOptions& options, const std::vector<const OptionRow*>& rows) {
    const char* separator = "[";
    for (const OptionRow* row : rows) {
        std::cout << std::exchange(separator, ",") << "\n  {\"number\": " << row->dwID << ", \"name\": " << QuoteJson(row->szName)
                  << ", \"value\": " << QuoteJson(options.Read(*row)) << ", \"may_be\": " << QuoteJson(options.DescribeValues(*row)) << "}";
    }
    std::cout << "\n]\n";
}

void PrintTable(PrinterOptions& options, const std::vector<const OptionRow*>& rows) {
    constexpr std::size_t LONGEST_VALUE = 40;
    for (const OptionRow* row : rows) {
        std::string value = options.Read(*row);
        if (rows.size() > 1 && value.size() > LONGEST_VALUE) value = value.substr(0, LONGEST_VALUE - 3) + "...";
        std::cout << std::setw(5) << row->dwID << "  " << std::left << std::setw(36) << row->szName << std::setw(LONGEST_VALUE) << value
                  << std::right << "  " << options.DescribeValues(*row) << "\n";
    }
}

void Run(const Arguments& arguments) {
    const std::string& printer = arguments.operands[0];
    const std::string word = arguments.operands.size() > 1 ? arguments.operands[1] : "";
    const std::size_t equals = word.find('=');
    const bool changes = equals != word.npos;
    const std::vector<const OptionRow*> rows = word.empty() ? GetAllOptions() : std::vector{&ParseNumber(word.substr(0, equals))};

    const PrintHost printHost(arguments.root, changes ? PrintHost::Root::Existing : PrintHost::Root::OnlyRead);
    PrinterDriver driver(printer);
    PrinterOptions options(driver, printer);
    if (changes) options.Change(*rows[0], word.substr(equals + 1));
    arguments.options.contains("json") ? PrintJson(options, rows) : PrintTable(options, rows);
}

}   // namespace

extern const Command optionCommand{
    .name = "option",
    .operands = "PRINTER [NUMBER[=VALUE]]",
    .summary = "Show a printer's options by number, or change one for everybody",
    .details =
        "For example: spoolhost option \"Sample Colour\" 20=4,1\n"
        "The members of a value stand behind each other with a comma between them, the items of a list with a semicolon.\n"
        "Passwords are never shown; one that is left empty is asked for.\n",
    .options = {{"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
