/*
 * Signs the user in to the print-management server when a document starts, and decides whether it
 * may be printed. OnPolicyManagerLogin tries the server first and then the offline login; either
 * way a Judge gives the verdict. Judge works on the private block: it reads the forced flags, the
 * account and the changes made by policies, so these must be in place before Decide. With a client
 * it refreshes the account first, without one it takes what the block holds. A login is remembered
 * for other parts of the job when the verdict lets the job start.
 */
#include "policies/JobPolicies.h"
#include <cstring>
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "policies/PolicyClient.h"
#include "printerdata/PrinterTexts.h"

namespace policies {
namespace {

// The last is the start of a run: byte i of the account rules is asked for as 25 + i, so the
// second rule, at byte 3, begins with 28.
enum AccountQuestion : DWORD { ASK_QUOTA = 21, ASK_COLOUR_RULE = 22, ASK_LIMIT = 23, ASK_USED = 24, ASK_FIRST_RULE = 25 };
enum Text : WORD {
    TEXT_JOB_STORAGE = 478,
    TEXT_OFF = 6491,
    TEXT_JOB_CANCELLED = 8542,
    TEXT_CHANGES = 8543,
    TEXT_PRINT_SO = 8544,
    TEXT_BLACK_AND_WHITE = 8545,
    TEXT_TONER_SAVING = 8546,
    TEXT_BOTH_SIDES = 8547,
    TEXT_PAPER_SIZE = 8548,
    TEXT_PAGES_OF_MAIL = 8549,
    TEXT_PAGES_PER_SHEET = 8550,
    TEXT_CAPTION = 8700,
    TEXT_CARBON_COPY = 8980,
    TEXT_COPY_PROTECTION = 9100
};
// That is 520 and 130 characters of two bytes.
constexpr SIZE_T LOGIN_ID_SIZE = 1040, PASSWORD_SIZE = 260;   // bytes

// GetMain is used without a test for null, so whoever creates a Judge must have made sure that
// there is a main block.
class Judge {
public:
    Judge(CPrinterData& printerData, const PRINTER_SETUP& setup) : m_printerData(printerData), m_setup(setup) {}

    JobVerdict Decide(const PolicyClient* pClient);   // with a client, the account is asked for first

private:
    PD_MAIN* GetMain() const { return m_printerData.GetMainPrivateData(); }
    void QueryPrintAccount(const PolicyClient& client);
    JobVerdict EvaluatePrintAccount();
    JobVerdict CheckColourRule(const BYTE* pRule);
    JobVerdict ShowPolicyChanges();
    std::u16string DescribeChanges() const;
    std::u16string GetText(WORD wStringID) const { return GetPlainPrinterText(m_printerData, wStringID); }

