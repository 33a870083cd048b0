// Programs that callers start: written down, and played by what the host has in their place.
#include <algorithm>
#include <filesystem>
#include <utility>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/Loader.h"
#include "platform/kernel/ProcessTable.h"
#include "platform/kernel/ThreadState.h"
#include "platform/kernel/Token.h"
#include "platform/shell.h"

using namespace platform;

namespace {

using StandIn = std::function<DWORD(const host::Started&, const std::function<bool()>& stopAsked)>;

struct Arrangement {   // what the host wants to happen when a program is started
    std::u16string foldedName;
    DWORD dwError;   // 0: it starts
    StandIn standIn;
};

struct Starts {
    std::mutex lock;
    std::vector<Arrangement> arrangements;   // the latest first
    std::vector<host::Started> records;
};

Starts& AllStarts() {
    static Starts& starts = *new Starts;
    return starts;
}

void ForgetStarts() {
    std::lock_guard guard(AllStarts().lock);
    AllStarts().arrangements.clear();
    AllStarts().records.clear();
}

const RegisterPart part({"program starts", 30, nullptr, ForgetStarts, nullptr});

void Arrange(std::u16string_view fileName, DWORD dwError, StandIn standIn) {
    Arrangement arrangement{FoldedFileName(fileName), dwError, std::move(standIn)};
    std::lock_guard guard(AllStarts().lock);
    AllStarts().arrangements.insert(AllStarts().arrangements.begin(), std::move(arrangement));
}

std::optional<Arrangement> FindArrangement(std::u16string_view file) {
    const std::u16string folded = FoldedFileName(file);
    std::lock_guard guard(AllStarts().lock);
    for (const Arrangement& arrangement : AllStarts().arrangements) {
        if (IsCalled(folded, arrangement.foldedName)) return arrangement;
    }
    return {};
}

bool IsProgram(std::u16string_view file) { return FindArrangement(file) || std::filesystem::is_regular_file(LocateModuleFile(file).file); }

// The quoted text at the start; without quotes the shortest one before a blank that names a program, for paths hold blanks.
std::u16string ProgramOf(std::u16string_view commandLine) {
    commandLine.remove_prefix(std::min(commandLine.find_first_not_of(u' '), commandLine.size()));
    if (commandLine.starts_with(u'"')) return std::u16string(commandLine.substr(1, commandLine.find(u'"', 1) - 1));
    for (std::size_t end = 0; end < commandLine.size(); ++end) {
        end = std::min(commandLine.find(u' ', end), commandLine.size());
        if (IsProgram(commandLine.substr(0, end))) return std::u16string(commandLine.substr(0, end));
    }
    return std::u16string(commandLine.substr(0, commandLine.find(u' ')));
}

std::shared_ptr<Process> StartProgram(host::Started& started) {
    const auto arrangement = FindArrangement(started.file);
    if (arrangement && arrangement->dwError) {
        SetLastError(arrangement->dwError);
        return nullptr;
    }
    const FileLocation location = LocateModuleFile(started.file);
    const auto process = std::make_shared<Process>(location.Exists() ? location.name : started.file);
    started.id = ProcessTable::Get().Add(process);
    {
        std::lock_guard guard(AllStarts().lock);
        AllStarts().records.push_back(started);
    }
    if (arrangement) {
        process->Run([started, standIn = arrangement->standIn](const std::stop_token& stop) {
            standIn(started, [&] { return stop.stop_requested(); });
        });
    } else {
        process->Signal();
    }
    return process;
}

std::u16string TextOf(const WCHAR* szText) { return szText ? szText : u""; }

struct Command {
    const WCHAR *szApplication, *szCommandLine, *szFolder;
    DWORD dwFlags;
    bool isLowIntegrity;
};

BOOL StartCommand(const Command& command, const STARTUPINFOW& startup, PROCESS_INFORMATION& information) {
    host::Started started{};
    started.commandLine = TextOf(command.szCommandLine);
    started.file = command.szApplication ? command.szApplication : ProgramOf(started.commandLine);
    started.directory = TextOf(command.szFolder);
    started.flags = command.dwFlags;
    started.show = startup.wShowWindow;
    started.lowIntegrity = command.isLowIntegrity;
    if (started.file.empty()) return Fail(ERROR_INVALID_PARAMETER);

    const auto process = StartProgram(started);
    if (!process) return FALSE;
    information = {AddHandle(process), AddHandle(process), started.id, ThreadState::NewId()};
    return TRUE;
}

}

void host::OnStart(const Text& fileName, StandIn standIn) { Arrange(fileName, ERROR_SUCCESS, std::move(standIn)); }
void host::RefuseStart(const Text& fileName, DWORD error) { Arrange(fileName, error, nullptr); }

std::vector<host::Started> host::TakeStarted() {
    std::lock_guard guard(AllStarts().lock);
    return std::exchange(AllStarts().records, {});
}

BOOL CreateProcessW(const WCHAR* szApplication, WCHAR* szCommandLine, SECURITY_ATTRIBUTES*, SECURITY_ATTRIBUTES*, BOOL, DWORD dwFlags,
                    void*, const WCHAR* szFolder, STARTUPINFOW* pStartup, PROCESS_INFORMATION* pProcess) {
    if (FailsAsPlanned(__func__)) return FALSE;
    return StartCommand({szApplication, szCommandLine, szFolder, dwFlags, false}, *pStartup, *pProcess);
}

BOOL CreateProcessAsUserW(HANDLE hToken, const WCHAR* szApplication, WCHAR* szCommandLine, SECURITY_ATTRIBUTES*, SECURITY_ATTRIBUTES*, BOOL,
                          DWORD dwFlags, void*, const WCHAR* szFolder, STARTUPINFOW* pStartup, PROCESS_INFORMATION* pProcess) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const auto token = FindObject<Token>(hToken);
    return token && StartCommand({szApplication, szCommandLine, szFolder, dwFlags, token->IsLow()}, *pStartup, *pProcess);
}

UINT WinExec(const char* szCommandLine, UINT uShow) {
    constexpr UINT DONE = 33;
    host::Started started{};
    started.commandLine = FromAnsi(szCommandLine);
    started.file = ProgramOf(started.commandLine);
    started.show = uShow;
    return !FailsAsPlanned(__func__) && StartProgram(started) ? DONE : GetLastError();
}

HINSTANCE ShellExecuteW(HWND, const WCHAR* szVerb, const WCHAR* szFile, const WCHAR* szParameters, const WCHAR* szFolder, int nShow) {
    constexpr std::intptr_t DONE = 33;
    host::Started started{};
    started.file = TextOf(szFile);
    started.commandLine = TextOf(szParameters);
    started.directory = TextOf(szFolder);
    started.verb = TextOf(szVerb);
    started.show = static_cast<UINT>(nShow);
    const bool bStarted = !FailsAsPlanned(__func__) && StartProgram(started);
    return reinterpret_cast<HINSTANCE>(bStarted ? DONE : static_cast<std::intptr_t>(GetLastError()));
}
