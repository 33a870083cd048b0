/*
 * Plays the external configuration tool and checks how CVSACT starts it, waits for it and takes
 * over its results. The tool leaves its findings and a status byte in the registry, under a key
 * for the printer; PlayTool sets what it does, and the Write functions stand for what it leaves
 * there. Configure then runs CVSACT, and the tests look at the printer's setup or at the recorded
 * command line. Much of this is about results that must not be used: old, incomplete, oversized or
 * belonging to another model.
 */
#include <atomic>
#include <chrono>
#include <cstring>
#include "api/UniversalRecords.h"
#include "common/Handles.h"
#include "host/DesktopFonts.h"
#include "platform/windows.h"
#include "tests/TidyWindow.h"
#include "tests/printerdata/PrinterTest.h"
#include "universal/setup/CVSACT.h"

namespace {

// A printer whose device the newer tool can ask, on a TCP/IP port.
class ConfigurationTool : public PrinterTest {
protected:
    static constexpr char16_t TCP_PORT[] = u"IP_10.0.0.1";
    static constexpr char16_t PORTS[] = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Monitors\\";
    static constexpr char16_t RESULTS[] = u"Software\\Velmora Drun\\BIDI Support\\Sample Colour";
    // Status bytes: the tool writes the first when it begins and the second once its findings are
    // complete.
    static constexpr BYTE WORKING = 0xFF, FINISHED = 0;
    static constexpr DWORD MEMORY = 4096;   // of the device

    void SetUp() override {
        PrinterTest::SetUp();
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        host::AddPort({TCP_PORT, u"Standard TCP/IP Port", u"Standard TCP/IP Port"});
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = TCP_PORT, .server = u""});
        SetPortValue(u"Standard TCP/IP Port", u"IPAddress", u"10.0.0.1");
        host::Settings().timeScale = 0.01;
    }

    static void SetPortValue(const host::Text& monitor, const WCHAR* szValue, const host::Text& text, const host::Text& port = TCP_PORT) {
        const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, (PORTS + monitor + u"\\Ports\\" + port).c_str());
        RegSetValueExW(hKey.get(), szValue, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                       static_cast<DWORD>((text.size() + 1) * sizeof(WCHAR)));
    }
    // The model is made to know both tools, in this object only; tests of the older tool clear
    // SupportVACT2 afterwards.
    static PrinterData OpenDevice(const WCHAR* szPrinterName = COLOUR) {
        PrinterData pPrinterData = Open(szPrinterName);
        pPrinterData->GetModelHeader()->Flags3.SupportVACT = pPrinterData->GetModelHeader()->Flags6.SupportVACT2 = TRUE;
        return pPrinterData;
    }
    static BOOL Configure(CPrinterData& printer) {
        CVSACT device(printer);
        return device.Init() && device.SilentAutoConfig(TRUE, FALSE) && device.SaveData(TRUE);
    }

    // ---- what the tool leaves ----
    static void Write(const char* szValue, const void* pData, std::size_t cbData) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, RESULTS);
        RegSetValueExA(hKey.get(), szValue, 0, REG_BINARY, static_cast<const BYTE*>(pData), static_cast<DWORD>(cbData));
    }
    static void WriteStatus(BYTE bStatus) { Write("Status", &bStatus, 1); }
    // Writes no status, so a test can still spoil single values before the driver is told that the
    // results are complete.
    static void WriteFindings(DWORD dwMemory, const std::string& model) {
        TOOL_RETURN_VAL device{};
        device.dwMemorySize = dwMemory;
        device.dwPunchKinds = 2;
        device.dwPunchKind1 = 4;
        Write("ModelName", model.c_str(), model.size() + 1);
        Write("ReturnVal", &device, sizeof device);
        Write("IntrayVal", "", 0);
        Write("OuttrayVal", "", 0);
    }
    // The status has to come last: once it reads FINISHED the driver may take the findings.
    static void WriteResults(DWORD dwMemory = MEMORY, const std::string& model = "Sample Colour") {
        WriteFindings(dwMemory, model);
        WriteStatus(FINISHED);
    }
    static void PlayTool(std::function<void(const std::function<bool()>& stopAsked)> play) {
        // Keeps a copy of play, since the tool is started only after PlayTool has returned.
        host::OnStart(u"vact2.exe", [=](const host::Started&, const std::function<bool()>& stopAsked) {
            play(stopAsked);
            return 0u;
        });
    }
    // Never ends of its own accord, so a test gets past it only if the driver asks the tool to
    // stop.
    static void Hang(const std::function<bool()>& stopAsked) {
        while (!stopAsked()) Sleep(10);
    }

    struct Run {
        const char* what;   // the tool does
        std::function<void(const std::function<bool()>& stopAsked)> play;
        bool bDone;
    };
    // Three sizes tell where the memory came from: 3072 are the old results, 2048 the printer's
    // own setting and 4096 what the tool finds now. A finished run must end with 4096 and a failed
    // one with 2048; 3072 would mean that old results were used.
    static void ExpectOldResultsIgnored(const std::vector<Run>& runs) {
        for (const auto& [what, play, bDone] : runs) {
            WriteResults(3072);
            PlayTool(play);
            const PrinterData pPrinterData = OpenDevice();
            pPrinterData->GetPrinterSetup()->dwMemorySize = 2048;
            EXPECT_EQ(Configure(*pPrinterData), bDone) << what;
            EXPECT_EQ(pPrinterData->GetPrinterSetup()->dwMemorySize, bDone ? MEMORY : 2048) << what;
        }
    }
};

