// The driver's machine-wide registry key, where administrators and the installer leave its settings.
#pragma once
#include <optional>
#include <string>
#include "platform/registry.h"

inline constexpr char DRIVER_KEY[] = "SOFTWARE\\Velmora\\DuRerevo";

// The value whatever its type; texts as 8-bit text. Answers the registry's result code.
LONG ReadDriverValue(const char* szValueName, void* pData, DWORD* pcbData);
std::optional<DWORD> ReadDriverNumber(const char* szValueName);   // none: not set, or longer than a number
std::string ReadDriverText(const char* szValueName);              // empty: not set, or longer than any name of a server
