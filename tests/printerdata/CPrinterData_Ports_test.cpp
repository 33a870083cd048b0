/*
 * Checks what the printer data concludes from the port its queue prints to: whose monitor it is,
 * which host it leads to, and whether that host is a print management server or a device. Connect
 * moves the queue of the simulated host to another port, and printer data that is already open is
 * then asked again. ServerPorts adds a setup with print management on and a file that says which
 * address answers like a device. Answers can be kept between questions, so the order of ports and
 * clock changes within a test matters. Other tests cover the foreground program, browsers and the
 * photo wizard.
 */
#include <fstream>
#include <thread>
#include "api/PrivateBlocks.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "printerdata/PortAddress.h"
#include "printerdata/ServerPort.h"
#include "samples/agent/SnmpAgent.h"
#include "tests/Folders.h"
#include "tests/SmallDevice.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class PrinterPorts : public PrinterTest {
protected:
    // The port has to exist before the queue that names it. A further call points the same queue,
    // COLOUR, at another port, and the loops below rely on open printer data noticing that.
    static void Connect(const host::Port& port) {
        host::AddPort(port);
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = port.name, .server = u""});
    }
};

TEST_F(PrinterPorts, AreKnownByMonitorAndDescription) {
    // P6 carries the same flag as P1 but another monitor, so the flag alone doesn't make it a
    // VidadIdad port. P3 differs from P2 in its monitor and in the case of its description, and
    // isn't a spooler port.
    const struct {
        host::Port port;
        bool isVidadIdad, isSpooler, isTPH, isPartnersTPH;
    } cases[] = {
        {{u"P1", u"VidadIdad VPort", u"", true}, true, false, false, false},
        {{u"P2", u"vidadidad vport", u"Spooler Port"}, false, true, false, false},
        {{u"P3", u"Other", u"spooler port"}, false, false, false, false},
        {{u"P4", u"Other", u"VELMORA Tern Print Hub Port"}, false, false, true, false},
        {{u"P5", u"Other", u"Cintra Port"}, false, false, false, true},
        {{u"P6", u"Other", u"", true}, false, false, false, false},
    };
    const PrinterData pPrinterData = Open();
    MD_BASE* pModel = pPrinterData->GetModelHeader();
    ASSERT_TRUE(pModel);
    for (const auto& [port, isVidadIdad, isSpooler, isTPH, isPartnersTPH] : cases) {
        Connect(port);
        EXPECT_EQ(pPrinterData->IsVidadIdadPort(), isVidadIdad) << Utf8FromUtf16(port.name);
        EXPECT_EQ(pPrinterData->IsSpoolerPort(), isSpooler) << Utf8FromUtf16(port.name);
        WCHAR szPort[260] = {};
        // The model decides whose description counts as the custom port: with 0 it is that of P4,
        // with 1 that of P5. The header is changed in place, so the next call already goes by it.
        pModel->Flags1.OEM_ID = 0;
        EXPECT_EQ(pPrinterData->IsTPHCustomPort(szPort), isTPH) << Utf8FromUtf16(port.name);
        // The name is handed out whatever the answer was, for P1 as well as for P4.
        EXPECT_EQ(szPort, port.name);
        pModel->Flags1.OEM_ID = 1;
        EXPECT_EQ(pPrinterData->IsTPHCustomPort(szPort), isPartnersTPH) << Utf8FromUtf16(port.name);
    }
}

