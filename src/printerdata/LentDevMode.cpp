#include "printerdata/LentDevMode.h"
#include <algorithm>
#include "api/PrivateBlocks.h"

DEVMODEW* ReclaimDevMode(CApiPrinterData& printer) {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    const SIZE_T cbAllocated = pDevMode ? GlobalSize(GlobalHandle(pDevMode)) : 0;
    if (cbAllocated < sizeof(DEVMODEW)) return nullptr;
    pDevMode->dmSize = sizeof(DEVMODEW);
    pDevMode->dmDriverExtra = static_cast<WORD>(std::min<SIZE_T>(cbAllocated - sizeof(DEVMODEW), PD_AREA_SIZE));
    return pDevMode;
}

SavedDevMode::SavedDevMode(CApiPrinterData& printer) {
    const DEVMODEW* const pDevMode = ReclaimDevMode(printer);
    const BYTE* const pBytes = reinterpret_cast<const BYTE*>(pDevMode);
    m_devMode.assign(pBytes, pBytes + GetDevModeSize(pDevMode));
}

void SavedDevMode::Restore(CApiPrinterData& printer) const {
    DEVMODEW* const pDevMode = ReclaimDevMode(printer);
    if (!pDevMode) return;
    std::copy_n(m_devMode.begin(), std::min<SIZE_T>(m_devMode.size(), GetDevModeSize(pDevMode)), reinterpret_cast<BYTE*>(pDevMode));
    ReclaimDevMode(printer);   // the saved one may have been larger
}
