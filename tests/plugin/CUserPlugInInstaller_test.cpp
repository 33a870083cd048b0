/*
 * Tests how plug-ins supplied by users are registered, switched off and removed next to the
 * driver's standard modules. Each test copies plug-ins into the driver's folder under names of its
 * choice and calls one manager, which writes to the same list that the tests fill and read.
 * Plug-ins are told apart from standard modules by the flags of the entry and not by the id alone.
 * The fixture switches plug-in support on first, as adding them fails without it.
 */
#include "plugin/CUserPlugInInstaller.h"
#include <cstring>
#include "common/FileVersion.h"
#include "tests/Folders.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

constexpr DWORD PLUGIN_ID = 4711;   // of PlugIn.dll

class UserPlugIns : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        manager = std::make_unique<CModuleMgr>(COLOUR, nullptr, FALSE);
        SetPlugInSupport(1);
    }
    void TearDown() override {
        manager.reset();
        PrinterTest::TearDown();
    }

    host::Text Install(const host::Text& name = u"PlugIn.dll", const char* szFile = "PlugIn.dll") {
        const host::Text path = DRIVER_FOLDER + name;
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/" + std::string(szFile), PlatformPath(path));
        // A known version, which must reappear as the registered version in the attributes.
        host::SetFileVersion(path, 1, 2, 3, 4);
        return path;
    }
    void SetPlugInSupport(DWORD dwOn) { manager->SetPrinterRegData("QzPluginSupport", REG_DWORD, &dwOn, sizeof dwOn); }
    // Leaves the file names empty, so these entries can be matched only by id and flags.
    void Register(DWORD dwNumber, DWORD dwModuleID, DWORD dwFlags) {
        MODULE_REG_ENTRY entry = {};
        entry.dwSize = sizeof entry;
        entry.dwModuleID = dwModuleID;
        entry.dwFlags = dwFlags;
        EXPECT_TRUE(manager->SetModuleRegistryEntry(GetModuleValueName(FEATURE_SET_LIST, dwNumber).c_str(), &entry));
    }
    std::vector<DWORD> GetIDs() {
        std::vector<DWORD> ids;
        for (const MODULE_REG_ENTRY& entry : manager->ReadModuleList(FEATURE_SET_LIST)) ids.push_back(entry.dwModuleID);
        return ids;
    }

    std::unique_ptr<CModuleMgr> manager;
};

TEST_F(UserPlugIns, KeepTheirOwnRegistration) {
    const host::Text path = Install();
    Register(1, PLUGIN_ID, MODULE_FLAG_STANDARD);   // the core module's number is its own affair
    Register(2, PLUGIN_ID, MODULE_FLAG_STANDARD);
    Register(3, 5, 0);
    MODULE_ATTRIBUTES attributes;
    EXPECT_EQ(manager->GetModuleAttr(path.c_str(), &attributes), MODULE_DONE);
    // Two entries have this plug-in's id, but both are standard modules and so do not count as its
    // registration.
    EXPECT_EQ(attributes.dwState, MODULE_NOT_REGISTERED);

    EXPECT_EQ(manager->AddModule(path.c_str(), 1), MODULE_DONE);
    EXPECT_EQ(manager->AddModule(path.c_str(), 1), MODULE_DONE) << "again: the same number";
    // The plug-in gets number 4, behind the existing three, and the second call updates that entry
    // instead of adding a fifth.
    EXPECT_EQ(GetIDs(), std::vector<DWORD>({PLUGIN_ID, PLUGIN_ID, 5, PLUGIN_ID}));
    const MODULE_REG_ENTRY entry = manager->ReadModuleList(FEATURE_SET_LIST)[3];
    EXPECT_STREQ(entry.szCoreFileName, "PlugIn.dll");
    EXPECT_STREQ(entry.szModuleFileName, "PlugIn.dll");
    EXPECT_STREQ(entry.szControlSetClassName, "CApiPlugInModule");
    EXPECT_EQ(entry.dwFlags, MODULE_FLAG_ENABLED);
    EXPECT_EQ(entry.wMainID, 60001);
    EXPECT_EQ(entry.wSubID, 7);

    EXPECT_EQ(manager->EnableModule(u"PlugIn.dll", 1, MODULE_DISABLED), MODULE_DONE);
    EXPECT_EQ(manager->GetModuleAttr(path.c_str(), &attributes), MODULE_DONE);
    EXPECT_EQ(attributes.dwState, MODULE_DISABLED);
    EXPECT_EQ(attributes.ullRegisteredVersion, MakeFileVersion(1, 2, 3, 4));

    EXPECT_EQ(manager->RemoveModule(path.c_str(), 1), MODULE_DONE);
    EXPECT_EQ(GetIDs(), std::vector<DWORD>({PLUGIN_ID, PLUGIN_ID, 5})) << "standard modules stay, whatever their ids";
    // With its own entry gone, the standard ones of the same id still do not match.
    EXPECT_EQ(manager->RemoveModule(path.c_str(), 1), MODULE_NOT_FOUND);
}

