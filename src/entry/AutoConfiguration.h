// Asking a device, unnoticed by the user, which options it has.
#pragma once
#include "printerdata/CPrinterData.h"

enum class AutoConfigResult {
    NotThere,     // the tool can't serve this printer
    Silent,       // the device didn't tell its options this time
    NewModel,     // as before, but the printer has become the model that its device is now
    OtherModel,   // the device is another one than the printer's
    Done,         // the printer is what its device is, with the options that can be found out
};

// On success the answers are stored with the printer.
AutoConfigResult RunSilentAutoConfig(CPrinterData& printerData, BOOL bForce, BOOL bLocalSystem);

// A new printer is configured by its event, which succeeds whatever its device does. Who has added the printer learns here whether the
// device was silent, or another one.
void NoteFirstAutoConfig(CPrinterData& printerData, AutoConfigResult result);
bool HasFirstAutoConfigFailed(CPrinterData& printerData);

bool IsSilentAutoConfigDue(CPrinterData& printerData);   // devices aren't asked at every change; notes the time when it is due
