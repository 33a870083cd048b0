// Printers that are added for one device, by the dialog in which they get their name.
#include "platform/controls.h"
#include "printerdata/PortAddress.h"
#include "printerdata/SpoolerInfo.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPDSetupDlg.h"
#include "universal/setup/TcpIpPort.h"

namespace {

class NewPrinters : public UniversalPrinter {
protected:
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    // Answers the name that the printer really got, which may be trimmed or numbered, or an empty
    // text if none was made.
    host::Text Add(const std::u16string& name, const std::u16string& model = u"DX 2540c") {
        return AddPrinterForDevice(GetPrinter(), {name, u"10.0.0.7", model, true});
    }
    // The script is set before the dialog opens, because AddPrinter returns only after the dialog
    // has closed. True means that a printer was added.
    bool Ask(std::function<void(HWND)> script) {
        host::OnDialog(IDD_SETUP, std::move(script));
        return CUPDSetupDlg(GetPrinter(), GetModule(), UniversalHelp::Search, {{}, u"10.0.0.7", u"DX 2540c", true}).AddPrinter(nullptr);
    }
    static bool Exists(const WCHAR* szPrinter) { return OpenPrinterByName(szPrinter) != nullptr; }
    // Takes the value as it is stored, with its closing zero if it has one, hence the size in
    // bytes divided by 2. A value that can't be read gives an empty text.
    static host::Text ReadText(const char* szValue, const WCHAR* szPrinter = u"Own") {
        const host::Bytes data = Open(szPrinter)->ReadPrinterValue(szValue).Take().value_or(host::Bytes());
        return {reinterpret_cast<const WCHAR*>(data.data()), data.size() / 2};
    }
};

// ---- the printer -------------------------------------------------------------------------------------------------------------------

TEST_F(NewPrinters, AreBoundToTheirDevice) {
    // The spaces around the name are dropped before the printer is made.
    ASSERT_EQ(Add(u"  Own "), u"Own");
    const PrinterData pAdded = Open(u"Own");
    const auto* const pInfo = GetSpoolerInfo<PRINTER_INFO_2W>(*pAdded);
    EXPECT_EQ(host::Text(pInfo->pPortName), u"10.0.0.7");
    EXPECT_EQ(host::Text(pInfo->pDriverName), u"Velmora Drun Universal");
    EXPECT_TRUE(PortExists(GetPrinter(), u"10.0.0.7"));
    // Numbers are compared as their four stored bytes, the lowest first.
    const host::Bytes ZERO{0, 0, 0, 0}, ONE{1, 0, 0, 0};
    for (const char* szValue : {"UniversalDriverOFF", "UniversalDriverColorMode", "UniversalDriverInstalled", "UniversalVelmoraDevice"})
        EXPECT_EQ(ReadValue(szValue, "Own"), ONE) << szValue;
    for (const char* szValue : {"UniversalCalledOnceByApp", "UniversalCalledOnceByPrintProp"})
        EXPECT_EQ(ReadValue(szValue, "Own"), ZERO) << szValue;
    // One character of value 0: these texts are stored together with their terminator.
    const host::Text end(1, 0);
    EXPECT_EQ(ReadText("UniversalModelName"), u"DX 2540c" + end);
    EXPECT_EQ(ReadText("UniversalLastKnownPrinterName"), u"DX 2540c" + end);
    EXPECT_EQ(ReadText("UniversalLastKnownPrinterPort"), u"10.0.0.7" + end);
    // The file name is the model without its space and in capitals: "DX 2540c" becomes
    // DX2540C.MDX.
    EXPECT_TRUE(ReadText("UniversalMDXFile").ends_with(u"\\DX2540C.MDX" + end));
    EXPECT_EQ(Add(u"Other", u"Unknown"), u"Other");   // served by a file for many models: that for colour devices
    EXPECT_EQ(ReadText("UniversalMDXFile", u"Other"), DRIVER_FOLDER + host::Text(u"QVUPD20.MDX") + end);
}

TEST_F(NewPrinters, PrintToTheirDeviceWhateverItsPortIsCalled) {
    host::AddPort(
        {.name = u"10.0.0.7", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.8"});
    for (const WCHAR* szName : {u"Own", u"Other"}) {
        ASSERT_EQ(Add(szName), szName);
        EXPECT_EQ(GetPortName(Open(szName)->GetPrinterHandle()), u"10.0.0.7_1");
        EXPECT_EQ(FindDeviceHost(*Open(szName), u"10.0.0.7_1"), u"10.0.0.7");
        EXPECT_TRUE(ReadText("UniversalLastKnownPrinterPort", szName).starts_with(u"10.0.0.7_1"));
    }
    EXPECT_EQ(FindDeviceHost(GetPrinter(), u"10.0.0.7"), u"10.0.0.8") << "others print there";
}

TEST_F(NewPrinters, GetNamesThatAreFree) {
    EXPECT_EQ(GetDefaultPrinterName(GetPrinter(), u"DX 2540c"), u"Velmora Drun DX 2540c QZ");
    EXPECT_EQ(Add(u"Own"), u"Own");
    // A taken name gets the first free number, counted from 2.
    EXPECT_EQ(Add(u"Own"), u"Own (2)");
    EXPECT_EQ(Add(u"Own"), u"Own (3)");
    EXPECT_EQ(GetDefaultPrinterName(GetPrinter(), u"Own"), u"Own (4)");
    // A proposal is cleaned: backslashes, exclamation mark, comma and the space at the end
    // disappear. Add, in contrast, refuses such characters further below.
    EXPECT_EQ(GetDefaultPrinterName(GetPrinter(), u"\\\\a!,b "), u"ab");
    EXPECT_EQ(GetDefaultPrinterName(GetPrinter(), u"\u6771\u4EAC 7"), u"\u6771\u4EAC 7");
    // With this ID the proposal loses "Velmora Drun" at its front and keeps its ending.
    GetPrinter().GetModelHeader()->Flags1.OEM_ID = 1;
    EXPECT_EQ(GetDefaultPrinterName(GetPrinter(), u"DX 2540c"), u"DX 2540c QZ");
    for (const std::u16string name : {u"", u"  ", u"a,b", u"a!", u"a\\b"}) EXPECT_EQ(Add(name), u"") << Utf8FromUtf16(name);
    // Control characters are refused wherever they stand: a line feed, an escape, and 0x9B from
    // the upper control range.
    for (const WCHAR* szControl : {u"a\n", u"\x1B[31m", u"\x9B"}) EXPECT_EQ(Add(szControl), u"");
    EXPECT_EQ(Add(std::u16string(221, u'x')), u"");
    EXPECT_EQ(Add(std::u16string(220, u'x')), std::u16string(220, u'x'));
    // 220 characters are the limit, and the number must fit within it: the name is cut to 216
    // characters to make room for the four of " (2)".
    EXPECT_EQ(Add(std::u16string(220, u'x')), std::u16string(216, u'x') + u" (2)");
    EXPECT_LE(GetDefaultPrinterName(GetPrinter(), std::u16string(250, u'x')).size(), LONGEST_PRINTER_NAME);
    // The number is the largest that a 32-bit int holds, so counting on from it would overflow.
    // The second printer gets a number of its own behind the whole name.
    for (const std::u16string name : {u"Own (2147483647)", u"Own (2147483647) (2)"}) EXPECT_EQ(Add(u"Own (2147483647)"), name);
}

TEST_F(NewPrinters, TakeTheNextNameWhenAnotherProgramWasFaster) {
    // Both "Own" and "Own (2)" look free but are refused as existing when the printer is added, so
    // the third attempt succeeds.
    host::Fail("AddPrinterW", ERROR_PRINTER_ALREADY_EXISTS, 0, 2);
    EXPECT_EQ(Add(u"Own"), u"Own (3)");
}

TEST_F(NewPrinters, AreWholeOrAreNotThere) {
    int nFailed = 0, nAdded = 0;
    for (const char* szFunction : {"GetPrinterW", "SetPrinterDataW", "RegSetValueExW", "RegCreateKeyExW"}) {
        // Moves the point of failure one call further each time, so that adding breaks off at one
        // step after another. The failures then last for 1000 calls, which also hits attempts to
        // repeat or undo a step.
        for (int nSkip = 0; nSkip < 60; ++nSkip) {
            // Each round has a name of its own, so a printer made in an earlier round can't lead
            // to a numbered one.
            const std::u16string name = u"New " + Utf16FromUtf8(std::to_string(nSkip) + szFunction);
            // Opened before the failures begin, so that they hit only the adding.
            const PrinterData pUniversal = OpenUniversal();
            host::Fail(szFunction, ERROR_DISK_FULL, nSkip, 1000);
            const std::u16string added = AddPrinterForDevice(*pUniversal, {name, u"10.0.0.7", u"DX 2540c", true});
            // Failures end before the checks, which read the printer through the same functions.
            host::Fail(szFunction, 0, 0, 0);
            EXPECT_EQ(Exists(name.c_str()), !added.empty()) << szFunction << " " << nSkip;
            if (!added.empty()) {
                EXPECT_EQ(added, name);
                EXPECT_TRUE(ReadText("UniversalModelName", name.c_str()).starts_with(u"DX 2540c")) << szFunction << " " << nSkip;
                EXPECT_TRUE(ReadText("UniversalLastKnownPrinterPort", name.c_str()).starts_with(u"10.0.0.7")) << szFunction << " " << nSkip;
            }
            ++(added.empty() ? nFailed : nAdded);
        }
    }
    // Both outcomes must occur often enough; if every round failed or every round succeeded, the
    // loop would show little.
    EXPECT_GT(nFailed, 10);
    EXPECT_GT(nAdded, 10);
}

TEST_F(NewPrinters, StayOnTheirCluster) {
    std::filesystem::copy_file(TEST_MODULE_FOLDER + "/ClusApi.dll", PlatformPath(u"C:\\Windows\\System32\\ClusApi.dll"));
    host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = SAMPLE_ADDRESS, .server = u"cluster"});
    const PrinterData pClustered = OpenUniversal(u"\\\\cluster\\Sample Universal");
    ASSERT_EQ(Add(u"Own"), u"Own");   // of this computer: doesn't count there
    // Names are counted on the server of the printer that is passed in, so the first one there is
    // free although this computer has an "Own". The server is put in front of the name that was
    // asked for.
    for (const WCHAR* szName : {u"\\\\cluster\\Own", u"\\\\cluster\\Own (2)", u"\\\\cluster\\Own (3)"})
        EXPECT_EQ(AddPrinterForDevice(*pClustered, {u"Own", u"10.0.0.7", u"DX 2540c"}), szName);
}

TEST_F(NewPrinters, AskTheirDeviceAsTheUniversalPrinterDoes) {
    const std::pair<const WCHAR*, bool> CASES[] = {
        {u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity>public</ReadCommunity>", false},
        {u"<SNMPVersion>v1v2c</SNMPVersion><ReadCommunity>Public</ReadCommunity>", true},
        {u"<SNMPVersion>v3</SNMPVersion><UserName>u</UserName>", true},
    };
    for (const auto& [szSettings, bCopied] : CASES) {
        StoreSnmpSettings(GetPrinter(), szSettings);
        // Add yields "Own", "Own (2)" and "Own (3)" in turn, so each case reads a new printer.
        // Only the community "public" in small letters isn't copied; a capital letter already
        // makes a difference. This value is stored without a closing zero.
        EXPECT_EQ(ReadText("SNMPSetting", Add(u"Own").c_str()), bCopied ? szSettings : u"");
    }
}

TEST_F(NewPrinters, TakePrintManagementAlong) {
    PRINTER_SETUP& setup = *GetPrinter().GetPrinterSetup();
    setup.bPolicyManagerInstalled = setup.bPolicyManagerOn = TRUE;
    setup.wszPolicyManagerServer[0] = u'm';
    GetPrinter().SetDeviceVerified(TRUE);
    GetPrinter().SetTPHPortName("LPT1:");
    ASSERT_EQ(Add(u"Own"), u"Own");
    const PrinterData pAdded = Open(u"Own");
    EXPECT_TRUE(pAdded->GetPrinterSetup()->bPolicyManagerInstalled && pAdded->GetPrinterSetup()->bPolicyManagerOn);
    EXPECT_EQ(WCHAR{pAdded->GetPrinterSetup()->wszPolicyManagerServer[0]}, u'm');
    // Under print management the new printer keeps the port of the universal printer, and no port
    // is made for the device itself.
    EXPECT_EQ(GetPortName(pAdded->GetPrinterHandle()), PORT);
    EXPECT_FALSE(PortExists(GetPrinter(), u"10.0.0.7"));
}

// ---- the dialog --------------------------------------------------------------------------------------------------------------------

TEST_F(NewPrinters, GetTheNameThatTheDialogShows) {
    EXPECT_FALSE(Ask([](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); }));
    EXPECT_FALSE(Exists(u"Velmora Drun DX 2540c QZ"));
    // The first printer takes the proposed name, so the second dialog must already show the number
    // that its printer will get.
    for (const WCHAR* szName : {u"Velmora Drun DX 2540c QZ", u"Velmora Drun DX 2540c QZ (2)"}) {
        EXPECT_TRUE(Ask([&](HWND hwnd) {
            EXPECT_EQ(host::Read(hwnd, IDC_PROPOSED_NAME), u"Name: " + host::Text(szName));
            host::Click(hwnd, IDOK);
        }));
        EXPECT_TRUE(Exists(szName));
    }
}

TEST_F(NewPrinters, AreNamedFromRightToLeftInPersian) {
    constexpr LANGID PERSIAN = 0x0429;
    Speak(PERSIAN);
    // This language uses a dialog template of its own, in which the label stands behind the name.
    // Ask therefore needs no script for the usual one.
    host::OnDialog(IDD_SETUP_RIGHT_TO_LEFT, [](HWND hwnd) {
        EXPECT_EQ(host::Read(hwnd, IDC_PROPOSED_NAME), u"Velmora Drun DX 2540c QZ :Name");
        host::Click(hwnd, IDCANCEL);
    });
    EXPECT_FALSE(Ask(nullptr));
}

TEST_F(NewPrinters, GetTheNameThatTheUserTypes) {
    EXPECT_TRUE(Ask([](HWND hwnd) {
        const HWND hwndOK = GetDlgItem(hwnd, IDOK), hwndName = GetDlgItem(hwnd, IDC_NEW_NAME);
        host::Click(hwnd, IDC_RENAME);
        EXPECT_EQ(GetFocus(), hwndName);
        EXPECT_FALSE(IsWindowEnabled(hwndOK));
        host::Type(hwndName, u"   ");
        EXPECT_FALSE(IsWindowEnabled(hwndOK));
        // The button switches between the proposed and the typed name. Back at the proposal OK is
        // enabled again, whatever was typed.
        host::Click(hwnd, IDC_RENAME);
        EXPECT_TRUE(IsWindowEnabled(hwndOK));
        host::Click(hwnd, IDC_RENAME);
        EXPECT_FALSE(IsWindowEnabled(hwndOK));   // still nothing but spaces
        // A comma doesn't disable OK; the name is refused with a message after the click, and the
        // dialog stays open for another try.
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
        // The dialog is still open after the message, so it has to be closed here.
        host::Click(hwnd, IDCANCEL);
    }));
    EXPECT_FALSE(Exists(u"Velmora Drun DX 2540c QZ"));
}

}   // namespace
