// What policies force holds as long as they are in force: for what is printed, and for what the sheet shows and offers.
#include <random>
#include "api/ModelIds.h"
#include "printerdata/SaveStamp.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "tests/options/ChangedPrinter.h"

namespace {

class Policies : public ChangedPrinter {
protected:
    struct Policy {
        const char* szName;
        DWORD dwValue;
        const char *szControl, *szForced, *szOther;   // in the sheet; null: it has none
        bool (*isObeyed)(const DEVMODEW& devMode, const PD_MAIN& main);
    };
    static constexpr Policy POLICIES[] = {
        {"Policy Color", 1, "Colour mode", "Black and white", "Colour",
         [](const DEVMODEW& devMode, const PD_MAIN& main) {
             return main.Color.nColorMode == COLORMODE_MONOCHROME && devMode.dmColor == DMCOLOR_MONOCHROME;
         }},
        {"Policy Duplex", 1, "Both sides", "Turn at the long edge", "Off",
         [](const DEVMODEW& devMode, const PD_MAIN& main) {
             const bool bOneSideOnly = devMode.dmMediaType == MEDIA_TRANSPARENCY;
             return bOneSideOnly || (main.DuplexFlags.bDuplex && devMode.dmDuplex != DMDUP_SIMPLEX);
         }},
        {"Policy Tonerlite", 1, "Toner saving", "yes", "no",
         [](const DEVMODEW&, const PD_MAIN& main) { return main.PrintFlags.nTonerlite != 0; }},
        {"Policy Nup", 4, "Pages per sheet", "4", "1", [](const DEVMODEW&, const PD_MAIN& main) { return main.wPagesPerSheet > 1; }},
        {"Policy ForceA4", PAPER_A4, nullptr, nullptr, nullptr,
         [](const DEVMODEW& devMode, const PD_MAIN& main) {
             return main.Chosen.wPrintSize == (devMode.dmPaperSize == PAPER_A3 ? WORD{PAPER_A4} : static_cast<WORD>(devMode.dmPaperSize));
         }},
    };

    static void Enforce(DWORD dwPolicies) {   // one bit each
        for (const Policy& policy : POLICIES)
            SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", policy.szName,
                              dwPolicies >> (&policy - POLICIES) & 1 ? policy.dwValue : 0);
    }
    DeviceMode ReadOwnSettings() const {
        std::optional<DeviceMode> settings;
        UsePrinter([&](PrinterDriver& driver) { settings = driver.GetUserSettings(); });
        return settings.value();
    }
    void ExpectObeyed(DWORD dwPolicies) const {
        TestJob job(COLOUR);
        DeviceMode settings = ReadOwnSettings();
        ASSERT_FALSE(job.Create(settings.Get()).empty());
        ASSERT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        for (const Policy& policy : POLICIES) {
            const bool bInForce = dwPolicies >> (&policy - POLICIES) & 1;
            EXPECT_TRUE(!bInForce || policy.isObeyed(*job.GetPrinter().GetDevModeW(), *job.GetPrinter().GetMainPrivateData()))
                << policy.szName;
        }
    }

    using Choice = std::function<void()>;
    // When they are lifted, all is as if they had never been in force.
    void ExpectNothingLeft(DWORD dwPolicies, const std::vector<Choice>& before, const std::vector<Choice>& meanwhile,
                           const std::string& name) const {
        const StoredValues start = StoredValues::ReadAll();
        const auto choose = [&](DWORD dwInForce) {
            start.Restore();
            for (const Choice& choice : before) choice();
            Enforce(dwInForce);
            for (const Choice& choice : meanwhile) choice();
            ExpectObeyed(dwInForce);
            Enforce(0);
            return ReadOwnSettings();
        };
        DeviceMode expected = choose(0), chosen = choose(dwPolicies);
        start.Restore();
        const BYTE *const pExpected = reinterpret_cast<BYTE*>(expected.Get()), *const pChosen = reinterpret_cast<BYTE*>(chosen.Get());
        ASSERT_EQ(expected.Size(), chosen.Size());
        const auto [pDifferent, pOther] = std::mismatch(pExpected, pExpected + expected.Size(), pChosen);
        EXPECT_EQ(pDifferent - pExpected, expected.Size())
            << name << ", policies " << dwPolicies << ": " << int{*pDifferent} << " became " << int{*pOther};
    }

