/*
 * Checks how the modules that extend a driver are registered with a printer, loaded, asked for
 * languages and renewed when the driver changes. Registrations are numbered values in several
 * lists; the tests create them through the printer object, then read them back from the store. The
 * first fixture copies test modules into the driver folder and covers administrators, users who
 * may only print, and badly behaved modules. The second starts from a printer with a disabled
 * plug-in and covers upgrades, including those during which the spooler fails. A log written by
 * the simulated system shows which calls reached a module.
 */
#include <cstring>
#include <fstream>
#include "api/ModelIds.h"
#include "api/ModuleExports.h"
#include "common/FileVersion.h"
#include "tests/Folders.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PrinterModules : public PrinterTest {
protected:
    using Names = std::vector<std::string>;

    static host::Text InFolder(const host::Text& name) { return DRIVER_FOLDER + name; }

    // The copy throws if a file of that name is already in the driver folder, so each name can be
    // installed once per test. With szSource the module gets another name than its original.
    static void Install(const char* szFile, const char* szSource = nullptr) {
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/" + std::string(szSource ? szSource : szFile),
                                   PlatformPath(InFolder(Utf16FromUtf8(szFile))));
    }
    // The flags carry the language number of a PDL module as well as the state bits, so callers
    // combine the two. Unset fields are zero, and the names must fit the entry's fixed arrays.
    static MODULE_REG_ENTRY MakeEntry(const char* szFile, const char* szClass, DWORD dwFlags = MODULE_FLAG_ENABLED | MODULE_FLAG_STANDARD) {
        MODULE_REG_ENTRY entry = {};
        entry.dwSize = sizeof entry;
        entry.dwFlags = dwFlags;
        std::strcpy(entry.szCoreFileName, szFile);
        std::strcpy(entry.szModuleFileName, szFile);
        std::strcpy(entry.szControlSetClassName, szClass);
        return entry;
    }
    // Counts from 1 and stops at the first empty value: what stands behind a gap is not seen, and
    // emptying a value is as good as removing it.
    static Names GetRegistered(const char* szList, const std::string& printerKey = "Sample Colour") {
        Names names;
        for (int n = 1;; ++n) {
            const host::Bytes value = ReadValue(GetModuleValueName(szList, n), printerKey);
            if (value.empty()) return names;
            names.push_back(reinterpret_cast<const MODULE_REG_ENTRY*>(value.data())->szCoreFileName);
        }
    }
    static bool Logged(const std::vector<host::Text>& log, std::u16string_view text) {
        return std::ranges::any_of(log, [&](const host::Text& line) { return line.find(text) != line.npos; });
    }
    // Of a driver whose files hold no modules beside its own.
    static constexpr char16_t PLAIN[] = u"Plain";
    static void AddPlainPrinter() {
        host::AddDriver({.name = PLAIN,
                         .driverFile = u"QVUU60_X.dll",
                         .dataFile = u"SMPC1412.XML",
                         .configFile = u"QVUU60_X.dll",
                         .dependentFiles = {}});
        host::AddQueue({.name = PLAIN, .driver = PLAIN, .port = PORT, .server = u""});
    }
};

TEST_F(PrinterModules, AreRegisteredWhenTheyAreFirstNeeded) {
    const PrinterData pPrinter = Open();
    EXPECT_TRUE(pPrinter->LoadControlSets());
    EXPECT_EQ(GetRegistered(FEATURE_SET_LIST), Names({"QVFs60_X.dll"}));
    EXPECT_FALSE(GetRegistered(PDL_LIST).empty());
    // File names are compared without regard to case.
    EXPECT_TRUE(pPrinter->IsModuleRegisteredW(u"qvfs60_x.DLL"));
    EXPECT_TRUE(pPrinter->IsModuleRegistered("QVPd60_X.dll"));
    EXPECT_FALSE(pPrinter->IsModuleRegistered("QVWM60_X.dll"));
    // The registration itself is left in place; the answer also depends on the file.
    DeleteFileW(InFolder(u"QVFs60_X.dll").c_str());
    EXPECT_FALSE(pPrinter->IsModuleRegistered("QVFs60_X.dll")) << "its file is gone";
}

