/*
 * Turns the words typed by the user into a command, its operands and its options. Reader goes
 * through the words once: the first operand names the command, later ones belong to it, and an
 * option is looked up in what is known at that point. So an option of a command has to follow the
 * command's name, while the common ones may also stand before it. Everything goes straight into
 * the caller's CommandLine, and ReadCommandLine checks for missing or surplus words only
 * afterwards.
 */
#include "host/CommandLine.h"
#include <algorithm>
#include <sstream>
#include "host/Places.h"

const std::vector<Option>& CommonOptions() {
    static const std::vector<Option> options{
        {"root", "DIR", "folder with the printers, their files and their store"},
        {"help", nullptr, "show this help"},
    };
    return options;
}

namespace {

const Command& FindCommand(const std::string& name) {
    for (const Command* command : AllCommands())
        if (name == command->name) return *command;
    throw UsageError("There is no command '" + name + "'");
}

const Option& FindOption(std::string_view name, const Command* command) {
    static const std::vector<Option> none;
    for (const auto* options : {command ? &command->options : &none, &CommonOptions()})
        for (const Option& option : *options)
            if (name == option.name) return option;
    throw UsageError("There is no option '--" + std::string(name) + "'");
}

// Takes the synopsis word by word. With PRINTER [FILE], no operands give "PRINTER is missing" and
// three give an error about the third; a word with ... ends the check, as any number may follow.
void CheckOperandCount(const Command& command, const std::vector<std::string>& operands) {
    std::istringstream synopsis(command.operands);
    std::size_t allowed = 0;
    for (std::string word; synopsis >> word; ++allowed) {
        if (allowed >= operands.size() && word.front() != '[') throw UsageError(word + " is missing");
        if (word.find("...") != std::string::npos) return;
    }
    if (operands.size() > allowed) throw UsageError("'" + operands[allowed] + "' is one word too many");
}

bool IsPicture(const std::string& file) { return file.ends_with(".png"); }

class Reader {
public:
    Reader(std::span<char* const> words, CommandLine& line) : m_words(words), m_line(line) {}

    void Read() {
        bool optionsEnded = false;
        while (m_next < m_words.size()) {
            const std::string word = m_words[m_next++];
            // A lone hyphen counts as an operand, and so does everything after --.
            if (optionsEnded || word.size() < 2 || word[0] != '-')
                ReadOperand(word);
            else if (word == "--")
                optionsEnded = true;
            else
                ReadOption(word == "-h" ? "--help" : word);
        }
    }

private:
    void ReadOperand(const std::string& word) {
        if (m_line.command)
            m_line.arguments.operands.push_back(word);
        else
            m_line.command = &FindCommand(word);
    }

    void ReadOption(const std::string& word) {
        if (!word.starts_with("--")) throw UsageError("There is no option '" + word + "'");
        const std::size_t equals = word.find('=');
        // For --root=/tmp, equals is 6, and four characters from the third on give root. Without
        // an equals sign the length is huge and substr takes the rest.
        const Option& option = FindOption(word.substr(2, equals - 2), m_line.command);
        const std::string name = std::string("'--") + option.name + "'";
        std::string value;
        // The next word is taken as the value unless it starts with --; such a value can only be
        // given after an equals sign.
        if (equals != std::string::npos)
            value = word.substr(equals + 1);
        else if (option.value && m_next < m_words.size() && !std::string_view(m_words[m_next]).starts_with("--"))
            value = m_words[m_next++];
        if (!option.value && equals != std::string::npos) throw UsageError(name + " takes no value");
        if (option.value && value.empty()) throw UsageError(name + " needs a value");
        if (option.value && IsPicture(option.value) && !IsPicture(value))
            throw UsageError(name + " writes PNG files: the name ends in .png");
        m_line.arguments.options[option.name] = value;
    }

    std::span<char* const> m_words;
    std::size_t m_next = 0;
    CommandLine& m_line;
};

}   // namespace

void ReadCommandLine(std::span<char* const> words, CommandLine& line) {
    Reader(words, line).Read();
    auto& options = line.arguments.options;
    line.help = options.contains("help");
    // Help is wanted even when the command or its operands are missing, so nothing further is
    // checked, and root stays empty.
    if (line.help) return;
    if (!line.command) throw UsageError("A command is missing");
    CheckOperandCount(*line.command, line.arguments.operands);
    line.arguments.root = options.contains("root") ? options["root"] : DefaultRoot();
}
