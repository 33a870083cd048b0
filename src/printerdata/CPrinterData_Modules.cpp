#include "printerdata/CPrinterData.h"

BOOL CPrinterData::GetModuleRegistryEntry(const char*, MODULE_REG_ENTRY*) { return {}; }
BOOL CPrinterData::SetModuleRegistryEntry(const char*, const MODULE_REG_ENTRY*) { return {}; }
BOOL CPrinterData::AddModuleEntry(const MODULE_REG_ENTRY*) { return {}; }
BOOL CPrinterData::FileExists(const WCHAR*, const WCHAR*) { return {}; }
BOOL CPrinterData::IsModuleRegisteredW(const WCHAR*) { return {}; }
BOOL CPrinterData::IsModuleRegistered(const char*) { return {}; }
WORD CPrinterData::GetDefaultPDL(BYTE*) { return {}; }
DWORD CPrinterData::GetPDLIndex(WORD) { return {}; }
CApiCtrlSetCollection* CPrinterData::LoadControlSet(PFN_GETCLASS, const char*) { return {}; }
CApiModuleMgr* CPrinterData::GetModuleMgr() { return {}; }
void CPrinterData::LoadModuleEntries() {}
BOOL CPrinterData::LoadControlSets() { return {}; }
BOOL CPrinterData::InstallStdModules() { return {}; }
BOOL CPrinterData::RegisterToolInstallPath() { return {}; }
BOOL CPrinterData::UpgradePrinter(BYTE) { return {}; }
DWORD CPrinterData::ZqClearModuleReg(const char*) { return {}; }
LONGLONG CPrinterData::GetFileVersionMSLS(const char*) { return {}; }
BOOL CPrinterData::VerifyDriverInstalled() { return {}; }
BOOL CPrinterData::InstallDriver() { return {}; }
void CPrinterData::RemoveBitmap_31() {}
