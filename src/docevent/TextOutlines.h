// Hands the renderer the texts that it prints as graphics: those of the printer's current settings.
#pragma once
#include "api/CApiPrinterData.h"

// The device mode is that of the device context; its resolution counts for texts on tabs.
void SendTextOutlines(CApiPrinterData& printer, HDC hdc, const DEVMODEW* pDevMode);
