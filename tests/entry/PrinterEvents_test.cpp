/*
 * Tells the driver of printers and drivers that come, change and go, and checks the printer's
 * data, the user's registry keys and the programs started. Most tests send an event through Tell
 * or Upgrade and read back the result with the fixture's helpers. Removal tests send the
 * initializing event first, since otherwise there would be no data to remove. Failures are set
 * with host::Fail for one platform function and switched off again before the results are read,
 * where they would disturb the reading.
 */
#include <map>
#include <thread>
#include "common/Handles.h"
#include "tests/entry/DriverTest.h"

namespace {

constexpr char USER_KEYS[] = "SOFTWARE\\Velmora Drun\\";
// A connection's key is written with commas, because a backslash would divide it into several
// registry keys.
constexpr char REMOTE_KEY[] = ",,server,Sample Remote";
constexpr WCHAR INSTALLER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\WbrInst.exe";

class PrinterEvents : public DriverTest {
protected:
    using Values = std::map<std::u16string, host::Bytes>;

    // The token travels in the last parameter of the event; without one it is 0.
    BOOL Tell(const WCHAR* szPrinterName, int nEvent, HANDLE hToken = nullptr) const {
        return Export<PFN_DRVPRINTEREVENT>("DrvPrinterEvent")(const_cast<WCHAR*>(szPrinterName), nEvent, 0,
                                                              reinterpret_cast<LPARAM>(hToken));
    }
    BOOL Upgrade(const WCHAR* szPrinterName) const {
        DRIVER_UPGRADE_INFO_1 info{const_cast<WCHAR*>(szPrinterName), nullptr};
        return Export<PFN_DRVUPGRADEPRINTER>("DrvUpgradePrinter")(1, reinterpret_cast<BYTE*>(&info));
    }

    static Values ReadPrinterData(const WCHAR* szPrinterName) {
        Values values;
        const PrinterHandle hPrinter = OpenPrinterByName(szPrinterName);
        for (DWORD i = 0;; ++i) {
            WCHAR szName[300];
            host::Bytes data(20000);
            DWORD cbName = 0, cbData = 0;
            // The room for the name is given in bytes, hence sizeof and not 300. The first answer
            // other than success ends the list, which is normally the end of the data.
            if (EnumPrinterDataW(hPrinter.get(), i, szName, sizeof szName, &cbName, nullptr, data.data(), 20000, &cbData)) return values;
            data.resize(cbData);
            values[szName] = data;
        }
    }

    static void WriteUserValue(const std::string& key, const char* szValueName, DWORD dwType, const host::Bytes& data) {
        SetRegistryValue(HKEY_CURRENT_USER, USER_KEYS + key, szValueName, dwType, data.data(), data.size());
    }
    // A missing key or value reads as 0, so tests have to store something else to tell kept from
    // removed.
    static DWORD ReadUserNumber(const std::string& key, const char* szValueName) {
        DWORD dwValue = 0, cbValue = sizeof dwValue;
        HKEY hKey = nullptr;
        if (RegOpenKeyExA(HKEY_CURRENT_USER, (USER_KEYS + key).c_str(), 0, KEY_READ, &hKey) != ERROR_SUCCESS) return 0;
        RegQueryValueExA(hKey, szValueName, nullptr, nullptr, reinterpret_cast<BYTE*>(&dwValue), &cbValue);
        RegCloseKey(hKey);
        return dwValue;
    }
    static bool HasUserKey(const std::string& key) {
        HKEY hKey = nullptr;
        if (RegOpenKeyExA(HKEY_CURRENT_USER, (USER_KEYS + key).c_str(), 0, KEY_READ, &hKey) != ERROR_SUCCESS) return false;
        RegCloseKey(hKey);
        return true;
    }

    static void SkipInstaller() {
        constexpr DWORD ON = 1;
        HKEY hKey = nullptr;
        // The key is only opened and not created, so it has to be there already.
        RegOpenKeyExA(HKEY_LOCAL_MACHINE, DRIVER_KEY, 0, KEY_ALL_ACCESS, &hKey);
        RegSetValueExA(hKey, "WBRInstSkip", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&ON), sizeof ON);
        RegCloseKey(hKey);
    }
    // Takes the programs started since the last call, so that every step of a test sees just its
    // own. A program other than the installer is an error here already.
    static std::vector<host::Text> TakeCommandLines() {
        std::vector<host::Text> lines;
        for (const host::Started& started : host::TakeStarted()) {
            EXPECT_EQ(started.file, INSTALLER);
            lines.push_back(started.commandLine);
        }
        return lines;
    }
};

