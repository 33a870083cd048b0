// What a web handle stands for, and how its request travels to the server and back.
#pragma once
#include <curl/curl.h>
#include <memory>
#include <string>
#include <vector>
#include "platform/network.h"

namespace platform {

// A session has an agent and time-outs; a connection adds the server, a request what is asked of it.
struct Internet {
    std::string agent, server, verb, path, body;
    std::vector<std::string> headers;
    int port = 0;
    long connectTimeout = 60000, timeout = 120000;   // milliseconds
    bool secure = false;
    long status = 0;   // of the answer; 0 before it

    bool isAsync = false, isClosed = false;   // closed: its owner has heard the last of it
    WINHTTP_STATUS_CALLBACK pfnCallback = nullptr;
    ULONG_PTR uContext = 0;
};
using InternetPointer = std::shared_ptr<Internet>;

bool StartCurl();   // once for the process

class WebTransfer {
public:
    explicit WebTransfer(const InternetPointer& request);
    CURL* GetCurl() const { return m_curl.get(); }   // null: there is no such server
    DWORD Finish(CURLcode code);                     // keeps the answer's status; the error, or none
    const InternetPointer& GetRequest() const { return m_request; }

private:
    using List = std::unique_ptr<curl_slist, void (*)(curl_slist*)>;
    static void Append(List& list, const std::string& text);

    const InternetPointer m_request;
    List m_connections{nullptr, curl_slist_free_all}, m_headers{nullptr, curl_slist_free_all};
    std::unique_ptr<CURL, void (*)(CURL*)> m_curl{nullptr, curl_easy_cleanup};   // goes first: it uses the lists
};

DWORD Exchange(const InternetPointer& request);   // waits for the answer

}   // namespace platform
