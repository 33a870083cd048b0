/*
 * Tests how a printer's values are stored and read: in the spooler's data, in a copy of the
 * printer's key under the current user, and among the user's own values below SOFTWARE\Velmora
 * Drun. The host stands in for spooler and registry; its calls can be made to fail, and its user,
 * rights, code page and program can be switched. Many tests write through the printer object and
 * read past it, so that a wrong key name shows. Several insist that a value which couldn't be read
 * isn't taken for one that is absent.
 */
#include "api/PrinterSetup.h"
#include "api/PrivateBlocks.h"
#include "common/PrinterKeys.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using host::Bytes;

class PrinterValues : public PrinterTest {
protected:
    static bool HasKey(HKEY hRoot, const host::Text& path) { return OpenRegKey(hRoot, path.c_str(), KEY_READ) != nullptr; }

    // Reads past the printer object, straight from the key that it should have used. An empty
    // result means missing or unreadable alike. A connection's key has commas for the backslashes
    // of its name, and an empty key name means the common parent key.
    static Bytes UserValue(const host::Text& keyName, const WCHAR* szValueName) {
        Bytes data(100);
        DWORD cbData = 100;
        const host::Text path = u"SOFTWARE\\Velmora Drun\\" + keyName;
        if (!CPrinterData::QueryRegValue(HKEY_CURRENT_USER, path.c_str(), szValueName, data.data(), &cbData)) return {};
        data.resize(cbData);
        return data;
    }
};

TEST_F(PrinterValues, AreReadInTwoCalls) {
    WriteValue("Value", {1, 2, 3});
    const PrinterData pPrinterData = Open();
    DWORD cbData = 0;
    // A call without a buffer fails but reports the size, and so does one with too little room.
    // cbData thus holds 3 when the third attempt is made, while a missing value sets it to 0.
    EXPECT_FALSE(pPrinterData->GetPrinterRegData("Value", nullptr, &cbData));
    EXPECT_EQ(cbData, 3u);
    Bytes data(2);
    cbData = 2;
    EXPECT_FALSE(pPrinterData->GetPrinterRegData("Value", data.data(), &cbData));
    EXPECT_EQ(cbData, 3u);
    data.resize(3);
    EXPECT_TRUE(pPrinterData->GetPrinterRegData("Value", data.data(), &cbData));
    EXPECT_EQ(data, (Bytes{1, 2, 3}));
    EXPECT_FALSE(pPrinterData->GetPrinterRegData("None", data.data(), &cbData));
    EXPECT_EQ(cbData, 0u);
    EXPECT_FALSE(pPrinterData->GetPrinterRegData("Value", data.data(), nullptr));
}

// Each reader tells a value that can't be read from one that isn't there.
TEST_F(PrinterValues, AreReadWholeOrNotAtAll) {
    const PrinterData pPrinterData = Open();
    const Bytes large(20000, 7);
    WriteValue("Value", large);
    EXPECT_TRUE(pPrinterData->SetUserReg("Value", large.data(), REG_BINARY, 20000));
    // The first member names the API call that is made to fail for the reader beside it. The two
    // user readers differ in just that: one fails at reading the value, the other at opening the
    // key.
    const struct {
        const char* refused;
        std::function<StoredValue(const char*)> read;
    } readers[] = {
        {"GetPrinterDataW", [&](const char* name) { return pPrinterData->ReadPrinterValue(name); }},
        {"RegQueryValueExW", [&](const char* name) { return pPrinterData->ReadUserValue(name); }},
        {"RegOpenKeyExW", [&](const char* name) { return pPrinterData->ReadUserValue(name); }},
    };
    for (const auto& [refused, read] : readers) {
        SCOPED_TRACE(refused);
        EXPECT_EQ(read("Value").Take(), large);
        EXPECT_TRUE(read("None").IsAbsent());
        // An absent value yields the caller's default, 5. An unreadable one yields nothing further
        // down, so a failure can't pass for a setting.
        EXPECT_EQ(read("None").Get<DWORD>(5), 5u);
        for (const char* name : {"Value", "None"}) {
            host::Fail(refused, ERROR_ACCESS_DENIED);
            const StoredValue value = read(name);
            EXPECT_TRUE(value.IsUnreadable());
            EXPECT_FALSE(value.IsAbsent());
            EXPECT_EQ(value.Get<DWORD>(5), std::nullopt);
        }
        host::Fail(refused, ERROR_ACCESS_DENIED, 1);   // the second call, with the room that the first one had asked for
        // A read opens the key just once, so a failure that waits for a second open never strikes
        // and the value arrives whole. The other two calls come twice, for the size and for the
        // data.
        EXPECT_EQ(read("Value").Take(), refused == std::string("RegOpenKeyExW") ? std::optional(large) : std::nullopt);
        // Disarms a failure that was left unused, which would otherwise strike a later call.
        host::Fail(refused, 0, 0, 0);
    }
}

