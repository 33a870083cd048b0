#include "printerdata/CPrinterData.h"

CPrinterData::CPrinterData() = default;
CPrinterData::~CPrinterData() = default;
BOOL CPrinterData::IsReadOnly() { return {}; }
BOOL CPrinterData::IsSaveAllowed() { return {}; }
const WCHAR* CPrinterData::GetDriverDirectory() { return {}; }
const WCHAR* CPrinterData::GetDriverName() { return {}; }
HANDLE CPrinterData::GetPrinterHandle() { return {}; }
const WCHAR* CPrinterData::GetFullPrinterName() { return {}; }
const WCHAR* CPrinterData::GetFriendlyPrinterName() { return {}; }
const WCHAR* CPrinterData::GetServerPrinterName() { return {}; }
DWORD CPrinterData::GetPlatform() { return {}; }
BOOL CPrinterData::IsDevModeChanged() { return {}; }
void* CPrinterData::GetAttachedObject() { return {}; }
PRINTER_SETUP* CPrinterData::GetSavedPrinterSetup() { return {}; }
void CPrinterData::SetUIManager(CApiUIManager*) {}
CApiUIManager* CPrinterData::GetUIManager() { return {}; }
BYTE CPrinterData::IsClusterPrinter() { return {}; }
const WCHAR* CPrinterData::GetClusterResourceID() { return {}; }
void CPrinterData::SetPrinterWideSettings(BYTE) {}
BYTE CPrinterData::IsPrinterWideSettings() { return {}; }
BOOL CPrinterData::CreateScreenDC() { return {}; }
void CPrinterData::SetUniversalDriver(BYTE) {}
BYTE CPrinterData::IsUniversalDriver() { return {}; }
BYTE CPrinterData::IsDocumentPropertiesMode() { return {}; }
void CPrinterData::SetDocumentPropertiesMode(BYTE) {}
void CPrinterData::SetModuleFlag(BYTE) {}
BYTE CPrinterData::GetModuleFlag() { return {}; }
const WCHAR* CPrinterData::GetCurrentUniversalModelName() { return {}; }
BYTE CPrinterData::IsAppProfileDevModeUsed() { return {}; }
const WCHAR* CPrinterData::GetAppPath() { return {}; }
BYTE CPrinterData::IsExcel() { return {}; }
const WCHAR* CPrinterData::GetSpecificAppPath() { return {}; }
WORD CPrinterData::GetFirstMemorySize() { return {}; }
BYTE CPrinterData::IsDeviceVerified() { return {}; }
void CPrinterData::SetDeviceVerified(BYTE) {}
const char* CPrinterData::GetTPHPortName() { return {}; }
void CPrinterData::SetTPHPortName(const char*) {}
