/*
 * Checks which help a printer object offers: a page on a web server, opened in the browser, or a
 * help file from the driver's folder. For the web, a local server stands in for the configured
 * host and the simulated system records what was started, so a test can compare the complete
 * address or see that nothing was opened. For files, the tests add names to the folder and read
 * back the chosen one, by language, model flags and presence. The tests change flags, registry
 * values and files on a living object and expect the next call to follow them.
 */
#include "common/DriverKey.h"
#include "common/TextConvert.h"
#include "tests/platform/WebServer.h"
#include "tests/printerdata/HelpFiles.h"

namespace {

class WebHelp : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinterData = Open();
        // Connections to port 443 of the host name are led to the local server, whose certificate
        // is made out for that name. Another host name has no such route.
        host::RouteHttp("help.example", 443, m_server.GetPort(), CertificateFile());
        SetHost("WebHelpHost", "help.example");
    }

    static void SetHost(const char* szValueName, const std::string& server) {
        // The size leaves out the terminating zero, so the reader has to end the text itself.
        SetRegistryValue(HKEY_LOCAL_MACHINE, DRIVER_KEY, szValueName, REG_SZ, server.data(), server.size());
    }
    // The address that the browser was sent to; empty: none.
    host::Text Show(DWORD dwLanguage, const char* szTopic) {
        const BOOL bShown = m_pPrinterData->ShowWebHelp(dwLanguage, szTopic, "ignored.chm");
        const auto started = host::TakeStarted();
        // TRUE must go with exactly one started program and FALSE with none. Two launches would
        // fail here as well.
        EXPECT_EQ(bShown, started.size());
        return started.empty() ? u"" : started[0].file;
    }

    PrinterData m_pPrinterData;

private:
    std::string CertificateFile() const { return m_folder / "certificate.pem"; }
    void TearDown() override {
        // The printer object is released while the fixture's surroundings still exist.
        m_pPrinterData.reset();
        PrinterTest::TearDown();
    }

    // The server is built before SetUp runs, so the folder that holds the certificate must already
    // be known when the base class has been constructed.
    const WebServer m_server{404, "help.example", CertificateFile()};   // any answer shows that it is there
};

TEST_F(WebHelp, OpensTheTopicInTheUsersLanguage) {
    EXPECT_EQ(Show(0x0416, "paper.htm"), u"https://help.example/support/durerevo_webhelp/ptbr/paper.htm");
    // There are no pages for 0x0404, so the English ones are opened.
    EXPECT_EQ(Show(0x0404, "paper.htm"), u"https://help.example/support/durerevo_webhelp/en/paper.htm");
    m_pPrinterData->GetModelHeader()->Flags2.OEM_Res_ID = 2;
    // 7 is German without a country, so the primary language alone is enough to find the folder.
    // The changed resource id leads to another support folder.
    EXPECT_EQ(Show(7, "paper.htm"), u"https://help.example/support_ndx_orbn/durerevo_webhelp/de/paper.htm");

    // The mere presence of this key turns to the staging server. While none is named nothing is
    // opened, and the public server does not step in.
    ASSERT_TRUE(CreateRegKey(HKEY_CURRENT_USER, u"SOFTWARE\\Velmora Quillon\\QzWebHelp"));
    EXPECT_EQ(Show(7, "paper.htm"), u"") << "no staging server was configured";
    SetHost("WebHelpStagingHost", "staging.example");
    EXPECT_EQ(Show(7, "paper.htm"), u"https://staging.example/support_ndx_orbn/durerevo_webhelp/de/paper.htm");
}

