#include <cstring>
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/DefaultSetup.h"
#include "printerdata/SaveStamp.h"

// ---- the setup in use -------------------------------------------------------------------------------------------------------

PRINTER_SETUP* CPrinterData::GetPrinterSetup() {
    if (!m_pPrinterSetup) LoadSettings();
    return m_pPrinterSetup.get();
}

PRINTER_SETUP* CPrinterData::CreateDefaultSetup() try {
    if (m_abModelData.empty()) DebugLogPrint("CPrinterData::CreateDefaultSetup(): Error - MD_BASE NULL!\n");
    m_pPrinterSetup.reset();
    const MD_BASE* pBase = GetModelHeader();
    if (!pBase) return nullptr;
    m_pPrinterSetup = std::make_unique<PRINTER_SETUP>(MakeDefaultSetup(*this, *pBase));
    m_pSavedPrinterSetup = std::make_unique<PRINTER_SETUP>(*m_pPrinterSetup);
    return m_pPrinterSetup.get();
} catch (...) {
    DebugLogPrint(" *** CreateDefaultSetup() Caught any exception! \n");
    return nullptr;
}

// Older drivers had the password but no locks.
bool CPrinterData::LockByGuiPassword(PRINTER_SETUP& setup) {
    if (setup.JobFlags.bGuiPasswordChecked) return false;
    setup.JobFlags.bGuiPasswordChecked = 1;
    if (HasGUILockPassword()) setup.JobFlags.bLockSecurity = setup.LockFlags.bSecurity = 1;
    return true;
}

BOOL CPrinterData::SetPrinterSetup(const PRINTER_SETUP* pSetup) {
    if (!pSetup || !m_pPrinterSetup) return FALSE;
    *m_pPrinterSetup = *pSetup;
    return TRUE;
}

// ---- saving -------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::SavePrinterSetup() try {
    const CTraceScope trace("CPrinterData::SavePrinterSetup()");
    if (!m_pPrinterSetup) return FALSE;
    if (!IsSaveAllowed()) {
        DebugLogPrint("CPrinterData::SavePrinterSetup(): m_bAllowSave is false\n");
        return FALSE;
    }
    if (m_bSetupUnread) {
        DebugLogPrint("CPrinterData::SavePrinterSetup(): the stored setup could not be read and is kept\n");
        return FALSE;
    }
    PRINTER_SETUP& setup = *m_pPrinterSetup;
    setup.dwSize = sizeof setup;   // whatever a caller's setup said
    if (IsPrintServer()) {
        StampNow(setup);
        DebugLogPrint("CPrinterData::SavePrinterSetup(): date = %d, time=%d\n", DWORD{setup.dwSaveDate}, DWORD{setup.dwSaveTime});
    } else {
        SetSaveStamp(setup, GetSaveStamp(setup) + 1);
    }
    if (IsThisClient() && !IsPrinterWideSettings()) return SetUserReg("Setup", &setup, REG_BINARY, sizeof setup);
    if (!SetPrinterRegData("Setup", REG_BINARY, &setup, sizeof setup)) return FALSE;
    SetPrinterRegData("Setup_Copy", REG_BINARY, &setup, sizeof setup);
    SavePrinterSetupPDLToPrivateData();
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** CPrinterData::SavePrinterSetup() - Caught an exception! \n");
    return FALSE;
}

// ---- who may save ---------------------------------------------------------------------------------------------------------

BYTE CPrinterData::IsThisClient() {
    if (m_nIsClient != -1) return m_nIsClient != 0;
    PrinterHandle hPrinter = OpenPrinterByName(m_szFriendlyPrinterName, PRINTER_ALL_ACCESS);
    if (!hPrinter) {
        const DWORD dwError = GetLastError();
        DebugLogPrint("CPrinterData::IsThisClient() - OpenPrinter() error = %d, printer name = %ls\n", dwError, m_szFriendlyPrinterName);
        if (dwError == ERROR_INVALID_PRINTER_NAME) {
            DebugLogPrint("CPrinterData::IsThisClient() - try again with a different printer name = %ls\n", m_szFullPrinterName);
            hPrinter = OpenPrinterByName(m_szFullPrinterName, PRINTER_ALL_ACCESS);
            if (!hPrinter) DebugLogPrint("CPrinterData::IsThisClient() - error = %d\n", GetLastError());
        }
    }
    m_nIsClient = !hPrinter;
    DebugLogPrint("CPrinterData::IsThisClient() m_nIsClient = %s\n", m_nIsClient ? "YES" : "NO");
    return m_nIsClient != 0;
}
