// The programs that callers can see: this one, the foreground one, started ones and those that the host names. Never the
// machine's own.
#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <thread>
#include "platform/kernel/Ending.h"

namespace platform {

class Process : public Ending {
public:
    explicit Process(std::u16string path) : m_path(std::move(path)) {}

    const std::u16string& GetPath() const { return m_path; }
    std::string Describe() const override { return "process " + Utf8FromUtf16(m_path); }

    void Run(std::function<void(const std::stop_token&)> program);   // on a thread of its own; the process ends with it
    void Stop();                                                     // asks the program to end and waits for it
    void Terminate();                                                // without waiting

private:
    const std::u16string m_path;
    std::jthread m_thread;
};

class ProcessTable {
public:
    static ProcessTable& Get();

    DWORD Add(const std::shared_ptr<Process>& process);
    std::shared_ptr<Process> Find(DWORD dwId);
    std::map<DWORD, std::shared_ptr<Process>> ListRunning();
    void StopAll();

private:
    std::mutex m_lock;
    std::map<DWORD, std::shared_ptr<Process>> m_processes;
};

}   // namespace platform
