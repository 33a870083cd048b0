// The texts of the system's own windows, in the language of the person.
#pragma once
#include "platform/types.h"

namespace platform {

const WCHAR* InUserLanguage(const WCHAR* szEnglish);   // the English text itself where there is no other

}   // namespace platform
