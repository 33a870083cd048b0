#include "printerdata/CPrinterData.h"

void CPrinterData::SetPolicies(DEVMODEW*) {}
void CPrinterData::UpdatePolicies(DEVMODEW*) {}
void CPrinterData::SetMonoPolicy(DEVMODEW*) {}
void CPrinterData::SetPrintSizePolicy(DEVMODEW*) {}
void CPrinterData::SetNupPolicy(DEVMODEW*) {}
void CPrinterData::SetTonerlitePolicy(DEVMODEW*) {}
void CPrinterData::SetDuplexPolicy(DEVMODEW*) {}
void CPrinterData::SetCarbonCopyPolicy(DEVMODEW*) {}
void CPrinterData::SetJobStoragePolicy(DEVMODEW*) {}
BOOL CPrinterData::IsGenericDriver() { return {}; }
BOOL CPrinterData::IsTonerliteAvailable(DEVMODEW*) { return {}; }
void CPrinterData::GetPolicyKeyPath(WCHAR*) {}
void CPrinterData::SetDevModeColor(DEVMODEW*, WORD) {}
DWORD CPrinterData::GetPrintSizeScale(WORD, DWORD*, DWORD*, BYTE) { return {}; }
void CPrinterData::ApplyNupSettings(DEVMODEW*) {}
