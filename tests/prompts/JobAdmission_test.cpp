// Who may print, and as whom: the prompts are answered as a person would.
#include "prompts/JobAdmission.h"
#include <thread>
#include "api/ModelIds.h"
#include "common/TextConvert.h"
#include "lists/CManageList.h"
#include "lists/CUserIDList.h"
#include "lists/JobLists.h"
#include "lists/JobLogin.h"
#include "platform/base/HostParts.h"
#include "policies/PolicyClient.h"
#include "printerdata/OwnLogin.h"
#include "printticket/provider/IQzDM2PT.h"
#include "prompts/CPrintOption.h"
#include "sheet/ShowUI.h"
#include "tests/StoredValues.h"
#include "tests/printticket/TicketDocuments.h"
#include "tests/prompts/PromptTest.h"

namespace {

constexpr WORD LOGIN_DIALOG = 153, LIST_DIALOG = 157, EMAIL_DIALOG = 173;
enum Control { CODE = 1003, ID = 1008, PASSWORD = 1009, ADDRESS = 1033, CODE_LIST = 1910 };

constexpr WCHAR SERVER_PASSWORD[] = u"s3cret";
// What the driver asks the print-management server.
constexpr char FORBID_PRINTING[] = "1", FORCE_MONOCHROME[] = "2", COUNT_PAGES[] = "21", HAS_COLOUR_RULE[] = "22", PAGES_ALLOWED[] = "23",
               PAGES_PRINTED[] = "24";

// Runs as user "jürgen". A test sets flags in JobSetup(), scripts the dialogs with host::OnDialog
// and lets MayPrint start the job, often several times on the same job. It then looks at the
// login, the code, the messages or the stored lists.
class JobAdmissions : public PromptTest {
protected:
    JobAdmissions() : PromptTest(u"jürgen") {}

    // With bAsk the user types a login, with bList it is looked up under the user's name. Both
    // flags are overwritten, so a later call changes the way; bUserLogin stays on even for (0, 0),
    // and tests that want no login clear it afterwards.
    void AskForLogin(BYTE bAsk, BYTE bList) {
        JobSetup().bUserLogin = 1;
        JobSetup().bAskLogin = bAsk;
        JobSetup().bLoginList = bList;
    }
    void AskForCode() { JobSetup().JobFlags.bJobAccounting = JobSetup().JobFlags.bAskAccountCode = 1; }
    // Accepts two outcomes: success, or a failure that reports a cancelled job. Some other error
    // fails the test even where a refusal is expected. The last error is read straight after
    // Start, before another call can replace it.
    bool MayPrint() {
        const INT nResult = m_job->Start();
        EXPECT_TRUE(nResult == DOCUMENTEVENT_SUCCESS || (nResult == DOCUMENTEVENT_FAILURE && GetLastError() == ERROR_PRINT_CANCELLED));
        return nResult == DOCUMENTEVENT_SUCCESS;
    }
    // Empties the list of messages as it reads it, so a second call gives just what was shown
    // since the first.
    static std::vector<host::Text> TakeTexts() {
        std::vector<host::Text> texts;
        for (const host::Message& message : host::TakeMessages()) texts.push_back(message.text);
        return texts;
    }
    // The server's answers are registry values whose names are the numbers of the questions, so a
    // test changes a policy by writing one value.
    static void SetPolicy(const char* szQuestion, DWORD dwAnswer) {
        SetRegistryNumber(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Policies", szQuestion, dwAnswer);
    }
    // The server knows "anna" with SERVER_PASSWORD, whatever is passed here. The parameter goes
    // into the printer's setup, so a different text plays a login that the server refuses. It has
    // to fit the field together with its closing zero.
    void LogInAtServer(const host::Text& password) {
        SetRegistryText(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Users", "anna", ToAnsi(SERVER_PASSWORD));
        JobSetup().bPolicyManagerInstalled = JobSetup().bPolicyManagerOn = 1;
        std::memcpy(&JobSetup().wszPolicyManagerUser, u"anna", sizeof u"anna");
        std::memcpy(&JobSetup().wszPolicyManagerPassword, password.c_str(), (password.size() + 1) * sizeof(WCHAR));
    }
    static host::Text ReplaceClient(const std::string& module) {   // of print management
        const host::Text path = DRIVER_FOLDER + host::Text(u"QVPC60_X.dll");
        // copy_file refuses to overwrite a file unless told to, so the installed client has to go
        // first.
        std::filesystem::remove(PlatformPath(path));
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/" + module, PlatformPath(path));
        return path;
    }
    host::Text LoginOfJob() { return GetJobLogin(JobSetup(), Printer().GetModelHeader()).id; }
};

TEST_F(JobAdmissions, AskForALoginUntilItIsGood) {
    AskForLogin(1, 0);
    const std::pair<host::Text, host::Text> ANSWERS[] = {
        {u"", u"s3cret"}, {u"zoë", host::Text(900, u'ü')}, {u"zoë", u"s3cret"}};   // more bytes than the printer takes
    int nTries = 0;
    host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
        const auto& [id, password] = ANSWERS[nTries++];
        Fill(hwnd, {{ID, id}, {PASSWORD, password}});
    });
    EXPECT_TRUE(MayPrint());
    // The prompt comes back after a refused answer: the empty name and the overlong password give
    // one message each, and the third answer is taken.
    EXPECT_EQ(nTries, 3);
    EXPECT_EQ(TakeTexts().size(), 2u);
    EXPECT_EQ(LoginOfJob(), u"zoë");
}

// A longer one can't even be typed: what the job carries is what the user saw.
TEST_F(JobAdmissions, NeverPrintUnderAnotherLoginThanTheOneShown) {
    AskForLogin(1, 0);
    for (const WORD wKind : {0, 1}) {   // numbers, names
        Printer().GetModelHeader()->ExtUserLogin = wKind;
        host::Text shown;
        host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
            // Types 203 characters, more than fit, with one letter among the digits. The field is
            // read back before OK is clicked, so the comparison below is with what stood there and
            // not with what was typed.
            host::Type(GetDlgItem(hwnd, ID), u"12a" + host::Text(200, u'3'));
            shown = host::Read(hwnd, ID);
            host::Click(hwnd, IDOK);
        });
        EXPECT_TRUE(MayPrint());
        // The letter survives where logins are names and is dropped where they are numbers.
        EXPECT_EQ(shown.find(u'a') != shown.npos, wKind == 1);
        EXPECT_EQ(LoginOfJob(), shown);
    }
}

// Some models have logins that nobody can type.
TEST_F(JobAdmissions, TellUsersWhenNoLoginIsRight) {
    constexpr WORD OTHER_LOGINS = 2;
    Printer().GetModelHeader()->ExtUserLogin = OTHER_LOGINS;
    AskForLogin(1, 0);
    for (const WORD wMost : {0, 64}) {
        Printer().GetModelHeader()->UserLoginDomains = wMost;
        int nTries = 0;
        host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
            // No answer is good enough here, so the second showing is cancelled; otherwise the
            // prompt would come back without end.
            if (nTries++) return host::Press(hwnd, VK_ESCAPE);
            Fill(hwnd, {{ID, u"anna"}, {PASSWORD, u"s3cret"}});
        });
        EXPECT_FALSE(MayPrint());
        EXPECT_EQ(nTries, 2);
        EXPECT_EQ(TakeTexts().size(), 1u);
    }
}

