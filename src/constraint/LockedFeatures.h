// What an administrator has locked is as the printer's default has it, whoever chose something else, and however long ago.
#pragma once
#include <vector>
#include "settings/Settings.h"

void HoldLockedFeatures(const Settings& settings);   // with their main block
std::vector<BYTE> GetLockedDefault(CApiPrinterData& printer);
