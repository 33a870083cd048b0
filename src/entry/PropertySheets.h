#pragma once
#include <atomic>
#include "platform/base.h"

extern std::atomic<DWORD> g_bDocumentPropertySheet;   // the sheet asked for last: 1 printing preferences, 0 printer properties

namespace NtUI {
BOOL GetIsAppPowerPoint(WCHAR* szPath);   // the program in front; its path replaces the text of MAX_PATH characters
}
