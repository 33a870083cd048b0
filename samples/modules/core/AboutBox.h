// Who made this and for which printer.
#pragma once
#include "platform/windows.h"

class CApiPrinterData;

void ShowAboutBox(HWND hwndOwner, HMODULE hModule, CApiPrinterData& printer);
