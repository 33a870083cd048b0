/*
 * Tests the module manager against a simulated printer: how it finds the driver's files, how it
 * keeps numbered registrations in the printer's data, and which modules it accepts. The fixture
 * adds a printer with many dependent files, and the tests use either that one or the sample
 * printer of the base class. Registrations are written through the manager or directly as raw
 * values, then read back through it, so both the stored form and the interpretation are covered.
 * Modules are copied into the driver's folder, often with a file version set to suit the case.
 */
#include "plugin/CModuleMgr.h"
#include <cstring>
#include <fstream>
#include <set>
#include "api/ModelIds.h"
#include "common/FileVersion.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class ModuleManager : public PrinterTest {
protected:
    static constexpr char16_t PRINTER[] = u"Many files";

    void SetUp() override {
        PrinterTest::SetUp();
        host::AddDriver({.name = PRINTER,
                         .driverFile = u"QVUM60_4345.dll",
                         .dataFile = u"SMPC1412.XML",
                         .configFile = u"QVUU60_4345.dll",
                         .dependentFiles = {u"qvfs60_4345.DLL", u"QVRF60_4345.dll", u"QVSP60_4345.dll", u"QVPLaaaa.dll", u"QVPLbbbb.dll",
                                            u"PlugIn.dll", u"models.bin", u"Fonts.MDU", u"Model.dat", u"Menus.xmu"}});
        host::AddQueue({.name = PRINTER, .driver = PRINTER, .port = PORT, .server = u""});
        // The client gets the right to print but not to administer, so writing the printer's data
        // through such a handle must fail.
        host::SetAccess(PRINTER, u"client", PRINTER_ACCESS_USE);
    }

    static host::Text InFolder(const host::Text& name) { return DRIVER_FOLDER + name; }
    static void Install(const host::Text& name, const char* szFile) {
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/" + std::string(szFile), PlatformPath(InFolder(name)));
    }
    // Writes a registration under the given value name, with one file name for both fields. A
    // smaller dwSize imitates an entry of an older driver, though the stored value still has the
    // full length.
    static void Register(CModuleMgr& manager, const char* szValueName, const std::string& coreFile,
                         DWORD dwSize = sizeof(MODULE_REG_ENTRY)) {
        MODULE_REG_ENTRY entry = {};
        entry.dwSize = dwSize;
        entry.dwFlags = MODULE_FLAG_ENABLED | MODULE_FLAG_STANDARD;
        std::strncpy(entry.szCoreFileName, coreFile.c_str(), sizeof entry.szCoreFileName);
        std::strncpy(entry.szModuleFileName, coreFile.c_str(), sizeof entry.szModuleFileName);
        EXPECT_TRUE(manager.SetModuleRegistryEntry(szValueName, &entry));
    }
    // Gives the core file names in the order of their numbers, which is enough to see gaps, losses
    // and moves.
    static std::vector<std::string> Names(CModuleMgr& manager, const char* szList = FEATURE_SET_LIST) {
        std::vector<std::string> names;
        for (const MODULE_REG_ENTRY& entry : manager.ReadModuleList(szList)) names.push_back(entry.szCoreFileName);
        return names;
    }
    using Texts = std::vector<std::string>;
};

