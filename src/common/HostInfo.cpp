#include "common/HostInfo.h"
#include <algorithm>
#include <tuple>
#include "platform/windows.h"

namespace {
constexpr BYTE WORKSTATION = 1;
constexpr WORD PROCESSOR_AMD64 = 9;

bool IsVersionOrLater(DWORD dwMajor, DWORD dwMinor, DWORD dwBuild = 0) {
    const OSVERSIONINFOEXW version = GetOSVersionInfoEx();
    return std::tie(version.dwMajorVersion, version.dwMinorVersion, version.dwBuildNumber) >= std::tie(dwMajor, dwMinor, dwBuild);
}

bool IsHostAmong(ProgramNames names) {
    WCHAR szPath[MAX_PATH];
    GetHostProgramPath(szPath, MAX_PATH);
    return IsProgramAmong(szPath, names);
}

DWORD GetVersionIdOf52(BYTE bProductType) {
    SYSTEM_INFO info{};
    GetNativeSystemInfo(&info);
    if (bProductType == WORKSTATION && info.wProcessorArchitecture == PROCESSOR_AMD64) return 3;
    return GetSystemMetrics(SM_SERVERR2) ? 6 : 4;
}
}

OSVERSIONINFOEXW GetOSVersionInfoEx() {
    OSVERSIONINFOEXW version{};
    version.dwOSVersionInfoSize = sizeof version;
    return GetVersionExW(&version) ? version : OSVERSIONINFOEXW{};
}

bool IsWindowsNT() { return GetOSVersionInfoEx().dwPlatformId == VER_PLATFORM_WIN32_NT; }
bool IsWindowsNT5() { return IsWindowsNT() && IsVersionOrLater(5, 0) && !IsVersionOrLater(5, 3); }
bool IsWindowsServer2003() { return IsWindows2003OrLater() && IsWindowsNT5(); }
bool IsWindows2003OrLater() { return IsWindowsNT() && IsVersionOrLater(5, 2); }
bool IsWindowsVistaOrLater() { return IsVersionOrLater(6, 0); }
bool IsWindows7OrLater() { return IsVersionOrLater(6, 1); }
bool IsWindows8OrLater() { return IsVersionOrLater(6, 2); }
bool IsWindows10OrLater() { return IsVersionOrLater(10, 0); }
bool IsWindows11OrLater() { return IsVersionOrLater(10, 0, 22000); }

DWORD GetWindowsPlatformClass() {
    const OSVERSIONINFOEXW version = GetOSVersionInfoEx();
    if (version.dwPlatformId != VER_PLATFORM_WIN32_NT) return 3;
    return version.dwMajorVersion == 5 ? 2 : 1;
}

DWORD GetWindowsVersionId() {
    static constexpr struct {
        DWORD dwMajor, dwMinor, dwWorkstation, dwServer;
    } IDS[] = {{6, 2, 18, 17}, {6, 1, 16, 9}, {6, 0, 7, 8}, {5, 1, 2, 2}};

    const OSVERSIONINFOEXW version = GetOSVersionInfoEx();
    if (version.dwOSVersionInfoSize == 0) return 0;
    if (version.dwMajorVersion == 5 && version.dwMinorVersion == 2) return GetVersionIdOf52(version.wProductType);
    for (const auto& id : IDS)
        if (id.dwMajor == version.dwMajorVersion && id.dwMinor == version.dwMinorVersion)
            return version.wProductType == WORKSTATION ? id.dwWorkstation : id.dwServer;
    return 1;
}

void GetHostProgramPath(WCHAR* szPath, DWORD cchPath) {
    szPath[0] = 0;
    GetModuleFileNameW(nullptr, szPath, cchPath);
    _wcslwr(szPath);
}

bool IsProgramAmong(const WCHAR* szLowerCasePath, ProgramNames names) {
    return std::ranges::any_of(names, [=](const WCHAR* szName) { return wcsstr(szLowerCasePath, szName) != nullptr; });
}

bool IsHostExplorer() { return IsHostAmong({u"explorer.exe"}); }
bool IsHostSplWow64() { return IsHostAmong({u"splwow64.exe"}); }
bool IsHostMailProgram() { return IsHostAmong({u"outlook.exe", u"msimn.exe"}); }
bool IsHostSettingsProgram() { return IsHostAmong({u"explorer.exe", u"printui.exe", u"rundll32.exe", u"mmc.exe"}); }
bool IsHostPhotoProgram() {
    return IsHostAmong({u"explorer.exe", u"windowsphotogallery.exe", u"wlxphotogallery.exe", u"dllhost.exe", u"ois.exe"});
}
bool IsHostBrowser() { return IsHostAmong({u"chrome.exe", u"edge.exe"}); }
bool IsHostIsolated() { return IsHostAmong({u"splwow64.exe", u"printisolationhost.exe"}); }
bool IsHostOfManyUsers() { return IsHostAmong({u"printisolationhost.exe"}); }
bool IsSpoolerProgram(const WCHAR* szLowerCasePath) { return IsProgramAmong(szLowerCasePath, {u"spoolsv", u"splwow", u"dllhost"}); }
