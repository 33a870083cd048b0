#pragma once
#include "platform/base.h"

namespace NtUI {
BOOL GetIsAppPowerPoint(WCHAR* szPath);   // the program in front; its path replaces the text of MAX_PATH characters
}
