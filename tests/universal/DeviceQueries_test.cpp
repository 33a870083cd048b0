/*
 * Checks what devices are asked over SNMP, how their answers are read and how models are named.
 * SetUp puts a test module into the driver folder as qvDiscover.dll and hands it a function
 * through its SetAnswer export, so questions end up in Answer or in a lambda that a test sets
 * instead. Tests steer the answers through g_answers and see from g_manner how the last question
 * was put. The last test asks no device and reads a model list from a file.
 */
#include <condition_variable>
#include <fstream>
#include <map>
#include <mutex>
#include "common/Bytes.h"
#include "common/CPasswordScrambler.h"
#include "common/TextConvert.h"
#include "tests/printerdata/PrinterTest.h"
#include "tests/universal/modules/Answering.h"
#include "universal/search/AskedDevice.h"
#include "universal/search/ModelNames.h"

namespace {

std::map<std::string, std::string> g_answers;   // by object id
std::mutex g_lock;                              // questions come side by side
std::condition_variable g_changed;
std::string g_manner;   // of the last question
int g_nAsked = 0;

// A single host has answers. Others, and objects without an entry, give empty text and not
// nullopt, so they count as answered with nothing.
std::optional<std::string> Answer(const std::string& host, const std::string& objectId, const std::string& manner) {
    const std::lock_guard guard(g_lock);
    g_manner = manner;
    const auto pAnswer = g_answers.find(objectId);
    return host == "10.0.0.7" && pAnswer != g_answers.end() ? pAnswer->second : "";
}

class DeviceQueriesTest : public PrinterTest {
protected:
    static constexpr WCHAR ADDRESS[] = u"10.0.0.7";
    static constexpr char STATUS[] = ".1.3.6.1.2.1.25.3.5.1.1.1";

    void SetUp() override {
        PrinterTest::SetUp();
        g_answers.clear();
        m_pPrinter = Open();
        const host::Text folder = DRIVER_FOLDER;
        // copy_file fails on an existing target unless told otherwise.
        std::filesystem::remove(PlatformPath(folder + u"qvDiscover.dll"));
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/Answering.dll", PlatformPath(folder + u"qvDiscover.dll"));
        // Windows hands out the same module to whoever loads this path while it is loaded, so the
        // function set here serves the code under test too.
        m_hModule.reset(LoadLibraryW((folder + u"qvDiscover.dll").c_str()));
        FindExport<void (*)(AnswerQuestion)>(m_hModule, "SetAnswer")(Answer);
    }
    void TearDown() override {
        m_hModule.reset();
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }

    // The size is in bytes, two for each character, and leaves out the terminator.
    void StoreSettings(const std::u16string& settings) {
        ASSERT_TRUE(m_pPrinter->SetPrinterRegData("SNMPSetting", REG_SZ, settings.data(), static_cast<DWORD>(settings.size() * 2)));
    }
    // The status is asked for its manner alone and its text dropped. Each call builds new
    // DeviceQueries, which work with the settings just stored.
    std::string GetMannerWith(const std::u16string& settings) {
        StoreSettings(settings);
        GetStatusText();
        return g_manner;
    }
    std::u16string GetStatusText() {
        const DeviceQueries queries(*m_pPrinter);
        return queries.GetStatusText(AskedDevice(queries, ADDRESS).AskStatus());
    }
    NetworkDevice GetDetails() {
        NetworkDevice device{.address = ADDRESS};
        // AskDetails fills in the device it is given. The temporary DeviceQueries lives until the
        // end of this statement, which is as long as it is needed.
        AskedDevice(DeviceQueries(*m_pPrinter), ADDRESS).AskDetails(device);
        return device;
    }