TEST_F(JobAdmissions, AcceptNamesWhereJapaneseLettersAreAllowed) {
    MD_BASE& model = *Printer().GetModelHeader();
    model.Flags3.JobAccountCodeSupport = 1;
    model.UserLoginDomains = 64;
    AskForLogin(1, 0);
    // "anna" has four letters: it is too long for a limit of 3 and just fits 4, while 0 and 1 let
    // it through as well.
    const std::pair<WORD, bool> CASES[] = {{0, true}, {1, true}, {3, false}, {4, true}};   // more than 1 is the longest name
    for (const auto& [wAllowed, bGood] : CASES) {
        model.JPUserLogin = wAllowed;
        bool bAsked = false;
        host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
            // Fills in the first showing and cancels a second one, so a refused name ends as a
            // cancelled job. That happens for the limit of 3 alone, hence the single message at
            // the end.
            if (std::exchange(bAsked, true)) return host::Press(hwnd, VK_ESCAPE);
            Fill(hwnd, {{ID, u"anna"}, {PASSWORD, u"s3cret"}});
        });
        EXPECT_EQ(MayPrint(), bGood) << wAllowed;
    }
    EXPECT_EQ(TakeTexts().size(), 1u);
}

TEST_F(JobAdmissions, CancelTheJobWithItsPrompt) {
    AskForLogin(1, 0);
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); });
    EXPECT_FALSE(MayPrint());
    EXPECT_EQ(LoginOfJob(), u"");
    const std::vector<host::Escape> escapes = host::TakeEscapes();
    ASSERT_FALSE(escapes.empty());
    EXPECT_EQ(escapes.back().code, QZ_QVPM_SET_ESC);   // the renderer forgets who wanted to print
}

TEST_F(JobAdmissions, TakeTheUsersOwnLoginWithoutAsking) {
    CUserIDList list;
    // Set takes the login, its password and the Windows user it belongs to. The entry is found for
    // "jürgen" although its letters differ in case.
    ASSERT_TRUE(list.Set(u"s3cret", u"567", u"JüRGEN") && list.Save(Printer()));   // the log names neither
    AskForLogin(0, 1);
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(LoginOfJob(), u"s3cret");
}

TEST_F(JobAdmissions, RegisterALoginOnce) {
    AskForLogin(0, 1);
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{ID, u"4711"}, {PASSWORD, u"s3cret"}}); });
    EXPECT_TRUE(MayPrint());
    // Clears the login that the job still holds from its first start, so the second start can get
    // it from the stored list alone.
    SetJobLogin(JobSetup(), Printer().GetModelHeader(), u"", u"");
    host::OnDialog(LOGIN_DIALOG, [](HWND) { ADD_FAILURE() << "the user is known by now"; });
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(LoginOfJob(), u"4711");
}

// What others register while the prompt is open stays.
TEST_F(JobAdmissions, RegisterBesideOthers) {
    AskForLogin(0, 1);
    host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
        CUserIDList logins;
        // Saved while the prompt is open. If the prompt then stored a list that it had read
        // before, this entry would be lost; finding both users afterwards shows that it was kept.
        ASSERT_TRUE(logins.Set(u"1", u"s3cret", u"anna") && logins.Save(Printer()));
        Fill(hwnd, {{ID, u"4711"}, {PASSWORD, u"s3cret"}});
    });
    EXPECT_TRUE(MayPrint());
    CUserIDList logins;
    logins.Load(Printer());
    EXPECT_TRUE(logins.FindUser(u"anna") && logins.FindUser(u"jürgen"));

    // The same once more for account codes, which have a list of their own. The login is switched
    // off entirely, so that the prompt asks for the code and nothing else.
    AskForLogin(0, 0);
    JobSetup().bUserLogin = 0;
    AskForCode();
    JobSetup().JobFlags.bCodeByUserName = 1;
    host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
        CManageList codes;
        ASSERT_TRUE(codes.Add(u"1111", u"", u"anna") && codes.Save(Printer()));
        Fill(hwnd, {{CODE, u"2222"}});
    });
    EXPECT_TRUE(MayPrint());
    CManageList codes;
    codes.Load(Printer());
    EXPECT_TRUE(codes.FindUser(u"anna") && codes.FindUser(u"jürgen"));
}

TEST_F(JobAdmissions, AskOnlyForTheCodeOfAKnownUser) {
    CUserIDList list;
    ASSERT_TRUE(list.Set(u"1234", u"s3cret", u"jürgen") && list.Save(Printer()));
    AskForLogin(0, 1);
    AskForCode();
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) {
        // The login comes from the list, so its field is hidden and the user types the account
        // code alone.
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(hwnd, ID)));
        Fill(hwnd, {{CODE, u"7654321"}});
    });
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(LoginOfJob(), u"1234");
    EXPECT_STREQ(JobSetup().szAccountCode, "7654321");
}

// Also where the printer doesn't know the user yet, or leaves the login to the server.
TEST_F(JobAdmissions, AskForTheLoginAndThenForTheCode) {
    // The values are indexes into the expected orders below. The server's case comes last, because
    // LogInAtServer switches print management on and nothing here switches it off again.
    enum Who { ASKED, UNKNOWN, ASKED_BY_SERVER };
    JobSetup().bEmailNotify = JobSetup().bEmailAskAddress = 1;
    SetPolicy(FORCE_MONOCHROME, 0);
    AskForCode();
    for (const Who eWho : {ASKED, UNKNOWN, ASKED_BY_SERVER}) {
        SCOPED_TRACE(eWho);
        AskForLogin(eWho != UNKNOWN, eWho == UNKNOWN);
        if (eWho == ASKED_BY_SERVER) LogInAtServer(SERVER_PASSWORD);
        // The prompt has to replace this code: after the start, "1234" must stand in its place.
        StringCchCopyA(JobSetup().szAccountCode, sizeof JobSetup().szAccountCode, "7777");   // a fixed one of before
        std::vector<int> asked;
        // One function answers both dialogs: it fills whichever fields are there and visible, and
        // notes them in the order of FIELDS. The text is selected first, so that typing replaces
        // what a field already contains.
        const auto answer = [&](HWND hwnd) {
            const std::pair<int, host::Text> FIELDS[] = {
                {ID, u"zoë"}, {PASSWORD, u"s3cret"}, {CODE, u"1234"}, {ADDRESS, u"zoe@office.example"}};
            for (const auto& [nControl, text] : FIELDS) {
                const HWND hwndField = GetDlgItem(hwnd, nControl);
                if (!hwndField || !IsWindowVisible(hwndField)) continue;
                SendMessageW(hwndField, EM_SETSEL, 0, -1);
                host::Type(hwndField, text);
                if (nControl != PASSWORD) asked.push_back(nControl);
            }
            host::Click(hwnd, IDOK);
        };
        host::OnDialog(LOGIN_DIALOG, answer);
        host::OnDialog(EMAIL_DIALOG, answer);
        EXPECT_TRUE(MayPrint());
        // Within one dialog the order would be login, code, address. An address before the code
        // therefore means that the code was asked for in a later dialog.
        const std::vector<int> expected[] = {{ID, ADDRESS, CODE}, {ID, CODE, ADDRESS}, {CODE, ADDRESS}};
        EXPECT_EQ(asked, expected[eWho]);
        EXPECT_STREQ(JobSetup().szAccountCode, "1234");
    }
}

TEST_F(JobAdmissions, RefuseJobsWhoseUserCantBeAsked) {
    AskForCode();
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{CODE, u"1234"}}); });
    // A prompt that can't be opened is tried a second time: after one failure the job still
    // prints, after two in a row it is refused.
    for (const int nFailures : {1, 2}) {
        host::Fail("DialogBoxParamW", ERROR_NOT_ENOUGH_MEMORY, 0, nFailures);
        EXPECT_EQ(MayPrint(), nFailures == 1);
    }
}