TEST_F(ConfigurationTool, WhatItFindsIsStoredWithThePrinter) {
    // Reports that it is at work and delivers later, so the driver has to go on waiting after the
    // first status.
    PlayTool([](auto&) {
        WriteStatus(WORKING);
        Sleep(3000);
        WriteResults();
    });
    EXPECT_TRUE(Configure(*OpenDevice()));
    // Opened anew, so these values come from what SaveData stored.
    const PrinterData pPrinterData = Open();
    EXPECT_EQ(pPrinterData->GetPrinterSetup()->dwMemorySize, MEMORY);
    EXPECT_EQ(pPrinterData->GetPrinterSetup()->wPunchUnit, 3);
    EXPECT_TRUE(pPrinterData->GetPrinterSetup()->bPunchFourOnly);
}

// The sizes are 2048, 3072 and 4096, and a value halfway goes up: 2559 is nearer to 2048, while
// 2560 lies 512 from both and becomes 3072. The largest DWORD must end at 4096, so the distance
// must not wrap around.
TEST_F(ConfigurationTool, MemoryIsTheNearestSizeOfTheModel) {
    const struct {
        DWORD dwReported, dwSet;
    } cases[] = {{0, 2048}, {2048, 2048}, {2559, 2048}, {2560, 3072}, {3000, 3072}, {3584, 4096}, {0xFFFFFFFF, 4096}};
    for (const auto& [dwReported, dwSet] : cases) {
        PlayTool([=](auto&) { WriteResults(dwReported); });
        const PrinterData pPrinterData = OpenDevice();
        EXPECT_TRUE(Configure(*pPrinterData));
        EXPECT_EQ(pPrinterData->GetPrinterSetup()->dwMemorySize, dwSet) << dwReported;
    }
}

TEST_F(ConfigurationTool, OldResultsNeverPassForNewOnes) {
    ExpectOldResultsIgnored({
        {"ends at once", [](auto&) {}, false},
        {"dies at work", [](auto&) { WriteStatus(WORKING); }, false},
        {"takes its time to begin",
         [](auto&) {
             // All this time the old, finished results would still be there if the driver hadn't
             // made them invalid before the start.
             Sleep(5000);
             WriteResults();
         },
         true},
        {"another model", [](auto&) { WriteResults(MEMORY, "Sample Mono"); }, false},
        {"no model", [](auto&) { WriteResults(MEMORY, ""); }, false},
    });
}

TEST_F(ConfigurationTool, OldResultsNeverPassForThoseOfAToolThatHangs) {
    host::Settings().timeScale = 0.001;   // it is waited for to the end
    ExpectOldResultsIgnored({
        {"at once", Hang, false},
        {"at work",
         [](auto& stopAsked) {
             WriteStatus(WORKING);
             Hang(stopAsked);
         },
         false},
    });
}

