#include "common/FileVersion.h"
#include "common/DebugLog.h"

ULONGLONG GetFileVersion64(const WCHAR* szPath) {
    const auto fail = [](const char* szCall) {
        DebugLogPrint("%s() failed. error = %d\n", szCall, GetLastError());
        return 0;
    };
    BYTE block[4096];   // the fixed part comes first, and what doesn't fit is cut off
    if (!GetFileVersionInfoW(szPath, 0, sizeof block, block)) return fail("GetFileVersionInfo");
    void* pInfo = nullptr;
    UINT cbInfo = 0;
    if (!VerQueryValueW(block, u"\\", &pInfo, &cbInfo) || cbInfo < sizeof(VS_FIXEDFILEINFO)) return fail("VerQueryValue");
    const auto* pVersion = static_cast<const VS_FIXEDFILEINFO*>(pInfo);
    return ULONGLONG{pVersion->dwFileVersionMS} << 32 | pVersion->dwFileVersionLS;
}
