// Files that somebody names on the command line.
#pragma once
#include <fstream>
#include <string>

std::ifstream OpenGivenFile(const std::string& file);   // throws with the reason when it can't be read
