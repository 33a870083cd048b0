// What prompts look at in a typed text.
#pragma once
#include <string>
#include <string_view>
#include "platform/base.h"

bool IsDigitsOnly(std::u16string_view text);   // an empty one, too

enum class EmailCheck { Good, Empty, Malformed, HasSpace, HasOtherLetters };
EmailCheck CheckEmailAddress(std::u16string_view address);