    PrinterData m_pPrinter;
    ModuleHandle m_hModule;
};

TEST_F(DeviceQueriesTest, EveryQuestionFollowsTheStoredSettings) {
    GetStatusText();
    EXPECT_EQ(g_manner, "2 public public");
    // An empty read community falls back to public, while the write community is taken as it
    // stands.
    EXPECT_EQ(GetMannerWith(u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity></ReadCommunity><WriteCommunity>w</WriteCommunity>"),
              "2 public w");
    // The version is matched with its letter case: V3 isn't v3, and then even the read community r
    // is passed over.
    EXPECT_EQ(GetMannerWith(u"<SNMPVersion>V3</SNMPVersion><ReadCommunity>r</ReadCommunity>"), "2 public public");
    const std::u16string user = u"<SNMPVersion>v3</SNMPVersion><UserName>u</UserName><Pass>s3cretA</Pass>";
    // Switches may be written On or on, unlike the version. Pass serves for both secrets when
    // neither has its own.
    EXPECT_EQ(GetMannerWith(user + u"<Auth>On</Auth><Enc>on</Enc><AuthMode>sha-256</AuthMode><EncMode>AES</EncMode>"),
              "u SHA-2(256):s3cretA -s3cretA");

    // With other secrets the image might hold bytes that no text can carry.
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, WidenName(DRIVER_KEY).c_str());
    RegSetValueExA(hKey.get(), "ScramblerPad", 0, REG_BINARY, AsBytes("CCCCCCCCCCCCCCCCCCCCCCCCCCCCCCCC").data(), 32);
    RegSetValueExA(hKey.get(), "ScramblerKey", 0, REG_SZ, AsBytes("fourteen chars").data(), 14);
    BYTE image[16] = {};
    WCHAR szWideImage[16] = {};
    // Seven bytes are the six characters and their terminator. The rest of the image stays zero,
    // so the conversion below finds an end.
    ASSERT_EQ(CPasswordScrambler().ScramblePassword(std::span(image).first(7), "s3cret"), 7);
    ConvertText(szWideImage, std::size(szWideImage), reinterpret_cast<const char*>(image), CP_ACP, Conversion::Forced);
    // The secret for encryption wins over Pass, which still serves for authentication.
    EXPECT_EQ(GetMannerWith(user + u"<Enc>On</Enc><EncMode>DES</EncMode><EncPass>" + szWideImage + u"</EncPass>"), "u -s3cretA DES:s3cret");
    // An AuthPass that is there but yields nothing leaves the first secret empty and doesn't fall
    // back to Pass.
    EXPECT_EQ(GetMannerWith(user + u"<AuthPass>?</AuthPass>"), "u - -s3cretA");
}

TEST_F(DeviceQueriesTest, DetailsComeFromTheFirstPlaceThatHasThem) {
    // A device that tells nothing still gets a type, the plainest one; all else stays empty.
    EXPECT_EQ(GetDetails(), (NetworkDevice{.address = ADDRESS, .type = u"Single-sided / Black and white"}));
    g_answers = {
        {".1.3.6.1.2.1.1.5.0", "system"},           {".1.3.6.1.2.1.1.4.0", "somebody"},   {".1.3.6.1.2.1.1.6.0", std::string(400, 'x')},
        {".1.3.6.1.4.1.52147.43.5.1.1.28.1", "S1"}, {"1.3.6.1.2.1.43.13.4.1.9.1.3", "4"}, {".1.3.6.1.2.1.43.11.1.1.5.1.3", "21"}};
    const NetworkDevice device = GetDetails();
    EXPECT_EQ(device.hostName, u"system");
    EXPECT_EQ(device.contact, u"somebody");
    // 400 characters are cut to 259, which is MAX_PATH less the terminator.
    EXPECT_EQ(device.location.size(), 259u);
    EXPECT_EQ(device.serial, u"S1");
    EXPECT_EQ(device.type, u"Double-sided / Colour");
    // This object outranks the system's name as soon as it has text.
    g_answers[".1.3.6.1.4.1.52147.40.10.1.1.5.1"] = "own";
    // With 4 in place of 21 the same object makes the device black and white.
    g_answers[".1.3.6.1.2.1.43.11.1.1.5.1.3"] = "4";
    EXPECT_EQ(GetDetails().hostName, u"own");
    EXPECT_EQ(AskedDevice(DeviceQueries(*m_pPrinter), ADDRESS).AskColour(), false);
}

// Answers wait until a small device has as many questions as it has room for.
TEST_F(DeviceQueriesTest, DetailsAreAskedForSideBySide) {
    constexpr int ROOM = 3;
    // Static because the lambda is passed as a plain function pointer and can't capture. They are
    // set anew below for repeated runs.
    static int nAsking, nMost;
    nAsking = nMost = g_nAsked = 0;
    FindExport<void (*)(AnswerQuestion)>(m_hModule, "SetAnswer")([](const std::string&, const std::string&, const std::string&) {
        std::unique_lock lock(g_lock);
        ++g_nAsked;
        nMost = std::max(nMost, ++nAsking);
        g_changed.notify_all();
        // g_nAsked doesn't fall again, so from the third question on there is nothing to wait for.
        // If three never come together, the time runs out and the empty answer fails the checks
        // instead of hanging the test.
        const bool bTogether = g_changed.wait_for(lock, std::chrono::seconds(20), [] { return g_nAsked >= ROOM; });
        --nAsking;
        return std::optional<std::string>(bTogether ? "21" : "");
    });
    const NetworkDevice device = GetDetails();
    EXPECT_EQ(device.serial, u"21");
    EXPECT_EQ(device.type, u"Double-sided / Colour");
    // Fewer would mean that questions wait for each other, more that the device is overrun.
    EXPECT_EQ(nMost, ROOM);
}

// It may have lost an answer. One that speaks no SNMP keeps nobody waiting twice.
TEST_F(DeviceQueriesTest, OnlyADeviceThatHasAnsweredIsAskedAgain) {
    static int s_nRun = 0;   // who has answered stays known until the program ends
    // A new name and address for each run, so that a repeated test doesn't meet a device that has
    // answered before: eight1 leads to fd08::1.
    const std::string number = std::to_string(++s_nRun);
    const host::Text name = u"eight" + Utf16FromUtf8(number), address = u"fd08::" + Utf16FromUtf8(number);
    host::AddPeer({.name = name, .addresses = {Utf8FromUtf16(address)}});
    // Only the description is answered, so IsAnswering fails while AskDescription succeeds.
    FindExport<void (*)(AnswerQuestion)>(m_hModule, "SetAnswer")([](const std::string&, const std::string& objectId, const std::string&) {
        ++g_nAsked;
        return objectId == OID_DESCRIPTION ? std::optional<std::string>("Eight") : std::nullopt;
    });
    const auto countQuestions = [&](const host::Text& host) {
        g_nAsked = 0;
        EXPECT_FALSE(AskedDevice(DeviceQueries(*m_pPrinter), host).IsAnswering());
        return g_nAsked;
    };
    EXPECT_EQ(countQuestions(address), 1);
    // Before this answer a failed question is put once, afterwards twice. The answer came to the
    // name, yet it counts for the address behind it.
    EXPECT_EQ(AskedDevice(DeviceQueries(*m_pPrinter), name).AskDescription(), "Eight");
    EXPECT_EQ(countQuestions(address), 2) << "whoever asks, and whatever it was called then";
    EXPECT_EQ(countQuestions(u"10.0.0.9"), 1);
}

TEST_F(DeviceQueriesTest, StatusComesAsTextOrByte) {
    // Digits are read as a number and a lone byte as its value: \5 is the byte 5, not the
    // character 5, which would be 53. Zero, empty text and 255 all end as unknown.
    const std::pair<std::string, const WCHAR*> CASES[] = {{"3", u"Ready"},   {"4", u"Printing"}, {"\5", u"Warming up"},
                                                          {"0", u"Unknown"}, {"", u"Unknown"},   {"\xFF", u"Unknown"}};
    for (const auto& [answer, szText] : CASES) {
        g_answers[STATUS] = answer;
        EXPECT_EQ(GetStatusText(), szText) << answer;
    }
}

TEST_F(DeviceQueriesTest, WithoutTheModuleNobodyAnswers) {
    // Windows doesn't delete a module that is still loaded, so it is released first.
    m_hModule.reset();
    std::filesystem::remove(PlatformPath(host::Text(DRIVER_FOLDER) + u"qvDiscover.dll"));
    EXPECT_EQ(GetDetails().type, u"Single-sided / Black and white");
}

TEST_F(DeviceQueriesTest, ModelsAreNamedWithTheirMaker) {
    // The stream is a temporary and closes at the end of this statement, so the list is complete
    // before it is read. Binary mode keeps the line ends as written.
    std::ofstream(PlatformPath(host::Text(DRIVER_FOLDER) + u"SMPC1412.DAT"), std::ios::binary)
        << "S,Alpha 20,Color,V,A.MDX,B.MDX\r\nS,Alpha 10,Mono,V\r\nS,Alpha 30,Both,V\r\n";
    EXPECT_EQ(GetPrinterNameForModel(*m_pPrinter, u"Alpha 20"), u"Velmora Alpha 20 QZ");
    // The display name has two spaces after the maker where the printer name has one. A model that
    // isn't listed, such as Beta, comes back unchanged.
    EXPECT_EQ(GetModelDisplayName(*m_pPrinter, u"Alpha 20"), u"Velmora  Alpha 20 QZ");
    EXPECT_EQ(GetModelDisplayName(*m_pPrinter, u"Beta"), u"Beta");
    EXPECT_EQ(GetModelColorKind(*m_pPrinter, "Alpha 20"), ListedColour::Colour);
    EXPECT_EQ(GetModelColorKind(*m_pPrinter, "Alpha 10"), ListedColour::BlackAndWhite);
    EXPECT_EQ(GetModelColorKind(*m_pPrinter, "Alpha 30"), ListedColour::Open);
    // Letter case counts in the list.
    EXPECT_EQ(GetModelColorKind(*m_pPrinter, "alpha 20"), ListedColour::NotListed);
    // With this OEM_ID the maker disappears from both names. The printer name loses its ending
    // too, while the display name keeps it.
    m_pPrinter->GetModelHeader()->Flags1.OEM_ID = 1;
    EXPECT_EQ(GetPrinterNameForModel(*m_pPrinter, u"Alpha 20"), u"Alpha 20");
    EXPECT_EQ(GetModelDisplayName(*m_pPrinter, u"Alpha 20"), u"Alpha 20 QZ");
}

}   // namespace
