// Reads the words after "spoolhost".
#pragma once
#include <span>
#include "host/Command.h"

struct CommandLine {
    const Command* command = nullptr;
    bool help = false;   // of the command, or of the program when there is no command
    Arguments arguments;
};

// Throws UsageError; "line" then holds what was understood so far.
void ReadCommandLine(std::span<char* const> words, CommandLine& line);

const std::vector<Option>& CommonOptions();   // what every command takes