TEST_F(ConfigurationTool, ResultsThatCantBeReadChangeNothing) {
    PlayTool([](auto&) { WriteResults(); });
    int nFailed = 0;
    // Lets one registry read fail, a later one in each round. Once nRead exceeds the number of
    // reads nothing fails any more and the configuration succeeds, so both branches below are
    // reached.
    for (int nRead = 0; nRead < 40; ++nRead) {
        const PrinterData pPrinterData = OpenDevice();
        PRINTER_SETUP& setup = *pPrinterData->GetPrinterSetup();
        setup.dwMemorySize = 2048;
        CVSACT device(*pPrinterData);
        // Done before the failure is set, so that only the reads of SilentAutoConfig are counted.
        ASSERT_TRUE(device.Init());
        // A copy of the whole setup: a failed read must not leave even a part of the findings in
        // it.
        const PRINTER_SETUP before = setup;
        host::Fail("RegQueryValueExA", ERROR_REGISTRY_IO_FAILED, nRead);
        const BOOL bDone = device.SilentAutoConfig(TRUE, FALSE);
        // Lifted at once, or it could hit the next printer that is opened.
        host::Fail("RegQueryValueExA", 0, 0, 0);
        nFailed += !bDone;
        if (bDone)
            EXPECT_EQ(setup.dwMemorySize, MEMORY) << nRead;
        else
            EXPECT_FALSE(std::memcmp(&before, &setup, sizeof setup)) << nRead;
    }
    EXPECT_GT(nFailed, 4);
}

TEST_F(ConfigurationTool, ResultsOfOddSizesAreBounded) {
    // Filled with ones, the long report has 0x01010101 in each of its DWORD counts, while the tool
    // leaves no trays at all. The three trays serve the opposite case, in which the report counts
    // none.
    const host::Bytes longReport(400, 1), shortReport(100), trays(176 * 3);
    const struct {
        const char *what, *szValue;
        const void* pData;
        std::size_t cbData;
        bool bDone;
    } cases[] = {
        {"short report", "ReturnVal", shortReport.data(), shortReport.size(), true},
        {"more trays counted than told, and more than is known", "ReturnVal", longReport.data(), longReport.size(), true},
        {"empty report", "ReturnVal", "", 0, true},
        {"more trays than counted", "IntrayVal", trays.data(), trays.size(), false},
        {"endless model name", "ModelName", trays.data(), trays.size(), false},
    };
    for (const auto& [what, szValue, pData, cbData, bDone] : cases) {
        PlayTool([=](auto&) {
            WriteFindings(MEMORY, "Sample Colour");
            // Replaces one of the good values just written and comes before the status, so the
            // driver sees the odd one.
            Write(szValue, pData, cbData);
            WriteStatus(FINISHED);
        });
        const PrinterData pPrinterData = OpenDevice();
        EXPECT_EQ(Configure(*pPrinterData), bDone) << what;
    }
}

TEST_F(ConfigurationTool, IsToldTheDevicesAddress) {
    // Values stay in the registry from case to case, so the order matters: the cases with a host
    // name run while IPAddress is still the empty text written before them. A quote mark or a
    // blank in an address would end the argument or begin another, so there the tool isn't
    // started.
    const struct {
        const char* what;
        const WCHAR *szMonitor, *szValue, *szText;
        host::Text address;   // empty: the tool isn't started
    } cases[] = {
        {"address", u"Standard TCP/IP Port", u"IPAddress", u"10.0.0.7", u"IP=10.0.0.7:public"},
        {"address of one link", u"Standard TCP/IP Port", u"IPAddress", u"fe80::1%12", u"IP=fe80::1%12:public"},
        {"quote mark", u"Standard TCP/IP Port", u"IPAddress", u"10.0.0.7\" \"/O:C", u""},
        {"blank", u"Standard TCP/IP Port", u"IPAddress", u"10.0.0.7 /x", u""},
        {"no address", u"Standard TCP/IP Port", u"IPAddress", u"", u"IP=IP_10.0.0.1:public"},
        {"host name", u"Standard TCP/IP Port", u"HostName", u"printer-1.example", u"IP=printer-1.example:public"},
        {"hostile host name", u"Standard TCP/IP Port", u"HostName", u"a&b", u""},
        {"far too long", u"Standard TCP/IP Port", u"HostName", nullptr, u"IP=IP_10.0.0.1:public"},
        {"web address", u"VPrint Port", u"URL", u"IPP://10.0.0.7:631/ipp/print", u"HOST=10.0.0.7:631"},
        {"web address of a server's own kind", u"VPrint Port", u"URL", u"http://10.0.0.7/queue/x\"y", u"HOST=10.0.0.7"},
        {"hostile web address", u"VPrint Port", u"URL", u"http://10.0.0.7\"y/x", u""},
        {"the later monitor", u"Port Set Up Port", u"HostName", u"printer-2", u"HOST=printer-2"},
    };
    PlayTool([](auto&) { WriteResults(); });
    for (const auto& [what, szMonitor, szValue, szText, address] : cases) {
        // Null stands for 5000 digits, for which the port's name is used instead.
        SetPortValue(szMonitor, szValue, szText ? host::Text(szText) : host::Text(5000, u'1'));
        // Empties the record, so that the count below is that of this case alone.
        host::TakeStarted();
        EXPECT_EQ(Configure(*OpenDevice()), !address.empty()) << what;
        const auto started = host::TakeStarted();
        ASSERT_EQ(started.size(), address.empty() ? 0u : 1u) << what;
        if (address.empty()) continue;
        const host::Text program = DRIVER_FOLDER + host::Text(u"vact2.exe");
        EXPECT_EQ(started[0].file, program);
        EXPECT_EQ(Utf8FromUtf16(started[0].commandLine),
                  Utf8FromUtf16(u'"' + program + u"\" \"/C:" + address + u"\" \"/O:HKEY_CURRENT_USER\\" + RESULTS +
                                u"\" \"/F:VACT2\" \"/P:Sample Colour\""));
    }
}

