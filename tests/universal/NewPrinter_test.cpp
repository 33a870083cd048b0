// Printers that are added for one device, by the dialog in which they get their name.
#include <fstream>
#include "platform/controls.h"
#include "tests/printerdata/PrinterTest.h"
#include "universal/dialogs/CUPDSetupDlg.h"
#include "universal/setup/TcpIpPort.h"

namespace {

constexpr WORD SETUP_DIALOG = 834;
enum Control { NEW_NAME = 1065, RENAME = 1069, NAME = 1070 };

class NewPrinters : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        std::ofstream(PlatformPath(host::Text(DRIVER_FOLDER) + u"SMPC1412.DAT"), std::ios::binary)
            << "S,Alpha 20,Color,V,A.XML,ALPHA20.MDX\r\n";
        m_hDriver.reset(LoadLibraryW((host::Text(DRIVER_FOLDER) + u"QVUU60_X.dll").c_str()));
        m_pPrinter = Open();
    }
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        m_pPrinter.reset();
        m_hDriver.reset();
        PrinterTest::TearDown();
    }

    host::Text Add(const std::u16string& name, const std::u16string& model = u"Alpha 20") {
        return AddPrinterForDevice(*m_pPrinter, {name, u"10.0.0.7", model, true});
    }
    bool Ask(std::function<void(HWND)> script) {
        host::OnDialog(SETUP_DIALOG, std::move(script));
        return CUPDSetupDlg(*m_pPrinter, m_hDriver.get(), UniversalHelp::Search, {{}, u"10.0.0.7", u"Alpha 20", true}).AddPrinter(nullptr);
    }
    static bool Exists(const WCHAR* szPrinter) { return OpenPrinterByName(szPrinter) != nullptr; }
    static host::Text ReadText(const char* szValue, const WCHAR* szPrinter = u"Own") {
        const host::Bytes data = Open(szPrinter)->ReadPrinterRegData(szValue);
        return {reinterpret_cast<const WCHAR*>(data.data()), data.size() / 2};
    }
    void StoreSnmpSettings(const host::Text& settings) {
        m_pPrinter->SetPrinterRegData("SNMPSetting", REG_SZ, settings.data(), static_cast<DWORD>(settings.size() * 2));
    }

    ModuleHandle m_hDriver;
    PrinterData m_pPrinter;
};

// ---- the printer -------------------------------------------------------------------------------------------------------------------

TEST_F(NewPrinters, AreBoundToTheirDevice) {
    ASSERT_EQ(Add(u"  Own "), u"Own");
    const PrinterData pAdded = Open(u"Own");
    const auto* const pInfo = static_cast<const PRINTER_INFO_2W*>(pAdded->GetPrinterInfoW(2));
    EXPECT_EQ(host::Text(pInfo->pPortName), u"10.0.0.7");
    EXPECT_EQ(host::Text(pInfo->pDriverName), COLOUR);
    EXPECT_TRUE(PortExists(*m_pPrinter, u"10.0.0.7"));
    const host::Bytes ZERO{0, 0, 0, 0}, ONE{1, 0, 0, 0};
    for (const char* szValue : {"UniversalDriverOFF", "UniversalDriverColorMode", "UniversalDriverInstalled", "UniversalVelmoraDevice"})
        EXPECT_EQ(ReadValue(szValue, "Own"), ONE) << szValue;
    for (const char* szValue : {"UniversalCalledOnceByApp", "UniversalCalledOnceByPrintProp"})
        EXPECT_EQ(ReadValue(szValue, "Own"), ZERO) << szValue;
    const host::Text end(1, 0);
    EXPECT_EQ(ReadText("UniversalModelName"), u"Alpha 20" + end);
    EXPECT_EQ(ReadText("UniversalLastKnownPrinterName"), u"Alpha 20" + end);
    EXPECT_EQ(ReadText("UniversalLastKnownPrinterPort"), u"10.0.0.7" + end);
    EXPECT_EQ(ReadText("UniversalMDXFile"), DRIVER_FOLDER + host::Text(u"QVUPD20.MDX") + end);   // by the device's colours
}

TEST_F(NewPrinters, GetNamesThatAreFree) {
    EXPECT_EQ(GetDefaultPrinterName(*m_pPrinter, u"Alpha 20"), u"Velmora Alpha 20 QZ");
    EXPECT_EQ(Add(u"Own"), u"Own");
    EXPECT_EQ(Add(u"Own"), u"Own (2)");
    EXPECT_EQ(Add(u"Own"), u"Own (3)");
    EXPECT_EQ(GetDefaultPrinterName(*m_pPrinter, u"Own"), u"Own (4)");
    EXPECT_EQ(GetDefaultPrinterName(*m_pPrinter, u"\\\\a!,b "), u"ab");
    m_pPrinter->GetModelHeader()->Flags1.OEM_ID = 1;
    EXPECT_EQ(GetDefaultPrinterName(*m_pPrinter, u"Alpha 20"), u"Alpha 20 QZ");
    for (const WCHAR* szName : {u"", u"  ", u"a,b", u"a!", u"a\\b"}) EXPECT_EQ(Add(szName), u"") << Utf8FromUtf16(szName);
}

