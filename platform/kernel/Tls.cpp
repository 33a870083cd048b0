/*
 * Hands out thread-local slots to the whole process, while the values lie in each thread's
 * ThreadState. Every value is stored with the slot's generation, so freeing a slot hides old
 * values in all threads without visiting them: generation 1 becomes 2, and the next user gets 3.
 */
#include <atomic>
#include "platform/base/HostParts.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/ThreadState.h"

using platform::Fail, platform::ThreadState;

namespace {

constexpr DWORD SLOTS = 1088;

// Counts how often a slot was given out and taken back: odd while it is in use. Values of earlier users don't show.
std::atomic<DWORD> g_generations[SLOTS];

bool IsInUse(DWORD dwGeneration) { return dwGeneration & 1; }

// A slot out of range answers 0, which counts as not in use; callers need no range check of their
// own.
DWORD GenerationOf(DWORD dwSlot) { return dwSlot < SLOTS ? g_generations[dwSlot].load() : 0; }

}

DWORD TlsAlloc() {
    if (platform::FailsAsPlanned(__func__)) return TLS_OUT_OF_INDEXES;
    for (DWORD dwSlot = 0; dwSlot < SLOTS; ++dwSlot) {
        DWORD dwGeneration = g_generations[dwSlot];
        // If another thread takes the slot between load and exchange, the exchange fails and the
        // search goes on with the next one.
        if (!IsInUse(dwGeneration) && g_generations[dwSlot].compare_exchange_strong(dwGeneration, dwGeneration + 1)) return dwSlot;
    }
    SetLastError(ERROR_NO_MORE_ITEMS);
    return TLS_OUT_OF_INDEXES;
}

BOOL TlsFree(DWORD dwSlot) {
    DWORD dwGeneration = GenerationOf(dwSlot);
    // Of two threads freeing the same use at once, only one succeeds.
    const bool isFreed = IsInUse(dwGeneration) && g_generations[dwSlot].compare_exchange_strong(dwGeneration, dwGeneration + 1);
    return isFreed ? TRUE : Fail(ERROR_INVALID_PARAMETER);
}

void* TlsGetValue(DWORD dwSlot) {
    const DWORD dwGeneration = GenerationOf(dwSlot);
    if (IsInUse(dwGeneration)) return ThreadState::Get().GetValue(dwSlot, dwGeneration);
    SetLastError(ERROR_INVALID_PARAMETER);
    return nullptr;
}

BOOL TlsSetValue(DWORD dwSlot, void* pValue) {
    const DWORD dwGeneration = GenerationOf(dwSlot);
    if (!IsInUse(dwGeneration)) return Fail(ERROR_INVALID_PARAMETER);
    ThreadState::Get().SetValue(dwSlot, dwGeneration, pValue);
    return TRUE;
}
