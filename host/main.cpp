#include <filesystem>
#include <iostream>
#include "host/CommandLine.h"
#include "host/Help.h"

int main(int argc, char** argv) {
    CommandLine line;
    try {
        ReadCommandLine({argv + 1, argv + argc}, line);
        if (line.help)
            PrintHelp(std::cout, line.command);
        else
            line.command->run(line.arguments);
        if (!std::cout.flush()) throw std::runtime_error("The output can't be written.");
        return 0;
    } catch (const UsageError& error) {
        std::cerr << "spoolhost: " << error.what() << "; see 'spoolhost " << (line.command ? line.command->name + std::string(" ") : "")
                  << "--help'.\n";
        return 2;
    } catch (const std::filesystem::filesystem_error& error) {
        const std::filesystem::path& culprit = error.path2().empty() ? error.path1() : error.path2();
        std::cerr << "spoolhost: " << culprit.string() << ": " << error.code().message() << ".\n";
        return 1;
    } catch (const std::exception& error) {
        std::cerr << "spoolhost: " << error.what() << "\n";
        return 1;
    }
}
