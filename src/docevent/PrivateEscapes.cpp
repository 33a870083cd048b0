#include "docevent/PrivateEscapes.h"
#include <algorithm>
#include <cstring>
#include <iterator>
#include "platform/graphics.h"
#include "printerdata/LentDevMode.h"

namespace docevent {
namespace {

template<class Answer>
bool Ask(HDC hdc, RendererEscape nEscape, Answer& answer) {
    return ExtEscape(hdc, nEscape, 0, nullptr, sizeof answer, &answer) == 1;
}

QVPM_INFO DescribePrintManagement(const PD_MAIN& main) {
    QVPM_INFO info{};
    info.Header = MakeVescHeader(QZ_QVPM_SET_ESC);
    std::memcpy(&info.wszUsernameQvpm, &main.Qvpm.wszUsernameQvpm, sizeof info.wszUsernameQvpm);
    info.wszUsernameQvpm[std::size(info.wszUsernameQvpm) - 1] = 0;
    std::memcpy(&info.abData, &main.Qvpm.abData, sizeof info.abData);
    const QVPM_AREA_Force& force = main.Qvpm.Force;
    info.Force.bRestrictPrint = force.bRestrictPrint;
    info.Force.bForceMono = force.bForceMono;
    info.Force.bForcePrintSize = force.bForcePrintSize;
    info.Force.bForceNup = force.bForceNup;
    info.Force.bForceQuickPrint = force.bForceQuickPrint;
    info.Force.bForceTonerlite = force.bForceTonerlite;
    info.Force.bForceDuplex = force.bForceDuplex;
    info.Force.bOutlook = force.bOutlook;
    info.Force.bRestrictCarbonCopy = force.bRestrictCarbonCopy;
    info.wPrintSize = main.Qvpm.wPrintSize;
    info.bForcedPagesPerSheet = main.Qvpm.bForcedPagesPerSheet;
    info.wOutlookCount = main.Qvpm.wOutlookCount;
    info.dwPolicyChange = main.Qvpm.dwPolicyChange;
    info.Policy = main.Policy;
    info.Policy.bReserved7 = info.Policy.bReserved11 = 0;
    info.bAccountValue = main.Account.bValue;
    std::memcpy(&info.abAccountData, &main.Account.abData, sizeof info.abAccountData);
    std::memcpy(&info.szAccountText, &main.Account.szText, sizeof info.szAccountText);
    info.AccountFlags.bFlag0 = main.Account.AccountState.bFlag0;
    info.AccountFlags.bFlag1 = main.Account.AccountState.bFlag1;
    info.AccountFlags.bQuotaCheck = main.AccountFlags.bQuotaCheck;
    info.AccountFlags.bColorRule = main.AccountFlags.bColorRule;
    info.dAccountUsed = main.dAccountUsed;
    info.dAccountLimit = main.dAccountLimit;
    std::memcpy(&info.abAccountRule, &main.abAccountRule, sizeof info.abAccountRule);
    return info;
}

}   // namespace

// ---- print management ------------------------------------------------------------------------------------------------------------

RendererAnswer AskPrintManagement(HDC hdc) {
    RendererAnswer answer{};
    const VESC_HEADER request = answer.info.Header = MakeVescHeader(QZ_QVPM_GET_ESC);
    answer.nResult = ExtEscape(hdc, QZ_QVPM_GET_ESC, sizeof request, &request, sizeof answer.info, &answer.info);
    return answer;
}

int TellPrintManagement(HDC hdc, const PD_MAIN* pMain) {
    QVPM_INFO info{};
    info.Header = MakeVescHeader(QZ_QVPM_SET_ESC);
    if (pMain) info = DescribePrintManagement(*pMain);
    return ExtEscape(hdc, QZ_QVPM_SET_ESC, sizeof info, &info, 0, nullptr);
}

void MergeUser(const QVPM_INFO& info, PD_MAIN& main) {
    std::memcpy(&main.Qvpm.wszUsernameQvpm, &info.wszUsernameQvpm, sizeof main.Qvpm.wszUsernameQvpm);
    main.Qvpm.wszUsernameQvpm[std::size(info.wszUsernameQvpm) - 1] = 0;
    std::memcpy(&main.Qvpm.abData, &info.abData, sizeof main.Qvpm.abData);
    main.Qvpm.Force.bRestrictPrint = info.Force.bRestrictPrint;
    main.Qvpm.Force.bForceDuplex = info.Force.bForceDuplex;
    main.Qvpm.Force.bForceTonerlite = info.Force.bForceTonerlite;
    main.Qvpm.Force.bForceMono = info.Force.bForceMono;
    main.Qvpm.Force.bForceNup = info.Force.bForceNup;
    main.Qvpm.bForcedPagesPerSheet = info.bForcedPagesPerSheet;
}

void MergeRestrictions(const QVPM_INFO& info, PD_MAIN& main) {
    main.Qvpm.Force.bForcePrintSize = info.Force.bForcePrintSize;
    main.Qvpm.wPrintSize = info.wPrintSize;
    main.Qvpm.Force.bForceQuickPrint = info.Force.bForceQuickPrint;
    main.Qvpm.Force.bOutlook = info.Force.bOutlook;
    main.Qvpm.wOutlookCount = info.wOutlookCount;
    main.Qvpm.Force.bRestrictCarbonCopy = info.Force.bRestrictCarbonCopy;
    main.Qvpm.dwPolicyChange = info.dwPolicyChange;
}

void MergeAccount(const QVPM_INFO& info, PD_MAIN& main) {
    main.Account.bValue = info.bAccountValue;
    std::memcpy(&main.Account.abData, &info.abAccountData, sizeof main.Account.abData);
    // The text ends at its terminator; what an answer has behind it means nothing.
    const char* const pEnd = std::find(std::begin(info.szAccountText), std::end(info.szAccountText), '\0');
    std::fill(std::copy(std::begin(info.szAccountText), pEnd, main.Account.szText), std::end(main.Account.szText), '\0');
    main.Account.AccountState.bFlag0 = info.AccountFlags.bFlag0;
    main.Account.AccountState.bFlag1 = info.AccountFlags.bFlag1;
    main.AccountFlags.bQuotaCheck = info.AccountFlags.bQuotaCheck;
    main.AccountFlags.bColorRule = info.AccountFlags.bColorRule;
    main.dAccountUsed = info.dAccountUsed;
    main.dAccountLimit = info.dAccountLimit;
    std::memcpy(&main.abAccountRule, &info.abAccountRule, sizeof main.abAccountRule);
}

void MergePolicy(const QVPM_INFO& info, PD_MAIN& main) {
    const BYTE bKept7 = main.Policy.bReserved7, bKept11 = main.Policy.bReserved11;
    main.Policy = info.Policy;
    main.Policy.bReserved7 = bKept7;
    main.Policy.bReserved11 = bKept11;
}

void MergePrintManagement(const QVPM_INFO& info, PD_MAIN& main) {
    MergeUser(info, main);
    MergeRestrictions(info, main);
    MergeAccount(info, main);
    MergePolicy(info, main);
}

// ---- single questions --------------------------------------------------------------------------------------------------------------

void AskDuplex(HDC hdc, PD_MAIN& main) {
    DUPLEX_INFO info{};
    if (!Ask(hdc, QZ_DUPLEXINFO_ESC, info)) return;
    main.DuplexFlags.bManualDuplex = info.bManualDuplex;
    main.DuplexFlags.bDuplexInstruction = info.bInstruction;
    main.Duplex.wDuplex = info.wDuplex;
}

void AskBooklet(HDC hdc, PD_MAIN& main) {
    BOOKLET_INFO info{};
    if (!Ask(hdc, QZ_BOOKLETINFO_ESC, info)) return;
    main.Booklet.bBooklet = info.bBooklet;
    main.Booklet.nBookletEdge = info.nEdge;
}

void AskMonitor(HDC hdc, PD_MAIN& main) {
    MONITOR_INFO info{};
    if (!Ask(hdc, QZ_MONITORINFO_ESC, info)) info = {};
    main.StatusMonitor.nMode = info.nStatusMonitor;
    main.Notify.nMode = info.nNotify;
}

void AskMailbox(HDC hdc, PD_MAIN& main) {
    MAILBOX_INFO info{};
    if (!Ask(hdc, QZ_MAILBOXINFO_ESC, info)) return;
    main.bVirtualMailBoxListRead = info.bListRead;
    main.PrintFlags.bAskVirtualMailBox = info.bAsk;
    main.JobStorage.wJobRetentionMode = info.wJobRetentionMode;
}

void AskPrivatePrint(HDC hdc, PD_MAIN& main) {
    PRIVATE_PRINT_INFO info{};
    if (Ask(hdc, QZ_PRIVATEPRINTINFO_ESC, info)) main.PrivatePrint.bAskCode = info.bAskCode;
}

void AskJobStorage(HDC hdc, PD_MAIN& main) {
    JOB_STORAGE_INFO info{};
    if (Ask(hdc, QZ_JOBSTORAGEINFO_ESC, info)) main.Notify.bAskJobStorageId = info.bAskId;
}

void AskMedia(HDC hdc, PD_MAIN& main, DEVMODEW& devMode) {
    MEDIA_INFO info{};
    if (!Ask(hdc, QZ_MEDIAINFO_ESC, info)) return;
    main.wMediaTypeIndex = info.wMediaTypeIndex;
    devMode.dmMediaType = info.dwMediaType;
}

CustomBox AskCustomBox(HDC hdc, PD_MAIN& main) {
    const VESC_HEADER request = MakeVescHeader(VESC_CUSTOM_BOX);
    CustomBox box{};
    box.nResult = ExtEscape(hdc, QZ_CUSTOMBOXINFO_ESC, sizeof request, &request, sizeof box.info, &box.info);
    if (box.nResult != 1) return box;
    main.JobStorage.bJobRetention = box.info.bJobRetention;
    main.JobStorage.wJobRetentionMode = box.info.wJobRetentionMode;
    main.wUserBoxMode = box.info.wUserBoxMode;
    return box;
}

int ConfirmCustomBox(HDC hdc, CustomBox& box) {
    box.info.Header = MakeVescHeader(VESC_CUSTOM_BOX, box.info.Header.dwSize);
    return ExtEscape(hdc, QZ_CUSTOMBOXSET_ESC, sizeof box.info, &box.info, 0, nullptr);
}

// ---- the whole settings --------------------------------------------------------------------------------------------------------------

void FetchSettings(HDC hdc, CApiPrinterData& printer) {
    DEVMODEW* const pDevMode = ReclaimDevMode(printer);
    ExtEscape(hdc, QZ_DEVMODE_ESC, 0, nullptr, GetDevModeSize(pDevMode), pDevMode);
    ReclaimDevMode(printer);
}

void ExchangeSettings(HDC hdc, CApiPrinterData& printer) {
    DEVMODEW* const pDevMode = ReclaimDevMode(printer);
    const DWORD cbDevMode = GetDevModeSize(pDevMode);
    ExtEscape(hdc, QZ_DEVMODE_ESC, cbDevMode, pDevMode, cbDevMode, pDevMode);
    ReclaimDevMode(printer);
}

}   // namespace docevent