// Nobody prints with the login of whoever used the computer before.
TEST_F(JobAdmissions, RefuseAUserWhomThePrinterDoesNotKnow) {
    AskForLogin(0, 1);
    // With the right to use the printer but not to administer it, the user can't be added to its
    // list, so the job ends with one message.
    host::SetAccess(COLOUR, u"jürgen", PRINTER_ACCESS_USE);
    EXPECT_FALSE(MayPrint());
    EXPECT_EQ(TakeTexts().size(), 1u);
}

// He may be in it.
TEST_F(JobAdmissions, TakeNobodyForUnknownWhoseListCantBeRead) {
    constexpr DWORD SERVER_GONE = 1722;
    CUserIDList logins;
    CManageList codes;
    ASSERT_TRUE(logins.Set(u"1234", u"s3cret", u"jürgen") && logins.Save(Printer()));
    ASSERT_TRUE(codes.Add(u"1111", u"", u"jürgen") && codes.Save(Printer()));
    // The first round looks the user up among the logins, the second among the account codes. Both
    // lists contain him, so a lookup that finds nobody can be due to the refused read alone.
    for (const bool bLogin : {true, false}) {
        AskForLogin(0, bLogin);
        JobSetup().bUserLogin = bLogin;
        if (!bLogin) AskForCode();
        JobSetup().JobFlags.bCodeByUserName = !bLogin;
        int nTold = 0;
        bool bRefused = true;
        for (int nRead = 0; bRefused; ++nRead) {
            // Lets nRead calls pass and refuses the next one. Each round moves the failure one
            // call further, until a start makes fewer reads than that. TakeFault then reports the
            // failure as unused, and the loop ends.
            host::Fail("GetPrinterDataW", SERVER_GONE, nRead);
            const bool bPrinted = MayPrint();
            DWORD dwError = 0;
            bRefused = !platform::TakeFault("GetPrinterDataW", &dwError);
            // Removes a failure that is still waiting, so that it can't hit a read of the next
            // round or of the test itself.
            host::Fail("GetPrinterDataW", 0, 0, 0);
            for (const host::Text& text : TakeTexts()) {
                // A message is allowed only for a job that wasn't printed, and it has to speak of
                // the list that can't be read, not of an unknown user.
                EXPECT_FALSE(bPrinted);
                EXPECT_NE(text.find(u"can't be read"), text.npos) << Utf8FromUtf16(text);
                ++nTold;
            }
        }
        // Without this the test would also pass if no refused read had led to a message.
        EXPECT_GT(nTold, 0);
    }
}

TEST_F(JobAdmissions, RegisterAnAccountCodeOnce) {
    AskForCode();
    JobSetup().JobFlags.bCodeByUserName = 1;
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{CODE, u"1234567"}}); });
    EXPECT_TRUE(MayPrint());
    // The first start has stored the code under the user's name, so a second prompt would be an
    // error. The list must then hold one entry, not two.
    host::OnDialog(LOGIN_DIALOG, [](HWND) { ADD_FAILURE() << "the code is known by now"; });
    EXPECT_TRUE(MayPrint());
    EXPECT_STREQ(JobSetup().szAccountCode, "1234567");
    CManageList list;
    ASSERT_EQ(list.Load(Printer()), StoredList::Loaded);
    EXPECT_EQ(list.GetEntries().size(), 1u);
}

TEST_F(JobAdmissions, PrintWithACodeThatCannotBeRegistered) {
    CManageList list;
    ASSERT_TRUE(list.Add(u"1111", u"", u"anna") && list.Save(Printer()));
    AskForCode();
    JobSetup().JobFlags.bCodeByUserName = 1;
    // There are two reasons why the code can't be stored: the write fails, or the list is full. In
    // both cases the job prints with the typed code, and the list keeps its one old entry.
    for (const bool bFull : {false, true}) {
        // As a number bFull is 1, a limit that anna's entry already uses up.
        Printer().GetModelHeader()->JobAccountCodeCount = bFull;
        host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
            if (!bFull) host::Fail("SetPrinterDataW", ERROR_DISK_FULL);
            Fill(hwnd, {{CODE, u"2222"}});
        });
        EXPECT_TRUE(MayPrint());
        EXPECT_STREQ(JobSetup().szAccountCode, "2222");
        ASSERT_EQ(list.Load(Printer()), StoredList::Loaded);
        EXPECT_EQ(list.GetEntries().size(), 1u);
    }
}

TEST_F(JobAdmissions, ChooseOneOfThePrintersAccounts) {
    CManageList list;
    list.Add(u"1111", u"Sales", u"");
    list.Add(u"2222", u"Service", u"");
    ASSERT_TRUE(list.Save(Printer()));
    JobSetup().JobFlags.bJobAccounting = JobSetup().bAccountList = 1;
    host::OnDialog(LIST_DIALOG, [](HWND hwnd) {
        // OK stays disabled until an account is chosen. Index 1 is the second entry, so the job
        // must carry "2222".
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(hwnd, IDOK)));
        host::Choose(GetDlgItem(hwnd, CODE_LIST), 1);
        host::Click(hwnd, IDOK);
    });
    EXPECT_TRUE(MayPrint());
    EXPECT_STREQ(JobSetup().szAccountCode, "2222");
}

// Former drivers stored accounts without a code, too.
TEST_F(JobAdmissions, OfferOnlyAccountsWithACode) {
    CManageList list;
    ASSERT_TRUE(list.Add(u"", u"Old", u"jürgen") && list.Add(u"1111", u"Sales", u"") && list.Save(Printer()));
    JobSetup().JobFlags.bJobAccounting = JobSetup().bAccountList = 1;
    host::OnDialog(LIST_DIALOG, [](HWND hwnd) {
        // Two rows would mean that the account without a code is offered as well. The prompt is
        // then cancelled, which makes the start below fail.
        if (SendMessageW(GetDlgItem(hwnd, CODE_LIST), LVM_GETITEMCOUNT, 0, 0) != 1) return host::Press(hwnd, VK_ESCAPE);
        host::Choose(GetDlgItem(hwnd, CODE_LIST), 0);
        host::Click(hwnd, IDOK);
    });
    EXPECT_TRUE(MayPrint());
    EXPECT_STREQ(JobSetup().szAccountCode, "1111");

    JobSetup().bAccountList = 0;
    // Now the account is looked up by user name. The entry for "jürgen" is found but has no code,
    // so he is asked as if he had none.
    JobSetup().JobFlags.bAskAccountCode = JobSetup().JobFlags.bCodeByUserName = 1;
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{CODE, u"2222"}}); });
    EXPECT_TRUE(MayPrint());
    EXPECT_STREQ(JobSetup().szAccountCode, "2222") << "the user's old account can't pay";
}

TEST_F(JobAdmissions, AskWhereToWriteWhenTheJobIsDone) {
    JobSetup().bEmailNotify = JobSetup().bEmailAskAddress = 1;
    int nTries = 0;
    host::OnDialog(EMAIL_DIALOG, [&](HWND hwnd) {
        // The first address has no @ and the second no dot behind it; both are refused, and the
        // third is taken.
        const host::Text addresses[] = {u"anna", u"anna@office", u"anna@office.example"};
        Fill(hwnd, {{ADDRESS, addresses[nTries++]}});
    });
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(nTries, 3);
    CCursorList<JobEmailNode> addresses;
    // The address has to be stored as well, as the renderer reads it from the list of jobs'
    // addresses.
    EXPECT_TRUE(Printer().LoadJobEmailListFromReg(&addresses));
}

