// Asks for a password: from the terminal without showing it, or as a line of the standard input.
#pragma once
#include <string>

std::string ReadSecret(const std::string& question);
