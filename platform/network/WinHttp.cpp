#include <utility>
#include "platform/base/HostParts.h"
#include "platform/network/WebTransfer.h"
#include "platform/network/WebWorker.h"
#include "platform/registry/HandleTable.h"

using namespace platform;

namespace {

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

// A text with its length, which may be left to its terminator.
std::u16string_view View(const WCHAR* szText, DWORD cchText) {
    constexpr DWORD UP_TO_ITS_END = 0xFFFFFFFF;
    return cchText == UP_TO_ITS_END ? std::u16string_view(szText) : std::u16string_view(szText, cchText);
}

}   // namespace

HINTERNET WinHttpOpen(const WCHAR* szAgent, DWORD, const WCHAR*, const WCHAR*, DWORD dwFlags) {
    if (FailsAsPlanned(__func__)) return nullptr;
    if (dwFlags & ~WINHTTP_FLAG_ASYNC) return SetLastError(ERROR_INVALID_PARAMETER), nullptr;
    const auto session = std::make_shared<Internet>();
    session->isAsync = dwFlags & WINHTTP_FLAG_ASYNC;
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

WINHTTP_STATUS_CALLBACK WinHttpSetStatusCallback(HINTERNET hInternet, WINHTTP_STATUS_CALLBACK pfnCallback, DWORD dwNotices, ULONG_PTR) {
    if (FailsAsPlanned(__func__)) return WINHTTP_INVALID_STATUS_CALLBACK;
    const InternetPointer internet = Find(hInternet);
    if (!internet) return WINHTTP_INVALID_STATUS_CALLBACK;
    if (!internet->isAsync || dwNotices != WINHTTP_CALLBACK_FLAG_ALL_NOTIFICATIONS)
        return SetLastError(ERROR_INVALID_PARAMETER), WINHTTP_INVALID_STATUS_CALLBACK;
    return std::exchange(internet->pfnCallback, pfnCallback);
}

BOOL WinHttpSetOption(HINTERNET hInternet, DWORD dwOption, void* pValue, DWORD cbValue) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const InternetPointer internet = Find(hInternet);
    if (!internet) return FALSE;
    if (dwOption != WINHTTP_OPTION_CONTEXT_VALUE || cbValue != sizeof internet->uContext)
        return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    internet->uContext = *static_cast<const ULONG_PTR*>(pValue);
    return TRUE;
}

BOOL WinHttpAddRequestHeaders(HINTERNET hRequest, const WCHAR* szHeader, DWORD cchHeader, DWORD dwFlags) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const InternetPointer request = Find(hRequest);
    if (!request) return FALSE;
    const std::string header = Utf8FromUtf16(View(szHeader, cchHeader));
    if (dwFlags != WINHTTP_ADDREQ_FLAG_ADD || header.find(':') == header.npos || header.find_first_of("\r\n") != header.npos)
        return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    request->headers.push_back(header);
    return TRUE;
}

BOOL WinHttpSendRequest(HINTERNET hRequest, const WCHAR* szHeaders, DWORD, void* pBody, DWORD cbBody, DWORD cbTotal, ULONG_PTR uContext) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const InternetPointer request = Find(hRequest);
    if (!request) return FALSE;
    if (szHeaders || cbTotal != cbBody || (cbBody && !pBody)) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    request->status = 0;
    request->body.assign(static_cast<const char*>(pBody), cbBody);
    if (request->isAsync) {
        if (uContext) request->uContext = uContext;
        WebWorker::Get().Send(hRequest, request);
        return TRUE;
    }
    const DWORD dwError = Exchange(request);
    if (dwError != ERROR_SUCCESS) SetLastError(dwError);
    return dwError == ERROR_SUCCESS;
}

BOOL WinHttpReceiveResponse(HINTERNET hRequest, void*) {
    if (FailsAsPlanned(__func__)) return FALSE;
    const InternetPointer request = Find(hRequest);
    if (!request) return FALSE;
    if (!request->status) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;   // nothing was sent
    if (request->isAsync) WebWorker::Get().Notify(hRequest, request, WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE);
    return TRUE;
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
    const std::optional<InternetPointer> closed = Handles().Remove(hInternet);
    if (!closed) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    if ((*closed)->pfnCallback) WebWorker::Get().Close(hInternet, *closed);
    return TRUE;
}
