// The discovery module and real agents.
#include <arpa/inet.h>
#include <unistd.h>
#include <chrono>
#include <fstream>
#include <functional>
#include <thread>
#include "platform/windows.h"
#include "plugin/DiscoveryDll.h"
#include "samples/agent/SnmpAgent.h"
#include "tests/SmallDevice.h"
#include "tests/printerdata/PrinterTest.h"

// Declared as void* because the tests ask nothing but whether the list is null. C linkage lets the
// name resolve to the library's own function.
extern "C" void* usm_get_userList();   // those that the SNMP library knows, with their keys

namespace {

constexpr char DESCRIPTION[] = ".1.3.6.1.2.1.25.3.2.1.3.1";
// Lies above WM_USER (1024), in the range that a window class may use for itself, so it can't
// collide with a system message. The searches are handed this number, and NoteDevice recognises
// their findings by it.
constexpr UINT DEVICE_FOUND = 1128;
const std::string VALUES = FindInBuild("agent/SampleColour.conf");

// The arguments by which a version 3 user logs in, in one bundle for Ask and Search. It holds bare
// pointers and owns no text, so a copy shares its strings with the first; the tests fill it with
// literals, which outlive it.
struct User {
    const WCHAR* szName;
    BYTE bAuth;
    const WCHAR* szAuthPassword;
    BYTE bPrivacy;
    const WCHAR *szPrivacyPassword, *szAuthProtocol, *szPrivacyProtocol;
};

// Takes every message, and answers none.
class SilentAgent {
public:
    // Port 0 in the zeroed address makes the system choose a free port, which getsockname then
    // reads back for m_place. Being bound matters: a datagram to a closed port on this machine
    // would be refused at once, and the asker would meet an error where the tests want silence.
    SilentAgent() {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(m_socket, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
        m_place = "127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    }
    ~SilentAgent() { close(m_socket); }
    const std::string& GetPlace() const { return m_place; }

private:
    // Opened by the member initialiser, so it exists before the constructor's body binds it.
    const int m_socket = socket(AF_INET, SOCK_DGRAM, 0);
    std::string m_place;
};

// Loads the discovery module anew for each test and calls its exports by name, as a program would
// that has no import library. Tests register their devices with AddDevice, then ask through Ask.
class SnmpDiscovery : public PrinterTest {
protected:
    using Clock = std::chrono::steady_clock;

    void SetUp() override {
        PrinterTest::SetUp();
        m_hModule.reset(LoadLibraryW((DRIVER_FOLDER + host::Text(u"QvDiscover.dll")).c_str()));
        ASSERT_TRUE(m_hModule);
    }
    void TearDown() override {
        // The module goes before the base class takes down what it set up, in the reverse order of
        // SetUp.
        m_hModule.reset();
        PrinterTest::TearDown();
    }

    static void AddDevice(const std::string& address, const std::string& agent) {
        host::AddPeer({.name = u"printer" + Utf16FromUtf8(address), .addresses = {address}, .agent = agent});
    }

    std::string Ask(const char* szHost, const char* szObjectId = DESCRIPTION, const char* szCommunity = "public") const {
        using Function = void (*)(const char*, const char*, char*, INT, INT, INT, INT, const char*, const char*);
        // Zeroed, so that a call that writes nothing yields an empty string. Failure and an empty
        // value therefore look alike here; DiscoveryDll, used further below, tells them apart.
        char szAnswer[260] = {};
        // The last community stays "public" whatever szCommunity is, so a test with another
        // community changes just one of the two.
        FindExport<Function>(m_hModule, "GetSnmpRequest")(szHost, szObjectId, szAnswer, sizeof szAnswer, 2, 5, 1, szCommunity, "public");
        return szAnswer;
    }
    std::string Ask(const char* szHost, const User& user) const {
        using Function = void (*)(const char*, const char*, char*, INT, INT, INT, INT, const WCHAR*, BYTE, const WCHAR*, BYTE, const WCHAR*,
                                  const WCHAR*, const WCHAR*);
        // As in the other overload, silence and refusal both come out as an empty string. The
        // object asked for is fixed to DESCRIPTION.
        char szAnswer[260] = {};
        FindExport<Function>(m_hModule, "GetSnmpRequestV3")(szHost, DESCRIPTION, szAnswer, sizeof szAnswer, 2, 5, 1, user.szName,
                                                            user.bAuth, user.szAuthPassword, user.bPrivacy, user.szPrivacyPassword,
                                                            user.szAuthProtocol, user.szPrivacyProtocol);
        return szAnswer;
    }
    // How long the question takes when it is to end. Told again and again: on a busy machine it may begin after the first time.
    Clock::duration MeasureStopped(const std::function<void()>& ask) const {
        const auto start = Clock::now();
        // Sleeps before it calls, so the first stop comes about 100 ms after the start. The
        // question itself runs on the calling thread.
        const std::jthread stopping([this](const std::stop_token& hasEnded) {
            while (!hasEnded.stop_requested()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(100));
                FindExport<void (*)()>(m_hModule, "StopDiscoverSnmp")();
            }
        });
        ask();
        // The time is taken before the thread's destructor requests the stop and joins, so that
        // wait isn't counted. One more StopDiscoverSnmp may still be called after the question has
        // ended, but none after this method has returned.
        return Clock::now() - start;
    }

    ModuleHandle m_hModule;
};

// ---- single questions -----------------------------------------------------------------------------------------------------------

TEST_F(SnmpDiscovery, AnAgentAnswersInTexts) {
    const SnmpAgent agent(VALUES);
    AddDevice("10.0.0.11", agent.GetPlace());
    EXPECT_EQ(Ask("10.0.0.11"), "Sample Colour");
    // AddDevice wrote the name in small letters, so this also shows that case doesn't matter.
    EXPECT_EQ(Ask("PRINTER10.0.0.11"), "Sample Colour") << "by its name";
    EXPECT_EQ(Ask("10.0.0.11", "1.3.6.1.2.1.43.13.4.1.9.1.3"), "4") << "without the first dot";
    // Compares nine characters, the common beginning, because the rest depends on the system that
    // the agent reports.
    EXPECT_EQ(Ask("10.0.0.11", ".1.3.6.1.2.1.1.2.0").substr(0, 9), ".1.3.6.1.") << "an object id";
    EXPECT_EQ(Ask("10.0.0.11", ".1.3.6.1.4.1.52147.43.5.1.1.28.1"), "") << "it has none";
    EXPECT_EQ(Ask("10.0.0.11", "no id"), "");
    EXPECT_EQ(Ask("10.0.0.11", DESCRIPTION, "secret"), "");
    EXPECT_EQ(Ask(""), "") << "nobody was asked";
    EXPECT_EQ(Ask("10.0.0.12"), "Sample Mono") << "without an agent, the table answers";
}

// Asks one agent 2500 times in a row. Where a process may open the usual 1024 files, a socket left
// open by each question would make a later one fail, and the loop stops at the first failure and
// prints its number.
TEST_F(SnmpDiscovery, AnAgentAnswersForAsLongAsItLives) {
    const SnmpAgent agent(VALUES);
    AddDevice("10.0.0.11", agent.GetPlace());
    for (int n = 0; n < 2500; ++n) ASSERT_EQ(Ask("10.0.0.11"), "Sample Colour") << n;
}

// "No such object" is an answer. Nothing is said by one that can't be reached, doesn't answer in time, or doesn't let the user in.
TEST_F(SnmpDiscovery, TellsSilenceFromWhatTheDeviceHasntGot) {
    constexpr char MISSING[] = ".1.3.6.1.4.1.52147.43.5.1.1.28.1";
    const SnmpAgent agent(VALUES, "rocommunity public\ncreateUser anna SHA \"first s3cret\"\nrouser anna auth");
    // Lets in version 1 alone. That version reports a missing object as an error of the whole
    // request, where later ones mark the single value, and both must come out as an empty answer.
    const SnmpAgent older(VALUES,
                          "com2sec all default public\ngroup users v1 all\nview all included .1\n"
                          "access users \"\" any noauth exact all none none");
    const SilentAgent silent;
    AddDevice("10.0.0.11", agent.GetPlace());
    AddDevice("10.0.1.1", older.GetPlace());
    AddDevice("10.0.0.31", silent.GetPlace());
    const DiscoveryDll discovery(DRIVER_FOLDER);
    const auto ask = [&](const char* szHost) { return discovery.Ask(szHost, MISSING, SNMP_PORT_TEST, "public", "public"); };
    for (const char* szHost : {"10.0.0.11", "10.0.1.1", "10.0.0.12"}) EXPECT_EQ(ask(szHost), "") << szHost;
    for (const char* szHost : {"10.0.0.31", "10.0.0.13", "10.9.9.9", ""}) EXPECT_EQ(ask(szHost), std::nullopt) << szHost;
    // Matches the agent's line for anna, who must authenticate but needs no privacy. With the
    // right password she learns that the object is missing; with the wrong one, below, she learns
    // nothing.
    SNMP_USER user{u"anna", 1, 0, u"first s3cret", u"", u"SHA1", u""};
    EXPECT_EQ(discovery.AskAsUser("10.0.0.11", MISSING, user), "");
    user.szAuthenticationPassword = u"another s3cret";
    EXPECT_EQ(discovery.AskAsUser("10.0.0.11", MISSING, user), std::nullopt);
}

TEST_F(SnmpDiscovery, DevicesOfBothOldVersionsAnswer) {
    for (const std::string version : {"v1", "v2c"}) {
        const SnmpAgent agent(VALUES, "com2sec all default public\ngroup users " + version +
                                          " all\nview all included .1\naccess users \"\" any noauth exact all none none");
        AddDevice("10.0.1." + version.substr(1, 1), agent.GetPlace());
        EXPECT_EQ(Ask(("10.0.1." + version.substr(1, 1)).c_str()), "Sample Colour") << version;
    }
}

TEST_F(SnmpDiscovery, UsersLogInWithTheirProtocols) {
    // Each row has its createUser line in the agent's configuration below. The flags must fit the
    // level after rouser: priv needs both, auth the first, noauth neither.
    const User cases[] = {{u"md5", 1, u"first s3cret", 1, u"second s3cret", u"MD5", u"DES"},
                          {u"sha", 1, u"first s3cret", 1, u"second s3cret", u"SHA1", u"AES"},
                          {u"sha256", 1, u"first s3cret", 1, u"second s3cret", u"SHA-256", u"AES"},
                          {u"sha512", 1, u"first s3cret", 0, u"", u"SHA-512", u""},
                          {u"open", 0, u"", 0, u"", u"", u""}};
    const SnmpAgent agent(VALUES,
                          "createUser md5 MD5 \"first s3cret\" DES \"second s3cret\"\nrouser md5 priv\n"
                          "createUser sha SHA \"first s3cret\" AES \"second s3cret\"\nrouser sha priv\n"
                          "createUser sha256 SHA-256 \"first s3cret\" AES \"second s3cret\"\nrouser sha256 priv\n"
                          "createUser sha512 SHA-512 \"first s3cret\"\nrouser sha512 auth\n"
                          "createUser open\nrouser open noauth");
    AddDevice("10.0.0.11", agent.GetPlace());
    // The configuration names no community, so a question by the older versions is refused.
    EXPECT_EQ(Ask("10.0.0.11"), "") << "it speaks version 3 only";
    for (const User& user : cases) {
        if (user.bAuth) {
            User mistaken = user;
            // The wrong password is tried first, and the right one for the same user directly
            // after it. A key or user kept from the failed attempt would spoil the second
            // question.
            mistaken.szAuthPassword = u"another s3cret";
            EXPECT_EQ(Ask("10.0.0.11", mistaken), "") << Utf8FromUtf16(user.szName);
        }
        EXPECT_EQ(Ask("10.0.0.11", user), "Sample Colour") << Utf8FromUtf16(user.szName);
    }
    // Three logins that can't work: no name, a password of five characters where the user-based
    // security model asks for at least eight, and a protocol that doesn't exist.
    for (const User& user : {User{u"", 0, u"", 0, u"", u"", u""}, User{u"md5", 1, u"short", 1, u"", u"MD5", u"DES"},
                             User{u"md5", 1, u"first s3cret", 1, u"second s3cret", u"none", u"DES"}})
        EXPECT_EQ(Ask("10.0.0.11", user), "");
}

TEST_F(SnmpDiscovery, ForgetsTheKeysOfItsUsers) {
    const SnmpAgent agent(VALUES, "createUser sha SHA \"first s3cret\"\nrouser sha auth");
    AddDevice("10.0.0.11", agent.GetPlace());
    // Must succeed before the list is looked at, since the list would be empty just as well if no
    // user had ever been set up.
    ASSERT_EQ(Ask("10.0.0.11", {u"sha", 1, u"first s3cret", 0, u"", u"SHA1", u""}), "Sample Colour");
    EXPECT_FALSE(usm_get_userList());
}

// A device is asked for its engine's id first, by every question anew.
TEST_F(SnmpDiscovery, AUserIsAnsweredThoughTheFirstAnswersAreLost) {
    const SnmpAgent agent(VALUES, "createUser sha SHA \"first s3cret\"\nrouser sha auth");
    // Stands between the asker and the agent: the address is registered with the place of this
    // device, which passes on to the agent and can drop or delay answers.
    SmallDevice device(agent.GetPlace());
    AddDevice("10.0.0.11", device.GetPlace());
    device.LoseNext(2);
    EXPECT_EQ(Ask("10.0.0.11", {u"sha", 1, u"first s3cret", 0, u"", u"SHA1", u""}), "Sample Colour");
}

// Odd threads ask by community and even ones as a user, so both kinds of session are open at the
// same time in one process. Settings shared between them would show as wrong or missing answers.
TEST_F(SnmpDiscovery, ManyAskAtOnceByAllVersions) {
    const SnmpAgent agent(VALUES, "rocommunity public\ncreateUser sha SHA \"first s3cret\" AES \"second s3cret\"\nrouser sha priv");
    AddDevice("10.0.0.11", agent.GetPlace());
    std::atomic<int> answers = 0;
    {
        // The inner block ends the threads' lives: their destructors join, so the count below is
        // read after the last answer. With 8 threads of 20 questions it must be 160.
        std::vector<std::jthread> threads;
        for (int nThread = 0; nThread < 8; ++nThread)
            threads.emplace_back([&, nThread] {
                for (int n = 0; n < 20; ++n)
                    answers += (nThread % 2 ? Ask("10.0.0.11")
                                            : Ask("10.0.0.11", {u"sha", 1, u"first s3cret", 1, u"second s3cret", u"SHA1", u"AES"})) ==
                               "Sample Colour";
            });
    }
    EXPECT_EQ(answers, 160);
}

// Both ways of asking must give up after 1.9 to 3 seconds. The last question is told to stop and
// has 1.5 seconds, less than the shortest regular wait, so one that ignored the call would fail.
TEST_F(SnmpDiscovery, ASilentDeviceIsGivenUpSoonOrWhenAsked) {
    const SilentAgent agent;
    AddDevice("10.0.0.11", agent.GetPlace());
    const User user{u"sha", 1, u"first s3cret", 0, u"", u"SHA1", u""};
    for (const bool isNew : {false, true}) {
        const auto ask = [&] { return isNew ? Ask("10.0.0.11", user) : Ask("10.0.0.11"); };
        const auto start = Clock::now();
        EXPECT_EQ(ask(), "");
        EXPECT_GE(Clock::now() - start, std::chrono::milliseconds(1900));
        EXPECT_LT(Clock::now() - start, std::chrono::milliseconds(3000));
    }
    EXPECT_LT(MeasureStopped([&] { EXPECT_EQ(Ask("10.0.0.11"), ""); }), std::chrono::milliseconds(1500));
}

// ---- searches -------------------------------------------------------------------------------------------------------------------

using Found = std::vector<std::pair<std::string, std::string>>;
// Global because the window procedure has no other way to the test. Both searches clear it before
// they begin.
Found g_found;
// The peak over the calls of NoteDevice, the moments at which a search reports a device.
int g_nMostFiles = 0;

// Each entry of /proc/self/fd is one open descriptor. The one through which the directory is being
// read is counted too.
int CountOpenFiles() {
    return static_cast<int>(std::distance(std::filesystem::directory_iterator("/proc/self/fd"), std::filesystem::directory_iterator()));
}

// Gets the address in wParam and the description in lParam, both as narrow strings, and copies
// them at once, so it doesn't matter how long the sender keeps them. Other messages must reach
// DefWindowProcW, or the window couldn't even be created.
LRESULT NoteDevice(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage != DEVICE_FOUND) return DefWindowProcW(hwnd, uMessage, wParam, lParam);
    g_found.emplace_back(reinterpret_cast<const char*>(wParam), reinterpret_cast<const char*>(lParam));
    g_nMostFiles = std::max(g_nMostFiles, CountOpenFiles());
    return 0;
}

// Adds the window to which the module reports what it finds. Its procedure fills g_found while a
// search runs, and Search returns a copy.
class SnmpSearch : public SnmpDiscovery {
protected:
    void SetUp() override {
        SnmpDiscovery::SetUp();
        WNDCLASSEXW noting = {};
        noting.cbSize = sizeof noting;
        noting.lpfnWndProc = NoteDevice;
        noting.lpszClassName = u"Devices";
        ASSERT_NE(RegisterClassExW(&noting), 0);
        m_hwnd = CreateWindowExW(0, u"Devices", u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    }
    void TearDown() override {
        // Destroyed while the module is still loaded, as it was created after it.
        DestroyWindow(m_hwnd);
        SnmpDiscovery::TearDown();
    }

    Found Search(INT nIPv6, INT nTimeout = 5000) const {
        using Function = void (*)(HWND, UINT, INT, INT, const WCHAR*, void*, const WCHAR*, const WCHAR*);
        char work[520];
        g_found.clear();
        FindExport<Function>(m_hModule, "DiscoverDevicesByOID")(m_hwnd, DEVICE_FOUND, nTimeout, nIPv6, Utf16FromUtf8(DESCRIPTION).c_str(),
                                                                work, u"public", u"public");
        // Devices answer in no fixed order. Sorting compares addresses as text, so expected lists
        // must be written in that order too.
        std::ranges::sort(g_found);
        return g_found;
    }

    // Leaves the findings in the order of their arrival. Its callers expect one device or compare
    // just the number, so a test that expects several must sort them.
    Found Search(INT nIPv6, const User& user) const {
        using Function = void (*)(HWND, UINT, INT, INT, const WCHAR*, BYTE, const WCHAR*, BYTE, const WCHAR*, const WCHAR*, const WCHAR*);
        g_found.clear();
        FindExport<Function>(m_hModule, "DiscoverSnmpV3")(m_hwnd, DEVICE_FOUND, 5000, nIPv6, user.szName, user.bAuth, user.szAuthPassword,
                                                          user.bPrivacy, user.szPrivacyPassword, user.szAuthProtocol,
                                                          user.szPrivacyProtocol);
        return g_found;
    }

    HWND m_hwnd = nullptr;
};

TEST_F(SnmpSearch, FindsTheDevicesOfOneKindOfAddress) {
    const SnmpAgent agent(VALUES, "rocommunity public\ncreateUser sha SHA \"first s3cret\"\nrouser sha auth");
    host::AddPeer({.name = u"both", .addresses = {"10.0.0.21", "fe80::21"}, .agent = agent.GetPlace()});
    AddDevice("10.0.0.12", "");
    AddDevice("10.0.0.99", "");
    EXPECT_EQ(Search(0), (Found{{"10.0.0.12", "Sample Mono"}, {"10.0.0.21", "Sample Colour"}}));
    EXPECT_EQ(Search(1), (Found{{"fe80::21", "Sample Colour"}}));
    EXPECT_EQ(Search(1, {u"sha", 1, u"first s3cret", 0, u"", u"SHA1", u""}), (Found{{"fe80::21", "Sample Colour"}}));
}

TEST_F(SnmpSearch, FindsDevicesThatLoseAnswersOrAreSlow) {
    const SnmpAgent agent(VALUES, "rocommunity public\ncreateUser sha SHA \"first s3cret\"\nrouser sha auth");
    const User user{u"sha", 1, u"first s3cret", 0, u"", u"SHA1", u""};
    const Found found{{"10.0.0.21", "Sample Colour"}};
    SmallDevice device(agent.GetPlace());
    AddDevice("10.0.0.21", device.GetPlace());
    device.LoseNext(4);
    EXPECT_EQ(Search(0), found) << "asked by both versions";
    // Relies on the search before: the module now knows by which version the device answers and
    // asks by that one alone, so two losses weigh as much as four did.
    device.LoseNext(2);
    EXPECT_EQ(Search(0), found) << "asked by the one that it has answered by";
    device.LoseNext(2);
    EXPECT_EQ(Search(0, user), found) << "asked by a user";
    // Every answer now comes 450 ms late, after the question has been repeated. The late answer to
    // an earlier question must still count.
    device.TakeTime(std::chrono::milliseconds(450));
    EXPECT_EQ(Search(0, user), found) << "asked again before it could answer";
}

// Each is given two seconds. Making a key of a password takes some milliseconds: for each device, there would be no time left for many.
TEST_F(SnmpSearch, FindsManyDevicesByAUser) {
    constexpr int DEVICES = 250;
    const SnmpAgent agent(VALUES,
                          "createUser sha SHA \"first s3cret\" AES \"second s3cret\"\nrouser sha priv\n"
                          "createUser open\nrouser open noauth");
    for (int n = 0; n < DEVICES; ++n) AddDevice("10.0.1." + std::to_string(n), agent.GetPlace());
    const auto measure = [this](const User& user) {   // without the time in which others are at work
        // CPU time of the calling thread, so what is compared is the module's work on this thread
        // and not its waiting for the network.
        const auto getTimeAtWork = [] {
            timespec time{};
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
        };
        const auto start = getTimeAtWork();
        EXPECT_EQ(Search(0, user).size(), SIZE_T{DEVICES}) << Utf8FromUtf16(user.szName);
        return getTimeAtWork() - start;
    };
    const auto withoutPasswords = measure({u"open", 0, u"", 0, u"", u"", u""});
    // Turning a password into a key hashes a megabyte of repeated text. At 2 ms each, 250 devices
    // would add half a second; made once and reused, it keeps the search below twice the time of
    // one without passwords.
    EXPECT_LT(measure({u"sha", 1, u"first s3cret", 1, u"second s3cret", u"SHA1", u"AES"}), withoutPasswords * 2);
}

TEST_F(SnmpSearch, AsksSideBySideWithFewSockets) {
    constexpr int SILENT = 400, MOST_SOCKETS = 250;
    const SnmpAgent agent(VALUES);
    const SilentAgent silentAgent;
    AddDevice("10.0.0.21", agent.GetPlace());
    for (int n = 0; n < SILENT; ++n)
        AddDevice("10.0." + std::to_string(1 + n / 200) + '.' + std::to_string(n % 200), silentAgent.GetPlace());
    AddDevice("10.0.0.22", agent.GetPlace());
    const int nFiles = CountOpenFiles();
    const auto start = Clock::now();
    EXPECT_EQ(Search(0, 1500), (Found{{"10.0.0.21", "Sample Colour"}, {"10.0.0.22", "Sample Colour"}}));
    // Asked one after another, 400 silent devices would need 40 seconds even at 100 ms each.
    EXPECT_LT(Clock::now() - start, std::chrono::seconds(8));
    // More than 100 additional files at one moment show that many devices were being asked
    // together; the next line holds the upper limit of 250 sockets.
    EXPECT_GT(g_nMostFiles, nFiles + 100);
    EXPECT_LE(g_nMostFiles, nFiles + MOST_SOCKETS + 2) << "the counting itself opens files";
}

// A search without findings, told to stop, must return within 1.5 seconds although its timeout is
// 5000.
TEST_F(SnmpSearch, EndsWhenAsked) {
    const SilentAgent agent;
    AddDevice("10.0.0.21", agent.GetPlace());
    AddDevice("10.0.0.13", "");
    EXPECT_LT(MeasureStopped([&] { EXPECT_EQ(Search(0), Found()); }), std::chrono::milliseconds(1500));
}

TEST_F(SnmpDiscovery, NoAgentElsewhereIsAsked) {
    for (const char* szPlace : {"192.168.1.5:161", "10.0.0.1:161", "127.0.0.1", "localhost:161", "127.0.0.1:x", "[fe80::1]:161"})
        EXPECT_THROW(AddDevice("10.0.0.11", szPlace), std::invalid_argument) << szPlace;
}

}   // namespace
