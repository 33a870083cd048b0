/*
 * Decides whether a job may print and under whose login, account code, e-mail address and name.
 * Stored lists are tried first, and dialogs ask for what they leave open. AdmitJob does this for a
 * job, applies the policies and remembers the answers for later parts of it. AskNow serves a
 * program that wants the values at once: it applies no policies and hands back the account code.
 * Answers pass through the printer setup, which the dialogs and lists fill and the remembering
 * methods read, so asking has to come before remembering.
 */
#include "prompts/JobAdmission.h"
#include <cstring>
#include "api/StoredRecords.h"
#include "common/DebugLog.h"
#include "common/PrinterKeys.h"
#include "common/PrintingUser.h"
#include "common/TextConvert.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"
#include "policies/GroupPolicies.h"
#include "policies/JobPolicies.h"
#include "policies/PolicyClient.h"
#include "printerdata/OwnLogin.h"
#include "prompts/CPrintOption.h"
#include "prompts/JobEmailDlg.h"
#include "prompts/PrintOptionDlg.h"
#include "prompts/Registration.h"
#include "prompts/UserNameDlg.h"

namespace {

enum Text : WORD {
    TEXT_ACCOUNT_OF_USER = 1785,
    TEXT_ID_OF_USER = 3417,
    TEXT_LOGIN = 3445,
    TEXT_LIST_UNREAD = 3473,
    TEXT_PRINTING_FORBIDDEN = 8541,
    TEXT_JOB_CANCELLED = 8542,
    TEXT_PRINT_MANAGEMENT = 8700,
    TEXT_ACCOUNT_FORBIDS = 8712,
    TEXT_ASK_ADMINISTRATOR = 8713,
    TEXT_UNKNOWN_ACCOUNT = 9038,
    TEXT_PARTNERS_PRINT_MANAGEMENT = 9040,
    TEXT_ACCOUNT_USED_UP = 9041
};

// The printer's list of accounts tells whose code it is.
bool IsCodeOfUser(const PRINTER_SETUP& setup) {
    // All three job flags must be set, and bAccountList must be off, before a code is looked up by
    // the user's name.
    return setup.JobFlags.bJobAccounting && setup.JobFlags.bAskAccountCode && setup.JobFlags.bCodeByUserName && !setup.bAccountList;
}

}   // namespace

JobAdmission::JobAdmission(CPrinterData& printerData)
    : m_printerData(printerData), m_pSetup(printerData.ViewPrinterSetup()), m_pModel(printerData.GetModelHeader()) {}

// ---- what the printer's lists know of the user -------------------------------------------------------------------------------------

JobAdmission::Listed JobAdmission::TakeListedLogin(bool bForJob) {
    const std::u16string user = GetPrintingUser();
    CUserIDList list;
    // Without a name the list isn't even read, and the user counts as not listed.
    const StoredList eList = user.empty() ? StoredList::Empty : list.Load(m_printerData);
    const USER_ID_ENTRY* const pEntry = eList == StoredList::Loaded ? list.FindUser(user) : nullptr;
    // An entry that UseJobLogin doesn't accept is treated like a missing one.
    if (pEntry && UseJobLogin(m_printerData, GetLoginID(*pEntry), GetLoginPassword(*pEntry).Get())) {
        // Read back from the setup, so that what is remembered is what the job will use.
        JobLogin login = GetJobLogin(*m_pSetup, m_pModel);
        bForJob ? RememberLogin(login) : TellProgramsLogin(login);
        // Kept for FollowServer. This comes last because the move empties login.
        if (IsPolicyManagerUsed(*m_pSetup)) m_serverLogin = std::move(login);
        return Listed::Taken;
    }
    const WORD wCaption = HasTextLogins(m_pModel) && bForJob ? TEXT_LOGIN : TEXT_ID_OF_USER;
    return TellUnlisted(eList, wCaption, GetUnknownUserText(m_pModel));
}

