// What the property sheet shows to everybody, and whom the printer tells about a job.
#include <algorithm>
#include "api/ModelIds.h"
#include "common/Bytes.h"
#include "modeldata/ModelTests.h"
#include "options/CDriverControl.h"
#include "options/SetupTexts.h"

namespace {

// ---- the page for quick printing ------------------------------------------------------------------------------------------------------
constexpr DWORD QUICK_WITH_OTHERS = 1, QUICK_PAGE = 2, QUICK_DEFAULT = 4, QUICK_FOURTH = 8;

OptionResult SetQuickPrintTab(const OptionCall& call, DWORD dwFlags) {
    StagedSettings& staged = call.control.GetStaged();
    constexpr const char *TAB_COPY = "QzTabOptions", *DEFAULT_COPY = "QzQPDefault";
    const StoredValue tabCopy = staged.ReadRegData(TAB_COPY), defaultCopy = staged.ReadRegData(DEFAULT_COPY);
    if (tabCopy.IsUnreadable() || defaultCopy.IsUnreadable()) return OPTERR_READ;

    PRINTER_SETUP_JobFlags& flags = call.setup.JobFlags;
    const bool bPage = dwFlags & QUICK_PAGE;
    flags.nQuickPrintTab = !bPage ? 0 : dwFlags & QUICK_WITH_OTHERS ? 1 : 2;
    flags.bQuickPrintDefault = bPage && dwFlags & QUICK_DEFAULT;
    flags.bQuickPrintFlag4 = bPage && dwFlags & QUICK_FOURTH;

    const auto copy = [&](const char* szValueName, const StoredValue& former, DWORD dwValue) {   // only for those who have read it before
        if (!former.IsAbsent()) staged.WriteRegData(szValueName, REG_DWORD, AsBytes(dwValue));
    };
    copy(TAB_COPY, tabCopy, flags.nQuickPrintTab);
    copy(DEFAULT_COPY, defaultCopy, flags.bQuickPrintDefault);
    return DONE;
}
OptionResult GetQuickPrintTab(const OptionCall& call, DWORD& dwFlags) {
    constexpr DWORD BY_MODE[] = {QUICK_WITH_OTHERS, QUICK_WITH_OTHERS | QUICK_PAGE, QUICK_PAGE, QUICK_WITH_OTHERS};
    const PRINTER_SETUP_JobFlags flags = call.setup.JobFlags;
    dwFlags = BY_MODE[flags.nQuickPrintTab];
    if (dwFlags & QUICK_PAGE) dwFlags |= (flags.bQuickPrintDefault ? QUICK_DEFAULT : 0) | (flags.bQuickPrintFlag4 ? QUICK_FOURTH : 0);
    return DONE;
}

constexpr char HIDE_LOWER_PANE[] = "QzHideLowerPanel";
OptionResult SetHideLowerPane(const OptionCall& call, DWORD dwOn) {
    const DWORD dwValue = dwOn != 0;
    call.control.GetStaged().WriteRegData(HIDE_LOWER_PANE, REG_DWORD, AsBytes(dwValue));
    call.setup.JobFlags.bHideLowerPane = dwValue;
    return DONE;
}
OptionResult GetHideLowerPane(const OptionCall& call, DWORD& dwOn) {
    const std::optional<DWORD> dwStored = call.control.GetStaged().ReadRegData(HIDE_LOWER_PANE).Get<DWORD>();
    if (!dwStored) return OPTERR_READ;
    dwOn = *dwStored != 0;
    return DONE;
}

// ---- e-mails about printed jobs ----
enum EmailMode : DWORD { EMAIL_OFF, EMAIL_TO_ADDRESS, EMAIL_ASK };

OptionResult SetJobEmailNotificationMode(const OptionCall& call, DWORD dwMode) {
    if (!call.model.Flags7.Print_Completed_Email) return OPTERR_MODEL;
    if (dwMode > EMAIL_ASK) return OPTERR_VALUE;
    call.setup.bEmailNotify = dwMode != EMAIL_OFF;
    call.setup.bEmailFixedAddress = dwMode == EMAIL_TO_ADDRESS;
    call.setup.bEmailAskAddress = dwMode == EMAIL_ASK;
    return DONE;
}
OptionResult GetJobEmailNotificationMode(const OptionCall& call, DWORD& dwMode) {
    const PRINTER_SETUP& setup = call.setup;
    if (!call.model.Flags7.Print_Completed_Email) return OPTERR_MODEL;
    if (setup.bEmailNotify && !setup.bEmailFixedAddress && !setup.bEmailAskAddress) return OPTERR_INCONSISTENT;
    dwMode = !setup.bEmailNotify ? EMAIL_OFF : setup.bEmailFixedAddress ? EMAIL_TO_ADDRESS : EMAIL_ASK;
    return DONE;
}

template<auto SHORT_FIELD, auto LONG_FIELD, class Text>
OptionResult WithAddress(const OptionCall& call, Text szText) {
    if (!call.model.Flags7.Print_Completed_Email) return OPTERR_MODEL;
    return (IsLongEmailModel(&call.model) ? LONG_FIELD : SHORT_FIELD)(call, szText);
}
OptionResult SetJobEmailNotificationEmailAddress(const OptionCall& call, const WCHAR* szText) {
    const OptionResult result =
        WithAddress<SetSetupText<WCHAR, SETUP_PLACE(wszEmailAddress)>, SetSetupText<WCHAR, SETUP_PLACE(wszLongEmailAddress)>>(call, szText);
    return result.dwCode == OPTERR_ARGUMENT ? OPTERR_TOO_LONG : result;
}
OptionResult GetJobEmailNotificationEmailAddress(const OptionCall& call, WCHAR* szText) {
    return WithAddress<GetSetupText<WCHAR, SETUP_PLACE(wszEmailAddress)>, GetSetupText<WCHAR, SETUP_PLACE(wszLongEmailAddress)>>(call,
                                                                                                                                 szText);
}

// ---- messages on the printer's panel ----
constexpr DWORD PANEL_KINDS = 3;
bool HasPanelMessages(const MD_BASE& model) {
    return model.Flags4.JobAccounting || (model.Flags1.FrontPanelSupport && (model.Flags5.UserLogin || !model.Flags1.JobAccountCodeMax));
}
OptionResult SetFrontPanelMessage(const OptionCall& call, DWORD dwKind) {
    if (!HasPanelMessages(call.model)) return OPTERR_MODEL;
    if (dwKind > PANEL_KINDS) return OPTERR_VALUE;
    call.setup.JobFlags.bFrontPanelMessage = dwKind != 0;
    if (dwKind) call.setup.dwFrontPanelMessage = dwKind - 1;
    return DONE;
}
OptionResult GetFrontPanelMessage(const OptionCall& call, DWORD& dwKind) {
    if (!HasPanelMessages(call.model)) return OPTERR_MODEL;
    const bool bOn = call.setup.JobFlags.bFrontPanelMessage;
    if (bOn && call.setup.dwFrontPanelMessage >= PANEL_KINDS) return OPTERR_INCONSISTENT;
    dwKind = bOn ? call.setup.dwFrontPanelMessage + 1 : 0;
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetQuickPrintTab, GetQuickPrintTab>(3102, "QuickPrintTab", OptionForm::Number).Guarded(GUARD_BOTH),
    FlagOption(3103, "ColorPageCount", SETUP_FIELD(JobFlags.bColorPageCountOn)).Guarded(GUARD_BOTH),
    FlagOption(3108, "PrintPreview", MAIN_FIELD(bPrintPreview)),
    FlagOption(3112, "AssociateProfile", SETUP_FIELD(JobFlags.bAssociateProfile)).Guarded(GUARD_BOTH),
    FlagOption(3113, "SendAppName", SETUP_FIELD(JobFlags.bSendAppName)).Guarded(GUARD_BOTH),
    FlagOption(3133, "HideFactoryDefaultProfile", SETUP_FIELD(ProfileFlags.bHideFactoryProfile)),
    OwnOption<SetJobEmailNotificationMode, GetJobEmailNotificationMode>(3134, "JobEmailNotificationMode", OptionForm::Number),
    OwnOption<SetJobEmailNotificationEmailAddress, GetJobEmailNotificationEmailAddress>(3135, "JobEmailNotificationEmailAddress",
                                                                                        OptionForm::WideText),
    OwnOption<SetFrontPanelMessage, GetFrontPanelMessage>(3136, "FrontPanelMessage", OptionForm::Number),
    OwnOption<SetHideLowerPane, GetHideLowerPane>(3139, "HideLowerPane", OptionForm::Flag),
    SETUP_TEXT_OPTION(3200, "Username", char, szUserName).Guarded(GUARD_WRITE),
    SETUP_TEXT_OPTION(3201, "Department", char, szDepartment).Guarded(GUARD_WRITE),
};

}   // namespace

std::span<const OptionRow> GetNotificationOptions() { return OPTIONS; }
