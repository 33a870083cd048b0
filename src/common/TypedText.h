// What people type, before it is kept.
#pragma once
#include <string>
#include <string_view>
#include "platform/base.h"

enum class Spaces { Plain, Ideographic };                             // Ideographic: those of East Asian keyboards as well
std::u16string TrimSpaces(std::u16string_view text, Spaces spaces);   // around it

bool IsDigitsOnly(std::u16string_view text);   // an empty one, too