// The shortest record that still has a version: it ends right behind dwVersion, whose low byte is
// set.
Bytes MakeSetup(BYTE bVersion) {
    Bytes record(offsetof(PRINTER_SETUP, dwVersion) + sizeof(DWORD));
    record[offsetof(PRINTER_SETUP, dwVersion)] = bVersion;
    return record;
}
Bytes MakeMode(BYTE bVersion) {
    Bytes record(sizeof(DEVMODEW) + offsetof(PD_HEADER, wVersion) + sizeof(WORD));
    // dmSize tells where the private block begins. Just its low byte is written, which is enough
    // while the structure is smaller than 256 bytes.
    record[offsetof(DEVMODEW, dmSize)] = sizeof(DEVMODEW);
    record[sizeof(DEVMODEW) + offsetof(PD_HEADER, wVersion)] = bVersion;
    return record;
}

TEST_F(PrinterValues, SettingsOfANewerDriverAreKept) {
    // A write is refused when the stored record has a higher version than the new one: 7 stays
    // against 6, but not against 7 or 8. A record too short to have a version, stored or new,
    // prevents nothing. The name Setup is matched without regard to case, the DevMode name with
    // it.
    const struct {
        const char* name;
        Bytes stored, written;
        bool isKept;
    } cases[] = {
        {"Setup", MakeSetup(7), MakeSetup(6), true},
        {"SETUP", MakeSetup(7), MakeSetup(6), true},
        {"Setup", MakeSetup(7), MakeSetup(7), false},
        {"Setup", MakeSetup(7), MakeSetup(8), false},
        {"Setup", {1, 2, 3}, MakeSetup(1), false},
        {"Setup", MakeSetup(7), {1, 2, 3}, false},
        {"Setup", {}, MakeSetup(1), false},
        {"Setup_Copy", MakeSetup(7), MakeSetup(6), false},
        {"QZP_0003_Default DevMode", MakeMode(7), MakeMode(6), true},
        {"QZP_0003_Default DevMode", MakeMode(7), MakeMode(8), false},
        {"QZP_0003_Default DevMode", Bytes(sizeof(DEVMODEW), 255), MakeMode(1), false},   // its block would lie behind it
        {"QZP_0003_default devmode", MakeMode(7), MakeMode(6), false},
    };
    const PrinterData pPrinterData = Open();
    for (const auto& [name, stored, written, isKept] : cases) {
        WriteValue(name, stored);
        const Bytes exact(written);
        EXPECT_EQ(pPrinterData->SetPrinterRegData(name, REG_BINARY, exact.data(), static_cast<DWORD>(exact.size())), !isKept);
        EXPECT_EQ(ReadValue(name), isKept ? stored : written) << name;
    }
    WriteValue("Setup", MakeSetup(7));
    const Bytes older = MakeSetup(6);
    // The stored value is read in two steps. Whichever of them fails, the stored version is
    // unknown and the write has to be refused.
    for (const int nBefore : {0, 1}) {
        host::Fail("GetPrinterDataW", ERROR_NOT_ENOUGH_MEMORY, nBefore);
        EXPECT_FALSE(pPrinterData->SetPrinterRegData("Setup", REG_BINARY, older.data(), static_cast<DWORD>(older.size())));
        EXPECT_EQ(ReadValue("Setup"), MakeSetup(7));
    }
}

