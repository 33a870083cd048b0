// Lists for people, no wider than their terminal.
#pragma once
#include <iosfwd>
#include <string>
#include <vector>

// Starts with "title"; the entries begin at column "indent", in further lines too.
void PrintList(std::ostream& out, const std::string& title, std::size_t indent, const std::vector<std::string>& entries,
               const std::string& separator = ",");
