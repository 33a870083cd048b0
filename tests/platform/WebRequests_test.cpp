/*
 * Sends HTTP requests through the WinHTTP calls to servers on this machine and checks which of
 * them arrive and what the caller is told. host::RouteHttp ties a name and port to a server's real
 * port, with a certificate file for secure ones. Ask makes a whole blocking request and reduces it
 * to one number. AsyncRequest instead gathers the notices of the status callback, which come from
 * elsewhere, so its record is behind a lock and tests wait for a notice before they go on.
 */
#include <algorithm>
#include <condition_variable>
#include <mutex>
#include "platform/network.h"
#include "tests/HostTest.h"
#include "tests/platform/WebServer.h"

namespace {

class WebRequests : public HostTest {
protected:
    // The status that the server answers, or the error as a negative number.
    static int Ask(const WCHAR* szServer, WORD wPort, DWORD dwFlags = 0) {
        const HINTERNET hSession = WinHttpOpen(u"Test", 0, nullptr, nullptr, 0);
        WinHttpSetTimeouts(hSession, 1000, 1000, 1000, 1000);
        const HINTERNET hConnection = WinHttpConnect(hSession, szServer, wPort, 0);
        const HINTERNET hRequest = WinHttpOpenRequest(hConnection, u"HEAD", u"/", nullptr, nullptr, nullptr, dwFlags);
        DWORD dwStatus = 0, cbStatus = sizeof dwStatus;
        const bool isAnswered =
            WinHttpSendRequest(hRequest, nullptr, 0, nullptr, 0, 0, 0) && WinHttpReceiveResponse(hRequest, nullptr) &&
            WinHttpQueryHeaders(hRequest, WINHTTP_QUERY_STATUS_CODE | WINHTTP_QUERY_FLAG_NUMBER, nullptr, &dwStatus, &cbStatus, nullptr);
        // The error is read before the handles are closed, since those calls may set another. The
        // chain above stops at its first failure, so the error belongs to the call that failed.
        const int nAnswer = isAnswered ? static_cast<int>(dwStatus) : -static_cast<int>(GetLastError());
        for (const HINTERNET hInternet : {hRequest, hConnection, hSession}) EXPECT_TRUE(WinHttpCloseHandle(hInternet));
        return nAnswer;
    }

    std::string CertificateFile(const char* name) const { return m_folder / name; }
};

TEST_F(WebRequests, ReachOnlyServersThatTheHostNames) {
    const WebServer server(404), silent(0);
    EXPECT_EQ(Ask(u"web.example", 80), -int{ERROR_WINHTTP_CANNOT_CONNECT});
    host::RouteHttp("web.example", 80, server.GetPort());
    host::RouteHttp("silent.example", 80, silent.GetPort());
    EXPECT_EQ(Ask(u"web.example", 80), 404);
    EXPECT_EQ(Ask(u"web.example", 8080), -int{ERROR_WINHTTP_CANNOT_CONNECT});
    // The server does listen on this port, but no route names localhost, so the request must fail
    // all the same.
    EXPECT_EQ(Ask(u"localhost", static_cast<WORD>(server.GetPort())), -int{ERROR_WINHTTP_CANNOT_CONNECT});
    EXPECT_LT(Ask(u"silent.example", 80), 0);
    EXPECT_EQ(server.CountRequests(), 1);
}

TEST_F(WebRequests, CheckCertificates) {
    // Both servers write their certificate file during construction, before a route refers to it.
    // other is there for its file alone: the same name, but a different key.
    const WebServer server(200, "web.example", CertificateFile("own.pem")), other(200, "web.example", CertificateFile("other.pem"));
    host::RouteHttp("web.example", 443, server.GetPort(), CertificateFile("own.pem"));
    EXPECT_EQ(Ask(u"web.example", 443, WINHTTP_FLAG_SECURE), 200);
    // Takes the place of the route above, so the server now shows a certificate other than the
    // expected one. In the last case it shows the expected one, but that is made out to
    // web.example.
    host::RouteHttp("web.example", 443, server.GetPort(), CertificateFile("other.pem"));
    EXPECT_EQ(Ask(u"web.example", 443, WINHTTP_FLAG_SECURE), -int{ERROR_WINHTTP_SECURE_FAILURE});
    host::RouteHttp("impostor.example", 443, server.GetPort(), CertificateFile("own.pem"));
    EXPECT_EQ(Ask(u"impostor.example", 443, WINHTTP_FLAG_SECURE), -int{ERROR_WINHTTP_SECURE_FAILURE});
}

// Hears about one request, and waits until its handle is closed.
class AsyncRequest {
public:
    AsyncRequest(const WCHAR* szServer, WORD wPort, DWORD dwFlags = 0)
        : m_hSession(WinHttpOpen(u"Test", WINHTTP_ACCESS_TYPE_DEFAULT_PROXY, nullptr, nullptr, WINHTTP_FLAG_ASYNC)),
          m_hConnection(WinHttpConnect(m_hSession, szServer, wPort, 0)),
          m_hRequest(WinHttpOpenRequest(m_hConnection, u"POST", u"collect", nullptr, nullptr, nullptr, dwFlags)) {
        EXPECT_EQ(WinHttpSetStatusCallback(m_hRequest, Hear, WINHTTP_CALLBACK_FLAG_ALL_NOTIFICATIONS, 0), nullptr);
        // Send passes 0 as its context, so this option is what leads Hear back to the object,
        // which has to stay in place until the closing notice.
        auto uContext = reinterpret_cast<ULONG_PTR>(this);
        EXPECT_TRUE(WinHttpSetOption(m_hRequest, WINHTTP_OPTION_CONTEXT_VALUE, &uContext, sizeof uContext));
    }
    ~AsyncRequest() {
        // The request's own handle isn't closed here. Close has to be called before, so that no
        // notice reaches a destroyed object.
        for (const HINTERNET hInternet : {m_hConnection, m_hSession}) WinHttpCloseHandle(hInternet);
    }

