// One usage report on its way to the server, over a checked connection.
#pragma once
#include <atomic>
#include <string>
#include "common/Handles.h"
#include "common/InternetHandle.h"

class AnalyticsRequest {
public:
    explicit AnalyticsRequest(HINTERNET hConnection);
    ~AnalyticsRequest();   // breaks off what is under way
    AnalyticsRequest(const AnalyticsRequest&) = delete;

    // Waits for the server, 10 seconds at most. Any answer is a success; so is a request that could not be made up.
    bool Send(std::string body);

private:
    bool Listen();
    static void StatusCallback(HINTERNET hRequest, ULONG_PTR uContext, DWORD dwStatus, void*, DWORD);
    void SetStatus(bool bCompleted);

    const SystemHandle m_hDecided, m_hClosed;   // signalled from the connection's own thread
    std::atomic<bool> m_bCompleted = false;
    InternetHandle m_hRequest;
    const bool m_bListening;   // from here on the system uses this object until it has told that the request is closed
};
