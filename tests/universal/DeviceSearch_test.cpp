/*
 * Runs device searches and device inquiries against simulated peers and a scripted module, and
 * checks what they report. Each test starts a search and pumps its thread's messages; two
 * callbacks collect the found devices in a map and count the ends, and the test compares the map
 * with what it expects. Tests of misbehaving devices let the module's functions block in a shared
 * wait guarded by one mutex. That holds the threads in a known state until a stop or a release
 * lets them go.
 */
#include "universal/search/DeviceSearch.h"
#include <condition_variable>
#include <map>
#include <mutex>
#include "samples/agent/SnmpAgent.h"
#include "tests/Folders.h"
#include "tests/universal/UniversalPrinter.h"
#include "tests/universal/modules/Answering.h"
#include "universal/search/DeviceInquiry.h"

namespace {

// The callbacks write m_found and m_nEnds without a lock, so the tests rely on both being called
// in the thread that dispatches the messages.
class DeviceSearchTest : public UniversalPrinter {
protected:
    void TearDown() override {
        // The search is stopped before the printer it works for is torn down. Leaks are counted
        // last, when both have given up what they held.
        m_search.StopDiscovery();
        UniversalPrinter::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    // Blocks until one message arrives. A search that never reports its end therefore makes
    // AwaitEnd hang instead of fail.
    static void Dispatch() {
        MSG message;
        GetMessageW(&message, nullptr, 0, 0);
        DispatchMessageW(&message);
    }
    void AwaitEnd() {
        while (m_nEnds == 0) Dispatch();
        // Set back so that the same test can start another search and wait for that one's end.
        m_nEnds = 0;
    }
    std::map<std::string, std::string> TakeFound() { return std::exchange(m_found, {}); }

    // Models are appended, not assigned: a device reported twice would read "Alpha mAlpha m" and
    // fail the comparison.
    std::map<std::string, std::string> m_found;   // model by name, with its colour
    int m_nEnds = 0;
    // Declared after the map and the counter, so it is destroyed before them and its callbacks
    // never meet members that are gone.
    DeviceSearch m_search{[this](const FoundDevice& device) {
                              m_found[device.hostName.empty() ? device.address : device.hostName] +=
                                  device.model + (device.bColour ? " c" : " m");
                          },
                          [this] { ++m_nEnds; }};
};

// ---- real devices ------------------------------------------------------------------------------------------------------------------

using RealDevices = DeviceSearchTest;

TEST_F(RealDevices, TenAmongAThousandAddressesAreFoundWhileTheWindowAnswers) {
    const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"));
    std::ofstream table(PlatformPath(host::Text(DRIVER_FOLDER) + u"QvDiscover.txt"));
    for (int n = 0; n < 1000; ++n) {
        // 250 addresses for each third part: n = 550 gives 550 / 250 = 2 and 550 % 250 + 1 = 51,
        // thus 10.1.2.51. As 550 % 100 is 50, that is one of the ten devices, the one looked up at
        // the end.
        const std::string address = "10.1." + std::to_string(n / 250) + "." + std::to_string(n % 250 + 1);
        const bool bDevice = n % 100 == 50;
        host::AddPeer({.name = u"", .addresses = {address}, .agent = bDevice ? agent.GetPlace() : ""});
        if (!bDevice) table << address << " delay 5000\n";
    }
    // Closing writes out what is still buffered; the search has to find the whole table.
    table.close();
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked);

    const HWND hwnd = CreateWindowExW(0, u"STATIC", nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    constexpr UINT WM_PING = WM_APP;
    int nPings = 0;
    PostMessageW(hwnd, WM_PING, 0, 0);
    // Each ping posts the next one, so the number of rounds shows how often this thread got its
    // turn. A search that blocked it would leave few pings by the end.
    while (m_nEnds == 0) {
        MSG message;
        GetMessageW(&message, nullptr, 0, 0);
        if (message.message == WM_PING) {
            ++nPings;
            Sleep(1);
            PostMessageW(hwnd, WM_PING, 0, 0);
        }
        DispatchMessageW(&message);
    }
    DestroyWindow(hwnd);
    EXPECT_GT(nPings, 50);
    EXPECT_EQ(m_found.size(), 10u);
    EXPECT_EQ(m_found["10.1.2.51"], "Sample Colour c");
}

TEST_F(RealDevices, ASearchCanBeLimited) {
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked, {.onlyHost = "10.0.0.22"});
    AwaitEnd();
    EXPECT_EQ(TakeFound(), (std::map<std::string, std::string>{{"10.0.0.22", "DX 4030 m"}}));
    // Nothing is expected at this address, yet the search must still report its end, or AwaitEnd
    // wouldn't return.
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked, {.onlyHost = "10.0.0.99"});
    AwaitEnd();
    EXPECT_TRUE(m_found.empty());
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked,
                            {.isIn = [](const std::string& address) { return address == "10.0.0.24"; }});
    AwaitEnd();
    EXPECT_EQ(TakeFound(), (std::map<std::string, std::string>{{"10.0.0.24", "Other Maker 7 m"}}));
}