TEST_F(PrinterEvents, ANewPrinterIsSetUpOnce) {
    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
    EXPECT_EQ(ReadValue("UMDriverInstalled"), (host::Bytes{1, 0, 0, 0}));
    EXPECT_EQ(ReadValue("QzTelemetry"), host::Bytes(4));
    EXPECT_FALSE(ReadValue("FeatureSet1").empty());
    EXPECT_FALSE(ReadValue("Setup").empty());
    const host::Bytes module = ReadValue("SPLUserModePrinterDriver");
    // Exactly 12 bytes; with a closing zero the text would have 13 and differ.
    EXPECT_EQ(std::string(module.begin(), module.end()), "QVNC60_X.dll") << "stored without its end";

    // The first set-up stored 0 here. A second one would do so again, and the 1 would be lost.
    WriteValue("QzTelemetry", {1, 0, 0, 0}, REG_DWORD);
    const Values before = ReadPrinterData(COLOUR);
    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
    EXPECT_EQ(ReadPrinterData(COLOUR), before);
}

// Each round lets one more value be stored before the disk is full, until the set-up gets through.
// So it is broken off once at each place, and every round continues from what the last one left.
TEST_F(PrinterEvents, ASetUpThatBreaksOffIsDoneAgain) {
    const Values before = ReadPrinterData(MONO);
    for (int nStored = 0; ReadValue("UMDriverInstalled").empty(); ++nStored) {
        // Ends the test if the set-up never completes, which would otherwise loop forever.
        ASSERT_LT(nStored, 100);
        host::Fail("SetPrinterDataW", ERROR_DISK_FULL, nStored, 1000);
        // Written anew in every round, because a set-up that gets far enough may remove the
        // preference.
        WriteUserValue("Sample Colour", "PageSizePreference", REG_BINARY, {1, 2, 3, 4});
        const BOOL bDone = Tell(COLOUR, PRINTER_EVENT_INITIALIZE);
        // The mark must be there exactly when the driver reports success, or a half-done set-up
        // would be taken for a finished one.
        EXPECT_EQ(bDone, !ReadValue("UMDriverInstalled").empty()) << nStored;
        // The bytes 1, 2, 3, 4 read as a little-endian number give 0x04030201. A set-up that
        // breaks off this early must not have touched them.
        if (!bDone && nStored < 3) { EXPECT_EQ(ReadUserNumber("Sample Colour", "PageSizePreference"), 0x04030201u); }
        host::Fail("SetPrinterDataW", ERROR_DISK_FULL, 0, 0);
    }
}

TEST_F(PrinterEvents, APrinterWhoseDataCannotBeReadIsNotTakenForSetUp) {
    constexpr int FOR_GOOD = 100'000;
    // An unreadable value isn't a missing one: the driver has to report failure and not set up a
    // printer that may be set up already.
    host::Fail("GetPrinterDataW", ERROR_INVALID_HANDLE, 0, FOR_GOOD);
    EXPECT_FALSE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
    // Switched off first, as ReadValue below has to get at the data.
    host::Fail("GetPrinterDataW", 0, 0, 0);
    EXPECT_TRUE(ReadValue("UMDriverInstalled").empty());
    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
    EXPECT_EQ(ReadValue("UMDriverInstalled"), (host::Bytes{1, 0, 0, 0}));
}

TEST_F(PrinterEvents, AUserWhoMayNotSetThePrinterUpKeepsHisPreferences) {
    BecomeClient();
    WriteUserValue("Sample Colour", "PageSizePreference", REG_BINARY, {1, 2, 3, 4});
    // The event succeeds although this user can't store the set-up; his preference must not be
    // dropped for a set-up that didn't happen.
    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
    EXPECT_EQ(ReadUserNumber("Sample Colour", "PageSizePreference"), 0x04030201u);
}

TEST_F(PrinterEvents, RemovingAPrinterRemovesItsDataAndNothingElse) {
    for (const WCHAR* szPrinterName : {COLOUR, MONO, CONNECTION}) EXPECT_TRUE(Tell(szPrinterName, PRINTER_EVENT_INITIALIZE));
    // Each key gets a value so that it exists. The subkey matters: RegDeleteKeyW doesn't remove a
    // key that still has subkeys, so they have to go first.
    for (const char* szKey :
         {"Sample Colour", "Sample Colour\\PolicyManager", "Sample Mono", "BIDI Support\\Sample Colour", "BIDI Support\\Sample Mono"})
        WriteUserValue(szKey, "kept", REG_BINARY, {1});
    const Values mono = ReadPrinterData(MONO), remote = ReadPrinterData(CONNECTION);
    // Makes sure that there is something to remove, else the empty result below would prove
    // nothing.
    ASSERT_GT(ReadPrinterData(COLOUR).size(), 5u);

    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_DELETE));
    EXPECT_EQ(ReadPrinterData(COLOUR), Values());
    EXPECT_FALSE(HasUserKey("Sample Colour"));
    EXPECT_FALSE(HasUserKey("BIDI Support\\Sample Colour"));
    EXPECT_EQ(ReadPrinterData(MONO), mono);
    EXPECT_EQ(ReadPrinterData(CONNECTION), remote);
    EXPECT_TRUE(HasUserKey("Sample Mono"));
    EXPECT_TRUE(HasUserKey("BIDI Support\\Sample Mono"));
}