TEST_F(JobAdmissions, AskForTheAddressWhateverElseIsAsked) {
    CUserIDList logins;
    CManageList codes;
    ASSERT_TRUE(logins.Set(u"1234", u"s3cret", u"jürgen") && logins.Save(Printer()));
    ASSERT_TRUE(codes.Add(u"1111", u"", u"jürgen") && codes.Save(Printer()));
    JobSetup().bEmailNotify = JobSetup().bEmailAskAddress = 1;
    // Goes through the eight combinations of login, account code and known user. Depending on them
    // the address is asked for in the login dialog or in one of its own, but it must be asked for
    // exactly once.
    for (const bool bLogin : {false, true})
        for (const bool bCode : {false, true})
            for (const bool bListed : {false, true}) {   // the printer knows who the user is
                SCOPED_TRACE(testing::Message() << bLogin << bCode << bListed);
                JobSetup().bUserLogin = bLogin;
                JobSetup().bAskLogin = !bListed;
                JobSetup().bLoginList = bListed;
                JobSetup().JobFlags.bJobAccounting = bCode;
                JobSetup().JobFlags.bAskAccountCode = JobSetup().JobFlags.bCodeByUserName = bListed;
                // A code without a list is a fixed one here, so this combination needs no prompt
                // for the code.
                JobSetup().bFixedAccountCode = bCode && !bListed;
                int nAsked = 0;
                const auto answer = [&](HWND hwnd) {
                    // A control that a dialog doesn't have gives a null window, which counts as
                    // invisible. The same function can therefore answer both dialogs.
                    const bool bAddress = IsWindowVisible(GetDlgItem(hwnd, ADDRESS));
                    nAsked += bAddress;
                    if (IsWindowVisible(GetDlgItem(hwnd, ID))) host::Type(GetDlgItem(hwnd, ID), u"12");
                    if (bAddress) host::Type(GetDlgItem(hwnd, ADDRESS), u"anna@office.example");
                    host::Click(hwnd, IDOK);
                };
                host::OnDialog(LOGIN_DIALOG, answer);
                host::OnDialog(EMAIL_DIALOG, answer);
                EXPECT_TRUE(MayPrint());
                EXPECT_EQ(nAsked, 1);
            }
}

TEST_F(JobAdmissions, AskUnderWhichNameTheJobRuns) {
    JobSetup().bAskUserName = 1;
    int nTries = 0;
    host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
        // Blanks alone are no name, and neither is a name with an @. The third is taken without
        // the spaces around it; the ideographic space in the first counts as a blank too.
        const host::Text names[] = {u" \u3000 ", u"zoë@", u" zoë "};
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(hwnd, PASSWORD)));
        Fill(hwnd, {{ID, names[nTries++]}});
    });
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(nTries, 3);
    CCursorList<UserLoginNode> logins;
    EXPECT_TRUE(Printer().LoadUserLoginListFromReg(&logins));
    WCHAR szName[1040] = {}, szPassword[4100] = {};
    // The name is handed over through the stored login list, so the first entry there is what the
    // job runs under.
    logins.GetHead(szName, szPassword);
    EXPECT_EQ(host::Text(szName), u"zoë");
}

// Whether or not somebody was asked before.
TEST_F(JobAdmissions, ObeyPoliciesAfterEveryPrompt) {
    SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Print", 1);
    // No prompt is set up yet, so this start is refused without one. The second start asks for a
    // code first and must be refused all the same, with one message each.
    EXPECT_FALSE(MayPrint());
    AskForCode();
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{CODE, u"1234"}}); });
    EXPECT_FALSE(MayPrint());
    EXPECT_EQ(TakeTexts().size(), 2u);
}

// A program that prints for several users has policies of its own.
TEST_F(JobAdmissions, ObeyThePoliciesOfTheirUser) {
    constexpr char POLICIES[] = "SOFTWARE\\Policies\\Velmora Drun\\Print Settings";
    host::Settings().programPath = u"C:\\Windows\\System32\\PrintIsolationHost.exe";
    const SystemHandle hToken(host::UserToken(u"anna"));
    SetRegistryNumber(HKEY_CURRENT_USER, POLICIES, "Policy Print", 1);
    // The thread now acts as anna while the process still belongs to "jürgen". The policy in his
    // part of the registry must not bind her, and it must apply again as soon as the thread
    // reverts.
    SetThreadToken(nullptr, hToken.get());
    EXPECT_TRUE(MayPrint());
    RevertToSelf();
    EXPECT_FALSE(MayPrint());
    SetRegistryNumber(HKEY_CURRENT_USER, POLICIES, "Policy Print", 0);
    // The reverse case: his policy is off and hers is on, so the job must be refused while the
    // thread acts for her.
    SetRegistryNumber(HKEY_USERS, std::string("anna\\") + POLICIES, "Policy Print", 1);
    SetThreadToken(nullptr, hToken.get());
    EXPECT_FALSE(MayPrint());
    RevertToSelf();
}

// Whichever read is refused while the document starts.
TEST_F(JobAdmissions, ObeyPoliciesThatCantBeRead) {
    SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Print", 1);
    for (const char* szRead : {"RegQueryValueExW", "RegOpenKeyExW", "RegCreateKeyExW"}) {
        bool bRefused = true;
        for (int nRead = 0; bRefused; ++nRead) {
            host::Fail(szRead, ERROR_REGISTRY_IO_FAILED, nRead);
            // The policy forbids printing, so each start must be refused whichever call fails. A
            // read that breaks must not be taken for a policy that isn't there. The loop ends with
            // the first start that doesn't reach the failing call.
            EXPECT_FALSE(MayPrint()) << szRead << " " << nRead;
            DWORD dwError = 0;
            bRefused = !platform::TakeFault(szRead, &dwError);
            host::Fail(szRead, 0, 0, 0);
        }
    }
}

// Where the user may not look, or nobody has made a key, there are none.
TEST_F(JobAdmissions, NeedNoPolicies) {
    for (const char* szCall : {"RegCreateKeyExW", "Change::Commit"}) {
        // Up to 100 calls in a row fail, so trying again doesn't help. Without a policy the job
        // must print even if its key can't be created.
        host::Fail(szCall, ERROR_DISK_FULL, 0, 100);
        EXPECT_TRUE(MayPrint()) << szCall;
        host::Fail(szCall, 0, 0, 0);
    }
    SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Print", 1);
    // The policy is set, but access to it is denied. That counts as having none, unlike the I/O
    // error in the test before, after which the job is refused.
    host::Fail("RegCreateKeyExW", ERROR_ACCESS_DENIED, 0, 100);
    EXPECT_TRUE(MayPrint());
}

TEST_F(JobAdmissions, FollowThePrintManagementServer) {
    SetPolicy(FORCE_MONOCHROME, 1);
    // The setup's password differs from the one that the server knows, so the job is refused
    // before a policy matters.
    LogInAtServer(u"s3cret no");
    EXPECT_FALSE(MayPrint());
    LogInAtServer(SERVER_PASSWORD);
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(Printer().GetMainPrivateData()->Qvpm.Force.bForceMono, 1u);
    // Answers No to each question with Yes and No, so a user who is asked about black and white
    // gives the job up.
    host::OnMessage([](const host::Message& message) { return message.flags & MB_YESNO ? IDNO : 0; });
    // The colour mode has to be in the printer's data and in the job's record, so that the policy
    // takes something away from this job.
    Printer().GetMainPrivateData()->Color.nColorMode = 1;
    m_job->GetRecord().settings = PrintJob::Settings{.nColorMode = 1};
    EXPECT_FALSE(MayPrint());   // the user doesn't want it in black and white
    SetPolicy(FORBID_PRINTING, 1);
    EXPECT_FALSE(MayPrint());
}