// Where the spooler that has the printer keeps its ports: a cluster's, or the node's own.
TEST_F(PrinterPorts, OfAClusterLeadToTheirDevices) {
    // The library is there before the first question, so the plain queue below also shows that its
    // presence alone doesn't send a queue to the cluster's ports.
    std::filesystem::copy_file(TEST_MODULE_FOLDER + "/ClusApi.dll", PlatformPath(u"C:\\Windows\\System32\\ClusApi.dll"));
    Connect({.name = u"Reception", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.7"});
    EXPECT_EQ(FindDeviceHost(*Open(), u"Reception"), u"10.0.0.7");

    host::AddDriver({u"Clustered", u"2222.dll", u"SMPC1412.XML", u"2222.dll", {}});
    host::AddQueue({.name = u"Clustered", .driver = u"Clustered", .port = u"Reception", .server = u""});
    const RegKey hPort =
        CreateRegKey(HKEY_LOCAL_MACHINE, u"Cluster\\Resources\\2222\\Parameters\\Monitors\\Standard TCP/IP Port\\Ports\\Reception");
    RegSetValueExW(hPort.get(), u"IPAddress", 0, REG_SZ, reinterpret_cast<const BYTE*>(u"10.0.0.8"), sizeof u"10.0.0.8");
    EXPECT_EQ(FindDeviceHost(*Open(u"Clustered"), u"Reception"), u"10.0.0.8");
}

TEST_F(PrinterPorts, ServersAndDomains) {
    EXPECT_TRUE(Open()->IsPrintServer());
    EXPECT_FALSE(Open(CONNECTION)->IsPrintServer());
    EXPECT_TRUE(CPrinterData().IsPrintServer()) << "when it can't be told";
    const PrinterData pPrinterData = Open();
    EXPECT_FALSE(pPrinterData->DoesComputerBelongToDomain());
    // The same object is asked before and after, so a membership remembered from the first
    // question would fail here.
    host::Settings().domainMember = true;
    EXPECT_TRUE(pPrinterData->DoesComputerBelongToDomain());
}

TEST_F(PrinterPorts, OnlyThreadsWithWindowsAskForTheForegroundProgram) {
    host::Settings().foregroundProgram = u"C:\\Apps\\Notes.exe";
    // A new thread is needed because IsGUIThread(TRUE) turns the calling thread into one with a
    // message queue for good; the test's own thread may be one already. Joining at once keeps the
    // expectations within the test.
    std::thread([] {
        WCHAR szPath[260] = u"unchanged";
        EXPECT_FALSE(CPrinterData::GetActiveWindowProcessPath(szPath, 260));
        // A refusal leaves the caller's buffer as it was.
        EXPECT_EQ(szPath, host::Text(u"unchanged"));
        IsGUIThread(TRUE);
        EXPECT_TRUE(CPrinterData::GetActiveWindowProcessPath(szPath, 260));
        EXPECT_EQ(szPath, host::Text(u"C:\\Apps\\Notes.exe"));
        EXPECT_FALSE(CPrinterData::GetActiveWindowProcessPath(szPath, 0));
        EXPECT_FALSE(CPrinterData::GetActiveWindowProcessPath(nullptr, 260));
    }).join();
}

TEST_F(PrinterPorts, BrowsersChooseTheColourModeByThePublicSetting) {
    struct Settings {
        DEVMODEW mode{};
        PD_MAIN main{};
        MD_BASE model{};
        PRINTER_SETUP setup{};
    };
    // Each case starts in mode nBefore and must reach nAfter in a browser. A dmColor of 0 changes
    // nothing, and two colours last only where the model has them. The last case starts as
    // monochrome: bColorRestricted would keep it so, but bColorAllowed lifts that, and
    // DMCOLOR_COLOR then makes it full colour.
    const struct {
        const char* what;
        void (*prepare)(Settings&);
        WORD nBefore, nAfter;
    } cases[] = {
        {"monochrome", [](Settings& s) { s.mode.dmColor = DMCOLOR_MONOCHROME; }, COLORMODE_FULL, COLORMODE_MONOCHROME},
        {"nothing said", [](Settings& s) { s.mode.dmColor = 0; }, COLORMODE_CUSTOM, COLORMODE_CUSTOM},
        {"colour", [](Settings&) {}, COLORMODE_MONOCHROME, COLORMODE_FULL},
        {"two colours", [](Settings& s) { s.model.Flags7.TwoColorDevice = 1; }, COLORMODE_TWO_COLOR, COLORMODE_TWO_COLOR},
        {"no two colours", [](Settings&) {}, COLORMODE_TWO_COLOR, COLORMODE_FULL},
        {"black greys", [](Settings& s) { s.main.PrintFlags.bGraysWithBlackToner = 1; }, COLORMODE_FULL_BLACK_GRAYS,
         COLORMODE_FULL_BLACK_GRAYS},
        {"forced", [](Settings& s) { s.main.Qvpm.Force.bForceMono = 1; }, COLORMODE_FULL, COLORMODE_MONOCHROME},
        {"set up as monochrome",
         [](Settings& s) {
             s.model.Flags3.MonochromeOnly = 1;
             s.setup.DeviceFlags.bMonoConfigured = 1;
         },
         COLORMODE_FULL, COLORMODE_MONOCHROME},
        {"restricted", [](Settings& s) { s.setup.JobFlags.bColorRestricted = 1; }, COLORMODE_FULL, COLORMODE_MONOCHROME},
        {"restricted, but allowed to this user",
         [](Settings& s) {
             s.setup.JobFlags.bColorRestricted = 1;
             s.main.bColorAllowed = 1;
         },
         COLORMODE_MONOCHROME, COLORMODE_FULL},
    };
    // No printer is opened, as the adjustment gets all four blocks as arguments.
    CPrinterData printerData;
    for (const auto& [what, prepare, nBefore, nAfter] : cases) {
        Settings settings;
        // A colour job on a colour device is the starting point. It is set before prepare runs, so
        // that a case can overwrite any part of it.
        settings.mode.dmColor = DMCOLOR_COLOR;
        settings.model.Flags1.ColorDevice = 1;
        settings.main.Color.nColorMode = nBefore;
        prepare(settings);
        const auto adjust = [&](const WCHAR* szProgram) -> int {
            host::Settings().programPath = szProgram;
            printerData.AdjustBrowserColorMode(&settings.mode, &settings.main, &settings.model, &settings.setup);
            return settings.main.Color.nColorMode;
        };
        // Must come before the browser's turn: both calls work on the same settings, and this one
        // shows that another program leaves them at nBefore. The browser is then recognised by a
        // file name in capitals.
        EXPECT_EQ(adjust(u"C:\\Apps\\Notes.exe"), nBefore) << what;
        EXPECT_EQ(adjust(u"C:\\Apps\\MSEDGE.EXE"), nAfter) << what;
    }
}

TEST_F(PrinterPorts, ThePhotoWizardForgetsItsCopies) {
    const PrinterData pPrinterData = Open();
    // Without the wizard's key there is nothing to delete, which is reported as FALSE.
    EXPECT_FALSE(pPrinterData->DeletePhotoPrintingWizardCache());
    const RegKey hKey =
        CreateRegKey(HKEY_CURRENT_USER, u"Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\PhotoPrintingWizard\\Sample Colour");
    const BYTE bData = 1;
    // Two values, to show that the tickets go and whatever else the key holds stays.
    for (const WCHAR* szName : {u"PrintTicket", u"Other"}) RegSetValueExW(hKey.get(), szName, 0, REG_BINARY, &bData, 1);
    EXPECT_TRUE(pPrinterData->DeletePhotoPrintingWizardCache());
    EXPECT_EQ(RegQueryValueExW(hKey.get(), u"PrintTicket", nullptr, nullptr, nullptr, nullptr), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(RegQueryValueExW(hKey.get(), u"Other", nullptr, nullptr, nullptr, nullptr), ERROR_SUCCESS);
}

// ---- servers of the print management, told from devices by a question that only devices answer ---------------------------------

class ServerPorts : public PrinterPorts {
protected:
    // Answers of IsTPHServerPort. They can't be used as a truth value: 0 is a device, but the
    // other three are all non-zero and only one of them means a server.
    static constexpr DWORD DEVICE = 0, SERVER = 1, NO_TCP_PORT = 2, NOT_APPLICABLE = 0xFFFFFFFF;

    void SetUp() override {
        PrinterPorts::SetUp();
        m_pPrinterData = Open();
        PRINTER_SETUP* pSetup = m_pPrinterData->GetPrinterSetup();
        ASSERT_TRUE(pSetup);
        // With bPolicyManagerOn off the answer would be NOT_APPLICABLE for a TCP/IP port too.
        pSetup->bPolicyManagerInstalled = pSetup->bPolicyManagerOn = TRUE;
        std::ofstream(PlatformPath(DRIVER_FOLDER + host::Text(u"QvDiscover.txt"))) << "10.0.0.1 .1.3.6.1.4.1.52147.43.5.1.1.1.1 yes\n";
    }
    void TearDown() override {
        // The fixture's members outlive TearDown, so the printer data has to be let go here, while
        // the simulated host it was opened on is still set up.
        m_pPrinterData.reset();
        PrinterPorts::TearDown();
    }
    // The port is named after its address and has no address of its own, so the host must be found
    // from the name.
    static host::Port TcpPort(const host::Text& address) { return {address, u"Standard TCP/IP Port", u"Standard TCP/IP Port"}; }

    PrinterData m_pPrinterData;
};

TEST_F(ServerPorts, AreThoseThatDoNotAnswerLikeADevice) {
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), NO_TCP_PORT);
    Connect(TcpPort(u"10.0.0.1"));
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE);
    Connect(TcpPort(u"10.0.0.2"));
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), SERVER);
    // Here the name says nothing about the host, and the answer depends on the port's address.
    Connect({.name = u"Reception", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.1"});
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE);
    Connect({u"10.0.0.3", u"Other", u"", true});
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), NOT_APPLICABLE);
    // Back to a port that gave DEVICE before, so that the next answer can only come from the flag.
    Connect(TcpPort(u"10.0.0.1"));
    m_pPrinterData->GetPrinterSetup()->bPolicyManagerOn = FALSE;
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), NOT_APPLICABLE);
}

