// Asks the renderer about a job and tells it the user's answers. An answer counts only when the renderer gives one:
// without it the settings stay as they are.
#pragma once
#include "api/CApiPrinterData.h"
#include "api/RendererBlocks.h"

namespace docevent {

// ---- print management ------------------------------------------------------------------------------------------------------
struct RendererAnswer {
    int nResult;   // of the escape; 1: the block holds an answer
    QVPM_INFO info;
};
RendererAnswer AskPrintManagement(HDC hdc);
int TellPrintManagement(HDC hdc, const PD_MAIN* pMain);   // null: nothing holds any more

void MergePrintManagement(const QVPM_INFO& info, PD_MAIN& main);
// At a reset most of it counts only for a user who is known. The pages per sheet are forced in the middle of it.
template<class ForceNup>
void MergePrintManagementAtReset(const QVPM_INFO& info, PD_MAIN& main, ForceNup forceNup);

// ---- questions whose answers go into the job's settings ------------------------------------------------------------------------
void AskDuplex(HDC hdc, PD_MAIN& main);
void AskBooklet(HDC hdc, PD_MAIN& main);
void AskMonitor(HDC hdc, PD_MAIN& main);   // without an answer: off
void AskMailbox(HDC hdc, PD_MAIN& main);
void AskPrivatePrint(HDC hdc, PD_MAIN& main);
void AskJobStorage(HDC hdc, PD_MAIN& main);
void AskMedia(HDC hdc, PD_MAIN& main, DEVMODEW& devMode);

struct CustomBox {
    int nResult;
    CUSTOM_BOX_INFO info;
};
CustomBox AskCustomBox(HDC hdc, PD_MAIN& main);
int ConfirmCustomBox(HDC hdc, CustomBox& box);

// ---- the whole settings --------------------------------------------------------------------------------------------------------------
void FetchSettings(HDC hdc, CApiPrinterData& printer);      // as the renderer has them
void ExchangeSettings(HDC hdc, CApiPrinterData& printer);   // the renderer takes them, and gives what it makes of them

// ---- parts of the merge ------------------------------------------------------------------------------------------------------------
void MergeUser(const QVPM_INFO& info, PD_MAIN& main);
void MergeRestrictions(const QVPM_INFO& info, PD_MAIN& main);
void MergeAccount(const QVPM_INFO& info, PD_MAIN& main);
void MergePolicy(const QVPM_INFO& info, PD_MAIN& main);

template<class ForceNup>
void MergePrintManagementAtReset(const QVPM_INFO& info, PD_MAIN& main, ForceNup forceNup) {
    if (info.wszUsernameQvpm[0]) {
        MergeUser(info, main);
        forceNup();
        MergeRestrictions(info, main);
        MergeAccount(info, main);
    }
    MergePolicy(info, main);
}

}   // namespace docevent
