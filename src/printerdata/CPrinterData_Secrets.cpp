#include "printerdata/CPrinterData.h"

const char* CPrinterData::EncryptJobPassword(const char*) { return {}; }
BOOL CPrinterData::GetScrambledRegData(const char*, char*) { return {}; }
BOOL CPrinterData::GetCustomBoxInfo(const char*, DWORD*, char*, BYTE) { return {}; }
BOOL CPrinterData::SetCustomBoxInfo(const char*, DWORD, const char*) { return {}; }
BOOL CPrinterData::DeleteCustomBoxInfo() { return {}; }
void CPrinterData::CheckConstraints_TPH() {}
BOOL CPrinterData::GetExcelCustomBoxInfo(const char*, const char*, DWORD*, char*) { return {}; }
BOOL CPrinterData::SetExcelCustomBoxInfo(const char*, DWORD, const char*) { return {}; }
BOOL CPrinterData::HasExcelCustomBoxInfo() { return {}; }
BOOL CPrinterData::DeleteExcelCustomBoxInfo() { return {}; }
DWORD CPrinterData::GetTextCharCount(const WCHAR*) { return {}; }
void CPrinterData::UpdateTPHCachedInfo(QvpmClient*, BYTE) {}
const WCHAR* CPrinterData::GetUnscrambledElementText(const WCHAR*, const WCHAR*, const WCHAR*) { return {}; }
