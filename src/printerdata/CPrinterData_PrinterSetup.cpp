#include "printerdata/CPrinterData.h"

BOOL CPrinterData::SavePrinterSetup() { return {}; }
BYTE CPrinterData::IsThisClient() { return {}; }
PRINTER_SETUP* CPrinterData::GetPrinterSetup() { return {}; }
BOOL CPrinterData::SetPrinterSetup(const PRINTER_SETUP*) { return {}; }
void CPrinterData::SavePrinterSetupPDLToPrivateData() {}
BOOL CPrinterData::OverwritePrinterSetupPDL(const PD_PDLSETTING*) { return {}; }
PRINTER_SETUP* CPrinterData::CreateDefaultSetup() { return {}; }
BOOL CPrinterData::ZqReadPrinterSetup(void*, DWORD*) { return {}; }
BOOL CPrinterData::ZqReadLegacyPrinterSetup(void*, DWORD*) { return {}; }
void CPrinterData::UpgradePrinterSetupFields(PRINTER_SETUP*, DWORD) {}
void CPrinterData::ZqUpgradePrinterSetup() {}
void CPrinterData::UpgradeSecurityPkg() {}
void CPrinterData::UpgradeWatermark() {}
BOOL CPrinterData::UpgradeDefaultDevMode() { return {}; }
