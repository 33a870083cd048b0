// Carries out the requests of asynchronous sessions and tells their owners about it, all on one thread of its own.
#pragma once
#include <functional>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>
#include "platform/network/WebTransfer.h"

namespace platform {

class WebWorker {
public:
    static WebWorker& Get();

    void Send(HINTERNET hRequest, const InternetPointer& request);
    void Notify(HINTERNET hInternet, const InternetPointer& internet, DWORD dwStatus);
    void Close(HINTERNET hInternet, const InternetPointer& internet);   // breaks off what is under way

    void Begin();
    void End();   // nobody is told anything afterwards

private:
    struct Running {
        HINTERNET hRequest;
        std::unique_ptr<WebTransfer> transfer;
    };

    void Post(std::function<void()> task);
    bool RunTasks();   // false: it is time to end
    void Run();
    void ReportFinished();

    void StartTransfer(HINTERNET hRequest, const InternetPointer& request);
    void BreakOff(const Internet* request);
    static void Tell(HINTERNET hInternet, Internet& internet, DWORD dwStatus);
    static void TellResult(HINTERNET hRequest, Internet& request, DWORD dwError);

    std::mutex m_lock;
    std::vector<std::function<void()>> m_tasks;
    bool m_isEnding = true;
    std::thread m_thread;   // runs from the first task on
    CURLM* m_curl = nullptr;
    std::unordered_map<CURL*, Running> m_running;   // the thread's own
};

}   // namespace platform
