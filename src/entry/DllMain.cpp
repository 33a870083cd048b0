/*
 * Handles the loading and unloading of the module, and defines the module handle and the locks
 * that other code shares. Loading runs DLM_Init and notes the handle; unloading takes things down
 * in the opposite order, with DLM_Dispose last. Threads that come and go only change a counter for
 * the log.
 */
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "common/ModuleState.h"
#include "entry/AskedPrinter.h"
#include "plugin/CDllLoadMgr.h"
#include "printerdata/PrintJob.h"

HMODULE g_hModule = nullptr;
// Recursive because a holder may lock again: RemoveAllRegistryData keeps g_csRegistryCleanup while
// it calls RemoveUserRegistryData, which takes it too.
std::recursive_mutex g_csUpgrade, g_csRegistryCleanup, g_csShowUI, g_csStartDoc;

namespace {

// Threads that ran before the module was loaded aren't announced, yet may be reported when they
// end, so the number is good for the log only.
LONG nNumThreads = 0;   // changed under the loader's lock only

struct ModuleFileName {
    // The text starts out empty, so a failed call still leaves something printable.
    explicit ModuleFileName(HMODULE hModule) { GetModuleFileNameA(hModule, text, MAX_PATH); }
    char text[MAX_PATH] = "";
};

void AttachProcess(HMODULE hModule) {
    DebugLogPrint("ZqNtUI.dll: DllMain(): PROCESS_ATTACH: START\n");
    DLM_Init();
    g_hModule = hModule;
    ++nNumThreads;
    DebugLogPrint("ZqNtUI.dll: DllMain(): PROCESS_ATTACH: nNumThreads = %d,  \n,FileName = %s\n", nNumThreads,
                  ModuleFileName(hModule).text);
    DebugLogPrint("ZqNtUI.dll: DllMain(): PROCESS_ATTACH: END\n");
}

void AttachThread(HMODULE hModule) {
    DebugLogPrint("ZqNtUI.dll: DllMain(): DLL_THREAD_ATTACH: START\n");
    ++nNumThreads;
    DebugLogPrint("ZqNtUI.dll: DllMain(): THREAD_ATTACH: filename = %s, nNumThreads = %d, dwThreadId = %d\n", ModuleFileName(hModule).text,
                  nNumThreads, GetCurrentThreadId());
    DebugLogPrint("ZqNtUI.dll: DllMain(): DLL_THREAD_ATTACH: END\n");
}

void DetachThread() {
    DebugLogPrint("ZqNtUI.dll: DllMain(): THREAD_DETACH: START\n");
    --nNumThreads;
    DebugLogPrint("ZqNtUI.dll: DllMain(): THREAD_DETACH: nNumThreads = %d, dwThreadId = %d\n", nNumThreads, GetCurrentThreadId());
    DebugLogPrint("ZqNtUI.dll: DllMain(): THREAD_DETACH: END\n");
}

void DetachProcess(bool processEnds) {
    DebugLogPrint("ZqNtUI.dll: DllMain(): PROCESS_DETACH: START\n");
    --nNumThreads;
    DebugLogPrint(processEnds ? "ZqNtUI.dll: DllMain(): ****************** PROCESS_DETACH, dwProcessId = %d, Process Termination \n"
                              : "ZqNtUI.dll: DllMain(): ****************** PROCESS_DETACH, dwProcessId = %d, FreeLibrary \n",
                  GetCurrentProcessId());
    EndAllJobs();   // first the settings objects, whose parts live in the modules that go next
    AskedPrinter::ForgetAll();
    DLM_Dispose();
    DebugLogPrint("ZqNtUI.dll: DllMain(): PROCESS_DETACH: END\n");
}

}   // namespace

BOOL DllMain(HMODULE hModule, DWORD dwReason, void* pReserved) {
    switch (dwReason) {
        case DLL_PROCESS_ATTACH:
            AttachProcess(hModule);
            break;
        case DLL_THREAD_ATTACH:
            AttachThread(hModule);
            break;
        case DLL_THREAD_DETACH:
            DetachThread();
            break;
        case DLL_PROCESS_DETACH:
            // At this event a non-null pointer means that the process is ending, and null that the
            // module is being unloaded.
            DetachProcess(pReserved != nullptr);
            break;
    }
    // The system looks at this only for the process attach, where FALSE would make loading fail.
    return TRUE;
}
