#include "printerdata/CPrinterData.h"

BOOL CPrinterData::GetPrinterRegData(const char*, void*, DWORD*) { return {}; }
BOOL CPrinterData::SetPrinterRegData(const char*, DWORD, const void*, DWORD) { return {}; }
BOOL CPrinterData::GetLocalPrinterRegData(const char*, void*, DWORD*) { return {}; }
BOOL CPrinterData::SetLocalPrinterRegData(const char*, DWORD, const void*, DWORD, BYTE) { return {}; }
BOOL CPrinterData::DeleteKey(HKEY, const char*) { return {}; }
BOOL CPrinterData::DeleteUserPrinterKey() { return {}; }
BOOL CPrinterData::SetUserReg(const char*, const void*, DWORD, DWORD) { return {}; }
BOOL CPrinterData::GetUserReg(const char*, void*, DWORD*) { return {}; }
BOOL CPrinterData::SetPrinterReg(const char*, DWORD, const void*, DWORD, HANDLE) { return {}; }
BOOL CPrinterData::HasUserReg(const void*) { return {}; }
BOOL CPrinterData::DeleteUserReg(const char*) { return {}; }
BOOL CPrinterData::SetPrinterNameToUserReg(const char*, const char*) { return {}; }
BOOL CPrinterData::DeletePrinterRegData(const char*) { return {}; }
BOOL CPrinterData::GetDeleteRegistryData(const WCHAR*, void*, DWORD*, BYTE) { return {}; }
BOOL CPrinterData::DeleteKeyW(HKEY, const WCHAR*) { return {}; }
BOOL CPrinterData::HasGUILockPassword() { return {}; }
BOOL CPrinterData::WriteLocalMachineValue(const char*, const char*, DWORD, const void*, DWORD) { return {}; }
BOOL CPrinterData::QueryRegValue(HKEY, const WCHAR*, const WCHAR*, void*, DWORD*) { return {}; }
