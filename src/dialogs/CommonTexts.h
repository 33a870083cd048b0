// Texts that most dialogs show. Each dialog names those of its own.
#pragma once
#include "platform/types.h"

inline constexpr WORD TEXT_OK = 915, TEXT_CANCEL = 916;
