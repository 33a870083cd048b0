// Models with values that no sample has: whatever a model's description says, its printer can be installed, set up and printed on.
#include <algorithm>
#include <functional>
#include <set>
#include "api/ModelIds.h"
#include "host/DesktopFonts.h"
#include "host/PlatformText.h"
#include "host/PrintedJob.h"
#include "host/PrinterOptions.h"
#include "host/PromptAnswers.h"
#include "host/SheetPerson.h"
#include "host/TicketProvider.h"
#include "modeldata/ModelLookup.h"
#include "platform/controls.h"
#include "tests/TidyWindow.h"
#include "tests/printerdata/DevModes.h"
#include "tests/samples/ChangedModelTest.h"

namespace {

// Each string is one run of the suite at the bottom: OtherModels::SetUp hands it to Use, which
// changes the model before its driver starts. A semicolon joins two changes in one run, as in the
// last three. A new entry must still differ from the others once its punctuation has become
// underscores, since it also gives the test its name.
constexpr const char* VALUES[] = {
    // logins and codes
    "ExtUserLogin=0",
    "ExtUserLogin=2",
    "JPUserLogin=1",
    "User_Login=YES",
    "User_Login=NO",
    "Max._Job_Account_Management_code_support=NO",
    "Max._Job_Account_Management_code_support",
    // resolutions
    "NewResolutionGroupID=1",
    "NewResolutionGroupID=2",
    "NewResolutionGroupID=3",
    "NewResolutionGroupID=4",
    "SysJapanese=YES",
    "RefResolution=300",
    "RefResolution=1200",
    // paper and where it comes from
    "A3_or_A4_Machine=A4",
    "Custom_Paper_Size_Support=NO",
    "DefMediaSize=6",
    "DefMediaSource=1",
    "Driver_Priority_Mode=NO",
    "Cassette 1/ValueID=1",
    "Cassette 4/ValueID=267",
    "Automatic/ValueID=15",
    // both sides and booklets
    "Duplex_Unit",
    "Duplex_Unit=",
    "Duplex_Unit=OPTION",
    "Duplex_allowed_from_MP_Tray_or_Bypass",
    "EnergyStarV3=2",
    "Booklet=NO",
    "Fold_Prohibition=YES",
    // folds, staples, holes and trays
    "Fold",
    "Fold=2FOLD",
    "Fold=HALFZFOLD",
    "QVStapleType=0",
    "QVStapleType=3",
    "QVStapleType=4",
    "QVStapleType=6",
    "Staple=NO",
    "Staple_Count=NO",
    "Max_Staple_Count=0",
    "Punch=NO",
    "Punch unit/StringID=1083",
    "Punch unit/StringID=1085",
    "Document finisher/Description=21",
    "Document finisher/Description=31",
    "Folding unit tray/ValueID=34",
    "Inner tray/ValueID=1",
    "Printer default/Direction=0",
    "Feeding_Edge=NO",
    "LimitRC=YES",
    "RotateCollate_Paper_Size=NO",
    "DisableReverseOrder=YES",
    "Custom_Dev_Option=0",
    // colour and toner
    "Color_mode=MONOCHROME",
    "MonochromeOnly=YES",
    "Color_UI_Type=2",
    "Color_UI_Type=4",
    "Toner_lite=NOTAVAILABLE",
    "New_Tonerlite=YES",
    // printer languages
    "PDL=VPDL 3",
    "PDL=XPS|PCLXL 3.0",
    "PDL=PCL5C|PDF",
    "EnableGDIPCL5e=2",
    "CompatiblePrintArea=YES",
    // jobs and storage
    "HDD=NO",
    "Job_Store_Modes",
    "Job_Store_Modes=JOB RETENTION",
    "Job_Storage_AlphaNumeric=NO",
    "HBPSModel=YES",
    // families and numbers, customers and partners
    "ExtGroupIDFlag=NO",
    "ThreeD-Data=SMPC1118.3D",
    "ThreeD-Data=SMPC1221.3D",
    "ThreeD-Data=SMPC1225.3D",
    "ThreeD-Data=SMPC1293.3D",
    "ThreeD-Data=SMPC1342.3D",
    "ThreeD-Data=SMPC1363.3D",
    "ThreeD-Data=SMPC1388.3D",
    "ModelSetADefaults=YES",
    "ModelSetBDefaults=YES",
    "Custom_UI=7",
    "Custom_UI=16",
    "Custom_UI=17",
    "Custom_UI=22",
    "OEM_ID=YES;OEM_Res_ID=1",
    "OEM_ID=YES;OEM_Res_ID=2",
    "OEM_ID=YES;OEM_Res_ID=3",
};

// Tests with TEST_F start on a model that is not changed yet and call Use themselves, so that they
// can first set what the driver should find when it starts, such as the user's language.
class OtherModel : public ChangedModelTest {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }
    void SetUp() override {
        PrinterTest::SetUp();
        AddDesktopFonts();
    }
    // The model has to be changed before the driver is created and told to initialize, or the
    // driver would start on the old description. The assertion leaves only this function. In
    // OtherModels it is the last step of SetUp, so GoogleTest then skips the test's body.
    void Use(const char* szChanges) {
        ChangeModel(szChanges);
        m_pDriver = std::make_unique<PrinterDriver>(ToUtf8(COLOUR));
        ASSERT_TRUE(m_pDriver->Tell(PRINTER_EVENT_INITIALIZE));
    }
    void TearDown() override {
        // The driver goes first, while what PrinterTest has set up still stands. Left to the
        // destructor, it would outlive that.
        m_pDriver.reset();
        PrinterTest::TearDown();
    }

