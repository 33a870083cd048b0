// Several programs print at once: while one asks its user, others start their jobs, and the renderer takes one after the other from
// the queue. Each job must find its own entries in the user's lists, and one that was stopped mustn't have left any.
#include <array>
#include <random>
#include <set>
#include <sstream>
#include "api/ModelIds.h"
#include "lists/CManageList.h"
#include "lists/CUserIDList.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"
#include "prompts/CPrintOption.h"
#include "tests/prompts/PromptTest.h"

namespace {

// Plays a random but repeatable run of print jobs that start inside one another's prompts, and
// checks after each step that the job lists hold what the jobs in the queue need. Print works out
// a document's entries first and puts a pointer to them on m_running; the driver's answers and the
// answers to prompts both come from the top of that stack while Start runs. Entries of a printed
// job then move to m_queue, which Render empties from the front. After each step ReadLists must
// match m_queue.
constexpr WORD LOGIN_DIALOG = 153, BOX_DIALOG = 154, LIST_DIALOG = 157, CODE_DIALOG = 170, EMAIL_DIALOG = 173;
enum Control { CODE = 1003, ID = 1008, PASSWORD = 1009, BOX = 1015, JOB_CODE = 1030, ADDRESS = 1033, CODE_LIST = 1910 };

// The order counts: MakeJob picks PRIVATE, STORED or BOXES by adding 0 to 2 to PRIVATE, and
// ReadLists returns the lists in this same order.
enum List { ACCOUNTS, LOGINS, ADDRESSES, PRIVATE, STORED, BOXES, LIST_COUNT };
using Entries = std::array<host::Text, LIST_COUNT>;   // of one job; empty: it has none

// What a printer wants to know of a job: flags that former drivers and other modules set in every combination.
struct Wanted {
    enum Login : DWORD { LOGIN = 1, LISTED_LOGIN = 2, ASK_LOGIN = 4 };
    enum Code : DWORD { CODE = 1, FIXED_CODE = 2, ASK_CODE = 4, LISTED_CODE = 8, CODE_BY_USER_NAME = 16 };
    // SetUpPrinter compares with >=, so the two kinds with an installed server must stay behind
    // the others, and COUNT must stay last for the random draw.
    enum Server { NONE, REMOVED, WITH_LOGIN, WITHOUT_LOGIN, COUNT };
    DWORD dwLogin, dwCode;
    Server eServer;
    bool bAddress;
};

constexpr WCHAR USER[] = u"anna";
constexpr char SERVER_PASSWORD[] = "s3cret";
constexpr unsigned SEED = 29;

class JobsAtOnce : public PromptTest {
protected:
    JobsAtOnce() : PromptTest(u"anna") {}

    void SetUp() override {
        PromptTest::SetUp();
        // Asks whether a job is running first, as printer data is used outside of jobs too. A
        // policy message is noted before AnswerDriver returns 0 for it.
        host::SetRenderer([this](HDC, int nEscape, std::span<const BYTE> in, std::span<BYTE> out) {
            if (nEscape == QZ_QVPM_SET_ESC && !m_running.empty()) TakeNoteOfPolicies(in);
            return m_running.empty() ? 0 : AnswerDriver(*m_running.back(), nEscape, out);
        });
        for (const WORD wDialog : {LOGIN_DIALOG, BOX_DIALOG, LIST_DIALOG, CODE_DIALOG, EMAIL_DIALOG})
            host::OnDialog(wDialog, [this](HWND hwnd) { AnswerPrompt(hwnd); });
        for (int n = 0; n < KNOWN_NUMBERS; ++n) TellServer(GetKnownNumber(n));
        TellServer(USER);
        MakeLists();
    }