TEST_F(PrinterValues, AreWrittenPastASpoolerThatRefuses) {
    const BYTE bData = 5;
    const PrinterData pPrinterData = Open(CONNECTION);
    // Access denied by the spooler leads to a write straight into the registry. The invalid
    // parameter further down is a real failure and must leave nothing behind.
    host::Fail("SetPrinterDataW", ERROR_ACCESS_DENIED);
    EXPECT_TRUE(pPrinterData->SetPrinterRegData("Value", REG_BINARY, &bData, 1));
    EXPECT_EQ(ReadValue("Value", ",,server,Sample Remote"), Bytes{5});

    host::Fail("SetPrinterDataW", ERROR_INVALID_PARAMETER);
    EXPECT_FALSE(pPrinterData->SetPrinterRegData("Other", REG_BINARY, &bData, 1));
    EXPECT_EQ(ReadValue("Other", ",,server,Sample Remote"), Bytes{});
}

TEST_F(PrinterValues, AClientChangesNothing) {
    WriteValue("Value", {1});
    BecomeClient();
    const PrinterData pPrinterData = Open();
    const BYTE bData = 5;
    EXPECT_FALSE(pPrinterData->SetPrinterRegData("Value", REG_BINARY, &bData, 1));
    EXPECT_FALSE(pPrinterData->DeletePrinterRegData("Value"));
    EXPECT_EQ(ReadValue("Value"), Bytes{1});
}

TEST_F(PrinterValues, AreDeletedWhereTheyAre) {
    const PrinterData pPrinterData = Open(CONNECTION);
    for (const bool isRegistryOpen : {true, false}) {   // else the spooler does it
        host::Settings().administrator = isRegistryOpen;
        WriteValue("Value", {1}, REG_BINARY, ",,server,Sample Remote");
        EXPECT_TRUE(pPrinterData->DeletePrinterRegData("Value"));
        EXPECT_EQ(ReadValue("Value", ",,server,Sample Remote"), Bytes{});
        EXPECT_TRUE(pPrinterData->DeletePrinterRegData("Value")) << "gone already";
    }
    WriteValue("Value", {1}, REG_BINARY, ",,server,Sample Remote");
    host::Settings().administrator = true;
    // The registry's answer that there is no such value mustn't end the deletion, because the
    // spooler still has to be asked.
    host::Fail("RegDeleteValueW", ERROR_FILE_NOT_FOUND);   // only the server has it
    EXPECT_TRUE(pPrinterData->DeletePrinterRegData("Value"));
    EXPECT_EQ(ReadValue("Value", ",,server,Sample Remote"), Bytes{});
    EXPECT_FALSE(HasKey(HKEY_LOCAL_MACHINE, u"System\\CurrentControlSet\\Control\\Print\\Printers\\server")) << "a key of no printer";
}

TEST_F(PrinterValues, KeysAreDeletedWholeAndOnlyByName) {
    const PrinterData pPrinterData = Open();
    for (const WCHAR* szPath : {u"Test\\a\\b\\c", u"Test\\a\\d", u"Test\\e"}) ASSERT_TRUE(CreateRegKey(HKEY_CURRENT_USER, szPath));
    // A trailing backslash leaves an empty last name and would thus mean Test itself, with the
    // sibling e in it. Such a path is refused like an empty, missing or null one.
    for (const char* szPath : {"", "Test\\", "Test\\none"}) EXPECT_FALSE(pPrinterData->DeleteKey(HKEY_CURRENT_USER, szPath));
    EXPECT_FALSE(pPrinterData->DeleteKey(HKEY_CURRENT_USER, nullptr));
    EXPECT_TRUE(pPrinterData->DeleteKey(HKEY_CURRENT_USER, "Test\\a"));
    EXPECT_FALSE(HasKey(HKEY_CURRENT_USER, u"Test\\a"));
    EXPECT_TRUE(HasKey(HKEY_CURRENT_USER, u"Test\\e"));
}

