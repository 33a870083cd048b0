// What one caller changed in a record that others may have changed since: told by member, and in flag words by bit.
#pragma once
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"

// Lays what differs between the first two over the third.
void CarryChanges(const PRINTER_SETUP& before, const PRINTER_SETUP& after, PRINTER_SETUP& setup);
void CarryChanges(const PD_MAIN& before, const PD_MAIN& after, PD_MAIN& main);
void CarryPublicChanges(const DEVMODEW& before, const DEVMODEW& after, DEVMODEW& devMode);
