#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/LoginCache.h"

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

// Applies once more what the print-management server forced upon the settings.
void CPrinterData::CheckConstraints_TPH() {
    const CTraceScope trace("CPrinterData::CheckConstraints_TPH");
    const MD_BASE* pModel = GetModelHeader();
    const PRINTER_SETUP* pSetup = GetPrinterSetup();
    DEVMODEW* pDevMode = GetDevModeW();
    PD_MAIN* pMain = GetMainPrivateData();
    if (!pModel || !pSetup || !pDevMode || !pMain) return;

    QVPM_AREA& policies = pMain->Qvpm;
    const bool bMailProgram = IsHostMailProgram();
    if (policies.Force.bOutlook && !bMailProgram) {
        policies.Force.bOutlook = FALSE;
        policies.wOutlookCount = 0;
    }
    if (!pModel->Flags1.ColorDevice || policies.Force.bOutlook) policies.Force.bForceMono = TRUE;
    SetMonoPolicy(pDevMode);
    SetPrintSizePolicy(pDevMode);
    SetNupPolicy(pDevMode);

    const bool bTonerliteUnusable = IsGenericDriver() && pModel->Flags1.ColorDevice && !IsTonerliteAvailable(pDevMode);
    if (!IsTonerForceAllowed(pModel, pSetup->bPdlID) || bTonerliteUnusable) policies.Force.bForceTonerlite = FALSE;
    SetTonerlitePolicy(pDevMode);
    if (!IsDuplexForceAllowed(pModel, pSetup)) policies.Force.bForceDuplex = FALSE;
    SetDuplexPolicy(pDevMode);

    if (bMailProgram && policies.Force.bOutlook) {
        policies.Changed.bMono = TRUE;
        policies.Changed.bOutlook = TRUE;
        if (pMain->Interleaving.bInterleaving) policies.wOutlookCount *= 2;
        if (pMain->DuplexFlags.bManualDuplex && pMain->DuplexFlags.bDuplexInstruction) ++policies.wOutlookCount;
    }
    SetCarbonCopyPolicy(pDevMode);
    SetJobStoragePolicy(pDevMode);
}
