// Who may print what: by the print-management server, or by the group policies of the user's domain.
#pragma once
#include "lists/JobLogin.h"
#include "printerdata/CPrinterData.h"

inline bool IsPolicyManagerUsed(const PRINTER_SETUP& setup) { return setup.bPolicyManagerInstalled && setup.bPolicyManagerOn; }

// ---- group policies: into the job's settings, which then follow them -----------------------------------------------------------
void ApplyGroupPolicies(CPrinterData& printerData);

// ---- the server: asks the user itself when the login given doesn't do --------------------------------------------------------------
enum class PolicyLogin {
    Declined = 0,   // the user doesn't want the settings that are left to him
    Confirmed = 1,
    CancelledByNotice = 2,
    Changed = 3,   // settings were changed, and nobody is asked
    NothingToCheck = 4,
    Failed = 5,
    Restricted = 6,
    NotAllowed = 7,   // by the account
    QuotaUsedUp = 8
};
PolicyLogin LogInToPolicyManager(CPrinterData& printerData, const JobLogin& login);
