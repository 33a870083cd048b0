/*
 * Shows a printer's options or changes one of them. Request takes the typed word apart into an
 * option, an item and a new value, and rejects bad input before the host is opened. Run makes the
 * change, if there is one, then reads the chosen option, or all of them, into a list of
 * ShownOption. PrintJson or PrintTable writes that list, so both show the same data.
 */
#include <charconv>
#include <iomanip>
#include <iostream>
#include <optional>
#include "host/Command.h"
#include "host/Json.h"
#include "host/PrintHost.h"
#include "host/PrinterOptions.h"

namespace {

// "3117:1234=Sales": an option's number, which of its items is meant, and a new value.
struct Request {
    // "3117:1234=Sales" is split at the equals sign into "3117:1234" and the value "Sales", then
    // at the colon into the number 3117 and the question "1234".
    explicit Request(const std::string& word) {
        const std::size_t equals = word.find('=');
        // Only the first equals sign counts, so a value may contain others. "20=" gives an empty
        // value, which is still a change; "20" gives none and only reads.
        if (equals != word.npos) value = word.substr(equals + 1);
        const std::string option = word.substr(0, equals);
        const std::size_t colon = option.find(':');
        row = &ParseNumber(option.substr(0, colon));
        // Without a colon the question stays empty, which means the option as a whole.
        if (colon == option.npos) return;
        question = option.substr(colon + 1);
        // A colon needs an item behind it, and the option must be one that has items.
        if (question.empty() || PrinterOptions::DescribeQuestion(*row).empty())
            throw UsageError("Option " + std::to_string(row->dwID) + " can't be asked for '" + question + "'");
    }

    // Points to the row that FindOption returned; it is never null once the constructor has
    // finished.
    const OptionRow* row;
    std::string question;
    std::optional<std::string> value;

private:
    static const OptionRow& ParseNumber(const std::string& word) {
        DWORD id = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), id);
        // The number has to use up the whole word: "20x" stops at the x and is rejected, as are an
        // empty word and a number too large for a DWORD.
        const OptionRow* const option = error == std::errc{} && end == word.data() + word.size() ? FindOption(id) : nullptr;
        if (!option) throw UsageError("There is no option '" + word + "'; without a number, all are listed");
        return *option;
    }
};

struct ShownOption {
    const OptionRow* row;
    std::string value, question, mayBe;
};

void PrintJson(const std::vector<ShownOption>& options) {
    const char* separator = "[";
    for (const auto& [row, value, question, mayBe] : options) {
        // The first pass writes the opening bracket and leaves a comma behind for the passes that
        // follow.
        std::cout << std::exchange(separator, ",") << "\n  {\"number\": " << row->dwID << ", \"name\": " << QuoteJson(row->szName)
                  << ", \"value\": " << QuoteJson(value) << ", \"may_be\": " << QuoteJson(mayBe);
        if (!question.empty()) std::cout << ", \"asked_by\": " << QuoteJson(question);
        std::cout << "}";
    }
    std::cout << "\n]\n";
}

void PrintTable(const std::vector<ShownOption>& options) {
    constexpr std::size_t LONGEST_NAME = 38, LONGEST_VALUE = 40;
    for (const auto& [row, value, question, mayBe] : options) {
        // Long values are cut only in a list: 41 characters become the first 37 and "...", which
        // fills the column of 40. A single option is shown in full.
        const bool isCut = options.size() > 1 && value.size() > LONGEST_VALUE;
        // Left alignment stays on in the stream until it is changed, so it is set back below;
        // otherwise the next number would no longer stand at the right of its 5 places.
        std::cout << std::setw(5) << row->dwID << "  " << std::left << std::setw(LONGEST_NAME) << row->szName << std::setw(LONGEST_VALUE)
                  << (isCut ? value.substr(0, LONGEST_VALUE - 3) + "..." : value) << std::right << "  " << mayBe;
        if (!question.empty()) std::cout << "  (asked as " << row->dwID << ":" << question << ")";
        std::cout << "\n";
    }
}

void Run(const Arguments& arguments) {
    const std::string& printer = arguments.operands[0];
    std::optional<Request> request;
    if (arguments.operands.size() > 1) request.emplace(arguments.operands[1]);
    const bool changes = request && request->value;
    if (arguments.options.contains("ask-password") && !changes) throw UsageError("--ask-password goes with a new value");

    // The root is opened for writing only when a value is to be changed.
    const PrintHost printHost(arguments.root, changes ? PrintHost::Root::Existing : PrintHost::Root::OnlyRead);
    PrinterDriver driver(printer);
    PrinterOptions options(driver, printer);
    std::string given;
    // What Change returns is kept for options that can't be read back; the loop shows it in place
    // of a read value.
    if (changes) given = options.Change(*request->row, request->question, *request->value, arguments.options.contains("ask-password"));
    const std::string question = request ? request->question : "";
    std::vector<ShownOption> shown;
    for (const OptionRow* row : request ? std::vector{request->row} : GetAllOptions()) {
        const std::string value = row->HasGet() ? options.Read(*row, question) : given;
        // An empty value is an error only when an item was asked for and nothing was changed. An
        // option read as a whole may well be empty.
        if (value.empty() && !question.empty() && !changes)
            throw std::runtime_error("No answer for '" + question + "'. " + options.DescribeError());
        shown.push_back({row, value, PrinterOptions::DescribeQuestion(*row), options.DescribeValues(*row, question)});
    }
    arguments.options.contains("json") ? PrintJson(shown) : PrintTable(shown);
}

}   // namespace

extern const Command optionCommand{
    .name = "option",
    .operands = "PRINTER [NUMBER[:ITEM][=VALUE]]",
    .summary = "Show a printer's options by number, or change one for everybody",
    .details =
        "For example: spoolhost option \"Sample Colour\" 20=4,1\n"
        "The members of a value stand behind each other with a comma between them, the items of a list with a semicolon.\n"
        "A text that is the last member may have commas itself: \"110=1,3,Draft,1,3-5\".\n"
        "Some options have an item for each device, account, login or colour. The item stands behind the number, and its value\n"
        "then consists of the other members: 3003:2 is the third device, \"3117:1234=,Sales\" names the account 1234.\n"
        "Numbers that are left empty stay as they are.\n"
        "Passwords are never shown. One that is an option's whole value is asked for when it is left empty.\n",
    .options = {{"ask-password", nullptr, "asks for those that stand among other members and are left empty, too"},
                {"json", nullptr, "the same for programs, as JSON"}},
    .run = Run,
};
