/*
 * Lets the user pick virtual mailboxes and copies the choice to the registry. The dialog leaves
 * its result in the printer's main private data, and KeepChoice reads it from there once the
 * dialog has closed.
 */
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/ModuleState.h"
#include "printerdata/CPrinterData.h"
#include "prompts/CPrintOption.h"
#include "prompts/PromptModule.h"
#include "prompts/VirtualMailboxDlg.h"

namespace {

bool HasMailboxes(BYTE bPdlID) { return IsOneOf(bPdlID, PDL_PCLXL, PDL_PCL5C, PDL_PCL5E, PDL_VPDL, PDL_MERROW); }

// For tickets that are made while the job runs.
void KeepChoice(CPrinterData& printerData, const PD_MAIN& main) {
    // A failed write is logged and doesn't stop the other value or change the answer to the
    // prompt.
    const auto keep = [&](const char* szValueName, const void* pData, DWORD cbData) {
        if (!printerData.SetUserReg(szValueName, pData, REG_BINARY, cbData))
            DebugLogPrint("Failed to write %s in registry: (%d)\n", szValueName, GetLastError());
    };
    keep("QzVMBisSelected", &main.bVirtualMailBoxListRead, sizeof main.bVirtualMailBoxListRead);
    keep("QzVMBEntry", &main.dwVirtualMailBoxes, sizeof main.dwVirtualMailBoxes);
}

}   // namespace

// The only prompt whose dialogs this module has itself.
DWORD CPrintOption::OnVirtualMailboxDlg(CApiPrinterData* pPrinterData) {
    CPrinterData& printerData = *ToPrinterData(pPrinterData);
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    // A printer whose page language has no mailboxes gets 0, so its job goes on without a
    // question.
    if (!pSetup || !printerData.GetMainPrivateData() || !printerData.GetModuleMgr() || !HasMailboxes(pSetup->bPdlID)) return 0;
    // The dialog is built inside the lambda, so each call of it starts with a new object.
    const DWORD dwAnswer = AskTwice([&] { return VirtualMailboxDlg(printerData).Run(FindPromptOwner(PromptOwner::Desktop), g_hModule); });
    // Fetched again, because the values wanted are those that hold after the dialog. Whether they
    // are kept depends on bVirtualMailBoxListRead and not on dwAnswer.
    const PD_MAIN* const pMain = printerData.GetMainPrivateData();
    if (pMain && pMain->bVirtualMailBoxListRead) KeepChoice(printerData, *pMain);
    return dwAnswer;
}
