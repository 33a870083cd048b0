/*
 * Hands the driver's prompt calls on to the objects that do the asking and returns their answers
 * unchanged. Admission and account codes go to JobAdmission, and the file prompts share OutputFile
 * and differ in format alone. Nothing is kept between calls.
 */
#include "prompts/CPrintOption.h"
#include "common/DebugLog.h"
#include "modeldata/ModelTests.h"
#include "prompts/Device3DDlg.h"
#include "prompts/JobAdmission.h"
#include "prompts/OutputFile.h"
#include "prompts/PromptModule.h"

DWORD CPrintOption::OnManageCodeDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    const CTraceScope trace("CPrintOption::OnManageCodeDlg()");
    // Without printer data nothing can be checked, so the job is cancelled.
    return pPrinterData ? JobAdmission(*ToPrinterData(pPrinterData)).AdmitJob() : CANCEL_JOB;
}

DWORD CPrintOption::OnManageCodeDlgForCal(HANDLE hPrinter, CApiPrinterData* pPrinterData, char* szAccountCode) {
    if (!hPrinter || !pPrinterData || !szAccountCode) return 0;
    // The buffer is taken as a whole AccountCode array and must have that size, since AskNow
    // copies sizeof szAccountCode bytes into it.
    return JobAdmission(*ToPrinterData(pPrinterData)).AskNow(*reinterpret_cast<JobAdmission::AccountCode*>(szAccountCode));
}

DWORD CPrintOption::OnDevice3DDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    CPrinterData& printer = *ToPrinterData(pPrinterData);
    return IsUniversalDriverName(printer.GetDriverName()) ? AskWithoutPicture(printer)
                                                          : AskInDialog<Device3DDlg>(printer, PromptOwner::Desktop);
}
DWORD CPrintOption::OnPDFSaveToFile(CApiPrinterData* pPrinterData, DOCINFOW* pDocument) {
    return OutputFile(*ToPrinterData(pPrinterData), OutputFile::PDF, *pDocument).Choose();
}
DWORD CPrintOption::OnXPSSaveToFile(CApiPrinterData* pPrinterData, DOCINFOW* pDocument) {
    return OutputFile(*ToPrinterData(pPrinterData), OutputFile::XPS, *pDocument).Choose();
}
