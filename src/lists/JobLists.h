// The user's short lists of what his jobs used. Printing prompts offer it again as long as such jobs wait in the queue.
#pragma once
#include "api/CApiPrinterData.h"
#include "api/CCursorList.h"
#include "api/StoredNodes.h"
#include "common/PrinterLock.h"
#include "common/Secrets.h"
#include "printerdata/PrintJob.h"

template<class Node>
using ListOperation = BOOL (CApiPrinterData::*)(CCursorList<Node>*);

template<class Node>
struct JobList {
    const char *szName, *szCountName;
    ListOperation<Node> pfnLoad, pfnSave;
};
inline constexpr JobList<JobAccountingIDNode> JOB_ACCOUNTS{"JobAccountingIDList", "JobAccountingIDListLength",
                                                           &CApiPrinterData::LoadJobAccountingIDListFromReg,
                                                           &CApiPrinterData::SaveJobAccountingIDListToReg};
inline constexpr JobList<UserLoginNode> JOB_LOGINS{"UserLoginList", "UserLoginListLength", &CApiPrinterData::LoadUserLoginListFromReg,
                                                   &CApiPrinterData::SaveUserLoginListToReg};
inline constexpr JobList<JobEmailNode> JOB_EMAILS{"JobEmailList", "JobEmailListLength", &CApiPrinterData::LoadJobEmailListFromReg,
                                                  &CApiPrinterData::SaveJobEmailListToReg};
inline constexpr JobList<PrivatePrintNode> PRIVATE_PRINTS{"PrivatePrintList", "PrivatePrintListLength",
                                                          &CApiPrinterData::LoadPrivatePrintListFromReg,
                                                          &CApiPrinterData::SavePrivatePrintListToReg};
inline constexpr JobList<JobStorageNode> STORED_JOBS{"JobStorageList", "JobStorageListLength", &CApiPrinterData::LoadJobStorageListFromReg,
                                                     &CApiPrinterData::SaveJobStorageListToReg};
inline constexpr JobList<UserBoxNode> JOB_BOXES{"UserBoxList", "UserBoxListLength", &CApiPrinterData::LoadUserBoxListFromReg,
                                                &CApiPrinterData::SaveUserBoxListToReg};

bool HasWaitingJobs(CApiPrinterData& printerData);   // in the queue, as the spooler has it now

// Adds one entry to a stored list: add(list) does it. With an empty queue the list begins anew, and in place of a damaged one. A list
// that can't be read for the moment stays as it is, and the entry isn't kept in it.
template<class Node, class Add>
bool AddToJobList(CApiPrinterData& printerData, const JobList<Node>& list, Add add) {
    const PrinterLock lock(printerData.GetFullPrinterName());
    if (!lock) return false;
    CCursorList<Node> entries;
    if (HasWaitingJobs(printerData) && !(printerData.*list.pfnLoad)(&entries) && GetLastError() != ERROR_FILE_NOT_FOUND) return false;
    return add(entries) && (printerData.*list.pfnSave)(&entries);
}

// A job that is about to start keeps the entry as its own answer until it may print. Without such a job it is stored at once.
template<class Node, class Add>
bool RememberForJobs(CApiPrinterData& printerData, const JobList<Node>& list, Add add) {
    const PrintJobPtr pJob = FindJob(printerData.GetPrinterHandle());
    if (!pJob) return AddToJobList(printerData, list, add);
    pJob->answers.template Keep<Node>(add);
    return true;
}

// The job may print. Its renderer takes the first entry of each list that it needs, so they stand in the order of the queue.
// False: they can't be stored, and none is. Such a job would take the entries of the next one.
bool StoreJobAnswers(CApiPrinterData& printerData, const JobAnswers& answers);

void RememberBox(CApiPrinterData& printerData, WORD wNumber, const SecretString& password);   // as the user's prompt named it

// ---- jobs that start without a prompt: what an earlier one stored is used again ---------------------------------------------------
void UpdatePrivatePrintList(CApiPrinterData* pPrinterData);
void UpdateJobStorageList(CApiPrinterData* pPrinterData);
DWORD GetSpecificBox(CApiPrinterData& printerData);               // the document's, else the stored one; 0: there is none
BOOL SaveUserBoxLinkedListToReg(CApiPrinterData* pPrinterData);   // FALSE without such a box
