#include "docevent/ProcessDocumentEvent.h"
#include <cstring>
#include <string>
#include <vector>
#include "api/StoredRecords.h"
#include "common/DebugLog.h"
#include "constraint/SettingsGate.h"
#include "docevent/PrivateEscapes.h"
#include "docevent/StartDocument.h"
#include "docevent/TextOutlines.h"
#include "platform/graphics.h"
#include "printerdata/HostChecks.h"
#include "printerdata/PrintJob.h"

namespace {

struct Event {
    HANDLE hPrinter;
    HDC hdc;
    void *pIn, *pOut;
    ULONG cbOut;
};

PrintJobPtr UseJob(const Event& event, BYTE bAllowSave = FALSE) {
    PrintJobPtr pJob = FindJob(event.hPrinter);
    if (!pJob) pJob = BeginJob(event.hPrinter);
    pJob->printer.SetSaveAllowed(bAllowSave);
    return pJob;
}

// For new settings. A read that was refused is tried once more: who prints with what stands in for them isn't asked for his login.
PrintJobPtr BeginJobWithSettings(HANDLE hPrinter) {
    PrintJobPtr pJob;
    for (int nTry = 0; nTry < 2; ++nTry) {
        pJob = BeginJob(hPrinter);
        pJob->printer.KeepControlSets();
        if (pJob->LoadSettings()) break;
    }
    return pJob;
}

// ---- the settings of a device context ---------------------------------------------------------------------------------------------

// The system gets them at one event and hands their address back at the next, where they are freed.
class SystemDevMode {
public:
    explicit SystemDevMode(DWORD cbDevMode) : m_hMemory(GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, cbDevMode)) {
        if (m_hMemory) m_pDevMode = static_cast<DEVMODEW*>(GlobalLock(m_hMemory));
    }
    ~SystemDevMode() {
        if (m_hMemory) Free(m_hMemory);
    }
    SystemDevMode(const SystemDevMode&) = delete;
    SystemDevMode& operator=(const SystemDevMode&) = delete;

    DEVMODEW* Get() const { return m_pDevMode; }
    DEVMODEW* HandOver() {
        m_hMemory = nullptr;
        return m_pDevMode;
    }
    static void TakeBack(const DEVMODEW* pDevMode) {
        if (const HGLOBAL hMemory = pDevMode ? GlobalHandle(pDevMode) : nullptr) Free(hMemory);
    }

private:
    static void Free(HGLOBAL hMemory) {
        GlobalUnlock(hMemory);
        GlobalFree(hMemory);
    }
    HGLOBAL m_hMemory;
    DEVMODEW* m_pDevMode = nullptr;
};

// Where none can be made, the job leaves no record. The caller is told why all the same.
struct NewContext {
    const HANDLE hPrinter;
    bool bMade = false;

    ~NewContext() {
        if (bMade) return;
        const DWORD dwError = GetLastError();
        EndJob(hPrinter);
        SetLastError(dwError);
    }
};

// This viewer resets its device context with the quality of another printer.
bool LosesQuality() {
    char szProgram[MAX_PATH] = {};
    GetModuleFileNameA(nullptr, szProgram, MAX_PATH);
    return std::string_view(szProgram).find("AcroRd32.exe") != std::string_view::npos;
}

bool MakeDevMode(CPrinterData& printer, DEVMODEW* pDevIn, const SystemDevMode& devMode, const char* szEvent) {
    if (devMode.Get() && printer.ProcessDevMode(pDevIn, devMode.Get(), printer.GetDevModeSizeW(), DM_COPY | DM_MODIFY, FALSE)) return true;
    DebugLogPrint("DrvDocumentEvent(DOCUMENTEVENT_%s): ProcessDevMode failed.\n", szEvent);
    return false;
}