// ---- devices and modules that misbehave -----------------------------------------------------------------------------------------------

std::mutex g_lock;
std::condition_variable g_changed;
// g_nWaiting is the number of threads inside Hang at the moment. g_nStops only grows, so a waiting
// thread can tell a new stop from those before its time.
int g_nWaiting = 0, g_nStops = 0;
bool g_bDeaf = false, g_bReleased = false;

// Until somebody ends all that runs.
void Hang() {
    std::unique_lock lock(g_lock);
    // Only a stop after this point counts: a thread that enters at 4 leaves at 5, and the stops
    // before it don't wake it. While g_bDeaf is set, stops are ignored and only g_bReleased helps.
    const int nStops = g_nStops;
    ++g_nWaiting;
    g_changed.notify_all();
    g_changed.wait(lock, [=] { return g_bReleased || (g_nStops != nStops && !g_bDeaf); });
    --g_nWaiting;
}
void EndHanging() {
    const std::lock_guard guard(g_lock);
    ++g_nStops;
    g_changed.notify_all();
}

class StrangeDevices : public DeviceSearchTest {
protected:
    static constexpr char SYSTEM_NAME[] = ".1.3.6.1.2.1.1.5.0";

    void SetUp() override {
        DeviceSearchTest::SetUp();
        // The test of the module that never returns leaves both flags set. With g_bReleased still
        // true, Hang would return at once in the tests after it.
        g_bDeaf = g_bReleased = false;
        const host::Text path = host::Text(DRIVER_FOLDER) + u"qvDiscover.dll";
        // copy_file fails when its target exists, so a module left by an earlier test has to go
        // first.
        std::filesystem::remove(PlatformPath(path));
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/Answering.dll", PlatformPath(path));
        m_hModule.reset(LoadLibraryW(path.c_str()));
        Answer([](const std::string&, const std::string&, const std::string&) -> std::optional<std::string> { return ""; });
    }
    void TearDown() override {
        // Threads of the search may be running the module's code, so they are ended before the
        // handle is given up.
        m_search.StopDiscovery();
        m_hModule.reset();
        DeviceSearchTest::TearDown();
    }

    void Answer(AnswerQuestion pfnAnswer) { FindExport<void (*)(AnswerQuestion)>(m_hModule, "SetAnswer")(pfnAnswer); }
    // A plain function pointer: the lambdas given here can't capture anything and share state with
    // their test through globals and statics.
    void Discover(void (*pfnDiscover)(bool isIPv6, const ReportDevice& report)) {
        const Discovery discovery{pfnDiscover, EndHanging};
        FindExport<void (*)(const Discovery*)>(m_hModule, "SetDiscovery")(&discovery);
    }
    // Polls instead of blocking in GetMessageW, since a thread that enters Hang sends no message.
    // The number must match exactly; with more threads waiting than expected this doesn't return.
    static void AwaitWaiting(int nWaiting) {
        while (true) {
            MSG message;
            while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) DispatchMessageW(&message);
            Sleep(1);
            const std::lock_guard guard(g_lock);
            if (g_nWaiting == nWaiting) return;
        }
    }

    ModuleHandle m_hModule;
};

TEST_F(StrangeDevices, EachNameIsListedOnceAndLeadsToItsDevice) {
    host::AddPeer({.name = u"alpha", .addresses = {"10.2.0.1"}});
    Discover([](bool isIPv6, const ReportDevice& report) {
        report(isIPv6 ? "fe80::1" : "10.2.0.1", "Alpha");
        report("10.2.0.1", "Alpha");
        report("10.2.0.2", "Borrows a name");
        report("10.2.0.3", "Has no name");
        report(nullptr, "Nowhere");
        report("10.2.0.4", nullptr);
    });
    Answer([](const std::string& host, const std::string& objectId, const std::string&) -> std::optional<std::string> {
        return objectId == SYSTEM_NAME && host != "10.2.0.3" ? "alpha" : "";
    });
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::Needed);
    AwaitEnd();
    EXPECT_EQ(TakeFound(), (std::map<std::string, std::string>{{"alpha", "Alpha m"}}));

    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked);   // what was listed before may be listed again
    AwaitEnd();
    EXPECT_EQ(TakeFound().size(), 4u);
}