TEST_F(NewPrinters, AskTheirDeviceAsTheUniversalPrinterDoes) {
    const std::pair<const WCHAR*, bool> CASES[] = {
        {u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity>public</ReadCommunity>", false},
        {u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity>Public</ReadCommunity>", true},
        {u"<SNMPVersion>v3</SNMPVersion><UserName>u</UserName>", true},
    };
    for (const auto& [szSettings, bCopied] : CASES) {
        StoreSnmpSettings(szSettings);
        EXPECT_EQ(ReadText("SNMPSetting", Add(u"Own").c_str()), bCopied ? szSettings : u"");
    }
}

TEST_F(NewPrinters, TakePrintManagementAlong) {
    PRINTER_SETUP& setup = *m_pPrinter->GetPrinterSetup();
    setup.bPolicyManagerInstalled = setup.bPolicyManagerOn = TRUE;
    setup.wszPolicyManagerServer[0] = u'm';
    m_pPrinter->SetDeviceVerified(TRUE);
    m_pPrinter->SetTPHPortName("LPT1:");
    ASSERT_EQ(Add(u"Own"), u"Own");
    const PrinterData pAdded = Open(u"Own");
    EXPECT_TRUE(pAdded->GetPrinterSetup()->bPolicyManagerInstalled && pAdded->GetPrinterSetup()->bPolicyManagerOn);
    EXPECT_EQ(WCHAR{pAdded->GetPrinterSetup()->wszPolicyManagerServer[0]}, u'm');
    EXPECT_EQ(GetPortName(pAdded->GetPrinterHandle()), PORT);
    EXPECT_FALSE(PortExists(*m_pPrinter, u"10.0.0.7"));
}

// ---- the dialog --------------------------------------------------------------------------------------------------------------------

TEST_F(NewPrinters, GetTheNameThatTheDialogShows) {
    EXPECT_FALSE(Ask([](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); }));
    EXPECT_FALSE(Exists(u"Velmora Alpha 20 QZ"));
    for (const WCHAR* szName : {u"Velmora Alpha 20 QZ", u"Velmora Alpha 20 QZ (2)"}) {
        EXPECT_TRUE(Ask([&](HWND hwnd) {
            EXPECT_EQ(host::Read(hwnd, NAME), u"Name: " + host::Text(szName));
            host::Click(hwnd, IDOK);
        }));
        EXPECT_TRUE(Exists(szName));
    }
}

TEST_F(NewPrinters, GetTheNameThatTheUserTypes) {
    EXPECT_TRUE(Ask([](HWND hwnd) {
        const HWND hwndOK = GetDlgItem(hwnd, IDOK), hwndName = GetDlgItem(hwnd, NEW_NAME);
        host::Click(hwnd, RENAME);
        EXPECT_EQ(GetFocus(), hwndName);
        EXPECT_FALSE(IsWindowEnabled(hwndOK));
        host::Type(hwndName, u"   ");
        EXPECT_FALSE(IsWindowEnabled(hwndOK));
        host::Click(hwnd, RENAME);
        EXPECT_TRUE(IsWindowEnabled(hwndOK));
        host::Click(hwnd, RENAME);
        EXPECT_FALSE(IsWindowEnabled(hwndOK));   // still nothing but spaces
        host::Type(hwndName, u"a,b");
        host::Click(hwnd, IDOK);
        EXPECT_EQ(host::TakeMessages().size(), 1u);
        host::Type(hwndName, u" Own/1 ");
        host::Click(hwnd, IDOK);
    }));
    EXPECT_TRUE(Exists(u"Own/1"));
}

TEST_F(NewPrinters, TellWhenTheyCouldNotBeMade) {
    BecomeClient();
    EXPECT_FALSE(Ask([](HWND hwnd) {
        host::Click(hwnd, IDOK);
        const std::vector<host::Message> messages = host::TakeMessages();
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_EQ(messages[0].text, u"The new printer couldn't be made. Your printers are as they were.");
        host::Click(hwnd, IDCANCEL);
    }));
    EXPECT_FALSE(Exists(u"Velmora Alpha 20 QZ"));
}

}   // namespace
