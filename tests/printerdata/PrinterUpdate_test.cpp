/*
 * Disturbs the work that brings a printer's stored values in line with its driver, and checks that
 * a later opening finishes it and keeps the settings. Most tests open the printer once
 * undisturbed, change the driver's files, its model description or the stored values, and open it
 * again, since opening is what starts the update. ReadAll and Restore take and put back a snapshot
 * of the values, so that many points of failure can be tried from the same start. The result to
 * compare with comes from an undisturbed run and has to be taken before the failures begin.
 */
#include "printerdata/PrinterUpdate.h"
#include <algorithm>
#include <cstring>
#include <map>
#include <sstream>
#include "api/ModelIds.h"
#include "common/FileVersion.h"
#include "printerdata/PdlSetting.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PrinterUpdate : public PrinterTest {
protected:
    using Values = std::map<std::string, host::Bytes>;
    using Names = std::vector<std::string>;
    using Registrations = std::vector<std::string>;   // list and module with flags and version; the first one has its place

    // The base class asks this in SetUp, before it copies the modules. With TRUE the layout
    // modules are copied and named by the driver too, which gives an update more registrations
    // that can break off.
    bool PrintsPostersAndWatermarks() const override { return true; }

    // Opens with the rights of the current user, while ReadValue and WriteValue become
    // administrator for the moment. ReadAll and Restore therefore belong in the part of a test
    // that runs as administrator. The caller closes the key.
    static HKEY OpenKey(const std::string& printerKey) {
        HKEY hKey = nullptr;
        const std::string path = "System\\CurrentControlSet\\Control\\Print\\Printers\\" + printerKey + "\\PrinterDriverData";
        EXPECT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, path.c_str(), 0, KEY_ALL_ACCESS, &hKey), ERROR_SUCCESS);
        return hKey;
    }
    static Values ReadAll(const std::string& printerKey) {
        Values values;
        const HKEY hKey = OpenKey(printerKey);
        WCHAR szName[300];
        // RegEnumValueW replaces cchName with the length of the name it found. Without the reset
        // in each round, a longer name after a short one would not fit, and the loop would end
        // early with values missing.
        for (DWORD n = 0, cchName = std::size(szName);
             RegEnumValueW(hKey, n, szName, &cchName, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS;
             ++n, cchName = std::size(szName))
            values[Utf8FromUtf16(szName)] = ReadValue(Utf8FromUtf16(szName), printerKey);
        RegCloseKey(hKey);
        return values;
    }
    static Names GetNames(const std::string& printerKey) {
        Names names;
        for (const auto& [name, data] : ReadAll(printerKey)) names.push_back(name);
        return names;
    }
    static void Restore(const std::string& printerKey, const Values& values) {
        const HKEY hKey = OpenKey(printerKey);
        // Deletes by the names of a finished copy, because deleting during the enumeration would
        // shift the indexes and skip values. Values that came after the snapshot have to go, or
        // they would count as work already done.
        for (const auto& [name, data] : ReadAll(printerKey))
            if (!values.contains(name)) RegDeleteValueW(hKey, Utf16FromUtf8(name).c_str());
        RegCloseKey(hKey);
        // The snapshot holds bytes without their types, so what it brings back is written as
        // REG_BINARY.
        for (const auto& [name, data] : values) WriteValue(name, data, REG_BINARY, printerKey);
    }

    // Turns the module lists into text that can be compared with ==. Flags and version are part of
    // it, so a module that is registered with another state or an old version makes a difference,
    // not just a missing one.
    static Registrations GetRegistered(const std::string& printerKey) {
        Registrations registered;
        for (const char* szList : MODULE_LISTS)
            for (int n = 1;; ++n) {
                const host::Bytes value = ReadValue(GetModuleValueName(szList, n), printerKey);
                // Numbers start at 1 and a list ends at the first value that hasn't the size of an
                // entry. With values 1, 2 and 4 present, the fourth is not seen, so a gap shows up
                // as lost modules.
                if (value.size() != sizeof(MODULE_REG_ENTRY)) break;
                const auto* pEntry = reinterpret_cast<const MODULE_REG_ENTRY*>(value.data());
                registered.push_back((std::ostringstream() << szList << ' ' << pEntry->szCoreFileName << std::hex << ' ' << pEntry->dwFlags
                                                           << ' ' << pEntry->ullFileVersion)
                                         .str());
            }
        // The order behind the first entry may differ between a completed update and an
        // undisturbed one, so it is sorted away. The check for empty is needed because begin() + 1
        // would lie past the end.
        if (!registered.empty()) std::sort(registered.begin() + 1, registered.end());
        return registered;
    }

    void InstallPlugIn(const WCHAR* szPrinter) const {
        const host::Text path = DRIVER_FOLDER + host::Text(u"PlugIn.dll");
        // Both printers share the driver folder, and copy_file fails on a file that exists; the
        // second printer finds it there already.
        if (!std::filesystem::exists(PlatformPath(path)))
            std::filesystem::copy_file(TEST_MODULE_FOLDER + "/PlugIn.dll", PlatformPath(path));
        const PrinterData pPrinter = Open(szPrinter);
        ASSERT_EQ(pPrinter->GetModuleMgr()->AddModule(path.c_str(), 1), MODULE_DONE);
        // Left switched off, so that the update meets a registration that isn't in the state a new
        // one has.
        ASSERT_EQ(pPrinter->GetModuleMgr()->EnableModule(u"PlugIn.dll", 1, MODULE_DISABLED), MODULE_DONE);
    }
    static void UseLanguage(BYTE bPdlID) {
        const PrinterData pPrinter = Open();
        PRINTER_SETUP* pSetup = pPrinter->GetPrinterSetup();
        pSetup->bPdlID = bPdlID;
        // The language is stored twice, as its ID and as its index among the registered ones, and
        // the two have to agree. GetPDLIndex looks the index up for this printer, so it can't be a
        // constant here.
        pSetup->bPdlEntry = static_cast<BYTE>(pPrinter->GetPDLIndex(bPdlID));
        ASSERT_TRUE(pPrinter->SavePrinterSetup());
    }
    static void LoseFirstLanguage() {   // of those that the model prints
        const host::Text path = DRIVER_FOLDER + host::Text(u"SMPC1412.XML");
        std::string description = Content(path);
        const std::string lost = "<Language>PCLXL 3.0</Language>";
        // erase() throws when it is given npos, so a description without this element has to end
        // the helper first.
        ASSERT_NE(description.find(lost), description.npos);
        Put(path, description.erase(description.find(lost), lost.size()));
    }
    static void ReplaceDriver(WORD wVersion) {
        // Changes the version that the two files report, not their content. The number has to
        // differ from the one that the printer has registered, or the next opening finds nothing
        // to update.
        for (const char16_t* szFile : {u"QVFs60_X.dll", u"QVPd60_X.dll"})
            host::SetFileVersion(DRIVER_FOLDER + host::Text(szFile), 3, wVersion, 0, 0);
    }

    // Whichever write is refused, and wherever the program ends: the next one that opens the printer completes it.
    void ExpectCompletion(const WCHAR* szPrinter, const Values& before, const Registrations& whole, auto expectSettings) {
        const std::string key = Utf8FromUtf16(szPrinter);
        // Taken from the printer as it stands now, so the caller must have let an undisturbed
        // update run just before. Names taken from a half-finished printer would make the
        // comparison below worthless.
        const Names names = GetNames(key);
        const auto isDoneDespite = [&](int nWritten, int nTimes) {
            SCOPED_TRACE(key + (nTimes == 1 ? ", refused after " : ", killed after ") + std::to_string(nWritten));
            Restore(key, before);
            // Lets nWritten commits through and then refuses nTimes. One refusal is a write that
            // fails while the program goes on; a million is a program that gets nothing more done,
            // as if it had been killed there.
            host::Fail("Change::Commit", ERROR_DISK_FULL, nWritten, nTimes);
            Open(szPrinter)->GetDevModeW();
            // Asked while the refusal still lasts, so that this opening can't complete the work
            // and hide that it was unfinished.
            const bool bDone = IsUpToDate(*Open(szPrinter));
            host::Fail("Change::Commit", 0, 0, 0);
            Open(szPrinter)->GetDevModeW();
            EXPECT_TRUE(IsUpToDate(*Open(szPrinter)));
            EXPECT_EQ(GetRegistered(key), whole);
            EXPECT_EQ(GetNames(key), names);
            EXPECT_EQ(ReadValue("Setup_Copy", key), ReadValue("Setup", key));
            expectSettings(*Open(szPrinter)->GetPrinterSetup());
            return bDone;
        };
        // Finds out how many commits the update needs by allowing one more in each round. If the
        // eighth is the last one needed, rounds 0 to 7 answer false and round 8 true, so nWrites
        // becomes 8. HasFailure() ends the search when a check has failed, which could otherwise
        // go on without end.
        int nWrites = 0;
        while (!isDoneDespite(nWrites, 1'000'000) && !HasFailure()) ++nWrites;
        // If the refusal hit nothing, round 0 would already be done and the loop below would have
        // no rounds; this keeps the test from passing that way.
        EXPECT_GT(nWrites, 5);
        for (int nWritten = 0; nWritten < nWrites; ++nWritten) isDoneDespite(nWritten, 1);   // some are made good at once
    }
};

