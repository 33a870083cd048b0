// Several programs print at once: while one asks its user, others start their jobs, and the renderer takes one after the other from
// the queue. Each job must find its own entries in the user's lists, and one that was stopped mustn't have left any.
#include <array>
#include <random>
#include "api/ModelIds.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"
#include "tests/prompts/PromptTest.h"

namespace {

constexpr WORD LOGIN_DIALOG = 153, BOX_DIALOG = 154, CODE_DIALOG = 170, EMAIL_DIALOG = 173;
enum Control { CODE = 1003, ID = 1008, PASSWORD = 1009, BOX = 1015, JOB_CODE = 1030, ADDRESS = 1033 };

enum List { ACCOUNTS, LOGINS, ADDRESSES, PRIVATE, STORED, BOXES, LIST_COUNT };
using Entries = std::array<host::Text, LIST_COUNT>;   // of one job; empty: it has none

class JobsAtOnce : public PromptTest {
protected:
    JobsAtOnce() : PromptTest(u"anna") {}

    void SetUp() override {
        PromptTest::SetUp();
        host::SetRenderer([this](HDC, int nEscape, std::span<const BYTE>, std::span<BYTE> out) {
            return m_running.empty() ? 0 : AnswerDriver(*m_running.back(), nEscape, out);
        });
        for (const WORD wDialog : {LOGIN_DIALOG, BOX_DIALOG, CODE_DIALOG, EMAIL_DIALOG})
            host::OnDialog(wDialog, [this](HWND hwnd) { AnswerPrompt(hwnd); });
    }

    static int AnswerDriver(const Entries& job, int nEscape, std::span<BYTE> out) {
        const auto answer = [&](const auto& block) {
            const host::Bytes bytes = BytesOf(block);
            std::copy_n(bytes.begin(), std::min(bytes.size(), out.size()), out.begin());
            return 1;
        };
        CUSTOM_BOX_INFO kept{};
        kept.bJobRetention = !job[BOXES].empty() || !job[PRIVATE].empty() || !job[STORED].empty();
        kept.wJobRetentionMode = !job[BOXES].empty()     ? STORAGE_USER_BOX
                                 : !job[PRIVATE].empty() ? STORAGE_PRIVATE_PRINT
                                                         : STORAGE_JOB_STORAGE;
        PRIVATE_PRINT_INFO privatePrint{};
        privatePrint.bAskCode = 1;
        if (nEscape == QZ_CUSTOMBOXINFO_ESC) return answer(kept);
        if (nEscape == QZ_PRIVATEPRINTINFO_ESC) return answer(privatePrint);
        return nEscape == QZ_JOBSTORAGEINFO_ESC ? answer(JOB_STORAGE_INFO{.bAskId = 1}) : 0;
    }

    // ---- a program prints ----
    bool Chance(int nPercent) { return static_cast<int>(m_random() % 100) < nPercent; }
    Entries MakeJob() {
        const host::Text number = Utf16FromUtf8(std::to_string(1000 + m_random() % 3));   // people use the same login again
        Entries job;
        if (const auto nWho = m_random() % 3; nWho < 2) job[nWho] = number;
        if (Chance(30)) job[ADDRESSES] = number + u"@office.example";
        if (const auto nKept = PRIVATE + m_random() % 5; nKept < LIST_COUNT) job[nKept] = nKept == BOXES ? u"1" + number.substr(3) : number;
        return job;
    }
    void Print() {
        const Entries job = MakeJob();
        TestJob program(COLOUR);
        PRINTER_SETUP& setup = *program.GetPrinter().GetPrinterSetup();
        program.GetPrinter().GetModelHeader()->Flags5.UserLogin = 1;
        setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = !job[ACCOUNTS].empty();
        setup.bUserLogin = setup.bAskLogin = !job[LOGINS].empty();
        setup.bEmailNotify = setup.bEmailAskAddress = !job[ADDRESSES].empty();
        setup.bFixedAccountCode = setup.bLoginList = 0;
        setup.DeviceFlags.bHardDisk = 1;
        Forbid(false);
        m_running.push_back(&job);
        const INT nResult = program.Start();
        m_running.pop_back();
        if (nResult != DOCUMENTEVENT_SUCCESS) return;
        m_queue.push_back(job);
        TellQueue();
    }
    void AnswerPrompt(HWND hwnd) {
        const Entries& job = *m_running.back();
        if (m_running.size() < 3 && Chance(40)) Print();   // another program, meanwhile
        if (Chance(20)) return host::Press(hwnd, VK_ESCAPE);
        Forbid(Chance(10));
        const std::pair<int, host::Text> FIELDS[] = {
            {CODE, job[ACCOUNTS]}, {ID, job[LOGINS]}, {BOX, job[BOXES]}, {JOB_CODE, job[PRIVATE] + job[STORED]}, {ADDRESS, job[ADDRESSES]}};
        for (const auto& [nControl, text] : FIELDS)
            if (const HWND hwndField = GetDlgItem(hwnd, nControl); hwndField && IsWindowVisible(hwndField)) host::Type(hwndField, text);
        host::Click(hwnd, IDOK);
    }
    static void Forbid(bool bForbidden) {
        SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Print", bForbidden);
    }

    // ---- the queue ----
    void TellQueue() const {
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = static_cast<DWORD>(m_queue.size())});
    }
    void Render() {   // which takes what the job needs off the lists
        const Entries job = m_queue.front();
        m_queue.erase(m_queue.begin());
        TellQueue();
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

    std::mt19937 m_random{29};
    std::vector<const Entries*> m_running;   // the innermost one last
    std::vector<Entries> m_queue;
};

TEST_F(JobsAtOnce, FindTheirOwnEntriesWhoeverIsStopped) {
    int nPrinted = 0;
    for (int nStep = 0; nStep < 80; ++nStep) {
        if (!m_queue.empty() && Chance(40))
            Render();
        else
            Print();
        std::array<std::vector<host::Text>, LIST_COUNT> expected;
        for (const Entries& job : m_queue)
            for (int n = 0; n < LIST_COUNT; ++n)
                if (!job[n].empty()) expected[n].push_back(job[n]);
        ASSERT_EQ(ReadLists(), expected) << "after step " << nStep;
        nPrinted = std::max<int>(nPrinted, static_cast<int>(m_queue.size()));
    }
    EXPECT_GT(nPrinted, 5);
    host::TakeMessages();   // of the policy
}

}   // namespace