TEST_F(PrinterEvents, RemovingAConnectionLeavesTheServersQueueAlone) {
    EXPECT_TRUE(Tell(CONNECTION, PRINTER_EVENT_INITIALIZE));
    const Values before = ReadPrinterData(CONNECTION);
    ASSERT_GT(before.size(), 5u);
    // All three events remove the user's key for the connection, and none may touch the data that
    // lie on the server. The key is written again each time because the event before removed it.
    for (const int nEvent : {PRINTER_EVENT_DELETE_CONNECTION, PRINTER_EVENT_CACHE_DELETE, PRINTER_EVENT_DELETE}) {
        WriteUserValue(REMOTE_KEY, "gone", REG_BINARY, {1});
        // A local printer's key has to survive the removal of the connection.
        WriteUserValue("Sample Colour", "kept", REG_BINARY, {1});
        EXPECT_TRUE(Tell(CONNECTION, nEvent));
        EXPECT_EQ(ReadPrinterData(CONNECTION), before) << nEvent;
        EXPECT_FALSE(HasUserKey(REMOTE_KEY)) << nEvent;
        EXPECT_TRUE(HasUserKey("Sample Colour")) << nEvent;
    }
}

TEST_F(PrinterEvents, TellsWhenSomethingIsLeftOfARemovedPrinter) {
    // A single failure is enough to leave data behind. The first three rows also show that the
    // user's key goes even if the printer's data stay, and the last one shows the reverse, so one
    // failed step doesn't stop the other.
    const struct {
        const char* szFunction;
        int times;
        bool arePrinterDataLeft, isUserKeyLeft;
    } cases[] = {
        {"DeletePrinterDataW", 1, true, false},
        {"DeletePrinterDataW", 1000, true, false},
        {"EnumPrinterDataW", 1, true, false},
        {"RegDeleteKeyW", 1000, false, true},
    };
    for (const auto& [szFunction, times, arePrinterDataLeft, isUserKeyLeft] : cases) {
        // Sets the printer up again, since the round before ended with all its data removed.
        EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
        WriteUserValue("Sample Colour", "Value", REG_BINARY, {1});
        host::Fail(szFunction, ERROR_DISK_FULL, 0, times);
        EXPECT_FALSE(Tell(COLOUR, PRINTER_EVENT_DELETE)) << szFunction;
        EXPECT_EQ(ReadPrinterData(COLOUR).empty(), !arePrinterDataLeft) << szFunction;
        EXPECT_EQ(HasUserKey("Sample Colour"), isUserKeyLeft) << szFunction;
        host::Fail(szFunction, 0, 0, 0);
        // With the failure gone, a second event finishes what the first one left.
        EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_DELETE)) << szFunction;
        EXPECT_EQ(ReadPrinterData(COLOUR), Values());
    }
}

TEST_F(PrinterEvents, AFailedRemovalLocksNobodyOut) {
    host::Fail("EnumPrinterDataW", ERROR_ACCESS_DENIED);
    // The result doesn't matter here, only that a removal which breaks off lets go of what it
    // holds.
    Tell(COLOUR, PRINTER_EVENT_DELETE);
    // Asked from another thread, because a lock that its owner may enter again wouldn't stop this
    // one. If it were still held, the test would hang in join.
    std::thread([&] { EXPECT_TRUE(Tell(MONO, PRINTER_EVENT_INITIALIZE)); }).join();
}

TEST_F(PrinterEvents, TheSpoolersThreadIsItselfAgainAfterwards) {
    const SystemHandle hToken(host::UserToken(u"client"));
    // The unknown printer takes the path on which the event fails; the thread must be back to its
    // own user after that one too.
    for (const WCHAR* szPrinterName : {COLOUR, u"No such printer"}) {
        // Comparing the pointers is enough, as the list holds COLOUR itself.
        EXPECT_EQ(Tell(szPrinterName, PRINTER_EVENT_INITIALIZE, hToken.get()), szPrinterName == COLOUR);
        WCHAR szUser[100];
        DWORD cchUser = std::size(szUser);
        GetUserNameW(szUser, &cchUser);
        EXPECT_EQ(szUser, host::Text(u"user"));
    }
    EXPECT_TRUE(ReadValue("UMDriverInstalled").empty());   // the token's user may only print
}