TEST_F(PrinterModules, AreNotNeededToUseAPrinter) {
    AddPlainPrinter();
    const PrinterData pPrinter = Open(PLAIN);
    EXPECT_TRUE(pPrinter->LoadControlSets());
    EXPECT_EQ(GetRegistered(FEATURE_SET_LIST, "Plain"), Names());
    // 99 can't be the number of an entry here, so it shows that a language without a registered
    // module leaves the variable untouched.
    BYTE bEntry = 99;
    EXPECT_EQ(pPrinter->GetDefaultPDL(&bEntry), PDL_XPS);
    EXPECT_EQ(bEntry, 99);
    EXPECT_EQ(pPrinter->GetPDLIndex(PDL_PCLXL), 0u);
}

TEST_F(PrinterModules, StayUnregisteredForAUserWhoMayOnlyPrint) {
    // Rights are taken away before the printer is opened, as they count from then on.
    BecomeClient();
    const PrinterData pPrinter = Open(COLOUR, FALSE);
    EXPECT_TRUE(pPrinter->LoadControlSets());
    EXPECT_EQ(GetRegistered(FEATURE_SET_LIST), Names());
}

// The same ones in the same places as an administrator's, until there are any.
TEST_F(PrinterModules, ServeAUserWhoMayNotRegisterThem) {
    // Turns each entry into a string of its raw bytes, so that equal lists have the same contents
    // in the same order, not just the same names.
    const auto getModules = [](CPrinterData& printer) {
        EXPECT_TRUE(printer.GetMainPrivateData());
        std::vector<std::string> modules;
        for (const char* szList : MODULE_LISTS)
            for (const MODULE_REG_ENTRY& entry : printer.GetModuleMgr()->ReadModuleList(szList))
                modules.push_back(std::string(reinterpret_cast<const char*>(&entry), sizeof entry));
        return modules;
    };
    for (const WCHAR* szPrinter : {COLOUR, MONO, CONNECTION}) {
        // BecomeClient changes these shared settings, so a copy is kept for going back to the
        // administrator's rights.
        const host::System administrator = host::Settings();
        BecomeClient();
        const PrinterData pOfClient = Open(szPrinter);
        const auto ofClient = getModules(*pOfClient);
        const BYTE bLanguage = pOfClient->GetPrinterSetup()->bPdlID;
        const auto settings = CopyDevMode(pOfClient->GetDevModeW());
        MODULE_REG_ENTRY own = MakeEntry("Own.dll", "");
        EXPECT_FALSE(pOfClient->SetModuleRegistryEntry("FeatureSet2", &own)) << "this one belongs to nobody but the printer";
        // Empties the log so that what follows is from the second opening alone.
        host::TakeLog();
        EXPECT_EQ(getModules(*Open(szPrinter)), ofClient);
        EXPECT_FALSE(Logged(host::TakeLog(), u"GetModuleAttr")) << "they are asked once in a program";

        host::Settings() = administrator;
        const PrinterData pPrinter = Open(szPrinter);
        // The list that the client worked out for itself must match what an administrator gets,
        // byte for byte.
        EXPECT_EQ(getModules(*pPrinter), ofClient);
        EXPECT_EQ(pPrinter->GetPrinterSetup()->bPdlID, bLanguage);
        EXPECT_TRUE(pPrinter->SetModuleRegistryEntry("FeatureSet2", &own));
        BecomeClient();
        // The client now sees the entry that the administrator added, so registered modules take
        // the place of its own list.
        EXPECT_EQ(getModules(*Open(szPrinter)).size(), ofClient.size() + 1);
        EXPECT_TRUE(CopyDevMode(Open(szPrinter)->GetDevModeW()) == settings);
        host::Settings() = administrator;
    }
}

