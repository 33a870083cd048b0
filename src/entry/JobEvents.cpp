/*
 * Answers the system's calls around a print job. DrvDocumentEvent hands events with a device
 * context to ProcessDocumentEvent and answers the others here, among them the query for the events
 * that the driver wants. The remaining functions accept each job and pass the account code dialog
 * on to CPrintOption.
 */
#include <algorithm>
#include <numeric>
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "docevent/ProcessDocumentEvent.h"
#include "prompts/CPrintOption.h"

namespace {

const HDC NO_DEVICE_CONTEXT = reinterpret_cast<HDC>(-1);   // the system asks before there is one

// The last event's number serves as the count because the numbering starts at 1: events 1 to 13
// are 13 events.
constexpr UINT FIRST_EVENT = DOCUMENTEVENT_CREATEDCPRE, EVENT_COUNT = DOCUMENTEVENT_STARTDOCPOST;

// Tells the system which events the driver wants: all there are. Without room for any answer it sends all by itself.
INT ListEvents(ULONG cbOut, void* pOut) {
    constexpr ULONG HEADER_SIZE = offsetof(DOCEVENT_FILTER, aDocEventCall);
    auto* const pFilter = static_cast<DOCEVENT_FILTER*>(pOut);
    // Also keeps the subtraction below from wrapping around.
    if (!pFilter || cbOut < HEADER_SIZE) return DOCUMENTEVENT_UNSUPPORTED;
    // Trusts neither number alone: the smaller of the caller's element count and what fits into
    // the buffer holds. With a header of 16 bytes, a buffer of 56 has room for (56 - 16) / 4 = 10,
    // so events 1 to 10 are listed and 13 are reported as needed.
    const UINT nRoom = std::min<UINT>(pFilter->cElementsAllocated, (cbOut - HEADER_SIZE) / sizeof(DWORD));
    if (nRoom < EVENT_COUNT) pFilter->cElementsNeeded = EVENT_COUNT;
    pFilter->cElementsReturned = std::min(nRoom, EVENT_COUNT);
    DWORD* const pEvents = pFilter->aDocEventCall;
    std::iota(pEvents, pEvents + pFilter->cElementsReturned, FIRST_EVENT);
    return DOCUMENTEVENT_SUCCESS;
}

INT AnswerWithoutDeviceContext(INT nEscape, ULONG cbOut, void* pOut) {
    constexpr ULONG RESULT_SIZE = 8;
    switch (nEscape) {
        case DOCUMENTEVENT_STARTPAGE:
            return DOCUMENTEVENT_UNSUPPORTED;
        case DOCUMENTEVENT_ENDPAGE:
        case DOCUMENTEVENT_ENDDOC:
        case DOCUMENTEVENT_ABORTDOC:
            // A missing or smaller buffer is left alone, and the event succeeds all the same.
            if (pOut && cbOut >= RESULT_SIZE) std::fill_n(static_cast<BYTE*>(pOut), RESULT_SIZE, 0);
            return DOCUMENTEVENT_SUCCESS;
        case DOCUMENTEVENT_QUERYFILTER:
            return ListEvents(cbOut, pOut);
    }
    // Events within the range that have no case above are accepted without doing anything.
    const bool bKnown = nEscape >= DOCUMENTEVENT_CREATEDCPRE && nEscape <= DOCUMENTEVENT_STARTDOCPOST;
    return bKnown ? DOCUMENTEVENT_SUCCESS : DOCUMENTEVENT_UNSUPPORTED;
}

}   // namespace

// Whatever the settings of a job, the printer takes it.
BOOL DevQueryPrintEx(DEVQUERYPRINT_INFO*) {
    const CTraceScope trace("ZqNtUI.dll: DevQueryPrintEx");
    return TRUE;
}

INT DrvDocumentEvent(HANDLE hPrinter, HDC hdc, INT nEscape, ULONG cbIn, void* pIn, ULONG cbOut, void* pOut) {
    if (hdc != NO_DEVICE_CONTEXT) return ProcessDocumentEvent(hPrinter, hdc, nEscape, cbIn, pIn, cbOut, pOut);
    return AnswerWithoutDeviceContext(nEscape, cbOut, pOut);
}

DWORD OnManageCodeDlgForCal(HANDLE hPrinter, CApiPrinterData* pPrinterData, char* szAccountCode) {
    return CPrintOption().OnManageCodeDlgForCal(hPrinter, pPrinterData, szAccountCode);
}
