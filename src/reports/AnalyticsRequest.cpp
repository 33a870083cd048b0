#include "reports/AnalyticsRequest.h"
#include "common/DebugLog.h"

namespace {
SystemHandle CreateSignal() { return SystemHandle(CreateSemaphoreW(nullptr, 0, 1, nullptr)); }
}

AnalyticsRequest::AnalyticsRequest(HINTERNET hConnection)
    : m_hDecided(CreateSignal()),
      m_hClosed(CreateSignal()),
      m_hRequest(
          WinHttpOpenRequest(hConnection, u"POST", u"collect", u"HTTP/1.1", nullptr, nullptr, WINHTTP_FLAG_SECURE | WINHTTP_FLAG_REFRESH)),
      m_bListening(Listen()) {}

AnalyticsRequest::~AnalyticsRequest() {
    m_hRequest.reset();
    if (m_bListening) WaitForSingleObject(m_hClosed.get(), INFINITE);
}

bool AnalyticsRequest::Listen() {
    auto uContext = reinterpret_cast<ULONG_PTR>(this);
    return m_hRequest && m_hDecided && m_hClosed &&
           WinHttpSetOption(m_hRequest.get(), WINHTTP_OPTION_CONTEXT_VALUE, &uContext, sizeof uContext) &&
           WinHttpSetStatusCallback(m_hRequest.get(), StatusCallback, WINHTTP_CALLBACK_FLAG_ALL_NOTIFICATIONS, 0) !=
               WINHTTP_INVALID_STATUS_CALLBACK;
}

bool AnalyticsRequest::Send(std::string body) {
    constexpr DWORD PATIENCE = 9999;   // milliseconds
    constexpr DWORD UP_TO_ITS_END = 0xFFFFFFFF;
    if (!m_bListening || !WinHttpAddRequestHeaders(m_hRequest.get(), u"content-type:application/x-www-form-urlencoded", UP_TO_ITS_END,
                                                   WINHTTP_ADDREQ_FLAG_ADD))
        return true;
    const auto cbBody = static_cast<DWORD>(body.size());
    const bool bSent = WinHttpSendRequest(m_hRequest.get(), nullptr, 0, body.data(), cbBody, cbBody, reinterpret_cast<ULONG_PTR>(this));
    if (bSent && WaitForSingleObject(m_hDecided.get(), PATIENCE) != WAIT_OBJECT_0) {
        DebugLogPrint("Analytics - Timeout occured. Exit all process.\n");
        return false;
    }
    if (!m_bCompleted) DebugLogPrint("Analytics !!!!!Error occured!!!!!\n ");
    return m_bCompleted;
}

void AnalyticsRequest::StatusCallback(HINTERNET hRequest, ULONG_PTR uContext, DWORD dwStatus, void*, DWORD) {
    auto& request = *reinterpret_cast<AnalyticsRequest*>(uContext);
    switch (dwStatus) {
        case WINHTTP_CALLBACK_STATUS_SENDREQUEST_COMPLETE:
            if (!WinHttpReceiveResponse(hRequest, nullptr)) request.SetStatus(false);
            break;
        case WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE:
            request.SetStatus(true);
            break;
        case WINHTTP_CALLBACK_STATUS_SECURE_FAILURE:
        case WINHTTP_CALLBACK_STATUS_REQUEST_ERROR:
            request.SetStatus(false);
            break;
        case WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING:
            ReleaseSemaphore(request.m_hClosed.get(), 1, nullptr);   // the object may be gone now
            break;
    }
}

void AnalyticsRequest::SetStatus(bool bCompleted) {
    m_bCompleted = bCompleted;
    ReleaseSemaphore(m_hDecided.get(), 1, nullptr);
}
