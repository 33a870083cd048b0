#include <algorithm>
#include "api/ModelIds.h"
#include "common/AccessKeys.h"
#include "common/PrintingUser.h"
#include "lists/JobLists.h"
#include "prompts/CPrintOption.h"
#include "prompts/CUserDriver.h"
#include "prompts/PromptModule.h"

namespace {

// Only who may change the printer may add a box to its list.
bool MayRegister(CPrinterData& printerData, SIZE_T cOwned) {
    constexpr BYTE ARABIC = 1, HEBREW = 13;
    if (printerData.IsSaveAllowed()) {
        const DWORD dwAccess = printerData.IsThisClient() && cOwned > 1 ? PRINTER_ACCESS_USE : PRINTER_ALL_ACCESS;
        const PrinterHandle hPrinter = OpenPrinterByName(printerData.GetFriendlyPrinterName(), dwAccess);
        if (hPrinter || GetLastError() != ERROR_ACCESS_DENIED) return true;
    }
    const auto getText = [&](WORD wStringID) {
        WCHAR szText[400] = {};
        printerData.GetString(wStringID, szText, std::size(szText), nullptr, FALSE, FALSE);
        return RemoveAccessKey(szText, printerData.GetUILanguage());
    };
    const MD_BASE* const pModel = printerData.GetModelHeader();
    const BYTE bLanguage = static_cast<BYTE>(printerData.GetUILanguage());
    const UINT uReading = bLanguage == ARABIC || bLanguage == HEBREW ? MB_RTLREADING | MB_RIGHT : 0;
    MessageBoxW(nullptr, getText(pModel && pModel->ExtUserLogin == 1 ? 3472 : 3425).c_str(), getText(7015).c_str(), uReading);
    return false;
}

}   // namespace

DWORD CPrintOption::OnUserBoxCodeDlg(CApiPrinterData* pPrinterData, DOCINFOW*) {
    CPrinterData& printerData = *ToPrinterData(pPrinterData);
    PD_MAIN* const pMain = printerData.GetMainPrivateData();
    const PRINTER_SETUP* const pSetup = printerData.GetPrinterSetup();
    const MD_BASE* const pModel = printerData.GetModelHeader();
    const bool bBoxes = pSetup && pModel && (pSetup->DeviceFlags.bHardDisk || pModel->Flags1.BuiltInHardDisk);
    if (!pMain || !bBoxes || !printerData.GetModuleMgr() || !pMain->JobStorage.bJobRetention) return 0;
    if (pMain->JobStorage.wJobRetentionMode != STORAGE_USER_BOX || pMain->wUserBoxMode == BOX_SPECIFIC) return 0;

    if (pMain->wUserBoxMode != BOX_PROMPT) {
        CUserBoxList list;
        const bool bLoaded = list.Load(printerData) == StoredList::Loaded;
        const std::u16string user = GetPrintingUser();
        const auto owned = list.FindOwned(user, pSetup->bUserLogin);
        const bool bNothingToOffer = !bLoaded || (!pSetup->bUserLogin && !list.HasRegistered());
        if (pMain->wUserBoxMode == BOX_OF_USER && !bNothingToOffer && owned.size() == 1 && !owned.front()->bPasswordRequired)
            return RememberBox(printerData, GetBoxNumber(*owned.front()), GetBoxPassword(*owned.front())), 0;
        if (bNothingToOffer || (pMain->wUserBoxMode == BOX_OF_USER && user.empty())) pMain->wUserBoxMode = BOX_PROMPT;
        if (pMain->wUserBoxMode == BOX_OF_USER && owned.size() != 1 && !MayRegister(printerData, owned.size())) return CANCEL_JOB;
    }
    return AskInDialog<CUserDriver>(printerData, PromptOwner::Desktop);
}