// As on a server, or where somebody has removed the driver's own module.
TEST_F(PrinterModules, ServeAnAdministratorWhosePrinterHasOnlyASetup) {
    for (const auto& [szPrinter, key] :
         {std::pair<const WCHAR*, std::string>{CONNECTION, ",,server,Sample Remote"}, {COLOUR, "Sample Colour"}}) {
        // Asking for the device mode sets the printer up; afterwards the lists are emptied, which
        // leaves the setup without modules.
        Open(szPrinter)->GetDevModeW();
        for (const char* szList : MODULE_LISTS)
            for (SIZE_T nNumber = GetRegistered(szList, key).size(); nNumber > 0; --nNumber)
                WriteValue(GetModuleValueName(szList, nNumber), {}, REG_BINARY, key);
        ASSERT_EQ(GetRegistered(FEATURE_SET_LIST, key), Names());
        // This request alone has to bring the modules back, and they must reach the store under
        // the printer's key.
        EXPECT_TRUE(Open(szPrinter)->GetMainPrivateData()) << key;
        EXPECT_EQ(GetRegistered(FEATURE_SET_LIST, key), Names({"QVFs60_X.dll"})) << key;
    }
}

TEST_F(PrinterModules, ServeSuchAUserAsTheDriverHasThem) {
    BecomeClient();
    // Opens the printer anew on each call, so that no state of an earlier object answers.
    const auto speaks = [](WORD wPDL) {
        const PrinterData pPrinter = Open();
        pPrinter->GetDevModeW();
        return pPrinter->GetPDLIndex(wPDL) != 0;
    };
    EXPECT_TRUE(speaks(PDL_PCL5C));
    // The other model lacks PCL5C. A list kept by the program for the first description must not
    // be used for the second.
    std::filesystem::copy_file(PlatformPath(InFolder(u"SMPM1120.XML")), PlatformPath(InFolder(u"SMPC1412.XML")),
                               std::filesystem::copy_options::overwrite_existing);
    EXPECT_FALSE(speaks(PDL_PCL5C));
}

TEST_F(PrinterModules, DoNoHarmWhateverTheirManners) {
    const PrinterData pPrinter = Open();
    // The driver's own module takes FeatureSet1, so the loop below starts with FeatureSet2.
    ASSERT_TRUE(pPrinter->InstallStdModules());
    for (const char* szFile : {"CallingBack.dll", "TooNew.dll", "Throwing.dll", "PlugIn.dll"}) Install(szFile);
    std::ofstream(PlatformPath(InFolder(u"Text.dll"))) << "not a module";
    int nNumber = 1;
    for (const char* szFile : {"TooNew.dll", "Throwing.dll", "Text.dll", "CallingBack.dll", "PlugIn.dll"}) {
        // Entries are written directly instead of through AddModule, so that even a text file and
        // a module that is too new end up in the list.
        const MODULE_REG_ENTRY entry = MakeEntry(szFile, "CallingBack");
        EXPECT_TRUE(pPrinter->SetModuleRegistryEntry(GetModuleValueName(FEATURE_SET_LIST, ++nNumber).c_str(), &entry));
    }
    host::TakeLog();
    // These four calls provoke the occasions looked for in the log. The modules' own deletion must
    // be logged, too, although pPrinter still exists when the log is taken.
    EXPECT_TRUE(pPrinter->GetDevModeW());
    EXPECT_TRUE(pPrinter->VerifyPrivateDevModeData());
    pPrinter->DevModeChanged();
    pPrinter->VerifyPrinterSetup();
    const std::vector<host::Text> log = host::TakeLog();
    for (const char16_t* szOccasion : {u"given the printer", u"verify data", u"changed", u"deleted", u"plug-in deleted"})
        EXPECT_TRUE(Logged(log, szOccasion)) << Utf8FromUtf16(szOccasion);
    // The driver's own block must have come through whatever the modules did.
    EXPECT_TRUE(pPrinter->GetPrivateBlock(PD_ID_MAIN, 0));
}

