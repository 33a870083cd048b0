// The platform's texts and errors, for people.
#pragma once
#include <stdexcept>
#include <string>
#include "platform/base.h"

std::u16string ToPlatform(const std::string& text);
std::string ToUtf8(const std::u16string& text);

std::runtime_error PlatformError(const std::string& whatFailed, DWORD error);