TEST_F(ServerPorts, AServerIsAskedOnce) {
    const auto removeModule = [] { std::filesystem::remove(PlatformPath(DRIVER_FOLDER + host::Text(u"QvDiscover.dll"))); };
    Connect(TcpPort(u"10.0.0.2"));
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), SERVER);
    removeModule();
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), SERVER);
    Connect(TcpPort(u"10.0.0.1"));
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), NOT_APPLICABLE) << "nobody can ask";
}

TEST_F(ServerPorts, AChosenDeviceIsOneWhileItsPortLeadsThere) {
    PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
    const struct {
        const char* what;
        host::Text chosen, now;   // nobody answers there
        BYTE bManaged;
        DWORD dwAnswer;
    } cases[] = {{"chosen", u"10.0.0.2", u"10.0.0.2", TRUE, DEVICE},
                 {"its port leads elsewhere since", u"10.0.0.2", u"10.0.0.3", TRUE, SERVER},
                 {"chosen before print management was in use", u"10.0.0.4", u"10.0.0.4", FALSE, SERVER}};
    for (const auto& [what, chosen, now, bManaged, dwAnswer] : cases) {
        const auto connect = [](const host::Text& address) {
            Connect({.name = u"Office", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = address});
        };
        connect(chosen);
        // The flag has its tested value only while the port is noted; a choice made with print
        // management off must leave no note.
        setup.bPolicyManagerOn = bManaged;
        NoteDevicePort(*m_pPrinterData);
        setup.bPolicyManagerOn = TRUE;
        connect(now);
        EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), dwAnswer) << what;
    }
}