TEST_F(PrinterUpdate, AnInstallationThatBreaksOffIsCompleted) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        const std::string key = Utf8FromUtf16(szPrinter);
        // Has to be read before the first opening, which registers the modules and would leave
        // nothing to break off.
        const Values fresh = ReadAll(key);
        Open(szPrinter)->GetDevModeW();
        const auto whole = GetRegistered(key);
        const BYTE bPdlID = Open(szPrinter)->GetPrinterSetup()->bPdlID;
        ExpectCompletion(szPrinter, fresh, whole, [=](const PRINTER_SETUP& setup) { ASSERT_EQ(setup.bPdlID, bPdlID); });
    }
}

// Whichever value the spooler can't read for once while the languages are registered.
TEST_F(PrinterUpdate, ANewPrinterGetsTheLanguageOfItsModel) {
    const std::string key = Utf8FromUtf16(COLOUR);
    const Values fresh = ReadAll(key);
    constexpr int FIRST_READ = 30, LAST_READ = 55;
    for (int nRead = FIRST_READ; nRead <= LAST_READ; ++nRead) {
        // The languages are registered by the first opening, so each of the 26 rounds needs the
        // printer as new. The window counts reads from that opening's start: if the driver comes
        // to read more or less before the languages, FIRST_READ and LAST_READ have to move with
        // it.
        Restore(key, fresh);
        host::Fail("GetPrinterDataW", ERROR_INVALID_HANDLE, nRead);
        Open()->GetDevModeW();
        host::Fail("GetPrinterDataW", 0, 0, 0);
        EXPECT_EQ(Open()->GetPrinterSetup()->bPdlID, PDL_PCLXL) << "after " << nRead;
    }
}

