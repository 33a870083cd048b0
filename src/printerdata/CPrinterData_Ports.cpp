#include "printerdata/CPrinterData.h"

BOOL CPrinterData::IsSpoolerPort() { return {}; }
BOOL CPrinterData::IsTPHPort() { return {}; }
BOOL CPrinterData::IsPrintServer() { return {}; }
BOOL CPrinterData::DeletePhotoPrintingWizardCache() { return {}; }
BOOL CPrinterData::DoesComputerBelongToDomain() { return {}; }
DWORD CPrinterData::IsTPHServerPort() { return {}; }
BOOL CPrinterData::IsTPHCustomPort(WCHAR*) { return {}; }
BOOL CPrinterData::GetActiveWindowProcessPath(WCHAR*, DWORD) { return {}; }
BOOL CPrinterData::HasServerName() { return {}; }
void CPrinterData::AdjustBrowserColorMode(DEVMODEW*, PD_MAIN*, MD_BASE*, PRINTER_SETUP*) {}
