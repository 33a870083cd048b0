// The platform's texts and errors, for people.
#pragma once
#include <stdexcept>
#include <string>
#include <vector>
#include "platform/base.h"

std::u16string ToPlatform(const std::string& text);
std::string ToUtf8(const std::u16string& text);

std::runtime_error PlatformError(const std::string& whatFailed, DWORD error);

bool IsSameWord(const std::string& a, const std::string& b);   // in any letter case
std::string Join(const std::vector<std::string>& words);       // "A4, A5"