TEST_F(PrinterModules, MayBePlugInsWithoutSettings) {
    const PrinterData pPrinter = Open();
    ASSERT_TRUE(pPrinter->InstallStdModules());
    Install("NoBlock.dll");
    ASSERT_EQ(pPrinter->GetModuleMgr()->AddModule(InFolder(u"NoBlock.dll").c_str(), 1), MODULE_DONE);
    // A plug-in that brings no block of its own must not keep the main block from being made.
    EXPECT_TRUE(pPrinter->GetMainPrivateData());
}

TEST_F(PrinterModules, OfferTheModelsLanguages) {
    const PrinterData pPrinter = Open();
    // The first entry has a language but not the enabled bit; the last has a language that the
    // model doesn't name.
    const MODULE_REG_ENTRY off = MakeEntry("a.dll", "", PDL_PCLXL), pcl5 = MakeEntry("b.dll", "", MODULE_FLAG_ENABLED | PDL_PCL5C),
                           unknown = MakeEntry("c.dll", "", MODULE_FLAG_ENABLED | 77);
    pPrinter->SetModuleRegistryEntry("PDL1", &unknown);
    BYTE bEntry = 99;
    EXPECT_EQ(pPrinter->GetDefaultPDL(&bEntry), 77) << "none that the model names: the first one";
    // A fallback language is returned without an entry number, so the variable keeps its value.
    EXPECT_EQ(bEntry, 99);
    pPrinter->SetModuleRegistryEntry("PDL2", &off);
    pPrinter->SetModuleRegistryEntry("PDL3", &pcl5);
    EXPECT_EQ(pPrinter->GetDefaultPDL(&bEntry), PDL_PCL5C);
    // The number is that of the value PDL3: entries that are switched off or unknown to the model
    // still count.
    EXPECT_EQ(bEntry, 3);
    EXPECT_EQ(pPrinter->GetPDLIndex(PDL_PCL5C), 3u);
    EXPECT_EQ(pPrinter->GetPDLIndex(PDL_PCLXL), 0u) << "it is switched off";
}

// ---- upgrades -----------------------------------------------------------------------------------------------------------
class UpgradedPrinter : public PrinterModules {
protected:
    void SetUp() override {
        PrinterModules::SetUp();
        // Each test starts with the driver's module as FeatureSet1 and a disabled plug-in as
        // FeatureSet2. The plug-in is disabled last, so an upgrade that simply registered it
        // afresh would switch it on and be noticed.
        pPrinter = Open();
        pPrinter->InstallStdModules();
        Install("PlugIn.dll");
        ASSERT_EQ(pPrinter->GetModuleMgr()->AddModule(InFolder(u"PlugIn.dll").c_str(), 1), MODULE_DONE);
        ASSERT_EQ(pPrinter->GetModuleMgr()->EnableModule(u"PlugIn.dll", 1, MODULE_DISABLED), MODULE_DONE);
    }
    void TearDown() override {
        // The printer object goes before the base class takes down what it works on.
        pPrinter.reset();
        PrinterModules::TearDown();
    }
    static void ReplaceDriver() { host::SetFileVersion(InFolder(u"QVFs60_X.dll"), 3, 6, 0, 0); }
    // Copies no more than one entry, and a shorter or absent value leaves the rest zero.
    static MODULE_REG_ENTRY ReadEntry(const char* szValueName) {
        MODULE_REG_ENTRY entry = {};
        const host::Bytes value = ReadValue(szValueName);
        std::memcpy(&entry, value.data(), std::min(value.size(), sizeof entry));
        return entry;
    }

    PrinterData pPrinter;
};

