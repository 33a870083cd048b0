// What the property sheets report about their settings.
#pragma once
#include "printerdata/CPrinterData.h"

// Only when the user has agreed, which the settings themselves tell. They may be null.
void ReportSettings(CPrinterData& printerData, const PD_MAIN* pMain, const char* szAction);
