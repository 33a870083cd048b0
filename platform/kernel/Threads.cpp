#include <mutex>
#include <system_error>
#include <thread>
#include "platform/base/HostParts.h"
#include "platform/kernel.h"
#include "platform/kernel/Ending.h"
#include "platform/kernel/ThreadState.h"

using namespace platform;

namespace {

struct ThreadExit {
    HMODULE hModule;
};

class Thread : public Ending {
public:
    explicit Thread(DWORD dwId) : m_dwId(dwId) {}
    ~Thread() override {
        if (m_thread.joinable()) m_thread.detach();   // nobody has waited for it
    }
    std::string Describe() const override { return "thread " + std::to_string(m_dwId); }

    // Once it has been waited for, nothing is left of it: a program that ends then would seem to leak what the libraries keep for it.
    DWORD Wait(const Deadline& deadline) override {
        if (Ending::Wait(deadline) != WAIT_OBJECT_0) return WAIT_TIMEOUT;
        const std::lock_guard guard(m_joining);
        if (m_thread.joinable()) m_thread.join();
        return WAIT_OBJECT_0;
    }

    static void Start(const std::shared_ptr<Thread>& thread, LPTHREAD_START_ROUTINE pfnStart, void* pParameter) {
        thread->m_thread = std::thread([=] { thread->Run(pfnStart, pParameter); });
    }

private:
    void Run(LPTHREAD_START_ROUTINE pfnStart, void* pParameter) {
        ThreadState& state = ThreadState::Get();
        state.SetId(m_dwId);
        state.Begin();
        const HMODULE hModule = RunModule(pfnStart, pParameter);
        state.End();   // nothing of a module runs on this thread once its handle is signalled
        if (hModule) FreeLibrary(hModule);
        Signal();
    }

    // Answers the module that the thread gives back at its end.
    static HMODULE RunModule(LPTHREAD_START_ROUTINE pfnStart, void* pParameter) try {
        pfnStart(pParameter);
        return nullptr;
    } catch (const ThreadExit& exit) { return exit.hModule; }

    const DWORD m_dwId;
    std::mutex m_joining;
    std::thread m_thread;
};

}

HANDLE CreateThread(SECURITY_ATTRIBUTES*, SIZE_T, LPTHREAD_START_ROUTINE pfnStart, void* pParameter, DWORD, DWORD* pdwThreadId) {
    if (FailsAsPlanned(__func__)) return nullptr;
    const DWORD dwId = ThreadState::NewId();
    const auto thread = std::make_shared<Thread>(dwId);
    try {
        Thread::Start(thread, pfnStart, pParameter);
    } catch (const std::system_error&) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return nullptr;
    }
    if (pdwThreadId) *pdwThreadId = dwId;
    return AddHandle(thread);
}

void FreeLibraryAndExitThread(HMODULE hModule, DWORD) { throw ThreadExit{hModule}; }

DWORD GetCurrentThreadId() { return ThreadState::Get().GetId(); }
