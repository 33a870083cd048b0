#include "platform/kernel/ProcessTable.h"
#include <algorithm>
#include <iterator>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/TextResults.h"

namespace platform {
namespace {

constexpr DWORD OWN_PROCESS = 8;
constexpr DWORD FIRST_OTHER_PROCESS = 100;

const RegisterPart part({"processes", 95, nullptr, [] { ProcessTable::Get().StopAll(); }, nullptr});

}

void Process::Run(std::function<void(const std::stop_token&)> program) {
    m_thread = std::jthread([this, program = std::move(program)](const std::stop_token& stop) {
        program(stop);
        Signal();
    });
}

void Process::Stop() { m_thread = {}; }

void Process::Terminate() {
    if (m_thread.joinable())
        m_thread.request_stop();
    else
        Signal();
}

ProcessTable& ProcessTable::Get() {
    static ProcessTable& table = *new ProcessTable;
    return table;
}

DWORD ProcessTable::Add(const std::shared_ptr<Process>& process) {
    std::lock_guard guard(m_lock);
    const DWORD dwId = m_processes.empty() ? FIRST_OTHER_PROCESS : m_processes.rbegin()->first + 4;
    m_processes.emplace(dwId, process);
    return dwId;
}

std::shared_ptr<Process> ProcessTable::Find(DWORD dwId) {
    // The host may give these two another path at any time.
    const host::System& system = host::Settings();
    if (dwId == OWN_PROCESS) return std::make_shared<Process>(system.programPath);
    if (dwId == FOREGROUND_PROCESS && !system.foregroundProgram.empty()) return std::make_shared<Process>(system.foregroundProgram);
    std::lock_guard guard(m_lock);
    const auto found = m_processes.find(dwId);
    return found == m_processes.end() ? nullptr : found->second;
}

std::map<DWORD, std::shared_ptr<Process>> ProcessTable::ListRunning() {
    std::map<DWORD, std::shared_ptr<Process>> running;
    for (const DWORD dwId : {OWN_PROCESS, FOREGROUND_PROCESS})
        if (auto process = Find(dwId)) running.emplace(dwId, std::move(process));
    std::lock_guard guard(m_lock);
    std::ranges::copy_if(m_processes, std::inserter(running, running.end()), [](const auto& entry) { return !entry.second->HasEnded(); });
    return running;
}

void ProcessTable::StopAll() {
    std::map<DWORD, std::shared_ptr<Process>> processes;
    {
        std::lock_guard guard(m_lock);
        processes.swap(m_processes);
    }
    for (const auto& [dwId, process] : processes) process->Stop();
}

}   // namespace platform

using namespace platform;

DWORD host::AddProgram(const Text& path) { return ProcessTable::Get().Add(std::make_shared<Process>(path)); }

DWORD GetCurrentProcessId() { return OWN_PROCESS; }

HANDLE OpenProcess(DWORD, BOOL, DWORD dwProcessId) {
    if (FailsAsPlanned(__func__)) return nullptr;
    if (auto process = ProcessTable::Get().Find(dwProcessId)) return AddHandle(std::move(process));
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

BOOL TerminateProcess(HANDLE hProcess, UINT) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto process = FindObject<Process>(hProcess);
    if (process) process->Terminate();
    return process != nullptr;
}