TEST_F(UpgradedPrinter, RegistersItsModulesAfresh) {
    ReplaceDriver();
    // Taken before the upgrade, as the upgrade must give back the same list.
    const Names pdls = GetRegistered(PDL_LIST);
    EXPECT_TRUE(pPrinter->UpgradePrinter(FALSE));
    EXPECT_EQ(GetRegistered(FEATURE_SET_LIST), Names({"QVFs60_X.dll", "PlugIn.dll"}));
    EXPECT_EQ(GetRegistered(PDL_LIST), pdls);
    EXPECT_EQ(ReadEntry("FeatureSet1").ullFileVersion, MakeFileVersion(3, 6, 0, 0));
    EXPECT_FALSE(ReadEntry("FeatureSet2").dwFlags & MODULE_FLAG_ENABLED) << "it was switched off";
}

TEST_F(UpgradedPrinter, KeepsPlugInsOfAnyVersion) {
    // The plug-in's version is now higher than that of the driver, and its registration is renewed
    // before the upgrade.
    host::SetFileVersion(InFolder(u"PlugIn.dll"), 9, 0, 0, 0);
    ASSERT_EQ(pPrinter->GetModuleMgr()->AddModule(InFolder(u"PlugIn.dll").c_str(), 1), MODULE_DONE);
    ReplaceDriver();
    EXPECT_TRUE(pPrinter->UpgradePrinter(FALSE));
    EXPECT_EQ(GetRegistered(FEATURE_SET_LIST), Names({"QVFs60_X.dll", "PlugIn.dll"}));
    EXPECT_EQ(ReadEntry("FeatureSet1").ullFileVersion, MakeFileVersion(3, 6, 0, 0));
}

TEST_F(UpgradedPrinter, LosesNothingWhenTheStoreFailsForAMoment) {
    const Names pdls = GetRegistered(PDL_LIST);
    // Kept so that each round can put the old version back and has something to upgrade.
    const MODULE_REG_ENTRY formerCore = ReadEntry("FeatureSet1");
    ReplaceDriver();
    // The failure moves on by one call each round, so it strikes reading and writing at fifty
    // different points.
    for (const char* szFunction : {"SetPrinterDataW", "GetPrinterDataW"})
        for (int nBefore = 0; nBefore < 50; ++nBefore) {
            ASSERT_TRUE(pPrinter->SetModuleRegistryEntry("FeatureSet1", &formerCore));
            WriteValue("QzUpToDate", {});
            host::Fail(szFunction, ERROR_NOT_ENOUGH_MEMORY, nBefore);
            // This attempt may fail, so its result is not looked at; what counts is the state
            // after the next one.
            Open()->UpgradePrinter(FALSE);
            host::Fail(szFunction, 0, 0, 0);
            // A fresh object without failures has to finish the work, whatever the interrupted
            // attempt left behind.
            EXPECT_TRUE(Open()->UpgradePrinter(FALSE));
            ASSERT_EQ(GetRegistered(FEATURE_SET_LIST), Names({"QVFs60_X.dll", "PlugIn.dll"})) << szFunction << nBefore;
            ASSERT_EQ(GetRegistered(PDL_LIST), pdls) << szFunction << nBefore;
            ASSERT_FALSE(ReadEntry("FeatureSet2").dwFlags & MODULE_FLAG_ENABLED) << szFunction << nBefore;
            ASSERT_EQ(ReadEntry("FeatureSet1").ullFileVersion, MakeFileVersion(3, 6, 0, 0)) << szFunction << nBefore;
        }
}