    static void MakePoster(DEVMODEW& devMode) {
        FindBlock<PD_MAIN>(&devMode)->PrintFlags.bPoster = 1;
        FindBlock<PD_PRINTFORMAT>(&devMode)->dwPosterLayout = 2 << 16 | 2;
        FindBlock<PD_PRINTFORMAT>(&devMode)->dwSheetsPerPage = 4;
    }
    // Ways to choose something that doesn't conflict with a policy; programs may choose whatever they like.
    std::vector<Choice> PickChoices(std::mt19937& random, bool bSheet) const {
        static constexpr std::pair<const char*, const char*> CONTROLS[] = {{"Copies", "3"},
                                                                           {"Copies", "1"},
                                                                           {"Orientation", "Landscape"},
                                                                           {"Orientation", "Portrait"},
                                                                           {"Paper source", "Cassette 2"},
                                                                           {"Paper size", "Letter"},
                                                                           {"Paper size", "A4"},
                                                                           {"Staples", "Two staples"},
                                                                           {"Staples", "Off"},
                                                                           {"Media type", "Transparency"},
                                                                           {"Media type", "Plain"},
                                                                           {"Pages per sheet", "2"},
                                                                           {nullptr, nullptr}};
        static constexpr void (*CHANGES[])(DEVMODEW&) = {
            [](DEVMODEW& devMode) { devMode.dmColor = DMCOLOR_MONOCHROME; },
            [](DEVMODEW& devMode) { devMode.dmColor = DMCOLOR_COLOR; },
            [](DEVMODEW& devMode) { devMode.dmDuplex = DMDUP_SIMPLEX; },
            [](DEVMODEW& devMode) { devMode.dmDuplex = DMDUP_HORIZONTAL; },
            [](DEVMODEW& devMode) { devMode.dmPaperSize = PAPER_A3; },
            [](DEVMODEW& devMode) { devMode.dmPaperSize = PAPER_A4; },
            [](DEVMODEW& devMode) { SetPagesPerSheet(*FindBlock<PD_MAIN>(&devMode), 1); },
            [](DEVMODEW& devMode) { SetPagesPerSheet(*FindBlock<PD_MAIN>(&devMode), 2); },
            MakePoster,
        };
        std::vector<Choice> choices;
        for (int n = 0; n < 3; ++n) {
            const auto& [szControl, szValue] = CONTROLS[random() % std::size(CONTROLS)];
            const auto change = CHANGES[random() % std::size(CHANGES)];
            if (bSheet && random() % 2)
                choices.push_back([=, this] { ChangeInSheet(Sheet::Preferences, szControl, szValue); });
            else
                choices.push_back([=, this] { ChangeOwnSettings(change); });
        }
        return choices;
    }
};

TEST_F(Policies, LeaveWhatWasChosenBeforeAndMeanwhile) {
    std::mt19937 random(28);
    for (int nRound = 0; nRound < 6; ++nRound) {
        const DWORD dwPolicies = 1 + random() % 31;
        const std::vector<Choice> before = PickChoices(random, false), meanwhile = PickChoices(random, true);
        ExpectNothingLeft(dwPolicies, before, meanwhile, "round " + std::to_string(nRound));
    }
}

