// Where jobs go and who pays for them, as the converters of tickets and the writer of the capabilities see it.
#pragma once
#include "api/ModelIds.h"
#include "settings/Settings.h"

// ---- jobs that stay on the printer ---------------------------------------------------------------------------------------
inline bool IsJobStored(const Settings& settings) { return settings.pMain->JobStorage.bJobRetention || settings.pMain->CodeJob.bCodeJob; }
inline bool IsStoredAs(const Settings& settings, JobStorageMode eMode) {
    return IsJobStored(settings) && settings.pMain->JobStorage.wJobRetentionMode == eMode;
}
inline bool IsJobTabLocked(const Settings& settings) { return settings.pSetup && settings.pSetup->JobFlags.bLockJobTab; }
inline bool HasBarcode(const Settings& settings) { return settings.pModel->Flags1.CodeJobs && !settings.pModel->Flags2.NoBarcode; }
inline bool HasVirtualMailBoxes(const Settings& settings) { return settings.pModel->Flags1.CodeJobs && !settings.pModel->Flags5.CustomBox; }
inline bool HasUserBoxes(const Settings& settings) { return settings.pModel && settings.pModel->Flags5.CustomBox; }

// ---- accounts and logins ---------------------------------------------------------------------------------------------------
inline bool HasAccounting(const Settings& settings) {
    return settings.pModel->Flags4.JobAccounting || settings.pModel->Flags1.JobAccountCodeMax;
}
inline bool HasUserLogin(const Settings& settings) { return settings.pModel->Flags5.UserLogin; }

// It may have been removed since it was switched on.
inline bool IsPolicyManagerUsed(const PRINTER_SETUP& setup) { return setup.bPolicyManagerInstalled && setup.bPolicyManagerOn; }

// ---- messages about the job ------------------------------------------------------------------------------------------------
inline bool HasEmailNotification(const Settings& settings) { return settings.pModel->Flags7.Print_Completed_Email; }
inline bool HasSuspendMode(const Settings& settings) { return HasEmailNotification(settings) && settings.pModel->Flags7.PrintSuspendEmail; }
