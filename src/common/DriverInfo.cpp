#include "common/DriverInfo.h"
#include "common/DebugLog.h"

SharedDriverInfo ReadDriverInfo(HANDLE hPrinter) {
    constexpr DWORD USUAL_SIZE = 4096;
    DWORD cbInfo = USUAL_SIZE;
    for (int nTry = 0; nTry < 3; ++nTry) {   // it may grow between two questions
        const DWORD cbBuffer = cbInfo;
        const auto pBytes = std::make_shared_for_overwrite<BYTE[]>(cbBuffer);
        if (GetPrinterDriverW(hPrinter, nullptr, 3, pBytes.get(), cbBuffer, &cbInfo))
            return {pBytes, reinterpret_cast<const DRIVER_INFO_3W*>(pBytes.get())};
        if (cbInfo <= cbBuffer) break;
    }
    DebugLogPrint(" *** ReadDriverInfo() - GetPrinterDriver() failed, error# %d\n", GetLastError());
    return nullptr;
}
