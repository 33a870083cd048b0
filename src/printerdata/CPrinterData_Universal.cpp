#include "printerdata/CPrinterData.h"

BOOL CPrinterData::IsPrinterLocal() { return {}; }
BOOL CPrinterData::UpdateUniversalModelDataFile(const char*) { return {}; }
BOOL CPrinterData::GetUniversalDriverInstalled() { return {}; }
BOOL CPrinterData::SetUniversalDriverInstalled(BOOL) { return {}; }
BOOL CPrinterData::IsPrinterOnNetwork() { return {}; }
BOOL CPrinterData::IsPrinterConnection() { return {}; }
void CPrinterData::SetUniversalLastKnownPrinterName(const char*) {}
void CPrinterData::SetUniversalLastKnownPrinterPort(const char*) {}
char* CPrinterData::GetUniversalLastKnownPrinterName(char*) { return {}; }
char* CPrinterData::GetUniversalLastKnownPrinterPort(char*) { return {}; }
BOOL CPrinterData::GetUniversalCalledOnceByApp() { return {}; }
void CPrinterData::SetUniversalCalledOnceByApp(BOOL) {}
BOOL CPrinterData::GetUniversalCalledOnceByPrintProp() { return {}; }
void CPrinterData::SetUniversalCalledOnceByPrintProp(BOOL) {}
void CPrinterData::SetUniversalDeviceConfigOnce(BOOL) {}
BOOL CPrinterData::GetUniversalDeviceConfigOnce() { return {}; }
BOOL CPrinterData::IsUpdOptionsPromptEnabled() { return {}; }
BOOL CPrinterData::SetUniversalDriverColorMode(DWORD) { return {}; }
BOOL CPrinterData::GetUniversalDriverColorMode() { return {}; }
BOOL CPrinterData::SetUniversalVelmoraDevice(DWORD) { return {}; }
BOOL CPrinterData::GetUniversalVelmoraDevice() { return {}; }
BOOL CPrinterData::DetectDuplexer(char*) { return {}; }
BOOL CPrinterData::DetectHardDisk(char*) { return {}; }
BOOL CPrinterData::DetectRAMDisk(char*) { return {}; }
BOOL CPrinterData::SetUniversalDuplexerDetected(DWORD) { return {}; }
BOOL CPrinterData::GetUniversalDuplexerDetected() { return {}; }
BOOL CPrinterData::SetUniversalHardDiskDetected(DWORD) { return {}; }
BOOL CPrinterData::GetUniversalHardDiskDetected() { return {}; }
BOOL CPrinterData::SetUniversalRAMDiskDetected(DWORD) { return {}; }
BOOL CPrinterData::GetUniversalRAMDiskDetected() { return {}; }
BOOL CPrinterData::IsUniversalMDXFile() { return {}; }
BOOL CPrinterData::GetUniversalDriverOFF() { return {}; }
BOOL CPrinterData::IsIPv4Address(const char*) { return {}; }
char* CPrinterData::GetUniversalModelName(char*) { return {}; }
const char* CPrinterData::GetModelMakerPrefix(const char*) { return {}; }
const char* CPrinterData::GetModelNameWithoutMaker(const char*) { return {}; }
BOOL CPrinterData::SetUniversalOEMID(DWORD) { return {}; }
DWORD CPrinterData::GetUniversalOEMID() { return {}; }
BOOL CPrinterData::SetDefaultUniversalMDXFile() { return {}; }
BOOL CPrinterData::SetUniversalSupportedDevice(DWORD) { return {}; }
BOOL CPrinterData::GetUniversalSupportedDevice() { return {}; }
const char* CPrinterData::GetMDXNameFromData(const char*) { return {}; }
const char* CPrinterData::GetUniversalClientModelDataFile(const char*) { return {}; }
const char* CPrinterData::GetUniversalModelDataFile(const char*) { return {}; }
void CPrinterData::LoadSnmpCommunities() {}
BOOL CPrinterData::IsModelInModelList(const WCHAR*) { return {}; }
std::u16string CPrinterData::FindUniversalModelDataFile() { return {}; }
BOOL CPrinterData::GetWorkFolder(WCHAR*, DWORD) { return {}; }
BOOL CPrinterData::GetWorkFolderA(char*, DWORD) { return {}; }
