// The print-management server's say at the start of a job: who prints, what he may print, and what is left of his account.
#pragma once
#include "lists/JobLogin.h"
#include "printerdata/CPrinterData.h"

namespace policies {

enum class JobVerdict {
    Declined,   // the user doesn't want the settings that are left to him
    Confirmed,
    CancelledByNotice,   // the setup cancels jobs whose settings were changed
    Changed,             // settings were changed, and nobody is asked
    Unchanged,
    LoginFailed,
    Restricted,
    NotAllowed,   // by the account
    QuotaUsedUp
};
JobVerdict OnPolicyManagerLogin(CPrinterData& printerData, const JobLogin& login);

}   // namespace policies
