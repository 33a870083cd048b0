/*
 * Gives each thread its own list of printer settings objects through a TLS slot, so that lookups
 * and changes in a list need no lock. The mutex guards only the making of slot and list and the
 * register g_Caches, which is there because a thread can't read the slots of others.
 * GetPrinterClass() searches the thread's list first and sets up a new object on a miss.
 */
#include "printerdata/ThreadCache.h"
#include <algorithm>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>
#include "common/DebugLog.h"
#include "common/ModuleState.h"

namespace {

using PrinterCache = COwnedPtrArray<CPrinterData>;
// With 12 printers held, a miss makes 13 and the last in the list goes. The list owns its objects,
// so a pointer from an earlier call may end there.
constexpr LONG MAX_PRINTERS = 12;

// Plain pointers: at the end of the process the caches of other threads stay as they are.
std::mutex g_csCaches;
std::vector<PrinterCache*> g_Caches;

CPrinterData* FindPrinter(PrinterCache& cache, HANDLE hPrinter, const WCHAR* szPrinterName) {
    for (LONG i = cache.GetCount() - 1; i >= 0; --i) {
        CPrinterData* pPrinterData = cache[i];
        // A handle value can come back for another printer once it was closed, so the name must
        // agree too.
        if (pPrinterData->GetPrinterHandle() != hPrinter || _wcsicmp(pPrinterData->GetFullPrinterName(), szPrinterName)) continue;
        cache.Move(0, i);
        return pPrinterData;
    }
    return nullptr;
}

// Null as long as the thread has used no printer.
PrinterCache* FindThreadCache() { return dwTlsIndex == TLS_OUT_OF_INDEXES ? nullptr : static_cast<PrinterCache*>(TlsGetValue(dwTlsIndex)); }

}   // namespace

PrinterCache* RetrievePrinterDataArray() try {
    const std::lock_guard lock(g_csCaches);
    if (dwTlsIndex == TLS_OUT_OF_INDEXES) dwTlsIndex = TlsAlloc();
    if (dwTlsIndex == TLS_OUT_OF_INDEXES) return nullptr;
    if (void* pCache = TlsGetValue(dwTlsIndex)) return static_cast<PrinterCache*>(pCache);
    auto pCache = std::make_unique<PrinterCache>();
    // push_back() may throw; until release() the unique_ptr still owns the list and frees it then.
    g_Caches.push_back(pCache.get());
    TlsSetValue(dwTlsIndex, pCache.get());
    return pCache.release();
} catch (...) {
    DebugLogPrint(" *** RetrievePrinterDataArray() Caught any exception!\n");
    return nullptr;
}

CPrinterData* GetPrinterClass(HANDLE hPrinter, const WCHAR* szPrinterName, BOOL bAllAccess, BOOL bAllowSave) try {
    std::u16string name;
    // Without a handle the name stays empty, so the search is skipped and each such call makes a
    // new object, even if szPrinterName is given.
    if (hPrinter) name = szPrinterName ? szPrinterName : GetPrinterName(hPrinter);
    PrinterCache* pCache = RetrievePrinterDataArray();
    if (!pCache) return nullptr;
    DebugLogPrint("ZqNtUI.dll: DrvDocumentEvent(): GetPrinterClass(): pMultiPDArray Size: %d\n", pCache->GetCount());

    if (CPrinterData* pPrinterData = name.empty() ? nullptr : FindPrinter(*pCache, hPrinter, name.c_str())) {
        pPrinterData->SetSaveAllowed(bAllowSave);
        DebugLogPrint("GetPrinterClass(): Using a cached printer\n");
        return pPrinterData;
    }
    CPrinterData* pPrinterData = pCache->InsertAt(1, 1, 0, true, false);
    if (!pPrinterData) return nullptr;
    pPrinterData->Setup(hPrinter, name.empty() ? szPrinterName : name.c_str(), DRIVER_PLATFORM, bAllAccess != FALSE, bAllowSave != FALSE,
                        nullptr);
    while (pCache->GetCount() > MAX_PRINTERS) pCache->RemoveAt(pCache->GetCount() - 1);
    DebugLogPrint("GetPrinterClass(): Cached printer not found, creating a new cached printer\n");
    return pPrinterData;
} catch (...) { return nullptr; }

void ForgetPrinter(HANDLE hPrinter) {
    PrinterCache* const pCache = FindThreadCache();
    // Runs backwards because a removal moves up what stands behind it.
    for (LONG i = pCache ? pCache->GetCount() - 1 : -1; i >= 0; --i)
        if ((*pCache)[i]->GetPrinterHandle() == hPrinter) pCache->RemoveAt(i);
}

void FreeThreadCache() {
    PrinterCache* const pCache = FindThreadCache();
    if (!pCache) return;
    TlsSetValue(dwTlsIndex, nullptr);
    {
        // The lock covers the register alone; the objects are destroyed after it is released.
        const std::lock_guard lock(g_csCaches);
        std::erase(g_Caches, pCache);
    }
    delete pCache;
}

void FreeAllThreadCaches() {
    if (dwTlsIndex != TLS_OUT_OF_INDEXES) TlsFree(std::exchange(dwTlsIndex, TLS_OUT_OF_INDEXES));   // no thread finds what goes now
    // TlsFree() doesn't free what the slots point to, so these lists have to be deleted one by
    // one.
    for (PrinterCache* pCache : std::exchange(g_Caches, {})) delete pCache;
}