TEST_F(PrinterValues, TheUserHasACopyOfThePrintersKey) {
    const PrinterData pPrinterData = Open(), pOther = Open(MONO);
    const BYTE bData = 5;
    // The last argument allows the key to be made. With FALSE and no key the write fails and
    // creates no part of the path.
    EXPECT_FALSE(pPrinterData->SetLocalPrinterRegData("Value", REG_BINARY, &bData, 1, FALSE));
    EXPECT_FALSE(HasKey(HKEY_CURRENT_USER, u"System"));
    for (CPrinterData* p : {pPrinterData.get(), pOther.get()})
        for (const char* szName : {"Value", static_cast<const char*>(nullptr)})
            EXPECT_TRUE(p->SetLocalPrinterRegData(szName, REG_BINARY, &bData, 1, TRUE));

    BYTE bRead = 0;
    DWORD cbData = 1;
    EXPECT_TRUE(pPrinterData->GetLocalPrinterRegData(nullptr, &bRead, &cbData));
    EXPECT_EQ(bRead, 5);
    EXPECT_FALSE(CPrinterData().DeleteUserPrinterKey()) << "without a name it would be the key of all printers";
    EXPECT_TRUE(pPrinterData->DeleteUserPrinterKey());
    EXPECT_FALSE(pPrinterData->GetLocalPrinterRegData("Value", &bRead, &cbData));
    EXPECT_TRUE(pOther->GetLocalPrinterRegData("Value", &bRead, &cbData));
}

TEST_F(PrinterValues, EachUserHasValuesOfHisOwn) {
    BecomeClient();
    const PrinterData pPrinterData = Open(CONNECTION);
    const Bytes data{1, 2};
    EXPECT_FALSE(pPrinterData->HasUserReg("anything"));
    EXPECT_TRUE(pPrinterData->SetUserReg("Value", data.data(), REG_BINARY, 2));
    EXPECT_EQ(UserValue(u",,server,Sample Remote", u"Value"), data);
    // The question is whether the printer has a user key at all: storing Value makes the answer
    // true for another name too, though not for null.
    EXPECT_TRUE(pPrinterData->HasUserReg("anything"));
    EXPECT_FALSE(pPrinterData->HasUserReg(nullptr));

    DWORD cbData = 0;
    // Asking for the size alone counts as success here, in contrast to GetPrinterRegData. Deleting
    // a missing value fails, in contrast to DeletePrinterRegData.
    EXPECT_TRUE(pPrinterData->GetUserReg("Value", nullptr, &cbData));
    EXPECT_EQ(cbData, 2u);
    Bytes read(2);
    EXPECT_TRUE(pPrinterData->GetUserReg("Value", read.data(), &cbData));
    EXPECT_EQ(read, data);
    host::Settings().user = u"other";
    EXPECT_FALSE(pPrinterData->GetUserReg("Value", nullptr, &cbData));
    host::Settings().user = u"client";
    EXPECT_TRUE(pPrinterData->DeleteUserReg("Value"));
    EXPECT_FALSE(pPrinterData->DeleteUserReg("Value"));
    EXPECT_FALSE(pPrinterData->DeleteUserReg(nullptr));
}