TEST_F(WebHelp, LeavesTheCallerItsOwnHelpWhenItCannotShow) {
    // The server can be reached here, so only the topic is the reason to refuse: there is none, or
    // its 25 characters are too many.
    for (const char* szTopic : {static_cast<const char*>(nullptr), "a-topic-of-25-characters-"}) EXPECT_EQ(Show(7, szTopic), u"");
    host::Fail("ShellExecuteW", ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(Show(7, "paper.htm"), u"");
    SetHost("WebHelpHost", "gone.example");
    EXPECT_EQ(Show(7, "paper.htm"), u"");
    // The reachable host is put back, so that the next refusal can come only from the resource id.
    SetHost("WebHelpHost", "help.example");
    m_pPrinterData->GetModelHeader()->Flags2.OEM_Res_ID = 1;
    EXPECT_EQ(Show(7, "paper.htm"), u"");
}

TEST_F(HelpFiles, GoByLanguageWhenTheModelNamesThem) {
    // A name of 32 characters leaves no room for a terminating zero in the model's field and must
    // still be read correctly.
    const host::Text full(32, u'f');   // fills its field
    const PrinterData pPrinter =
        OpenWithHelp({{1031, u"German01.chm"}, {1033, u"Englis01.chm"}, {1041, u"Japane01.chm"}, {1036, full}, {1040, u"Italian.htm"}});
    AddFile(u"German01.chm");
    // The model names Japane01.chm, but only the 86 form is added, so that one has to be found in
    // its place.
    AddFile(u"Japane86.CHM");
    AddFile(full);
    // The language goes in twice: as an argument for building the path, and through the setup for
    // GetHelpFile. The sign in front shows what BuildHelpFilePath returned.
    const auto choose = [&](WORD wLanguage) {
        const BOOL bChosen = pPrinter->BuildHelpFilePath(wLanguage);
        PRINTER_SETUP* pSetup = pPrinter->GetPrinterSetup();
        pSetup->bLanguageOverride = TRUE;
        pSetup->dwLanguageID = wLanguage;
        return (bChosen ? u"+" : u"-") + host::Text(pPrinter->GetHelpFile());
    };
    EXPECT_EQ(choose(0x0407), u"+German01.chm");
    EXPECT_EQ(choose(0x0411), u"+Japane86.CHM");
    // Asked again, because the first call has already turned the name into its 86 form and the
    // second must not spoil it.
    EXPECT_EQ(choose(0x0411), u"+Japane86.CHM");
    EXPECT_EQ(choose(0x040C), u"+" + full);
    EXPECT_EQ(choose(0x0410), u"+Englis86.CHM");   // its file is missing
    // Dutch has no entry in the model, while Italian above has one without its file. Both end with
    // English.
    EXPECT_EQ(choose(0x0413), u"+Englis86.CHM");
}

TEST_F(HelpFiles, AreGenericForAllOthers) {
    const PrinterData pPrinter = Open();
    pPrinter->GetModelHeader()->Flags3.HelpSupport = FALSE;
    pPrinter->GetModelHeader()->Flags2.ThreeDDataType = 2;
    EXPECT_FALSE(pPrinter->BuildHelpFilePath(7));
    EXPECT_EQ(host::Text(pPrinter->GetHelpFile()), u"QVGEN.HLP");
    // The path is not built again, so GetHelpFile must look at the flag when it is called.
    pPrinter->GetModelHeader()->Flags2.ThreeDDataType = 1;
    EXPECT_EQ(host::Text(pPrinter->GetHelpFile()), u"QVZQGEN.HLP");
}

TEST_F(HelpFiles, OfTheLoginAreEnglishWhenMissing) {
    const PrinterData pPrinter = Open();
    pPrinter->GetPrinterSetup()->bLanguageOverride = TRUE;
    pPrinter->GetPrinterSetup()->dwLanguageID = 0x040C;
    const std::unique_ptr<char[]> szPath(new char[260]);
    const auto getName = [&] {
        pPrinter->GetLoginHelpFilePath(szPath.get());
        const std::string path = szPath.get();
        return path.substr(path.rfind('\\') + 1);
    };
    EXPECT_EQ(getName(), "QVGKEN86.CHM");
    // The same object has just answered with the English file, so it must look into the folder
    // again and not remember that answer.
    AddFile(u"QVGKFR86.CHM");
    EXPECT_EQ(getName(), "QVGKFR86.CHM");
    for (const auto& [wLanguage, szName] : {std::pair(0x0C0A, "QVGKES86.CHM"), std::pair(0x0413, "QVGKNL86.CHM")}) {
        pPrinter->GetPrinterSetup()->dwLanguageID = wLanguage;
        AddFile(WidenByValue(std::string_view(szName)));
        EXPECT_EQ(getName(), szName);
    }
    // The language is still Dutch, but no Dutch file with this other prefix was added, so the
    // English name is given.
    pPrinter->GetModelHeader()->Flags1.OEM_ID = TRUE;
    EXPECT_EQ(getName(), "QVGOEN86.CHM");
}

}   // namespace
