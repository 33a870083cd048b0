#include "prompts/PromptModule.h"
#include <string>
#include "api/CApiModuleMgr.h"
#include "common/HostInfo.h"
#include "common/Programs.h"

PromptModule::PromptModule(CApiPrinterData& printerData) {
    constexpr DWORD FIRST_WITH_NEWER_MODULE = 5;
    CApiModuleMgr* const pModuleMgr = printerData.GetModuleMgr();
    const OSVERSIONINFOEXW version = GetOSVersionInfoEx();
    if (!pModuleMgr || version.dwPlatformId != VER_PLATFORM_WIN32_NT) return;
    const std::u16string name =
        pModuleMgr->GetModNameW(version.dwMajorVersion < FIRST_WITH_NEWER_MODULE ? u"QVNC60_%s.dll" : u"QVUC60_%s.dll");
    m_hModule = GetModuleHandleW((GetSharedDriverFolder() + name).c_str());
    if (m_hModule || GetLastError() != ERROR_MOD_NOT_FOUND) return;
    m_hLoaded.reset(LoadLibraryW((printerData.GetDriverDirectory() + name).c_str()));
    m_hModule = m_hLoaded.get();
}

HWND FindPromptOwner(PromptOwner owner) {
    if (owner != PromptOwner::Browser) return owner == PromptOwner::Desktop ? GetDesktopWindow() : GetForegroundWindow();
    WCHAR szProgram[MAX_PATH] = {};
    GetHostProgramPath(szProgram, MAX_PATH);
    const bool bBrowser = IsProgramAmong(szProgram, {u"iexplore.exe"}) && IsWindows7OrLater();
    return bBrowser ? GetForegroundWindow() : GetDesktopWindow();
}
