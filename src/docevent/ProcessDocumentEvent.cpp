#include "docevent/ProcessDocumentEvent.h"
#include "entry/ThreadCache.h"

// So far the driver takes no part in a job. What the thread keeps of the printer goes with the device context all the same.
INT ProcessDocumentEvent(HANDLE hPrinter, HDC, INT nEscape, ULONG, void*, ULONG, void*) {
    if (nEscape != DOCUMENTEVENT_DELETEDC) return DOCUMENTEVENT_UNSUPPORTED;
    ForgetPrinter(hPrinter);
    return DOCUMENTEVENT_SUCCESS;
}
