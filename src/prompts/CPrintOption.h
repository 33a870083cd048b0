// What a person may be asked before a job starts. An object lives for one prompt.
#pragma once
#include "api/CApiPrinterData.h"
#include "platform/driver.h"

inline constexpr DWORD CANCEL_JOB = 2;   // every other answer lets the job go on

class CPrintOption {
public:
    DWORD OnManageCodeDlg(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);                          // login and account code
    DWORD OnManageCodeDlgForCal(HANDLE hPrinter, CApiPrinterData* pPrinterData, char* szAccountCode);   // when a program asks for them
    DWORD OnUserBoxCodeDlg(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);
    DWORD OnPrivatePrintDlg(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);
    DWORD OnJobStorageDlg(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);
    DWORD OnVirtualMailboxDlg(CApiPrinterData* pPrinterData);
    DWORD OnDevice3DDlg(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);
    DWORD OnPDFSaveToFile(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);
    DWORD OnXPSSaveToFile(CApiPrinterData* pPrinterData, DOCINFOW* pDocument);
};
