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
    std::string Describe() const override { return "thread " + std::to_string(m_dwId); }

    void Run(LPTHREAD_START_ROUTINE pfnStart, void* pParameter) {
        ThreadState& state = ThreadState::Get();
        state.SetId(m_dwId);
        state.Begin();
        const HMODULE hModule = RunModule(pfnStart, pParameter);
        state.End();   // nothing of a module runs on this thread once its handle is signalled
        if (hModule) FreeLibrary(hModule);
        Signal();
    }

private:
    // Answers the module that the thread gives back at its end.
    static HMODULE RunModule(LPTHREAD_START_ROUTINE pfnStart, void* pParameter) try {
        pfnStart(pParameter);
        return nullptr;
    } catch (const ThreadExit& exit) { return exit.hModule; }

    const DWORD m_dwId;
};

}

HANDLE CreateThread(SECURITY_ATTRIBUTES*, SIZE_T, LPTHREAD_START_ROUTINE pfnStart, void* pParameter, DWORD, DWORD* pdwThreadId) {
    if (FailsAsPlanned(__func__)) return nullptr;
    const DWORD dwId = ThreadState::NewId();
    const auto thread = std::make_shared<Thread>(dwId);
    try {
        std::thread([=] { thread->Run(pfnStart, pParameter); }).detach();
    } catch (const std::system_error&) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return nullptr;
    }
    if (pdwThreadId) *pdwThreadId = dwId;
    return AddHandle(thread);
}

void FreeLibraryAndExitThread(HMODULE hModule, DWORD) { throw ThreadExit{hModule}; }

DWORD GetCurrentThreadId() { return ThreadState::Get().GetId(); }
