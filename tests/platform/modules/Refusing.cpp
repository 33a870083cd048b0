/*
 * Refuses to be loaded, since FALSE at process attach makes the load fail.
 */
#include "platform/kernel.h"

extern "C" __attribute__((visibility("default"))) BOOL DllMain(HMODULE, DWORD dwReason, void*) {
    OutputDebugStringA(dwReason == DLL_PROCESS_ATTACH ? "refused" : "another notice");
    return FALSE;
}