TEST_F(ServerPorts, WhereTheSetupNamesAServerNoOtherHostIsOne) {
    // The port's address is the last of three, so comparing only the first address of the name
    // would miss it.
    host::AddPeer({.name = u"hub", .addresses = {"fd00::9", "10.0.0.9", "10.0.0.2"}});
    PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
    Connect(TcpPort(u"10.0.0.2"));   // nobody answers there
    // The port stays the same and silent throughout, so only the named server changes the answer.
    // The order goes back and forth between DEVICE and SERVER to show that an answer isn't carried
    // over to another name. A name that can't be found falls back on the silence.
    const struct {
        const char* what;
        host::Text server;
        DWORD dwAnswer;
    } cases[] = {{"another", u"10.0.0.3", DEVICE},         {"none", u"", SERVER},
                 {"another again", u"10.0.0.3", DEVICE},   {"this one", u"10.0.0.2", SERVER},
                 {"this one by its name", u"HUB", SERVER}, {"one that can't be found", u"gone", SERVER}};
    for (const auto& [what, server, dwAnswer] : cases) {
        SetPrintManagement(setup, TRUE, server);
        EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), dwAnswer) << what;
    }
}

// At home neither of them can be found, and another host may have the address.
TEST_F(ServerPorts, ANamedServerThatCannotBeFoundIsLookedForAgainTheNextDay) {
    // The clock counts in units of 100 nanoseconds: 36,000,000,000 make an hour.
    constexpr ULONGLONG DAY = 24 * 36'000'000'000;
    host::AddPeer({.name = u"box", .addresses = {"10.0.0.5"}});
    for (const WCHAR* szPort : {u"10.0.0.2", u"10.0.0.5"}) {
        host::Settings().clock = 0x01DB000000000000;
        // Each round has its own name, as the peer added in the first one would otherwise be found
        // at once in the second.
        const host::Text server = host::Text(u"hub-of-") + szPort;
        SetPrintManagement(*m_pPrinterData->GetPrinterSetup(), TRUE, server);
        Connect(TcpPort(szPort));
        EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), SERVER) << Utf8FromUtf16(szPort);
        host::AddPeer({.name = server, .addresses = {"10.0.0.9"}});
        host::Settings().clock += DAY;
        EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE) << Utf8FromUtf16(szPort);
    }
}

