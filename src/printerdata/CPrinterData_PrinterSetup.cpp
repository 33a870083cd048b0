#include <algorithm>
#include <utility>
#include "common/DebugLog.h"
#include "common/PrinterLock.h"
#include "common/SecretCopy.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/DefaultSetup.h"
#include "printerdata/PdlSetting.h"
#include "printerdata/PrinterLanguages.h"
#include "printerdata/RecordChanges.h"
#include "printerdata/SaveStamp.h"

// ---- the setup in use -------------------------------------------------------------------------------------------------------

PRINTER_SETUP* CPrinterData::GetSetupToChange() {
    if (!m_pPrinterSetup) LoadSettings();
    return m_pPrinterSetup.get();
}

PRINTER_SETUP* CPrinterData::CreateDefaultSetup() try {
    if (!m_pModel) DebugLogPrint("CPrinterData::CreateDefaultSetup(): Error - MD_BASE NULL!\n");
    m_pPrinterSetup.reset();
    const MD_BASE* pBase = GetModelHeader();
    if (!pBase) return nullptr;
    const MadeSetup made = MakeDefaultSetup(*this, *pBase);
    UsePrinterSetup(made.setup);
    m_bSetupUnread |= !made.bWhole;
    return m_pPrinterSetup.get();
} catch (...) {
    DebugLogPrint(" *** CreateDefaultSetup() Caught any exception! \n");
    return nullptr;
}

void CPrinterData::UsePrinterSetup(const PRINTER_SETUP& setup) {
    m_pPrinterSetup = std::make_unique<PRINTER_SETUP>(setup);
    m_pSavedPrinterSetup = std::make_unique<PRINTER_SETUP>(setup);
}

// Older drivers had the password but no locks.
bool CPrinterData::LockByGuiPassword(PRINTER_SETUP& setup) {
    if (setup.JobFlags.bGuiPasswordChecked) return false;
    const std::optional<bool> password = HasGUILockPassword();
    if (!password) return false;   // it is checked when it can be read
    setup.JobFlags.bGuiPasswordChecked = 1;
    if (*password) setup.JobFlags.bLockSecurity = setup.LockFlags.bSecurity = 1;
    return true;
}

BOOL CPrinterData::SetPrinterSetup(const PRINTER_SETUP* pSetup) {
    if (!pSetup || !m_pPrinterSetup) return FALSE;
    *m_pPrinterSetup = *pSetup;
    return TRUE;
}

// ---- saving -------------------------------------------------------------------------------------------------------------

void CPrinterData::LayOverPrinterSetup(const std::function<void(PRINTER_SETUP&)>& change) {
    for (PRINTER_SETUP* pSetup : {GetSetupToChange(), m_pSavedPrinterSetup.get()})
        if (pSetup) change(*pSetup);
}

// Others may have changed the printer since this one was read: only what was changed here is laid over theirs.
BOOL CPrinterData::SavePrinterSetup() try {
    const CTraceScope trace("CPrinterData::SavePrinterSetup()");
    if (!m_pPrinterSetup || !m_pSavedPrinterSetup) return FALSE;
    if (!IsSaveAllowed()) {
        DebugLogPrint("CPrinterData::SavePrinterSetup(): m_bAllowSave is false\n");
        return FALSE;
    }
    if (m_bSetupUnread) {   // then one stands in for it that holds nobody's choices
        DebugLogPrint("CPrinterData::SavePrinterSetup(): the stored setup could not be read and is kept\n");
        return FALSE;
    }
    if (IsThisClient()) return FALSE;
    const PrinterLock lock(GetLockName());
    std::optional<PRINTER_SETUP> stored = lock ? ReadSetupNow() : std::nullopt;
    if (!stored) return FALSE;
    const SecretCopy<PRINTER_SETUP> former = *stored;
    CarryChanges(*m_pSavedPrinterSetup, *m_pPrinterSetup, *stored);
    StampSetup(former, *stored);
    const BOOL bStored = StoreSetup(*stored);
    // One that the user has laid over everybody's keeps its own stamp, also where both are the same.
    if (HaveSameLanguage(*m_pPrinterSetup, *stored))
        SetSaveStamp(*m_pPrinterSetup, std::max(GetSaveStamp(*m_pPrinterSetup), GetSaveStamp(*stored)));
    m_pPrinterSetup->dwSize = sizeof(PRINTER_SETUP);
    WipeMemory(&*stored, sizeof *stored);
    if (!bStored) return FALSE;
    *m_pSavedPrinterSetup = *m_pPrinterSetup;
    SavePrinterSetupPDLToPrivateData();
    return TRUE;
} catch (...) {
    DebugLogPrint(" *** CPrinterData::SavePrinterSetup() - Caught an exception! \n");
    return FALSE;
}

