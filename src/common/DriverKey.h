// The driver's machine-wide registry key, where administrators and the installer leave its settings.
#pragma once
#include "platform/registry.h"

inline constexpr char DRIVER_KEY[] = "SOFTWARE\\Velmora\\DuRerevo";

// The value whatever its type; texts as 8-bit text. Answers the registry's result code.
LONG ReadDriverValue(const char* szValueName, void* pData, DWORD* pcbData);
