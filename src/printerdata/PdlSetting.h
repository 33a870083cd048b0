// The choices of printer language and output that every device mode carries, as part of a printer's setup.
#pragma once
#include <array>
#include <functional>
#include "printerdata/CPrinterData.h"

// What becomes of a job that is saved to a file: a part of both.
using SavingChoice = std::array<BYTE, sizeof PD_PDLSETTING::abSetup4456>;
SavingChoice GetSavingChoice(const PRINTER_SETUP& setup);
void SetSavingChoice(PRINTER_SETUP& setup, const SavingChoice& choice);

PRINTER_SETUP GetPdlPart(const PD_PDLSETTING& block);   // the language with its options, and nothing else
bool HaveSameLanguage(const PRINTER_SETUP& one, const PRINTER_SETUP& other);

// From now on it is newer than what is stored. False when the device mode has no room for the block.
bool ChangePdlSetting(CPrinterData& printerData, DEVMODEW& devMode, const std::function<void(PRINTER_SETUP&)>& change);

// What has changed since in the printer's setup in use becomes a choice of the current device mode, which goes with the job. False: it has
// no room for that.
bool KeepPdlSetting(CPrinterData& printerData, const PRINTER_SETUP& former);

// A choice in whose place the printer's own counts by now, or one that the user has made since, becomes that one: saved once more, it would
// count again.
void RenewPdlSetting(CPrinterData& printerData, DEVMODEW& devMode);