// ---- files of the driver ----------------------------------------------------------------------------------------------
TEST_F(ModuleManager, FindsTheDriversFileOfEachKind) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    // Each case gives a pattern, the file name expected for it and the module name expected for
    // it. The two answers differ where no file matches: QVRc60_%s.dll still gets a full file name,
    // but as a module name only its first four letters, "QVRc".
    const struct {
        const char *szPattern, *szName, *szModName;
    } CASES[] = {
        {"QVFs60_%s.dll", "qvfs60_4345.DLL", "qvfs60_4345.DLL"},
        {"QVRG60_%s.dll", "QVRF60_4345.dll", "QVRF60_4345.dll"},    // stands in
        {"QVSW60_%s.dll", "QVSP60_4345.dll", "QVSP60_4345.dll"},    // stands in
        {"QVRc60_%s.dll", "QVRc60_4345.dll", "QVRc"},               // made from the configuration file's name
        {"QVPLbbbb.dll", "QVPLbbbb.dll", "QVPLaaaa.dll"},           // an exact name wins over its kind
        {"QVFs60_old.dll", "qvfs60_4345.DLL", "qvfs60_4345.DLL"},   // of the driver before
        {"Other.dll", "Other.dll", "Othe"},
    };
    for (const auto& [szPattern, szName, szModName] : CASES) {
        char szBuffer[32];
        std::strcpy(szBuffer, szPattern);
        // The same buffer is input and output, so the pattern must be read before the answer is
        // written over it.
        EXPECT_TRUE(manager.GetDLLNameFromEnvRegistryA(szBuffer, szBuffer, sizeof szBuffer)) << szPattern;
        EXPECT_STREQ(szBuffer, szName);
        EXPECT_STREQ(manager.GetModNameA(szPattern), szModName) << szPattern;
    }
    EXPECT_EQ(host::Text(manager.GetModuleFileTagW()), u"60_4345");
    EXPECT_STREQ(manager.GetBinFileNameA(), "models.bin");
    EXPECT_EQ(host::Text(manager.GetMduFileNameW()), u"Fonts.MDU");
    EXPECT_STREQ(manager.GetDatFileNameA(), "Model.dat");
    EXPECT_STREQ(manager.GetXmuFileNameA(), "Menus.xmu");
}

TEST_F(ModuleManager, HasNoAnswersForAnUnknownPrinter) {
    CModuleMgr manager(u"Nowhere", nullptr, FALSE);
    EXPECT_FALSE(manager.GetModuleFileTagW());
    // Without a driver to search, the first four letters of the pattern are still returned, while
    // the other names come back null or empty.
    EXPECT_STREQ(manager.GetModNameA("QVFs60_%s.dll"), "QVFs");
    EXPECT_STREQ(manager.GetBinFileNameA(), "");
    EXPECT_FALSE(manager.IsPDLSupported(PDL_MERROW));
    MODULE_ATTRIBUTES attributes;
    EXPECT_FALSE(manager.EnumAndAddQZModules(DRIVER_FOLDER, &attributes));
    EXPECT_EQ(manager.AddModule(InFolder(u"QVFs60_X.dll").c_str(), 1), MODULE_REFUSED);
}

TEST_F(ModuleManager, KnowsTheLanguagesOfTheModel) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    EXPECT_TRUE(manager.IsPDLSupported(PDL_PCLXL));
    EXPECT_TRUE(manager.IsPDLSupported(PDL_MERROW));
    EXPECT_FALSE(manager.IsPDLSupported(999));
}

TEST_F(ModuleManager, BearsItsStampBehindTheTableOfFunctions) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    DWORD adwStampAndVersion[2];
    // Skips the pointer to the table of virtual functions at the start of the object. The two
    // values have to be the first members after it, so a new member in front of them breaks this
    // test.
    std::memcpy(adwStampAndVersion, reinterpret_cast<const BYTE*>(&manager) + sizeof(void*), sizeof adwStampAndVersion);
    EXPECT_EQ(adwStampAndVersion[0], 0x5A714D4Du);
    EXPECT_EQ(adwStampAndVersion[1], 1u);
}

TEST_F(ModuleManager, LeavesTheCallersPrinterOpen) {
    HANDLE hPrinter = nullptr;
    ASSERT_TRUE(OpenPrinterW(host::Text(PRINTER).data(), &hPrinter, nullptr));
    {
        // The inner block ends the manager's life before the handle is used again. ClosePrinter
        // succeeds afterwards only if the manager did not close a handle it was merely lent.
        CModuleMgr manager(PRINTER, hPrinter, FALSE);
        // The literal has three characters and its terminator, four bytes that make the DWORD 1.
        EXPECT_FALSE(manager.SetPrinterRegData("QzPluginSupport", REG_DWORD, "\1\0\0", 4)) << "the caller may only print";
    }
    EXPECT_TRUE(ClosePrinter(hPrinter));
}