TEST_F(PrinterUpdate, AnUpgradeThatBreaksOffIsCompletedAndLosesNothing) {
    // The second printer needs a higher version. It is first opened after the files have gone to 6
    // and registers that, so a second 6 would be no upgrade for it; it gets 7.
    WORD wVersion = 6;
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        const std::string key = Utf8FromUtf16(szPrinter);
        Open(szPrinter)->GetDevModeW();
        InstallPlugIn(szPrinter);
        host::Bytes stored = ReadValue("Setup", key);
        // 999 marks the setup, to be found again after the upgrade, and the version one below the
        // current makes it an older one. Both are put into the stored bytes directly, so the
        // printer finds them at its next opening.
        reinterpret_cast<PRINTER_SETUP*>(stored.data())->dwMemorySize = 999;
        reinterpret_cast<PRINTER_SETUP*>(stored.data())->dwVersion = PRINTER_SETUP_VERSION - 1;
        WriteValue("Setup", stored, REG_BINARY, key);
        const Values before = ReadAll(key);
        ReplaceDriver(wVersion++);
        Open(szPrinter)->GetDevModeW();
        const auto whole = GetRegistered(key);
        // An upgrade replaces registrations in place and neither adds nor loses one. Those before
        // it are counted from the snapshot, by list name and size, because GetRegistered sees just
        // the present state.
        EXPECT_EQ(whole.size(), std::count_if(before.begin(), before.end(), [](const auto& value) {
                      return std::ranges::any_of(MODULE_LISTS, [&](const char* szList) {
                          return value.first.starts_with(szList) && value.second.size() == sizeof(MODULE_REG_ENTRY);
                      });
                  }));
        ExpectCompletion(szPrinter, before, whole, [](const PRINTER_SETUP& setup) { ASSERT_EQ(setup.dwMemorySize, 999u); });
    }
}

