#include "docevent/CPrintOption.h"

DWORD CPrintOption::OnManageCodeDlg(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnUserBoxCodeDlg(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnPrivatePrintDlg(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnJobStorageDlg(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnVirtualMailboxDlg(CApiPrinterData*) { return 0; }
DWORD CPrintOption::OnDevice3DDlg(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnPDFSaveToFile(CApiPrinterData*, DOCINFOW*) { return 0; }
DWORD CPrintOption::OnXPSSaveToFile(CApiPrinterData*, DOCINFOW*) { return 0; }
