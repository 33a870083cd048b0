#include <mutex>
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "common/ModuleState.h"
#include "entry/InstallationRecords.h"
#include "entry/MaintenanceService.h"
#include "entry/PrinterDataHolder.h"
#include "printerdata/PrinterUpdate.h"
#include "printerdata/SpoolerInfo.h"

namespace {

// Empty for a printer of this computer. Connections that render on one side only have a mark before the server's name.
std::u16string GetServerName(CPrinterData& printerData) {
    constexpr SIZE_T MARK_LENGTH = 6;
    const auto* pPrinter = GetSpoolerInfo<PRINTER_INFO_2W>(printerData);
    std::u16string name = pPrinter && pPrinter->pServerName ? pPrinter->pServerName : u"";
    DebugLogPrint("pInfo2W->pServerName = %s\n", name.c_str());
    if (printerData.GetRenderingMode() != 0 && name.size() >= MARK_LENGTH) name.erase(0, MARK_LENGTH);
    DebugLogPrint("wszServerName = %s\n", name.c_str());
    return name;
}

void UpgradeService(CPrinterData& printerData) {
    const std::u16string serverName = GetServerName(printerData);
    if (serverName.find(u'"') != serverName.npos) return;   // it would end the argument and begin another
    RunServiceInstaller(u"-r \"" + serverName + u'"', 'I');
}

}   // namespace

BOOL DrvUpgradePrinter(DWORD, BYTE* pUpgradeInfo) try {
    const CTraceScope trace("ZqNtUI.dll: DrvUpgradePrinter");
    PrinterDataHolder printerData;
    if (!printerData) return FALSE;
    if (!pUpgradeInfo) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    const WCHAR* szPrinterName = reinterpret_cast<const DRIVER_UPGRADE_INFO_1*>(pUpgradeInfo)->pPrinterName;
    if (!printerData->Setup(nullptr, szPrinterName, DRIVER_PLATFORM, TRUE, TRUE, nullptr)) {
        DebugLogPrint("DrvUpgradePrinter(): Error - Could not open the printer!\n");
        return FALSE;
    }
    printerData->RemoveBitmap_31();

    const std::lock_guard lock(g_csUpgrade);
    if (!ForgetUpdate(*printerData.Get()) || !printerData->UpgradePrinter(FALSE)) {
        DebugLogPrint(" *** DrvUpgradePrinter() - UpgradePrinter() failed! \n");
        return FALSE;
    }
    DebugLogPrint("WBRInst Checkpoint G\n");
    if (IsInstallerSkipEnabled()) {
        DebugLogPrint("WBRInst Checkpoint H\n");
        if (!EndServiceInstallers()) return FALSE;
    }
    UpgradeService(*printerData.Get());
    if (!IsInstallerSkipEnabled()) RemoveParsedDataFile(*printerData.Get());
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** DrvUpgradePrinter() - Caught an exception! \n");
    return FALSE;
}
