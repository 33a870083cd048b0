#include "common/Reachability.h"
#include "tests/HostTest.h"

namespace {

class Reachability : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        host::AddPeer({.name = u"printer", .addresses = {"fe80::1", "192.168.1.10"}});
        host::AddPeer({.name = u"newer", .addresses = {"fe80::2"}});
        host::AddPeer({.name = u"linked", .addresses = {"fe80::4%12"}});
        host::AddPeer({.name = u"silent", .addresses = {"192.168.1.11"}, .answersEcho = false});
        host::AddPeer({.name = u"slow", .addresses = {"192.168.1.12"}, .delayMs = 50});
    }
    void TearDown() override {
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
};

TEST_F(Reachability, DevicesAnswerByNameAndByAddress) {
    for (const char* szHost : {"printer", "PRINTER", "192.168.1.10", "fe80::1"}) EXPECT_TRUE(PingDevice(szHost, 10)) << szHost;
    for (const char* szHost : {"silent", "slow", "unknown", "192.168.1.99", "fe80::3", ""}) EXPECT_FALSE(PingDevice(szHost, 10)) << szHost;
    EXPECT_TRUE(PingDevice("slow", 100));
    for (const char* szHost : {"newer", "fe80::2%12"}) EXPECT_TRUE(PingDevice(szHost, 10)) << szHost;   // of version 6 alone
}

TEST_F(Reachability, NamesLeadToAddressesOfEitherVersion) {
    const std::pair<const char*, const char*> CASES[] = {{"printer", "192.168.1.10"},  {"newer", "fe80::2"},
                                                         {"linked", "fe80::4%12"},     {"10.22", "10.0.0.22"},
                                                         {"fe80::1%12", "fe80::1%12"}, {"nobody", "nobody"}};
    for (const auto& [szHost, szAddress] : CASES) EXPECT_EQ(FindHostAddress(szHost), szAddress);
}

TEST_F(Reachability, WithoutTheSystemsModuleNobodyAnswers) {
    host::HideExport(u"ICMP.DLL");
    EXPECT_FALSE(PingDevice("printer", 10));
    EXPECT_TRUE(PingDevice("fe80::1", 10));
}

TEST_F(Reachability, TellsAddressesFromNames) {
    for (const WCHAR* szText : {u"192.168.1.10", u"fe80::1", u"fe80::1%12", u"::"}) EXPECT_TRUE(IsAddressText(szText));
    for (const WCHAR* szText : {u"", u"printer", u"192.168.1", u"192.168.1.10x", u"fe80", u"1.2.3.4.5", u"fe80::1%", u"fe80::1%1 /T"})
        EXPECT_FALSE(IsAddressText(szText));
}

TEST_F(Reachability, HostNamesAreShortAndPlain) {
    for (const char* szName : {"", "printer", "PRINTER_2-a", "fifteen-letters"}) EXPECT_TRUE(IsValidHostName(szName)) << szName;
    for (const char* szName : {"sixteen--letters", "a.b", "a b",
                               "dr\xFC"
                               "cker"})
        EXPECT_FALSE(IsValidHostName(szName)) << szName;
    EXPECT_FALSE(IsValidHostName(nullptr));
}

}   // namespace