TEST_F(PrinterValues, PrintersThatTheCodePageCantTellApartHaveKeysOfTheirOwn) {
    // In code page 1252 the first two names both turn into five question marks, so a key made from
    // the converted name would be shared.
    const host::Text names[] = {u"打印机一层", u"打印机一楼", u"Büro", u"\\\\server\\Обмен"};
    for (const UINT uCodePage : {1252, 936, 932}) {
        host::Settings().ansiCodePage = uCodePage;
        // All names are written before one is read: printers that shared a key would then give the
        // number of the last writer.
        for (BYTE bData = 0; bData < std::size(names); ++bData) {
            const bool isConnection = names[bData].starts_with(u"\\\\");
            host::AddQueue({.name = names[bData], .driver = COLOUR, .port = PORT, .server = isConnection ? u"server" : u""});
            EXPECT_TRUE(Open(names[bData].c_str())->SetUserReg("Value", &bData, REG_BINARY, 1)) << bData;
        }
        for (BYTE bData = 0; bData < std::size(names); ++bData) {
            const PrinterData pPrinterData = Open(names[bData].c_str());
            BYTE bRead = 99;
            DWORD cbRead = 1;
            EXPECT_TRUE(pPrinterData->GetUserReg("Value", &bRead, &cbRead));
            EXPECT_EQ(bRead, bData) << uCodePage;
            EXPECT_TRUE(pPrinterData->DeleteUserReg("Value"));
        }
    }
    const BYTE bData = 7;
    EXPECT_TRUE(Open(u"Büro")->SetUserReg("Value", &bData, REG_BINARY, 1));
    EXPECT_EQ(UserValue(u"Büro", u"Value"), Bytes{7}) << "the key that older drivers used";
}

TEST_F(PrinterValues, WithoutANameThereIsNoUserKey) {
    CPrinterData printerData;
    const BYTE bData = 5;
    // With the parent key in place a failed write can't be blamed on its absence. The last check
    // looks in that parent for a stray value.
    ASSERT_TRUE(CreateRegKey(HKEY_CURRENT_USER, u"SOFTWARE\\Velmora Drun"));
    EXPECT_FALSE(printerData.SetUserReg("Value", &bData, REG_BINARY, 1));
    EXPECT_FALSE(printerData.HasUserReg("anything"));
    EXPECT_EQ(UserValue(u"", u"Value"), Bytes{});
}

// A rendering connection has a name here and one on its server; older programs stored values under either.
class RenderingConnectionValues : public PrinterValues {
protected:
    void SetUp() override {
        PrinterValues::SetUp();
        // The local name is \\CSR|office\{1}, and the printerName stored for it leads to
        // \\office\Big. Its 8 bytes are the three letters and the terminator in two-byte units.
        host::AddQueue({.name = u"{1}", .driver = COLOUR, .port = PORT, .server = u"CSR|office"});
        const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE,
                                         u"Software\\Microsoft\\Windows NT\\CurrentVersion\\Print\\Providers\\Client Side Rendering Print "
                                         u"Provider\\Servers\\office\\Printers\\{1}\\DsSpooler");
        RegSetValueExW(hKey.get(), u"printerName", 0, REG_SZ, reinterpret_cast<const BYTE*>(u"Big"), 8);
        m_pPrinterData = Open(u"\\\\CSR|office\\{1}");
        ASSERT_EQ(m_pPrinterData->GetServerPrinterName(), host::Text(u"\\\\office\\Big"));
    }
    void TearDown() override {
        // Released before the base class tears down, not after it with the fixture's members.
        m_pPrinterData.reset();
        PrinterValues::TearDown();
    }

    static void Store(const host::Text& keyName, const Bytes& data) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, (u"SOFTWARE\\Velmora Drun\\" + keyName).c_str());
        RegSetValueExW(hKey.get(), u"Value", 0, REG_BINARY, data.data(), static_cast<DWORD>(data.size()));
    }

    PrinterData m_pPrinterData;
};