// What couldn't be forced on the stored settings is forced while the sheet is open, as soon as it goes with the others.
TEST_F(Policies, AreNobodysChoiceWhenTheyBecomePossibleInTheSheet) {
    constexpr DWORD COLOR = 1, DUPLEX = 1 << 1, NUP = 1 << 3;
    const struct {
        const char* szName;
        DWORD dwPolicies;
        void (*store)(DEVMODEW&);
        std::vector<SheetChoice> choices;
    } CASES[] = {
        {"transparency", DUPLEX, [](DEVMODEW& devMode) { devMode.dmMediaType = MEDIA_TRANSPARENCY; }, {{"Media type", "Plain"}}},
        {"envelope", DUPLEX, [](DEVMODEW& devMode) { devMode.dmPaperSize = PAPER_DL_ENVELOPE; }, {{"Paper size", "A4"}}},
        {"own short edge",
         DUPLEX,
         [](DEVMODEW& devMode) { devMode.dmPaperSize = PAPER_DL_ENVELOPE; },
         {{"Paper size", "A4"}, {"Both sides", "Turn at the short edge"}}},
        {"passed over",
         DUPLEX,
         [](DEVMODEW& devMode) { devMode.dmMediaType = MEDIA_PLAIN; },
         {{"Paper size", "Envelope DL"}, {"Paper size", "A5"}, {"Media type", "Transparency"}, {"Media type", "Bond"}}},
        {"poster",
         DUPLEX,
         [](DEVMODEW& devMode) {
             devMode.dmMediaType = MEDIA_TRANSPARENCY;
             MakePoster(devMode);
         },
         {{"Media type", "Plain"}}},
        {"booklet",
         NUP,
         [](DEVMODEW& devMode) {
             FindBlock<PD_MAIN>(&devMode)->Booklet.bBooklet = 1;
             SetPagesPerSheet(*FindBlock<PD_MAIN>(&devMode), 2);
         },
         {{"Media type", "Transparency"}, {"Media type", "Plain"}}},
        {"own short edge of a booklet",
         DUPLEX,
         [](DEVMODEW& devMode) {
             FindBlock<PD_MAIN>(&devMode)->Booklet.bBooklet = 1;
             SetPagesPerSheet(*FindBlock<PD_MAIN>(&devMode), 2);
         },
         {{"Both sides", "Turn at the short edge"}}},
        {"own pages per sheet", NUP, [](DEVMODEW&) {}, {{"Pages per sheet", "2"}}},   // which turn the sheet
        {"own end of a booklet", COLOR, [](DEVMODEW& devMode) { BeginBooklet(*FindBlock<PD_MAIN>(&devMode)); }, {{"Pages per sheet", "1"}}},
    };
    for (const auto& test : CASES)
        ExpectNothingLeft(test.dwPolicies, {[&] { ChangeOwnSettings(test.store); }},
                          {[&] { ChangeInSheet(Sheet::Preferences, test.choices); }}, test.szName);
}

TEST_F(Policies, ForceBothSidesAtTheEdgeThatWasChosenLast) {
    for (const SHORT nDuplex : {DMDUP_HORIZONTAL, DMDUP_SIMPLEX}) ChangeOwnSettings([=](DEVMODEW& devMode) { devMode.dmDuplex = nDuplex; });
    Enforce(1 << 1);
    ChangeInSheet(Sheet::Preferences, "Both sides", "Turn at the short edge");
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create(ReadOwnSettings().Get()).empty());
    ASSERT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(job.GetPrinter().GetDevModeW()->dmDuplex, DMDUP_HORIZONTAL);
}

// A booklet that is stapled in the fold may have more than two pages on a side.
TEST_F(Policies, ForcedPagesPerSheetLeaveStapledBooklets) {
    constexpr WORD FOLDING_UNIT = 4;
    Enforce(1 << 3);
    for (const WORD wPages : {1, 2, 4}) {
        ChangeOwnSettings([=](DEVMODEW& devMode) {
            PD_MAIN& main = *FindBlock<PD_MAIN>(&devMode);
            SwitchStaples(main, STAPLE_SADDLE);
            SetPagesPerSheet(main, wPages);
        });
        TestJob job(COLOUR);
        ASSERT_FALSE(job.Create(ReadOwnSettings().Get()).empty());
        ASSERT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        const PD_MAIN& main = *job.GetPrinter().GetMainPrivateData();
        EXPECT_TRUE(IsBookletMade(main) && IsStapledInFold(main)) << wPages;
        EXPECT_EQ(main.wPagesPerSheet, std::max<WORD>(wPages, 2));
        EXPECT_EQ(main.wOutputBinIndex, FOLDING_UNIT) << wPages;
    }
}