// Null unless the renderer knows what print management says.
PD_MAIN* AskPrintManagement(const Event& event, CPrinterData& printer, DEVMODEW* pDevMode, const char* szEvent, QVPM_INFO& info) {
    DebugLogPrint("ZqNtUI.dll: DrvDocumentEvent(): case DOCUMENTEVENT_%s: VESC_QVPM_GET_ESC ExtEscape!!!\n", szEvent);
    const docevent::RendererAnswer answer = docevent::AskPrintManagement(event.hdc);
    DebugLogPrint("QZ_QVPM_GET_ESC - dwRet %d\n", answer.nResult);
    if (answer.nResult != 1) return nullptr;
    info = answer.info;
    return printer.GetMainPrivateDataFromDevMode(pDevMode);
}

void LogForcedPrintSize(const PD_MAIN& main, const QVPM_INFO& info) {
    DebugLogPrint("QZ_QVPM_GET_ESC - pPdMain->Qvpm.bForcePrintSize %d\n", main.Qvpm.Force.bForcePrintSize);
    DebugLogPrint("QZ_QVPM_GET_ESC - pInfo->bForcePrintSize %d\n", info.Force.bForcePrintSize);
}

// What a policy takes away beside what it forces; the rest is the gate's.
void ApplyPolicies(CPrinterData& printer, DEVMODEW* pDevMode, const QVPM_AREA_Force force) {
    printer.SetNupPolicy(pDevMode);
    if (force.bForceDuplex) printer.SetDuplexPolicy(pDevMode);
    printer.SetJobStoragePolicy(pDevMode);
    MakeValid(printer, *pDevMode);
}

// ---- the events -----------------------------------------------------------------------------------------------------------------------

INT CreateDeviceContext(const Event& event) {
    if (!event.pIn || !event.pOut) return DOCUMENTEVENT_FAILURE;
    NewContext context{event.hPrinter};
    const PrintJobPtr pJob = BeginJobWithSettings(event.hPrinter);
    CPrinterData& printer = pJob->printer;
    char szProgram[MAX_PATH] = {};
    GetModuleFileNameA(nullptr, szProgram, MAX_PATH);
    DebugLogPrint("APP - %s\n", szProgram);
    DEVMODEW* const pDevIn = static_cast<const DOCEVENT_CREATEDCPRE*>(event.pIn)->pdm;
    if (pDevIn && LosesQuality()) pJob->nApplicationQuality = SHORT{pDevIn->dmPrintQuality};

    SystemDevMode devMode(printer.GetDevModeSizeW());
    if (!devMode.Get()) {
        DebugLogPrint("DrvDocumentEvent(): pDevModeOut is NULL.\n");
        SetLastError(ERROR_INVALID_HANDLE);
        return DOCUMENTEVENT_FAILURE;
    }
    if (!MakeDevMode(printer, pDevIn, devMode, "CREATEDCPRE")) return DOCUMENTEVENT_FAILURE;
    QVPM_INFO info;
    if (PD_MAIN* const pMain = AskPrintManagement(event, printer, devMode.Get(), "CREATEDCPRE", info)) {
        ResetDCW(event.hdc, devMode.Get());
        LogForcedPrintSize(*pMain, info);
        docevent::MergePrintManagement(info, *pMain);
        ApplyPolicies(printer, devMode.Get(), pMain->Qvpm.Force);
    }
    pJob->RememberSettings(devMode.Get());
    DebugLogPrint(" *** LOG DOCUMENTEVENT_CREATEDCPRE pDevModeOut = %p\n", devMode.Get());
    *static_cast<DEVMODEW**>(event.pOut) = devMode.HandOver();
    context.bMade = true;
    return DOCUMENTEVENT_SUCCESS;
}