// Looks for the user's account code and puts it into the setup. For a job it is remembered with
// the job's other answers. For a program the stored list of account codes is cleared instead, but
// not while jobs are waiting that may still need it.
JobAdmission::Listed JobAdmission::TakeListedCode(bool bForJob) {
    const std::u16string user = GetPrintingUser();
    CManageList list;
    const StoredList eList = user.empty() ? StoredList::Empty : list.Load(m_printerData);
    // Entries without a user name mustn't match anyone.
    list.Remove(u"");
    if (const MANAGE_LIST_ENTRY* const pEntry = user.empty() ? nullptr : list.FindUser(user)) {
        UseAccountCode(m_printerData, GetAccountCode(*pEntry), GetTextCodePage());
        if (bForJob) {
            RememberCode();
        } else if (!HasWaitingJobs(m_printerData)) {
            CCursorList<JobAccountingIDNode> none;
            m_printerData.SaveJobAccountingIDListToReg(&none);
        }
        return Listed::Taken;
    }
    const WORD wCaption = HasTextLogins(m_pModel) ? TEXT_ACCOUNT_OF_USER : TEXT_ID_OF_USER;
    return TellUnlisted(eList, wCaption, TEXT_UNKNOWN_ACCOUNT);
}

// A list that can't be read at this moment may know the user.
JobAdmission::Listed JobAdmission::TellUnlisted(StoredList eList, WORD wCaption, WORD wUnknown) const {
    // Missing sends the caller on to ask in a dialog, while Refused ends in CANCEL_JOB. An
    // unreadable list refuses, since treating the user as unknown could be wrong.
    if (eList != StoredList::Unreadable) return MayRegister(m_printerData, wCaption, wUnknown) ? Listed::Missing : Listed::Refused;
    TellUser(m_printerData, wCaption, TEXT_LIST_UNREAD);
    return Listed::Refused;
}

void JobAdmission::TellProgramsLogin(const JobLogin& login) const {
    const RegKey hKey = CreateUserKey(m_printerData.GetFriendlyPrinterName(), "CPrintOption::SetRegistryData()");
    const auto write = [&](const WCHAR* szName, const std::u16string& text) {
        // The size leaves out the terminator: a login of four characters is stored as 8 bytes, so
        // a reader has to go by the length. Without a key the error of opening it is logged for
        // both values.
        const LONG lResult = hKey ? RegSetValueExW(hKey.get(), szName, 0, REG_BINARY, reinterpret_cast<const BYTE*>(text.data()),
                                                   static_cast<DWORD>(text.size() * sizeof(WCHAR)))
                                  : static_cast<LONG>(GetLastError());
        if (lResult != ERROR_SUCCESS) DebugLogPrint("Failed to write %ls in registry: (%d)\n", szName, lResult);
    };
    write(u"QzULUserID", login.id);
    write(u"QzULPassword", login.password.Get());
}

// ---- what other parts of a job look up later ----------------------------------------------------------------------------------------

void JobAdmission::RememberLogin(const JobLogin& login) const {
    RememberForJobs(m_printerData, JOB_LOGINS,
                    [&](CCursorList<UserLoginNode>& logins) { return logins.Add(login.id.c_str(), login.password.Get().c_str()); });
    // The job's own login now counts, so the separately stored one is removed.
    for (const char* szValueName : {"QzUseUserLoginClient", OWN_LOGIN_ID, OWN_PASSWORD}) m_printerData.DeleteUserReg(szValueName);
}

void JobAdmission::RememberCode() const {
    // Has as many places as the setup's field, terminator included.
    WCHAR szCode[std::size(PRINTER_SETUP{}.szAccountCode)] = {};
    ConvertText(szCode, std::size(szCode), m_pSetup->szAccountCode, GetTextCodePage());
    const auto add = [&](CCursorList<JobAccountingIDNode>& accounts) { return accounts.Add(static_cast<const WCHAR*>(szCode)); };
    if (!m_pSetup->bFixedAccountCode) RememberForJobs(m_printerData, JOB_ACCOUNTS, add);   // else the job's setup alone tells it
    for (const char* szValueName : {"QzUseJobAccountClient", OWN_CODE}) m_printerData.DeleteUserReg(szValueName);
}

