#include "api/Exports.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "entry/AutoConfiguration.h"
#include "entry/Impersonation.h"
#include "entry/InstallationRecords.h"
#include "entry/MaintenanceService.h"
#include "entry/PrinterDataHolder.h"
#include "modeldata/ModelTests.h"

namespace {

AutoConfigResult AutoConfigure(CPrinterData& printerData, BOOL bNewPrinter, const char* szFailure) {
    const AutoConfigResult result = RunSilentAutoConfig(printerData, bNewPrinter, bNewPrinter);
    if (result != AutoConfigResult::NotThere && result != AutoConfigResult::Done)
        DebugLogPrint(szFailure, printerData.GetFriendlyPrinterName());
    return result;
}

BOOL AddConnection(CPrinterData& printerData) {
    if (printerData.IsThisClient()) RunServiceInstaller(u"ADDWBSERVICE", 'E');
    return TRUE;
}

// The universal driver's printers have a device of their own only once a model was chosen.
bool HasKnownDevice(CPrinterData& printerData) {
    return !printerData.IsUniversalDriver() || (printerData.GetUniversalDriverOFF() && !printerData.IsUniversalMDXFile());
}

BOOL Initialize(CPrinterData& printerData) {
    const MD_BASE* pModel = printerData.GetModelHeader();
    if (!pModel || !pModel->Flags6.SupportVACT2 || printerData.IsThisClient() || !HasKnownDevice(printerData)) return TRUE;
    NoteFirstAutoConfig(printerData,
                        AutoConfigure(printerData, TRUE, "DrvPrinterEvent(): PRINTER_EVENT_INITIALIZE -  AutoConfig FAILED - %s\n"));
    return TRUE;
}

BOOL Delete(CPrinterData& printerData) {
    const BOOL bRemoved = RemoveAllRegistryData(printerData);
    RemoveParsedDataFile(printerData);
    return bRemoved;
}

BOOL RefreshCache(CPrinterData&) { return TRUE; }   // the driver keeps nothing that could be old; it only has to be installed

BOOL UpdateConfiguration(CPrinterData& printerData) {
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    if (printerData.IsThisClient() || !pSetup || !pSetup->DeviceFlags.bSilentAutoConfig) return TRUE;
    DebugLogPrint("DrvPrinterEvent(): PRINTER_EVENT_CONFIGURATION_UPDATE - Not client\n");
    if (IsSilentAutoConfigDue(printerData)) {
        DebugLogPrint("DrvPrinterEvent(): PRINTER_EVENT_CONFIGURATION_UPDATE - Do silent auto configuration\n");
        AutoConfigure(printerData, FALSE, "DrvPrinterEvent(): PRINTER_EVENT_CONFIGURATION_UPDATE - Silent AutoConfig FAILED - %s\n");
    }
    DebugLogPrint("DrvPrinterEvent(): PRINTER_EVENT_CONFIGURATION_UPDATE - END - %s\n", printerData.GetFriendlyPrinterName());
    return TRUE;
}

struct PrinterEvent {
    const char* szLog;
    BOOL (*pfnHandle)(CPrinterData&) = nullptr;   // null: the event doesn't concern the driver
    BYTE bAllAccess = FALSE, bAllowSave = FALSE;
    bool bInstalls = false;   // the driver is set up first, unless it was before
};

constexpr PrinterEvent EVENTS[] = {
    // by number
    {"DrvPrinterEvent(): PRINTER_EVENT_CONFIGURATION_CHANGE\n"},
    {"DrvPrinterEvent(): PRINTER_EVENT_ADD_CONNECTION\n", AddConnection, FALSE, TRUE, true},
    {"DrvPrinterEvent(): PRINTER_EVENT_DELETE_CONNECTION\n", RemoveUserRegistryData},
    {"DrvPrinterEvent(): PRINTER_EVENT_INITIALIZE printername = %s\n", Initialize, TRUE, TRUE, true},
    {"DrvPrinterEvent(): PRINTER_EVENT_DELETE\n", Delete, TRUE},
    {"DrvPrinterEvent(): PRINTER_EVENT_CACHE_REFRESH\n", RefreshCache, TRUE, TRUE, true},
    {"DrvPrinterEvent(): PRINTER_EVENT_CACHE_DELETE\n", RemoveUserRegistryData},
    {"DrvPrinterEvent(): PRINTER_EVENT_ATTRIBUTES_CHANGED\n"},
    {"DrvPrinterEvent(): PRINTER_EVENT_CONFIGURATION_UPDATE\n", UpdateConfiguration, TRUE, TRUE, true},
};
static_assert(std::size(EVENTS) == PRINTER_EVENT_CONFIGURATION_UPDATE + 1);

}   // namespace

BOOL DrvPrinterEvent(WCHAR* szPrinterName, INT nEvent, DWORD, LPARAM lParam) try {
    const CTraceScope trace("ZqNtUI.dll: DrvPrinterEvent()", ": nDriverEvent = %d", nEvent);
    if (nEvent < 0 || nEvent >= std::ssize(EVENTS)) return TRUE;
    const PrinterEvent& event = EVENTS[nEvent];
    DebugLogPrint(event.szLog, szPrinterName);
    if (!event.pfnHandle) return TRUE;

    PrinterDataHolder printerData;
    // A new printer comes with the token of the user who made it.
    const bool bHasToken = nEvent == PRINTER_EVENT_INITIALIZE && IsWindows7OrLater();
    Impersonation impersonation(bHasToken ? reinterpret_cast<HANDLE>(lParam) : nullptr);
    if (!printerData || !printerData->Setup(nullptr, szPrinterName, DRIVER_PLATFORM, event.bAllAccess, event.bAllowSave, nullptr))
        return FALSE;
    printerData->SetUniversalDriver(IsUniversalDriverName(printerData->GetDriverName()));
    BOOL bDone = !event.bInstalls || EnsureDriverInstalled(*printerData.Get());
    bDone &= event.pfnHandle(*printerData.Get());
    return impersonation.End() && bDone;
} catch (...) {
    DebugLogPrint(" *** DrvPrinterEvent() Caught any exception!\n");
    return FALSE;
}

BOOL DrvDriverEvent(DWORD dwEvent, DWORD, BYTE*, LPARAM) try {
    const CTraceScope trace("DrvDriverEvent()", "dwDriverEvent = %d", dwEvent);
    if (dwEvent == DRIVER_EVENT_INITIALIZE) RunServiceInstaller(u"ADDWBSERVICE", 'K');
    if (dwEvent == DRIVER_EVENT_DELETE) RunServiceInstaller(u"REMOVEWBSERVICE", 'K');
    return TRUE;
} catch (...) { return TRUE; }   // the driver comes and goes without the service, too