    // Derives the driver's replies from the entries that the job is expected to leave, so both
    // agree. It returns 1 for a known escape and 0 for others.
    static int AnswerDriver(const Entries& job, int nEscape, std::span<BYTE> out) {
        const auto answer = [&](const auto& block) {
            const host::Bytes bytes = BytesOf(block);
            std::copy_n(bytes.begin(), std::min(bytes.size(), out.size()), out.begin());
            return 1;
        };
        CUSTOM_BOX_INFO kept{};
        kept.bJobRetention = !job[BOXES].empty() || !job[PRIVATE].empty() || !job[STORED].empty();
        // MakeJob fills at most one of the three, so the order of the tests doesn't matter. With
        // none filled the mode reads STORAGE_JOB_STORAGE, but bJobRetention is 0 then.
        kept.wJobRetentionMode = !job[BOXES].empty()     ? STORAGE_USER_BOX
                                 : !job[PRIVATE].empty() ? STORAGE_PRIVATE_PRINT
                                                         : STORAGE_JOB_STORAGE;
        PRIVATE_PRINT_INFO privatePrint{};
        privatePrint.bAskCode = 1;
        if (nEscape == QZ_CUSTOMBOXINFO_ESC) return answer(kept);
        if (nEscape == QZ_PRIVATEPRINTINFO_ESC) return answer(privatePrint);
        return nEscape == QZ_JOBSTORAGEINFO_ESC ? answer(JOB_STORAGE_INFO{.bAskId = 1}) : 0;
    }

    // A job that print management doesn't let the printer keep needs no code for that, whatever the program wanted.
    void TakeNoteOfPolicies(std::span<const BYTE> told) {
        QVPM_AREA area{};
        area.dwPolicyChange = reinterpret_cast<const QVPM_INFO*>(told.data())->dwPolicyChange;
        // Keyed by the address of the entries in Print's frame. Print erases the mark after Start,
        // or a later document at the same address would inherit it.
        if (area.Changed.bJobStorage) m_notKept.insert(m_running.back());
    }