// It was switched off, and so is the module that takes its place.
TEST_F(PrinterUpdate, TheOldWatermarkPlugInIsReplacedWhateverBreaksOff) {
    const std::string key = Utf8FromUtf16(COLOUR);
    RegisterTestModule("QVPLSWMK.dll", "CApiPlugInModule");
    InstallPlugIn(COLOUR);
    ASSERT_EQ(Open()->GetModuleMgr()->EnableModule(u"QVPLSWMK.dll", 1, MODULE_DISABLED), MODULE_DONE);
    {
        const PrinterData pPrinter = Open();
        // Set and saved in a block of its own, so that the settings object is gone before the
        // snapshot is taken. The flag has to survive the exchange of the modules.
        pPrinter->GetPrinterSetup()->DeviceFlags.bSecurityWatermarkModule = 1;
        ASSERT_TRUE(pPrinter->SavePrinterSetup());
    }
    const Values before = ReadAll(key);
    ReplaceDriver(6);
    Open()->GetDevModeW();
    const Registrations whole = GetRegistered(key);
    ExpectCompletion(COLOUR, before, whole, [](const PRINTER_SETUP& setup) { ASSERT_TRUE(setup.DeviceFlags.bSecurityWatermarkModule); });
}

TEST_F(PrinterUpdate, AModuleThatCannotBeLoadedKeepsItsRegistration) {
    const std::string key = Utf8FromUtf16(COLOUR);
    Open()->GetDevModeW();
    const Registrations before = GetRegistered(key);
    const auto file = PlatformPath(DRIVER_FOLDER + host::Text(u"QVPd60_X.dll"));
    const auto whole = std::filesystem::read_symlink(file);
    // The file is a link to the module in the build's folder. Writing without removing it first
    // would go through the link and destroy that module for other tests.
    std::filesystem::remove(file);
    std::ofstream(file) << "half a module";
    DLM_Dispose();   // as in a new process
    DLM_Init();
    host::SetFileVersion(DRIVER_FOLDER + host::Text(u"QVFs60_X.dll"), 3, 6, 0, 0);
    Open()->GetDevModeW();
    EXPECT_EQ(GetRegistered(key).size(), before.size());
    // The registration is kept but the printer doesn't count as up to date, so a later opening
    // tries again. Once the link is back, that opening completes the update without a new
    // DLM_Init().
    EXPECT_FALSE(IsUpToDate(*Open()));
    std::filesystem::remove(file);
    std::filesystem::create_symlink(whole, file);
    Open()->GetDevModeW();
    EXPECT_EQ(GetRegistered(key).size(), before.size());
    EXPECT_TRUE(IsUpToDate(*Open()));
}

TEST_F(PrinterUpdate, ModulesThatTheDriverGetsLaterAreRegistered) {
    // Names just two of the modules, though the others lie in the folder as well. What gets
    // registered follows the driver's own file list, and AddDriver below names the full one under
    // the same driver name.
    host::AddDriver({COLOUR, DRIVER_MODULE, u"SMPC1412.XML", DRIVER_MODULE, {u"QVFs60_X.dll", u"QVPd60_X.dll"}});
    Open()->GetDevModeW();
    const std::string key = Utf8FromUtf16(COLOUR);
    const SIZE_T nAtFirst = GetRegistered(key).size();
    AddDriver(COLOUR, u"SMPC1412.XML", {u"SMPC1412.DAT"});
    Open()->GetDevModeW();
    EXPECT_GT(GetRegistered(key).size(), nAtFirst);
}

