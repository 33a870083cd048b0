/*
 * Checks what programs are told about processes, the version, the clock, names, the user and the
 * domain. Most tests set a fact in host::Settings() and then ask for it by the usual Windows
 * calls, which must answer from the settings and not from the real system. Much of the rest is
 * about sizes and handles: what a buffer that is too small leaves behind, and what a closed handle
 * still does.
 */
#include <thread>
#include "platform/base/HostParts.h"
#include "platform/registry.h"
#include "tests/HostTest.h"

namespace {

class SystemFacts : public HostTest {
protected:
    // Asks for the path in two ways that must agree, and answers "(none)" for a process that can't
    // be opened.
    static std::string PathOf(DWORD dwProcessId) {
        WCHAR szPath[MAX_PATH] = {};
        HANDLE hProcess = OpenProcess(PROCESS_QUERY_INFORMATION | PROCESS_VM_READ, FALSE, dwProcessId);
        if (!hProcess) return "(none)";
        const DWORD cch = GetModuleFileNameExW(hProcess, nullptr, szPath, MAX_PATH);
        DWORD cchSame = MAX_PATH;
        EXPECT_TRUE(QueryFullProcessImageNameW(hProcess, 0, szPath, &cchSame));
        EXPECT_EQ(cch, cchSame);
        // cchSame now holds the length without the terminator: 10 for "C:\Own.exe", which needs
        // 11. The failed call must leave the path as it was, since it is returned below.
        EXPECT_FALSE(QueryFullProcessImageNameW(hProcess, 0, szPath, &cchSame));   // no room for the terminator
        CloseHandle(hProcess);
        return Utf8FromUtf16(szPath);
    }
};

TEST_F(SystemFacts, OnlyTheLayersOwnProcessesAreSeen) {
    host::Settings().programPath = u"C:\\Own.exe";
    const DWORD dwOther = host::AddProgram(u"C:\\Other.exe");
    EXPECT_EQ(PathOf(GetCurrentProcessId()), "C:\\Own.exe");
    EXPECT_EQ(PathOf(dwOther), "C:\\Other.exe");
    // The foreground process exists only once a program is set for it.
    EXPECT_EQ(PathOf(platform::FOREGROUND_PROCESS), "(none)");
    host::Settings().foregroundProgram = u"C:\\Front.exe";
    EXPECT_EQ(PathOf(platform::FOREGROUND_PROCESS), "C:\\Front.exe");
    // A number taken from the real system, not from the layer, must open nothing.
    EXPECT_EQ(PathOf(static_cast<DWORD>(getppid()) | 1), "(none)");
}

TEST_F(SystemFacts, TheVersionIsToldInBothSizesOnly) {
    host::Settings().servicePack = u"Service Pack 1";
    OSVERSIONINFOEXW version{};
    version.dwOSVersionInfoSize = sizeof(OSVERSIONINFOW);
    // The short structure ends before wProductType, so the 99 shows whether anything is written
    // past the size given.
    version.wProductType = 99;
    EXPECT_TRUE(GetVersionExW(&version));
    EXPECT_EQ(version.dwBuildNumber, 22631u);
    EXPECT_EQ(Utf8FromUtf16(version.szCSDVersion), "Service Pack 1");
    EXPECT_EQ(version.wProductType, 99);
    version.dwOSVersionInfoSize = sizeof(OSVERSIONINFOEXW);
    EXPECT_TRUE(GetVersionExW(&version));
    EXPECT_EQ(version.wProductType, 1);
    // Lies between the two valid sizes, 276 and 284: the size must match exactly, not merely
    // suffice.
    version.dwOSVersionInfoSize = 280;
    EXPECT_FALSE(GetVersionExW(&version));
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
}

TEST_F(SystemFacts, TheClockIsTheHosts) {
    constexpr ULONGLONG LEAP_DAY_2024 = 133'537'247'991'230'000;   // 29 February 2024, 23:59:59.123
    host::Settings().clock = LEAP_DAY_2024;
    // One hour ahead, so local time is already 00:59:59 on 1 March, while it is still 29 February
    // in UTC.
    host::Settings().zoneMinutes = 60;
    SYSTEMTIME utc, local;
    GetSystemTime(&utc);
    GetLocalTime(&local);
    EXPECT_EQ(std::tuple(utc.wYear, utc.wMonth, utc.wDay, utc.wDayOfWeek, utc.wHour, utc.wMinute, utc.wSecond, utc.wMilliseconds),
              std::tuple(2024, 2, 29, 4, 23, 59, 59, 123));
    EXPECT_EQ(std::tuple(local.wMonth, local.wDay, local.wHour), std::tuple(3, 1, 0));

    FILETIME now, back;
    GetSystemTimeAsFileTime(&now);
    EXPECT_TRUE(SystemTimeToFileTime(&utc, &back));
    // The clock stands at a whole millisecond, so going through SYSTEMTIME loses nothing.
    EXPECT_EQ(CompareFileTime(&now, &back), 0);
    EXPECT_TRUE(FileTimeToLocalFileTime(&now, &back));
    // -1 because local time is the later one.
    EXPECT_EQ(CompareFileTime(&now, &back), -1);
    // 29 February doesn't exist in 2023, so the date must be refused.
    utc.wYear = 2023;
    EXPECT_FALSE(SystemTimeToFileTime(&utc, &back));
}

TEST_F(SystemFacts, NamesTellTheirSize) {
    WCHAR szName[8] = u"old";
    // "user" takes 5 with its terminator. The failed call tells that size and leaves the old text
    // alone.
    DWORD cch = 4;
    EXPECT_FALSE(GetUserNameW(szName, &cch));
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(cch, 5u);
    EXPECT_EQ(Utf8FromUtf16(szName), "old");
    EXPECT_TRUE(GetUserNameW(szName, &cch));
    EXPECT_EQ(cch, 5u);
    EXPECT_EQ(Utf8FromUtf16(szName), "user");
    EXPECT_TRUE(GetComputerNameW(szName, &cch));
    // On success this call counts without the terminator, unlike GetUserNameW. Handing the 4 back
    // is therefore too little for "HOST", and 5 is asked for.
    EXPECT_EQ(cch, 4u);
    EXPECT_EQ(Utf8FromUtf16(szName), "HOST");
    EXPECT_FALSE(GetComputerNameW(szName, &cch));
    EXPECT_EQ(GetLastError(), ERROR_BUFFER_OVERFLOW);
    EXPECT_EQ(cch, 5u);
}

TEST_F(SystemFacts, ATokenChangesTheUserOfOneThread) {
    const auto user = [] {
        char szName[32];
        DWORD cch = sizeof(szName);
        return GetUserNameA(szName, &cch) ? std::string(szName) : "(none)";
    };
    HANDLE hToken = host::UserToken(u"guest");
    EXPECT_TRUE(SetThreadToken(nullptr, hToken));
    // The thread keeps the token after its handle is closed.
    CloseHandle(hToken);
    EXPECT_EQ(user(), "guest");
    HKEY hUser = nullptr, hKey = nullptr;
    // The current user's key follows the thread's token, so "Mark" must turn up below "guest".
    EXPECT_EQ(RegOpenCurrentUser(KEY_ALL_ACCESS, &hUser), 0);
    EXPECT_EQ(RegCreateKeyExW(hUser, u"Mark", 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &hKey, nullptr), 0);
    RegCloseKey(hKey);
    RegCloseKey(hUser);
    EXPECT_EQ(RegOpenKeyW(HKEY_USERS, u"guest\\Mark", &hKey), 0);
    RegCloseKey(hKey);
    std::thread([&] { EXPECT_EQ(user(), "user"); }).join();
    EXPECT_TRUE(RevertToSelf());
    EXPECT_EQ(user(), "user");
    // The handle was closed above and can't be set any more.
    EXPECT_FALSE(SetThreadToken(nullptr, hToken));
}

TEST_F(SystemFacts, OnlyMembersOfADomainHaveItsId) {
    for (const bool isMember : {false, true}) {
        host::Settings().domainMember = isMember;
        LSA_OBJECT_ATTRIBUTES attributes{};
        LSA_HANDLE hPolicy = nullptr;
        void* pInformation = nullptr;
        ASSERT_EQ(LsaOpenPolicy(nullptr, &attributes, POLICY_VIEW_LOCAL_INFORMATION, &hPolicy), STATUS_SUCCESS);
        ASSERT_EQ(LsaQueryInformationPolicy(hPolicy, PolicyPrimaryDomainInformation, &pInformation), STATUS_SUCCESS);
        // The query succeeds either way; only the identifier is null outside a domain.
        EXPECT_EQ(static_cast<POLICY_PRIMARY_DOMAIN_INFO*>(pInformation)->Sid != nullptr, isMember);
        LsaFreeMemory(pInformation);
        EXPECT_EQ(LsaClose(hPolicy), STATUS_SUCCESS);
        // Closing the same handle twice must be noticed.
        EXPECT_EQ(LsaNtStatusToWinError(LsaClose(hPolicy)), ERROR_INVALID_HANDLE);
    }
}

}
