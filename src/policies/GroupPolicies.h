// The policies that a domain gives its users. A missing one forces nothing.
#pragma once
#include "policies/ForcedSettings.h"

namespace policies {

// Does nothing without a policy key, or for settings without a whole main block. False: one can't be read, and may forbid printing.
bool ApplyGroupPolicies(CPrinterData& printerData, DEVMODEW* pDevMode, Occasion occasion);

}   // namespace policies
