#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Handles.h"
#include "platform/kernel/ProcessTable.h"
#include "platform/kernel/TextResults.h"

using namespace platform;

namespace {

class ProcessSnapshot : public KernelObject {
public:
    std::string Describe() const override { return "list of processes"; }

    BOOL First(PROCESSENTRY32W* pEntry) {
        m_next = m_processes.begin();
        return Next(pEntry);
    }
    BOOL Next(PROCESSENTRY32W* pEntry) {
        if (m_next == m_processes.end()) return Fail(ERROR_NO_MORE_FILES);
        const auto& [dwId, process] = *m_next++;
        const std::u16string& path = process->GetPath();
        *pEntry = {};
        pEntry->dwSize = sizeof *pEntry;
        pEntry->th32ProcessID = dwId;
        GiveCutText(path.substr(path.rfind(u'\\') + 1), pEntry->szExeFile, MAX_PATH);
        return TRUE;
    }

private:
    const std::map<DWORD, std::shared_ptr<Process>> m_processes = ProcessTable::Get().ListRunning();
    std::map<DWORD, std::shared_ptr<Process>>::const_iterator m_next = m_processes.begin();
};

}

HANDLE CreateToolhelp32Snapshot(DWORD, DWORD) {
    return FailsAsPlanned(__func__) ? INVALID_HANDLE_VALUE : AddHandle(std::make_shared<ProcessSnapshot>());
}

BOOL Process32FirstW(HANDLE hSnapshot, PROCESSENTRY32W* pEntry) {
    const auto snapshot = FindObject<ProcessSnapshot>(hSnapshot);
    return snapshot && snapshot->First(pEntry);
}

BOOL Process32NextW(HANDLE hSnapshot, PROCESSENTRY32W* pEntry) {
    const auto snapshot = FindObject<ProcessSnapshot>(hSnapshot);
    return snapshot && snapshot->Next(pEntry);
}
