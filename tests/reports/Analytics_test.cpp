#include "reports/Analytics.h"
#include "common/DriverKey.h"
#include "tests/HostTest.h"
#include "tests/platform/WebServer.h"

namespace {

class AnalyticsTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        SetText("UsageReportHost", "reports.example");
        SetText("UsageReportProperty", "standard");
        SetText("UsageReportPartnerProperty", "partner");
        SetText("UsageReportTestProperty", "test");
        host::RouteHttp("reports.example", 443, m_server.GetPort(), CertificateFile());
    }
    void TearDown() override {
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    std::string CertificateFile() const { return m_folder / "certificate.pem"; }
    static void SetText(const char* szName, const std::string& text) { SetRegistryText(HKEY_LOCAL_MACHINE, DRIVER_KEY, szName, text); }

    // What stands behind the ids in the bodies that the server got.
    std::vector<std::string> TakeHits() {
        constexpr std::string_view LAST_COMMON = "&aip=1&";
        std::vector<std::string> hits;
        for (const std::string& request : m_server.TakeRequests())
            hits.push_back(request.substr(request.find(LAST_COMMON) + LAST_COMMON.size()));
        return hits;
    }
    // "property/client" of the next report.
    std::string GetIds(BOOL bPartner = FALSE, DWORD dwPartnerCode = 0) {
        Analytics analytics;
        EXPECT_EQ(analytics.Setup(bPartner, dwPartnerCode), 0u);
        analytics.SendPageView("page");
        const std::string request = m_server.TakeRequests().at(0), body = request.substr(request.find("v=1&tid=") + 8);
        const auto nClient = body.find("&cid="), nEnd = body.find("&aip=1&");
        return body.substr(0, nClient) + "/" + body.substr(nClient + 5, nEnd - nClient - 5);
    }

    WebServer m_server{404, "reports.example", CertificateFile()};   // any answer will do
};

TEST_F(AnalyticsTest, ReportsSettingsOneByOne) {
    PD_MAIN main{};
    main.Color.nColorMode = 4;
    main.Duplex.wDuplex = 2;
    main.PrintFlags.bTonerSaving = TRUE;
    main.wPagesPerSheet = 4;
    main.wPDL = 3;
    main.wCopies = 2;
    DEVMODEW devMode{};
    devMode.dmPaperSize = 9;
    Analytics analytics;
    analytics.Setup(FALSE, 0);
    analytics.SetSettings(&main, devMode);
    analytics.SendSettingsReport("Printing Preferences", "Load Settings");
    const std::string start = "t=event&ec=Printing%20Preferences&ea=Load%20Settings";
    EXPECT_EQ(TakeHits(), (std::vector{start + "&el=Color%20Mode:%20Auto%20Color&ev=1", start + "&el=Duplex:%20Long%20edge&ev=1",
                                       start + "&el=Tonerlite:%20On&ev=1", start + "&el=N-Up:%204", start + "&el=PDL:%20VPDL&ev=1",
                                       start + "&el=Collate:%20Off&ev=1", start + "&el=Copies:%202", start + "&el=Paper%20Size:%20A4"}));

    main.Color.nColorMode = 1;
    devMode.dmPaperSize = 10;
    analytics.SetSettings(&main, devMode);
    analytics.SendSettingsReport("Printing Preferences", "Load Settings");
    const std::vector<std::string> hits = TakeHits();
    EXPECT_EQ(hits.at(0), start + "&ev=1") << "a colour mode without a name";
    EXPECT_EQ(hits.at(7), start);
}

TEST_F(AnalyticsTest, TellsPropertiesAndClientsApart) {
    host::Settings().user = u"first";
    const std::string first = GetIds();
    EXPECT_EQ(first.find("standard/"), 0u);
    EXPECT_EQ(GetIds(), first);
    EXPECT_EQ(GetIds(TRUE, 2).find("partner/"), 0u);
    EXPECT_EQ(GetIds(TRUE, 3).find("standard/"), 0u);
    host::Settings().user = u"second";
    EXPECT_NE(GetIds(), first);
    SetRegistryNumber(HKEY_LOCAL_MACHINE, DRIVER_KEY, "QZTELEMETRYTEST", 1);
    EXPECT_EQ(GetIds(TRUE, 2).find("test/"), 0u);
}

TEST_F(AnalyticsTest, StopsAtTheFirstFailure) {
    m_server.HangUpAfter(1);
    Analytics analytics;
    analytics.Setup(FALSE, 0);
    analytics.SendSettingsReport("c", "a");
    EXPECT_EQ(TakeHits().size(), 1u);
    EXPECT_FALSE(analytics.SendEvent({"c", "a", "", ""}));

    host::Fail("WinHttpSendRequest", ERROR_NOT_ENOUGH_MEMORY);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(analytics.SendEvent({"c", "a", "", ""}));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5)) << "there is nothing to wait for";
}

TEST_F(AnalyticsTest, GivesUpOnAServerThatKeepsSilent) {
    const WebServer silent(WebServer::SILENT, "silent.example", CertificateFile());
    host::RouteHttp("silent.example", 443, silent.GetPort(), CertificateFile());
    SetText("UsageReportHost", "silent.example");
    Analytics analytics;
    analytics.Setup(FALSE, 0);
    host::Settings().timeScale = 0.05;
    EXPECT_FALSE(analytics.SendEvent({"c", "a", "", ""}));
}

TEST_F(AnalyticsTest, SendsNothingOverAnUncheckedConnectionOrWithoutAServer) {
    host::RouteHttp("impostor.example", 443, m_server.GetPort(), CertificateFile());
    for (const char* szHost : {"impostor.example", ""}) {
        SetText("UsageReportHost", szHost);
        Analytics analytics;
        analytics.Setup(FALSE, 0);
        EXPECT_EQ(analytics.SendEvent({"c", "a", "", ""}), *szHost == 0) << szHost;
    }
    EXPECT_EQ(TakeHits(), std::vector<std::string>());
}

TEST_F(AnalyticsTest, ReportsNoMoreOfADocumentThanItsKind) {
    Analytics analytics;
    analytics.Setup(FALSE, 0);
    for (const char* szTitle : {"Offer.docx", "Microsoft Word - Offer", "Offer to Mr. Smith"}) {
        analytics.SetJobInfo(std::string(400, 'a').c_str(), szTitle, 5, 3);
        analytics.SendJobReport("c", "a");
    }
    const std::vector<std::string> hits = TakeHits();
    ASSERT_EQ(hits.size(), 12u);
    EXPECT_EQ(hits[0], "t=event&ec=c&ea=a&el=Total%20Pages:%205");
    EXPECT_EQ(hits[1], "t=event&ec=c&ea=a&el=Total%20Pages%20Printed:%203");
    EXPECT_EQ(hits[2], "t=event&ec=c&ea=a&el=" + std::string(259, 'a'));
    EXPECT_EQ(hits[3], "t=event&ec=c&ea=a&el=File%20Format:%20.docx");
    EXPECT_EQ(hits[7], "t=event&ec=c&ea=a&el=File%20Format:%20Microsoft%20Word%20");
    EXPECT_EQ(hits[11], "t=event&ec=c&ea=a&el=File%20Format:%20Others");
}

TEST_F(AnalyticsTest, ReportsPagesAndExceptions) {
    Analytics analytics;
    analytics.Setup(FALSE, 0);
    analytics.SendPageView("Quick Print");
    analytics.SendException("no paper", nullptr);
    EXPECT_EQ(TakeHits(), (std::vector<std::string>{"t=pageview&dp=Quick%20Print", "t=exception&exd=no%20paper&exf="}));
}

}   // namespace