    // ---- people, and what the printer and the server know of them ----
    static constexpr int KNOWN_NUMBERS = 3;
    // Gives 1000 to 1002. The last digit matters: AnswerPrompt uses it as the row in the list of
    // codes, and MakeJob as the second digit of a box number.
    static host::Text GetKnownNumber(int n) { return Utf16FromUtf8(std::to_string(1000 + n)); }
    host::Text MakeNewNumber() { return Utf16FromUtf8(std::to_string(++m_nLastNumber)); }
    static void TellServer(const host::Text& login) {
        SetRegistryText(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Users", Utf8FromUtf16(login).c_str(), SERVER_PASSWORD);
    }
    static void Forbid(bool bForbidden) {
        SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Print", bForbidden);
        SetRegistryNumber(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Policies", "1", bForbidden);
    }
    void MakeLists() {   // which may lack the user: then he registers
        CManageList codes;
        CUserIDList logins;
        // Known numbers go in first, so 1002 is in row 2 whether or not the user's own entry
        // follows, and also after a nested program has saved the lists anew.
        for (int n = 0; n < KNOWN_NUMBERS; ++n) {
            codes.Add(GetKnownNumber(n), u"", u"");
            logins.Set(GetKnownNumber(n), u"s3cret", u"");
        }
        if (Chance(50)) codes.Add(MakeNewNumber(), u"", USER);
        if (Chance(50)) logins.Set(MakeNewNumber(), u"s3cret", USER);
        ASSERT_TRUE(codes.Save(Printer()) && logins.Save(Printer()));
    }
    // Looks the user up by name and lets read pick the number out of the entry before the list
    // goes away. A user who isn't listed gets a new number.
    template<class List, class Read>
    host::Text GetOwnNumber(Read read) {
        List list;
        list.Load(Printer());
        const auto* const pOwn = list.FindUser(USER);
        return pOwn ? read(*pOwn) : MakeNewNumber();
    }

    // ---- a program prints ----
    bool Chance(int nPercent) { return static_cast<int>(m_random() % 100) < nPercent; }
    Wanted SetUpPrinter(PRINTER_SETUP& setup) {
        const Wanted wanted{static_cast<DWORD>(m_random() % 8), static_cast<DWORD>(m_random() % 32),
                            static_cast<Wanted::Server>(m_random() % Wanted::COUNT), Chance(30)};
        setup.bUserLogin = (wanted.dwLogin & Wanted::LOGIN) != 0;
        setup.bLoginList = (wanted.dwLogin & Wanted::LISTED_LOGIN) != 0;
        setup.bAskLogin = (wanted.dwLogin & Wanted::ASK_LOGIN) != 0;
        setup.JobFlags.bJobAccounting = (wanted.dwCode & Wanted::CODE) != 0;
        setup.bFixedAccountCode = (wanted.dwCode & Wanted::FIXED_CODE) != 0;
        setup.JobFlags.bAskAccountCode = (wanted.dwCode & Wanted::ASK_CODE) != 0;
        setup.bAccountList = (wanted.dwCode & Wanted::LISTED_CODE) != 0;
        setup.JobFlags.bCodeByUserName = (wanted.dwCode & Wanted::CODE_BY_USER_NAME) != 0;
        setup.bEmailNotify = setup.bEmailAskAddress = wanted.bAddress;
        setup.DeviceFlags.bHardDisk = 1;
        setup.bPolicyManagerOn = wanted.eServer != Wanted::NONE;
        setup.bPolicyManagerInstalled = wanted.eServer >= Wanted::WITH_LOGIN;
        setup.dwPolicyAuthMode = wanted.eServer != Wanted::WITH_LOGIN;
        std::memcpy(&setup.wszPolicyManagerUser, USER, sizeof USER);
        std::memcpy(&setup.wszPolicyManagerPassword, u"s3cret", sizeof u"s3cret");
        return wanted;
    }

    // People use the same numbers again, unless the printer keeps each for its user.
    host::Text MakeCode(DWORD dwWanted, const host::Text& number) {
        // A list of codes takes precedence over codes by user name. With 21 (CODE, ASK_CODE and
        // CODE_BY_USER_NAME) the user's listed code is expected, or a new one such as 5001 if he
        // has none; with 17 it is a new one in either case; with 25 (LISTED_CODE in place of
        // ASK_CODE) it is one of 1000 to 1002; with 3 (FIXED_CODE) there is no entry.
        const bool bOwn = (dwWanted & Wanted::CODE_BY_USER_NAME) && !(dwWanted & Wanted::LISTED_CODE);
        if (!(dwWanted & Wanted::CODE) || (dwWanted & Wanted::FIXED_CODE)) return u"";
        if (!bOwn) return number;
        return dwWanted & Wanted::ASK_CODE ? GetOwnNumber<CManageList>(GetAccountCode) : MakeNewNumber();
    }
    host::Text MakeLogin(const Wanted& wanted, const host::Text& number) {
        const bool bLogin = wanted.dwLogin & Wanted::LOGIN, bList = wanted.dwLogin & Wanted::LISTED_LOGIN;
        const bool bAsk = wanted.dwLogin & Wanted::ASK_LOGIN;
        if (wanted.eServer == Wanted::WITHOUT_LOGIN) return u"";
        if (wanted.eServer == Wanted::WITH_LOGIN && !(bLogin && bList)) return USER;
        // For example 5 (LOGIN and ASK_LOGIN) gives the number that will be typed, 3 (LOGIN and
        // LISTED_LOGIN) the one listed under the user's name, and 1 or 4 none.
        if (!bLogin || (!bList && !bAsk)) return u"";
        const host::Text login = bAsk ? number : GetOwnNumber<CUserIDList>(GetLoginID);
        TellServer(login);
        return login;
    }
    Entries MakeJob(const Wanted& wanted) {
        const host::Text number = GetKnownNumber(m_random() % KNOWN_NUMBERS);
        Entries job;
        job[ACCOUNTS] = MakeCode(wanted.dwCode, number);
        job[LOGINS] = MakeLogin(wanted, number);
        if (wanted.bAddress) job[ADDRESSES] = number + u"@office.example";
        // PRIVATE plus 0 to 4 is 3 to 7, and 6 or 7 lies outside the lists, so about two jobs in
        // five aren't kept at the printer. A box gets a 1 and the last digit: 1002 becomes box 12.
        if (const auto nKept = PRIVATE + m_random() % 5; nKept < LIST_COUNT) job[nKept] = nKept == BOXES ? u"1" + number.substr(3) : number;
        return job;
    }

    void Print() {
        TestJob program(COLOUR);
        ASSERT_FALSE(program.Create().empty());
        const Wanted wanted = SetUpPrinter(*program.GetRecord().setup);
        if (Chance(30)) MakeLists();
        for (auto nDocuments = 1 + m_random() % 3; nDocuments; --nDocuments) {
            // Must stay in place until Start has returned, as m_running holds a pointer to it.
            const Entries job = MakeJob(wanted);
            // Kept aside, because programs that print during Start raise m_nDocuments further.
            const int nDocument = ++m_nDocuments;
            m_story << "\n  document " << nDocument << " wants login " << wanted.dwLogin << ", code " << wanted.dwCode << ", server "
                    << wanted.eServer << ", address " << wanted.bAddress << ":";
            for (const host::Text& entry : job) m_story << " '" << Utf8FromUtf16(entry) << "'";
            Forbid(false);
            // Start can bring up prompts whose handler prints too. Those calls push and pop in
            // pairs, so this job is on top again when its own prompts go on.
            m_running.push_back(&job);
            const INT nResult = program.Start();
            m_running.pop_back();
            m_story << "\n  document " << nDocument << (nResult == DOCUMENTEVENT_SUCCESS ? " is printed" : " is stopped");
            const bool bKept = !m_notKept.erase(&job);
            if (nResult != DOCUMENTEVENT_SUCCESS) continue;
            // Jobs queue up in the order in which Start returns, so one that was printed during
            // this job's prompt comes before it. A stopped job isn't added, and an entry it left
            // would fail the comparison.
            m_queue.push_back(job);
            if (!bKept) m_queue.back()[PRIVATE] = m_queue.back()[STORED] = m_queue.back()[BOXES] = u"";
            TellQueue();
        }
    }
    void OnlyAsk() {   // who would print, without printing: nothing may change
        const PrinterData pPrinter = Open();
        Wanted wanted = SetUpPrinter(*pPrinter->GetPrinterSetup());
        wanted.eServer = Wanted::NONE;
        const Entries answers = MakeJob(wanted);
        // The prompts and the driver need someone to answer for. These answers don't go into
        // m_queue, so the next comparison fails if asking has stored one.
        m_running.push_back(&answers);
        char szCode[10] = {};
        CPrintOption().OnManageCodeDlgForCal(pPrinter->GetPrinterHandle(), pPrinter.get(), szCode);
        m_running.pop_back();
        m_story << "\n  a program has asked for login " << wanted.dwLogin << ", code " << wanted.dwCode << ", address " << wanted.bAddress;
    }
    void AnswerPrompt(HWND hwnd) {
        // Refers to the entries and not to the slot in m_running, which may move when nested
        // programs push theirs.
        const Entries& job = *m_running.back();
        // Nesting ends at three: with two running a third may still start, but its own prompts
        // start no further one.
        if (m_running.size() < 3 && Chance(10)) Print();   // another program, meanwhile
        if (m_running.size() < 3 && Chance(5)) OnlyAsk();
        if (Chance(10)) return host::Press(hwnd, VK_ESCAPE);
        Forbid(Chance(5));
        const std::pair<int, host::Text> FIELDS[] = {
            {CODE, job[ACCOUNTS]},    {ID, job[LOGINS]}, {PASSWORD, u"s3cret"}, {BOX, job[BOXES]}, {JOB_CODE, job[PRIVATE] + job[STORED]},
            {ADDRESS, job[ADDRESSES]}};
        for (const auto& [nControl, text] : FIELDS)
            if (const HWND hwndField = GetDlgItem(hwnd, nControl); hwndField && IsWindowVisible(hwndField)) host::Type(hwndField, text);
        if (const HWND hwndList = GetDlgItem(hwnd, CODE_LIST); hwndList && IsWindowVisible(hwndList))
            host::Choose(hwndList, job[ACCOUNTS].back() - u'0');
        host::Click(hwnd, IDOK);
    }

    // ---- the queue ----
    void TellQueue() const {
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = static_cast<DWORD>(m_queue.size())});
    }
    void Render() {   // which takes what the job needs off the lists
        const Entries job = m_queue.front();
        m_queue.erase(m_queue.begin());
        TellQueue();
        // Does the renderer's part: loads the list, drops its head and stores the rest. It leaves
        // a list alone for which the job has no entry, as the head there belongs to a later job.
        const auto take = [&](const auto& list, List eList) {
            if (job[eList].empty()) return;
            auto entries = Load(list);
            entries->RemoveHead();
            (Printer().*list.pfnSave)(entries.get());
        };
        take(JOB_ACCOUNTS, ACCOUNTS);
        take(JOB_LOGINS, LOGINS);
        take(JOB_EMAILS, ADDRESSES);
        take(PRIVATE_PRINTS, PRIVATE);
        take(STORED_JOBS, STORED);
        take(JOB_BOXES, BOXES);
    }

