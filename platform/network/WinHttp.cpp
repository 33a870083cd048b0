#include <curl/curl.h>
#include <chrono>
#include <memory>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/network.h"
#include "platform/network/WebRoutes.h"
#include "platform/registry/HandleTable.h"

using namespace platform;

namespace {

// A session has an agent and time-outs; a connection adds the server, a request what is asked of it.
struct Internet {
    std::string agent, server, verb, path;
    int port = 0;
    long connectTimeout = 60000, timeout = 120000;   // milliseconds
    bool secure = false;
    long status = 0;   // of the answer; 0 before it
};
using InternetPointer = std::shared_ptr<Internet>;

HandleTable<InternetPointer>& Handles() {
    static auto& handles = *new HandleTable<InternetPointer>(5);
    return handles;
}

void ListLeaks(std::vector<std::string>& leaks) {
    for (const InternetPointer& internet : Handles().RemoveAll()) leaks.push_back("web handle of " + internet->agent);
}

const RegisterPart part({"web requests", 40, nullptr, nullptr, ListLeaks});

InternetPointer Find(HINTERNET hInternet) {
    const std::optional<InternetPointer> found = Handles().Find(hInternet);
    if (!found) SetLastError(ERROR_INVALID_HANDLE);
    return found.value_or(nullptr);
}

// What is opened from a handle knows all that the handle knew.
HINTERNET OpenFrom(HINTERNET hInternet, auto change) {
    const InternetPointer parent = Find(hInternet);
    if (!parent) return nullptr;
    const auto child = std::make_shared<Internet>(*parent);
    change(*child);
    return Handles().Add(child);
}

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

// Redirections aren't followed: they could lead off the machine.
DWORD Exchange(Internet& request) {
    const std::optional<WebRoute> route = FindWebRoute(request.server, request.port);
    if (!route) return ERROR_WINHTTP_CANNOT_CONNECT;
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    const std::unique_ptr<CURL, void (*)(CURL*)> curl(started == CURLE_OK ? curl_easy_init() : nullptr, curl_easy_cleanup);
    if (!curl) return ERROR_NOT_ENOUGH_MEMORY;

    const std::string server = request.server + ":" + std::to_string(request.port);
    const std::string url = (request.secure ? "https://" : "http://") + server + request.path;
    const std::string connectTo = server + ":127.0.0.1:" + std::to_string(route->localPort);
    const std::unique_ptr<curl_slist, void (*)(curl_slist*)> connections(curl_slist_append(nullptr, connectTo.c_str()),
                                                                         curl_slist_free_all);
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_CONNECT_TO, connections.get());
    set(CURLOPT_PROXY, "");
    set(CURLOPT_USERAGENT, request.agent.c_str());
    set(CURLOPT_CUSTOMREQUEST, request.verb.c_str());
    set(CURLOPT_NOBODY, request.verb == "HEAD" ? 1L : 0L);
    set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(request.connectTimeout * host::Settings().timeScale) + 1);
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * host::Settings().timeScale) + 1);
    if (!route->caFile.empty()) set(CURLOPT_CAINFO, route->caFile.c_str());
    const DWORD dwError = ErrorFrom(curl_easy_perform(curl.get()));
    if (dwError == ERROR_SUCCESS) curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &request.status);
    return dwError;
}

}   // namespace

HINTERNET WinHttpOpen(const WCHAR* szAgent, DWORD, const WCHAR*, const WCHAR*, DWORD dwFlags) {
    if (FailsAsPlanned(__func__)) return nullptr;
    if (dwFlags) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    const auto session = std::make_shared<Internet>();
    if (szAgent) session->agent = Utf8FromUtf16(szAgent);
    return Handles().Add(session);
}

HINTERNET WinHttpConnect(HINTERNET hSession, const WCHAR* szServer, WORD wPort, DWORD) {
    if (FailsAsPlanned(__func__)) return nullptr;
    return OpenFrom(hSession, [&](Internet& connection) {
        connection.server = Utf8FromUtf16(szServer);
        connection.port = wPort;
    });
}

HINTERNET WinHttpOpenRequest(HINTERNET hConnection, const WCHAR* szVerb, const WCHAR* szPath, const WCHAR*, const WCHAR*, const WCHAR**,
                             DWORD dwFlags) {
    if (FailsAsPlanned(__func__)) return nullptr;
    return OpenFrom(hConnection, [&](Internet& request) {
        request.verb = szVerb ? Utf8FromUtf16(szVerb) : "GET";
        request.path = szPath ? Utf8FromUtf16(szPath) : "";
        if (!request.path.starts_with('/')) request.path.insert(0, "/");
        request.secure = dwFlags & WINHTTP_FLAG_SECURE;
    });
}

BOOL WinHttpSetTimeouts(HINTERNET hSession, int nResolve, int nConnect, int nSend, int nReceive) {
    const InternetPointer session = Find(hSession);
    if (!session) return FALSE;
    session->connectTimeout = long{nResolve} + nConnect;
    session->timeout = session->connectTimeout + nSend + nReceive;
    return TRUE;
}

BOOL WinHttpSendRequest(HINTERNET hRequest, const WCHAR* szHeaders, DWORD, void* pBody, DWORD, DWORD, ULONG_PTR) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const InternetPointer request = Find(hRequest);
    if (!request) return FALSE;
    const DWORD dwError = szHeaders || pBody ? ERROR_INVALID_PARAMETER : Exchange(*request);
    if (dwError != ERROR_SUCCESS) SetLastError(dwError);
    return dwError == ERROR_SUCCESS;
}

BOOL WinHttpReceiveResponse(HINTERNET hRequest, void*) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const InternetPointer request = Find(hRequest);
    if (request && !request->status) SetLastError(ERROR_INVALID_PARAMETER);   // nothing was sent
    return request && request->status;
}

BOOL WinHttpQueryHeaders(HINTERNET hRequest, DWORD dwHeader, const WCHAR*, void* pValue, DWORD* pcbValue, DWORD*) {
    const InternetPointer request = Find(hRequest);
    if (!request) return FALSE;
    if (dwHeader != (WINHTTP_QUERY_STATUS_CODE | WINHTTP_QUERY_FLAG_NUMBER) || !request->status)
        return SetLastError(ERROR_WINHTTP_HEADER_NOT_FOUND), FALSE;
    const bool fits = pValue && *pcbValue >= sizeof(DWORD);
    *pcbValue = sizeof(DWORD);
    if (!fits) return SetLastError(ERROR_INSUFFICIENT_BUFFER), FALSE;
    *static_cast<DWORD*>(pValue) = static_cast<DWORD>(request->status);
    return TRUE;
}

BOOL WinHttpCloseHandle(HINTERNET hInternet) {
    if (Handles().Remove(hInternet)) return TRUE;
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
}
