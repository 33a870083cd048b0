/*
 * Answers questions about system version, processor and memory from the host's settings instead of
 * asking the real machine.
 */
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"

BOOL GetVersionExW(OSVERSIONINFOW* pVersion) {
    // The caller states by this size which structure it passes, so it must be read before the
    // structure is overwritten.
    const DWORD cb = pVersion->dwOSVersionInfoSize;
    if (cb != sizeof(OSVERSIONINFOW) && cb != sizeof(OSVERSIONINFOEXW)) return platform::Fail(ERROR_INSUFFICIENT_BUFFER);
    const host::System& system = host::Settings();
    *pVersion = {cb, system.major, system.minor, system.build, system.platform, {}};
    StringCchCopyW(pVersion->szCSDVersion, std::size(pVersion->szCSDVersion), system.servicePack.c_str());
    if (cb == sizeof(OSVERSIONINFOEXW)) {
        auto* pExtended = static_cast<OSVERSIONINFOEXW*>(pVersion);
        pExtended->wServicePackMajor = pExtended->wServicePackMinor = pExtended->wSuiteMask = 0;
        pExtended->wProductType = system.productType;
        pExtended->wReserved = 0;
    }
    return TRUE;
}

void GetNativeSystemInfo(SYSTEM_INFO* pInfo) { *pInfo = {host::Settings().processor, 0}; }

void GlobalMemoryStatus(MEMORYSTATUS* pStatus) {
    // Half of the memory is reported as available, matching the load of 50 percent: 2048 MB give
    // 2147483648 bytes in total and 1073741824 available.
    const SIZE_T total = SIZE_T{host::Settings().memoryMB} << 20, available = total / 2;
    *pStatus = {sizeof(MEMORYSTATUS), 50, total, available, total, available, total, available};
}
