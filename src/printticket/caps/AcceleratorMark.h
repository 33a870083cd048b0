// Texts of dialogs mark the key that reaches them: "&Paper", and behind words in scripts without such keys "Paper(&P)".
#pragma once
#include <string>
#include "platform/base.h"

void StripAccelerator(std::u16string& text, LANGID wLanguage);   // leaves "&&", which stands for the sign itself