    template<class Node>
    std::unique_ptr<CCursorList<Node>> Load(const JobList<Node>& list) {
        auto entries = std::make_unique<CCursorList<Node>>();
        (Printer().*list.pfnLoad)(entries.get());
        return entries;
    }
    // Empties a copy in memory to read its entries in order. Nothing is saved, so the stored list
    // stays as it is.
    template<class Node, class Read>
    std::vector<host::Text> ReadAll(const JobList<Node>& list, Read read) {
        std::vector<host::Text> texts;
        for (const auto entries = Load(list); !entries->IsEmpty(); entries->RemoveHead()) texts.push_back(read(*entries));
        return texts;
    }
    std::array<std::vector<host::Text>, LIST_COUNT> ReadLists() {
        const auto readWide = [](const auto& entries) {
            WCHAR szText[260] = {};
            entries.GetHead(szText);
            return host::Text(szText);
        };
        const auto readLogin = [](const auto& entries) {
            WCHAR szID[1040] = {}, szPassword[4100] = {};
            entries.GetHead(szID, szPassword);
            return host::Text(szID);
        };
        const auto readAddress = [this](const auto& entries) {
            WCHAR szAddress[259] = {};
            IsLongEmailModel(Printer().GetModelHeader()) ? entries.GetHeadSecond(szAddress) : entries.GetHead(szAddress);
            return host::Text(szAddress);
        };
        const auto readCode = [](const auto& entries) {
            char szCode[40] = {};
            BYTE bMarker = 0;
            entries.GetHeadSecond(szCode, &bMarker);
            return Utf16FromUtf8(szCode);
        };
        const auto readBox = [](const auto& entries) {
            WORD wNumber = 0;
            char szPassword[18] = {};
            BYTE bMarker = 0;
            entries.GetHead(&wNumber, szPassword, &bMarker);
            return Utf16FromUtf8(std::to_string(wNumber));
        };
        return {ReadAll(JOB_ACCOUNTS, readWide),   ReadAll(JOB_LOGINS, readLogin), ReadAll(JOB_EMAILS, readAddress),
                ReadAll(PRIVATE_PRINTS, readCode), ReadAll(STORED_JOBS, readCode), ReadAll(JOB_BOXES, readBox)};
    }

