// The devices that can be attached to the printer: which of them are there, and which go together.
#pragma once
#include "settings/Settings.h"

constexpr DWORD MOST_DEVICE_OPTIONS = 32;   // one bit each

bool IsOptionInstalled(const Settings& settings, DWORD dwOption);
// Takes away what can't work without it. Does nothing when another device stands in its place, or one that it needs is missing.
void InstallOption(const Settings& settings, DWORD dwOption, bool bInstalled);
