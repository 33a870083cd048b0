// What the driver does for the modules of its printers beside the interfaces that it hands them.
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "constraint/CDMConstraint.h"

BOOL ApplyConstraints(CApiPrinterData* pPrinterData, DEVMODEW* pDevMode) try {
    return pPrinterData && pDevMode && CDMConstraint(pPrinterData).ApplyConstraints(pDevMode) == 0;
} catch (...) {
    DebugLogPrint(" *** ApplyConstraints() Caught any exception! \n");
    return FALSE;
}