TEST_F(Policies, AreAllThatTheSheetOffers) {
    for (const Policy& policy : POLICIES) {
        if (!policy.szControl) continue;
        SCOPED_TRACE(policy.szName);
        Enforce(1u << (&policy - POLICIES));
        bool bShown = false;
        host::OnSheet([&](HWND hwndSheet) {
            SheetPerson person(hwndSheet);
            EXPECT_EQ(person.Read(policy.szControl), policy.szForced);
            EXPECT_THROW(person.Set(policy.szControl, policy.szOther), std::runtime_error);
            EXPECT_EQ(person.Read(policy.szControl), policy.szForced);
            bShown = true;
            host::Click(hwndSheet, IDOK);
        });
        UsePrinter([&](PrinterDriver& driver) {
            DeviceMode settings = driver.GetUserSettings(), output = settings;
            constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
            EXPECT_EQ(host::OpenSheet(driver.GetModule().GetHandle(), nullptr, m_printer, settings.Get(), output.Get(), PREFERENCES),
                      CPSUI_OK);
            EXPECT_FALSE(policy.isObeyed(*output, *FindBlock<PD_MAIN>(output.Get()))) << "it counts as chosen";
        });
        EXPECT_TRUE(bShown);
    }
}

TEST_F(Policies, APrintSizeIsForcedOnLargePapersAlone) {
    constexpr DWORD FORCE_A4 = 1 << 4;
    constexpr SHORT PAGES[] = {PAPER_A3, PAPER_LETTER, PAPER_LEGAL, PAPER_A4, PAPER_A3};
    for (const SHORT nStored : {PAPER_A3, PAPER_A4}) {
        Enforce(FORCE_A4);
        ChangeOwnSettings([=](DEVMODEW& devMode) { devMode.dmPaperSize = nStored; });
        ChangeInSheet(Sheet::Preferences);
        for (const DWORD dwInForce : {FORCE_A4, DWORD{0}}) {
            Enforce(dwInForce);
            for (const SHORT nPage : PAGES) {
                SCOPED_TRACE(testing::Message() << nStored << ' ' << nPage << (dwInForce ? " forced" : " lifted"));
                DeviceMode settings = ReadOwnSettings();
                settings->dmPaperSize = nPage;
                TestJob job(COLOUR);
                ASSERT_FALSE(job.Create(settings.Get()).empty());
                ASSERT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
                const bool bReduced = dwInForce && nPage == PAPER_A3;
                EXPECT_EQ(job.GetPrinter().GetMainPrivateData()->Chosen.wPrintSize, bReduced ? SHORT{PAPER_A4} : nPage);
            }
        }
    }
}

// A program starts one document after the other in its device context.
TEST_F(Policies, HoldForTheDocumentsThatStartUnderThem) {
    ChangeOwnSettings([](DEVMODEW& devMode) { devMode.dmPaperSize = PAPER_A3; });
    for (const Policy& policy : POLICIES) {
        SCOPED_TRACE(policy.szName);
        DeviceMode settings = ReadOwnSettings();
        TestJob job(COLOUR);
        ASSERT_FALSE(job.Create(settings.Get()).empty());
        for (const bool bInForce : {false, true, false}) {
            Enforce(bInForce ? 1u << (&policy - POLICIES) : 0);
            ASSERT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
            EXPECT_EQ(policy.isObeyed(*job.GetPrinter().GetDevModeW(), *job.GetPrinter().GetMainPrivateData()), bInForce);
            job.Tell(DOCUMENTEVENT_ENDDOCPOST);
        }
    }
}

TEST_F(Policies, LeaveNothingToTheNextDocument) {
    const auto print = [](TestJob& job) {
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        job.Tell(DOCUMENTEVENT_ENDDOCPOST);
        job.GetPrinter().GetDestMediaSize();   // notes the paper's measures in the settings
        return CopyDevMode(job.GetPrinter().GetDevModeW());
    };
    const StoredValues start = StoredValues::ReadAll();
    std::mt19937 random(29);
    for (int nRound = 0; nRound < 15; ++nRound) {
        start.Restore();
        for (const Choice& choice : PickChoices(random, false)) choice();
        TestJob used(COLOUR), fresh(COLOUR);
        for (TestJob* const pJob : {&used, &fresh}) ASSERT_FALSE(pJob->Create(ReadOwnSettings().Get()).empty());
        Enforce(random() % 32);
        print(used);
        Enforce(random() % 2 ? random() % 32 : 0);
        EXPECT_TRUE(print(used) == print(fresh)) << nRound;
    }
}