TEST_F(PrinterEvents, DevicesAreAskedOnceInAWhile) {
    EXPECT_TRUE(Tell(MONO, PRINTER_EVENT_INITIALIZE));
    {
        // Stored within a block of its own, so that this object is gone before the events are
        // sent.
        const PrinterData pPrinterData = Open(MONO);
        pPrinterData->GetPrinterSetup()->DeviceFlags.bSilentAutoConfig = TRUE;
        pPrinterData->SavePrinterSetup();
    }
    WriteUserValue("BIDI Support\\Sample Mono", "ModelName", REG_SZ, {'M', 0});   // else the newer tool is asked every time
    // The clock counts in steps of 100 nanoseconds, so a second has ten million.
    constexpr ULONGLONG SECOND = 10'000'000, START = 0x01DB000000000000;
    // The rows build on each other. 20 seconds after the noted time it stays, after 21 it is
    // replaced. The last row lies before the time noted by the third, and a clock set back also
    // notes a new time instead of waiting.
    const struct {
        ULONGLONG ullClock, ullNoted;
    } cases[] = {{START, START},
                 {START + 20 * SECOND, START},
                 {START + 21 * SECOND, START + 21 * SECOND},
                 {START - SECOND, START - SECOND}};   // set back
    for (const auto& [ullClock, ullNoted] : cases) {
        host::Settings().clock = ullClock;
        EXPECT_TRUE(Tell(MONO, PRINTER_EVENT_CONFIGURATION_UPDATE));
        const std::string key = "VACTimer\\Sample Mono";
        // The time is kept as two 32-bit halves. The upper one is widened before the shift, which
        // would otherwise go beyond its type.
        EXPECT_EQ(ULONGLONG{ReadUserNumber(key, "TimeH")} << 32 | ReadUserNumber(key, "TimeL"), ullNoted);
    }
}

TEST_F(PrinterEvents, ANewNetworkPrinterIsConfiguredByItsDevice) {
    constexpr char RESULTS[] = "BIDI Support\\Sample Colour";
    Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
    // The port's type makes this a network printer; port and queue have to be there before the
    // event is sent.
    host::AddPort({u"10.0.0.1", u"Standard TCP/IP Port", u"Standard TCP/IP Port"});
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = u"10.0.0.1", .server = u""});
    // Plays the device's tool: when the driver starts it, the results are written to the registry,
    // where the driver looks for them, and 0 is returned as the exit code.
    host::OnStart(u"vact2.exe", [&](const auto&, const auto&) {
        host::Bytes report(332);
        // The byte counts 256 times its value here: 0x10 * 256 = 4096.
        report[25] = 0x10;   // 4096 MB
        WriteUserValue(RESULTS, "ModelName", REG_SZ, {'S', 'a', 'm', 'p', 'l', 'e', 0});
        WriteUserValue(RESULTS, "ReturnVal", REG_BINARY, report);
        for (const char* szTrays : {"IntrayVal", "OuttrayVal"}) WriteUserValue(RESULTS, szTrays, REG_BINARY, {});
        WriteUserValue(RESULTS, "Status", REG_BINARY, {0});
        return 0u;
    });
    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_INITIALIZE));
    EXPECT_EQ(Open()->GetPrinterSetup()->dwMemorySize, 4096u);
}

// An installer replaces one file after the other, and programs open the printer meanwhile.
TEST_F(PrinterEvents, AnUpgradeReachesModulesThatWereReplacedLast) {
    const auto replace = [](const char16_t* szFile) { host::SetFileVersion(DRIVER_FOLDER + host::Text(szFile), 3, 9, 0, 0); };
    const auto readLanguage = [] { return ReadValue("PDL1"); };
    Open()->GetDevModeW();
    replace(u"QVFs60_X.dll");
    // Opening the printer between the two replacements lets the driver take notice of the first
    // file already. The upgrade has to read the language again all the same, because the second
    // file came later.
    Open()->GetDevModeW();
    const host::Bytes former = readLanguage();
    replace(u"QVPd60_X.dll");
    EXPECT_TRUE(Upgrade(COLOUR));
    EXPECT_NE(readLanguage(), former);
}