TEST_F(UpgradedPrinter, IsNotRegisteredAnewWhileTheSpoolerDoesNotAnswer) {
    for (const char* szValueName : {"FeatureSet1", "PDL1"}) {   // told apart from new ones
        MODULE_REG_ENTRY entry = ReadEntry(szValueName);
        // A fresh registration would not contain this text, so it would show as a difference from
        // the bytes saved below.
        std::strcpy(entry.szModuleClassName, "Registered before");
        ASSERT_TRUE(pPrinter->SetModuleRegistryEntry(szValueName, &entry));
    }
    const host::Bytes core = ReadValue("FeatureSet1"), plugIn = ReadValue("FeatureSet2"), pdl = ReadValue("PDL1");
    for (int nBefore = 0; nBefore < 40; ++nBefore) {
        const PrinterData pOther = Open();
        host::Fail("GetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY, nBefore, 12);
        // May fail, but must not take an unanswered question for a missing module and write new
        // entries.
        pOther->LoadControlSets();
        host::Fail("GetPrinterDataW", 0, 0, 0);
        ASSERT_EQ(ReadValue("FeatureSet1"), core) << nBefore;
        ASSERT_EQ(ReadValue("FeatureSet2"), plugIn) << nBefore;
        ASSERT_EQ(ReadValue("PDL1"), pdl) << nBefore;
        // The same object must recover once the spooler answers again.
        EXPECT_TRUE(pOther->LoadControlSets()) << nBefore;
    }
}

TEST_F(UpgradedPrinter, KeepsItsLanguageWhileTheSpoolerDoesNotAnswer) {
    PRINTER_SETUP setup = *pPrinter->GetPrinterSetup();
    // The wanted language must differ from the one that the printer would have anyway, or its loss
    // would go unnoticed.
    ASSERT_NE(setup.bPdlID, PDL_PCL5C);
    setup.bPdlID = PDL_PCL5C;
    // One version back, so that the setup is due for an upgrade.
    setup.dwVersion = PRINTER_SETUP_VERSION - 1;
    const BYTE* pSetup = reinterpret_cast<const BYTE*>(&setup);
    for (int nBefore = 0; nBefore < 40; ++nBefore) {
        // Written anew each round, since the round before may have upgraded it.
        WriteValue("Setup", host::Bytes(pSetup, pSetup + sizeof setup));
        const PrinterData pOther = Open();
        host::Fail("GetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY, nBefore, 12);
        pOther->ZqUpgradePrinterSetup();
        host::Fail("GetPrinterDataW", 0, 0, 0);
        // A new object reads what was really stored, not what pOther holds in memory.
        const PrinterData pNext = Open();
        ASSERT_TRUE(pNext->GetPrinterSetup()) << nBefore;
        ASSERT_EQ(pNext->GetPrinterSetup()->bPdlID, PDL_PCL5C) << nBefore;
    }
}

TEST_F(UpgradedPrinter, KeepsPlugInsThatAreInUse) {
    ReplaceDriver();
    // The handle lives until the end of the test, so the plug-in stays loaded during the upgrade.
    const ModuleHandle inUse(LoadLibraryW(InFolder(u"PlugIn.dll").c_str()));   // so that its bare name loads, too
    EXPECT_TRUE(pPrinter->UpgradePrinter(FALSE));
    EXPECT_EQ(GetRegistered(FEATURE_SET_LIST), Names({"QVFs60_X.dll", "PlugIn.dll"}));
}

TEST_F(UpgradedPrinter, LeavesCurrentRegistrationsAndOtherPeoplesPrinters) {
    const host::Bytes before = ReadValue("FeatureSet2");
    EXPECT_TRUE(pPrinter->UpgradePrinter(FALSE));
    // With the driver unchanged, the value must stay the same down to the last byte.
    EXPECT_EQ(ReadValue("FeatureSet2"), before);

    ReplaceDriver();
    BecomeClient();
    // For a user without the right to upgrade, the call succeeds but leaves the old version
    // registered.
    EXPECT_TRUE(Open(COLOUR, FALSE)->UpgradePrinter(FALSE));
    EXPECT_EQ(ReadEntry("FeatureSet1").ullFileVersion, MakeFileVersion(3, 5, 1, 0));
}

// Only the default for everybody is its server's to upgrade, and some servers never do that.
TEST_F(UpgradedPrinter, WaitsOnceForAServerThatMayBeUpgradingItsDefault) {
    constexpr WORD OLD_VERSION = PD_VERSION - 1, OLD_AREA_SIZE = 9000;
    // Each row is a stored default and whether opening the connection waits for it. Nothing in the
    // loop removes a default again, so the row without one has to come first.
    constexpr struct {
        WORD wVersion, cbArea;
        DWORD dwLevel;   // 8: for everybody, 9: the user's own
        bool bWaits;
    } DEFAULTS[] = {{0, 0, 8, false},   // there is none
                    {PD_VERSION, PD_AREA_SIZE, 8, false},
                    {PD_VERSION + 1, PD_AREA_SIZE, 8, false},
                    {OLD_VERSION, PD_AREA_SIZE, 8, true},
                    {OLD_VERSION, OLD_AREA_SIZE, 8, true},
                    {OLD_VERSION, PD_AREA_SIZE, 9, false},
                    {OLD_VERSION, OLD_AREA_SIZE, 9, false}};
    // Shortens the waiting to a hundredth.
    host::Settings().timeScale = 0.01;
    static ULONGLONG ullDriver = 1;   // on the server; another one each time, for which nobody has waited yet
    MODULE_REG_ENTRY core = ReadEntry("FeatureSet1");
    for (const auto& stored : DEFAULTS) {
        // The number goes up with each row, so no row is taken for a driver that has been waited
        // for.
        core.ullFileVersion = ullDriver++;
        ASSERT_TRUE(Open(CONNECTION)->SetModuleRegistryEntry("FeatureSet1", &core));
        if (stored.wVersion) {
            TestDevModeW devMode({MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN), stored.wVersion)}, stored.cbArea);
            // The structure merely points to the device mode, which must therefore outlive the
            // call.
            PRINTER_INFO_8W info = {devMode.Get()};
            ASSERT_TRUE(Open(CONNECTION)->SetPrinterInfo(stored.dwLevel, &info, 0));
        }
        // The second opening meets the same driver and the same default, but must no longer wait.
        for (const bool bFirst : {true, false}) {
            host::TakeLog();
            const PrinterData pConnection = Open(CONNECTION);
            EXPECT_TRUE(pConnection->GetMainPrivateData());
            EXPECT_TRUE(pConnection->LoadControlSets());
            EXPECT_EQ(Logged(host::TakeLog(), u"Forcing to continue"), bFirst && stored.bWaits)
                << stored.wVersion << ' ' << stored.cbArea << ' ' << stored.dwLevel << ' ' << bFirst;
        }
    }
}