// ---- registrations ------------------------------------------------------------------------------------------------------
TEST_F(ModuleManager, ListsRegistrationsUpToTheFirstGap) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    // A value other than zero, so that the zero below must have been written by the call.
    DWORD nModules = 9;
    EXPECT_FALSE(manager.GetModuleIDList(nullptr, &nModules));
    EXPECT_EQ(nModules, 0u);

    // Number 3 is missing, so FeatureSet4 is not reached. FeatureSet1, FeatureSet2, PDL1 and
    // Render1 remain, which makes four, with PDL1 at index 2.
    for (const char* szValueName : {"FeatureSet1", "FeatureSet2", "FeatureSet4", "PDL1", "Render1"})
        Register(manager, szValueName, szValueName);
    nModules = 3;
    MODULE_INFO_ENTRY aInfos[4];
    // The call fails but still reports the number needed, and the next call uses that number as
    // its room.
    EXPECT_FALSE(manager.GetModuleInfoList(aInfos, &nModules)) << "one more than there is room for";
    ASSERT_EQ(nModules, 4u);
    EXPECT_TRUE(manager.GetModuleInfoList(aInfos, &nModules));
    EXPECT_EQ(host::Text(aInfos[2].szCoreFile), u"PDL1");
    EXPECT_TRUE(aInfos[2].bEnabled);
    EXPECT_FALSE(aInfos[2].bPlugIn);
}

TEST_F(ModuleManager, ClosesTheGapOfARemovedRegistration) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    for (int i = 1; i <= 5; ++i) Register(manager, GetModuleValueName(FEATURE_SET_LIST, i).c_str(), "m" + std::to_string(i));
    // The later entries move down by one: m3 takes number 2, m4 number 3 and m5 number 4. Number 5
    // must then be empty, or m5 would be listed twice.
    EXPECT_TRUE(manager.RemoveModuleRegistryEntry(FEATURE_SET_LIST, 2));
    EXPECT_EQ(Names(manager), Texts({"m1", "m3", "m4", "m5"}));
    EXPECT_TRUE(ReadValue("FeatureSet5", "Many files").empty());

    // Makes a write fail in the middle of the removal. An entry may then be left in two places,
    // but none of those that were to stay may vanish, so the check looks for presence and not for
    // an exact list.
    host::Fail("SetPrinterDataW", ERROR_ACCESS_DENIED, 1);
    EXPECT_FALSE(manager.RemoveModuleRegistryEntry(FEATURE_SET_LIST, 1));
    const Texts left = Names(manager);
    for (const char* szName : {"m3", "m4", "m5"}) EXPECT_TRUE(std::ranges::count(left, szName)) << szName << " got lost";
}

TEST_F(ModuleManager, TakesNoPathsAndNoEndlessTextsFromThePrintersData) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    for (const std::string& name : {std::string("..\\evil.dll"), std::string("C:evil.dll"), std::string("a/evil.dll"), std::string("..")}) {
        Register(manager, "FeatureSet1", name);
        MODULE_REG_ENTRY entry;
        // The entry itself is still readable; only the file name that could lead out of the
        // driver's folder comes back empty.
        EXPECT_TRUE(manager.GetModuleRegistryEntry("FeatureSet1", &entry));
        EXPECT_STREQ(entry.szModuleFileName, "") << name;
    }
    // Every byte is a letter, so no text in the stored value has an end. Reading must put a
    // terminator into the last place of the field, which leaves 31 letters of the class name.
    WriteValue("FeatureSet1", host::Bytes(sizeof(MODULE_REG_ENTRY), 'x'), REG_BINARY, "Many files");
    MODULE_REG_ENTRY entry;
    EXPECT_TRUE(manager.GetModuleRegistryEntry("FeatureSet1", &entry));
    EXPECT_EQ(std::string(entry.szControlSetClassName), std::string(31, 'x'));
    // One byte more than the structure must be turned down, not cut to fit.
    WriteValue("FeatureSet1", host::Bytes(sizeof(MODULE_REG_ENTRY) + 1, 'x'), REG_BINARY, "Many files");
    EXPECT_FALSE(manager.GetModuleRegistryEntry("FeatureSet1", &entry)) << "longer than a registration";
}