TEST_F(PrinterEvents, AnUpgradeTellsTheServiceThePrintersServer) {
    // This server name contains quotation marks and can't be put between them in a command line.
    // The upgrade succeeds, but no program is started.
    host::AddQueue({.name = u"Odd", .driver = COLOUR, .port = PORT, .server = u"a\" -x \"b"});
    host::AddQueue({.name = u"Rendered", .driver = COLOUR, .port = PORT, .server = u"CSR|server"});
    // A local printer passes an empty server, a connection passes its server with both
    // backslashes, and a leading "CSR|" is dropped.
    const struct {
        const WCHAR* szPrinterName;
        std::vector<host::Text> parameters;
    } cases[] = {{COLOUR, {u" -r \"\""}},
                 {CONNECTION, {u" -r \"\\\\server\""}},
                 {u"\\\\CSR|server\\Rendered", {u" -r \"server\""}},
                 {u"\\\\a\" -x \"b\\Odd", {}}};
    for (const auto& [szPrinterName, parameters] : cases) {
        EXPECT_TRUE(Upgrade(szPrinterName));
        std::vector<host::Text> expected;
        for (const host::Text& text : parameters) expected.push_back(u'"' + host::Text(INSTALLER) + u'"' + text);
        EXPECT_EQ(TakeCommandLines(), expected);
    }
    EXPECT_FALSE(Upgrade(u"No such printer"));
    EXPECT_FALSE(Export<PFN_DRVUPGRADEPRINTER>("DrvUpgradePrinter")(1, nullptr));
    // Has to follow the refused call directly, as any other call may change the last error.
    EXPECT_EQ(GetLastError(), DWORD{ERROR_INVALID_HANDLE});
}

TEST_F(PrinterEvents, WhereTheInstallerIsSwitchedOffAnUpgradeEndsIt) {
    SkipInstaller();
    // Two programs run, so that the test sees the installer end and the other one go on.
    const DWORD dwInstaller = host::AddProgram(INSTALLER), dwOther = host::AddProgram(u"C:\\other.exe");
    const SystemHandle hInstaller(OpenProcess(PROCESS_ALL_ACCESS, FALSE, dwInstaller));
    const SystemHandle hOther(OpenProcess(PROCESS_ALL_ACCESS, FALSE, dwOther));
    EXPECT_TRUE(Upgrade(COLOUR));
    // A process handle is signalled once its process has ended; waiting 0 milliseconds only asks
    // for the state.
    EXPECT_EQ(WaitForSingleObject(hInstaller.get(), 0), DWORD{WAIT_OBJECT_0});
    EXPECT_EQ(WaitForSingleObject(hOther.get(), 0), DWORD{WAIT_TIMEOUT});
    EXPECT_EQ(TakeCommandLines(), std::vector<host::Text>());
}

TEST_F(PrinterEvents, TheServiceComesWithAConnectionToo) {
    EXPECT_TRUE(Tell(COLOUR, PRINTER_EVENT_ADD_CONNECTION));
    EXPECT_EQ(TakeCommandLines(), std::vector<host::Text>()) << "a printer of this computer";
    BecomeClient();
    EXPECT_TRUE(Tell(CONNECTION, PRINTER_EVENT_ADD_CONNECTION));
    // The service is added for a connection even when the user is a mere client of the server.
    EXPECT_EQ(TakeCommandLines(), std::vector<host::Text>{u'"' + host::Text(INSTALLER) + u"\" ADDWBSERVICE"});
}

TEST_F(PrinterEvents, TheServiceComesAndGoesWithTheDriver) {
    const auto pfnTell = Export<PFN_DRVDRIVEREVENT>("DrvDriverEvent");
    const host::Text program = u'"' + host::Text(INSTALLER) + u"\" ";
    EXPECT_TRUE(pfnTell(DRIVER_EVENT_INITIALIZE, 0, nullptr, 0));
    EXPECT_TRUE(pfnTell(DRIVER_EVENT_DELETE, 0, nullptr, 0));
    // An event that is neither of the two above is accepted and starts nothing, so only two
    // command lines follow.
    EXPECT_TRUE(pfnTell(3, 0, nullptr, 0));
    EXPECT_EQ(TakeCommandLines(), (std::vector<host::Text>{program + u"ADDWBSERVICE", program + u"REMOVEWBSERVICE"}));
    // A program that can't be started doesn't make the driver's event fail.
    host::RefuseStart(u"WbrInst.exe", ERROR_ACCESS_DENIED);
    EXPECT_TRUE(pfnTell(DRIVER_EVENT_INITIALIZE, 0, nullptr, 0));
}

}   // namespace