void JobAdmission::RememberEmailAddress() const {
    // The model decides twice, on the field to read and on the place in the node, and both must
    // agree.
    const bool bLong = IsLongEmailModel(m_pModel);
    const std::u16string address = bLong ? STORED_TEXT(m_pSetup->wszLongEmailAddress) : STORED_TEXT(m_pSetup->wszEmailAddress);
    RememberForJobs(m_printerData, JOB_EMAILS, [&](CCursorList<JobEmailNode>& addresses) {
        const WCHAR* const szAddress = address.c_str();
        return bLong ? addresses.AddSecond(szAddress) : addresses.Add(szAddress);
    });
}

void JobAdmission::RememberUserName() const {
    // Names and logins share JOB_LOGINS. A typed name is therefore left out if the job already has
    // a login there.
    const PrintJobPtr pJob = FindJob(m_printerData.GetPrinterHandle());
    if (pJob && pJob->answers.Has<UserLoginNode>()) return;   // the job is charged to that login
    RememberForJobs(m_printerData, JOB_LOGINS, [&](CCursorList<UserLoginNode>& logins) { return logins.Add(m_userName.c_str(), u""); });
}

// ---- asking --------------------------------------------------------------------------------------------------------------------------

bool JobAdmission::IsLoginSupported() const {
    // With a policy manager in use, the login is handled here only in authentication mode 0.
    return m_pModel && m_pModel->Flags5.UserLogin && m_pSetup->bUserLogin &&
           (!IsPolicyManagerUsed(*m_pSetup) || m_pSetup->dwPolicyAuthMode == 0);
}
bool JobAdmission::IsAskedByServer() const {
    return IsPolicyManagerUsed(*m_pSetup) && m_pSetup->bUserLogin && m_pSetup->bAskLogin && !m_pSetup->bLoginList && m_pModel &&
           m_pModel->Flags5.UserLogin;
}

// Asks for a login or a code and takes the e-mail address along if it is still missing and the
// dialog has a field for it. This spares the user a second dialog.
DWORD JobAdmission::AskWhoPrints(PrintOptionDlg::Ask ask, PromptOwner owner) {
    const bool bEmailToo = IsEmailMissing() && PrintOptionDlg::HasEmailField(*m_pSetup, ask);
    const DWORD dwAnswer = AskInDialog<PrintOptionDlg>(m_printerData, owner, ask, bEmailToo);
    // Only OK counts as an answer, and an address given earlier stays valid: a second dialog
    // without the field can't reset the flag.
    if (dwAnswer == IDOK) m_bHasEmail |= bEmailToo;
    return dwAnswer;
}

DWORD JobAdmission::AskForLogin() {
    const DWORD dwAnswer = AskWhoPrints(PrintOptionDlg::Ask::Login, PromptOwner::Desktop);
    JobLogin login = GetJobLogin(*m_pSetup, m_pModel);
    // Must come before the move below, which empties login.
    if (dwAnswer == IDOK) RememberLogin(login);
    if (m_pSetup->bLoginList && IsPolicyManagerUsed(*m_pSetup)) m_serverLogin = std::move(login);
    return dwAnswer;
}

DWORD JobAdmission::AskForCode() {
    const DWORD dwAnswer = AskWhoPrints(PrintOptionDlg::Ask::AccountCode, PromptOwner::Desktop);
    if (dwAnswer == IDOK) RememberCode();
    return dwAnswer;
}

// Turns false once an address has been given, so later steps don't ask again.
bool JobAdmission::IsEmailMissing() const { return m_pSetup->bEmailNotify && m_pSetup->bEmailAskAddress && !m_bHasEmail; }

// Tells AdmitJob that the login or code dialog was the end of the questions, so AskForDetails can
// be left out. An example is a login without login list, accounting, policy manager or missing
// address. With accounting also on, the answer is false.
bool JobAdmission::IsLastQuestion() const {
    const PRINTER_SETUP& setup = *m_pSetup;
    if (IsPolicyManagerUsed(setup) || IsEmailMissing()) return false;
    if (setup.bUserLogin) return !setup.bLoginList && !setup.JobFlags.bJobAccounting;
    const bool bNamesToo = m_pModel && m_pModel->Flags3.JobAccountCodeSupport && setup.JobFlags.bCodeByUserName;
    return setup.JobFlags.bJobAccounting && !setup.bAccountList && !bNamesToo;
}

