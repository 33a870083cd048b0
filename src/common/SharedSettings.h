// What holds for all printers of the maker on this computer.
#pragma once
#include <optional>
#include "common/StoredValue.h"

StoredValue ReadSharedValue(const WCHAR* szName);
std::optional<DWORD> ReadSharedSetting(const WCHAR* szName);   // none: not set, or no number
