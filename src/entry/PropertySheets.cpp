#include "entry/PropertySheets.h"
#include <algorithm>
#include <cstring>
#include <utility>
#include "api/Exports.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "entry/PrinterDataHolder.h"
#include "platform/kernel.h"
#include "platform/windows.h"
#include "sheet/DocumentModes.h"
#include "sheet/ShowUI.h"

namespace {

constexpr WCHAR POWERPOINT[] = u"POWERPNT.EXE";

// The one that all processes of a session take for merging device modes.
class MergeLock {
public:
    MergeLock() : m_hMutex(CreateMutexW(nullptr, FALSE, u"ProcessDocumentProperties Mutex")) {}
    ~MergeLock() { Release(); }
    MergeLock(const MergeLock&) = delete;
    MergeLock& operator=(const MergeLock&) = delete;

    explicit operator bool() const { return m_hMutex != nullptr; }
    bool Acquire() { return m_bHeld = WaitForSingleObject(m_hMutex.get(), INFINITE) != WAIT_FAILED; }
    bool Release() { return !std::exchange(m_bHeld, false) || ReleaseMutex(m_hMutex.get()); }

private:
    struct Closer {
        void operator()(HANDLE hMutex) const { CloseHandle(hMutex); }
    };
    std::unique_ptr<void, Closer> m_hMutex;
    bool m_bHeld = false;
};

bool IsPowerPointInFront() {
    WCHAR szPath[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, szPath, MAX_PATH);
    return NtUI::GetIsAppPowerPoint(szPath) || wcsstr(szPath, POWERPOINT);
}

// Programs read the public field, the driver its own.
void SyncDevModeColorFromPrivate(DEVMODEW* pDevMode) {
    const auto* pMain = AsWholeBlock<PD_MAIN>(PrivateBlockChain(pDevMode).Find(PD_ID_MAIN, 0));
    if (!pMain || (pDevMode->dmColor != DMCOLOR_COLOR && pDevMode->dmColor != DMCOLOR_MONOCHROME)) return;
    pDevMode->dmColor = pMain->Color.nColorMode == COLORMODE_MONOCHROME ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;
}

bool IsOutputWanted(const DOCUMENTPROPERTYHEADER& header) { return header.pdmOut && header.fMode & DM_OUT_BUFFER; }

// Merging without a property sheet.
LONG ProcessDocumentProperties(DOCUMENTPROPERTYHEADER& header) try {
    const CTraceScope trace("ProcessDocumentProperties()");
    LogDocumentModes("ProcessDocumentProperties()", header.fMode);
    PrinterDataHolder printerData;
    if (!printerData || !printerData->Setup(header.hPrinter, header.pszPrinterName, DRIVER_PLATFORM, TRUE, TRUE, nullptr)) return 0;
    printerData->KeepControlSets();
    const DWORD cbDevMode = printerData->GetDevModeSizeW();
    if (!cbDevMode || !printerData->IsReadWhole()) return 0;       // the caller may store what he gets
    const DWORD cbOut = header.cbOut ? header.cbOut : cbDevMode;   // not every caller tells how much room it has
    header.cbOut = cbDevMode;
    // The caller's own may be the input, too, and stays as it is when the driver refuses.
    std::vector<BYTE> merged(header.pdmOut ? std::min(cbOut, std::max<DWORD>(cbDevMode, DEVMODEW_FULL_SIZE)) : 0);
    auto* const pMerged = merged.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(merged.data());

    MergeLock lock;
    if (!lock) {
        DebugLogPrint("ProcessDocumentProperties Mutex creation failed!  printer = %s, error = %d\n", header.pszPrinterName,
                      GetLastError());
        return 0;
    }
    DebugLogPrint("ProcessDocumentProperties():  START waiting for mutex - ProcessDocumentProperties Mutex\n");
    if (!lock.Acquire()) return 0;
    DebugLogPrint("ProcessDocumentProperties():  END waiting for mutex - ProcessDocumentProperties Mutex\n");
    // Some programs set the sides to print on without saying so. This is how they are known.
    constexpr DWORD FIELDS_WITHOUT_DUPLEX =
        DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES | DM_DEFAULTSOURCE | DM_PRINTQUALITY | DM_COLOR | DM_YRESOLUTION;
    const bool bMeansDuplex =
        header.pdmIn && header.pdmIn->dmSize > offsetof(DEVMODEW, dmFields) && header.pdmIn->dmFields == FIELDS_WITHOUT_DUPLEX;
    if (bMeansDuplex) header.pdmIn->dmFields |= DM_DUPLEX;
    const DWORD cbMerged = static_cast<DWORD>(merged.size());
    const bool bProcessed = printerData->ProcessDevMode(header.pdmIn, pMerged, cbMerged, header.fMode, FALSE) && printerData->IsReadWhole();
    if (bMeansDuplex) header.pdmIn->dmFields = FIELDS_WITHOUT_DUPLEX;
    if (bProcessed && pMerged) std::memcpy(header.pdmOut, pMerged, GetDevModeSize(pMerged));
    if (!lock.Release()) {
        DebugLogPrint("ProcessDocumentProperties Mutex release failed!  printer = %s, error = %d\n", header.pszPrinterName, GetLastError());
        return 0;
    }
    return bProcessed ? IDOK : 0;
} catch (...) {
    DebugLogPrint(" *** ProcessDocumentProperties() Caught any exception! \n");
    return 0;
}

}   // namespace

