#pragma once
#include <iosfwd>
#include "host/Command.h"

void PrintHelp(std::ostream& out, const Command* command);   // null: the program and its commands
