#include "printerdata/CPrinterData.h"

MD_RECORD* CPrinterData::GetModelRecord(WORD, WORD) { return {}; }
DWORD CPrinterData::GetModelRecordCount(WORD) { return {}; }
MD_BASE* CPrinterData::GetModelHeader() { return {}; }
MD_RECORD* CPrinterData::GetDestMediaSize() { return {}; }
MD_RECORD* CPrinterData::GetSourceMediaSize() { return {}; }
MD_RECORD* CPrinterData::GetCurrentMediaTypeRecord() { return {}; }
MD_RECORD* CPrinterData::FindMediaTypeRecord(WORD) { return {}; }
MD_RECORD* CPrinterData::GetCurrentPaperSourceRecord() { return {}; }
DWORD CPrinterData::GetReassignedBin(WORD) { return {}; }
MD_RECORD* CPrinterData::GetCurrentOutputBinRecord() { return {}; }
MD_RECORD* CPrinterData::GetCurrentResolutionRecord() { return {}; }
MD_RECORD* CPrinterData::GetMemoryRecord() { return {}; }
MD_RECORD* CPrinterData::GetRAMDiskRecord() { return {}; }
MD_RECORD* CPrinterData::GetCommandOrderRecord() { return {}; }
CApiDeviceFonts* CPrinterData::GetDeviceFonts() { return {}; }
DWORD CPrinterData::GetPDLCommand(WORD, WORD, LONG, DWORD*, char*) { return {}; }
BOOL CPrinterData::LoadModelData() { return {}; }
BOOL CPrinterData::ReadModelDataFile(const WCHAR*) { return {}; }
BOOL CPrinterData::WriteModelDataFile(const WCHAR*) { return {}; }
BOOL CPrinterData::WriteModelData() { return {}; }
BOOL CPrinterData::ReloadModelData() { return {}; }
BOOL CPrinterData::ReadLangMarker(HANDLE, DWORD*) { return {}; }
MD_RECORD* CPrinterData::BuildCustomPaperSizeRecord(DWORD, DWORD, DWORD, DWORD) { return {}; }
CPrinterCommonData* CPrinterData::GetPrinterCommonData() { return {}; }
BOOL CPrinterData::CheckDeviceFontSupport() { return {}; }
BOOL CPrinterData::IsJobRetentionSupported() { return {}; }
void CPrinterData::CommonDataDeleter::operator()(CPrinterCommonData*) const {}
