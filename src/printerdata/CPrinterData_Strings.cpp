#include "printerdata/CPrinterData.h"

const WCHAR* CPrinterData::GetHelpFile() { return {}; }
BOOL CPrinterData::BuildHelpFilePath(WORD) { return {}; }
BOOL CPrinterData::SelectStringLanguage(WORD) { return {}; }
WORD CPrinterData::GetStringLanguage() { return {}; }
WORD CPrinterData::GetUILanguage() { return {}; }
LONG CPrinterData::GetString(WORD, WCHAR*, DWORD, BYTE*, BYTE, BYTE) { return {}; }
WCHAR* CPrinterData::ConvertMultiByteToWide(WCHAR*, const char*, DWORD) { return {}; }
char* CPrinterData::CopyStringAA(char*, DWORD, const char*) { return {}; }
WCHAR* CPrinterData::CopyStringWW(WCHAR*, DWORD, const WCHAR*) { return {}; }
char* CPrinterData::CopyStringAW(char*, DWORD, const WCHAR*, BYTE) { return {}; }
WCHAR* CPrinterData::CopyStringWA(WCHAR*, DWORD, const char*, BYTE) { return {}; }
char* CPrinterData::StringCopyA(char*, const char*) { return {}; }
WCHAR* CPrinterData::StringCopyW(WCHAR*, const WCHAR*) { return {}; }
WCHAR* CPrinterData::CopyStringNoSizeWA(WCHAR*, const char*, BYTE) { return {}; }
char* CPrinterData::CopyStringNoSizeAW(char*, const WCHAR*, BYTE) { return {}; }
DWORD CPrinterData::GetCodePage() { return {}; }
HMODULE CPrinterData::GetResourceModule() { return {}; }
WORD CPrinterData::GetSystemDefaultLanguage() { return {}; }
DWORD CPrinterData::GetResourceLangID() { return {}; }
BOOL CPrinterData::GetMediaTypeString(WORD, WCHAR*, DWORD) { return {}; }
void CPrinterData::UpdateCustomMediaName(BYTE, BYTE) {}
BOOL CPrinterData::LoadOEMResource(DWORD) { return {}; }
void CPrinterData::GetLoginHelpFilePath(char*) {}