// Asks one thing at most: the address if it is missing, otherwise the user's name. The address
// dialog's answer is returned at once, and 0 means that there was nothing to ask.
DWORD JobAdmission::AskForDetails(PromptOwner owner) {
    if (IsEmailMissing()) {
        const DWORD dwAnswer = AskInDialog<JobEmailDlg>(m_printerData, owner);
        m_bHasEmail = dwAnswer == IDOK;
        return dwAnswer;
    }
    return m_pSetup->bAskUserName ? AskInDialog<UserNameDlg>(m_printerData, PromptOwner::Browser, m_userName) : 0;
}

// ---- the two roads -----------------------------------------------------------------------------------------------------------------

DWORD JobAdmission::AdmitJob() {
    if (!m_pSetup) return CANCEL_JOB;
    // Without the module manager no question is put, and the job goes on.
    if (!m_printerData.GetModuleMgr()) return 0;
    const PRINTER_SETUP& setup = *m_pSetup;
    // The starting values differ on purpose of the tests below: a login that wasn't looked up
    // isn't asked for on that account, but a code that wasn't looked up still is.
    Listed login = Listed::Taken, code = Listed::Missing;
    if (IsLoginSupported() && !setup.bAskLogin && setup.bLoginList) login = TakeListedLogin(true);
    if (login == Listed::Refused) return CANCEL_JOB;
    if (IsCodeOfUser(setup)) code = TakeListedCode(true);
    if (code == Listed::Refused) return CANCEL_JOB;

    // Who prints is settled before who pays, also when the server asks for the login.
    const bool bServerAsks = IsAskedByServer();
    // Asked for if the setup says so, or if the list was searched and didn't know the user.
    const bool bAskLogin = !bServerAsks && IsLoginSupported() && (setup.bAskLogin || login == Listed::Missing);
    const bool bAskCode = setup.JobFlags.bJobAccounting && !setup.bFixedAccountCode && code == Listed::Missing;
    DWORD dwAnswer = bAskLogin ? AskForLogin() : 0;
    // FollowPolicies runs once on each road. If the server asks for the login it comes here,
    // before the code; otherwise the second test runs it after the code. A cancelled dialog skips
    // it.
    if (dwAnswer == CANCEL_JOB || (bServerAsks && !FollowPolicies())) return CANCEL_JOB;
    if (bAskCode) dwAnswer = AskForCode();
    if (dwAnswer == CANCEL_JOB || (!bServerAsks && !FollowPolicies())) return CANCEL_JOB;
    // Left out only if something was asked and that was the last question. Otherwise this answer
    // replaces the earlier one, and 0 stands for nothing more to ask.
    if ((!bAskLogin && !bAskCode) || !IsLastQuestion()) dwAnswer = AskForDetails(PromptOwner::Browser);
    // Stored at the end, as the address may come from the login, code or e-mail dialog.
    if (m_bHasEmail) RememberEmailAddress();
    if (!m_userName.empty()) RememberUserName();
    return dwAnswer;
}

