#include "printerdata/CPrinterData.h"

BOOL CPrinterData::SetPrinterSubKeyData(HKEY, const char*, const char*, DWORD, const void*, DWORD, BYTE) { return {}; }
BOOL CPrinterData::GetPrinterSubKeyData(HKEY, const char*, const char*, DWORD, void*, DWORD*, BYTE) { return {}; }
BOOL CPrinterData::DeleteProfileData(HKEY, const char*, BYTE) { return {}; }
BOOL CPrinterData::CopyPrinterDataToSubKey(HKEY, const char*, BYTE) { return {}; }
BOOL CPrinterData::CopyProfileToSubKey(HKEY, const char*, BYTE) { return {}; }
BOOL CPrinterData::ExportProfileToFile(HKEY, const char*, DWORD, const char*, const char*, BYTE) { return {}; }
BOOL CPrinterData::CopyDevModeToProfileData(HKEY, const char*, BYTE) { return {}; }
BOOL CPrinterData::RestoreProfileDevMode(HKEY, const char*, BYTE) { return {}; }
BOOL CPrinterData::ProfileSaveDefaultDevMode(DWORD) { return {}; }
BOOL CPrinterData::GetProfileDevModeA(void*) { return {}; }
BOOL CPrinterData::GetProfileDevModeW(void*) { return {}; }
BOOL CPrinterData::SetProfileDevModeA(DEVMODEA*) { return {}; }
BOOL CPrinterData::SetProfileDevModeW(DEVMODEW*) { return {}; }
void CPrinterData::RestorePlugIns(DEVMODEW*, DWORD) {}
void CPrinterData::RestorePlugInsProfile(DEVMODEW*) {}
PD_HEADER* CPrinterData::GetPlugInAddr(DEVMODEW*, DWORD) { return {}; }
BOOL CPrinterData::FindAppProfile(const char*) { return {}; }
BOOL CPrinterData::LoadDevModeFromProfileReg(const char*) { return {}; }
BOOL CPrinterData::UsesPerUserProfiles() { return {}; }
void CPrinterData::ResolveOutputBinId(DEVMODEW*) {}
BOOL CPrinterData::BuildOutputBinList() { return {}; }
BOOL CPrinterData::MarkInstalledOutputBins() { return {}; }
MD_RECORD* CPrinterData::GetCurrentEntryCodeRecord() { return {}; }
LONG CPrinterData::GetPluginData(DWORD, DWORD*, DWORD) { return {}; }