// ---- print management -----------------------------------------------------------------------------------------------------------------

class ManagedPolicies : public Policies {
protected:
    static constexpr WCHAR USER[] = u"anna", PASSWORD[] = u"s3cret";
    static constexpr char SERVER_POLICIES[] = "SOFTWARE\\Velmora\\Print Server\\Policies", MONOCHROME[] = "2";

    void SetUp() override {
        Policies::SetUp();
        SetRegistryText(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Users", "anna", "s3cret");
        constexpr char PRINT_SIZE[] = "5", MAY_GO_ON_WITHOUT[] = "31", FOR_HOURS[] = "32";
        for (const char* szPolicy : {MONOCHROME, MAY_GO_ON_WITHOUT, FOR_HOURS})
            SetRegistryNumber(HKEY_LOCAL_MACHINE, SERVER_POLICIES, szPolicy, 1);
        SetRegistryNumber(HKEY_LOCAL_MACHINE, SERVER_POLICIES, PRINT_SIZE, PAPER_A4);
        const PrinterData pPrinter = Open();
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        setup.bPolicyManagerInstalled = setup.bPolicyManagerOn = 1;
        setup.bPolicyNotify = 0;
        std::memcpy(&setup.wszPolicyManagerUser, USER, sizeof USER);
        std::memcpy(&setup.wszPolicyManagerPassword, PASSWORD, sizeof PASSWORD);
        ASSERT_TRUE(pPrinter->SavePrinterSetup());
    }
    // The server is away, and its client asks for the login that it knows.
    void GoOffline() const {
        Open()->DeleteKey(HKEY_LOCAL_MACHINE, SERVER_POLICIES);
        const char szOwn[] = "SOFTWARE\\Velmora Drun\\Sample Colour\\PolicyManager";
        SetRegistryText(HKEY_CURRENT_USER, szOwn, "QzQvpmIDInput_Temp", "anna");
        SetRegistryText(HKEY_CURRENT_USER, szOwn, "QzQvpmPassInput_Temp", "s3cret");
    }
    static bool HasSecret(DeviceMode& settings) {
        const BYTE* const pSettings = reinterpret_cast<BYTE*>(settings.Get());
        const auto holds = [&](const auto& text, SIZE_T cbText) {
            const BYTE* const pText = reinterpret_cast<const BYTE*>(&text);
            return std::search(pSettings, pSettings + settings.Size(), pText, pText + cbText) != pSettings + settings.Size();
        };
        return holds(PASSWORD, sizeof PASSWORD - sizeof(WCHAR)) || holds("s3cret", 6) || holds(USER, sizeof USER - sizeof(WCHAR));
    }
};

TEST_F(ManagedPolicies, StayWithWhoConfirmedThemButNotTheirPrintSizeAndNoLogin) {
    ChangeOwnSettings([](DEVMODEW& devMode) {
        devMode.dmPaperSize = PAPER_A3;
        devMode.dmColor = DMCOLOR_COLOR;
    });
    for (const char* szCopies : {"2", "3"}) {
        SCOPED_TRACE(szCopies);
        ChangeInSheet(Sheet::Preferences, "Copies", szCopies);
        DeviceMode settings = ReadOwnSettings();
        const PD_MAIN& main = *FindBlock<PD_MAIN>(settings.Get());
        EXPECT_EQ(settings->dmCopies, *szCopies - '0');
        EXPECT_EQ(main.Color.nColorMode, COLORMODE_MONOCHROME);
        EXPECT_EQ(settings->dmPaperSize, PAPER_A3);
        EXPECT_EQ(main.wPrintSizeIndex, main.wPaperSizeIndex);
        EXPECT_FALSE(HasSecret(settings));
        GoOffline();
    }
}

// It is seen there, too, and so isn't asked about again.
TEST_F(ManagedPolicies, AreConfirmedWhenTheyBecomePossibleInTheSheet) {
    constexpr char DUPLEX[] = "4";
    SetRegistryNumber(HKEY_LOCAL_MACHINE, SERVER_POLICIES, DUPLEX, 1);
    ChangeOwnSettings([](DEVMODEW& devMode) { devMode.dmMediaType = MEDIA_TRANSPARENCY; });
    ChangeInSheet(Sheet::Preferences, "Media type", "Plain");
    DeviceMode settings = ReadOwnSettings();
    EXPECT_EQ(settings->dmMediaType, DWORD{MEDIA_PLAIN});
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create(settings.Get()).empty());
    host::TakeMessages();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(host::TakeMessages().empty());
    EXPECT_EQ(job.GetPrinter().GetDevModeW()->dmDuplex, DMDUP_VERTICAL);
}

