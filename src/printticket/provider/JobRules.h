// Where jobs go and who pays for them, as the converters of tickets and the writer of the capabilities see it.
#pragma once
#include "api/ModelIds.h"
#include "printticket/provider/Keywords.h"

// ---- jobs that stay on the printer ---------------------------------------------------------------------------------------
inline bool IsJobStored(const TicketSettings& settings) {
    return settings.pMain->JobStorage.bJobRetention || settings.pMain->CodeJob.bCodeJob;
}
inline bool IsStoredAs(const TicketSettings& settings, JobStorageMode eMode) {
    return IsJobStored(settings) && settings.pMain->JobStorage.wJobRetentionMode == eMode;
}
inline bool IsJobTabLocked(const TicketSettings& settings) { return settings.pSetup && settings.pSetup->JobFlags.bLockJobTab; }
inline bool HasBarcode(const TicketSettings& settings) { return settings.pModel->Flags1.CodeJobs && !settings.pModel->Flags2.NoBarcode; }
inline bool HasVirtualMailBoxes(const TicketSettings& settings) {
    return settings.pModel->Flags1.CodeJobs && !settings.pModel->Flags5.CustomBox;
}
inline bool HasUserBoxes(const TicketSettings& settings) { return settings.pModel && settings.pModel->Flags5.CustomBox; }

// ---- accounts and logins ---------------------------------------------------------------------------------------------------
inline bool HasAccounting(const TicketSettings& settings) {
    return settings.pModel->Flags4.JobAccounting || settings.pModel->Flags1.JobAccountCodeMax;
}
inline bool HasUserLogin(const TicketSettings& settings) { return settings.pModel->Flags5.UserLogin; }

// ---- messages about the job ------------------------------------------------------------------------------------------------
inline bool HasEmailNotification(const TicketSettings& settings) { return settings.pModel->Flags7.Print_Completed_Email; }
inline bool HasSuspendMode(const TicketSettings& settings) {
    return HasEmailNotification(settings) && settings.pModel->Flags7.PrintSuspendEmail;
}
