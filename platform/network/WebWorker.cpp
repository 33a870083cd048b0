#include "platform/network/WebWorker.h"
#include <dlfcn.h>
#include <utility>
#include "platform/base/HostParts.h"

namespace platform {
namespace {

const RegisterPart part({"web worker", 95, [] { WebWorker::Get().Begin(); }, [] { WebWorker::Get().End(); }, nullptr});

// Keeps the module of a callback mapped until the callback has returned: its owner may unload it on hearing the last notice.
class CalledModule {
public:
    explicit CalledModule(WINHTTP_STATUS_CALLBACK pfnCallback) {
        Dl_info info{};
        if (dladdr(reinterpret_cast<void*>(pfnCallback), &info)) m_library = dlopen(info.dli_fname, RTLD_NOW | RTLD_NOLOAD);
    }
    ~CalledModule() {
        if (m_library) dlclose(m_library);
    }
    CalledModule(const CalledModule&) = delete;

private:
    void* m_library = nullptr;   // null for the program itself
};

}   // namespace

WebWorker& WebWorker::Get() {
    static WebWorker& worker = *new WebWorker;
    return worker;
}

void WebWorker::Begin() { m_isEnding = false; }

void WebWorker::End() {
    {
        const std::lock_guard guard(m_lock);
        m_isEnding = true;
        if (!m_thread.joinable()) return;
        curl_multi_wakeup(m_curl);
    }
    m_thread.join();
    m_tasks.clear();
    m_running.clear();
    curl_multi_cleanup(std::exchange(m_curl, nullptr));
}

void WebWorker::Post(std::function<void()> task) {
    const std::lock_guard guard(m_lock);
    if (m_isEnding || !StartCurl()) return;
    m_tasks.push_back(std::move(task));
    if (!m_thread.joinable()) {
        m_curl = curl_multi_init();
        m_thread = std::thread([this] { Run(); });
    }
    curl_multi_wakeup(m_curl);
}

void WebWorker::Send(HINTERNET hRequest, const InternetPointer& request) {
    Post([=, this] { StartTransfer(hRequest, request); });
}

void WebWorker::Notify(HINTERNET hInternet, const InternetPointer& internet, DWORD dwStatus) {
    Post([=] { Tell(hInternet, *internet, dwStatus); });
}

void WebWorker::Close(HINTERNET hInternet, const InternetPointer& internet) {
    Post([=, this] {
        BreakOff(internet.get());
        Tell(hInternet, *internet, WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING);
        internet->isClosed = true;
    });
}

// ---- on the thread ----------------------------------------------------------------------------------------------------------------
void WebWorker::Run() {
    constexpr int AT_MOST = 1000;   // milliseconds; a task ends the waiting
    while (RunTasks()) {
        int nRunning = 0;
        curl_multi_perform(m_curl, &nRunning);
        ReportFinished();
        curl_multi_poll(m_curl, nullptr, 0, AT_MOST, nullptr);
    }
}

bool WebWorker::RunTasks() {
    std::vector<std::function<void()>> tasks;
    {
        const std::lock_guard guard(m_lock);
        if (m_isEnding) return false;
        tasks.swap(m_tasks);
    }
    for (const auto& task : tasks) task();
    return true;
}

void WebWorker::StartTransfer(HINTERNET hRequest, const InternetPointer& request) {
    auto transfer = std::make_unique<WebTransfer>(request);
    CURL* const curl = transfer->GetCurl();
    if (!curl) return TellResult(hRequest, *request, ERROR_WINHTTP_CANNOT_CONNECT);
    curl_multi_add_handle(m_curl, curl);
    m_running[curl] = {hRequest, std::move(transfer)};
}

void WebWorker::ReportFinished() {
    int nLeft = 0;
    while (const CURLMsg* const message = curl_multi_info_read(m_curl, &nLeft)) {
        const CURLcode code = message->data.result;
        const auto running = m_running.extract(message->easy_handle);
        curl_multi_remove_handle(m_curl, running.key());
        WebTransfer& transfer = *running.mapped().transfer;
        TellResult(running.mapped().hRequest, *transfer.GetRequest(), transfer.Finish(code));
    }
}

void WebWorker::BreakOff(const Internet* request) {
    std::erase_if(m_running, [&](const auto& running) {
        if (running.second.transfer->GetRequest().get() != request) return false;
        curl_multi_remove_handle(m_curl, running.first);
        return true;
    });
}

void WebWorker::TellResult(HINTERNET hRequest, Internet& request, DWORD dwError) {
    if (dwError == ERROR_SUCCESS) return Tell(hRequest, request, WINHTTP_CALLBACK_STATUS_SENDREQUEST_COMPLETE);
    if (dwError == ERROR_WINHTTP_SECURE_FAILURE) Tell(hRequest, request, WINHTTP_CALLBACK_STATUS_SECURE_FAILURE);
    Tell(hRequest, request, WINHTTP_CALLBACK_STATUS_REQUEST_ERROR);
}

void WebWorker::Tell(HINTERNET hInternet, Internet& internet, DWORD dwStatus) {
    if (!internet.pfnCallback || internet.isClosed) return;
    const CalledModule called(internet.pfnCallback);
    internet.pfnCallback(hInternet, internet.uContext, dwStatus, nullptr, 0);
}

}   // namespace platform
