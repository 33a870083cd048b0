// Where the paper comes from, by the ids of the model. Programs may know the same sources by others: an administrator can give each
// source the id that an older program expects, and the public device mode holds those.
#pragma once
#include "settings/SettingFields.h"

namespace setting {

WORD GetPaperSource(CApiPrinterData& printer, const DEVMODEW& devMode);
double GetPaperSource(const Settings& settings);
void SetPaperSource(const Settings& settings, double value);
inline constexpr SettingField PAPER_SOURCE = {HasDevMode, GetPaperSource, SetPaperSource};

}   // namespace setting