TEST_F(StrangeDevices, ALostAnswerLeavesTheOthers) {
    static constexpr char SUPPLY3[] = ".1.3.6.1.2.1.43.11.1.1.5.1.3";
    static std::atomic<int> nColourAsked;
    nColourAsked = 0;
    Discover([](bool isIPv6, const ReportDevice& report) {
        if (!isIPv6) report("10.2.0.1", "Alpha");
    });
    Answer([](const std::string&, const std::string& objectId, const std::string&) -> std::optional<std::string> {
        // The counter rises only for this object. The first question is lost and the second gets
        // "3", so the device counts as a colour device only if the search asks again.
        if (objectId == SUPPLY3 && ++nColourAsked == 2) return "3";
        return std::nullopt;
    });
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::Asked);
    AwaitEnd();
    // Its name is asked for but never answered, and the device is still listed, by its address.
    EXPECT_EQ(TakeFound(), (std::map<std::string, std::string>{{"10.2.0.1", "Alpha c"}}));
}

TEST_F(StrangeDevices, ManyWithEndlessTextsAreAllAsked) {
    Discover([](bool isIPv6, const ReportDevice& report) {
        for (int n = 0; n < 3000 && !isIPv6; ++n) report(std::to_string(n).c_str(), std::string(5000, '%').c_str());
    });
    Answer([](const std::string&, const std::string&, const std::string&) { return std::optional(std::string(5000, '3')); });
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked);
    AwaitEnd();
    EXPECT_EQ(m_found.size(), 3000u);
    // The last device reported, so nothing was dropped at the end. Its text of 5000 characters
    // arrives cut to 259, with the percent signs as they were.
    EXPECT_EQ(m_found["2999"], std::string(259, '%') + " m");
}

TEST_F(StrangeDevices, AStopInTheMiddleEndsSearchesAndQuestions) {
    Discover([](bool, const ReportDevice& report) {
        report("10.2.0.1", "Alpha");
        report("10.2.0.2", "Beta");
        Hang();
        report("10.2.0.3", "Too late");
    });
    Answer([](const std::string&, const std::string&, const std::string&) { return Hang(), std::optional<std::string>("3"); });
    constexpr int DEVICES = 2, QUESTIONS = 3;      // the names, side by side
    for (int nRound = 0; nRound < 3; ++nRound) {   // a search under way gives way to the next one
        m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::Needed);
        // 1 + 2 * 3 = 7 threads: the module's search hangs after two reports, and three questions
        // hang for each of the two devices.
        AwaitWaiting(1 + DEVICES * QUESTIONS);
    }
    m_search.StopDiscovery();
    // Zero right after the call: StopDiscovery returns only when its threads have left Hang. A
    // stopped search reports neither late devices nor an end.
    EXPECT_EQ(g_nWaiting, 0);
    EXPECT_FALSE(m_search.IsRunning());
    EXPECT_TRUE(m_found.empty());
    EXPECT_EQ(m_nEnds, 0);
}

TEST_F(StrangeDevices, DetailsOfASilentDeviceKeepNobodyWaiting) {
    Discover([](bool, const ReportDevice&) {});
    Answer([](const std::string& host, const std::string&, const std::string&) -> std::optional<std::string> {
        if (host == "10.2.0.1") Hang();
        return "3";
    });
    const HWND hwnd = CreateWindowExW(0, u"STATIC", nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    DeviceInquiry inquiry;
    const auto ask = [&](const WCHAR* szAddress) {
        inquiry.Start(std::make_shared<DeviceQueries>(GetPrinter()), {.address = szAddress}, hwnd, WM_APP);
    };
    ask(u"10.2.0.1");
    AwaitWaiting(1);
    EXPECT_FALSE(inquiry.Take());
    ask(u"10.2.0.2");
    // Handles a single message, so the answer for the second device must be announced by the first
    // one that comes, although the question to the first device still hangs.
    Dispatch();
    const std::optional<DeviceAnswer> answer = inquiry.Take();
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->device.address + u" " + answer->device.serial + u" " + answer->status, u"10.2.0.2 3 Ready");
    inquiry.Stop();
    EXPECT_EQ(g_nWaiting, 0);
    DestroyWindow(hwnd);
}

TEST_F(StrangeDevices, AModuleThatNeverReturnsIsLeftAlone) {
    Discover([](bool, const ReportDevice&) { Hang(); });
    g_bDeaf = true;
    host::Settings().timeScale = 0.01;
    m_search.StartDiscovery(GetPrinter(), DeviceSearch::HostNames::NotAsked);
    AwaitEnd();   // after a long silence
    m_search.StopDiscovery();
    // The search has reported its end and was stopped, but the module's thread is still in Hang,
    // deaf to the stop.
    EXPECT_EQ(g_nWaiting, 1);
    host::Settings().timeScale = 1;

    m_hModule.reset();
    EXPECT_TRUE(GetModuleHandleW(u"qvDiscover.dll"));   // its thread still needs it
    {
        // Set under the lock, so the waiting thread can't miss it between testing its condition
        // and falling asleep. The loop below then waits until the module is unloaded.
        const std::lock_guard guard(g_lock);
        g_bReleased = true;
        g_changed.notify_all();
    }
    while (GetModuleHandleW(u"qvDiscover.dll")) Sleep(1);
}

}   // namespace
