// How long people wait for a universal printer's device when they open its sheets, and what it still tells later.
#include <atomic>
#include <set>
#include "host/ConfigurationTool.h"
#include "host/SelectionPages.h"
#include "plugin/DeviceObjects.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPD.h"
#include "universal/setup/DeviceAssignment.h"
#include "universal/setup/NewPrinter.h"

namespace {

// Hosts outside this set stay silent to questions, even if they answer echo requests. SetUp fills
// it anew because one test adds to it.
std::set<std::string> g_awake;              // answer questions
// Atomic because several questions may be under way at once.
std::atomic<int> g_nAsked, g_nUnanswered;   // questions; each silence takes its time

// Plays the devices. Silence is nullopt and is counted; an object without a value gives empty
// text, which is still an answer.
std::optional<std::string> Answer(const std::string& host, const std::string& objectId, const std::string&) {
    ++g_nAsked;
    if (!g_awake.contains(host)) return ++g_nUnanswered, std::nullopt;
    if (objectId == OID_STATUS) return "3";
    return objectId == OID_MAKER_MODEL || objectId == OID_DESCRIPTION ? "DX 4030" : "";
}

// What one opening cost. Questions without an answer are counted rather than timed: {2000, 1}
// means two seconds for names and echoes, and one such question.
struct Wait {
    ULONGLONG ullMilliseconds;   // for names and echoes
    int nUnanswered;

    bool operator==(const Wait&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const Wait& wait) {
        return out << wait.ullMilliseconds << " ms and " << wait.nUnanswered << " questions";
    }
};

class DeviceWaits : public UniversalPrinter {
protected:
    // Four kinds of device: DEVICE answers questions, OFF answers nothing, FILTERED answers
    // questions but no echo requests, and STARTING answers echo requests but no questions until a
    // test wakes it.
    static constexpr char16_t DEVICE[] = u"10.0.0.21", OFF[] = u"10.0.0.13", FILTERED[] = u"10.0.0.61", STARTING[] = u"10.0.0.41";
    // In clock ticks of 100 nanoseconds: 60 seconds times 10,000,000. An hour is 36,000,000,000,
    // too much for 32 bits, hence the wide type.
    static constexpr ULONGLONG MINUTE = 600'000'000;

