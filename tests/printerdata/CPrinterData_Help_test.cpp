#include "common/DriverKey.h"
#include "tests/platform/WebServer.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class WebHelp : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinterData = Open();
        host::RouteHttp("help.example", 443, m_server.GetPort(), CertificateFile());
        SetHost("WebHelpHost", "help.example");
    }

    static void SetHost(const char* szValueName, const std::string& server) {
        HKEY hKey = nullptr;
        RegCreateKeyExA(HKEY_LOCAL_MACHINE, DRIVER_KEY, 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &hKey, nullptr);
        RegSetValueExA(hKey, szValueName, 0, REG_SZ, reinterpret_cast<const BYTE*>(server.data()), static_cast<DWORD>(server.size()));
        RegCloseKey(hKey);
    }
    // The address that the browser was sent to; empty: none.
    host::Text Show(DWORD dwLanguage, const char* szTopic) {
        const BOOL bShown = m_pPrinterData->ShowWebHelp(dwLanguage, szTopic, "ignored.chm");
        const auto started = host::TakeStarted();
        EXPECT_EQ(bShown, started.size());
        return started.empty() ? u"" : started[0].file;
    }

    PrinterData m_pPrinterData;

private:
    std::string CertificateFile() const { return m_folder.string() + " certificate.pem"; }
    void TearDown() override {
        std::filesystem::remove(CertificateFile());
        m_pPrinterData.reset();
        PrinterTest::TearDown();
    }

    const WebServer m_server{404, "help.example", CertificateFile()};   // any answer shows that it is there
};

TEST_F(WebHelp, OpensTheTopicInTheUsersLanguage) {
    EXPECT_EQ(Show(0x0416, "paper.htm"), u"https://help.example/support/durerevo_webhelp/ptbr/paper.htm");
    EXPECT_EQ(Show(0x0404, "paper.htm"), u"https://help.example/support/durerevo_webhelp/en/paper.htm");
    m_pPrinterData->GetModelHeader()->Flags2.OEM_Res_ID = 2;
    EXPECT_EQ(Show(7, "paper.htm"), u"https://help.example/support_ndx_orbn/durerevo_webhelp/de/paper.htm");

    ASSERT_TRUE(CreateRegKey(HKEY_CURRENT_USER, u"SOFTWARE\\Velmora Quillon\\QzWebHelp"));
    EXPECT_EQ(Show(7, "paper.htm"), u"") << "no staging server was configured";
    SetHost("WebHelpStagingHost", "staging.example");
    EXPECT_EQ(Show(7, "paper.htm"), u"https://staging.example/support_ndx_orbn/durerevo_webhelp/de/paper.htm");
}

TEST_F(WebHelp, LeavesTheCallerItsOwnHelpWhenItCannotShow) {
    for (const char* szTopic : {static_cast<const char*>(nullptr), "a-topic-of-25-characters-"}) EXPECT_EQ(Show(7, szTopic), u"");
    host::Fail("ShellExecuteW", ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(Show(7, "paper.htm"), u"");
    SetHost("WebHelpHost", "gone.example");
    EXPECT_EQ(Show(7, "paper.htm"), u"");
    SetHost("WebHelpHost", "help.example");
    m_pPrinterData->GetModelHeader()->Flags2.OEM_Res_ID = 1;
    EXPECT_EQ(Show(7, "paper.htm"), u"");
}

}   // namespace
