#include "platform/network/WebTransfer.h"
#include "platform/host.h"
#include "platform/network/WebRoutes.h"

namespace platform {
namespace {

DWORD ErrorFrom(CURLcode code) {
    switch (code) {
        case CURLE_OK:
            return ERROR_SUCCESS;
        case CURLE_OPERATION_TIMEDOUT:
            return ERROR_WINHTTP_TIMEOUT;
        case CURLE_SSL_CONNECT_ERROR:
        case CURLE_PEER_FAILED_VERIFICATION:
        case CURLE_SSL_CACERT_BADFILE:
            return ERROR_WINHTTP_SECURE_FAILURE;
        default:
            return ERROR_WINHTTP_CANNOT_CONNECT;
    }
}

std::size_t Discard(const char*, std::size_t size, std::size_t count, void*) { return size * count; }

}   // namespace

bool StartCurl() {
    static const CURLcode code = curl_global_init(CURL_GLOBAL_DEFAULT);
    return code == CURLE_OK;
}

void WebTransfer::Append(List& list, const std::string& text) {
    curl_slist* const extended = curl_slist_append(list.get(), text.c_str());
    if (!extended) throw std::bad_alloc();
    (void)list.release();
    list.reset(extended);
}

// Redirections aren't followed: they could lead off the machine.
WebTransfer::WebTransfer(const InternetPointer& request) : m_request(request) {
    const std::optional<WebRoute> route = FindWebRoute(request->server, request->port);
    if (!route || !StartCurl()) return;
    m_curl.reset(curl_easy_init());
    if (!m_curl) throw std::bad_alloc();

    const std::string server = request->server + ":" + std::to_string(request->port);
    const std::string url = (request->secure ? "https://" : "http://") + server + request->path;
    Append(m_connections, server + ":127.0.0.1:" + std::to_string(route->localPort));
    for (const std::string& header : request->headers) Append(m_headers, header);
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(m_curl.get(), option, value); };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_CONNECT_TO, m_connections.get());
    set(CURLOPT_PROXY, "");
    set(CURLOPT_USERAGENT, request->agent.c_str());
    set(CURLOPT_HTTPHEADER, m_headers.get());
    if (!request->body.empty()) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request->body.size()));
        set(CURLOPT_POSTFIELDS, request->body.data());
    }
    set(CURLOPT_CUSTOMREQUEST, request->verb.c_str());
    if (request->verb == "HEAD") set(CURLOPT_NOBODY, 1L);
    set(CURLOPT_WRITEFUNCTION, Discard);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(request->connectTimeout * host::Settings().timeScale) + 1);
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(request->timeout * host::Settings().timeScale) + 1);
    if (!route->caFile.empty()) set(CURLOPT_CAINFO, route->caFile.c_str());
}

DWORD WebTransfer::Finish(CURLcode code) {
    if (code == CURLE_OK) curl_easy_getinfo(m_curl.get(), CURLINFO_RESPONSE_CODE, &m_request->status);
    return ErrorFrom(code);
}

DWORD Exchange(const InternetPointer& request) {
    WebTransfer transfer(request);
    return transfer.Finish(transfer.GetCurl() ? curl_easy_perform(transfer.GetCurl()) : CURLE_COULDNT_CONNECT);
}

}   // namespace platform