TEST_F(UpgradedPrinter, LosesThePicturesOfItsOldDriverOnly) {
    host::AddDriver({.name = u"Velmora MODEL1 PS",
                     .driverFile = u"QVUU60_X.dll",
                     .dataFile = u"SMPC1412.XML",
                     .configFile = u"QVUU60_X.dll",
                     .dependentFiles = {}});
    host::AddQueue({.name = u"Pictures", .driver = u"Velmora MODEL1 PS", .port = PORT, .server = u""});
    // Two pictures bear the model name from the driver's name, MODEL1; the third differs in the
    // last digit and must survive.
    const char16_t* const PICTURES[] = {u"MODEL1a.bmp", u"MODEL1b.bmp", u"MODEL2.bmp"};
    for (const char16_t* szPicture : PICTURES) std::ofstream(PlatformPath(InFolder(szPicture))) << "picture";
    // Counts the files that are there at the time of the call: three before the removal, one after
    // it.
    const auto count = [&] {
        return std::ranges::count_if(PICTURES, [&](const char16_t* szPicture) { return pPrinter->FileExists(szPicture, DRIVER_FOLDER); });
    };
    Open(MONO)->RemoveBitmap_31();
    EXPECT_EQ(count(), 3) << "its name is too short to tell its pictures";
    Open(u"Pictures")->RemoveBitmap_31();
    EXPECT_EQ(count(), 1);
}

}   // namespace