INT ResetDeviceContext(const Event& event) {
    if (!event.pIn || !event.pOut) return DOCUMENTEVENT_FAILURE;
    PrintJobPtr pJob = UseJob(event);
    if (!pJob->LoadSettings()) {
        const std::optional<SHORT> nQuality = pJob->nApplicationQuality;
        pJob = BeginJobWithSettings(event.hPrinter);
        pJob->nApplicationQuality = nQuality;
    }
    CPrinterData& printer = pJob->printer;
    DEVMODEW* const pGiven = *static_cast<DEVMODEW**>(event.pIn);
    std::vector<BYTE> given = CopyDevMode(pGiven);   // after plug-ins it is the job's own
    DEVMODEW* const pDevIn = given.empty() ? pGiven : reinterpret_cast<DEVMODEW*>(given.data());
    if (pDevIn && pJob->nApplicationQuality && LosesQuality()) pDevIn->dmPrintQuality = *pJob->nApplicationQuality;

    pJob->PrepareReset(pDevIn);
    SystemDevMode devMode(printer.GetDevModeSizeW());
    if (!MakeDevMode(printer, pDevIn, devMode, "RESETDCPRE")) return DOCUMENTEVENT_FAILURE;
    QVPM_INFO info;
    if (PD_MAIN* const pMain = AskPrintManagement(event, printer, devMode.Get(), "RESETDCPRE", info)) {
        LogForcedPrintSize(*pMain, info);
        docevent::MergePrintManagementAtReset(info, *pMain, [&] { printer.SetNupPolicy(devMode.Get()); });
        printer.SetJobStoragePolicy(devMode.Get());
        MakeValid(printer, *devMode.Get());
    }
    pJob->RememberSettings(devMode.Get());
    DebugLogPrint(" *** LOG DOCUMENTEVENT_RESETDCPRE pDevModeOut = %p\n", devMode.Get());
    *static_cast<DEVMODEW**>(event.pOut) = devMode.HandOver();
    return DOCUMENTEVENT_SUCCESS;
}

const DEVMODEW* GivenDevMode(const Event& event) { return event.pIn ? *static_cast<const DEVMODEW* const*>(event.pIn) : nullptr; }

INT UseDeviceContext(const Event& event) {
    constexpr SHORT DOWNLOADED_FONTS = DMTT_BITMAP | DMTT_DOWNLOAD;
    const PrintJobPtr pJob = UseJob(event);
    SendTextOutlines(pJob->printer, event.hdc, GivenDevMode(event));
    DebugLogPrint(" *** LOG DOCUMENTEVENT_CREATEDCPOST pvIn = %p\n", GivenDevMode(event));
    const DEVMODEW* const pDevMode = pJob->printer.GetDevModeW();
    if (pDevMode && (pDevMode->dmTTOption & DOWNLOADED_FONTS)) CreateDefaultFontSubstitution(&pJob->printer);
    SystemDevMode::TakeBack(GivenDevMode(event));
    return DOCUMENTEVENT_SUCCESS;
}

INT UseResetDeviceContext(const Event& event) {
    SendTextOutlines(UseJob(event)->printer, event.hdc, GivenDevMode(event));
    DebugLogPrint(" *** LOG DOCUMENTEVENT_RESETDCPOST pvIn = %p\n", GivenDevMode(event));
    SystemDevMode::TakeBack(GivenDevMode(event));
    return DOCUMENTEVENT_SUCCESS;
}

INT StartDocument(const Event& event) {
    DOCINFOW unnamed{.cbSize = sizeof unnamed, .lpszDocName = nullptr, .lpszOutput = nullptr, .lpszDatatype = nullptr, .fwType = 0};
    DOCINFOW* const pDocument = event.pIn ? *static_cast<DOCINFOW**>(event.pIn) : nullptr;
    return StartDocument(*UseJob(event, TRUE), event.hdc, pDocument ? *pDocument : unnamed);
}

INT DeleteDeviceContext(const Event& event) {
    EndJob(event.hPrinter);
    return DOCUMENTEVENT_SUCCESS;
}

// Programs ask whether the printer takes JPEG pictures as they are. It doesn't.
INT AnswerEscape(const Event& event) {
    const auto* const pEscape = static_cast<const DOCEVENT_ESCAPE*>(event.pIn);
    if (!pEscape || pEscape->iEscape != CHECKJPEGFORMAT || !event.pOut || event.cbOut < sizeof(DWORD)) return DOCUMENTEVENT_SUCCESS;
    const PrintJobPtr pJob = UseJob(event);
    const PRINTER_SETUP* const pSetup = pJob->printer.ViewPrinterSetup();
    if (!pSetup || (!pSetup->JobFlags.bColorPageCount && !pJob->printer.GetMainPrivateData())) return DOCUMENTEVENT_UNSUPPORTED;
    *static_cast<DWORD*>(event.pOut) = 0;
    return DOCUMENTEVENT_SUCCESS;
}