    std::mt19937 m_random{SEED};
    int m_nLastNumber = 5000, m_nDocuments = 0;
    std::ostringstream m_story;              // since the lists were right
    std::vector<const Entries*> m_running;   // the innermost one last
    std::set<const Entries*> m_notKept;      // of those
    std::vector<Entries> m_queue;
};

TEST_F(JobsAtOnce, FindTheirOwnEntriesWhateverIsAskedAndWhoeverIsStopped) {
    SIZE_T cMost = 0;
    while (m_nDocuments < 500) {
        if (m_queue.size() > 4 || (!m_queue.empty() && Chance(40)))
            Render();
        else
            Chance(10) ? OnlyAsk() : Print();
        std::array<std::vector<host::Text>, LIST_COUNT> expected;
        for (const Entries& job : m_queue)
            for (int n = 0; n < LIST_COUNT; ++n)
                if (!job[n].empty()) expected[n].push_back(job[n]);
        ASSERT_EQ(ReadLists(), expected) << "seed " << SEED << m_story.str();
        // As the story is cleared after each match, a failure shows just the step that broke the
        // lists.
        m_story.str("");
        cMost = std::max(cMost, m_queue.size());
    }
    // As a step that prints begins with four jobs at most, six or more prove that a single step
    // added at least two.
    EXPECT_GT(cMost, 5u);
    host::TakeMessages();   // of the policy
}

}   // namespace
