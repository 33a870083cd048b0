/*
 * Sets the Windows version or the program path of the simulated host and compares the answers of
 * the host queries with a table. The settings change within one process, so a query that
 * remembered its first answer would fail at a later row.
 */
#include "common/HostInfo.h"
#include "tests/HostTest.h"

class HostInfo : public HostTest {};

TEST_F(HostInfo, TellsWindowsVersionsApart) {
    constexpr struct {
        DWORD major, minor, build, platform;
        BYTE productType;
        WORD processor;
        bool r2;
        int nTests;   // how many of the tests below hold: each later version passes one more
        // The ID doesn't simply grow with the version: platform 1 and both builds of version 10
        // give 1, and 6.1 gives 9 for product type 3 but 16 for type 1.
        DWORD dwId;
    } CASES[] = {
        {4, 90, 0, 1, 1, 0, false, 0, 1},      {5, 1, 0, 2, 1, 0, false, 0, 2},  {5, 2, 0, 2, 1, 9, false, 1, 3},
        {5, 2, 0, 2, 3, 9, false, 1, 4},       {5, 2, 0, 2, 3, 9, true, 1, 6},   {6, 0, 0, 2, 1, 9, false, 2, 7},
        {6, 0, 0, 2, 3, 9, false, 2, 8},       {6, 1, 0, 2, 3, 9, false, 3, 9},  {6, 1, 0, 2, 1, 9, false, 3, 16},
        {6, 2, 0, 2, 3, 9, false, 4, 17},      {6, 2, 0, 2, 1, 9, false, 4, 18}, {10, 0, 19045, 2, 1, 12, false, 5, 1},
        {10, 0, 22000, 2, 1, 12, false, 6, 1},
    };
    // The order has to go from the oldest version to the newest, as a count such as 3 for version
    // 6.1 means that the first three hold and the others don't.
    constexpr bool (*TESTS[])() = {IsWindows2003OrLater, IsWindowsVistaOrLater, IsWindows7OrLater,
                                   IsWindows8OrLater,    IsWindows10OrLater,    IsWindows11OrLater};
    for (const auto& c : CASES) {
        host::System& system = host::Settings();
        system.major = c.major, system.minor = c.minor, system.build = c.build, system.platform = c.platform;
        system.productType = c.productType, system.processor = c.processor, system.serverR2 = c.r2;
        for (int i = 0; i < 6; ++i) EXPECT_EQ(TESTS[i](), i < c.nTests) << c.major << "." << c.minor << " test " << i;
        EXPECT_EQ(GetWindowsVersionId(), c.dwId) << c.major << "." << c.minor;
        const bool bNT = c.platform == 2, b5 = bNT && c.major == 5;
        EXPECT_EQ(IsWindowsNT5(), b5);
        EXPECT_EQ(IsWindowsServer2003(), b5 && c.minor == 2);
        // Version 5 of platform 2 is class 2, the other versions of that platform are class 1, and
        // platform 1 is class 3.
        EXPECT_EQ(GetWindowsPlatformClass(), bNT ? (b5 ? 2u : 1u) : 3u);
    }
}

TEST_F(HostInfo, KnowsTheHostInAnyLetterCase) {
    constexpr struct {
        const WCHAR* szProgram;
        // The print isolation host and SplWow64 count as isolated; Explorer counts as a settings
        // program and as a photo program as well.
        bool bExplorer, bSplWow64, bSettings, bPhoto, bIsolated;
    } CASES[] = {
        {u"C:\\Windows\\EXPLORER.EXE", true, false, true, true, false},
        {u"C:\\Windows\\SplWow64.exe", false, true, false, false, true},
        {u"C:\\Windows\\System32\\PrintIsolationHost.exe", false, false, false, false, true},
        {u"C:\\Windows\\System32\\mmc.exe", false, false, true, false, false},
        {u"C:\\Windows\\System32\\dllhost.exe", false, false, false, true, false},
        {u"C:\\Program Files\\iexplore.exe", false, false, false, false, false},
    };
    for (const auto& c : CASES) {
        host::Settings().programPath = c.szProgram;
        EXPECT_EQ(IsHostExplorer(), c.bExplorer);
        EXPECT_EQ(IsHostSplWow64(), c.bSplWow64);
        EXPECT_EQ(IsHostSettingsProgram(), c.bSettings);
        EXPECT_EQ(IsHostPhotoProgram(), c.bPhoto);
        EXPECT_EQ(IsHostIsolated(), c.bIsolated);
    }
}
