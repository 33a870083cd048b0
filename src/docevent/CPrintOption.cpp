#include "docevent/CPrintOption.h"
#include "common/DebugLog.h"
#include "docevent/JobAdmission.h"
#include "docevent/OutputFile.h"

DWORD CPrintOption::OnManageCodeDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    const CTraceScope trace("CPrintOption::OnManageCodeDlg()");
    return pPrinterData ? JobAdmission(*ToPrinterData(pPrinterData)).AdmitJob() : CANCEL_JOB;
}

DWORD CPrintOption::OnManageCodeDlgForCal(HANDLE hPrinter, CApiPrinterData* pPrinterData, char* szAccountCode) {
    if (!hPrinter || !pPrinterData || !szAccountCode) return 0;
    return JobAdmission(*ToPrinterData(pPrinterData)).AskNow(*reinterpret_cast<char(*)[10]>(szAccountCode));
}

DWORD CPrintOption::OnDevice3DDlg(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnPDFSaveToFile(CApiPrinterData* pPrinterData, DOCINFOW* pDocument) {
    return OutputFile(*ToPrinterData(pPrinterData), OutputFile::PDF, *pDocument).Choose();
}
DWORD CPrintOption::OnXPSSaveToFile(CApiPrinterData* pPrinterData, DOCINFOW* pDocument) {
    return OutputFile(*ToPrinterData(pPrinterData), OutputFile::XPS, *pDocument).Choose();
}