TEST_F(RenderingConnectionValues, AreFoundUnderEitherName) {
    const BYTE bData = 9;
    EXPECT_TRUE(m_pPrinterData->SetUserReg("Value", &bData, REG_BINARY, 1));
    EXPECT_EQ(UserValue(u",,office,Big", u"Value"), Bytes{9});
    BYTE bRead = 0;
    DWORD cbRead = 1;
    EXPECT_TRUE(m_pPrinterData->GetUserReg("Value", &bRead, &cbRead));
    EXPECT_EQ(bRead, 9);

    // Now the server's key has one byte and the local one three. With room for two the call must
    // fail and report 3; going on to the value that fits would return the wrong key's data.
    // Deleting then has to remove both.
    Store(u",,CSR|office,{1}", {1, 2, 3});
    Bytes small(2);
    cbRead = 2;
    EXPECT_FALSE(m_pPrinterData->GetUserReg("Value", small.data(), &cbRead)) << "the other key's value isn't this one";
    EXPECT_EQ(cbRead, 3u);
    EXPECT_TRUE(m_pPrinterData->DeleteUserReg("Value"));
    EXPECT_FALSE(m_pPrinterData->GetUserReg("Value", nullptr, &cbRead));
}

// Else the former one would go on being read, as the login of somebody who has changed it.
TEST_F(RenderingConnectionValues, AreReplacedWhereTheyAreRead) {
    Store(u",,CSR|office,{1}", {1});
    const BYTE bData = 2;
    // Even with an open that fails during the write the former value must not stay in front: the
    // read has to give 2, not 1.
    host::Fail("RegOpenKeyExW", ERROR_REGISTRY_IO_FAILED);
    EXPECT_TRUE(m_pPrinterData->SetUserReg("Value", &bData, REG_BINARY, 1));
    BYTE bRead = 0;
    DWORD cbRead = 1;
    EXPECT_TRUE(m_pPrinterData->GetUserReg("Value", &bRead, &cbRead));
    EXPECT_EQ(bRead, bData);
}

TEST_F(RenderingConnectionValues, PolicyAnswersAreTakenOnce) {
    for (const WCHAR* szKey : {u",,CSR|office,{1}\\PolicyManager", u",,office,Big\\PolicyManager"}) {
        Store(szKey, {1, 2, 3});
        Bytes data(2);
        DWORD cbData = 2;
        // An answer is deleted just when it was handed over whole. Too little room leaves it in
        // place even with TRUE, FALSE reads without deleting, and the first successful read with
        // TRUE ends it.
        EXPECT_FALSE(m_pPrinterData->GetDeleteRegistryData(u"Value", data.data(), &cbData, TRUE));
        data.resize(3);
        cbData = 3;
        EXPECT_TRUE(m_pPrinterData->GetDeleteRegistryData(u"Value", data.data(), &cbData, FALSE));
        EXPECT_TRUE(m_pPrinterData->GetDeleteRegistryData(u"Value", data.data(), &cbData, TRUE)) << "deleted before it was read";
        EXPECT_EQ(data, (Bytes{1, 2, 3}));
        EXPECT_FALSE(m_pPrinterData->GetDeleteRegistryData(u"Value", data.data(), &cbData, TRUE));
    }
}

TEST_F(RenderingConnectionValues, PolicyAnswersLeaveNoCopyBehind) {
    for (const WCHAR* szKey : {u",,CSR|office,{1}\\PolicyManager", u",,office,Big\\PolicyManager"}) Store(szKey, {1});
    BYTE bData = 0;
    DWORD cbData = 1;
    // One read with TRUE has to clear both keys, or the same answer would be found again under the
    // other name.
    EXPECT_TRUE(m_pPrinterData->GetDeleteRegistryData(u"Value", &bData, &cbData, TRUE));
    EXPECT_FALSE(m_pPrinterData->GetDeleteRegistryData(u"Value", &bData, &cbData, TRUE));
}

TEST_F(PrinterValues, PrintHelpersReachTheUsersOwnKey) {
    const PrinterData pPrinterData = Open();
    const BYTE bData = 5;
    // With the current user's key out of reach an ordinary program fails, while the print helper
    // gets to the key another way. The setting is restored before UserValue, which reads
    // HKEY_CURRENT_USER itself.
    host::Settings().currentUserKey = false;
    EXPECT_FALSE(pPrinterData->SetUserReg("Value", &bData, REG_BINARY, 1));
    host::Settings().programPath = u"C:\\Windows\\SPLWOW64.EXE";
    EXPECT_TRUE(pPrinterData->SetUserReg("Value", &bData, REG_BINARY, 1));
    DWORD cbData = 0;
    EXPECT_TRUE(pPrinterData->GetUserReg("Value", nullptr, &cbData));
    host::Settings().currentUserKey = true;
    EXPECT_EQ(UserValue(COLOUR, u"Value"), Bytes{5});
}