    void Send(std::string body) {
        EXPECT_TRUE(WinHttpAddRequestHeaders(m_hRequest, u"X-Kind: test", 0xFFFFFFFF, WINHTTP_ADDREQ_FLAG_ADD));
        const auto cbBody = static_cast<DWORD>(body.size());
        EXPECT_TRUE(WinHttpSendRequest(m_hRequest, nullptr, 0, body.data(), cbBody, cbBody, 0));
    }
    void WaitFor(DWORD dwNotice) {
        std::unique_lock lock(m_lock);
        // Searches the whole record, so a notice that came before the wait counts too. There is no
        // time limit.
        m_heard.wait(lock, [&] { return std::ranges::find(m_notices, dwNotice) != m_notices.end(); });
    }
    std::vector<DWORD> Close() {
        EXPECT_TRUE(WinHttpCloseHandle(m_hRequest));
        WaitFor(WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING);
        const std::lock_guard guard(m_lock);
        return m_notices;
    }

private:
    static void Hear(HINTERNET hRequest, ULONG_PTR uContext, DWORD dwNotice, void*, DWORD) {
        auto& request = *reinterpret_cast<AsyncRequest*>(uContext);
        // Comes before the lock: a notice given from within this call would otherwise wait for a
        // mutex that its own thread holds.
        if (dwNotice == WINHTTP_CALLBACK_STATUS_SENDREQUEST_COMPLETE) WinHttpReceiveResponse(hRequest, nullptr);
        const std::lock_guard guard(request.m_lock);
        request.m_notices.push_back(dwNotice);
        // Still under the lock, so a waiter can't return and let m_heard be destroyed during the
        // call.
        request.m_heard.notify_all();
    }

    std::mutex m_lock;
    std::condition_variable m_heard;
    std::vector<DWORD> m_notices;
    const HINTERNET m_hSession, m_hConnection, m_hRequest;
};

TEST_F(WebRequests, TellHowTheyGetOnWhenNobodyWaits) {
    WebServer server(200, "web.example", CertificateFile("own.pem"));
    host::RouteHttp("web.example", 443, server.GetPort(), CertificateFile("own.pem"));
    host::RouteHttp("impostor.example", 443, server.GetPort(), CertificateFile("own.pem"));
    AsyncRequest request(u"web.example", 443, WINHTTP_FLAG_SECURE), refused(u"impostor.example", 443, WINHTTP_FLAG_SECURE),
        lost(u"nowhere.example", 80);
    request.Send("first=1");
    request.WaitFor(WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE);
    EXPECT_EQ(request.Close(), (std::vector{WINHTTP_CALLBACK_STATUS_SENDREQUEST_COMPLETE, WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE,
                                            WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING}));
    refused.Send("second=1");
    refused.WaitFor(WINHTTP_CALLBACK_STATUS_REQUEST_ERROR);
    EXPECT_EQ(refused.Close(), (std::vector{WINHTTP_CALLBACK_STATUS_SECURE_FAILURE, WINHTTP_CALLBACK_STATUS_REQUEST_ERROR,
                                            WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING}));
    lost.Send("third=1");
    lost.WaitFor(WINHTTP_CALLBACK_STATUS_REQUEST_ERROR);
    lost.Close();

    // One request is expected here: refused broke off over the certificate before its text was
    // sent, and lost had no route.
    const std::vector<std::string> received = server.TakeRequests();
    ASSERT_EQ(received.size(), 1u);
    EXPECT_TRUE(received[0].starts_with("POST /collect HTTP/1.1\r\n"));
    EXPECT_NE(received[0].find("\r\nX-Kind: test\r\n"), std::string::npos);
    EXPECT_TRUE(received[0].ends_with("\r\n\r\nfirst=1"));
}

TEST_F(WebRequests, AreBrokenOffWhenTheyAreClosed) {
    const WebServer silent(WebServer::SILENT), server(200);
    host::RouteHttp("silent.example", 80, silent.GetPort());
    host::RouteHttp("web.example", 80, server.GetPort());
    AsyncRequest waiting(u"silent.example", 80), other(u"web.example", 80), unsent(u"web.example", 80);
    waiting.Send("first=1");
    other.Send("second=1");
    other.WaitFor(WINHTTP_CALLBACK_STATUS_HEADERS_AVAILABLE);   // doesn't stand behind the one that waits
    // The waiting request isn't told that its body was sent while the server is silent, so both
    // end with the closing notice alone. Closing it also ends the Read that holds the silent
    // server's thread, which ~WebServer has to join.
    for (AsyncRequest* pRequest : {&waiting, &unsent}) EXPECT_EQ(pRequest->Close(), std::vector{WINHTTP_CALLBACK_STATUS_HANDLE_CLOSING});
    other.Close();
}

}   // namespace