TEST_F(JobAdmissions, AskForALoginOncePrintManagementWasRemoved) {
    constexpr DWORD WITHOUT_LOGIN = 1;
    LogInAtServer(SERVER_PASSWORD);
    SetPolicy(FORCE_MONOCHROME, 0);
    JobSetup().dwPolicyAuthMode = WITHOUT_LOGIN;
    AskForLogin(1, 0);
    int nAsked = 0;
    host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
        ++nAsked;
        Fill(hwnd, {{ID, u"zoë"}, {PASSWORD, u"s3cret"}});
    });
    EXPECT_TRUE(MayPrint());
    // Print management replaces the printer's own login here, even in a mode that needs none
    // itself.
    EXPECT_EQ(nAsked, 0);
    // bPolicyManagerOn is still set. Without bPolicyManagerInstalled it has no effect, and the
    // printer's own login is asked for again.
    JobSetup().bPolicyManagerInstalled = 0;
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(nAsked, 1);
    EXPECT_EQ(LoginOfJob(), u"zoë");
}

// Group policies may open an administrator's lock, the server may not.
TEST_F(JobAdmissions, KeepTheLockOfSecuritySettingsWhenTheServerSavesToner) {
    MD_BASE& model = *Printer().GetModelHeader();
    model.Flags4.New_Tonerlite = 0;
    model.Flags2.Color_UI_Type = 0;
    constexpr char SAVE_TONER[] = "3";
    SetPolicy(SAVE_TONER, 1);
    SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Tonerlite", 1);
    for (const bool bServer : {true, false}) {
        if (bServer) LogInAtServer(SERVER_PASSWORD);
        JobSetup().bPolicyManagerOn = bServer;
        // Set again in each round, so that the second doesn't depend on what the first start did
        // to the lock.
        JobSetup().JobFlags.bLockSecurity = JobSetup().LockFlags.bSecurity = 1;
        // The result doesn't matter here, as the flags below are what is compared. Toner is saved
        // in both rounds, but the lock stays closed when the server demands it and opens when the
        // group policy does.
        MayPrint();
        EXPECT_EQ(Printer().GetMainPrivateData()->Qvpm.Force.bForceTonerlite, 1u);
        EXPECT_EQ(JobSetup().JobFlags.bLockSecurity, bServer);
    }
}

TEST_F(JobAdmissions, ObeyThePrintAccount) {
    LogInAtServer(SERVER_PASSWORD);
    SetPolicy(COUNT_PAGES, 1);
    SetPolicy(PAGES_ALLOWED, 100);
    // One page below the limit of 100 nothing is said. At 100 the job still prints, but with a
    // message, since nothing forbids it yet.
    SetPolicy(PAGES_PRINTED, 99);
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(TakeTexts(), std::vector<host::Text>());
    SetPolicy(PAGES_PRINTED, 100);
    EXPECT_TRUE(MayPrint());
    EXPECT_EQ(TakeTexts(), std::vector<host::Text>{u"Your print account is used up. This job is printed all the same."});

    // Counting is switched off, so the refusal that follows can come from the colour rule alone.
    SetPolicy(COUNT_PAGES, 0);
    for (const char* szRule : {HAS_COLOUR_RULE, "25", "26", "27"}) SetPolicy(szRule, 1);   // on, about colours, nothing may be printed
    EXPECT_FALSE(MayPrint());
    EXPECT_EQ(TakeTexts(), std::vector<host::Text>{u"Your print account doesn't allow this job.\nAsk your administrator for help."});
}

TEST_F(JobAdmissions, JudgeTheColoursOfTheLastReset) {
    LogInAtServer(SERVER_PASSWORD);
    const PrinterData pPrinter = Open();
    *pPrinter->GetPrinterSetup() = JobSetup();
    ASSERT_TRUE(pPrinter->SavePrinterSetup());
    ASSERT_FALSE(m_job->Create().empty());
    for (const char* szRule : {HAS_COLOUR_RULE, "25", "26"}) SetPolicy(szRule, 1);
    SetPolicy("27", 2);   // black and white only
    // Colour stands between two black and white rounds: the job must be refused after the second
    // reset and allowed again after the third, which shows that no earlier verdict is kept.
    for (const WORD wMode : {COLORMODE_MONOCHROME, COLORMODE_FULL, COLORMODE_MONOCHROME}) {
        // The public colour field and the private mode are changed together, so that the two
        // halves of the settings agree.
        Printer().SetDevModeColor(Printer().GetDevModeW(), wMode);
        Printer().GetMainPrivateData()->Color.nColorMode = wMode;
        ASSERT_FALSE(m_job->Reset(Printer().GetDevModeW()).empty());
        EXPECT_EQ(MayPrint(), wMode == COLORMODE_MONOCHROME);
    }
}

// ---- preferences under print management ----

