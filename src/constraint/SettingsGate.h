// The gate that all settings pass, whatever road they come by: merged device modes, jobs, options by number, tickets and sheets.
#pragma once
#include <vector>
#include "api/CApiPrinterData.h"
#include "settings/Settings.h"

// Makes settings valid on this printer and keeps what was chosen wherever it can. Valid ones stay as they are, to the last bit.
// Only the device mode changes, not the printer's setup. False: it isn't one of this driver, and nothing happened.
bool MakeValid(CApiPrinterData& printer, DEVMODEW& devMode);

// An administrator has locked all settings to those with which the security watermarks print.
bool IsQualityLocked(const Settings& settings);

// Asks a valid copy: which paper will be printed on, for example, depends on all settings and the rules.
template<class Ask>
auto AskValid(const Settings& settings, Ask ask) {
    std::vector<BYTE> copy = CopyDevMode(settings.pDevMode);
    const Settings valid(settings.pPrinterData, reinterpret_cast<DEVMODEW*>(copy.data()));
    MakeValid(*settings.pPrinterData, *valid.pDevMode);
    return ask(valid);
}

// Tries a change on a copy. False: the rules take it back.
template<class Change, class Test>
bool IsPossible(const Settings& settings, Change change, Test isKept) {
    std::vector<BYTE> copy = CopyDevMode(settings.pDevMode);
    const Settings tried(settings.pPrinterData, reinterpret_cast<DEVMODEW*>(copy.data()));
    change(tried);
    return MakeValid(*settings.pPrinterData, *tried.pDevMode) && isKept(tried);
}
