// What a person may choose: a setting takes a value when the driver's rules leave it with the others that are set.
#pragma once
#include "api/CApiPrinterData.h"
#include "settings/Settings.h"

// Brings settings in step with each other and with what the printer can do.
void Correct(CApiPrinterData& printer, DEVMODEW& devMode);

// Sets one value in a device mode, or in the printer's setup, and corrects the others. False: the rules took it back.
bool Choose(CApiPrinterData& printer, DEVMODEW& devMode, const SettingField& field, LONG lValue, DEVMODEW* pShown = nullptr);

// The same on a copy: everything stays as it is.
bool IsPossible(CApiPrinterData& printer, const DEVMODEW& devMode, const SettingField& field, LONG lValue);