TEST_F(ModuleManager, BringsRegistrationsOfOlderDriversUpToDate) {
    // Gives the file behind the second registration a version, which the update has to carry into
    // the entry.
    host::SetFileVersion(InFolder(u"QVSP60_4345.dll"), 4, 2, 0, 1);
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    Register(manager, "FeatureSet1", "QVFs60_%s.dll", 140);
    Register(manager, "FeatureSet2", "QVSP60_%s.dll", 140);
    // The length of the stored value decides, not the dwSize inside it. Both values were written
    // in full, so nothing is touched.
    manager.CheckModRegEntries();
    EXPECT_EQ(manager.ReadModuleList(FEATURE_SET_LIST)[1].dwSize, 140u) << "the stored value has the current length: nothing to do";

    host::Bytes first = ReadValue("FeatureSet1", "Many files");
    // Cuts the stored value itself to the old length. This one short entry is enough to have the
    // second entry brought up to date as well.
    first.resize(140);
    WriteValue("FeatureSet1", first, REG_BINARY, "Many files");
    manager.CheckModRegEntries();
    const auto entries = manager.ReadModuleList(FEATURE_SET_LIST);
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].wMainID, 1);
    EXPECT_EQ(entries[0].dwFlags, MODULE_FLAG_ENABLED | MODULE_FLAG_STANDARD);
    EXPECT_EQ(entries[1].wMainID, 60003);
    // The update takes the standard flag from this entry, while the first one keeps it.
    EXPECT_EQ(entries[1].dwFlags, MODULE_FLAG_ENABLED);
    // The registration names QVSP60_%s.dll, so the pattern must have been resolved to
    // QVSP60_4345.dll to find this version.
    EXPECT_EQ(entries[1].ullFileVersion, MakeFileVersion(4, 2, 0, 1));
    EXPECT_EQ(ReadValue("FeatureSet1", "Many files").size(), sizeof(MODULE_REG_ENTRY));
}

TEST_F(ModuleManager, SwitchesModulesOffAndOn) {
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    Register(manager, "PDL1", "Words.dll");
    // The names differ in case only and must match. A switch that changes nothing has its own
    // result, apart from success and from a name that is not registered.
    EXPECT_EQ(manager.EnableModule(u"WORDS.DLL", 1, MODULE_ENABLED), MODULE_NOTHING_DONE) << "it is on already";
    EXPECT_EQ(manager.EnableModule(u"WORDS.DLL", 1, MODULE_DISABLED), MODULE_DONE);
    // Switching off clears the flag but leaves the registration in the list.
    EXPECT_FALSE(manager.ReadModuleList(PDL_LIST)[0].dwFlags & MODULE_FLAG_ENABLED);
    EXPECT_EQ(manager.EnableModule(u"Other.dll", 1, MODULE_ENABLED), MODULE_NOT_FOUND);
}

// ---- modules and their commands -------------------------------------------------------------------------------------------
TEST_F(ModuleManager, LoadsOnlyModulesThatFitTheDriver) {
    host::SetFileVersion(InFolder(u"QVUU60_4345.dll"), 4, 0, 9, 9);
    for (const char16_t* szName : {u"QVAa60_4345.dll", u"QVBb60_4345.dll", u"QVPLaaaa.dll", u"QVPLswmk.dll", u"PlugIn.dll"})
        Install(szName, "PlugIn.dll");
    host::SetFileVersion(InFolder(u"QVAa60_4345.dll"), 2, 2, 4, 36);
    host::SetFileVersion(InFolder(u"QVBb60_4345.dll"), 2, 2, 4, 37);
    Install(u"Throwing.dll", "Throwing.dll");
    Install(u"Silent.dll", "CallingBack.dll");   // has no command entry
    std::ofstream(PlatformPath(InFolder(u"Text.dll"))) << "not a module";
    CModuleMgr manager(PRINTER, nullptr, FALSE);
    // PlugIn.dll is accepted only while plug-ins are switched on for the printer.
    EXPECT_TRUE(manager.SetPrinterRegData("QzPluginSupport", REG_DWORD, "\1\0\0", 4));

    const struct {
        const char16_t* szName;
        DWORD dwResult;
    } CASES[] = {
        {u"QVAa60_4345.dll", MODULE_REFUSED}, {u"QVBb60_4345.dll", MODULE_DONE}, {u"PlugIn.dll", MODULE_DONE},
        {u"QVPLaaaa.dll", MODULE_REFUSED},    {u"QVPLswmk.dll", MODULE_REFUSED}, {u"Missing.dll", MODULE_REFUSED},
        {u"Text.dll", MODULE_REFUSED},        {u"Silent.dll", MODULE_REFUSED},   {u"Throwing.dll", MODULE_REFUSED},
    };
    for (const auto& [szName, dwResult] : CASES) {
        MODULE_ATTRIBUTES attributes;
        EXPECT_EQ(manager.GetModuleAttr(InFolder(szName).c_str(), &attributes), dwResult) << Utf8FromUtf16(szName);
        // Asking for attributes must not leave the module in memory, whether it was accepted or
        // refused.
        EXPECT_FALSE(GetModuleHandleW(InFolder(szName).c_str())) << "left loaded: " << Utf8FromUtf16(szName);
    }
    host::SetFileVersion(InFolder(u"QVUU60_4345.dll"), 4, 1, 0, 0);
    EXPECT_EQ(manager.AddModule(InFolder(u"QVPLswmk.dll").c_str(), 1), MODULE_DONE);
}

