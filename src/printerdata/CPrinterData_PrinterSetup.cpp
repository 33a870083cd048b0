#include <cstring>
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/DefaultSetup.h"
#include "printerdata/SaveStamp.h"

namespace {
constexpr DWORD DRIVER_IN_SYSTEM_FOLDER = 3;   // platform whose driver installs itself with the first use of the printer

bool IsCurrent(const std::vector<BYTE>& stored) {
    if (stored.size() != sizeof(PRINTER_SETUP)) return false;
    const auto* pSetup = reinterpret_cast<const PRINTER_SETUP*>(stored.data());
    return pSetup->dwSize == sizeof(PRINTER_SETUP) && pSetup->dwVersion == PRINTER_SETUP_VERSION;
}
}

// ---- reading ------------------------------------------------------------------------------------------------------------

PRINTER_SETUP* CPrinterData::GetPrinterSetup() try {
    if (m_pPrinterSetup) return m_pPrinterSetup.get();
    const CTraceScope trace("CPrinterData::GetPrinterSetup() - actual getting of PRINTER_SETUP from registry");
    if (GetStoredSetupSize() == 0) return CreateFirstSetup();
    const Bytes stored = ReadStoredSetup();
    if (stored.empty()) return nullptr;

    // Held from here on: the user's settings are looked for in the device mode, and who loads that asks for the setup.
    const bool bOld = !IsCurrent(stored);
    if (bOld && !UpgradeSetup(stored)) return nullptr;
    if (!bOld) m_pPrinterSetup = std::make_unique<PRINTER_SETUP>(*reinterpret_cast<const PRINTER_SETUP*>(stored.data()));
    TakeUserSettings();
    if (LockByGuiPassword(*m_pPrinterSetup) || bOld) SavePrinterSetup();
    m_pSavedPrinterSetup = std::make_unique<PRINTER_SETUP>(*m_pPrinterSetup);
    return m_pPrinterSetup.get();
} catch (...) {
    DebugLogPrint(" *** GetPrinterSetup() Caught any exception! \n");
    return nullptr;
}

PRINTER_SETUP* CPrinterData::CreateFirstSetup() {
    DebugLogPrint("CPrinterData::GetPrinterSetup() - not in registry yet!\n");
    const bool bRenderingConnection = static_cast<LONG>(GetRenderingMode()) > 0;
    if (bRenderingConnection) return nullptr;   // the printer that it belongs to has one
    // The default names a registered printer language.
    if (!m_bSetupUnread && !IsThisClient() && GetModuleMgr() && ReadLanguages().empty() && !m_bSetupUnread) InstallStdModules();
    if (!CreateDefaultSetup()) {
        DebugLogPrint(" *** CPrinterData::GetPrinterSetup(): Error - Could not create the default printer setup!\n");
        return nullptr;
    }
    LockByGuiPassword(*m_pPrinterSetup);
    SavePrinterSetup();
    m_pSavedPrinterSetup = std::make_unique<PRINTER_SETUP>(*m_pPrinterSetup);
    if (m_dwPlatform == DRIVER_IN_SYSTEM_FOLDER && !VerifyDriverInstalled()) InstallDriver();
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

void CPrinterData::TakeUserSettings() {
    const auto isSet = [](const PD_PDLSETTING* pSetting) { return pSetting && pSetting->bPdlEntry; };
    const bool bClient = IsThisClient();
    DWORD dwChanged = 0, cbValue = sizeof dwChanged;
    if (bClient && GetUserReg("IsUserSetChange", &dwChanged, &cbValue)) {
        DWORD dwLanguageID = 0;
        cbValue = sizeof dwLanguageID;
        if (!GetUserReg("UserLangID", &dwLanguageID, &cbValue)) dwLanguageID = 0;
        m_pPrinterSetup->bLanguageOverride = dwChanged != 0;
        m_pPrinterSetup->dwLanguageID = dwLanguageID;
    }

    const auto* pOfDevMode = AsWholeBlock<PD_PDLSETTING>(GetPrivateBlock(PD_ID_PDLSETTING, 0));
    if (isSet(pOfDevMode)) OverwritePrinterSetupPDL(pOfDevMode);
    PD_PDLSETTING ofUser = {};
    cbValue = sizeof ofUser;
    if (GetUserReg("PdlSetting", &ofUser, &cbValue) && cbValue == sizeof ofUser && isSet(&ofUser)) OverwritePrinterSetupPDL(&ofUser);

    WCHAR szUserName[std::size(PRINTER_SETUP().szUserName) + 1] = {};   // the stored text may lack its end
    cbValue = sizeof szUserName - sizeof(WCHAR);
    if ((bClient || HasServerName()) && GetUserReg("UserName", szUserName, &cbValue)) {
        char szNarrowName[sizeof m_pPrinterSetup->szUserName] = {};
        CopyStringAW(szNarrowName, sizeof szNarrowName, szUserName, FALSE);
        std::memcpy(m_pPrinterSetup->szUserName, szNarrowName, sizeof szNarrowName);
    }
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