BOOL NtUI::GetIsAppPowerPoint(WCHAR* szPath) {
    const CTraceScope trace("NtUI::GetIsAppPowerPoint()");
    DWORD dwProcessId = 0, cchPath = MAX_PATH;
    if (const HWND hwnd = GetForegroundWindow(); hwnd && GetWindowThreadProcessId(hwnd, &dwProcessId)) {
        if (const HANDLE hProcess = OpenProcess(PROCESS_QUERY_INFORMATION, FALSE, dwProcessId)) {
            QueryFullProcessImageNameW(hProcess, 0, szPath, &cchPath);
            CloseHandle(hProcess);
        }
    }
    WCHAR szFullPath[MAX_PATH] = {}, *szFileName = nullptr;
    const DWORD cchFull = GetFullPathNameW(szPath, MAX_PATH, szFullPath, &szFileName);
    if (!cchFull || cchFull >= MAX_PATH || !szFileName || !wcsstr(szFileName, POWERPOINT)) return FALSE;
    DebugLogPrint("GetIsAppPowerPoint() returns true");
    return TRUE;
}

LONG DrvDocumentPropertySheets(PROPSHEETUI_INFO* pInfo, LPARAM lParam) try {
    const CTraceScope trace("DrvDocumentPropertySheets()");
    auto* const pHeader = reinterpret_cast<DOCUMENTPROPERTYHEADER*>(pInfo ? pInfo->lParamInit : lParam);
    if (!pHeader) return 0;
    if (!pInfo && (!pHeader->fMode || !pHeader->pdmOut)) return pHeader->cbOut = DEVMODEW_FULL_SIZE;

    const LONG lResult = pInfo ? ShowUI(pInfo, pHeader, nullptr, lParam) : ProcessDocumentProperties(*pHeader);
    if (!lResult) {
        if (pInfo) pInfo->Result = 0;
        return 0;
    }
    const bool bWritten = !pInfo || (pInfo->Reason == PROPSHEETUI_REASON_SET_RESULT && pInfo->Result == CPSUI_OK);
    if (bWritten && IsOutputWanted(*pHeader) && !IsPowerPointInFront()) SyncDevModeColorFromPrivate(pHeader->pdmOut);
    return lResult;
} catch (...) {
    DebugLogPrint(" *** DrvDocumentPropertySheets() Caught any exception! \n");
    return 0;
}

LONG DrvDevicePropertySheets(PROPSHEETUI_INFO* pInfo, LPARAM lParam) {
    const CTraceScope trace("ZqNtUI.dll: DrvDevicePropertySheets()");
    if (!pInfo) return -1;
    return ShowUI(pInfo, nullptr, reinterpret_cast<DEVICEPROPERTYHEADER*>(pInfo->lParamInit), lParam);
}