TEST_F(PrinterUpdate, AModuleThatCouldNotRegisterForOnceIsNotForgotten) {
    const std::string key = Utf8FromUtf16(COLOUR);
    Open()->GetDevModeW();
    const Values before = ReadAll(key);
    ReplaceDriver(6);
    Open()->GetDevModeW();
    const Registrations whole = GetRegistered(key);
    // Six mutexes and 35 version queries give 41 rounds, with one call refused in each. The first
    // opening may leave a module out; the second, undisturbed, has to arrive at the same
    // registrations as an upgrade without failures.
    for (const auto& [szFunction, nCalls] : {std::pair("CreateMutexW", 6), std::pair("GetFileVersionInfoW", 35)})
        for (int nCall = 0; nCall < nCalls; ++nCall) {
            Restore(key, before);
            host::Fail(szFunction, ERROR_SHARING_VIOLATION, nCall);
            Open()->GetDevModeW();
            host::Fail(szFunction, 0, 0, 0);
            Open()->GetDevModeW();
            EXPECT_EQ(GetRegistered(key), whole) << szFunction << " after " << nCall;
        }
}

TEST_F(PrinterUpdate, WhileTheModelCannotBeReadThePrinterKeepsItsLanguages) {
    const std::string key = Utf8FromUtf16(COLOUR);
    const host::Text model = DRIVER_FOLDER + host::Text(u"SMPC1412.XML");
    // Not the language that a new printer gets, so falling back to the default would be noticed.
    UseLanguage(PDL_PCL5C);
    const Registrations before = GetRegistered(key);
    const std::string description = Content(model);
    // An empty description and one cut off in the middle. Neither may be taken for a model without
    // languages, which would remove the registrations and with them the chosen language.
    for (const std::string& unreadable : {std::string(), description.substr(0, description.size() / 2)}) {
        Put(model, unreadable);
        EXPECT_FALSE(Open()->UpgradePrinter(FALSE));
        Open()->GetDevModeW();
        EXPECT_EQ(GetRegistered(key), before);
        Put(model, description);
        EXPECT_EQ(Open()->GetPrinterSetup()->bPdlID, PDL_PCL5C);
        EXPECT_TRUE(IsUpToDate(*Open()));
    }
}

// The driver's description is replaced by one of a model that prints fewer languages, and back.
TEST_F(PrinterUpdate, PrinterLanguagesFollowTheModel) {
    const auto use = [](const char16_t* szModel) {
        const host::Text folder = DRIVER_FOLDER;
        std::filesystem::copy_file(PlatformPath(folder + szModel), PlatformPath(folder + u"SMPC1412.XML"),
                                   std::filesystem::copy_options::overwrite_existing);
    };
    const std::string key = Utf8FromUtf16(COLOUR);
    // use() overwrites SMPC1412.XML, so the original is kept under another name for the way back.
    std::filesystem::copy_file(PlatformPath(DRIVER_FOLDER + host::Text(u"SMPC1412.XML")),
                               PlatformPath(DRIVER_FOLDER + host::Text(u"KEPT.XML")));
    const auto countLanguages = [&] {
        return std::ranges::count_if(GetRegistered(key), [](const std::string& entry) { return entry.starts_with("PDL"); });
    };
    UseLanguage(PDL_PCL5C);
    ASSERT_EQ(countLanguages(), 5);
    // The mono model prints three of the five languages and PCL5C isn't among them, so the printer
    // has to choose another and drop two registrations.
    use(u"SMPM1120.XML");
    EXPECT_NE(Open()->GetPrinterSetup()->bPdlID, PDL_PCL5C);
    EXPECT_EQ(countLanguages(), 3);
    use(u"KEPT.XML");
    Open()->GetPrinterSetup();
    EXPECT_EQ(countLanguages(), 5);
}

TEST_F(PrinterUpdate, TheNextLanguageTakesTheNumberOfALostOne) {
    ASSERT_EQ(Open()->GetPrinterSetup()->bPdlID, PDL_PCLXL);
    // With PCLXL gone, the languages behind it move up. A printer that stored the first place now
    // finds PCL5C there, and the second opening shows that this was saved.
    LoseFirstLanguage();
    Open()->GetPrinterSetup();
    EXPECT_EQ(Open()->GetPrinterSetup()->bPdlID, PDL_PCL5C);
}