// Jobs would leave it with the next choice of a device.
TEST_F(ServerPorts, TheNamedServerStaysOneWhereItsAddressWasChosenAsADevice) {
    host::AddPeer({.name = u"hub", .addresses = {"10.0.0.9"}});
    Connect(TcpPort(u"10.0.0.9"));
    NoteDevicePort(*m_pPrinterData, true);
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE) << "the setup names none";
    // The noted choice made the silent address a device, but it gives way as soon as the setup
    // names the host that has this address.
    SetPrintManagement(*m_pPrinterData->GetPrinterSetup(), TRUE, u"hub");
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), SERVER);
}

TEST_F(ServerPorts, ADeviceThatIsSilentForAWhileIsNoServer) {
    const auto setDelay = [](int milliseconds) {
        std::ofstream(PlatformPath(DRIVER_FOLDER + host::Text(u"QvDiscover.txt"))) << "10.0.0.1 delay " << milliseconds << '\n'
                                                                                   << "10.0.0.1 .1.3.6.1.4.1.52147.43.5.1.1.1.1 yes\n";
    };
    Connect(TcpPort(u"10.0.0.1"));
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE);
    // The device has answered once by now; what it said then must outlast the silence of a minute.
    setDelay(60'000);
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE);
    setDelay(0);
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE);
}

// That would be kept.
TEST_F(ServerPorts, ADeviceIsNoServerBecauseOfOneLostAnswer) {
    const SnmpAgent agent(FindInBuild("agent/SampleColour.conf"));
    SmallDevice device(agent.GetPlace());
    // This address isn't in the answers file. Questions to it go to a running agent, through a
    // device that can drop replies.
    host::AddPeer({.name = u"small", .addresses = {"10.0.0.31"}, .agent = device.GetPlace()});
    Connect(TcpPort(u"10.0.0.31"));
    device.LoseNext(4);   // all that come in time for one question
    EXPECT_EQ(m_pPrinterData->IsTPHServerPort(), DEVICE);
}

TEST_F(ServerPorts, ThePrintManagementsOwnPortCountsWhileItIsInUse) {
    Connect({u"Hub", u"Other", u"VELMORA Tern Print Hub Port"});
    EXPECT_TRUE(m_pPrinterData->IsTPHPort());
    m_pPrinterData->GetModelHeader()->Flags1.OEM_ID = 1;
    EXPECT_FALSE(m_pPrinterData->IsTPHPort());
    // Restored so that the last expectation depends on bPolicyManagerInstalled alone.
    m_pPrinterData->GetModelHeader()->Flags1.OEM_ID = 0;
    m_pPrinterData->GetPrinterSetup()->bPolicyManagerInstalled = FALSE;
    EXPECT_FALSE(m_pPrinterData->IsTPHPort());
}

}   // namespace
