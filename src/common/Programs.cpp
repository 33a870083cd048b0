#include "common/Programs.h"

std::u16string GetSystemFolder() {
    WCHAR szSystem[MAX_PATH] = {};
    GetSystemDirectoryW(szSystem, MAX_PATH);
    return std::u16string(szSystem) + u'\\';
}

std::u16string GetSharedDriverFolder() { return GetSystemFolder() + u"spool\\drivers\\ARM64\\3\\"; }

SystemHandle StartProgram(const WCHAR* szPath, std::u16string commandLine, DWORD dwFlags, BOOL bInheritHandles) {
    STARTUPINFOW startup{};
    startup.cb = sizeof startup;
    PROCESS_INFORMATION process{};
    if (!CreateProcessW(szPath, commandLine.data(), nullptr, nullptr, bInheritHandles, dwFlags, nullptr, nullptr, &startup, &process))
        return nullptr;
    CloseHandle(process.hThread);
    return SystemHandle(process.hProcess);
}