// What takes the place of one that is gone is nobody's choice.
bool CPrinterData::IsLanguageChosen(const PRINTER_SETUP& former, const PRINTER_SETUP& setup) {
    if (GetStoredSetupSize() == DWORD{0}) return true;
    if (HaveSameLanguage(former, setup)) return false;
    const auto languages = PrinterLanguages::Read(GetModuleMgr());
    return !languages || languages->Find(former.bPdlID);
}

// The stamp tells how new the language is: users keep theirs until somebody chooses another one for everybody.
void CPrinterData::StampSetup(const PRINTER_SETUP& former, PRINTER_SETUP& setup) {
    if (!IsPrintServer()) {
        SetSaveStamp(setup, GetSaveStamp(setup) + 1);
    } else if (IsLanguageChosen(former, setup)) {
        StampNow(setup);
        RenewForAll(setup, former);
        RenewForAll(setup, *m_pPrinterSetup);   // over it may lie the administrator's own
        DebugLogPrint("CPrinterData::SavePrinterSetup(): date = %d, time=%d\n", DWORD{setup.dwSaveDate}, DWORD{setup.dwSaveTime});
    } else {
        SetSaveStamp(setup, GetSaveStamp(former));
    }
}

// What a newer driver stored keeps its version and what this one doesn't know.
BOOL CPrinterData::StoreSetup(const PRINTER_SETUP& setup) {
    std::optional<Bytes> record = ReadPrinterValue("Setup").Take();
    if (!record) return FALSE;
    PRINTER_SETUP former = {};
    std::copy_n(record->begin(), std::min(record->size(), sizeof former), reinterpret_cast<BYTE*>(&former));
    record->resize(std::max(record->size(), sizeof setup));
    const DWORD cbRecord = static_cast<DWORD>(record->size());
    auto* pRecord = reinterpret_cast<PRINTER_SETUP*>(record->data());
    *pRecord = setup;
    pRecord->dwSize = cbRecord;   // whatever a caller's setup said
    pRecord->dwVersion = std::max(DWORD{former.dwVersion}, DWORD{setup.dwVersion});
    // The copy first: a program that ends in between leaves the change to be made again, in both.
    const BOOL bStored =
        SetPrinterRegData("Setup_Copy", REG_BINARY, pRecord, cbRecord) && SetPrinterRegData("Setup", REG_BINARY, pRecord, cbRecord);
    WipeMemory(pRecord, cbRecord);
    return bStored;
}

// ---- who may save ---------------------------------------------------------------------------------------------------------

// Only a refusal tells a client. After any other failure it is open who the user is, and the next need asks again.
BYTE CPrinterData::IsThisClient() {
    if (m_nIsClient != -1) return m_nIsClient != 0;
    DWORD dwError = TryAllRights();
    if (dwError != ERROR_SUCCESS && dwError != ERROR_ACCESS_DENIED) dwError = TryAllRights();   // the server may only have been busy
    NoteRights(dwError == ERROR_SUCCESS);
    DebugLogPrint("CPrinterData::IsThisClient() m_nIsClient = %s\n", dwError ? "YES" : "NO");
    return dwError != ERROR_SUCCESS;
}

DWORD CPrinterData::TryAllRights() const {
    DWORD dwError = ERROR_SUCCESS;
    for (const WCHAR* szName : {m_szFriendlyPrinterName, m_szFullPrinterName}) {
        if (OpenPrinterByName(szName, PRINTER_ALL_ACCESS)) return ERROR_SUCCESS;
        dwError = GetLastError();
        DebugLogPrint("CPrinterData::IsThisClient() - OpenPrinter() error = %d, printer name = %ls\n", dwError, szName);
        if (dwError != ERROR_INVALID_PRINTER_NAME) break;
    }
    return dwError;
}

void CPrinterData::NoteRights(bool bAdministrator) {
    m_nIsClient = !bAdministrator;
    if (bAdministrator && IsSaveAllowed()) m_dwFlags &= ~FLAG_READ_ONLY;   // a failure may have set it
}
