/*
 * Asks for the code of a job that the printer is to hold, as a private print or as a stored job.
 * Both prompts run through one function and differ in the storage mode alone.
 */
#include "printerdata/ValueStore.h"
#include "prompts/CPrintOption.h"
#include "prompts/JobCodeDlg.h"
#include "prompts/PromptModule.h"

namespace {

DWORD AskForCode(CPrinterData& printerData, JobStorageMode eMode) {
    const PD_MAIN* const pMain = printerData.GetMainPrivateData();
    // A prompt answers 0 and leaves the stored values alone unless retention is on and the job has
    // its own mode. A private print therefore passes OnJobStorageDlg unasked.
    if (!pMain || !pMain->JobStorage.bJobRetention || pMain->JobStorage.wJobRetentionMode != eMode) return 0;
    // Those of earlier jobs mustn't stand in for an answer.
    for (const char* szValueName : {"JobId", "JobJSId"}) ValueStore::ForWriting(printerData).Delete(szValueName);
    return AskInDialog<JobCodeDlg>(printerData, PromptOwner::Browser, eMode);
}

}   // namespace

DWORD CPrintOption::OnPrivatePrintDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    return AskForCode(*ToPrinterData(pPrinterData), STORAGE_PRIVATE_PRINT);
}
DWORD CPrintOption::OnJobStorageDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    return AskForCode(*ToPrinterData(pPrinterData), STORAGE_JOB_STORAGE);
}
