#include "common/FileVersion.h"
#include <vector>
#include "common/DebugLog.h"

ULONGLONG ReadFileVersion(const WCHAR* szPath) {
    const auto fail = [](const char* szCall) {
        DebugLogPrint("%s() failed. error = %d\n", szCall, GetLastError());
        return 0;
    };
    std::vector<BYTE> block(GetFileVersionInfoSizeW(szPath, nullptr));
    if (block.empty()) return fail("GetFileVersionInfoSize");
    if (!GetFileVersionInfoW(szPath, 0, static_cast<DWORD>(block.size()), block.data())) return fail("GetFileVersionInfo");
    void* pInfo = nullptr;
    UINT cbInfo = 0;
    if (!VerQueryValueW(block.data(), u"\\", &pInfo, &cbInfo) || cbInfo < sizeof(VS_FIXEDFILEINFO)) return fail("VerQueryValue");
    const auto* pVersion = static_cast<const VS_FIXEDFILEINFO*>(pInfo);
    return ULONGLONG{pVersion->dwFileVersionMS} << 32 | pVersion->dwFileVersionLS;
}
