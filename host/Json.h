// Texts in the JSON that commands print for programs.
#pragma once
#include <string>

std::string QuoteJson(const std::string& text);