    // With OK: the user's default.
    void AnswerPreferences(const std::function<void(SheetPerson&)>& answer) {
        // The answer is registered before anything opens, because it runs inside OpenSheet. The
        // sheet starts from the first settings and writes to the second, and the lambda reports
        // whether it was closed with OK.
        AnswerSheet(answer);
        constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
        m_pDriver->AskForUserSettings([this](DeviceMode& before, DeviceMode& after) {
            return host::OpenSheet(m_pDriver->GetModule().GetHandle(), nullptr, COLOUR, before.Get(), after.Get(), PREFERENCES) == CPSUI_OK;
        });
    }
    // The same for the sheet of the device, which takes the driver's printer handle and no
    // settings. It must end with OK, so an answer may not close it in another way.
    void AnswerProperties(const std::function<void(SheetPerson&)>& answer) {
        AnswerSheet(answer);
        EXPECT_EQ(host::OpenDeviceSheet(m_pDriver->GetModule().GetHandle(), m_pDriver->GetHandle(), COLOUR), CPSUI_OK);
    }

    // The id that the platform's property sheets give to their Apply button.
    static constexpr int APPLY_BUTTON = 12321;
    std::unique_ptr<PrinterDriver> m_pDriver;

private:
    static void AnswerSheet(const std::function<void(SheetPerson&)>& answer) {
        // Captured by value, since the handler runs after this function has returned. OK is
        // pressed here, so an answer only has to fill in the sheet.
        host::OnSheet([=](HWND hwndSheet) {
            SheetPerson person(hwndSheet);
            answer(person);
            host::Click(hwndSheet, IDOK);
        });
    }
};

