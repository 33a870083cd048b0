// How functions hand out texts.
#pragma once
#include <string_view>
#include "platform/base.h"

namespace platform {

// The units written without the terminator; when the room doesn't do, the units needed with it and nothing is written.
DWORD GiveText(std::u16string_view text, WCHAR* szOut, DWORD cchOut);
DWORD GiveText(std::string_view text, char* szOut, DWORD cchOut);

// What fits is written and terminated. The units written; when the text is cut, the capacity and last error 122.
DWORD GiveCutText(std::u16string_view text, WCHAR* szOut, DWORD cchOut);
DWORD GiveCutText(std::string_view text, char* szOut, DWORD cchOut);

}   // namespace platform
