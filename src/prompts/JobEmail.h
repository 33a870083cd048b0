// The address for the message about a job: checked, and kept where the model's printers look for it.
#pragma once
#include <string>
#include <string_view>
#include "api/CApiPrinterData.h"

inline constexpr SIZE_T SHORT_ADDRESS = 128, LONG_ADDRESS = 256;   // characters

WORD FindAddressFault(std::u16string_view address);   // number of the text that says what is wrong; 0: nothing

// In the printer setup. The field that the model doesn't use is emptied.
void KeepEmailAddress(CApiPrinterData& printerData, const std::u16string& address);
