#include <vector>
#include "platform/network.h"
#include "platform/shell.h"
#include "tests/HostTest.h"

namespace {

class Names : public HostTest {};

TEST_F(Names, HostsAreFoundAfterTheStartOnly) {
    host::AddPeer({u"printer", {"fe80::1", "10.0.0.7"}});
    constexpr int NOT_STARTED = 10093, NOT_FOUND = 11001;
    winsock::ADDRINFOA* pFound = nullptr;
    EXPECT_EQ(winsock::getaddrinfo("printer", nullptr, nullptr, &pFound), NOT_STARTED);
    winsock::WSADATA data;
    winsock::WSAStartup(0x202, &data);
    EXPECT_EQ(winsock::getaddrinfo("nobody", nullptr, nullptr, &pFound), NOT_FOUND);
    ASSERT_EQ(winsock::getaddrinfo("PRINTER", nullptr, nullptr, &pFound), 0);
    std::vector<int> families;
    for (const winsock::ADDRINFOA* pInfo = pFound; pInfo; pInfo = pInfo->ai_next) families.push_back(pInfo->ai_family);
    EXPECT_EQ(families, (std::vector{winsock::FAMILY_IPV6, winsock::FAMILY_IPV4}));
    winsock::freeaddrinfo(pFound);
    winsock::WSACleanup();
}

TEST_F(Names, AddressTextsEndWhereTheySay) {
    WCHAR text[46];
    const BYTE address[16] = {0xFE, 0x80, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1};
    EXPECT_EQ(RtlIpv6AddressToStringW(address, text) - text, 7);
    EXPECT_EQ(text, std::u16string(u"fe80::1"));
    const DWORD dwAddress = winsock::inet_addr("10.0.0.7");
    EXPECT_EQ(RtlIpv4AddressToStringW(&dwAddress, text) - text, 8);
    EXPECT_EQ(text, std::u16string(u"10.0.0.7"));
}

TEST_F(Names, BlanksInAnAddressAreEscapedUpToItsExtraPart) {
    char escaped[20];
    constexpr DWORD FLAGS = URL_ESCAPE_SPACES_ONLY | URL_DONT_ESCAPE_EXTRA_INFO;
    DWORD size = 12;
    EXPECT_EQ(UrlEscapeA("a b/\xE4?c d#e", escaped, &size, FLAGS), E_POINTER);
    EXPECT_EQ(size, 14u);
    EXPECT_EQ(UrlEscapeA("a b/\xE4?c d#e", escaped, &size, FLAGS), S_OK);
    EXPECT_EQ(size, 13u);
    EXPECT_STREQ(escaped, "a%20b/\xE4?c d#e");
}

TEST_F(Names, SequentialIdsDifferButNameOneComputer) {
    GUID first, second;
    UuidCreateSequential(&first);
    UuidCreateSequential(&second);
    EXPECT_FALSE(first == second);
    const auto node = [](const GUID& id) { return std::string(id.Data4 + 2, id.Data4 + 8); };
    EXPECT_EQ(node(first), node(second));
    host::Settings().computer = u"OTHER";
    UuidCreateSequential(&second);
    EXPECT_NE(node(first), node(second));
}

TEST_F(Names, ValuesOfAnIniFile) {
    Put(u"C:\\a.ini",
        "Key=outside\r\n[Other]\r\nKey=5\r\n[ Version Number ]\r\n; Key=8\r\n key = \"two words\"\r\nNumber=-12x\r\n[Last]\r\nOnly=1\r\n");
    char text[20];
    const auto get = [&](const char* key, DWORD size = 20) {
        return GetPrivateProfileStringA("version number", key, "none", text, size, "C:\\a.ini");
    };
    EXPECT_EQ(get("KEY"), 9u);
    EXPECT_STREQ(text, "two words");
    EXPECT_EQ(get("Key", 4), 3u);
    EXPECT_STREQ(text, "two");
    EXPECT_EQ(get("Only"), 4u);
    EXPECT_STREQ(text, "none");
    EXPECT_EQ(static_cast<INT>(GetPrivateProfileIntA("Version Number", "number", 7, "C:\\a.ini")), -12);
    EXPECT_EQ(GetPrivateProfileIntA("Version Number", "Other", 7, "C:\\a.ini"), 7u);
    EXPECT_EQ(GetPrivateProfileIntA("Version Number", "number", 7, "C:\\missing.ini"), 7u);
}

}   // namespace