class OtherModels : public OtherModel, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override {
        OtherModel::SetUp();
        Use(GetParam());
    }

    // Chooses every entry of every list, one on top of the other, and answers the settings that they gave.
    std::set<Bytes> ChooseInSheet() {
        // A set, because many choices lead to settings that another choice gave already. Equal
        // bytes count once, which keeps the later round trips few and gives the count in the test
        // its meaning.
        std::set<Bytes> settings;
        DeviceMode before = m_pDriver->GetUserSettings(), applied = before;
        // This handler may capture by reference, unlike the one in AnswerSheet: the sheet opens
        // and closes within this function, while the locals are alive.
        host::OnSheet([&](HWND hwndSheet) {
            ExpectChoices(hwndSheet);
            SheetPerson person(hwndSheet);
            ExpectSameOffers(person);
            std::vector<std::string> pages = person.GetPageNames();
            pages.erase(pages.begin());   // the open one, which repeats what stands on the others
            for (const std::string& page : pages) {
                person.OpenPage(page);
                // The lists are collected once for a page, but their length is asked again before
                // each entry, as a choice may change what a list offers. Nothing is set back in
                // between, so later entries are tried on top of the earlier ones.
                for (const HWND hwndList : GetLists(hwndSheet))
                    for (int nEntry = 0; nEntry < SendMessageW(hwndList, CB_GETCOUNT, 0, 0); ++nEntry) {
                        host::Choose(hwndList, nEntry);
                        // Checked after each choice, because one list can change another and leave
                        // it with nothing selected.
                        ExpectChoices(hwndSheet);
                        // Apply writes to the output buffer while the sheet stays open, so the
                        // copy on the next line holds the choice just made. The Cancel at the end
                        // therefore loses none of the collected settings.
                        host::Click(hwndSheet, APPLY_BUTTON);
                        settings.insert(CopyDevMode(applied.Get()));
                    }
            }
            host::Click(hwndSheet, IDCANCEL);
        });
        // Without DM_USER_DEFAULT, unlike in AnswerPreferences: the choices go to the buffer and
        // are not meant to become the user's default.
        constexpr DWORD SETTINGS_OF_A_PROGRAM = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT;
        host::OpenSheet(m_pDriver->GetModule().GetHandle(), nullptr, COLOUR, before.Get(), applied.Get(), SETTINGS_OF_A_PROGRAM);
        return settings;
    }
    // What tickets can tell stands in the sheet, too, and nothing else. Only there it also stands without its device, in grey.
    void ExpectSameOffers(SheetPerson& person) const {
        // The colon and the closing quotation mark make the search match a whole name behind its
        // namespace prefix, and not a longer name that begins alike.
        constexpr struct {
            const char *szControl, *szFeature;
            bool bNeedsDevice;
        } SETTINGS[] = {{"Staples", ":JobStapleAllDocuments\"", true},
                        {"Separate copies", ":JobSeparation\"", false},
                        {"Edge smoothing", ":JobEdgeSmoothing\"", false}};
        const std::string capabilities = IndentXml(*TicketProvider(*m_pDriver).GetCapabilities().Get());
        for (const auto& [szControl, szFeature, bNeedsDevice] : SETTINGS) {
            bool bInSheet = true;
            // Reading a control that the sheet lacks throws, and that is the answer here, not a
            // failure.
            try {
                person.Read(szControl);
            } catch (const std::runtime_error&) { bInSheet = false; }
            const bool bInTickets = capabilities.find(szFeature) != capabilities.npos;
            // Both have it or both lack it. Staples alone may stand in the sheet and be missing
            // from the tickets. A feature that only the tickets know fails for each of the three.
            EXPECT_TRUE(bInSheet == bInTickets || (bInSheet && bNeedsDevice)) << szControl;
        }
    }
    static std::vector<HWND> GetLists(HWND hwndSheet) {   // of the open page
        std::vector<ShownControl> controls;
        CollectShown(reinterpret_cast<HWND>(SendMessageW(hwndSheet, PSM_GETCURRENTPAGEHWND, 0, 0)), controls);
        std::vector<HWND> lists;
        for (const ShownControl& control : controls)
            if (control.Is(u"COMBOBOX")) lists.push_back(control.child.window);
        return lists;
    }
    static void ExpectChoices(HWND hwndSheet) {
        std::string shown;
        bool bAll = true;
        for (const HWND hwndList : GetLists(hwndSheet)) {
            shown += " '" + Utf8FromUtf16(host::Read(GetParent(hwndList), GetDlgCtrlID(hwndList))) + "'";
            // CB_GETCURSEL gives -1 for a list without a selection. The loop goes on after such a
            // list, so that the message shows the texts of all lists on the page.
            bAll &= SendMessageW(hwndList, CB_GETCURSEL, 0, 0) >= 0;
        }
        EXPECT_TRUE(bAll) << "a list is without a choice:" << shown;
    }

    // The settings are corrected once to get a base, as raw choices may still change there. From
    // then on nothing may move: not by a second correction, not by writing them to a ticket and
    // reading it back, and not by correcting what came back.
    void ExpectToStay(const Bytes& chosen, TicketProvider& provider) {
        DeviceMode settings(chosen.size());
        std::ranges::copy(chosen, reinterpret_cast<BYTE*>(settings.Get()));
        settings = m_pDriver->Correct(settings);
        const auto expectSame = [&](DeviceMode others, const char* szRoad) {
            // GetDifferences lists the positions at which the bytes differ, so a failure shows
            // where to look, and the road tells which step moved them.
            EXPECT_EQ(GetDifferences(BytesOf(settings), BytesOf(others)), std::vector<SIZE_T>()) << szRoad;
        };
        expectSame(m_pDriver->Correct(settings), "corrected again");
        const DeviceMode read = provider.ReadTicket(*provider.GetTicket(settings).Get(), settings);
        expectSame(read, "by their own ticket");
        expectSame(m_pDriver->Correct(read), "corrected after their own ticket");
    }
    // The measures of a known paper may be left out, and a resolution may stand there as a quality.
    static Bytes BytesOf(DeviceMode settings) {
        // Both sides of a comparison pass through here, on copies. A custom paper keeps its
        // measures, as nothing else tells its size.
        if (settings->dmPaperSize != PAPER_CUSTOM) settings->dmPaperWidth = settings->dmPaperLength = 0;
        // Negative values are the platform's quality levels, positive ones dots per inch. With -4
        // in the field and 600 in dwResolution this gives 600, which equals settings that say 600
        // directly.
        if (settings->dmPrintQuality < 0) settings->dmPrintQuality = static_cast<SHORT>(FindBlock<PD_MAIN>(settings.Get())->dwResolution);
        return CopyDevMode(settings.Get());
    }

    void SetOptionIfPossible(DWORD dwOption, const char* szValue) {
        PrinterOptions options(*m_pDriver, ToUtf8(COLOUR));
        try {
            options.Change(*FindOption(dwOption), "", szValue);
        } catch (const std::runtime_error&) {}   // the model has no such thing
    }
    // A job may start or not, but it must agree with the answers: started if they report no
    // failure, not started if they report one. With no words, a model that asks nothing still
    // prints, and one that asks must give up. Either way no question may remain open.
    void ExpectJobToEnd(const std::map<std::string, std::string>& words) {
        m_pAnswers = std::make_unique<PromptAnswers>(words, "");
        m_pAnswers->Install(PromptAnswers::Dialogs::Answered, {});
        DeviceMode settings = m_pDriver->GetUserSettings();
        const PrintedJob job = PrintDocument(*m_pDriver, settings, "Letter", 1);
        EXPECT_EQ(job.started, m_pAnswers->GetFailure().empty()) << m_pAnswers->GetFailure();
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
    }

    std::unique_ptr<PromptAnswers> m_pAnswers;   // which the platform asks until it stops
};

