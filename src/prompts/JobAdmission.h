// Whether a job may start, and as whose: takes the login and the account code that the printer has for the user, asks for what is
// missing, and lets print management have its say.
#pragma once
#include "lists/JobLogin.h"
#include "lists/StoredLists.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PrinterTexts.h"
#include "prompts/PrintOptionDlg.h"
#include "prompts/PromptModule.h"

class JobAdmission {
public:
    using AccountCode = decltype(PRINTER_SETUP::szAccountCode);

    explicit JobAdmission(CPrinterData& printerData);

    DWORD AdmitJob();   // at the start of a document: CANCEL_JOB, or what the last prompt answered
    // For a program that wants the login or the code now. No policies, and nothing is remembered for jobs. While a document is printed,
    // its setup holds whom it is charged to, and nobody is asked again.
    enum class Wanted { Both, Login, AccountCode };
    DWORD AskNow(AccountCode& szAccountCode, Wanted wanted = Wanted::Both);

private:
    enum class Listed { Taken, Missing, Refused };
    Listed TakeListedLogin(bool bForJob);
    Listed TakeListedCode(bool bForJob);
    Listed TellUnlisted(StoredList eList, WORD wCaption, WORD wUnknown) const;
    void TellProgramsLogin(const JobLogin& login) const;

    bool IsLoginSupported() const;   // and not left to the print-management server
    bool IsAskedByServer() const;
    DWORD AskWhoPrints(PrintOptionDlg::Ask ask, PromptOwner owner);
    DWORD AskForLogin();   // for the job
    DWORD AskForCode();
    bool IsLastQuestion() const;   // after which no other prompt follows
    bool IsEmailMissing() const;   // the job needs an address, and no dialog has got it
    void RememberLogin(const JobLogin& login) const;
    void RememberCode() const;
    void RememberEmailAddress() const;
    void RememberUserName() const;

    bool FollowPolicies();   // false: the job may not be printed, and the user knows why
    bool FollowServer();
    DWORD AskForDetails(PromptOwner owner);   // the address or the name, when the printer wants one

    std::u16string GetText(WORD wStringID) const { return GetPlainPrinterText(m_printerData, wStringID); }

    CPrinterData& m_printerData;
    const PRINTER_SETUP* const m_pSetup;
    const MD_BASE* const m_pModel;
    JobLogin m_serverLogin;
    bool m_bHasEmail = false;    // somebody has typed the address
    std::u16string m_userName;   // that somebody has typed
};
