// For whom a job is printed.
#pragma once
#include <string>
#include <string_view>
#include "platform/base.h"

// The user of the thread that prints; empty when the system doesn't say. Somebody else's name never stands in.
std::u16string GetPrintingUser();
bool IsSameUser(std::u16string_view left, std::u16string_view right);   // whatever the case of the letters a to z