TEST_P(OtherModels, CanBeSetUpAndPrintedOn) {
    const std::set<Bytes> choices = ChooseInSheet();
    // Guards the loop below, which would pass without testing anything if the sheet had offered
    // hardly any choice.
    EXPECT_GT(choices.size(), 20u);
    {
        TicketProvider provider(*m_pDriver);
        for (const Bytes& chosen : choices) ExpectToStay(chosen, provider);
    }
    constexpr std::pair<DWORD, const char*> USER_BOX = {85, "1,12,1234"}, STORED_JOB = {80, "2,1,"}, PRIVATE_JOB = {80, "3,1,"};
    constexpr DWORD LOGIN = 3100, ACCOUNT = 3109, EMAIL = 3134;
    for (const DWORD dwQuestion : {LOGIN, ACCOUNT, EMAIL}) SetOptionIfPossible(dwQuestion, "2");
    // The options add up, since nothing is set back between the rounds. The last job, without
    // words, thus runs with what the private job left behind.
    for (const auto& [dwStorage, szValue] : {USER_BOX, STORED_JOB, PRIVATE_JOB}) {
        SetOptionIfPossible(dwStorage, szValue);
        ExpectJobToEnd({{"login", "anna"}, {"password", "1234"}, {"code", "1234"}, {"email", "anna@example.com"}});
    }
    ExpectJobToEnd({});   // its user cancels it
}