TEST_F(ManagedPolicies, AskOnlyWhoHasNotConfirmedThem) {
    for (const bool bConfirmed : {false, true}) {
        if (bConfirmed) ChangeInSheet(Sheet::Preferences);
        DeviceMode settings = ReadOwnSettings();
        TestJob job(COLOUR);
        ASSERT_FALSE(job.Create(settings.Get()).empty());
        host::TakeMessages();
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        EXPECT_EQ(host::TakeMessages().empty(), bConfirmed);
    }
}

TEST_F(ManagedPolicies, TellOnlyWhatTheyChangeInThisDocument) {
    ChangeOwnSettings([](DEVMODEW& devMode) { devMode.dmColor = DMCOLOR_COLOR; });
    DeviceMode settings = ReadOwnSettings();
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create(settings.Get()).empty());
    for (const bool bForced : {true, true, false}) {
        SetRegistryNumber(HKEY_LOCAL_MACHINE, SERVER_POLICIES, MONOCHROME, bForced);
        host::TakeMessages();
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        EXPECT_EQ(host::TakeMessages().empty(), !bForced);
        job.Tell(DOCUMENTEVENT_ENDDOCPOST);
    }
}

// The renderer answers with what it was told last.
TEST_F(ManagedPolicies, DoNotOutliveAJobThatIsStopped) {
    ChangeOwnSettings([](DEVMODEW& devMode) { devMode.dmColor = DMCOLOR_COLOR; });
    DeviceMode settings = ReadOwnSettings();
    host::Bytes told;
    host::SetRenderer([&](HDC, int nEscape, std::span<const BYTE> in, std::span<BYTE> out) {
        if (nEscape == QZ_QVPM_SET_ESC) told.assign(in.begin(), in.end());
        if (nEscape != QZ_QVPM_GET_ESC || told.empty()) return 0;
        std::ranges::copy(told, out.begin());
        return 1;
    });
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create(settings.Get()).empty());
    PRINTER_SETUP& setup = *job.GetRecord().setup;
    setup.bPdlID = PDL_XPS;
    setup.SaveFlags.bSaveToFile = 1;
    SetSaveStamp(setup, ~0ull);
    host::OnSaveAs([](const host::Text&) { return host::Text(); });   // after the login
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_FAILURE);

    SetRegistryNumber(HKEY_LOCAL_MACHINE, SERVER_POLICIES, MONOCHROME, 0);
    std::vector<BYTE> reset = job.Reset(settings.Get());
    ASSERT_FALSE(reset.empty());
    EXPECT_EQ(MainOf(job.GetPrinter(), reset).Color.nColorMode, COLORMODE_FULL);
    EXPECT_FALSE(MainOf(job.GetPrinter(), reset).Qvpm.wszUsernameQvpm[0]);
}

// Programs may bring no settings, or those of another driver.
TEST_F(ManagedPolicies, HoldWhateverAProgramBrings) {
    DeviceMode foreign(sizeof(DEVMODEW));
    foreign->dmSpecVersion = DM_SPECVERSION;
    foreign->dmSize = sizeof(DEVMODEW);
    for (DEVMODEW* const pGiven : {static_cast<DEVMODEW*>(nullptr), foreign.Get()}) {
        std::string shown;
        host::OnSheet([&](HWND hwndSheet) {
            shown = SheetPerson(hwndSheet).Read("Colour mode");
            host::Click(hwndSheet, IDCANCEL);
        });
        UsePrinter([&](PrinterDriver& driver) {
            DeviceMode output = driver.GetUserSettings();
            host::OpenSheet(driver.GetModule().GetHandle(), nullptr, m_printer, pGiven, output.Get(),
                            DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT);
        });
        EXPECT_EQ(shown, "Black and white");
    }
}

}   // namespace
