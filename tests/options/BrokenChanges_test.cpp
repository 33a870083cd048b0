// Whichever read of the store fails while a printer is changed, or only used, and wherever the program ends: what the change doesn't
// mean stays as it was.
#include "lists/CUserIDList.h"
#include "printerdata/CFontSubList.h"
#include "printerdata/PaperPreferences.h"
#include "tabprint/settings/CWMSettings.h"
#include "tests/options/ChangedPrinter.h"

namespace {

class UsedPrinter : public ChangedPrinter {
protected:
    static constexpr char16_t CLIENT[] = u"client", ADMINISTRATOR[] = u"user";

    void SetUp() override {
        ChangedPrinter::SetUp();
        SetOptions({{"3", "5"},
                    {"16", "Card,100,150"},
                    {"3006", "Sales,anna,0012,s3cret,1,0,0"},
                    {"3114", "s3cret"},
                    {"3115", "10,Sales;20,Support"},
                    {"3116", "anna,s3cret,Anna;bert,s3cret,Bert"},
                    {"3137:10", "anna;bert"},
                    {"3300", "3"}});
        for (const WCHAR* szUser : {CLIENT, ADMINISTRATOR}) {
            host::Settings().user = szUser;
            StoreOwnSettings();
        }
        StoreWatermarks(u"Shared", u"Own");
        const PrinterData pPrinter = Open();
        EXPECT_TRUE(HasPrintAndPageSizePreferences(pPrinter.get()));
        EXPECT_EQ(CFontSubList(pPrinter.get()).CreateDefaultFontSubData(FALSE), 0u);
        StoreProfile("Office");
    }

    // ---- roads ----
    void StoreOwnSettings() const {
        ChangeOwnSettings([](DEVMODEW& settings) {
            settings.dmCopies = 3;
            settings.dmOrientation = DMORIENT_LANDSCAPE;
        });
    }
    void StoreWatermarks(const WCHAR* szShared, const WCHAR* szOwn) const {
        const PrinterData pPrinter = OpenIfPossible();
        CWMSettings watermarks(*pPrinter, false);
        watermarks.LoadWatermarks();
        for (const WCHAR* szName : {szShared, szOwn}) {
            WMARK_RECORD record = {};
            std::memcpy(&record.wszName, szName, wcslen(szName) * sizeof(WCHAR));
            watermarks.AddWatermark(record, szName == szOwn);
        }
        watermarks.SaveWatermarks();
    }
    static void Print(void (*ask)(PRINTER_SETUP&)) {
        TestJob job(COLOUR);
        PRINTER_SETUP* const pSetup = job.GetPrinter().GetPrinterSetup();
        if (!pSetup) return;
        ask(*pSetup);
        job.Start();
    }
    void StoreProfile(const char* szName) const {
        const PrinterData pPrinter = OpenIfPossible();
        pPrinter->CopyPrinterDataToSubKey(HKEY_LOCAL_MACHINE, szName, FALSE);
        pPrinter->CopyDevModeToProfileData(HKEY_LOCAL_MACHINE, szName, FALSE);
    }
    void UseProfile(const char* szName) const {
        const PrinterData pPrinter = OpenIfPossible();
        pPrinter->CopyProfileToSubKey(HKEY_LOCAL_MACHINE, szName, FALSE);
        pPrinter->RestoreProfileDevMode(HKEY_LOCAL_MACHINE, szName, FALSE);
    }
};

class RefusedReads : public UsedPrinter {};

TEST_F(RefusedReads, LoseNothingWhenOptionsAreSet) {
    const Option OPTIONS[] = {{"1", "9,0,0"},
                              {"16", "Small,110,160"},
                              {"80", "2,1,"},
                              {"85", "1,12,s3cret"},
                              {"3007:0013", ",Support,bert,s3cret"},
                              {"3008:0012", ""},
                              {"3100", "2"},
                              {"3102", "6"},
                              {"3105", "s3cret"},
                              {"3111", "1,anna,s3cret"},
                              {"3117:30", ",Purchase"},
                              {"3120:anna", ""},
                              {"3138:10", "carl"},
                              {"3300", "7"},
                              {"3404", "0,9;1,7"},
                              {"10005", "s3cret"}};
    for (const Option& option : OPTIONS) RefuseEachRead("option " + option.number, [&] { SetOptions({option}); });
    BecomeClient();
    for (const Option& option : {OPTIONS[1], Option{"3128", "anna"}}) RefuseEachRead("own " + option.number, [&] { SetOptions({option}); });
}

// Its settings tell less of the printer's language.
TEST_F(RefusedReads, LoseNothingWhenOptionsOfAConnectionAreSet) {
    m_printer = CONNECTION;
    SetOptions({{"3", "5"}, {"3300", "3"}});
    RefuseEachRead("copies", [&] { SetOptions({{"3", "7"}}); });
}

TEST_F(RefusedReads, LoseNothingWhenListsAndProfilesChange) {
    RefuseEachRead("logins", [this] {
        ChangeStoredList<CUserIDList>(*OpenIfPossible(), [](CUserIDList& logins) { return logins.Set(u"carl", u"s3cret", u"Carl"); });
    });
    RefuseEachRead("watermarks", [this] { StoreWatermarks(u"Third", u"Fourth"); });
    RefuseEachRead("fonts", [this] { CFontSubList(OpenIfPossible().get()).CreateDefaultFontSubData(FALSE); });
    RefuseEachRead("preferred papers", [this] { HasPrintAndPageSizePreferences(OpenIfPossible().get()); });
    RefuseEachRead("a new profile", [this] { StoreProfile("Other"); });
    SetOptions({{"3115", "30,Purchase"}, {"3", "4"}});
    RefuseEachRead("a former profile", [this] { UseProfile("Office"); });
    BecomeClient();
    RefuseEachRead("the default profile", [this] { OpenIfPossible()->ProfileSaveDefaultDevMode(1); });
}

TEST_F(RefusedReads, LoseNothingInSheets) {
    RefuseEachRead("preferences", [this] { ChangeInSheet(Sheet::Preferences, "Copies", "7"); });
    RefuseEachRead("properties", [this] { ChangeInSheet(Sheet::Properties, "Hard disk", "no"); });
}

TEST_F(RefusedReads, LoseNothingWhenPrintersAreSetUpAndUpgraded) {
    RefuseEachRead("set up", [this] { Tell(PRINTER_EVENT_INITIALIZE); });
    MakeSetupOld();
    RefuseEachRead("upgraded", [this] { Tell(PRINTER_EVENT_INITIALIZE); });
    RefuseEachRead("upgraded by the first use", [this] { StoreOwnSettings(); });
}

TEST_F(RefusedReads, LoseNothingInPrompts) {
    constexpr WORD PERSON_DIALOG = 153;
    constexpr std::pair<int, const WCHAR*> ANSWERS[] = {{1003, u"2222"}, {1008, u"47"}, {1009, u"s3cret"}};   // code, login, password
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = 1});   // which have logins that still count
    host::Settings().user = u"carl";
    HWND hwndAnswered = nullptr;
    host::OnDialog(PERSON_DIALOG, [&](HWND hwnd) {
        if (std::exchange(hwndAnswered, hwnd) == hwnd) return host::Press(hwnd, VK_ESCAPE);   // not content
        for (const auto& [nControl, szText] : ANSWERS)
            if (IsWindowVisible(GetDlgItem(hwnd, nControl))) host::Type(GetDlgItem(hwnd, nControl), szText);
        host::Click(hwnd, IDOK);
    });
    const auto askForLogin = [](PRINTER_SETUP& setup) { setup.bUserLogin = setup.bLoginList = 1; };
    const auto askForCode = [](PRINTER_SETUP& setup) {
        setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = setup.JobFlags.bCodeByUserName = 1;
    };
    const auto askForName = [](PRINTER_SETUP& setup) { setup.bAskUserName = 1; };
    Print(askForName);
    Print(askForCode);
    RefuseEachRead("login", [=] { Print(askForLogin); });
    RefuseEachRead("code", [=] { Print(askForCode); });
    RefuseEachRead("name", [=] { Print(askForName); });
    host::TakeMessages();
}

