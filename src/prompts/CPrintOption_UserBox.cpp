/*
 * Decides whether a job for a user box needs a question, and settles it without one where the
 * stored list is clear enough. The mode in the main private data steers everything: it may be
 * changed here, and CUserDriver reads it again to choose its form. The steps must keep their
 * order, since a change to BOX_PROMPT switches off the later tests for BOX_OF_USER.
 */
#include <algorithm>
#include "api/ModelIds.h"
#include "common/PrintingUser.h"
#include "lists/JobLists.h"
#include "prompts/CPrintOption.h"
#include "prompts/CUserDriver.h"
#include "prompts/PromptModule.h"
#include "prompts/Registration.h"

static bool MayAddBox(CPrinterData& printerData, SIZE_T cOwned) {
    constexpr WORD CAPTION = 7015;
    // Two boxes of one's own on this client ask for PRINTER_ACCESS_USE alone. No box, or another
    // machine, asks for full access.
    const DWORD dwAccess = printerData.IsThisClient() && cOwned > 1 ? PRINTER_ACCESS_USE : PRINTER_ALL_ACCESS;
    return MayRegister(printerData, CAPTION, GetUnknownUserText(printerData.GetModelHeader()), dwAccess);
}

DWORD CPrintOption::OnUserBoxCodeDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    CPrinterData& printerData = *ToPrinterData(pPrinterData);
    PD_MAIN* const pMain = printerData.GetMainPrivateData();
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    const MD_BASE* const pModel = printerData.GetModelHeader();
    const bool bBoxes = pSetup && pModel && (pSetup->DeviceFlags.bHardDisk || pModel->Flags1.BuiltInHardDisk);
    if (!pMain || !bBoxes || !printerData.GetModuleMgr() || !pMain->JobStorage.bJobRetention) return 0;
    if (pMain->JobStorage.wJobRetentionMode != STORAGE_USER_BOX || pMain->wUserBoxMode == BOX_SPECIFIC) return 0;

    if (pMain->wUserBoxMode != BOX_PROMPT) {
        CUserBoxList list;
        const bool bLoaded = list.Load(printerData) == StoredList::Loaded;
        const std::u16string user = GetPrintingUser();
        const auto owned = list.FindOwned(user, pSetup->bUserLogin);
        const bool bNothingToOffer = !bLoaded || (!pSetup->bUserLogin && !list.HasRegisteredBox());
        // With no usable list, or no name to look for, the user has to type a number. Setting
        // BOX_PROMPT here makes the dialog open its number form.
        if (bNothingToOffer || (pMain->wUserBoxMode == BOX_OF_USER && user.empty())) pMain->wUserBoxMode = BOX_PROMPT;
        // One box without a password leaves nothing to ask: it is remembered and 0 lets the job go
        // on. One with a password still needs the dialog.
        if (pMain->wUserBoxMode == BOX_OF_USER && owned.size() == 1 && !owned.front()->bPasswordRequired)
            return RememberBox(printerData, GetBoxNumber(*owned.front()), GetBoxPassword(*owned.front())), 0;
        if (pMain->wUserBoxMode == BOX_OF_USER && owned.size() != 1 && !MayAddBox(printerData, owned.size())) return CANCEL_JOB;
    }
    return AskInDialog<CUserDriver>(printerData, PromptOwner::Desktop);
}