    CPrinterData& m_printerData;
    const PRINTER_SETUP& m_setup;
};

bool IsOnlySaved(const PRINTER_SETUP& setup) {
    constexpr BYTE SAVE_ONLY = 0;
    return setup.bPdlID == PDL_PDF && setup.PdfSaveFlags.bPdfSaveToFile && setup.bPdfSaveMode == SAVE_ONLY;
}

JobVerdict Judge::Decide(const PolicyClient* pClient) {
    // Comes before the restriction and the account, so a PDF that is only saved to a file passes
    // both and shows no message.
    if (IsOnlySaved(m_setup)) return JobVerdict::Unchanged;
    if (GetMain()->Qvpm.Force.bRestrictPrint) return JobVerdict::Restricted;
    // Without a client the account keeps the numbers already in the block, and these are judged.
    if (pClient) QueryPrintAccount(*pClient);
    return EvaluatePrintAccount();
}

void Judge::QueryPrintAccount(const PolicyClient& client) {
    PD_MAIN& main = *GetMain();
    // Cleared first, so that nothing of a former user's account stays behind.
    main.Account = {};
    main.AccountFlags.bQuotaCheck = client.Ask(ASK_QUOTA) & 1;
    main.dAccountUsed = client.Ask<double>(ASK_LIMIT);   // the fields have each other's names
    main.dAccountLimit = client.Ask<double>(ASK_USED);
    main.AccountFlags.bColorRule = client.Ask(ASK_COLOUR_RULE) & 1;
    for (DWORD i = 0; i < sizeof main.abAccountRule; ++i) main.abAccountRule[i] = static_cast<BYTE>(client.Ask(ASK_FIRST_RULE + i));
}

JobVerdict Judge::EvaluatePrintAccount() {
    constexpr SIZE_T SECOND_RULE = 3;
    const PD_MAIN& main = *GetMain();
    const double dLimit = main.dAccountUsed, dUsed = main.dAccountLimit;   // the fields have each other's names
    // The quota goes before the colour rule, which isn't looked at when a quota is checked.
    // Reaching the limit is enough: 99 of 100 goes on, 100 of 100 is used up.
    if (main.AccountFlags.bQuotaCheck) return dUsed < dLimit ? ShowPolicyChanges() : JobVerdict::QuotaUsedUp;
    if (!main.AccountFlags.bColorRule) return ShowPolicyChanges();
    // Two rules of three bytes each; the second one counts when it is switched on, otherwise the
    // first.
    return CheckColourRule(main.abAccountRule + (main.abAccountRule[SECOND_RULE] ? SECOND_RULE : 0));
}

// On, kind, value.
JobVerdict Judge::CheckColourRule(const BYTE* pRule) {
    constexpr BYTE BY_COLOUR = 1, NOTHING = 1, MONOCHROME_ONLY = 2, NOTHING_EITHER = 3;
    if (!pRule[0] || pRule[1] != BY_COLOUR) return ShowPolicyChanges();
    const bool bMonochrome = GetMain()->Color.nColorMode == COLORMODE_MONOCHROME;
    // The rule 1, 1, 2 refuses a colour job and lets a monochrome one go on; with 1 or 3 as its
    // last byte it refuses both. Other values forbid nothing.
    const bool bForbidden = pRule[2] == NOTHING || pRule[2] == NOTHING_EITHER || (pRule[2] == MONOCHROME_ONLY && !bMonochrome);
    return bForbidden ? JobVerdict::NotAllowed : ShowPolicyChanges();
}

std::u16string ToText(DWORD dwNumber) {
    // Holds the ten digits of 4294967295 and the terminating zero.
    WCHAR szNumber[12];
    FormatW(szNumber, std::size(szNumber), u"%u", dwNumber);
    return szNumber;
}

// Without the extra pages of the job.
DWORD GetMailPages(const PD_MAIN& main) {
    DWORD dwPages = main.Qvpm.wOutlookCount;
    // A count of 9 with an instruction sheet for manual duplex gives 8, and 4 if interleaving
    // doubles the pages as well. A count of 0 is left alone, as it would wrap round.
    if (dwPages && main.DuplexFlags.bManualDuplex && main.DuplexFlags.bDuplexInstruction) --dwPages;
    return main.Interleaving.bInterleaving ? dwPages / 2 : dwPages;
}

std::u16string Judge::DescribeChanges() const {
    const PD_MAIN& main = *GetMain();
    const QVPM_AREA_Changed changed = main.Qvpm.Changed;
    std::u16string text = GetText(TEXT_CHANGES) + u"\n";
    // Adds a line for a change that was made and nothing for the others.
    const auto addLine = [&](DWORD bChanged, const std::u16string& line) {
        if (bChanged) text += line + u"\n";
    };
    const auto switchedOff = [&](WORD wStringID) { return u"- " + GetText(wStringID) + u": " + GetText(TEXT_OFF); };
    addLine(changed.bMono, GetText(TEXT_BLACK_AND_WHITE));
    addLine(changed.bTonerlite, GetText(TEXT_TONER_SAVING));
    addLine(changed.bDuplex, GetText(TEXT_BOTH_SIDES));
    addLine(changed.bPrintSize, GetText(TEXT_PAPER_SIZE));
    addLine(changed.bOutlook, GetText(TEXT_PAGES_OF_MAIL) + ToText(GetMailPages(main)));
    addLine(changed.bNup, u"- " + ToText(main.Qvpm.bForcedPagesPerSheet) + GetText(TEXT_PAGES_PER_SHEET));
    addLine(changed.bCarbonCopy, switchedOff(TEXT_CARBON_COPY));
    addLine(changed.bJobStorage, switchedOff(TEXT_JOB_STORAGE));
    addLine(changed.bSecondCarbonCopy, switchedOff(TEXT_COPY_PROTECTION));
    return text + u"\n";
}

// Three ways to go on after a change: without bPolicyNotify the user is asked; with it, mode 0
// prints silently, and any other mode tells the user that the job is cancelled.
JobVerdict Judge::ShowPolicyChanges() {
    if (!GetMain()->Qvpm.dwPolicyChange) return JobVerdict::Unchanged;
    const auto show = [&](WORD wEnd, UINT uStyle) {
        // There is no owner window, so MB_TASKMODAL is what keeps the thread's other top-level
        // windows from being used meanwhile.
        return MessageBoxW(nullptr, (DescribeChanges() + GetText(wEnd)).c_str(), GetText(TEXT_CAPTION).c_str(),
                           uStyle | MB_TASKMODAL | MB_SETFOREGROUND | GetMessageReading(m_printerData.GetUILanguage()));
    };
    if (!m_setup.bPolicyNotify)
        return show(TEXT_PRINT_SO, MB_YESNO | MB_ICONQUESTION) == IDNO ? JobVerdict::Declined : JobVerdict::Confirmed;
    if (!m_setup.dwPolicyNotifyMode) return JobVerdict::Changed;
    show(TEXT_JOB_CANCELLED, MB_OK | MB_ICONWARNING);
    return JobVerdict::CancelledByNotice;
}

bool LetsJobStart(JobVerdict verdict) {
    return verdict == JobVerdict::Confirmed || verdict == JobVerdict::Changed || verdict == JobVerdict::Unchanged ||
           verdict == JobVerdict::QuotaUsedUp;
}

// Other parts of the job look up who signed in.
void RememberLogin(CPrinterData& printerData, const PRINTER_SETUP& setup, JobVerdict verdict, const std::u16string& id,
                   const SecretString& password) {
    // A refused job leaves no login behind, nor does one with another sign-in mode than 0.
    if (!LetsJobStart(verdict) || setup.dwPolicyAuthMode != 0) return;
    RememberForJobs(printerData, JOB_LOGINS,
                    [&](CCursorList<UserLoginNode>& logins) { return logins.Add(id.c_str(), password.Get().c_str()); });
}

// After an offline login the password is taken from the private block; the size of the area,
// counted in characters, bounds the text.
SecretString GetCredential(const PD_MAIN& main) {
    return SecretString(StoredText<WCHAR>(main.Qvpm.abData, sizeof main.Qvpm.abData / sizeof(WCHAR)));
}

}   // namespace

JobVerdict OnPolicyManagerLogin(CPrinterData& printerData, const JobLogin& login) {
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    DEVMODEW* const pDevMode = printerData.GetDevModeW();
    PD_MAIN* const pMain = printerData.GetMainPrivateData();
    const MD_BASE* const pModel = printerData.GetModelHeader();
    // The Judge and the lambdas below use these pointers without testing them again.
    if (!pSetup || !pDevMode || !pMain || !pModel) return JobVerdict::LoginFailed;
    PolicyClient client(printerData, *pSetup);
    if (!client) return JobVerdict::LoginFailed;

    // The login handed in is used only if the model supports it and the setup has both user login
    // and the login list switched on; otherwise the client gets null.
    const bool bOwnLogin = pModel->Flags5.UserLogin && pSetup->bUserLogin && pSetup->bLoginList;
    const BYTE bUsualUser = pSetup->bUserLogin && !pSetup->bLoginList && !pSetup->bAskLogin;
    const bool bCredentialModel = IsQvpmCredentialModel(pModel);
    Judge judge(printerData, *pSetup);
    // Records TRUE after a login at the server and FALSE after an offline one; if both fail, the
    // value stays as it was.
    const auto noteCache = [&](BYTE bLoggedIn) { printerData.SetUserReg("DoNotUseCachedInfo", &bLoggedIn, REG_BINARY, sizeof bLoggedIn); };

    const auto signIn = [&] {
        if (client.LogIn(GetDesktopWindow(), bOwnLogin ? &login : nullptr, bUsualUser)) {
            // Comes before the verdict, which depends on the print restriction and on the changes
            // that the policies make.
            client.ApplyPolicies(*pDevMode, *pMain, Occasion::Job);
            const JobVerdict verdict = judge.Decide(&client);
            RememberLogin(printerData, *pSetup, verdict, client.GetText(CLIENT_USER_NAME, LOGIN_ID_SIZE),
                          SecretString(client.GetText(bCredentialModel ? CLIENT_CREDENTIAL_PASSWORD : CLIENT_PASSWORD, PASSWORD_SIZE)));
            // Follows Decide, so the account just asked for is already in the private block. It
            // happens for a refused job too.
            client.KeepForOffline();
            noteCache(TRUE);
            return verdict;
        }
        JobVerdict verdict = JobVerdict::LoginFailed;
        // Here the policies aren't applied from the client: the login gets the main block, the
        // constraints are checked, and the verdict rests on what the block then holds.
        if (client.LogInOffline(pMain)) {
            printerData.CheckConstraints_TPH();
            verdict = judge.Decide(nullptr);
            RememberLogin(
                printerData, *pSetup, verdict, STORED_TEXT(pMain->Qvpm.wszUsernameQvpm),
                bCredentialModel ? SecretString(client.GetText(CLIENT_CREDENTIAL_PASSWORD, PASSWORD_SIZE)) : GetCredential(*pMain));
            noteCache(FALSE);
        }
        return verdict;
    };
    // The whole sign-in runs inside Use, so that both logins, the policies and the verdict share
    // one use of the client.
    return client.Use(signIn, JobVerdict::LoginFailed);
}

}   // namespace policies