INT EndJob(const Event& event) {
    const PrintJobPtr pJob = UseJob(event);
    pJob->bAdmitted = false;
    if (!pJob->printer.GetMainPrivateData()) return DOCUMENTEVENT_SUCCESS;
    DebugLogPrint("ZqNtUI.dll: DrvDocumentEvent(): case DOCUMENTEVENT_STARTDOC: QZ_QVPM_SET_ESC ExtEscape!!!\n");
    const int nResult = docevent::TellPrintManagement(event.hdc, nullptr);
    DebugLogPrint("QZ_QVPM_SET_ESC - dwRet %d\n", nResult);
    return DOCUMENTEVENT_SUCCESS;
}

INT TakeNote(const Event&) { return DOCUMENTEVENT_SUCCESS; }
INT AbortJob(const Event& event) {
    UseJob(event)->bAdmitted = false;
    return DOCUMENTEVENT_SUCCESS;
}

struct EventRow {
    const char* szName;
    INT (*pfnHandle)(const Event&);
};
constexpr EventRow EVENTS[] = {
    // from CREATEDCPRE on, by number
    {"CREATEDCPRE", CreateDeviceContext},
    {"CREATEDCPOST", UseDeviceContext},
    {"RESETDCPRE", ResetDeviceContext},
    {"RESETDCPOST", UseResetDeviceContext},
    {"STARTDOC", StartDocument},
    {"STARTPAGE", TakeNote},
    {"ENDPAGE", TakeNote},
    {"ENDDOC", TakeNote},
    {"ABORTDOC", AbortJob},
    {"DELETEDC", DeleteDeviceContext},
    {"ESCAPE", AnswerEscape},
    {"ENDDOCPOST", EndJob},
    {"STARTDOCPOST", TakeNote},
};
static_assert(std::size(EVENTS) == DOCUMENTEVENT_STARTDOCPOST);

void LogEvent(const EventRow& row, const Event& event) {
    if (row.pfnHandle == AnswerEscape && event.pIn)
        DebugLogPrint("ZqNtUI.dll: DrvDocumentEvent(): case DOCUMENTEVENT_ESCAPE, Esc = %d\n",
                      static_cast<const DOCEVENT_ESCAPE*>(event.pIn)->iEscape);
    else
        DebugLogPrint("ZqNtUI.dll: DrvDocumentEvent(): case DOCUMENTEVENT_%s\n", row.szName);
}

}   // namespace

INT ProcessDocumentEvent(HANDLE hPrinter, HDC hdc, INT nEscape, ULONG, void* pIn, ULONG cbOut, void* pOut) try {
    const CTraceScope trace("ZqNtUI.dll: DrvDocumentEvent()", "hPrinter = %08x", hPrinter);
    const WORD wEvent = LOWORD(nEscape);
    if (wEvent != DOCUMENTEVENT_CREATEDCPRE && !hdc) {
        DebugLogPrint("DrvDocumentEvent(): hdc is 0.\n");
        SetLastError(ERROR_INVALID_HANDLE);
        return DOCUMENTEVENT_FAILURE;
    }
    if (wEvent < DOCUMENTEVENT_CREATEDCPRE || wEvent > std::size(EVENTS)) return DOCUMENTEVENT_UNSUPPORTED;
    const EventRow& row = EVENTS[wEvent - DOCUMENTEVENT_CREATEDCPRE];
    const Event event{hPrinter, hdc, pIn, pOut, cbOut};
    LogEvent(row, event);
    return row.pfnHandle(event);
} catch (...) {
    DebugLogPrint(" *** DrvDocumentEvent() Caught any exception! \n");
    return DOCUMENTEVENT_UNSUPPORTED;
}
