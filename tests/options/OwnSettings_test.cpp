// Whatever an administrator has set for himself: what he changes for everybody becomes the same as without it.
#include "api/ModelIds.h"
#include "options/CDriverControl.h"
#include "printerdata/PdlSetting.h"
#include "tests/options/ChangedPrinter.h"

namespace {

class OwnSettings : public ChangedPrinter {
protected:
    static constexpr char16_t ADMINISTRATOR[] = u"user";
    // One way to change what everybody gets. It runs 14 times for each printer, once without own
    // settings and once for each of the 13 rows of PREFERENCES, so it must work again from the
    // same restored values.
    struct Road {
        const char* szName;
        std::function<void()> go;
    };

    // What a printer's default can tell, as the administrator's own preferences.
    void StoreOwn(const std::vector<Option>& options) {
        // The options are the printer's default only for a moment: GetUserSettings picks them up,
        // Restore takes them back, and the copy is then stored as the user's.
        const StoredValues before = StoredValues::ReadAll();
        SetOptions(options);
        std::optional<DeviceMode> own;
        UsePrinter([&](PrinterDriver& driver) { own = driver.GetUserSettings(); });
        before.Restore();
        ASSERT_TRUE(own);
        const PrinterData pPrinter = OpenIfPossible();
        EXPECT_TRUE(ChangePdlSetting(*pPrinter, **own, [](PRINTER_SETUP& setup) {
            setup.bPdlID = PDL_PDF;
            setup.PdfSaveFlags = {};
            setup.bPdfSaveMode = 1;
            // Flipped rather than set, so it differs from what the default told, whichever that
            // was.
            setup.DeviceFlags.bBlankPagePclxl ^= 1;
        }));
        UsePrinter([&](PrinterDriver& driver) { driver.StoreUserSettings(*own); });
        StoreOwnValues(*pPrinter, *FindBlock<PD_PDLSETTING>(own->Get()));
    }
    // Writes straight to the user's registry values and policies, without going through the
    // options. The sizes count the terminator, so the name takes 5 characters of 2 bytes, 10 in
    // all.
    static void StoreOwnValues(CPrinterData& printer, PD_PDLSETTING language) {
        constexpr DWORD ON = 1, GERMAN = 0x407;
        printer.SetUserReg("UserName", u"Anna", REG_SZ, sizeof u"Anna");
        printer.SetUserReg("IsUserSetChange", &ON, REG_DWORD, sizeof ON);
        printer.SetUserReg("UserLangID", &GERMAN, REG_DWORD, sizeof GERMAN);
        printer.SetUserReg("PdlSetting", &language, REG_BINARY, sizeof language);
        for (const char* szPolicy : {"Policy Color", "Policy Duplex", "Policy QuickPrint", "Policy Tonerlite", "Policy Print"})
            SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", szPolicy, 1);
        SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", "Policy Nup", 4);
    }

    Road Set(const char* szName, const std::vector<Option>& options) const {
        // The copies in the lambda are needed: the caller's option list is a temporary that is
        // gone when the road is run.
        return {szName, [=, this] { SetOptions(options); }};
    }

    // The administrator's own values are left out, because a road may well change those; only what
    // remains is compared.
    StoredValues GoAsSeenByOthers(const Road& road) const {
        road.go();
        return StoredValues::ReadAll().Without(ADMINISTRATOR);
    }
    // First each road runs without own settings and its outcome is kept under the same index. Then
    // each runs again with each row of preferences, and the list of differences must be empty.
    void ExpectNothingOfOwn(const std::vector<Road>& roads) {
        const StoredValues before = StoredValues::ReadAll();
        std::vector<StoredValues> expected;
        for (const Road& road : roads) {
            expected.push_back(GoAsSeenByOthers(road));
            before.Restore();
        }
        for (const std::vector<Option>& options : PREFERENCES) {
            StoreOwn(options);
            const StoredValues own = StoredValues::ReadAll();
            for (SIZE_T n = 0; n < roads.size(); ++n) {
                EXPECT_EQ(GoAsSeenByOthers(roads[n]).GetDifferences(expected[n]), std::vector<std::string>())
                    << roads[n].szName << " with option " << options[0].number;
                // The next road starts from the same own settings, not from what this one left
                // behind.
                own.Restore();
            }
            before.Restore();
        }
    }

