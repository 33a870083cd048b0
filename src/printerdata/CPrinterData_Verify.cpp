#include "printerdata/CPrinterData.h"

void CPrinterData::DevModeChanged() {}
void CPrinterData::MarkDevModeChanged() {}
BOOL CPrinterData::VerifyPrivateDevModeData() { return {}; }
BOOL CPrinterData::VerifyPrinterSetup() { return {}; }
void CPrinterData::PrinterSetupChanged() {}
BOOL CPrinterData::FixPrivateDevModeW() { return {}; }
BOOL CPrinterData::VerifyInstalledModuleData() { return {}; }
