// The programs that callers can see: this one, the foreground one, and those that the host names. Never the machine's own.
#include <map>
#include <mutex>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Ending.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/TextResults.h"

using namespace platform;

namespace {

constexpr DWORD OWN_PROCESS = 8;
constexpr DWORD FIRST_OTHER_PROCESS = 100;

class Process : public Ending {
public:
    explicit Process(std::u16string path) : m_path(std::move(path)) {}
    const std::u16string& GetPath() const { return m_path; }
    std::string Describe() const override { return "process " + Utf8FromUtf16(m_path); }

private:
    const std::u16string m_path;
};

struct ProcessTable {
    std::mutex lock;
    std::map<DWORD, std::shared_ptr<Process>> processes;
    DWORD dwNext = FIRST_OTHER_PROCESS;
};

ProcessTable& Table() {
    static ProcessTable& table = *new ProcessTable;
    return table;
}

void ForgetProcesses() {
    std::lock_guard guard(Table().lock);
    Table().processes.clear();
    Table().dwNext = FIRST_OTHER_PROCESS;
}

const RegisterPart part({"processes", 30, nullptr, ForgetProcesses, nullptr});

std::shared_ptr<Process> FindProcess(DWORD dwId) {
    // The host may give these two another path at any time.
    if (dwId == OWN_PROCESS) return std::make_shared<Process>(host::Settings().programPath);
    if (dwId == FOREGROUND_PROCESS && !host::Settings().foregroundProgram.empty()) {
        return std::make_shared<Process>(host::Settings().foregroundProgram);
    }
    std::lock_guard guard(Table().lock);
    const auto found = Table().processes.find(dwId);
    return found == Table().processes.end() ? nullptr : found->second;
}

}

DWORD host::AddProgram(const Text& path) {
    std::lock_guard guard(Table().lock);
    const DWORD dwId = Table().dwNext;
    Table().dwNext += 4;
    Table().processes.emplace(dwId, std::make_shared<Process>(path));
    return dwId;
}

DWORD GetCurrentProcessId() { return OWN_PROCESS; }

HANDLE OpenProcess(DWORD, BOOL, DWORD dwProcessId) {
    if (FailsAsPlanned(__func__)) return nullptr;
    if (auto process = FindProcess(dwProcessId)) return AddHandle(std::move(process));
    SetLastError(ERROR_INVALID_PARAMETER);
    return nullptr;
}

DWORD GetModuleFileNameExW(HANDLE hProcess, HMODULE hModule, WCHAR* szPath, DWORD cchPath) {
    const auto process = FindObject<Process>(hProcess);
    if (!process) return 0;
    return hModule ? GetModuleFileNameW(hModule, szPath, cchPath) : GiveCutText(process->GetPath(), szPath, cchPath);
}

BOOL QueryFullProcessImageNameW(HANDLE hProcess, DWORD, WCHAR* szPath, DWORD* pcchPath) {
    const auto process = FindObject<Process>(hProcess);
    if (!process) return FALSE;
    if (process->GetPath().size() >= *pcchPath) return Fail(ERROR_INSUFFICIENT_BUFFER);
    *pcchPath = GiveText(process->GetPath(), szPath, *pcchPath);
    return TRUE;
}
