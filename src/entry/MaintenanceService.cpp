#include "entry/MaintenanceService.h"
#include "common/DebugLog.h"
#include "common/DriverKey.h"
#include "common/Programs.h"

namespace {

constexpr WCHAR INSTALLER[] = u"WbrInst.exe";

bool EndProcess(DWORD dwProcessId) {
    constexpr DWORD PATIENCE = 30000;   // milliseconds
    constexpr UINT EXIT_CODE = 9;
    const SystemHandle hProcess(OpenProcess(PROCESS_ALL_ACCESS, FALSE, dwProcessId));
    if (!hProcess) return GetLastError() == ERROR_INVALID_PARAMETER;   // it has ended by itself
    TerminateProcess(hProcess.get(), EXIT_CODE);
    return WaitForSingleObject(hProcess.get(), PATIENCE) == WAIT_OBJECT_0;
}

}   // namespace

bool IsInstallerSkipEnabled() {
    static const bool bSkip = ReadDriverNumber("WBRInstSkip") == 1u;
    return bSkip;
}

void RunServiceInstaller(const std::u16string& parameters, char chCheckpoint) {
    DebugLogPrint("WBRInst Checkpoint %c\n", chCheckpoint);
    if (IsInstallerSkipEnabled()) {
        DebugLogPrint("WBRInst Checkpoint %c\n", static_cast<char>(chCheckpoint + 1));
        return;
    }
    const std::u16string path = GetSharedDriverFolder() + INSTALLER;
    DebugLogPrint("path = %s\n", path.c_str());
    DebugLogPrint("param = %s\n", parameters.c_str());
    if (!StartProgram(path.c_str(), u'"' + path + u"\" " + parameters, 0, TRUE)) {
        DebugLogPrint("DrvDriverEvent() - CreateProcess - WbrMntSvc.exe - ERROR! - %d\n", GetLastError());
        return;
    }
    DebugLogPrint("DrvDriverEvent() - CreateProcess - WbrMntSvc.exe - SUCCESS...\n");
}

bool EndServiceInstallers() {
    const HANDLE hSnapshot = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
    if (hSnapshot == INVALID_HANDLE_VALUE) return true;
    const SystemHandle snapshot(hSnapshot);
    PROCESSENTRY32W entry{};
    entry.dwSize = sizeof entry;
    for (BOOL bFound = Process32FirstW(hSnapshot, &entry); bFound; bFound = Process32NextW(hSnapshot, &entry))
        if (!_wcsicmp(entry.szExeFile, INSTALLER) && !EndProcess(entry.th32ProcessID)) return false;
    return true;
}
