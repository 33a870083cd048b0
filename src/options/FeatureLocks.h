// Features that an administrator keeps users from changing.
#pragma once
#include "api/PrinterSetup.h"

// The mask of option 3107. A feature is locked when both of its marks are set.
DWORD GetLockedFeatures(const PRINTER_SETUP& setup);