TEST_F(JobAdmissions, LetPreferencesObeyTheServersLastWordsWithoutIt) {
    constexpr char MAY_GO_ON[] = "31", FOR_HOURS[] = "32";
    LogInAtServer(SERVER_PASSWORD);
    for (const char* szPolicy : {FORCE_MONOCHROME, MAY_GO_ON, FOR_HOURS}) SetPolicy(szPolicy, 1);
    std::vector<BYTE> given = CopyDevMode(Printer().GetDevModeW());
    auto* const pGiven = reinterpret_cast<DEVMODEW*>(given.data());
    const std::vector<BYTE> before = given;
    // This first call reaches the server and receives its policies, among them the one that allows
    // going on without it. What follows relies on them.
    ASSERT_TRUE(policies::LoadQvpmClient(Printer(), pGiven));

    // Both have the same size, so the assignment reuses the buffer and pGiven still points into
    // it.
    given = before;
    // With its policies gone, the server can no longer be asked.
    Printer().DeleteKey(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Policies");
    constexpr char OWN[] = "SOFTWARE\\Velmora Drun\\Sample Colour\\PolicyManager";
    const auto typeLogin = [&] {
        SetRegistryText(HKEY_CURRENT_USER, OWN, "QzQvpmIDInput_Temp", "anna");
        SetRegistryText(HKEY_CURRENT_USER, OWN, "QzQvpmPassInput_Temp", ToAnsi(SERVER_PASSWORD));
    };
    for (const char* szRead : {"RegQueryValueExW", "RegOpenKeyExW"}) {   // the client says that nobody may go on without it
        bool bRefused = true;
        for (int nRead = 0; bRefused; ++nRead) {
            // Written before each attempt, so that none depends on what the one before has left of
            // the typed login.
            typeLogin();
            SetRegistryNumber(HKEY_CURRENT_USER, OWN, "IsMasterServerFail", 1);
            host::Fail(szRead, ERROR_REGISTRY_IO_FAILED, nRead);
            // Whichever read fails, the client's mark must still lead to a refusal; an unreadable
            // mark must not count as permission.
            EXPECT_FALSE(policies::LoadQvpmClient(Printer(), pGiven)) << szRead << " " << nRead;
            DWORD dwError = 0;
            bRefused = !platform::TakeFault(szRead, &dwError);
            host::Fail(szRead, 0, 0, 0);
        }
    }
    Printer().GetDeleteRegistryData(u"IsMasterServerFail", nullptr, nullptr, TRUE);
    typeLogin();
    ASSERT_TRUE(policies::LoadQvpmClient(Printer(), pGiven));
    // The remembered policy changes the settings that were handed in, while the printer's own stay
    // as they were.
    EXPECT_EQ(FindBlock<PD_MAIN>(pGiven)->Color.nColorMode, COLORMODE_MONOCHROME);
    EXPECT_NE(Printer().GetMainPrivateData()->Color.nColorMode, COLORMODE_MONOCHROME);
}

TEST_F(JobAdmissions, StopAJobWhoseCheckBreaks) {
    // With another module in the client's place the check can't be carried out, and the job is
    // refused. Once print management is switched off the module isn't needed, and the same job
    // prints.
    ReplaceClient("DocumentPlugIn.dll");
    JobSetup().bPolicyManagerInstalled = JobSetup().bPolicyManagerOn = 1;
    EXPECT_FALSE(MayPrint());
    JobSetup().bPolicyManagerOn = 0;
    EXPECT_TRUE(MayPrint());
}

// Once it has told everything, it may break down as it likes.
TEST_F(JobAdmissions, OutliveAClientThatBreaksDown) {
    constexpr int NEVER = -1, LAST_CALLS = 2;   // it is closed and deleted
    // The test keeps the module loaded for its whole length. The driver then gets the same
    // instance when it loads it, so the call to break at is known there and the count survives
    // from job to job.
    const ModuleHandle client(LoadLibraryW(ReplaceClient("BreakingClient.dll").c_str()));
    const auto pfnBreakAtCall = FindExport<int (*)(int)>(client, "BreakAtCall");
    ASSERT_TRUE(pfnBreakAtCall);
    JobSetup().bPolicyManagerInstalled = JobSetup().bPolicyManagerOn = 1;
    pfnBreakAtCall(NEVER);
    EXPECT_TRUE(MayPrint());
    // The function returns how many calls came since it was last set, here those of one
    // undisturbed start.
    const int cCalls = pfnBreakAtCall(NEVER);
    EXPECT_GT(cCalls, LAST_CALLS);
    for (int nCall = 0; nCall < cCalls; ++nCall) {
        pfnBreakAtCall(nCall);
        // With 10 calls, for example, breaking at 0 to 7 must refuse the job, while 8 and 9, the
        // closing and deleting, must not stop it.
        EXPECT_EQ(MayPrint(), nCall >= cCalls - LAST_CALLS) << nCall;
    }
}

// Each thread is somebody else, who prints on another printer.
TEST_F(JobAdmissions, KeepJobsOfSeveralThreadsApart) {
    // The prompt runs on the thread that prints, so the shared dialog function finds the login of
    // its own thread here.
    static thread_local const WCHAR* s_szID;
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{ID, s_szID}, {PASSWORD, u"s3cret"}}); });
    const auto print = [](const WCHAR* szPrinter, const WCHAR* szID) {
        s_szID = szID;
        for (int n = 0; n < 3; ++n) {
            TestJob job(szPrinter);
            EXPECT_FALSE(job.Create().empty());
            PRINTER_SETUP& setup = *job.GetRecord().setup;
            job.GetPrinter().GetModelHeader()->Flags5.UserLogin = setup.bUserLogin = setup.bAskLogin = 1;
            setup.bLoginList = 0;
            EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
            EXPECT_EQ(GetJobLogin(*job.GetPrinter().GetPrinterSetup(), job.GetPrinter().GetModelHeader()).id, szID);
        }
    };
    std::vector<std::jthread> threads;
    // Two of the threads share a printer, so logins must be kept apart by job and not just by
    // printer. The threads are joined when the vector goes, before the fixture is torn down.
    for (const auto& [szPrinter, szID] : {std::pair{COLOUR, u"11"}, {MONO, u"22"}, {COLOUR, u"33"}})
        threads.emplace_back(print, szPrinter, szID);
}

// The preferences may be closed and the device context deleted under a prompt.
TEST_F(JobAdmissions, FinishAPromptWhoseJobIsGone) {
    AskForLogin(1, 0);
    host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
        // Closes the preferences and deletes the job's context while the dialog is open, and
        // answers the dialog after that. The prompt must not use what these calls have released.
        // The test itself looks at nothing but the result afterwards.
        PROPSHEETUI_INFO closed{};
        closed.Reason = PROPSHEETUI_REASON_DESTROY;
        ShowUI(&closed, nullptr, nullptr, 0);
        m_job->Tell(DOCUMENTEVENT_DELETEDC);
        Fill(hwnd, {{ID, u"4711"}, {PASSWORD, u"s3cret"}});
    });
    EXPECT_TRUE(MayPrint());
}

// ---- whom a job's ticket names ----

class ChargedJobs : public PromptTest {
protected:
    ChargedJobs() : PromptTest(u"anna") {}

    void SetUp() override {
        PromptTest::SetUp();
        CoInitialize(nullptr);
        const PrinterData pPrinter = Open();
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = 1;
        setup.bFixedAccountCode = 0;
        EXPECT_TRUE(pPrinter->SavePrinterSetup());
        host::OnDialog(LOGIN_DIALOG, [this](HWND hwnd) { Fill(hwnd, {{CODE, m_code}}); });
    }
    void TearDown() override {
        CoUninitialize();
        PromptTest::TearDown();
    }

    void Print(TestJob& job, const WCHAR* szCode) {
        m_code = szCode;
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    }
    static std::string GetCharged(HANDLE hPrinter) {   // as the system's ticket service would ask
        // Sets up printer data of its own on the handle, so the answer can't come from what the
        // job's object keeps in memory.
        CPrinterData printer;
        printer.Setup(hPrinter, COLOUR, DRIVER_PLATFORM, TRUE, FALSE, nullptr);
        const std::vector<BYTE> settings = CopyDevMode(printer.GetDevModeW());
        // The ticket starts empty and the capabilities name nothing but the account, so the whole
        // text of the converted ticket is the code.
        const DocumentPtr pTicket = ParseSchema(u""),
                          pCapabilities = ParseSchema(u"<psf:ParameterDef name='ns0000:JobAccountID'/>", u"PrintCapabilities");
        IQzDM2PT(&printer).ConvertDevModeToPrintTicket(
            static_cast<ULONG>(settings.size()), reinterpret_cast<const DEVMODEW*>(settings.data()), pTicket.Get(), pCapabilities.Get());
        BStr text;
        ElementPtr pRoot;
        pTicket->get_documentElement(pRoot.Out());
        pRoot->get_text(text.Out());
        return Utf8FromUtf16(text.View());
    }
    static void LetJobsWait(DWORD dwJobs) {
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = dwJobs});
    }

    host::Text m_code;
};

TEST_F(ChargedJobs, OfTwoUsersHaveTheirOwnAccounts) {
    LetJobsWait(1);
    TestJob first(COLOUR), second(COLOUR);
    ASSERT_FALSE(first.Create().empty());
    host::Settings().user = u"bert";
    ASSERT_FALSE(second.Create().empty());
    // The second job starts first, so the order of starting differs from that of creating.
    // Charging by order would swap the two accounts.
    Print(second, u"2222");
    host::Settings().user = u"anna";
    Print(first, u"1111");
    EXPECT_EQ(GetCharged(first.GetPrinterHandle()), "1111");
    host::Settings().user = u"bert";
    EXPECT_EQ(GetCharged(second.GetPrinterHandle()), "2222");
}