// The quote marks in the name must arrive with a backslash before them; otherwise /x would become
// an argument of its own.
TEST_F(ConfigurationTool, APrintersNameStaysOneArgument) {
    host::AddQueue({.name = u"A\" /x \"B", .driver = COLOUR, .port = TCP_PORT, .server = u""});
    Configure(*OpenDevice(u"A\" /x \"B"));
    const auto started = host::TakeStarted();
    ASSERT_EQ(started.size(), 1u);
    EXPECT_TRUE(started[0].commandLine.ends_with(u" \"/P:A\\\" /x \\\"B\"")) << Utf8FromUtf16(started[0].commandLine);
}

TEST_F(ConfigurationTool, OnlyPrintersThatAskForItAreConfiguredUnasked) {
    PlayTool([](auto&) { WriteResults(); });
    for (const bool bAsks : {false, true}) {
        const PrinterData pPrinterData = OpenDevice();
        pPrinterData->GetPrinterSetup()->DeviceFlags.bSilentAutoConfig = bAsks;
        CVSACT device(*pPrinterData);
        ASSERT_TRUE(device.Init());
        // With FALSE as its first argument the printer's own flag decides; the other tests pass
        // TRUE and get a configuration without setting it.
        EXPECT_EQ(device.SilentAutoConfig(FALSE, FALSE), bAsks);
        EXPECT_EQ(host::TakeStarted().size(), bAsks ? 1u : 0u);
    }
}

TEST_F(ConfigurationTool, TheUserMayCallItOff) {
    host::Settings().timeScale = 0.1;   // the tool has time to end, on a busy machine, too
    std::atomic<bool> ended = false;
    // Ends only when asked to, and notes it. Configure may return only after that, which the check
    // of ended below makes sure of.
    PlayTool([&](auto& stopAsked) {
        WriteStatus(WORKING);
        Hang(stopAsked);
        ended = true;
    });
    AddDesktopFonts();
    constexpr struct {
        LANGID language;
        int nDpi;
        std::string_view button, caption;
    } variants[] = {{0x0409, 96, "Cancel", "Printer configuration"},
                    {0x0409, 144, "Cancel", "Printer configuration"},
                    {0x0407, 96, "Abbrechen", "Druckerkonfiguration"},
                    {0x0407, 144, "Abbrechen", "Druckerkonfiguration"}};
    for (const auto& [language, nDpi, button, caption] : variants) {
        ended = false;
        host::Settings().userLanguage = host::Settings().userLocale = language;
        host::Settings().dpi = nDpi;
        // The handler plays the user: the button that calls off the waiting has the id IDOK,
        // whatever its caption says.
        host::OnDialog(0, [&](HWND hwnd) {
            SavePicture(hwnd, "Waiting " + std::to_string(language) + " " + std::to_string(nDpi));
            EXPECT_EQ(Utf8FromUtf16(host::Read(hwnd, IDOK)), button);
            host::Click(hwnd, IDOK);
        });
        EXPECT_FALSE(Configure(*OpenDevice()));
        EXPECT_TRUE(ended) << "it could still write into the answers of another device";
        const auto messages = host::TakeMessages();
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_EQ(Utf8FromUtf16(messages[0].caption), caption);
    }
}

