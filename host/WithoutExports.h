// Stands in for functions that the driver's module doesn't export yet, with the same answers.
#pragma once
#include "platform/driver.h"

BOOL PrinterEventWithoutExport(WCHAR* szPrinterName, INT nEvent, DWORD dwFlags, LPARAM lParam);