TEST_F(ModuleManager, OnlyAModuleThatMayWorkLaterCountsAsFailed) {
    std::filesystem::copy_file(TEST_MODULE_FOLDER + "/Refusing.dll", PlatformPath(InFolder(u"Refusing.dll")));
    std::ofstream(PlatformPath(InFolder(u"Half.dll"))) << "half a module";
    CModuleMgr manager(COLOUR, nullptr, TRUE);
    // Both modules are refused, but for different reasons. Refusing.dll is a whole module whose
    // DllMain says no, which is final; Half.dll is not a complete module yet, as while a copy is
    // still running, so it is reported as a failure.
    for (const auto& [name, bFailed] : {std::pair(u"Refusing.dll", false), {u"Half.dll", true}}) {
        EXPECT_EQ(manager.AddModule(InFolder(name).c_str(), 1), MODULE_REFUSED);
        EXPECT_EQ(manager.TakeFailure(), bFailed) << Utf8FromUtf16(name);
    }
}

TEST_F(ModuleManager, FindsTheSampleModulesByTheirNames) {
    CModuleMgr manager(COLOUR, nullptr, FALSE);
    const auto describe = [&](const char* szFolder, MODULE_ATTRIBUTES* pAttributes) {
        return manager.EnumQZModulesA(szFolder, pAttributes);
    };
    std::set<host::Text> found;
    MODULE_ATTRIBUTES attributes;
    const std::string folder = Utf8FromUtf16(DRIVER_FOLDER);
    // A folder starts the search and a null folder continues it, so the state between calls lives
    // in the manager.
    for (BOOL bFound = describe(folder.c_str(), &attributes); bFound; bFound = describe(nullptr, &attributes)) {
        EXPECT_TRUE(attributes.bAddAtInstall);
        WCHAR szPath[MAX_PATH];
        std::memcpy(szPath, attributes.szModulePath, sizeof szPath);
        found.insert(szPath);
    }
    EXPECT_TRUE(found.contains(InFolder(u"QVFs60_X.dll")));
    EXPECT_TRUE(found.contains(InFolder(u"QVPd60_X.dll")));
    EXPECT_FALSE(describe(nullptr, &attributes)) << "the search has ended";
}

TEST_F(ModuleManager, RegistersNothingForAUserWhoMayOnlyPrint) {
    BecomeClient();
    CModuleMgr manager(COLOUR, nullptr, FALSE);
    MODULE_ATTRIBUTES attributes;
    // The search succeeds even though none of the modules it finds can be registered. The single
    // AddModule below reports that nothing was stored.
    EXPECT_TRUE(manager.EnumAndAddQZModules(DRIVER_FOLDER, &attributes));
    EXPECT_EQ(manager.AddModule(InFolder(u"QVFs60_X.dll").c_str(), 1), MODULE_NOT_STORED);
    EXPECT_EQ(Names(manager), Texts());
}

}   // namespace