TEST_F(ConfigurationTool, TheOlderOneIsFoundInTheDriversFolder) {
    const host::Text tool = DRIVER_FOLDER + host::Text(u"vact.exe");
    Put(tool, "program");
    const PrinterData pPrinterData = OpenDevice();
    EXPECT_TRUE(pPrinterData->InstallStdModules());
    pPrinterData->GetModelHeader()->Flags6.SupportVACT2 = FALSE;
    // Exits with 1 and without results, so Configure fails; what counts is which program was
    // started.
    host::OnStart(tool, [](const host::Started&, auto&) { return 1u; });
    EXPECT_FALSE(Configure(*pPrinterData));
    const auto started = host::TakeStarted();
    ASSERT_EQ(started.size(), 1u);
    EXPECT_EQ(Utf8FromUtf16(started[0].file), Utf8FromUtf16(tool));
}

// Its results have one place for all printers: nothing may come there late.
TEST_F(ConfigurationTool, TheOlderOneIsHeldToo) {
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, u"Software\\Wow6432Node\\Velmora Drun\\BIDI Support");
    RegSetValueExA(hKey.get(), "InstallPath", 0, REG_SZ, reinterpret_cast<const BYTE*>("C:\\Tool"), 8);
    const PrinterData pPrinterData = OpenDevice();
    pPrinterData->GetModelHeader()->Flags6.SupportVACT2 = FALSE;

    // Ends at once and leaves nothing. The driver has to notice that the process is gone instead
    // of waiting out its time.
    host::OnStart(u"C:\\Tool\\vact.exe", [](const host::Started&, auto&) { return 1u; });
    const auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(Configure(*pPrinterData));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3)) << "a dead one was waited for";
    const auto started = host::TakeStarted();
    ASSERT_EQ(started.size(), 1u);
    // The key given to this tool doesn't name the printer, unlike the one for the newer tool, so a
    // late writer would spoil the results of whichever printer comes next.
    EXPECT_EQ(Utf8FromUtf16(started[0].commandLine),
              "\"C:\\Tool\\vact.exe\" /C:IP=10.0.0.1:public\" /O:HKEY_CURRENT_USER\\Software\\Velmora Drun");

    std::atomic<bool> ended = false;
    host::Settings().timeScale = 0.1;   // it has time to end, on a busy machine, too
    host::OnStart(u"C:\\Tool\\vact.exe", [&](const host::Started&, const std::function<bool()>& stopAsked) {
        Hang(stopAsked);
        ended = true;
        return 1u;
    });
    AddDesktopFonts();
    // Calls off the waiting; the tool above would go on until it is asked to stop.
    host::OnDialog(0, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    EXPECT_FALSE(Configure(*pPrinterData));
    EXPECT_TRUE(ended) << "it could still write into the answers of another device";
}

TEST_F(ConfigurationTool, AServersPortIsAskedForItsAddress) {
    host::AddQueue({.name = u"Sample Remote", .driver = COLOUR, .port = TCP_PORT, .server = u"server"});
    // The address of a server's port is known to the server alone. If it refuses to tell, the tool
    // must not be started at all, not even with the port's name.
    for (const bool bAnswers : {true, false}) {
        if (!bAnswers) host::Fail("XcvDataW", ERROR_ACCESS_DENIED);
        // The result doesn't matter here, since no tool is played; only the recorded command line
        // is checked.
        Configure(*OpenDevice(CONNECTION));
        const auto started = host::TakeStarted();
        ASSERT_EQ(started.size(), bAnswers ? 1u : 0u);
        if (!bAnswers) continue;
        EXPECT_NE(started[0].commandLine.find(u"\"/C:IP=10.0.0.1:public\" "), host::Text::npos);
        EXPECT_TRUE(started[0].commandLine.ends_with(u" \"/P:,,server,Sample Remote\"")) << Utf8FromUtf16(started[0].commandLine);
    }
}

}   // namespace
