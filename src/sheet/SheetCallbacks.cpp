#include "sheet/SheetCallbacks.h"
#include "common/DebugLog.h"
#include "sheet/SheetContext.h"

LONG DocumentPropertyCallback(CPSUICBPARAM* pParam) {
    const CTraceScope trace("DocumentPropertyCallback()");
    if (pParam && pParam->Reason == CPSUICB_REASON_APPLYNOW) pParam->Result = CPSUI_OK;
    return CPSUICB_ACTION_ITEMS_APPLIED;
}

LONG DevicePropertyCallback(CPSUICBPARAM* pParam) try {
    const CTraceScope trace("DevicePropertyCallback()");
    if (!pParam) return CPSUICB_ACTION_NONE;
    if (pParam->Reason != CPSUICB_REASON_APPLYNOW) {
        DebugLogPrint("ZqNtUI.dll: DevicePropertyCallback(): pCallbackParam->Reason = %d\n", pParam->Reason);
        return CPSUICB_ACTION_NONE;
    }
    DebugLogPrint("ZqNtUI.dll: DevicePropertyCallback(): CPSUICB_REASON_APPLYNOW\n");
    auto* const pContext = reinterpret_cast<SheetContext*>(pParam->UserData);
    if (!pContext) return CPSUICB_ACTION_NONE;
    DebugLogPrint("ZqNtUI.dll: ShowUI(): pPrinterData->m_hPrinter = %08x\n", pContext->printerData.GetPrinterHandle());
    const bool bChanged = pContext->IsSetupChanged();
    pContext->printerData.VerifyPrinterSetup();
    pParam->Result = CPSUI_CANCEL;   // unless nothing of what the user has changed is lost
    if (!pContext->printerData.SavePrinterSetup() && bChanged) return CPSUICB_ACTION_NONE;
    pParam->Result = CPSUI_OK;
    return CPSUICB_ACTION_ITEMS_APPLIED;
} catch (...) {
    DebugLogPrint(" *** DevicePropertyCallback() Caught any exception! \n");
    return CPSUICB_ACTION_NONE;
}