TEST_F(ChargedJobs, OfOneDeviceContextHaveTheirOwnAccountsWhateverWaits) {
    // The same context prints three documents with 0, 1 or 7 jobs in the queue. The code must be
    // that of the latest document, not of an entry counted from the wrong end.
    for (const DWORD dwWaiting : {0, 1, 7}) {
        TestJob job(COLOUR);
        ASSERT_FALSE(job.Create().empty());
        for (const WCHAR* const szCode : {u"1111", u"2222", u"3333"}) {
            LetJobsWait(dwWaiting);
            Print(job, szCode);
            EXPECT_EQ(GetCharged(job.GetPrinterHandle()), Utf8FromUtf16(szCode));
        }
    }
    const PrinterHandle hOther = OpenPrinterByName(COLOUR);
    EXPECT_EQ(GetCharged(hOther.get()), "3333") << "without a job the next one that will be rendered counts";
}

// Whichever call is refused while the device context is made and the document starts.
TEST_F(ChargedJobs, AreNeverPrintedUncharged) {
    constexpr DWORD SERVER_GONE = 1722;
    const auto print = [&](const char* szRead, int nRead) {   // false: nothing was refused
        // Drops the count of stored accounts, so that an entry found below comes from this run and
        // not from an earlier one.
        Printer().DeleteUserReg(JOB_ACCOUNTS.szCountName);
        TestJob job(COLOUR);
        host::Fail(szRead, SERVER_GONE, nRead);
        job.Create();
        const INT nResult = job.Start();
        DWORD dwError = 0;
        const bool bRefused = !platform::TakeFault(szRead, &dwError);
        host::Fail(szRead, 0, 0, 0);
        // A refused job is a good result at this point. A printed one must have left its code in
        // the stored list, which the checks below read after the failure has been removed.
        if (nResult == DOCUMENTEVENT_FAILURE) return bRefused;
        EXPECT_EQ(nResult, DOCUMENTEVENT_SUCCESS) << szRead << " " << nRead;
        CCursorList<JobAccountingIDNode> accounts;
        WCHAR szCode[260] = {};
        EXPECT_TRUE(Printer().LoadJobAccountingIDListFromReg(&accounts) && accounts.GetHead(szCode)) << szRead << " " << nRead;
        EXPECT_EQ(host::Text(szCode), m_code) << szRead << " " << nRead;
        return bRefused;
    };
    m_code = u"1234";
    for (const char* szRead : {"GetPrinterDataW", "GetPrinterW", "GetPrinterDriverW", "RegQueryValueExW", "RegQueryValueExA",
                               "RegOpenKeyExW", "LoadLibraryW", "DialogBoxParamW"})
        for (int nRead = 0; print(szRead, nRead); ++nRead) {}
}

// The renderer would take the next job's entries for those that are missing, or leave one to it.
TEST_F(ChargedJobs, LeaveAllTheirAnswersOrNone) {
    const PrinterData pPrinter = Open();
    PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
    setup.bEmailNotify = setup.bEmailAskAddress = 1;
    ASSERT_TRUE(pPrinter->SavePrinterSetup());
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{CODE, u"1234"}, {ADDRESS, u"anna@office.example"}}); });
    LetJobsWait(1);
    const auto count = [](const auto& list, auto entries) {
        (Open().get()->*list.pfnLoad)(entries.get());
        return entries->GetCount();
    };
    DWORD nPrinted = 0;
    int nRefused = 0;
    bool bFailed = true;
    for (int nWrite = 0; bFailed; ++nWrite) {
        TestJob job(COLOUR);
        ASSERT_FALSE(job.Create().empty());
        // Two writes in a row fail, beginning with the one after nWrite calls. A job may be
        // refused for it, but then neither its account nor its address may stay behind.
        host::Fail("RegSetValueExW", ERROR_DISK_FULL, nWrite, 2);
        job.Start() == DOCUMENTEVENT_SUCCESS ? ++nPrinted : ++nRefused;
        DWORD dwError = 0;
        bFailed = !platform::TakeFault("RegSetValueExW", &dwError);
        host::Fail("RegSetValueExW", 0, 0, 0);
        // Both lists must be as long as the number of printed jobs: a refused job adds to neither,
        // a printed one to both.
        EXPECT_EQ(count(JOB_ACCOUNTS, std::make_unique<CCursorList<JobAccountingIDNode>>()), nPrinted) << nWrite;
        EXPECT_EQ(count(JOB_EMAILS, std::make_unique<CCursorList<JobEmailNode>>()), nPrinted) << nWrite;
    }
    // Both outcomes have to occur, or the comparison above would prove little.
    EXPECT_GT(nRefused, 0);
    EXPECT_GT(nPrinted, 0u);
}

// Even which model the printer is.
TEST_F(ChargedJobs, AreNotPrintedWhileThePrinterCantBeRead) {
    m_code = u"1234";
    TestJob job(COLOUR);
    // Refused 1000 times, so that trying again while the job is created or started doesn't help.
    host::Fail("GetPrinterDriverW", ERROR_NOT_ENOUGH_MEMORY, 0, 1000);
    job.Create();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_FAILURE);
    host::Fail("GetPrinterDriverW", 0, 0, 0);
}

// As plug-ins do when the document starts: it isn't in the queue yet.
TEST_F(ChargedJobs, StayChargedToTheirUserWhoeverAsks) {
    const PrinterData pPrinter = Open();
    PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
    setup.JobFlags.bCodeByUserName = 1;
    // A code that would be charged if the user's own entry weren't looked up; "1111" below shows
    // that it was.
    StringCchCopyA(setup.szAccountCode, sizeof setup.szAccountCode, "9999");
    CManageList codes;
    ASSERT_TRUE(codes.Add(u"1111", u"", u"anna") && codes.Save(*pPrinter) && pPrinter->SavePrinterSetup());
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    const StoredValues stored = StoredValues::ReadAll();
    CPrinterData ofModule;   // which may have opened the printer itself
    ASSERT_TRUE(ofModule.Setup(job.GetPrinterHandle(), COLOUR, DRIVER_PLATFORM, TRUE, FALSE, nullptr));
    // The job's own printer data and a second object on the same handle must give the same code.
    // The answer 0 means that nobody was asked, and the stored values must not change through the
    // question.
    for (CPrinterData* pAsking : {&job.GetPrinter(), &ofModule}) {
        char szCode[10] = {};
        EXPECT_EQ(CPrintOption().OnManageCodeDlgForCal(job.GetPrinterHandle(), pAsking, szCode), 0u);
        EXPECT_STREQ(szCode, "1111");
    }
    EXPECT_EQ(StoredValues::ReadAll().GetDifferences(stored), std::vector<std::string>());
    EXPECT_EQ(GetCharged(job.GetPrinterHandle()), "1111");
}

TEST_F(ChargedJobs, OfUsersWithACodeOfTheirOwnAreChargedToNoOther) {
    constexpr DWORD SERVER_GONE = 1722;
    const PrinterData pPrinter = Open();
    PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
    setup.JobFlags.bAskAccountCode = 0;
    setup.bFixedAccountCode = 1;
    // The printer's fixed code is for everybody, but this user has "7777" of his own. A failed
    // read of his code must not lead to a job charged to the common one.
    StringCchCopyA(setup.szAccountCode, sizeof setup.szAccountCode, "9999");
    ASSERT_TRUE(pPrinter->SavePrinterSetup());
    BecomeClient();
    Open()->SetUserReg(OWN_CODE, "7777", REG_BINARY, sizeof "7777");
    for (const char* szRead : {"GetPrinterDataW", "RegQueryValueExW", "RegOpenKeyExW"}) {
        int nPrinted = 0;
        bool bRefused = true;
        for (int nRead = 0; bRefused; ++nRead) {
            TestJob job(COLOUR);
            host::Fail(szRead, SERVER_GONE, nRead);
            job.Create();
            DWORD dwError = 0;
            bRefused = !platform::TakeFault(szRead, &dwError);
            host::Fail(szRead, 0, 0, 0);
            // A refused job charges nobody, so it is left out. A printed one must carry "7777",
            // and at least one has to print for each kind of call.
            if (job.Start() != DOCUMENTEVENT_SUCCESS) continue;
            ++nPrinted;
            ASSERT_STREQ(job.GetPrinter().GetPrinterSetup()->szAccountCode, "7777") << szRead << " " << nRead;
        }
        EXPECT_GT(nPrinted, 0);
    }
}

