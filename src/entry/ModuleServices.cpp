// What the driver does for the modules of its printers beside the interfaces that it hands them.
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "constraint/SettingsGate.h"

BOOL ApplyConstraints(CApiPrinterData* pPrinterData, DEVMODEW* pDevMode) try {
    return pPrinterData && pDevMode && MakeValid(*pPrinterData, *pDevMode);
} catch (...) {
    DebugLogPrint(" *** ApplyConstraints() Caught any exception! \n");
    return FALSE;
}
