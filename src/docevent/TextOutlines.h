// Hands the renderer the texts that it prints as graphics, when a device context is new.
#pragma once
#include "api/CApiPrinterData.h"

void SendWatermarkOutline(CApiPrinterData& printer, HDC hdc);
void SendTabOutlines(CApiPrinterData& printer, HDC hdc, const DEVMODEW& devMode);   // for a renderer without fonts