// ---- programs that want to know it before they print ----

TEST_F(JobAdmissions, TellProgramsWhoWouldPrint) {
    char szCode[10] = {};
    const auto ask = [&] { return CPrintOption().OnManageCodeDlgForCal(Printer().GetPrinterHandle(), &Printer(), szCode); };
    const auto readUserValue = [&](const char* szName) {
        WCHAR szValue[20] = {};
        DWORD cbValue = sizeof szValue;
        return Printer().GetUserReg(szName, szValue, &cbValue) ? host::Text(szValue) : u"";
    };
    // The result has three meanings: 0 when nobody had to be asked, IDOK after an answered prompt,
    // and CANCEL_JOB after a cancelled one.
    EXPECT_EQ(ask(), 0u);
    AskForCode();
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{CODE, u"1234"}}); });
    EXPECT_EQ(ask(), DWORD{IDOK});
    EXPECT_STREQ(szCode, "1234");
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); });
    EXPECT_EQ(ask(), CANCEL_JOB);

    CUserIDList list;
    ASSERT_TRUE(list.Set(u"4711", u"s3cret", u"jürgen") && list.Save(Printer()));
    AskForLogin(0, 1);
    EXPECT_EQ(ask(), 0u);
    // The caller's buffer is for the account code; the login is handed over through these two
    // values of the user's registry.
    EXPECT_EQ(readUserValue("QzULUserID"), u"4711");
    EXPECT_EQ(readUserValue("QzULPassword"), u"s3cret");
}

TEST_F(JobAdmissions, AskForNothingThatAProgramDoesNotWant) {
    using Wanted = JobAdmission::Wanted;
    // Login and code are both switched on in the printer, so what the prompt shows depends on the
    // caller's wish alone.
    const std::pair<Wanted, std::vector<int>> CASES[] = {{Wanted::Both, {ID, CODE}}, {Wanted::Login, {ID}}, {Wanted::AccountCode, {CODE}}};
    AskForLogin(1, 0);
    AskForCode();
    for (const auto& [eWanted, expected] : CASES) {
        std::vector<int> asked;
        host::OnDialog(LOGIN_DIALOG, [&](HWND hwnd) {
            for (const int nControl : {ID, CODE})
                if (IsWindowVisible(GetDlgItem(hwnd, nControl))) asked.push_back(nControl);
            Fill(hwnd, {{ID, u"12"}, {CODE, u"1234"}});
        });
        JobAdmission::AccountCode szCode = {};
        EXPECT_EQ(JobAdmission(Printer()).AskNow(szCode, eWanted), DWORD{IDOK});
        EXPECT_EQ(asked, expected);
    }
}

TEST_F(JobAdmissions, LeaveNoNameToTheNextJobThatAProgramAskedFor) {
    const PrinterData pPrinter = Open();
    pPrinter->GetPrinterSetup()->bFixedAccountCode = 1;
    pPrinter->GetPrinterSetup()->bAskUserName = 1;
    host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{ID, u"zoë"}}); });
    const StoredValues before = StoredValues::ReadAll();
    char szCode[10] = {};
    EXPECT_EQ(CPrintOption().OnManageCodeDlgForCal(pPrinter->GetPrinterHandle(), pPrinter.get(), szCode), DWORD{IDOK});
    // A stored name would be taken by the next job, which may be somebody else's. The question
    // must therefore leave no trace in the stored values.
    EXPECT_EQ(StoredValues::ReadAll().GetDifferences(before), std::vector<std::string>());
}

TEST_F(JobAdmissions, TellProgramsWhatNobodyElseGets) {
    CUserIDList logins;
    CManageList codes;
    ASSERT_TRUE(logins.Set(u"4711", u"s3cret", u"jürgen") && logins.Save(Printer()));
    ASSERT_TRUE(codes.Add(u"1111", u"", u"jürgen") && codes.Save(Printer()));
    constexpr struct {
        const char* szWay;
        void (*setUp)(PRINTER_SETUP&);
    } CASES[] = {
        {"a login that is typed", [](PRINTER_SETUP& setup) { setup.bUserLogin = setup.bAskLogin = 1; }},
        {"a listed login", [](PRINTER_SETUP& setup) { setup.bUserLogin = setup.bLoginList = 1; }},
        {"a code that is typed", [](PRINTER_SETUP& setup) { setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = 1; }},
        {"a listed code",
         [](PRINTER_SETUP& setup) { setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = setup.JobFlags.bCodeByUserName = 1; }},
        {"an address", [](PRINTER_SETUP& setup) { setup.bEmailNotify = setup.bEmailAskAddress = 1; }},
    };
    const PRINTER_SETUP usual = *Open()->GetPrinterSetup();
    for (const auto& [szWay, setUp] : CASES) {
        SCOPED_TRACE(szWay);
        const PrinterData pPrinter = Open();
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        // Starts each case from the same setup, so that no flag or answer of the case before is
        // carried over.
        setup = usual;
        setup.bFixedAccountCode = setup.JobFlags.bAskAccountCode = 0;
        setUp(setup);
        ASSERT_TRUE(pPrinter->SavePrinterSetup());
        const PRINTER_SETUP before = setup;

        host::OnDialog(LOGIN_DIALOG, [](HWND hwnd) { Fill(hwnd, {{ID, u"12"}, {PASSWORD, u"pw"}, {CODE, u"1234"}}); });
        host::OnDialog(EMAIL_DIALOG, [](HWND hwnd) { Fill(hwnd, {{ADDRESS, u"anna@office.example"}}); });
        char szCode[10] = {};
        EXPECT_NE(CPrintOption().OnManageCodeDlgForCal(pPrinter->GetPrinterHandle(), pPrinter.get(), szCode), CANCEL_JOB);
        // The answer has to be in the setup in memory, where the asking program reads it.
        EXPECT_NE(std::memcmp(&setup, &before, sizeof setup), 0) << "the program finds the answer there";
        // Changes something unrelated and saves, as a program might after asking. This setting
        // must be stored, while the answer that lies beside it in memory must not.
        setup.DeviceFlags.bCombineSourceMedia ^= 1;
        ASSERT_TRUE(pPrinter->SavePrinterSetup());

        PRINTER_SETUP stored = *Open()->GetPrinterSetup();
        EXPECT_NE(stored.DeviceFlags.bCombineSourceMedia, before.DeviceFlags.bCombineSourceMedia);
        // These fields differ on purpose, through the changed flag and the time of saving. They
        // are made equal, so that the comparison finds an answer that was stored by mistake.
        stored.DeviceFlags = before.DeviceFlags;
        stored.dwSaveDate = before.dwSaveDate;
        stored.dwSaveTime = before.dwSaveTime;
        EXPECT_EQ(std::memcmp(&stored, &before, sizeof stored), 0) << "everybody prints with it";
    }
}

}   // namespace
