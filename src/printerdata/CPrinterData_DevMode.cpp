#include "printerdata/CPrinterData.h"

DEVMODEW* CPrinterData::GetDevModeW() { return {}; }
DEVMODEA* CPrinterData::GetDevModeA() { return {}; }
DWORD CPrinterData::GetDevModeSizeW() { return {}; }
DWORD CPrinterData::GetDevModeSizeA() { return {}; }
DWORD CPrinterData::GetRenderingMode() { return {}; }
DEVMODEW* CPrinterData::GetDefaultSettingFromRegW() { return {}; }
DEVMODEW* CPrinterData::GetPrinterDevMode() { return {}; }
DEVMODEW* CPrinterData::CreateDefaultDevMode() { return {}; }
void CPrinterData::FreeDevModeW() {}
void CPrinterData::FreeDevModeA() {}
DWORD CPrinterData::BackupDevMode() { return {}; }
DEVMODEW* CPrinterData::GetBackupDevMode() { return {}; }
DWORD CPrinterData::GetDefaultDevModeSize() { return {}; }
DEVMODEW* CPrinterData::AllocateDevModeW(DWORD) { return {}; }
DEVMODEA* CPrinterData::AllocateDevModeA(DWORD) { return {}; }
DEVMODEW* CPrinterData::ConvertDevModeAToW() { return {}; }
DEVMODEA* CPrinterData::ConvertDevModeWToA() { return {}; }
void CPrinterData::SetCurrentDevMode(DEVMODEW*) {}
BYTE CPrinterData::SetPrivateData(const void*, DWORD) { return {}; }
BOOL CPrinterData::LoadDevMode() { return {}; }
BOOL CPrinterData::FixDevmode() { return {}; }
BOOL CPrinterData::FixDevmode(DEVMODEW*) { return {}; }
BOOL CPrinterData::IsPrivateDataUsable() { return {}; }
