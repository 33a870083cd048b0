// Writes every notice to the log and keeps state that must not outlive it.
#include <string>
#include "platform/kernel.h"

namespace {

// The dots added here last as long as the module stays loaded, so a fresh load counts from 1
// again.
std::string g_calls = "calls";
DWORD g_dwSlot = TLS_OUT_OF_INDEXES;

struct Constructed {
    Constructed() { OutputDebugStringA("constructed"); }
    ~Constructed() { OutputDebugStringA("destroyed"); }
} g_constructed;

}

EXPORTED BOOL DllMain(HMODULE, DWORD dwReason, void* pReserved) {
    if (dwReason == DLL_PROCESS_ATTACH) g_dwSlot = TlsAlloc();
    // The slot is allocated before this point, so the first notice reads an empty slot and prints
    // no kept text.
    char szNotice[64];
    const char* szKept = static_cast<const char*>(TlsGetValue(g_dwSlot));
    FormatA(szNotice, sizeof(szNotice), "notice %u%s%s", dwReason, pReserved ? " at the end" : "", szKept ? szKept : "");
    OutputDebugStringA(szNotice);
    // Freed last, because the notice above still reads the slot.
    if (dwReason == DLL_PROCESS_DETACH) TlsFree(g_dwSlot);
    return TRUE;
}

EXPORTED int CountCalls() {
    g_calls += '.';
    // After the first call the text is "calls." with 6 characters, and 6 - 5 gives 1.
    return static_cast<int>(g_calls.size() - std::string("calls").size());
}

// Only the pointer is kept, and only for the calling thread, so the text must stay valid until
// that thread's last notice.
EXPORTED void KeepForThread(const char* szText) { TlsSetValue(g_dwSlot, const_cast<char*>(szText)); }

// A thread that outlives the caller's reference to this module.
static DWORD WaitInModule(void* pSemaphore) {
    const std::string text = "waited";
    WaitForSingleObject(pSemaphore, INFINITE);
    OutputDebugStringA(text.c_str());
    HMODULE hModule = nullptr;
    // Adds a reference that the next line drops, leaving the one StartThread took.
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS, reinterpret_cast<const WCHAR*>(&WaitInModule), &hModule);
    FreeLibrary(hModule);
    // Dropping the last reference and then returning would run unloaded code, so one call does
    // both.
    FreeLibraryAndExitThread(hModule, 0);
}
EXPORTED HANDLE StartThread(HANDLE hSemaphore) {
    HMODULE hModule = nullptr;
    // Taken on behalf of the new thread, which gives it back when it ends.
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS, reinterpret_cast<const WCHAR*>(&WaitInModule), &hModule);
    return CreateThread(nullptr, 0, WaitInModule, hSemaphore, 0, nullptr);
}