// The ones that are left get other numbers.
TEST_F(PrinterUpdate, AnAdministratorsOwnLanguageBecomesNobodyElses) {
    // In ticks of 100 nanoseconds: 3,600 seconds times 10,000,000.
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    UseLanguage(PDL_PCL5C);
    // Reads the stored value past the settings object, which would answer with the administrator's
    // own language. A value too short for a setup gives 0xFF instead of a read past its end.
    const auto getLanguageOfAll = [] {
        const host::Bytes setup = ReadValue("Setup");
        return setup.size() < sizeof(PRINTER_SETUP) ? BYTE{0xFF} : reinterpret_cast<const PRINTER_SETUP*>(setup.data())->bPdlID;
    };
    {
        const PrinterData pPrinter = Open();
        std::vector<BYTE> settings = CopyDevMode(pPrinter->GetDevModeW());
        PRINTER_INFO_9W own = {reinterpret_cast<DEVMODEW*>(settings.data())};
        ASSERT_TRUE(ChangePdlSetting(*pPrinter, *own.pDevMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
        // Level 9 holds the defaults of the current user, so PDF becomes his language alone while
        // the printer keeps PCL5C.
        ASSERT_TRUE(pPrinter->SetPrinterInfo(9, &own, 0));
    }
    host::Settings().clock += HOUR;
    LoseFirstLanguage();
    EXPECT_EQ(Open()->ViewPrinterSetup()->bPdlID, PDL_PDF);
    // Storing the new numbers must not carry his PDF into the setup that everybody shares.
    EXPECT_EQ(getLanguageOfAll(), PDL_PCL5C);
}

// Each has a model file of his own, which in Japanese comes from another description.
TEST_F(PrinterUpdate, UsersOfAllLanguagesAgreeThatAUniversalPrinterIsUpToDate) {
    constexpr char16_t UNIVERSAL[] = u"Universal";
    constexpr LANGID ENGLISH = 0x0409, JAPANESE = 0x0411;
    constexpr BYTE SHIFT_JIS = 128;
    host::AddFont({.face = u"Test", .file = "", .charsets = {SHIFT_JIS}});
    const host::Text folder = DRIVER_FOLDER;
    AddDriver(u"Velmora Drun Universal", u"QVUPD20.MDX", {u"QVUPD10.MDX", u"SMPUNIV.DAT", u"SMPUNIV.MDU", u"SMPUNIV.BIN"});
    // The first model names two pairs of files: the colour one for English and, behind it, a mono
    // one for Japanese. This is how the same printer is a colour device for one user and not for
    // the other.
    Put(folder + u"SMPUNIV.DAT",
        "S,DX 2540c,Color,QV,SMPC1412.MDL,DX2540C.MDX,SMPM1120.MDL,DX2540J.MDX\r\n"
        "S,DX 4030,Mono,QV,SMPM1120.MDL,DX4030.MDX\r\n");
    host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = PORT, .server = u""});
    Open(UNIVERSAL)->UpdateUniversalModelDataFile("DX 2540c");
    Open(UNIVERSAL)->GetDevModeW();
    // English comes twice, to show that the Japanese user's visit didn't make the printer out of
    // date for the first one.
    for (const LANGID language : {ENGLISH, JAPANESE, ENGLISH}) {
        const host::Text temporary = language == JAPANESE ? u"C:\\Temp\\Japanese" : u"C:\\Temp\\English";
        std::filesystem::create_directories(PlatformPath(temporary));
        host::Settings().environment[u"TEMP"] = temporary;
        host::Settings().userLanguage = host::Settings().userLocale = language;
        const PrinterData pPrinter = Open(UNIVERSAL);
        EXPECT_EQ(pPrinter->GetModelHeader()->Flags1.ColorDevice, language == ENGLISH);
        EXPECT_TRUE(IsUpToDate(*pPrinter)) << language;
    }
    Open(UNIVERSAL)->UpdateUniversalModelDataFile("DX 4030");
    EXPECT_FALSE(IsUpToDate(*Open(UNIVERSAL))) << "with another model";
    Open(UNIVERSAL)->GetDevModeW();
    EXPECT_TRUE(IsUpToDate(*Open(UNIVERSAL)));
    Put(folder + u"SMPUNIV.MDU", Content(folder + u"SMPUNIV.MDU") + "more");
    EXPECT_FALSE(IsUpToDate(*Open(UNIVERSAL))) << "with other models in the driver";
}