    void SetUp() override {
        UniversalPrinter::SetUp();
        constexpr DWORD ASK_WHEN_MISSING = 1;
        host::Settings().timeScale = 0.01;
        // What a name that can't be found costs. No row of the waits table expects it, as the
        // server that is gone is measured on the second opening.
        host::Settings().failedLookupMs = 2300;
        // A fixed start; tests move the clock on themselves when time has to pass.
        host::Settings().clock = 0x01DB000000000000;
        host::AddPeer({.name = u"starting", .addresses = {"10.0.0.41"}});
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        PlayConfigurationTool();
        UseAnswers(Answer);
        g_awake = {"10.0.0.11", "10.0.0.21", "10.0.0.61"};
        OpenUniversal()->WritePrinterNumber("QzUpdOptionsPrompt", ASK_WHEN_MISSING);
        host::OnDialog(IDD_ASKING, [](HWND) {});
        host::OnDialog(IDD_SELECTION, [](HWND hwnd) { EndDialog(hwnd, IDOK); });
    }
    void TearDown() override {
        // An expectation and not an assertion, so the base still cleans up after a failure.
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    // The device has told its options. Behind print management it is another one than the port's.
    void Connect(const host::Text& port) const {
        // Other ports, such as the release queue, are added by the test itself.
        if (port.starts_with(u"10.")) AddNetworkPort(port);
        ASSERT_TRUE(MoveToPort(*OpenUniversal(), port));
        OpenUniversal()->WritePrinterText("UniversalLastKnownPrinterPort", m_server.empty() ? port : DEVICE);
        // Marks the options as known, so that openings have no reason to look for them. A test
        // about that search sets it back or adds a printer of its own.
        OpenUniversal()->SetUniversalDeviceConfigOnce(TRUE);
    }
    // Opens the printer as a sheet does and returns what that cost. Each call works on a new
    // printer object, so whatever spares a later opening its wait must be kept outside that
    // object.
    Wait Open(SheetKind kind = SheetKind::Document, const WCHAR* szPrinter = UNIVERSAL) {
        const PrinterData pPrinter = OpenUniversal(szPrinter);
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        SetPrintManagement(setup, !m_server.empty(), m_server);
        setup.StateFlags.bDefaultSetup = TRUE;
        // Waits and messages from before the check would count against it, so they are thrown
        // away. Messages from the check itself stay for CountWarnings, which has to run before the
        // next opening.
        host::TakeWaits();
        host::TakeMessages();
        g_nAsked = g_nUnanswered = 0;
        EXPECT_TRUE(CUPD(*pPrinter, GetModule()).CheckPrinterAssignment(kind));
        pPrinter->IsTPHServerPort();   // each sheet wants to know
        return {host::TakeWaits(), g_nUnanswered};
    }
    // Takes the messages out of the host, so each warning is counted once.
    static int CountWarnings() {
        const std::vector<host::Message> messages = host::TakeMessages();
        return static_cast<int>(std::ranges::count(messages, u"Velmora Drun Universal", &host::Message::caption));
    }

    host::Text m_server = {};   // of print management, as the setup names it; empty: that isn't in use
};

TEST_F(DeviceWaits, TakeEachSilenceOnce) {
    constexpr char16_t QUEUE[] = u"Hold queue", HUB[] = u"10.0.0.40", WIRELESS[] = u"10.0.0.42";
    constexpr Wait NONE{0, 0};
    host::AddPort({.name = QUEUE, .monitor = u"Release Monitor", .description = u"Release Port"});
    host::AddPeer({.name = u"hub", .addresses = {"10.0.0.40"}});
    host::AddPeer({.name = u"wireless", .addresses = {"10.0.0.42"}, .delayMs = 900});
    const struct {
        const char* what;
        host::Text port, server;
        SheetKind kind;
        // False measures the second opening. The first one bears the failed lookup, and its waits
        // are discarded.
        bool bFirst;   // of this user's openings
        Wait administrator, others;
    } cases[] = {
        {"a release queue", QUEUE, u"", SheetKind::Document, true, NONE, NONE},
        {"a server that can't be found", DEVICE, u"gone", SheetKind::Document, false, NONE, NONE},
        {"a server that is found", HUB, u"hub", SheetKind::Document, true, NONE, NONE},
        {"a server by its address", HUB, HUB, SheetKind::Document, true, NONE, NONE},
        {"a device that is off", OFF, u"", SheetKind::Document, true, {2000, 1}, NONE},
        {"its properties", OFF, u"", SheetKind::Device, true, {1000, 1}, NONE},
        {"a device that sleeps", STARTING, u"", SheetKind::Document, true, NONE, NONE},
        {"a wireless device that sleeps", WIRELESS, u"", SheetKind::Document, true, {900, 0}, NONE},
        {"a firewall that drops echo requests", FILTERED, u"", SheetKind::Document, true, {1000, 0}, NONE},
        {"properties behind it", FILTERED, u"", SheetKind::Device, true, NONE, NONE},
    };
    // People without administrator rights are expected to wait for nothing in all ten rows. For
    // administrators a wireless device costs its own delay of 900 ms, while a filtered one costs a
    // full 1000.
    for (const auto& [what, port, server, kind, bFirst, administrator, others] : cases) {
        m_server = server;
        for (const bool bAdministrator : {false, true}) {
            host::Settings().user = u"anna";
            // Set in each round, as the turn before may have ended as a client without these
            // rights.
            host::Settings().administrator = true;
            Connect(port);
            if (bAdministrator)
                host::Settings().user = Utf16FromUtf8(what);   // who hasn't opened it yet
            else
                BecomeClient();
            if (!bFirst) Open(kind);
            EXPECT_EQ(Open(kind), bAdministrator ? administrator : others) << what << ", administrator: " << bAdministrator;
        }
    }
}

// It answers echo requests before questions. One that never answers those is asked more and more rarely.
TEST_F(DeviceWaits, ADeviceThatWasStillStartingTellsItsOptionsLater) {
    Connect(STARTING);
    // Undoes what Connect has set, so this printer still lacks its options.
    OpenUniversal()->SetUniversalDeviceConfigOnce(FALSE);
    Open();
    EXPECT_EQ(CountWarnings(), 1);
    int nQuestions = 0, nWarnings = 0;
    // One opening each minute. Asking on every one would leave at least 100 questions unanswered
    // instead of 7, and the warning from before the loop must not come back.
    for (int nMinute = 1; nMinute <= 100; ++nMinute) {
        host::Settings().clock += MINUTE;
        nQuestions += Open().nUnanswered;
        nWarnings += CountWarnings();
    }
    EXPECT_EQ(nQuestions, 7);
    EXPECT_EQ(nWarnings, 0);

    g_awake.insert("10.0.0.41");
    // Long enough for the next question to fall due even after the pauses have grown.
    host::Settings().clock += 100 * MINUTE;
    Open();
    EXPECT_TRUE(OpenUniversal()->GetUniversalDeviceConfigOnce());
    char szModel[MAX_PATH] = {};
    EXPECT_STREQ(OpenUniversal()->GetUniversalModelName(szModel), "DX 4030");
}

TEST_F(DeviceWaits, APrinterThatWasSavedForOneDeviceLearnsItsOptionsOrWarnsOnce) {
    const struct {
        const WCHAR* szDevice;
        int nWarnings;
        bool bConfigured;
    } cases[] = {{DEVICE, 0, true}, {FILTERED, 0, true}, {STARTING, 1, false}, {OFF, 0, false}};
    // An echo without answers to questions brings the warning, as for STARTING; silence on both
    // brings none, as for OFF. FILTERED shows that options are learned even without an echo.
    for (const auto& [szDevice, nWarnings, bConfigured] : cases) {
        // The address serves as the printer's name too, which keeps the four printers apart.
        ASSERT_EQ(AddPrinterForDevice(*OpenUniversal(), {szDevice, szDevice, u"DX 4030"}), szDevice);
        int nWarned = 0;
        for (int nTime = 0; nTime < 3; ++nTime) {
            host::Settings().clock += MINUTE;
            Open(SheetKind::Document, szDevice);
            nWarned += CountWarnings();
        }
        EXPECT_EQ(nWarned, nWarnings) << Utf8FromUtf16(szDevice);
        EXPECT_EQ(OpenUniversal(szDevice)->GetUniversalDeviceConfigOnce(), bConfigured) << Utf8FromUtf16(szDevice);
    }
}

// It prints through the server, which tells no options, whatever the device.
TEST_F(DeviceWaits, APrinterThatWasSavedBehindAServerLooksForItsOptionsOnce) {
    m_server = u"10.0.0.40";
    host::AddPeer({.name = u"hub", .addresses = {"10.0.0.40"}});
    Connect(m_server);
    const PrinterData pUniversal = OpenUniversal();
    SetPrintManagement(*pUniversal->GetPrinterSetup(), TRUE, m_server);
    pUniversal->SetDeviceVerified(TRUE);
    pUniversal->SetTPHPortName("10.0.0.40");
    constexpr char16_t SAVED[] = u"Saved";
    ASSERT_EQ(AddPrinterForDevice(*pUniversal, {SAVED, DEVICE, u"DX 4030"}), SAVED);
    // This opening may look for the options, so its cost isn't checked; the later ones must cost
    // nothing.
    Open(SheetKind::Document, SAVED);
    for (int nHour = 1; nHour <= 3; ++nHour) {
        host::Settings().clock += 60 * MINUTE;
        // The round brackets keep the comma inside the braces from splitting the macro's
        // arguments.
        EXPECT_EQ(Open(SheetKind::Document, SAVED), (Wait{0, 0})) << nHour;
    }
}

// Who was at home may choose a device in the office on the same day. Its port is then the one that changes.
TEST_F(DeviceWaits, AServerIsLookedForAgainBeforeAnybodyChoosesTheFirstDevice) {
    m_server = u"hub";
    AddNetworkPort(OFF);
    ASSERT_TRUE(MoveToPort(*OpenUniversal(), OFF));
    Open();
    // The fallback is the opposite of what is expected, here and below, so a value that was never
    // written fails both checks.
    EXPECT_TRUE(OpenUniversal()->ReadUserValue("IsTPHServerPort").Get<DWORD>().value_or(FALSE));
    // From now on the name leads to another address than the port's, so the port can no longer
    // pass for the server's.
    host::AddPeer({.name = u"hub", .addresses = {"10.0.0.40"}});
    Open();
    EXPECT_FALSE(OpenUniversal()->ReadUserValue("IsTPHServerPort").Get<DWORD>().value_or(TRUE));
}

}   // namespace
