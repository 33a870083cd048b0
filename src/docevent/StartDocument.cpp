#include "docevent/StartDocument.h"
#include <algorithm>
#include <atomic>
#include <mutex>
#include <span>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/ModuleState.h"
#include "docevent/JobPrograms.h"
#include "docevent/PrivateEscapes.h"
#include "docevent/StartDocPlugIns.h"
#include "docevent/TextOutlines.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"
#include "policies/PolicyClient.h"
#include "printerdata/HostChecks.h"
#include "prompts/CPrintOption.h"

namespace {

using namespace docevent;

constexpr char EVENT[] = "ZqNtUI.dll: DrvDocumentEvent(): case DOCUMENTEVENT_STARTDOC";

enum class Next { GoOn, Cancel };

// A word processor behind the helper for 32-bit programs starts a cancelled job a second time.
std::atomic<bool> g_bCancelNextJob = false;

struct Job {
    PrintJob& record;
    CPrinterData& printer;
    const HDC hdc;
    DOCINFOW& document;
    StartDocPlugIns plugIns{};

    PD_MAIN* GetMain() const { return printer.GetMainPrivateData(); }
    bool IsStartedTwice() const;
};

bool Job::IsStartedTwice() const {
    WCHAR szProgram[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, szProgram, MAX_PATH);
    if (!wcsstr(szProgram, u"splwow64") || !wcsstr(document.lpszDocName, u"Microsoft Word")) return false;
    return !IsWindows8OrLater() && (!IsWindows7OrLater() || !GetOSVersionInfoEx().szCSDVersion[0]);
}

Next Cancel(const Job& job) {
    if (job.IsStartedTwice()) g_bCancelNextJob = true;
    return Next::Cancel;
}

// ---- before anybody is asked -------------------------------------------------------------------------------------------------------

// What stands in for settings that can't be read asks nobody for a login.
Next CheckSettings(Job& job) { return job.record.LoadSettings() ? Next::GoOn : Next::Cancel; }

Next ForgetLastDocument(Job& job) {
    job.record.answers.Forget();
    job.record.ForgetDocument();
    job.printer.OverwritePrinterSetupPDL(nullptr);
    return Next::GoOn;
}

Next MarkUniversalDriver(Job& job) {
    const bool bUniversal = job.printer.GetModelHeader() && IsUniversalDriverName(job.printer.GetDriverName());
    if (bUniversal && !job.printer.IsPrinterConnection()) job.printer.SetUniversalDriver(TRUE);
    return Next::GoOn;
}

// The preview opens in a window as large as the screen allows.
Next ShowPreview(Job& job) {
    const auto& settings = job.record.settings;
    const bool bWanted = (settings && settings->bPreview) || (job.GetMain() && job.GetMain()->bPrintPreview);
    if (!bWanted) return Next::GoOn;
    const DWORD dwWidth = GetSystemMetrics(SM_CXFULLSCREEN), dwHeight = GetSystemMetrics(SM_CYFULLSCREEN);
    job.printer.SetUserReg("SM_CXFULLSCREEN", &dwWidth, REG_DWORD, sizeof dwWidth);
    job.printer.SetUserReg("SM_CYFULLSCREEN", &dwHeight, REG_DWORD, sizeof dwHeight);
    LaunchPrintPreview();
    return Next::GoOn;
}

Next TellPrinterToHelper(Job& job) {
    if (IsHostSplWow64()) job.printer.SetPrinterNameToUserReg("SOFTWARE\\Velmora Drun", "PrinterName");
    return Next::GoOn;
}

bool HasStatusMonitor(CPrinterData& printer) {
    const MD_BASE* const pModel = printer.GetModelHeader();
    return pModel && pModel->StatusMonitorType >= 1 && pModel->StatusMonitorType < STATUS_MONITOR_V5 && !printer.IsThisClient() &&
           IsStatusMonitorInstalled(&printer) && IsSupportedPort(&printer);
}

Next AskAboutHandling(Job& job) {
    const bool bMonitor = HasStatusMonitor(job.printer);
    PD_MAIN* const pMain = job.GetMain();
    if (!pMain) return Next::Cancel;
    if (bMonitor) AskMonitor(job.hdc, *pMain);
    AskDuplex(job.hdc, *pMain);
    AskBooklet(job.hdc, *pMain);
    if (bMonitor) StartStatusMonitor(job.printer);
    StartPopUpManager(job.record);
    return Next::GoOn;
}

Next CancelSecondStart(Job&) { return g_bCancelNextJob.exchange(false) ? Next::Cancel : Next::GoOn; }

// ---- prompts: one at a time in the process ---------------------------------------------------------------------------------------------

using Prompt = DWORD (CPrintOption::*)(CApiPrinterData*, DOCINFOW*);

bool IsCancelled(Job& job, Prompt prompt) {
    const std::lock_guard lock(g_csStartDoc);
    return (CPrintOption().*prompt)(&job.printer, &job.document) == CANCEL_JOB;
}

// What print management said of an earlier job counts no more; what it changed in these settings is still told.
void ForgetPrintManagement(PrintJob& job, PD_MAIN& main) {
    const MD_BASE* const pModel = job.printer.GetModelHeader();
    if (pModel && !pModel->Flags1.ColorDevice) main.Qvpm.Changed.bMono = 0;
    const DWORD dwPolicyChange = main.Qvpm.dwPolicyChange;
    main.Qvpm = {};
    main.Qvpm.bForcedPagesPerSheet = 1;
    main.Qvpm.dwPolicyChange = dwPolicyChange;
    if (job.settings) main.Color.nColorMode = job.settings->nColorMode;
}

bool HasWholePrivateArea(CPrinterData& printer) {
    const DEVMODEW* const pDevMode = printer.GetDevModeW();
    return pDevMode && pDevMode->dmDriverExtra == PD_AREA_SIZE;
}

void TellWhoPrints(HDC hdc, const PD_MAIN* pMain) {   // null: nobody
    DebugLogPrint("%s: QZ_QVPM_SET_ESC ExtEscape!!!\n", EVENT);
    const int nResult = TellPrintManagement(hdc, pMain);
    DebugLogPrint("QZ_QVPM_SET_ESC - dwRet %d\n", nResult);
}

std::span<const BYTE> GetSettings(const Job& job) {
    const DEVMODEW* const pDevMode = job.printer.GetDevModeW();
    return {reinterpret_cast<const BYTE*>(pDevMode), GetDevModeSize(pDevMode)};
}

Next LogIn(Job& job) {
    const std::lock_guard lock(g_csStartDoc);
    PD_MAIN* pMain = job.GetMain();
    if (pMain && HasWholePrivateArea(job.printer)) ForgetPrintManagement(job.record, *pMain);
    const auto before = GetSettings(job);
    job.record.chosen.assign(before.begin(), before.end());
    const bool bCancelled = CPrintOption().OnManageCodeDlg(&job.printer, &job.document) == CANCEL_JOB;
    if (const auto after = GetSettings(job); !std::ranges::equal(job.record.chosen, after))
        job.record.forced.assign(after.begin(), after.end());
    if (bCancelled) return Cancel(job);
    pMain = job.GetMain();
    if (pMain && HasWholePrivateArea(job.printer)) TellWhoPrints(job.hdc, pMain);
    return Next::GoOn;
}

// The user and the renderer have been told so, whatever the renderer's own settings still say.
bool IsStorageSwitchedOff(const Job& job, const PD_MAIN& main) {
    const PRINTER_SETUP* const pSetup = job.printer.ViewPrinterSetup();
    return pSetup && IsPolicyManagerUsed(*pSetup) && main.Qvpm.Changed.bJobStorage;
}

Next ChooseUserBox(Job& job) {
    PD_MAIN* const pMain = job.GetMain();
    if (!pMain) return Next::GoOn;
    DebugLogPrint("%s: QZ_CUSTOMBOXINFO_ESC ExtEscape!!!\n", EVENT);
    CustomBox box = AskCustomBox(job.hdc, *pMain);
    DebugLogPrint("QZ_CUSTOMBOXINFO_ESC - dwCustomBoxRet %d\n", box.nResult);
    if (box.nResult == 1) {
        DebugLogPrint("QZ_CUSTOMBOXINFO_ESC - bJobRetention %d\n", box.info.bJobRetention);
        DebugLogPrint("QZ_CUSTOMBOXINFO_ESC - wJobRetentionMode %d\n", box.info.wJobRetentionMode);
        DebugLogPrint("QZ_CUSTOMBOXINFO_ESC - wUserBoxMode %d\n", box.info.wUserBoxMode);
    }
    if (IsStorageSwitchedOff(job, *pMain)) pMain->JobStorage.bJobRetention = 0;
    if (!pMain->JobStorage.bJobRetention || pMain->JobStorage.wJobRetentionMode != STORAGE_USER_BOX) return Next::GoOn;
    if (pMain->wUserBoxMode == BOX_SPECIFIC && GetSpecificBox(job.printer)) {
        SaveUserBoxLinkedListToReg(&job.printer);
        return Next::GoOn;
    }
    if (pMain->wUserBoxMode == BOX_SPECIFIC) pMain->wUserBoxMode = BOX_PROMPT;   // nobody has told which one
    if (CancelSecondStart(job) == Next::Cancel) return Next::Cancel;
    if (IsCancelled(job, &CPrintOption::OnUserBoxCodeDlg)) return Cancel(job);
    DebugLogPrint("%s: QZ_CUSTOMBOXSET_ESC ExtEscape!!!\n", EVENT);
    const int nResult = ConfirmCustomBox(job.hdc, box);
    DebugLogPrint("QZ_CUSTOMBOXSET_ESC - dwCustomBoxRet %d\n", nResult);
    return Next::GoOn;
}

// Jobs that wait in the printer are kept on its storage.
bool IsStored(Job& job, JobStorageMode eMode) {
    const PD_MAIN* const pMain = job.GetMain();
    const PRINTER_SETUP* const pSetup = job.printer.ViewPrinterSetup();
    if (!pMain || !pSetup || !pMain->JobStorage.bJobRetention || pMain->JobStorage.wJobRetentionMode != eMode) return false;
    return pSetup->DeviceFlags.bHardDisk || pSetup->DeviceFlags.bRamDisk || pSetup->DeviceFlags.bSSD;
}

Next NameStoredJob(Job& job, JobStorageMode eMode, bool bAsk, Prompt prompt, void (*pfnUpdateList)(CApiPrinterData*)) {
    if (!IsStored(job, eMode)) return Next::GoOn;
    if (bAsk) return IsCancelled(job, prompt) ? Next::Cancel : Next::GoOn;
    pfnUpdateList(&job.printer);
    return Next::GoOn;
}

Next AskForPrivatePrint(Job& job) {
    PD_MAIN* const pMain = job.GetMain();
    if (!pMain) return Next::GoOn;
    AskPrivatePrint(job.hdc, *pMain);
    return NameStoredJob(job, STORAGE_PRIVATE_PRINT, pMain->PrivatePrint.bAskCode, &CPrintOption::OnPrivatePrintDlg,
                         UpdatePrivatePrintList);
}

Next AskForJobStorage(Job& job) {
    PD_MAIN* const pMain = job.GetMain();
    if (!pMain) return Next::GoOn;
    AskJobStorage(job.hdc, *pMain);
    const Next next =
        NameStoredJob(job, STORAGE_JOB_STORAGE, pMain->Notify.bAskJobStorageId, &CPrintOption::OnJobStorageDlg, UpdateJobStorageList);
    if (next == Next::GoOn) DebugLogPrint("STARTDOC EVENT!!!! - wBoxNumber %d\n", job.GetMain()->wUserBoxNumber);
    return next;
}

Next ChooseMailbox(Job& job) {
    PD_MAIN* const pMain = job.GetMain();
    if (!pMain) return Next::GoOn;
    AskMailbox(job.hdc, *pMain);
    if (IsStorageSwitchedOff(job, *pMain)) return Next::GoOn;
    if (!pMain->PrintFlags.bAskVirtualMailBox || pMain->JobStorage.wJobRetentionMode != STORAGE_VIRTUAL_MAILBOX) return Next::GoOn;
    const std::lock_guard lock(g_csStartDoc);
    return CPrintOption().OnVirtualMailboxDlg(&job.printer) == CANCEL_JOB ? Cancel(job) : Next::GoOn;
}

Next ShowEnvelopes(Job& job) {
    PD_MAIN* const pMain = job.GetMain();
    DEVMODEW* const pDevMode = job.printer.GetDevModeW();
    if (!pMain || !pDevMode) return Next::GoOn;
    AskMedia(job.hdc, *pMain, *pDevMode);

    constexpr DWORD ENVELOPES = 264;
    if (pDevMode->dmMediaType != ENVELOPES || !IsEnvelopePromptModel(job.printer.GetModelHeader())) return Next::GoOn;
    return IsCancelled(job, &CPrintOption::OnDevice3DDlg) ? Cancel(job) : Next::GoOn;
}

// By the device context the printer still keeps the job, for which nobody is asked for a code any more.
bool IsStorageStillTold(const Job& job) {
    const PD_MAIN* const pMain = job.GetMain();
    return pMain && job.record.settings && job.record.settings->bStored && IsStorageSwitchedOff(job, *pMain);
}

Next ChooseOutputFile(Job& job) {
    const std::lock_guard lock(g_csStartDoc);
    const auto before = GetSettings(job);
    const SecretData former(before.begin(), before.end());
    CPrintOption prompts;
    const bool bCancelled = prompts.OnPDFSaveToFile(&job.printer, &job.document) == CANCEL_JOB ||
                            prompts.OnXPSSaveToFile(&job.printer, &job.document) == CANCEL_JOB;
    if (bCancelled) return Next::Cancel;
    const bool bOtherFile = !std::ranges::equal(former, GetSettings(job));   // than they told
    if (bOtherFile || IsStorageStillTold(job)) ExchangeSettings(job.hdc, job.printer);
    return Next::GoOn;
}

Next NotePrintManagement(Job& job) {
    policies::SetUseQvpmClientValue(job.printer);
    return Next::GoOn;
}

Next LoadPlugIns(Job& job) { return job.plugIns.Load(job.printer) ? Next::GoOn : Next::Cancel; }

Next StoreAnswers(Job& job) {
    job.record.bAdmitted = StoreJobAnswers(job.printer, job.record.answers);
    return job.record.bAdmitted ? Next::GoOn : Next::Cancel;
}

using Step = Next (*)(Job&);
constexpr Step UNTIL_ADMITTED[] = {
    CheckSettings, ForgetLastDocument,  MarkUniversalDriver, ShowPreview,      TellPrinterToHelper, AskAboutHandling, CancelSecondStart,
    LogIn,         ChooseUserBox,       AskForPrivatePrint,  AskForJobStorage, CancelSecondStart,   ChooseMailbox,    CancelSecondStart,
    ShowEnvelopes, NotePrintManagement, ChooseOutputFile,    LoadPlugIns,      StoreAnswers,
};

// Whoever may not print must not get through because something broke on the way.
Next Admit(Job& job) try {
    for (const Step step : UNTIL_ADMITTED)
        if (const Next next = step(job); next != Next::GoOn) return next;
    return Next::GoOn;
} catch (...) {
    DebugLogPrint(" *** DrvDocumentEvent() Caught any exception! \n");
    return Next::Cancel;
}

// Plug-ins have the last word on the settings, so on the texts that were sent when the device context was new, too.
void RunPlugIns(Job& job) {
    if (!job.plugIns.Run(job.printer, job.hdc)) return;
    const DEVMODEW* const pDevMode = job.printer.GetDevModeW();
    ResetDCW(job.hdc, pDevMode);
    SendTextOutlines(job.printer, job.hdc, pDevMode);
}

}   // namespace

INT StartDocument(PrintJob& record, HDC hdc, DOCINFOW& document) {
    if (!document.lpszDocName) document.lpszDocName = u"";
    Job job{record, record.printer, hdc, document};
    const Next next = Admit(job);
    if (next == Next::Cancel) {
        record.answers.Forget();
        TellWhoPrints(hdc, nullptr);   // else the renderer holds the next one to what was forced on this one
        SetLastError(ERROR_PRINT_CANCELLED);
        return DOCUMENTEVENT_FAILURE;
    }
    RunPlugIns(job);
    DebugLogPrint("%s\n", EVENT);
    return DOCUMENTEVENT_SUCCESS;
}
