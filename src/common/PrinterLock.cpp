#include "common/PrinterLock.h"
#include "common/DebugLog.h"
#include "common/PrinterKeys.h"

PrinterLock::PrinterLock(const WCHAR* szPrinterName) {
    constexpr DWORD PATIENCE = 60'000;   // who holds it longer has stopped working
    const std::u16string name = GetPrinterKeyName(szPrinterName);
    if (!name.empty()) m_hMutex.reset(CreateMutexW(nullptr, FALSE, name.c_str()));
    const DWORD dwResult = m_hMutex ? WaitForSingleObject(m_hMutex.get(), PATIENCE) : WAIT_FAILED;
    m_bHeld = dwResult == WAIT_OBJECT_0 || dwResult == WAIT_ABANDONED;
    if (!m_bHeld) DebugLogPrintW(u"PrinterLock: Error# %d - the settings of %s are not to be had\n", GetLastError(), name.c_str());
}

PrinterLock::~PrinterLock() {
    if (m_bHeld) ReleaseMutex(m_hMutex.get());
}
