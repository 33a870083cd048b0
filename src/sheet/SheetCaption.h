// The universal driver's sheets tell in their caption which model the printer is.
#pragma once
#include <string>
#include "printerdata/CPrinterData.h"

void ShowModelInCaption(HWND hwndSheet, CPrinterData& printerData);

// The caption with the model in the printer name's place. Doing it again changes nothing.
std::u16string PutModelIntoCaption(std::u16string_view caption, std::u16string_view printerName, const std::u16string& model);
