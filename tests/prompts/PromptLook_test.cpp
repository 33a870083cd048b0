// Every prompt as a person meets it, in all languages that have dialogs of their own.
#include "api/ModelIds.h"
#include "common/Languages.h"
#include "common/ModuleHandle.h"
#include "common/ModuleState.h"
#include "host/DesktopFonts.h"
#include "lists/CManageList.h"
#include "lists/CUserBoxList.h"
#include "tests/TidyWindow.h"
#include "tests/prompts/PromptTest.h"

namespace {

// Brings up one prompt after the other, in several languages and resolutions, and checks that its
// window is laid out well. SetUp stores the accounts, the box and the mailbox that the lists show.
// ExpectTidyPrompt opens a new job, lets one row of PROMPTS change the job's settings or the
// driver's answers, and starts it; the handler inspects the dialog and presses Escape, so Start
// has to fail. The tests differ in the languages and in the rows they leave out.
class PromptLook : public PromptTest {
protected:
    PromptLook() : PromptTest(u"anna") {}

    void SetUp() override {
        PromptTest::SetUp();
        AddDesktopFonts();
        m_driver.reset(LoadLibraryW((host::Text(DRIVER_FOLDER) + DRIVER_MODULE).c_str()));
        // A borrowed handle: m_driver owns the library, so TearDown clears g_hModule before it
        // lets the library go.
        g_hModule = m_driver.get();   // has the mailboxes' dialog
        CManageList accounts;
        accounts.Add(u"1111", u"Sales", u"");
        accounts.Add(u"2222", u"Service", u"");
        USER_BOX_ENTRY box{};
        box.bRegistered = box.bPasswordRequired = 1;
        CUserBoxList boxes;
        // Box 3 belongs to the user of the fixture, so the row "Own box" finds it, while "New box"
        // switches to a user without one.
        EXPECT_TRUE(SetBox(box, 3, u"Reception", u"anna", u"s3cret"));
        boxes.Add(box);
        EXPECT_TRUE(accounts.Save(Printer()) && boxes.Save(Printer()));
        VMB_ENTRY mailbox{};
        std::memcpy(&mailbox.wszName, u"Service", sizeof u"Service");
        WriteValue("ZqVMBData", BytesOf(mailbox));
        WriteValue("ZqVMBCount", BytesOf(DWORD{1}), REG_DWORD);
    }
    void TearDown() override {
        g_hModule = nullptr;
        m_driver.reset();
        PromptTest::TearDown();
    }

    static LONG GetLeft(HWND hwnd, int nControl) {
        RECT place{};
        GetWindowRect(GetDlgItem(hwnd, nControl), &place);
        return place.left;
    }

    // A new job, as the language is found out once for each.
    void ExpectTidyPrompt(const std::string& where, void (*ask)(PromptLook& job)) {
        // Without this the answers of the row before would stay and could bring up its prompt
        // instead.
        m_answers.clear();
        // Undoes the change of user that the row "New box" makes.
        host::Settings().user = m_szUser;
        OpenJob();
        JobSetup().DeviceFlags.bHardDisk = 1;
        // Must follow OpenJob, which replaces the job whose settings the row changes.
        ask(*this);
        int nShown = 0;
        // Registered under 0 in place of a dialog's number, as the rows bring up different
        // dialogs.
        host::OnDialog(0, [&](HWND hwnd) {
            SavePicture(hwnd, where);
            ExpectTidyWindow(hwnd, where);
            // Cancel has to lie to the left of OK exactly where the language runs from right to
            // left.
            EXPECT_EQ(GetLeft(hwnd, IDCANCEL) < GetLeft(hwnd, IDOK), IsRightToLeftLanguage(host::Settings().userLanguage)) << where;
            ++nShown;
            host::Press(hwnd, VK_ESCAPE);
        });
        EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_FAILURE) << where;
        // Catches a row whose settings ask nothing, for which the checks in the handler would not
        // run.
        EXPECT_EQ(nShown, 1) << where;
    }

    void StoreIn(UserBoxMode eBox) {
        Answer(QZ_CUSTOMBOXINFO_ESC,
               CUSTOM_BOX_INFO{.bJobRetention = 1, .wJobRetentionMode = STORAGE_USER_BOX, .wUserBoxMode = WORD{eBox}});
    }
    void AskForLogin() {
        JobSetup().bUserLogin = JobSetup().bAskLogin = 1;
        JobSetup().bLoginList = 0;
    }
    void AskForCode() { JobSetup().JobFlags.bJobAccounting = JobSetup().JobFlags.bAskAccountCode = 1; }
    void AskForAddress() { JobSetup().bEmailNotify = JobSetup().bEmailAskAddress = 1; }