TEST_F(UserPlugIns, AreRefusedWhenTheyExpectANewerDriver) {
    EXPECT_EQ(manager->AddModule(Install(u"TooNew.dll", "TooNew.dll").c_str(), 1), MODULE_REFUSED);
    EXPECT_TRUE(GetIDs().empty());
}

TEST_F(UserPlugIns, AreRefusedWhenAnotherKeepsItsSettingsInTheirBlock) {
    const host::Text path = Install(), other = Install(u"Other.dll", "SameBlock.dll");
    EXPECT_EQ(manager->AddModule(path.c_str(), 1), MODULE_DONE);
    // The two plug-ins claim the same block, so the second would overwrite the settings of the
    // first.
    EXPECT_EQ(manager->AddModule(other.c_str(), 1), MODULE_REFUSED);
    EXPECT_EQ(manager->AddModule(path.c_str(), 1), MODULE_DONE) << "its own";
    EXPECT_EQ(manager->RemoveModule(path.c_str(), 1), MODULE_DONE);
    // Once the first registration is removed, the block is free and the other plug-in may have it.
    EXPECT_EQ(manager->AddModule(other.c_str(), 1), MODULE_DONE);
    // Deletes the file but leaves its registration. An entry whose file is missing no longer holds
    // the block.
    std::filesystem::remove(PlatformPath(other));
    EXPECT_EQ(manager->AddModule(path.c_str(), 1), MODULE_DONE) << "the other one is gone";
}

TEST_F(UserPlugIns, CanBeSwitchedOffForThePrinter) {
    SetPlugInSupport(0);
    EXPECT_EQ(manager->AddModule(Install().c_str(), 1), MODULE_PLUGINS_OFF);
}

TEST_F(UserPlugIns, NeedNamesThatFitTheirRegistration) {
    // 27 letters and ".dll" make 31 characters, which with the terminator fill 32 places. One
    // letter more has to fail.
    const host::Text longest = host::Text(27, u'n') + u".dll";
    EXPECT_EQ(manager->AddModule(Install(longest).c_str(), 1), MODULE_DONE);
    EXPECT_EQ(manager->AddModule(Install(u"n" + longest).c_str(), 1), MODULE_NOT_STORED);
    // Short enough, but its letters do not exist in the code page in use here. With 1251 the same
    // name is accepted in the next test.
    EXPECT_EQ(manager->AddModule(Install(u"\u0428\u0442\u0430\u043C\u043F.dll").c_str(), 1), MODULE_NOT_STORED);
    const auto messages = host::TakeMessages();
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(messages[0].caption, u"PlugIn Manager");
    // The user is told which of the two reasons applies, so the texts must differ.
    EXPECT_NE(messages[0].text, messages[1].text);
}

TEST_F(UserPlugIns, KeepTheLettersOfTheirNames) {
    // Takes the first place in the list, so that the plug-in is found at index 1 in each round.
    Register(1, 0, MODULE_FLAG_STANDARD);
    const struct {
        UINT uCodePage;
        host::Text name;
    } cases[] = {{1252, u"Stamp \u2013 2.dll"}, {1251, u"\u0428\u0442\u0430\u043C\u043F.dll"}, {932, u"\u5224\u5B50.dll"}};
    for (const auto& [uCodePage, name] : cases) {
        // Has to be set before the plug-in is added, because the registration keeps names in this
        // code page and they are converted back when listed.
        host::Settings().ansiCodePage = uCodePage;
        const host::Text path = Install(name);
        EXPECT_EQ(manager->AddModule(path.c_str(), 1), MODULE_DONE) << uCodePage;
        MODULE_INFO_ENTRY infos[2] = {};
        DWORD cInfos = std::size(infos);
        EXPECT_TRUE(manager->GetModuleInfoList(infos, &cInfos));
        EXPECT_EQ(infos[1].szCoreFile, name) << uCodePage;
        // Clears the entry for the next round, which expects its own plug-in in the same place.
        EXPECT_EQ(manager->RemoveModule(path.c_str(), 1), MODULE_DONE) << uCodePage;
    }
}

}   // namespace
