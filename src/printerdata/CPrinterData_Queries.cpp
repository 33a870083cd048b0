#include "printerdata/CPrinterData.h"

BOOL CPrinterData::GetImageableSize(SIZE*, DWORD, const void*) { return {}; }
BOOL CPrinterData::GetPhysicalPageSize(SIZE*, DWORD) { return {}; }
BOOL CPrinterData::GetImageableOrigin(POINT*, DWORD) { return {}; }
DWORD CPrinterData::GetPrintOrientation(DWORD) { return {}; }
DRIVER_SYSTEM_INFO* CPrinterData::GetSystemInfo() { return {}; }
BOOL CPrinterData::IsPrintedCoverSet() { return {}; }
BOOL CPrinterData::CheckOutputBinOption() { return {}; }
BOOL CPrinterData::IsWindowsVistaOrLater() { return {}; }
BOOL CPrinterData::IsWindows2003OrLater() { return {}; }
BYTE CPrinterData::IsWindows7OrLater() { return {}; }
BYTE CPrinterData::IsWindows8OrLater() { return {}; }
BYTE CPrinterData::IsWindows10OrLater() { return {}; }
BYTE CPrinterData::IsHighDPI() { return {}; }
BYTE CPrinterData::IsMediumDPI() { return {}; }
DWORD CPrinterData::GetScreenWidth() { return {}; }
DWORD CPrinterData::GetScreenHeight() { return {}; }
DWORD CPrinterData::GetWindowsVersionId() { return {}; }
BOOL CPrinterData::CheckPunchStapleModel() { return {}; }
BOOL CPrinterData::ShowWebHelp(DWORD, const char*, const char*) { return {}; }
BOOL CPrinterData::IsHostReachable(const WCHAR*, WORD, const WCHAR*, DWORD, DWORD*) { return {}; }