    // Options that shut each other out stand in different rows: 24 is refused once 23 is 1, and 26
    // conflicts with the poster of 25. The first number of a row names it in failures, so no row
    // may be empty.
    const std::vector<std::vector<Option>> PREFERENCES = {
        {{"1", "8,0,0"}, {"2", "11"}, {"3", "12"}, {"4", "2"}, {"6", "14"}, {"7", "1"}, {"20", "4,1,5"}},
        {{"5", "1"}, {"22", "2"}, {"24", "0.5,0,1"}, {"21", "141"}},
        {{"23", "1"}, {"26", "2"}},
        {{"25", "2,2,3,0,0"}, {"110", "3,2,Draft,1-3"}, {"120", "1,2,Copy,1"}},
        {{"8", "1,0,1"}, {"9", "1,2 5,0,1"}, {"15", "1,2 5"}, {"13", "Arial,2,255,10,2,3,0.2,0.1"}},
        {{"40", "3,1,1,0"}, {"42", "3"}, {"44", "3"}, {"49", "2"}, {"54", "3"}, {"55", "2"}, {"56", "1"}, {"57", "1"}},
        {{"51", "1,1"}, {"52", "2"}, {"53", "2"}, {"58", "1"}, {"10030:2", "1,-2,3,4"}},
        {{"50", "2,0"}, {"41", "10,-20"}},
        {{"61", "29"}, {"63", "1,2,0"}, {"64", "1,2"}, {"65", "1,2"}},
        {{"67", "1,3,1"}, {"70", "2"}},
        {{"80", "2,1,"}, {"81", "2"}, {"83", "Invoice"}, {"84", "0"}, {"130", "1"}, {"131", "1"}, {"3108", "1"}},
        {{"85", "1,12,s3cret"}, {"82", "1"}},
        {{"3111", "1,anna,s3cret"}, {"3130", "1234"}},
    };
};

TEST_F(OwnSettings, StayOutOfWhatIsSavedForEverybody) {
    const std::vector<Road> roads = {
        Set("first option", {{"3000", "3072"}}),
        Set("copies", {{"3", "7"}}),
        Set("locks", {{"3107", "24"}}),
        Set("accounts", {{"3115", "10,Sales"}}),
        Set("login", {{"3100", "2"}}),
        {"setup",
         [&] {
             const PrinterData pPrinter = OpenIfPossible();
             pPrinter->GetPrinterSetup()->JobFlags.bJobAccounting = 1;
             EXPECT_TRUE(pPrinter->SavePrinterSetup());
         }},
        {"properties", [&] { ChangeInSheet(Sheet::Properties); }},
        {"preferences", [&] { ChangeInSheet(Sheet::Preferences); }},
        {"set up", [&] { Tell(PRINTER_EVENT_INITIALIZE); }},
        {"upgrade",
         [&] {
             // The restore after each run brings the present setup back, so it has to be made old
             // every time.
             MakeSetupOld();
             Tell(PRINTER_EVENT_INITIALIZE);
         }},
        {"upgrade by use",
         [&] {
             MakeSetupOld();
             SetOptions({{"3", "7"}});
         }},
    };
    for (const WCHAR* szPrinter : {COLOUR, CONNECTION}) {
        m_printer = szPrinter;
        // Set before the snapshot is taken, so Restore keeps it for all roads.
        SetOptions({{"3102", "6"}});
        ExpectNothingOfOwn(roads);
    }
}

// A program sets it while the sheet is open, for the first time and once more.
TEST_F(OwnSettings, KeepTheOutputThatASheetLeavesAlone) {
    Tell(PRINTER_EVENT_INITIALIZE);
    for (const BYTE bPdlID : {PDL_PDF, PDL_XPS}) {
        // The value differs between the rounds, so the second one has duplex to change back.
        // Saving that change must not bring back the language from before the sheet was opened.
        const bool bTwoSided = bPdlID == PDL_PDF;
        ChangeInSheet(Sheet::Preferences, "Both sides", bTwoSided ? "Turn at the long edge" : "Off", [=, this] {
            ChangeOwnSettings([=, this](DEVMODEW& settings) {
                EXPECT_TRUE(ChangePdlSetting(*OpenIfPossible(), settings, [=](PRINTER_SETUP& setup) { setup.bPdlID = bPdlID; }));
            });
        });
        EXPECT_EQ(OpenIfPossible()->ViewPrinterSetup()->bPdlID, bPdlID);
        EXPECT_EQ(OpenIfPossible()->GetDevModeW()->dmDuplex, bTwoSided ? DMDUP_VERTICAL : DMDUP_SIMPLEX);
    }
}

// OK in the system's own dialogs stores the user's language for everybody, but none that everybody's has replaced since.
TEST_F(OwnSettings, BringBackNoLanguageThatWasReplacedForAll) {
    // 3600 seconds of 10,000,000 units, each of 100 nanoseconds.
    constexpr ULONGLONG HOUR = 36'000'000'000;
    ChangeOwnSettings([this](DEVMODEW& settings) {
        EXPECT_TRUE(ChangePdlSetting(*OpenIfPossible(), settings, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
    });
    // Makes the change for everybody later than the user's own.
    host::Settings().clock += HOUR;
    SetOptions({{"3300", std::to_string(PDL_PCL5C)}});
    // With this program path the caller looks like the system's own dialogs.
    host::Settings().programPath = u"C:\\Windows\\explorer.exe";
    ChangeInSheet(Sheet::Preferences);
    EXPECT_EQ(OpenIfPossible()->ViewPrinterSetup()->bPdlID, PDL_PCL5C);
}

// The renderer goes by the document's settings, and so does a device context that is reset.
TEST_F(OwnSettings, OfADocumentHaveTheLanguageThatAPlugInSets) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    CPrinterData& printer = job.GetPrinter();
    // Made on the job's printer data, so the options act on this document and nothing has to be
    // saved first.
    const auto pControl = CDriverControl::CreateDriverControl(printer.GetPrinterHandle(), &printer);
    ASSERT_TRUE(pControl);
    const auto expect = [&](BYTE bPdlID, DWORD bOptionA) {
        // The first pass looks at the settings as the option left them and ends with a reset to a
        // copy of them; the second looks again afterwards.
        for (const bool bReset : {false, true}) {
            std::vector<BYTE> devMode = CopyDevMode(printer.GetDevModeW());
            const auto* const pLanguage = FindBlock<PD_PDLSETTING>(reinterpret_cast<DEVMODEW*>(devMode.data()));
            ASSERT_TRUE(pLanguage);
            EXPECT_EQ(pLanguage->bPdlID, bPdlID) << bReset;
            EXPECT_EQ(printer.ViewPrinterSetup()->bPdlID, bPdlID) << bReset;
            EXPECT_EQ(printer.ViewPrinterSetup()->DeviceFlags.bPclxlOptionA, bOptionA) << bReset;
            if (!bReset) {
                ASSERT_FALSE(job.Reset(reinterpret_cast<DEVMODEW*>(devMode.data())).empty());
            }
        }
    };
    const DWORD bFormer = printer.ViewPrinterSetup()->DeviceFlags.bPclxlOptionA;
    for (DWORD dwPdlID : {PDL_PCL5C, PDL_PDF, PDL_PCLXL}) {   // the last one is the printer's own
        EXPECT_TRUE(pControl->SetOption(3300, &dwPdlID));
        // A change of language alone must leave the switch as it was.
        expect(static_cast<BYTE>(dwPdlID), bFormer);
    }
    struct {
        PDL_OPTIONS options;
        PDL_SWITCHES switches;
    } value = {{PDL_PCLXL, sizeof(PDL_SWITCHES)}, {!bFormer, 0, 0}};
    // The switch is sent as the opposite of its former value, so a call that does nothing would
    // show.
    EXPECT_TRUE(pControl->SetOption(3302, &value));
    expect(PDL_PCLXL, !bFormer);
}

}   // namespace