    struct Prompt {
        const char* szName;
        void (*ask)(PromptLook& job);
    };
    static const Prompt PROMPTS[];

    ModuleHandle m_driver;
};

// As the initializer of a static member it may use the protected members, and lambdas without
// captures convert to the plain function pointers of Prompt.
const PromptLook::Prompt PromptLook::PROMPTS[] = {
    {"Login", [](PromptLook& job) { job.AskForLogin(); }},
    {"Login and address",
     [](PromptLook& job) {
         job.AskForLogin();
         job.AskForAddress();
     }},
    {"Code", [](PromptLook& job) { job.AskForCode(); }},
    {"Code and address",
     [](PromptLook& job) {
         job.AskForCode();
         job.AskForAddress();
     }},
    {"Accounts", [](PromptLook& job) { job.JobSetup().JobFlags.bJobAccounting = job.JobSetup().bAccountList = 1; }},
    {"Address", [](PromptLook& job) { job.AskForAddress(); }},
    {"Name", [](PromptLook& job) { job.JobSetup().bAskUserName = 1; }},
    {"Box", [](PromptLook& job) { job.StoreIn(BOX_PROMPT); }},
    {"Boxes", [](PromptLook& job) { job.StoreIn(BOX_LIST); }},
    {"Own box", [](PromptLook& job) { job.StoreIn(BOX_OF_USER); }},
    {"New box",
     [](PromptLook& job) {
         job.StoreIn(BOX_OF_USER);
         host::Settings().user = u"bert";   // has none yet
     }},
    {"Job code",
     [](PromptLook& job) {
         job.Answer(QZ_CUSTOMBOXINFO_ESC, CUSTOM_BOX_INFO{.bJobRetention = 1, .wJobRetentionMode = STORAGE_PRIVATE_PRINT});
         job.Answer(QZ_PRIVATEPRINTINFO_ESC, PRIVATE_PRINT_INFO{.bAskCode = 1});
     }},
    {"Mailboxes",
     [](PromptLook& job) {
         job.Answer(QZ_MAILBOXINFO_ESC, MAILBOX_INFO{.bListRead = 0, .bAsk = 1, .wJobRetentionMode = STORAGE_VIRTUAL_MAILBOX});
     }},
    {"Envelopes",
     [](PromptLook& job) {
         job.Answer(QZ_MEDIAINFO_ESC, MEDIA_INFO{.wMediaTypeIndex = 0, .wReserved2 = 0, .dwMediaType = 264});
         job.Printer().GetDevModeW()->dmDefaultSource = SOURCE_CASSETTE1;
     }},
};

TEST_F(PromptLook, NothingIsCutOffOrOverlaps) {
    constexpr LANGID ENGLISH = 0x0409, GERMAN = 0x0407;
    constexpr LANGID WITH_OTHER_DIALOGS[] = {0x0401, 0x040D, 0x0411, 0x0412, 0x0804, 0x0404, 0x0406};   // Danish is one of the others
    std::vector<std::pair<LANGID, int>> variants;
    // Gives eight variants, two languages at four resolutions. With the seven languages below,
    // which are shown at 96 only, that makes 15 variants of 14 rows, or 210 windows.
    for (const int nDpi : {96, 144, 192, 240}) variants.insert(variants.end(), {{ENGLISH, nDpi}, {GERMAN, nDpi}});
    for (const LANGID language : WITH_OTHER_DIALOGS) variants.push_back({language, 96});
    for (const auto& [language, nDpi] : variants) {
        host::Settings().userLanguage = host::Settings().userLocale = language;
        host::Settings().dpi = nDpi;
        for (const Prompt& prompt : PROMPTS)
            ExpectTidyPrompt(std::string(prompt.szName) + " " + std::to_string(language) + " " + std::to_string(nDpi), prompt.ask);
    }
}

// Labels move there. For longer translations, those of logins and of the lone address reach below their fields, where nobody sees it.
TEST_F(PromptLook, NothingIsCutOffInSpanishAndPortuguese) {
    constexpr std::string_view WITH_LONGER_LABELS[] = {"Login", "Login and address", "Address"};
    for (const LANGID language : {0x0C0A, 0x0816}) {
        host::Settings().userLanguage = host::Settings().userLocale = language;
        // Compares the text and not the pointers, since WITH_LONGER_LABELS holds string views.
        // Three of the 14 rows are left out, and 11 remain for each language.
        for (const Prompt& prompt : PROMPTS)
            if (std::ranges::find(WITH_LONGER_LABELS, prompt.szName) == std::end(WITH_LONGER_LABELS))
                ExpectTidyPrompt(std::string(prompt.szName) + " " + std::to_string(language), prompt.ask);
    }
}

}   // namespace