// A job would be charged to somebody else's code otherwise.
TEST_F(PrinterValues, PrintHelpersKeepUsersApart) {
    constexpr char KEY[] = "SOFTWARE\\Velmora Drun\\Sample Colour";
    host::Settings().programPath = u"C:\\Windows\\System32\\PrintIsolationHost.exe";
    const PrinterData pPrinterData = Open();
    const auto read = [&] { return pPrinterData->ReadUserValue("Value").Get<BYTE>(); };
    const auto write = [&](BYTE bData) { EXPECT_TRUE(pPrinterData->SetUserReg("Value", &bData, REG_BINARY, 1)); };
    write(1);
    for (const BYTE bUser : {BYTE{2}, BYTE{3}}) {
        const SystemHandle hToken(host::UserToken(host::Text(1, u'a' + bUser)));
        SetThreadToken(nullptr, hToken.get());
        // The thread now acts for another user, who has no value yet. 0 is the default for that; 1
        // would be the program's value and 2 that of the user before.
        EXPECT_EQ(read(), 0);
        write(bUser);
        EXPECT_EQ(read(), bUser);
        EXPECT_EQ(UserValue(COLOUR, u"Value"), Bytes{1}) << "the program's own";

        // The answer is put under the program's own key although the thread acts for a user, and
        // it must still be found there, once.
        SetRegistryNumber(HKEY_CURRENT_USER, KEY + std::string("\\PolicyManager"), "Answer", bUser);   // the client of print management
        DWORD dwAnswer = 0, cbAnswer = sizeof dwAnswer;
        EXPECT_TRUE(pPrinterData->GetDeleteRegistryData(u"Answer", &dwAnswer, &cbAnswer, TRUE));
        EXPECT_EQ(dwAnswer, bUser);
        EXPECT_FALSE(pPrinterData->GetDeleteRegistryData(u"Answer", &dwAnswer, &cbAnswer, TRUE));

        // When the user's key can't be opened the value counts as unreadable; falling back on the
        // program's key would give 1.
        host::Fail("RegOpenCurrentUser", ERROR_REGISTRY_IO_FAILED);
        EXPECT_EQ(read(), std::nullopt);
    }
    RevertToSelf();
    EXPECT_EQ(read(), 1) << "values from before";
}

TEST_F(PrinterValues, ProgramsLearnWhichPrinterPrints) {
    EXPECT_TRUE(Open(CONNECTION)->SetPrinterNameToUserReg("SOFTWARE\\Velmora Drun", "PrinterName"));
    const host::Text name = u",,server,Sample Remote";
    const auto* pBytes = reinterpret_cast<const BYTE*>(name.c_str());
    // Stored in the comma form as UTF-16 with its terminator: 22 characters and one more make 46
    // bytes.
    EXPECT_EQ(UserValue(u"", u"PrinterName"), Bytes(pBytes, pBytes + (name.size() + 1) * 2));
}

TEST_F(PrinterValues, AnEmptyLockPasswordIsNone) {
    const PrinterData pPrinterData = Open();
    // A value that was never written counts as no password, not as an error.
    EXPECT_EQ(pPrinterData->HasGUILockPassword(), false);
    const std::pair<Bytes, bool> cases[] = {{{}, false}, {Bytes(32), false}, {Bytes(32, 1), true}};
    for (const auto& [password, isSet] : cases) {
        WriteValue("ZUDPassword", password);
        EXPECT_EQ(pPrinterData->HasGUILockPassword(), isSet) << password.size();
    }
}

}   // namespace