TEST_F(OtherModel, TurnsCustomPaperLikeItsOwnOfThatSize) {
    Use("Duplex_allowed_from_MP_Tray_or_Bypass");
    static constexpr char LONG_EDGE[] = "Turn at the long edge";
    AnswerPreferences([](SheetPerson& person) {
        // The test enters no measures of its own: A4 is chosen first, and Custom follows from
        // there.
        person.Set("Paper size", "A4");
        person.Set("Paper size", "Custom");
        person.Set("Both sides", LONG_EDGE);
    });
    // A second sheet, because only a new one shows that the choice was kept after OK and not just
    // displayed.
    AnswerPreferences([](SheetPerson& person) {
        EXPECT_EQ(person.Read("Both sides"), LONG_EDGE);
        person.Set("Both sides", "Off");
    });
    EXPECT_EQ(m_pDriver->GetUserSettings()->dmDuplex, DMDUP_SIMPLEX);
}

// The model has no name for Legal in this language, which leaves a gap in its list.
TEST_F(OtherModel, PrintsOnPapersBehindOneWithoutNameForItsUser) {
    // Set before Use, so that the driver already starts in this language.
    host::Settings().userLanguage = 0x080A;   // Spanish: Mexico
    Use("Legal/StringID=1995");
    const PrinterData pPrinter = Open();
    for (const WORD wPaper : {PAPER_A3, PAPER_A4, PAPER_LETTER}) {
        DeviceMode settings = m_pDriver->GetUserSettings();
        settings->dmPaperSize = wPaper;
        // Without this flag the paper size would not count as given.
        settings->dmFields |= DM_PAPERSIZE;
        settings = m_pDriver->Correct(settings);
        EXPECT_EQ(settings->dmPaperSize, wPaper);
        const PD_MAIN& main = *FindBlock<PD_MAIN>(settings.Get());
        // Both are positions among the model's records, not in the list that the user sees. If
        // Legal were record 2, the paper of record 3 would stand at position 2 of the list, and
        // mixing up the two would lead to a neighbour.
        for (const WORD wPosition : {main.wPaperSizeIndex, main.wPrintSizeIndex}) {
            const auto* const pPaper = GetRecord<MD_PAPERSIZE>(*pPrinter, wPosition);
            EXPECT_TRUE(pPaper && pPaper->ValueID == wPaper) << wPaper;
        }
    }
}

// One of the devices that another stands on is enough for it.
TEST_F(OtherModel, KeepsDevicesThatNothingTakesAway) {
    static constexpr char PUNCH_UNIT[] = "Punch unit (2 and 3 holes)";
    Use("Punch unit/Requirement=0b100010");
    AnswerProperties([](SheetPerson& person) {
        // The punch unit must survive the loss of the disk. It is then taken off and put back by
        // hand, to show that it can still be chosen.
        person.Set("Hard disk", "no");
        EXPECT_EQ(person.Read(PUNCH_UNIT), "yes");
        person.Set(PUNCH_UNIT, "no");
        person.Set("Hard disk", "yes");
        person.Set(PUNCH_UNIT, "yes");
    });
}

TEST_F(OtherModel, KeepsItsStandardDevices) {
    Use("ModelSetBDefaults=YES");
    // The refusal is caught inside the answer, so the sheet is still closed with OK as
    // AnswerProperties expects.
    AnswerProperties([](SheetPerson& person) { EXPECT_THROW(person.Set("Paper feeder (cassettes 3 and 4)", "no"), std::runtime_error); });
}

INSTANTIATE_TEST_SUITE_P(, OtherModels, testing::ValuesIn(VALUES), [](const auto& test) {
    std::string name = test.param;
    // GoogleTest takes only letters, digits and underscores: "PDL=VPDL 3" becomes "PDL_VPDL_3".
    // The cast is needed because isalnum is undefined for negative characters.
    std::ranges::replace_if(
        name, [](char ch) { return !isalnum(static_cast<unsigned char>(ch)); }, '_');
    return name;
});

}   // namespace
