#include "common/ModuleThread.h"
#include "common/ModuleHandle.h"

namespace {

struct Start {
    std::function<void()> work;
    ModuleHandle hModule;
};

DWORD Run(void* pParameter) {
    HMODULE hModule = nullptr;
    {
        const std::unique_ptr<Start> pStart(static_cast<Start*>(pParameter));
        pStart->work();
        hModule = pStart->hModule.release();
    }
    FreeLibraryAndExitThread(hModule, 0);   // nothing of this module may run after the last reference
}

}   // namespace

SystemHandle StartModuleThread(std::function<void()> work) {
    HMODULE hModule = nullptr;
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS, reinterpret_cast<const WCHAR*>(&Run), &hModule);
    auto pStart = std::make_unique<Start>(std::move(work), ModuleHandle(hModule));
    SystemHandle hThread(CreateThread(nullptr, 0, Run, pStart.get(), 0, nullptr));
    if (hThread) (void)pStart.release();   // the thread's own now
    return hThread;
}
