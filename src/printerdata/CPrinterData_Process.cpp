#include "printerdata/CPrinterData.h"

BOOL CPrinterData::SavePdlSetting(BYTE) { return {}; }
BOOL CPrinterData::ConvertPrivateData(DEVMODEW*, DEVMODEW*) { return {}; }
BOOL CPrinterData::ProcessDevMode(DEVMODEW*, DEVMODEW*, DWORD, DWORD, BYTE) { return {}; }
DWORD CPrinterData::ZqCDMConvertDevMode(DEVMODEW*, DEVMODEW*, DWORD*) { return {}; }
void CPrinterData::ConvertOldMainPrivateDataA(const PD_MAIN*, PD_MAIN*, BYTE*) {}
void CPrinterData::ConvertOldMainPrivateDataB(const PD_MAIN*, PD_MAIN*, BYTE*) {}