class KilledPrograms : public UsedPrinter {};

TEST_F(KilledPrograms, LoseNothingWhenTheySetOptions) {
    const Option OPTIONS[] = {
        {"3", "9"},     {"80", "2,1,"},          {"3007:0013", ",Support,bert,s3cret"}, {"3008:0012", ""},   {"3100", "2"},
        {"3107", "24"}, {"3115", "30,Purchase"}, {"3116", "carl,s3cret,Carl"},          {"3137:10", "carl"}, {"3300", "7"}};
    for (const Option& option : OPTIONS) EndAfterEachWrite("option " + option.number, [&] { SetOptions({option}); });
    const auto addPaper = [this] { SetOptions({{"16", "Small,110,160"}, {"3", "9"}}); };
    EndAfterEachWrite("paper", addPaper);
    BecomeClient();
    EndAfterEachWrite("own paper", addPaper);
}

TEST_F(KilledPrograms, LoseNothingInSheets) {
    EndAfterEachWrite("preferences", [this] { ChangeInSheet(Sheet::Preferences, "Copies", "7"); });
    EndAfterEachWrite("properties", [this] { ChangeInSheet(Sheet::Properties, "Hard disk", "no"); });
}

TEST_F(KilledPrograms, LoseNothingWhenProfilesAndPlugInsChange) {
    EndAfterEachWrite("a new profile", [this] { StoreProfile("Other"); });
    SetOptions({{"3115", "30,Purchase"}, {"3", "4"}});
    EndAfterEachWrite("a former profile", [this] { UseProfile("Office"); });
    const host::Text plugIn = DRIVER_FOLDER + host::Text(u"PlugIn.dll");
    std::filesystem::copy_file(TEST_MODULE_FOLDER + "/PlugIn.dll", PlatformPath(plugIn));
    const auto add = [&] { OpenIfPossible()->GetModuleMgr()->AddModule(plugIn.c_str(), 1); };
    EndAfterEachWrite("a plug-in", add);
    add();
    EndAfterEachWrite("no plug-in", [&] { OpenIfPossible()->GetModuleMgr()->RemoveModule(plugIn.c_str(), 1); });
}

}   // namespace