DWORD JobAdmission::AskNow(AccountCode& szAccountCode, Wanted wanted) {
    if (!m_pSetup || !m_printerData.GetModuleMgr()) return 0;
    const PRINTER_SETUP& setup = *m_pSetup;
    // A job that was admitted has its answers already. Its code is copied from its own printer
    // data and nobody is asked twice.
    if (const PrintJobPtr pJob = FindJob(m_printerData.GetPrinterHandle()); pJob && pJob->bAdmitted) {
        const PRINTER_SETUP* const pCharged = pJob->printer.ViewPrinterSetup();   // the caller may have opened another one
        if (!pCharged) return CANCEL_JOB;
        std::memmove(szAccountCode, pCharged->szAccountCode, sizeof szAccountCode);
        return 0;
    }
    // Wanted narrows the questions: asking for the account code alone leaves out the login, and
    // the other way round.
    const bool bLogin = setup.bUserLogin && wanted != Wanted::AccountCode;
    const bool bCode = setup.JobFlags.bJobAccounting && wanted != Wanted::Login;
    Listed login = Listed::Taken, code = Listed::Missing;
    if (bLogin && !setup.bAskLogin && setup.bLoginList) {
        login = TakeListedLogin(false);
        // Once the list has settled the login, the call ends here and no code is looked up or
        // asked for.
        if (login != Listed::Missing) return login == Listed::Refused ? CANCEL_JOB : 0;
    }
    if (bCode && IsCodeOfUser(setup)) code = TakeListedCode(false);
    if (code == Listed::Refused) return CANCEL_JOB;

    const bool bAskLogin = bLogin && (setup.bAskLogin || login == Listed::Missing);
    const bool bAskCode = bCode && !setup.bFixedAccountCode && code == Listed::Missing;
    if (!bAskLogin && !bAskCode) return AskForDetails(PromptOwner::Foreground);
    DWORD dwAnswer = bAskLogin ? AskWhoPrints(PrintOptionDlg::Ask::Login, PromptOwner::Foreground) : 0;
    // A cancelled login ends the questions, and its answer is what the caller gets.
    if (bAskCode && dwAnswer != CANCEL_JOB) dwAnswer = AskWhoPrints(PrintOptionDlg::Ask::AccountCode, PromptOwner::Foreground);
    // Copied after the dialogs, because they leave the code in the setup. The ranges may be the
    // same memory, which memmove allows and memcpy doesn't.
    std::memmove(szAccountCode, setup.szAccountCode, sizeof szAccountCode);   // modules may pass the setup's own field
    return dwAnswer;
}

// ---- policies --------------------------------------------------------------------------------------------------------------------------

bool JobAdmission::FollowPolicies() {
    // A policy manager takes the place of the group policies, so the two are not combined.
    if (IsPolicyManagerUsed(*m_pSetup)) return FollowServer();
    if (!policies::ApplyGroupPolicies(m_printerData, m_printerData.GetDevModeW(), policies::Occasion::Job)) return false;
    // Read after the policies have been applied, so that a restriction they set is seen.
    const PD_MAIN* const pMain = m_printerData.GetMainPrivateData();
    if (!pMain || !pMain->Qvpm.Force.bRestrictPrint) return true;
    MessageBoxW(nullptr, GetText(TEXT_PRINTING_FORBIDDEN).c_str(), u"Active Directory", MB_ICONWARNING | MB_SETFOREGROUND);
    return false;
}

bool JobAdmission::FollowServer() {
    const bool bPartner = m_pModel && m_pModel->Flags1.OEM_ID && m_pModel->Flags2.OEM_Res_ID == 0;
    const auto tell = [&](const std::u16string& text) {
        MessageBoxW(nullptr, text.c_str(), GetText(bPartner ? TEXT_PARTNERS_PRINT_MANAGEMENT : TEXT_PRINT_MANAGEMENT).c_str(),
                    MB_ICONWARNING | MB_TASKMODAL | MB_SETFOREGROUND | GetMessageReading(m_printerData.GetUILanguage()));
    };
    using policies::JobVerdict;
    // Five verdicts stop the job, CancelledByNotice without a further message. A used-up quota is
    // reported but lets the job print, as do the three plain verdicts and any value not named
    // here.
    switch (policies::OnPolicyManagerLogin(m_printerData, m_serverLogin)) {
        case JobVerdict::NotAllowed:
            tell(GetText(TEXT_ACCOUNT_FORBIDS) + u"\n" + GetText(TEXT_ASK_ADMINISTRATOR));
            return false;
        case JobVerdict::Restricted:
            tell(GetText(TEXT_PRINTING_FORBIDDEN));
            return false;
        case JobVerdict::Declined:
        case JobVerdict::LoginFailed:
            tell(GetText(TEXT_JOB_CANCELLED));
            return false;
        case JobVerdict::CancelledByNotice:
            return false;
        case JobVerdict::QuotaUsedUp:
            tell(GetText(TEXT_ACCOUNT_USED_UP));
            return true;
        case JobVerdict::Confirmed:
        case JobVerdict::Changed:
        case JobVerdict::Unchanged:
            return true;
    }
    return true;
}
