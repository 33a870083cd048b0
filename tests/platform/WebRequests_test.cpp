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
    EXPECT_EQ(Ask(u"localhost", static_cast<WORD>(server.GetPort())), -int{ERROR_WINHTTP_CANNOT_CONNECT});
    EXPECT_LT(Ask(u"silent.example", 80), 0);
    EXPECT_EQ(server.CountRequests(), 1);
}

TEST_F(WebRequests, CheckCertificates) {
    const WebServer server(200, "web.example", CertificateFile("own.pem")), other(200, "web.example", CertificateFile("other.pem"));
    host::RouteHttp("web.example", 443, server.GetPort(), CertificateFile("own.pem"));
    EXPECT_EQ(Ask(u"web.example", 443, WINHTTP_FLAG_SECURE), 200);
    host::RouteHttp("web.example", 443, server.GetPort(), CertificateFile("other.pem"));
    EXPECT_EQ(Ask(u"web.example", 443, WINHTTP_FLAG_SECURE), -int{ERROR_WINHTTP_SECURE_FAILURE});
    host::RouteHttp("impostor.example", 443, server.GetPort(), CertificateFile("own.pem"));
    EXPECT_EQ(Ask(u"impostor.example", 443, WINHTTP_FLAG_SECURE), -int{ERROR_WINHTTP_SECURE_FAILURE});
}

}   // namespace
