#include "printerdata/CPrinterData.h"

BOOL CPrinterData::OpenLocalPrinter() { return {}; }
void CPrinterData::SetPrinterHandle(HANDLE) {}
void CPrinterData::CloseLocalPrinter() {}
BYTE CPrinterData::SetPrinterInfo(DWORD, void*, DWORD) { return {}; }
BOOL CPrinterData::GetPrinterInfo(DWORD, void*, DWORD, DWORD*) { return {}; }
BOOL CPrinterData::GetDriverInfo(DWORD, void*, DWORD, DWORD*) { return {}; }
HANDLE CPrinterData::GetOwnHandle() { return {}; }
void* CPrinterData::GetPrinterInfoW(DWORD) { return {}; }
void* CPrinterData::GetDriverInfoW(DWORD) { return {}; }
BYTE CPrinterData::Setup(HANDLE, const WCHAR*, DWORD, BYTE, BYTE, void*, BYTE) { return {}; }
BYTE CPrinterData::ZqSetup(HANDLE, const WCHAR*, DWORD, BYTE, BYTE, void*, BYTE) { return {}; }
BOOL CPrinterData::OpenLocalPrinterByName(const WCHAR*) { return {}; }
BOOL CPrinterData::OpenPrinterWithName(const WCHAR*) { return {}; }
