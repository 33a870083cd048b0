/*
 * Keeps one list of hooks for the process and asks those of the calling thread, newest first.
 * AskHooks copies the thread's procedures into t_rest and calls the last; that one reaches the
 * next through CallNextHookEx, which takes it off the same list. The table's lock is held while
 * copying but not while a procedure runs, so a hook may add or remove hooks without a deadlock.
 * Such changes take effect from the next AskHooks on.
 */
#include "platform/windows/Hooks.h"
#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>
#include "platform/base/HostParts.h"

namespace platform {
namespace {

struct Hook {
    HHOOK handle;
    DWORD dwThreadId;
    HOOKPROC procedure;
};

struct HookTable {
    std::mutex lock;
    std::vector<Hook> hooks;   // newest last
    std::uintptr_t last = 0;
};

HookTable& Table() {
    // Never destroyed, so it can still be used while other statics are being torn down.
    static HookTable& table = *new HookTable;
    return table;
}

void ListHooks(std::vector<std::string>& leaks) {
    const std::lock_guard guard(Table().lock);
    for (const Hook& hook : std::exchange(Table().hooks, {})) leaks.push_back("hook of thread " + std::to_string(hook.dwThreadId));
}

const RegisterPart g_part({"hooks", 40, nullptr, nullptr, ListHooks});

// Those still to be asked; what a hook itself causes asks all of them anew.
thread_local std::vector<HOOKPROC> t_rest;

std::vector<HOOKPROC> HooksOfThisThread() {
    std::vector<HOOKPROC> procedures;
    const std::lock_guard guard(Table().lock);
    for (const Hook& hook : Table().hooks)
        if (hook.dwThreadId == GetCurrentThreadId()) procedures.push_back(hook.procedure);
    return procedures;
}

LRESULT AskNext(int nCode, WPARAM wParam, LPARAM lParam) {
    if (t_rest.empty()) return 0;
    const HOOKPROC procedure = t_rest.back();
    // Taken off before the call, since the procedure may call CallNextHookEx. With A set before B,
    // the list is {A, B}: B runs with {A} left, then A with none, and a further call gives 0.
    t_rest.pop_back();
    return procedure(nCode, wParam, lParam);
}

}   // namespace

bool HasHook() { return !HooksOfThisThread().empty(); }

LRESULT AskHooks(int nCode, WPARAM wParam, LPARAM lParam) {
    // The outer round's remainder is put aside and restored below, so a hook that causes another
    // round can still go on to its own next one.
    std::vector<HOOKPROC> outer = std::exchange(t_rest, HooksOfThisThread());
    const LRESULT nResult = AskNext(nCode, wParam, lParam);
    t_rest = std::move(outer);
    return nResult;
}

}   // namespace platform

using namespace platform;

HHOOK SetWindowsHookExW(int nKind, HOOKPROC pfnHook, HINSTANCE, DWORD dwThreadId) {
    if (FailsAsPlanned(__func__)) return nullptr;
    if (nKind != WH_CBT || !pfnHook || !dwThreadId) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    const std::lock_guard guard(Table().lock);
    // Counts up from 1 and isn't reset when the list is emptied, so a handle is not null and an
    // old one doesn't match a newer hook.
    const auto handle = reinterpret_cast<HHOOK>(++Table().last);
    Table().hooks.push_back({handle, dwThreadId, pfnHook});
    return handle;
}

// The handle doesn't matter: several threads may keep theirs in one place.
LRESULT CallNextHookEx(HHOOK, int nCode, WPARAM wParam, LPARAM lParam) { return AskNext(nCode, wParam, lParam); }

BOOL UnhookWindowsHookEx(HHOOK hHook) {
    const std::lock_guard guard(Table().lock);
    if (std::erase_if(Table().hooks, [=](const Hook& hook) { return hook.handle == hHook; })) return TRUE;
    return SetLastError(ERROR_INVALID_HANDLE), FALSE;
}
