#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/LoginCache.h"
#include "settings/ExtraSheets.h"

void CPrinterData::UpdateTPHCachedInfo(QvpmClient* pClient, BYTE bLoginMode) {
    constexpr DWORD POLICY_OFFLINE_LOGIN = 31;
    if (!pClient) return;
    DeleteUserReg("IsOfflineAuthentication");
    DeleteUserReg("TernPrintHubCachedInfo");
    DWORD dwAnswer = 0;
    pClient->GetPolicy(POLICY_OFFLINE_LOGIN, &dwAnswer, 0);
    const DWORD dwAllowed = dwAnswer == 1;
    SetUserReg("IsOfflineAuthentication", &dwAllowed, REG_DWORD, sizeof dwAllowed);
    if (dwAllowed) SaveTPHCachedInfoToRegistry(this, pClient, bLoginMode);
}

void CPrinterData::CheckConstraints_TPH() { ApplyCachedPolicies(*this, GetDevModeW()); }

void ApplyCachedPolicies(CPrinterData& printer, DEVMODEW* pDevMode) {
    const CTraceScope trace("ApplyCachedPolicies");
    const MD_BASE* pModel = printer.GetModelHeader();
    const PRINTER_SETUP* pSetup = printer.ViewPrinterSetup();
    PD_MAIN* pMain = printer.GetMainPrivateDataFromDevMode(pDevMode);
    if (!pModel || !pSetup || !pDevMode || !pMain) return;

    QVPM_AREA& policies = pMain->Qvpm;
    const bool bMailProgram = IsHostMailProgram();
    if (policies.Force.bOutlook && !bMailProgram) {
        policies.Force.bOutlook = FALSE;
        policies.wOutlookCount = 0;
    }
    if (!pModel->Flags1.ColorDevice || policies.Force.bOutlook) policies.Force.bForceMono = TRUE;
    printer.SetMonoPolicy(pDevMode);
    printer.SetPrintSizePolicy(pDevMode);
    printer.SetNupPolicy(pDevMode);

    const bool bTonerliteUnusable = printer.IsGenericDriver() && pModel->Flags1.ColorDevice && !printer.IsTonerliteAvailable(pDevMode);
    if (!IsTonerForceAllowed(pModel, pSetup->bPdlID) || bTonerliteUnusable) policies.Force.bForceTonerlite = FALSE;
    printer.SetTonerlitePolicy(pDevMode);
    if (!IsDuplexForceAllowed(pModel, pSetup)) policies.Force.bForceDuplex = FALSE;
    printer.SetDuplexPolicy(pDevMode);

    if (bMailProgram && policies.Force.bOutlook) {
        policies.Changed.bMono = TRUE;
        policies.Changed.bOutlook = TRUE;
        CountMailPages(*pMain);
    }
    printer.SetCarbonCopyPolicy(pDevMode);
    printer.SetJobStoragePolicy(pDevMode);
}
