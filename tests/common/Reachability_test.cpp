/*
 * Pings and resolves devices of a simulated network, which SetUp fills with peers that differ in
 * address version, delay and whether they answer. The tests cover what is reachable, how long a
 * failure takes, which address a name leads to and which texts count as addresses or host names.
 */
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
        // Counted after the base class has finished its own clean-up, so what is still open then
        // is a leak.
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
};

TEST_F(Reachability, DevicesAnswerByNameAndByAddress) {
    for (const char* szHost : {"printer", "PRINTER", "192.168.1.10", "fe80::1"}) EXPECT_TRUE(PingDevice(szHost, 10)) << szHost;
    for (const char* szHost : {"silent", "slow", "unknown", "192.168.1.99", "fe80::3", ""}) EXPECT_FALSE(PingDevice(szHost, 10)) << szHost;
    EXPECT_TRUE(PingDevice("slow", 100));
    for (const char* szHost : {"newer", "fe80::2%12"}) EXPECT_TRUE(PingDevice(szHost, 10)) << szHost;   // of version 6 alone
}

TEST_F(Reachability, WhatIsNotThereTakesItsTime) {
    // Shortens the real waiting; TakeWaits still reports the unscaled milliseconds.
    host::Settings().timeScale = 0.0001;
    host::Settings().failedLookupMs = 2300;
    // A silent address costs the whole timeout of 1000, an unknown name only its failed look-up of
    // 2300, and an empty one nothing.
    const std::pair<const char*, ULONGLONG> CASES[] = {{"printer", 0},         {"slow", 50},      {"silent", 1000},
                                                       {"192.168.1.99", 1000}, {"unknown", 2300}, {"", 0}};
    for (const auto& [szHost, nWait] : CASES) {
        PingDevice(szHost, 1000);
        EXPECT_EQ(host::TakeWaits(), nWait) << szHost;
    }
}

TEST_F(Reachability, NamesLeadToAddressesOfEitherVersion) {
    // Version 4 is preferred even if version 6 is listed first, as for printer. In 10.22 the last
    // part fills the remaining three bytes, and a name that can't be resolved comes back
    // unchanged.
    const std::pair<const char*, const char*> CASES[] = {{"printer", "192.168.1.10"},  {"newer", "fe80::2"},
                                                         {"linked", "fe80::4%12"},     {"10.22", "10.0.0.22"},
                                                         {"fe80::1%12", "fe80::1%12"}, {"nobody", "nobody"}};
    for (const auto& [szHost, szAddress] : CASES) EXPECT_EQ(FindHostAddress(szHost), szAddress);
}

// As the panels of printers show them; the system reads numbers that begin with 0 as octal.
TEST_F(Reachability, PartsOfATypedAddressAreDecimal) {
    // Read as octal, 023 would be 19 instead of 23. A part above 255 gives an empty text, while
    // names and version 6 addresses pass unchanged.
    const std::pair<const WCHAR*, const WCHAR*> CASES[] = {{u"192.168.001.023", u"192.168.1.23"},
                                                           {u"010.000.000.008", u"10.0.0.8"},
                                                           {u"10.022", u"10.0.0.22"},
                                                           {u"0.0.0.0", u"0.0.0.0"},
                                                           {u"192.168.001.0256", u""},
                                                           {u"printer", u"printer"},
                                                           {u"fe80::01", u"fe80::01"}};
    for (const auto& [szTyped, szHost] : CASES) EXPECT_EQ(ReadTypedHost(szTyped), szHost) << Utf8FromUtf16(szTyped);
    EXPECT_EQ(FindHostAddress("192.168.001.023"), "192.168.1.19") << "a port's own address is read by the system";
}

TEST_F(Reachability, WithoutTheSystemsModuleNobodyAnswers) {
    host::HideExport(u"ICMP.DLL");
    EXPECT_FALSE(PingDevice("printer", 10));
    // Version 6 doesn't depend on the hidden module. By its name the printer still isn't reached,
    // though it has this address, too.
    EXPECT_TRUE(PingDevice("fe80::1", 10));
}

TEST_F(Reachability, TellsAddressesFromNames) {
    for (const WCHAR* szText : {u"192.168.1.10", u"fe80::1", u"fe80::1%12", u"::"}) EXPECT_TRUE(IsAddressText(szText));
    for (const WCHAR* szText : {u"", u"printer", u"192.168.1", u"192.168.1.10x", u"fe80", u"1.2.3.4.5", u"fe80::1%", u"fe80::1%1 /T"})
        EXPECT_FALSE(IsAddressText(szText));
}

TEST_F(Reachability, HostNamesAreShortAndPlain) {
    // The limit is 15 characters. An empty name is valid, a null pointer isn't.
    for (const char* szName : {"", "printer", "PRINTER_2-a", "fifteen-letters"}) EXPECT_TRUE(IsValidHostName(szName)) << szName;
    // The literal is split because the c after \xFC would be taken for another hex digit.
    for (const char* szName : {"sixteen--letters", "a.b", "a b",
                               "dr\xFC"
                               "cker"})
        EXPECT_FALSE(IsValidHostName(szName)) << szName;
    EXPECT_FALSE(IsValidHostName(nullptr));
}

}   // namespace
