// Asking a device, unnoticed by the user, which options it has.
#pragma once
#include "printerdata/CPrinterData.h"

enum class AutoConfigResult {
    NotThere,     // the tool can't serve this printer
    Silent,       // the device didn't tell its options this time
    OtherModel,   // the device is another one than the printer's
    Done,
};

// On success the answers are stored with the printer.
AutoConfigResult RunSilentAutoConfig(CPrinterData& printerData, BOOL bForce, BOOL bLocalSystem);

bool IsSilentAutoConfigDue(CPrinterData& printerData);   // devices aren't asked at every change; notes the time when it is due