TEST_F(PrinterUpdate, SetupsOfSisterDriversAreReadInTheirOrder) {
    // The third driver has the current version number in its old setup, so the version can't tell
    // which order the fields have. The name of the core file in FeatureSet1 has to.
    for (const auto& [szCoreFile, dwVersion] : {std::pair("QVFs4345.dll", DWORD{300}), std::pair("QVFs60_42FF.dll", DWORD{300}),
                                                std::pair("QVFs4349.dll", PRINTER_SETUP_VERSION)}) {
        Open()->GetPrinterSetup();
        const host::Bytes today = ReadValue("Setup");
        // Filled with zeros behind the 492 bytes taken from today's setup. The 2 at byte 1540 has
        // to come out as bUserLogin, which proves that the old order was used.
        host::Bytes legacy(1916);
        std::copy_n(today.begin(), 492, legacy.begin());
        std::memcpy(legacy.data() + offsetof(PRINTER_SETUP, dwVersion), &dwVersion, sizeof dwVersion);
        constexpr SIZE_T OLD_USER_LOGIN = 1540;
        legacy[OLD_USER_LOGIN] = 2;
        MODULE_REG_ENTRY core;
        std::memcpy(&core, ReadValue("FeatureSet1").data(), sizeof core);
        std::strcpy(core.szCoreFileName, szCoreFile);
        const BYTE* pCore = reinterpret_cast<const BYTE*>(&core);
        WriteValue("FeatureSet1", {pCore, pCore + sizeof core});
        WriteValue("Setup", legacy);
        // Both values are left from the previous opening and would contradict the old setup, so
        // they are emptied.
        WriteValue("Setup_Copy", {});
        WriteValue("QzUpToDate", {});
        // First as a user who can't store the converted setup and has to get it right while
        // reading, then as the administrator, whose opening stores it.
        host::Settings().administrator = false;
        host::Settings().user = u"client";
        EXPECT_EQ(Open()->GetPrinterSetup()->bUserLogin, 2) << szCoreFile << ", before the upgrade";
        host::Settings().administrator = true;
        host::Settings().user = u"user";
        EXPECT_EQ(Open()->GetPrinterSetup()->bUserLogin, 2) << szCoreFile;
        EXPECT_EQ(Open()->GetPrinterSetup()->bUserLogin, 2) << szCoreFile;   // as stored by then
        std::memcpy(&core, ReadValue("FeatureSet1").data(), sizeof core);
        EXPECT_STREQ(core.szCoreFileName, "QVFs60_X.dll") << "or the next older setup would be taken for such a driver's";
    }
}

TEST_F(PrinterUpdate, WhatWasSetOrFoundOutSinceStays) {
    constexpr char16_t UNIVERSAL[] = u"Universal";
    AddDriver(u"Velmora Drun Universal", u"SMPC1412.XML", {u"SMPC1412.DAT"});
    host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = PORT, .server = u""});
    Open(UNIVERSAL)->GetDevModeW();
    constexpr std::pair<const char*, BYTE> VALUES[] = {{"StatusMonitor", 0}, {"UniversalVelmoraDevice", 1}, {"QzTelemetry", 0}};
    for (const auto& [szValue, bDefault] : VALUES) {
        EXPECT_EQ(ReadValue(szValue, "Universal"), (host::Bytes{bDefault, 0, 0, 0})) << szValue;
        // Turns each default around, 0 to 1 and 1 to 0, so that an upgrade which writes the
        // defaults again is caught for all three. The low byte comes first in a REG_DWORD.
        WriteValue(szValue, {BYTE(!bDefault), 0, 0, 0}, REG_DWORD, "Universal");
    }
    ReplaceDriver(6);
    Open(UNIVERSAL)->GetDevModeW();
    EXPECT_TRUE(IsUpToDate(*Open(UNIVERSAL)));
    for (const auto& [szValue, bDefault] : VALUES)
        EXPECT_EQ(ReadValue(szValue, "Universal"), (host::Bytes{BYTE(!bDefault), 0, 0, 0})) << szValue;
}

}   // namespace
