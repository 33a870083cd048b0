#include "printerdata/CPrinterData.h"

WCHAR* CPrinterData::ConvertPrinterNameToRegPrinterNameW(WCHAR*) { return {}; }
char* CPrinterData::ConvertPrinterNameToRegPrinterNameA(char*) { return {}; }
BOOL CPrinterData::IsVidadIdadPort() { return {}; }
BOOL CPrinterData::IsOsW2k3ClusterServer() { return {}; }
BOOL CPrinterData::GetPrintSpoolerResourceID() { return {}; }
BOOL CPrinterData::GetW2k3ClusterDriverPath() { return {}; }
const WCHAR* CPrinterData::GetW2k3ClusterDriverPathFromPrinterData() { return {}; }
