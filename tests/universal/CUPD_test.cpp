/*
 * Tests how CUPD::CheckPrinterAssignment decides whether to show the selection dialog, start the
 * configuration tool and move the printer's port, and how CUPDStatusDlg blinks and ends. The host
 * calls stand in for Windows: a test sets ports, stored values and dialog handlers, runs the
 * check, then reads the port, the stored values and the list of started programs. The fixtures
 * build on each other: UniversalCheck replaces the selection dialog, PrintManagement puts the
 * printer on a server's port, and TwoPrograms repeats that in two processes. State lives in the
 * printer rather than in the objects, so the helpers open it anew each time, and table rows can
 * inherit what earlier rows left.
 */
#include "universal/dialogs/CUPD.h"
#include <sys/wait.h>
#include <unistd.h>
#include <array>
#include <atomic>
#include <future>
#include <latch>
#include <semaphore>
#include "common/PrinterLock.h"
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "host/ConfigurationTool.h"
#include "host/SelectionPages.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPDStatusDlg.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

// Fixture for a printer that prints straight to its device. The default handler cancels the
// selection, so a test that wants OK or the real dialog work has to set its own handler before the
// check.
class UniversalCheck : public UniversalPrinter {
protected:
    // The server's port name holds an en dash and a Cyrillic letter, so comparing it also fails
    // when some conversion on the way loses such characters.
    static constexpr char16_t SWITCHED_OFF[] = u"10.0.0.13", SERVER_PORT[] = u"Print hub \u2013 \u0438";
    static constexpr char LAST_PORT[] = "UniversalLastKnownPrinterPort", CONFIGURED[] = "UniversalDeviceConfigOnce",
                          PROMPT[] = "QzUpdOptionsPrompt", DRIVER_OFF[] = "UniversalDriverOFF";

    void SetUp() override {
        UniversalPrinter::SetUp();
        AddNetworkPort(SWITCHED_OFF);
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
    }
    // The handlers are set here and not in SetUp because the second process of TwoPrograms calls
    // BeginProgram without this SetUp and needs them as well.
    void BeginProgram() override {
        UniversalPrinter::BeginProgram();
        PlayConfigurationTool();
        host::Settings().timeScale = 0.01;
        host::OnDialog(IDD_ASKING, [](HWND) {});
        AnswerSelection(IDCANCEL);
    }
    // A dialog that opened without a handler fails the test here, even when the test itself
    // expected nothing about dialogs.
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    // Without the dialog's own work: what its OK does is tested with its pages.
    void AnswerSelection(int nButton) {
        // Counts the openings and notes the port at that moment. A printer of print management
        // stands at its device only while the dialog is open, so the port can't be checked
        // afterwards.
        host::OnDialog(IDD_SELECTION, [=, this](HWND hwnd) {
            ++m_nSelections;
            m_portMeanwhile = GetPort();
            EndDialog(hwnd, nButton);
        });
    }
    static void WriteNumber(const char* szValue, DWORD dwValue) { OpenUniversal()->WritePrinterNumber(szValue, dwValue); }
    // A missing value reads as 0, so callers can't tell it from a stored 0.
    static DWORD ReadNumber(const char* szValue) { return OpenUniversal()->ReadPrinterValue(szValue).Get<DWORD>().value_or(0); }
    static void SetLastDevice(const host::Text& port) { OpenUniversal()->SetUniversalLastKnownPrinterPort(NarrowByValue(port).c_str()); }
    static host::Text GetPort() { return GetPortName(OpenPrinterByName(UNIVERSAL).get()); }
    // Taking the list empties it: a call tells only of programs started since the previous one.
    // Tests rely on that to separate two checks, and a second call right after the first gives
    // false.
    static bool WasDeviceAsked() { return !host::TakeStarted().empty(); }

    int m_nSelections = 0;
    host::Text m_portMeanwhile;
};

// The printer prints to its server; its device is known.
class PrintManagement : public UniversalCheck {
protected:
    void SetUp() override {
        UniversalCheck::SetUp();
        host::AddPort({.name = SERVER_PORT, .monitor = u"Print hub", .description = u"VELMORA Tern Print Hub Port"});
        Connect(SERVER_PORT);
        SetLastDevice(SAMPLE_ADDRESS);
    }

    // Puts the queue on a port through the host and not through MoveToPort, so the driver's own
    // code for moving has no part in it. Used again under the same name, it sets the printer back
    // between cases.
    static void Connect(const host::Text& port) {
        host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = port, .server = u""});
    }
    // The model is the same for whatever address is given. The names of the saved printers that
    // later tests open contain it.
    static void Remember(const host::Text& address) {
        DeviceList::Change(*OpenUniversal(), RECENT_DEVICES,
                           [&](DeviceList& recent) { recent.Add({.address = address, .model = u"DX 2540c", .port = address}); });
    }
    static HWND ChooseRemembered(HWND hwndDialog) {   // the latest; before it stands the printer's own
        const HWND hwndPage = OpenPage(hwndDialog, SelectionRow::Recent);
        host::Choose(GetDlgItem(hwndPage, IDC_RECENT_PRINTERS), 1);
        return hwndPage;
    }
    static void TakeRemembered(HWND hwndDialog) {
        ChooseRemembered(hwndDialog);
        host::Click(hwndDialog, IDOK);
    }
    // Runs the check as the printer's properties do. The management settings go into the setup of
    // this one printer object, so each call has to set them again from the members.
    bool Check(const WCHAR* szPrinter = UNIVERSAL) const {
        const PrinterData pPrinter = OpenUniversal(szPrinter);
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        SetPrintManagement(setup, m_bManaged, m_server);
        // Without this flag the selection isn't shown at all, as the case "set up before"
        // demonstrates, and the tests that act inside the dialog would do nothing.
        setup.StateFlags.bDefaultSetup = TRUE;
        return CUPD(*pPrinter, GetModule()).CheckPrinterAssignment(SheetKind::Device);
    }
    // Chooses a device through the real page and presses OK. The result of the check is ignored,
    // as callers look at the port.
    void Choose(const host::Text& address) {
        Remember(address);
        host::OnDialog(IDD_SELECTION, [=](HWND hwnd) {
            const HWND hwndPage = OpenPage(hwnd, SelectionRow::Recent);
            // The row of an address depends on what was remembered before, so rows are tried until
            // the page shows the wanted one. The text is read before a row is chosen: when it
            // already fits, no row is touched. The loop has no other end, so the address must be
            // in the list, which Remember sees to.
            for (int nRow = 0; host::Read(hwndPage, IDC_PORT_OR_ADDRESS) != u"Port: " + address; ++nRow)
                host::Choose(GetDlgItem(hwndPage, IDC_RECENT_PRINTERS), nRow);
            host::Click(hwnd, IDOK);
        });
        Check();
    }

    // Check passes it on as the switch for print management; cases turn it off to act as in the
    // time before that was in use.
    BYTE m_bManaged = TRUE;
    host::Text m_server = {};   // that the setup names
};

// Each row is one stored state with the expected outcome: whether the selection opens and whether
// the configuration tool starts. The two are independent: "never configured" starts the tool
// without asking, "switched off" asks without starting it.
TEST_F(UniversalCheck, AsksForTheDeviceOnlyWhenThatIsNeeded) {
    // The numbers are what is stored under PROMPT: ALWAYS is 0, WHEN_MISSING 1 and ONCE 2, so the
    // order of the names matters.
    enum Prompt : DWORD { ALWAYS, WHEN_MISSING, ONCE };
    enum class Program { Any, Explorer };
    constexpr bool NEW = false, KNOWN = true, ASKS = true, SILENT = false;
    constexpr char16_t QUEUE[] = u"Hold queue", CABLE[] = u"USB001";
    host::AddPort({.name = QUEUE, .monitor = u"Release Monitor", .description = u"Release Port"});
    host::AddPort({.name = CABLE, .monitor = u"USB Monitor", .description = u"Virtual printer port for USB"});
    const struct {
        const char* what;
        SheetKind kind;
        Prompt prompt;
        bool bConfigured;   // once before
        host::Text lastPort;
        Program program;
        bool bAsks, bConfigures;
        // Empty means that the printer is still at lastPort. Rows with an empty lastPort must
        // therefore name a port here, or the move before the check would get an empty name.
        host::Text newPort = {};   // which the printer has got since
    } cases[] = {
        {"first preferences", SheetKind::Document, ALWAYS, NEW, u"", Program::Any, ASKS, true, SAMPLE_ADDRESS},
        {"told to ask always", SheetKind::Document, ALWAYS, KNOWN, SAMPLE_ADDRESS, Program::Any, ASKS, true},
        {"the device answers", SheetKind::Document, WHEN_MISSING, KNOWN, SAMPLE_ADDRESS, Program::Any, SILENT, false},
        {"in Explorer", SheetKind::Document, WHEN_MISSING, KNOWN, SAMPLE_ADDRESS, Program::Explorer, SILENT, true},
        {"never configured", SheetKind::Document, WHEN_MISSING, NEW, SAMPLE_ADDRESS, Program::Any, SILENT, true},
        {"switched off", SheetKind::Document, WHEN_MISSING, KNOWN, SWITCHED_OFF, Program::Any, ASKS, false},
        {"replaced by an administrator", SheetKind::Document, WHEN_MISSING, KNOWN, SWITCHED_OFF, Program::Any, SILENT, true,
         SAMPLE_ADDRESS},
        {"by one that is switched off", SheetKind::Document, WHEN_MISSING, KNOWN, SAMPLE_ADDRESS, Program::Any, ASKS, false, SWITCHED_OFF},
        {"no device so far", SheetKind::Document, WHEN_MISSING, KNOWN, u"", Program::Any, ASKS, true, SAMPLE_ADDRESS},
        {"properties", SheetKind::Device, WHEN_MISSING, KNOWN, SAMPLE_ADDRESS, Program::Any, ASKS, true},
        {"told to ask once", SheetKind::Document, ONCE, NEW, SAMPLE_ADDRESS, Program::Any, ASKS, true},
        {"asked once", SheetKind::Document, ONCE, KNOWN, SWITCHED_OFF, Program::Any, SILENT, false},
        {"properties after that", SheetKind::Device, ONCE, KNOWN, SAMPLE_ADDRESS, Program::Any, ASKS, true},
        {"moved to a release queue", SheetKind::Document, WHEN_MISSING, KNOWN, SAMPLE_ADDRESS, Program::Explorer, SILENT, false, QUEUE},
        {"left there", SheetKind::Document, WHEN_MISSING, NEW, QUEUE, Program::Any, SILENT, false},
        {"properties there", SheetKind::Device, WHEN_MISSING, KNOWN, QUEUE, Program::Any, ASKS, false},
        {"moved to a cable", SheetKind::Document, WHEN_MISSING, KNOWN, SAMPLE_ADDRESS, Program::Any, SILENT, false, CABLE},
        {"told to ask once there", SheetKind::Document, ONCE, NEW, CABLE, Program::Any, SILENT, false},
        {"nobody has chosen it", SheetKind::Document, WHEN_MISSING, KNOWN, u"", Program::Any, ASKS, false, CABLE},
    };
    for (const auto& [what, kind, prompt, bConfigured, lastPort, program, bAsks, bConfigures, newPort] : cases) {
        host::Settings().programPath = program == Program::Explorer ? u"C:\\Windows\\explorer.exe" : u"C:\\Apps\\Editor.exe";
        // Both buttons run for each row, also for silent ones, where the button must make no
        // difference. All stored values are written again inside this loop, since the check itself
        // may change them.
        for (const int nButton : {IDCANCEL, IDOK}) {
            WriteNumber(PROMPT, prompt);
            WriteNumber(CONFIGURED, bConfigured);
            SetLastDevice(lastPort);
            const host::Text port = newPort.empty() ? lastPort : newPort;
            ASSERT_TRUE(MoveToPort(*OpenUniversal(), port));
            AnswerSelection(nButton);
            m_nSelections = 0;
            // Only a cancelled question makes the check return FALSE. For "switched off", Cancel
            // gives FALSE and OK gives TRUE, with one selection both times and no start of the
            // tool in either.
            const bool bCancelled = bAsks && nButton == IDCANCEL;
            EXPECT_EQ(CUPD(*OpenUniversal(), GetModule()).CheckPrinterAssignment(kind), !bCancelled) << what;
            // The count is compared with a bool, so a row that asks must open the dialog exactly
            // once.
            EXPECT_EQ(m_nSelections, bAsks) << what;
            EXPECT_EQ(WasDeviceAsked(), bConfigures && !bCancelled) << what;
            // Messages are accepted only where the tool may run or the device is off; in the other
            // rows the user must not notice the check.
            EXPECT_TRUE(host::TakeMessages().empty() || bConfigures || port == SWITCHED_OFF) << what;
        }
    }
}

// The port's name says nothing about the host, which stands only in the monitor's registry key.
// With these stored values a device that seemed off would open the selection, so no selection
// means that the check found the host through the URL.
TEST_F(UniversalCheck, ADeviceBehindAWebAddressAnswers) {
    host::AddPort({.name = u"Web", .monitor = u"VPrint Port", .description = u"VPrint"});
    const RegKey hPort = CreateRegKey(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control\\Print\\Monitors\\VPrint Port\\Ports\\Web");
    const host::Text url = u"http://10.0.0.11:631";
    // The size is in bytes and includes the terminating null: 20 characters of two bytes each and
    // 2 more make 42.
    RegSetValueExW(hPort.get(), u"URL", 0, REG_SZ, reinterpret_cast<const BYTE*>(url.c_str()), static_cast<DWORD>(2 * url.size() + 2));
    constexpr DWORD WHEN_MISSING = 1;
    WriteNumber(PROMPT, WHEN_MISSING);
    WriteNumber(CONFIGURED, TRUE);
    SetLastDevice(u"Web");
    ASSERT_TRUE(MoveToPort(*OpenUniversal(), u"Web"));
    EXPECT_TRUE(CUPD(*OpenUniversal(), GetModule()).CheckPrinterAssignment(SheetKind::Document));
    EXPECT_EQ(m_nSelections, 0);
}

// TRUE without a question lets the caller go on just as after OK; a missing right to change the
// printer is no reason to refuse.
TEST_F(UniversalCheck, NobodyIsAskedWhoMayNotChangeThePrinter) {
    BecomeClient();
    EXPECT_TRUE(CUPD(GetPrinter(), GetModule()).CheckPrinterAssignment(SheetKind::Document));
    EXPECT_EQ(m_nSelections, 0);
}

// Their jobs go by what is stored: options that only their sheet knew would be offered, and lost.
TEST_F(UniversalCheck, NobodysSheetHasMoreThanIsStored) {
    AnswerSelection(IDOK);
    const PrinterData pPrinter = OpenUniversal();
    ASSERT_TRUE(CUPD(*pPrinter, GetModule()).CheckPrinterAssignment(SheetKind::Document));
    // Apart from checking the first configuration, this empties the list of started programs, so
    // that the later expectation concerns the client's check alone.
    ASSERT_TRUE(WasDeviceAsked());
    const DWORD dwStored = pPrinter->ViewPrinterSetup()->dwInstalledOptions;
    // The device has to change between the two checks. Before the first, the new state would be
    // stored; after the second, a sheet that asked the device itself would go unnoticed.
    SetAnswer("10.0.0.11", ".1.3.6.1.2.1.43.9.2.1.7.1.2", "Outer Tray");   // the finisher is gone
    BecomeClient();
    const PrinterData pOfClient = OpenUniversal();
    EXPECT_TRUE(CUPD(*pOfClient, GetModule()).CheckPrinterAssignment(SheetKind::Document));
    EXPECT_FALSE(WasDeviceAsked());
    EXPECT_EQ(pOfClient->ViewPrinterSetup()->dwInstalledOptions, dwStored);
}

// While the selection is open the printer stands at its last known device, if that has a port, and
// otherwise stays at the server. After either button it must be back at the server.
TEST_F(UniversalCheck, APrinterOfPrintManagementKeepsItsPort) {
    host::AddPort({.name = SERVER_PORT, .monitor = u"Print hub", .description = u"VELMORA Tern Print Hub Port"});
    host::AddQueue({.name = UNIVERSAL, .driver = u"Velmora Drun Universal", .port = SERVER_PORT, .server = u""});
    const struct {
        const char* what;
        // An empty portMeanwhile means that no dialog opens. That row has IDOK only because the
        // result is then expected to be TRUE.
        host::Text lastPort, portMeanwhile;
        bool bDefaultSetup;
        int nButton;
    } cases[] = {
        {"cancelled", SAMPLE_ADDRESS, SAMPLE_ADDRESS, true, IDCANCEL},
        {"chosen", SAMPLE_ADDRESS, SAMPLE_ADDRESS, true, IDOK},
        {"no device so far", u"", SERVER_PORT, true, IDOK},
        {"the port was deleted", u"10.9.9.9", SERVER_PORT, true, IDCANCEL},
        {"set up before", SAMPLE_ADDRESS, u"", false, IDOK},
    };
    for (const auto& [what, lastPort, portMeanwhile, bDefaultSetup, nButton] : cases) {
        SetLastDevice(lastPort);
        AnswerSelection(nButton);
        // Otherwise a row without a dialog would still show the port of the row before.
        m_portMeanwhile.clear();
        const PrinterData pPrinter = OpenUniversal();
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        setup.bPolicyManagerInstalled = setup.bPolicyManagerOn = TRUE;
        setup.StateFlags.bDefaultSetup = bDefaultSetup;
        EXPECT_EQ(CUPD(*pPrinter, GetModule()).CheckPrinterAssignment(SheetKind::Device), nButton == IDOK) << what;
        EXPECT_EQ(m_portMeanwhile, portMeanwhile) << what;
        EXPECT_EQ(GetPort(), SERVER_PORT) << what;
    }
}

// The program may have been killed while its dialog was open.
TEST_F(PrintManagement, WhoeverOpensThePrinterNextGivesItBackToItsServer) {
    const struct {
        const char* what;
        host::Text movedTo, port;   // the former: by an administrator since
    } cases[] = {{"left at its device", u"", SERVER_PORT}, {"moved by an administrator", SWITCHED_OFF, SWITCHED_OFF}};
    for (const auto& [what, movedTo, port] : cases) {
        Connect(SERVER_PORT);
        host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
            // From here the move back to the server fails, which leaves the printer at its device
            // just as a killed program would. It has to start inside the dialog, since the move to
            // the device needs SetPrinterW too.
            host::Fail("SetPrinterW", ERROR_ACCESS_DENIED, 0, 1000);
            EndDialog(hwnd, IDCANCEL);
        });
        Check();
        // Ends the failures before the administrator's move and the second check, which both have
        // to succeed.
        host::Fail("SetPrinterW", 0, 0, 0);
        ASSERT_EQ(GetPort(), SAMPLE_ADDRESS) << what;
        if (!movedTo.empty()) { ASSERT_TRUE(MoveToPort(*OpenUniversal(), movedTo)); }
        AnswerSelection(IDCANCEL);
        Check();
        // Untouched, the printer goes from its device back to the server. Moved to another port in
        // between, it stays there, because that port isn't the one the check had set.
        EXPECT_EQ(GetPort(), port) << what;
    }
}

// The same rule inside a single check: closing the dialog gives the printer back only if it is
// still where the check put it.
TEST_F(PrintManagement, AnAdministratorMayMoveThePrinterWhileSomebodyChoosesItsDevice) {
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        EXPECT_TRUE(MoveToPort(*OpenUniversal(), SWITCHED_OFF));
        EndDialog(hwnd, IDCANCEL);
    });
    Check();
    EXPECT_EQ(GetPort(), SWITCHED_OFF);
}

// Clicks the real OK without choosing a row. The remembered device is there as a wrong candidate:
// it must not replace the last known one.
TEST_F(PrintManagement, OKKeepsTheLastKnownDevice) {
    Remember(u"10.0.0.21");
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    EXPECT_TRUE(Check());
    EXPECT_EQ(GetPort(), SERVER_PORT);
    EXPECT_EQ(OpenUniversal()->ReadPrinterValue(LAST_PORT).GetText(), SAMPLE_ADDRESS);
}

// The other program returns the printer to the server while this one is still working. Whoever
// then took the current port for the device would store the server as the last known one.
TEST_F(PrintManagement, TheServerDoesNotBecomeTheDeviceWhenAnotherProgramClosesItsDialog) {
    host::OnStart(u"vact2.exe", [](const host::Started&, const auto&) {   // while the device is asked
        EXPECT_TRUE(MoveBack(*OpenUniversal()));
        return 1u;
    });
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    EXPECT_TRUE(Check());
    EXPECT_TRUE(WasDeviceAsked());
    EXPECT_EQ(OpenUniversal()->ReadPrinterValue(LAST_PORT).GetText(), SAMPLE_ADDRESS);
}

// The printer must get back to the server even when the stored value for the way back has vanished
// while the dialog was open.
TEST_F(PrintManagement, WhoClosesTheDialogLooksWhereThePrinterIs) {
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        OpenUniversal()->DeletePrinterRegData("UniversalServerPort");   // the way back
        EndDialog(hwnd, IDCANCEL);
    });
    Check();
    EXPECT_EQ(GetPort(), SERVER_PORT);
}

// The order is forced: both dialogs are open, the first is cancelled and its check returns, and
// only then does the second press OK. The first must not spoil the way back for the second, whose
// choice must still be stored.
TEST_F(PrintManagement, TwoProgramsThatChooseTheDeviceLeaveThePrinterToItsServer) {
    Remember(u"10.0.0.21");
    std::latch firstIsDone(1);
    // A semaphore, because it is normally released twice, once by the second dialog and once after
    // its check. A latch of one may not be counted down that often.
    std::counting_semaphore secondIsOpen(0);
    // Atomic, as the two dialogs run their handlers on different threads.
    std::atomic<int> nDialogs = 0;
    std::future<void> second;
    host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
        if (++nDialogs == 1) {
            second = std::async(std::launch::async, [&] {
                Check();
                secondIsOpen.release();   // if it never was
            });
            secondIsOpen.acquire();
            return host::Click(hwnd, IDCANCEL);
        }
        secondIsOpen.release();
        // Waits for the whole first check, not just for its click, so that the first one's move
        // back is over before the second chooses.
        firstIsDone.wait();
        TakeRemembered(hwnd);
    });
    Check();
    firstIsDone.count_down();
    second.get();
    EXPECT_EQ(GetPort(), SERVER_PORT);
    EXPECT_EQ(OpenUniversal()->ReadPrinterValue(LAST_PORT).GetText(), u"10.0.0.21");
}

// Port names are compared without regard to case. An exact comparison would not recognise the
// printer at the chosen device and would leave it there.
TEST_F(PrintManagement, ThePortOfTheChosenDeviceMayHaveOtherCapitals) {
    AddNetworkPort(u"dx-4030");
    Remember(u"DX-4030");
    host::OnDialog(IDD_SELECTION, TakeRemembered);
    Check();
    EXPECT_EQ(GetPort(), SERVER_PORT);
}

// Another maker's has no model to tell, and some devices don't answer at all.
TEST_F(PrintManagement, ADeviceThatSomebodyHasChosenIsNoServer) {
    constexpr char16_t REAL_SERVER[] = u"10.0.0.40", SILENT[] = u"10.0.0.41", FOREIGN[] = u"10.0.0.24", DEVICE[] = u"10.0.0.21";
    // Both hosts are equally mute. What tells them apart is only that one gets chosen in the
    // dialog and the other is connected from outside.
    for (const char* szAddress : {"10.0.0.40", "10.0.0.41"}) host::AddPeer({.name = u"bare", .addresses = {szAddress}});
    const struct {
        host::Text former, chosen, port;
    } cases[] = {{SAMPLE_ADDRESS, FOREIGN, FOREIGN}, {FOREIGN, DEVICE, DEVICE},           {DEVICE, SILENT, SILENT},
                 {SILENT, DEVICE, DEVICE},           {REAL_SERVER, FOREIGN, REAL_SERVER}, {REAL_SERVER, DEVICE, REAL_SERVER}};
    for (const auto& [former, chosen, port] : cases) {
        // The first four rows form a chain in which each starts at the port that the previous
        // choice left. Connecting again only when needed keeps the port one that the dialog has
        // set, which is what proves it a device. The rows with the real server start from an
        // outside connection and must not move.
        if (GetPort() != former) {
            AddNetworkPort(former);
            Connect(former);
        }
        Remember(chosen);
        host::OnDialog(IDD_SELECTION, TakeRemembered);
        Check();
        EXPECT_EQ(GetPort(), port) << "from " << Utf8FromUtf16(former) << " to " << Utf8FromUtf16(chosen);
    }
}

// A printer saved from the list prints to the server's port, although its options come from the
// device. The device is asked at the first check of the saved printer and not at the second.
TEST_F(PrintManagement, SavedPrintersPrintToTheServerAndAskItOnce) {
    constexpr char16_t SAVED[] = u"Velmora Drun DX 2540c QZ", TCP_SERVER[] = u"10.0.0.40";
    host::AddPeer({.name = u"server", .addresses = {"10.0.0.40"}});
    AddNetworkPort(TCP_SERVER);
    Remember(u"10.0.0.21");
    host::OnDialog(IDD_SETUP, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        host::Click(ChooseRemembered(hwnd), IDC_RECENT_SAVE);
        host::Click(hwnd, IDCANCEL);
    });
    for (const WCHAR* szServerPort : {SERVER_PORT, TCP_SERVER}) {
        Connect(szServerPort);
        Check();
        const PrinterHandle hSaved = OpenPrinterByName(SAVED, PRINTER_ALL_ACCESS);
        ASSERT_EQ(GetPortName(hSaved.get()), szServerPort);
        // The second round saves under the same name, so the first printer has to go. The last one
        // stays for the checks below, which is why full access was needed only for deleting.
        if (szServerPort != TCP_SERVER) DeletePrinter(hSaved.get());
    }
    // Drops what saving has started and shown, so that the next expectations see only the checks
    // of the saved printer.
    host::TakeStarted();
    host::TakeMessages();
    Check(SAVED);
    EXPECT_TRUE(WasDeviceAsked());
    host::TakeMessages();
    Check(SAVED);
    EXPECT_FALSE(WasDeviceAsked());
    EXPECT_TRUE(host::TakeMessages().empty());
}

TEST_F(PrintManagement, ASavedPrinterAsksItsDeviceUntilThatHasStarted) {
    constexpr char16_t SAVED[] = u"Velmora Drun DX 2540c QZ", STARTING[] = u"10.0.0.41";
    host::Settings().clock = 0x01DB000000000000;   // however long an answer takes
    host::AddPeer({.name = u"starting", .addresses = {"10.0.0.41"}});
    // The printer stands directly at a device here, so the saved one gets the port of its own
    // device and not that of a server.
    Connect(SAMPLE_ADDRESS);
    Remember(STARTING);
    host::OnDialog(IDD_SETUP, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        host::Click(ChooseRemembered(hwnd), IDC_RECENT_SAVE);
        host::Click(hwnd, IDCANCEL);
    });
    Check();
    ASSERT_EQ(GetPortName(OpenPrinterByName(SAVED).get()), STARTING);
    // The tool reports failure in both rounds, so asking once must not count as configured: the
    // device is asked again before it has started and after.
    host::OnStart(u"vact2.exe", [](const host::Started&, const auto&) { return 1u; });
    host::TakeStarted();
    for (const bool bStarted : {false, true}) {
        if (bStarted) SetAnswer("10.0.0.41", ".1.3.6.1.2.1.25.3.5.1.1.1", "3");
        Check(SAVED);
        EXPECT_TRUE(WasDeviceAsked()) << bStarted;
    }
}

// A port that doesn't answer may be the server or a device that is off. Each case first creates
// some evidence, then the loop chooses another device: the printer moves there if the old port
// counts as a device, and stays if it counts as the server.
TEST_F(PrintManagement, ASilentDeviceIsNotTakenForTheServerForGood) {
    constexpr char16_t SILENT[] = u"10.0.0.41", DEVICE[] = u"10.0.0.21";
    host::AddPeer({.name = u"bare", .addresses = {"10.0.0.41"}});
    AddNetworkPort(SILENT);
    const struct {
        const char* what;
        std::function<void()> happens;
        host::Text server, port;
    } cases[] = {
        {"nobody knows better", [&] { Connect(SILENT); }, u"", SILENT},
        {"the server is another host", [&] { Connect(SILENT); }, u"10.0.0.40", DEVICE},
        {"it is the server", [&] { Connect(SILENT); }, SILENT, SILENT},
        {"it is the server, and down", [&] { Connect(SWITCHED_OFF); }, u"", SWITCHED_OFF},
        {"another user has chosen it",
         [&] {
             // The choice was made by one user and is used by another, so the evidence must belong
             // to the printer and not to the user. The changed user stays in force for the
             // following cases.
             Connect(SAMPLE_ADDRESS);
             Choose(SILENT);
             host::Settings().user = u"berta";
         },
         u"", DEVICE},
        {"it was chosen before print management was in use",
         [&] {
             Connect(SAMPLE_ADDRESS);
             m_bManaged = FALSE;
             Choose(SILENT);
             m_bManaged = TRUE;
         },
         u"", DEVICE},
        {"it was off at first",
         [&] {
             // Removes the evidence of earlier cases, since all of them work on one printer.
             OpenUniversal()->DeletePrinterRegData("UniversalDeviceNote");
             Connect(SWITCHED_OFF);
             Choose(DEVICE);
             // While the port is silent it passes for the server and the choice doesn't move the
             // printer. Once it answers with a model, the same choice in the loop does: the first
             // verdict must not be final.
             ASSERT_EQ(GetPort(), SWITCHED_OFF);
             SetAnswer("10.0.0.13", ".1.3.6.1.4.1.52147.43.5.1.1.1.1", "DX 4030");
         },
         u"", DEVICE},
        {"a former driver has chosen it",
         [&] {
             OpenUniversal()->DeletePrinterRegData("UniversalDeviceNote");
             Connect(SILENT);
             // Without the note, a last known port equal to the current one is enough to show that
             // the port is a device.
             SetLastDevice(SILENT);
             host::Settings().user = u"clara";
         },
         u"", DEVICE},
        {"it told its options before print management was in use",
         [&] {
             Connect(SAMPLE_ADDRESS);
             m_bManaged = FALSE;
             host::OnDialog(IDD_SELECTION, [](HWND hwnd) { host::Click(hwnd, IDOK); });
             Check();
             m_bManaged = TRUE;
             // The device falls silent only after it has told its options. The cases below set no
             // other answers, so they run in the same silence.
             UseAnswers([](const auto&...) { return std::optional<std::string>(); });
         },
         u"", DEVICE},
        {"it is the server, and somebody has chosen it as a device",
         [&] {
             OpenUniversal()->DeletePrinterRegData("UniversalDeviceNote");
             // The last known port differs from the current one on purpose, unlike in the case of
             // the former driver. Choosing the address at which the printer already stands must
             // not turn its server into a device.
             SetLastDevice(SAMPLE_ADDRESS);
             host::Settings().user = u"dora";
             Connect(SILENT);
             Choose(SILENT);
         },
         u"", SILENT},
        {"it is the server, and somebody has opened the sheet before print management was in use",
         [&] {
             OpenUniversal()->DeletePrinterRegData("UniversalDeviceNote");
             OpenUniversal()->DeletePrinterRegData(LAST_PORT);
             host::Settings().user = u"carl";
             // With the tool failing, OK in the dialog leaves no proof that options were ever
             // told. That is the difference from the case above where the same OK was enough.
             host::OnStart(u"vact2.exe", [](const host::Started&, const auto&) { return 1u; });
             Connect(SWITCHED_OFF);
             m_bManaged = FALSE;
             host::OnDialog(IDD_SELECTION, [](HWND hwnd) { host::Click(hwnd, IDOK); });
             Check();
             m_bManaged = TRUE;
         },
         u"", SWITCHED_OFF},
    };
    for (const auto& [what, happens, server, port] : cases) {
        // Set before the preparation, because some cases already run checks in there.
        m_server = server;
        happens();
        Choose(DEVICE);
        EXPECT_EQ(GetPort(), port) << what;
    }
}

// A silent server keeps its question waiting for long, and jobs need the printer's lock. What happens to the printer meanwhile counts.
TEST_F(PrintManagement, NobodyWaitsForTheServersAnswer) {
    constexpr char16_t SERVER[] = u"10.0.0.40";
    // Static, because the handler below captures nothing and has to reach it.
    static std::function<void()> s_meanwhile;
    AddNetworkPort(SERVER);
    UseAnswers([](const std::string& host, const std::string&, const std::string&) -> std::optional<std::string> {
        if (host != "10.0.0.40") return "DX 4030";
        // Runs on another thread and is waited for, so the server's answer comes only after the
        // other side has finished. A lock held during the question would show here.
        std::async(std::launch::async, s_meanwhile).get();
        return {};
    });
    const struct {
        const char* what;
        host::Text movedTo, portInDialog;
    } cases[] = {{"jobs", u"", SAMPLE_ADDRESS}, {"an administrator sets the port of a device", u"10.0.0.21", u"10.0.0.21"}};
    AddNetworkPort(u"10.0.0.21");
    for (const auto& [what, movedTo, portInDialog] : cases) {
        int nQuestions = 0;
        s_meanwhile = [&] {
            if (++nQuestions == 1) { EXPECT_EQ(GetPort(), SAMPLE_ADDRESS) << "another program's dialog is open"; }
            EXPECT_TRUE(PrinterLock(UNIVERSAL)) << what;
            if (!movedTo.empty()) Connect(movedTo);
        };
        host::Settings().user = Utf16FromUtf8(what);   // who hasn't asked yet
        Connect(SERVER);
        // Plays another program whose dialog is open: the printer is at the device already when
        // the check begins, with the server as its way back.
        ASSERT_TRUE(MoveToDevice(*OpenUniversal(), SAMPLE_ADDRESS));
        Check();
        // The expectations about the lock run only inside a question, so without one they would
        // pass unseen.
        EXPECT_GT(nQuestions, 0) << what;
        EXPECT_EQ(m_portMeanwhile, portInDialog) << what;
        // In the first case the port goes from the device in the dialog back to the server. In the
        // second the administrator's port is kept both in the dialog and after it.
        EXPECT_EQ(GetPort(), movedTo.empty() ? SERVER : movedTo) << what;
    }
}

// A host that exists but stays silent gets its verdict once. One that was off may still turn out
// to be a device, so the question is repeated at the next check.
TEST_F(PrintManagement, OnlyWhatWasOffIsAskedAgainWhetherItIsTheServer) {
    static int s_nQuestions;
    UseAnswers([](const std::string&, const std::string&, const std::string&) -> std::optional<std::string> {
        ++s_nQuestions;
        return {};
    });
    host::AddPeer({.name = u"server", .addresses = {"10.0.0.40"}});
    AddNetworkPort(u"10.0.0.40");
    for (const host::Text& port : {host::Text(u"10.0.0.40"), host::Text(SWITCHED_OFF)}) {
        Connect(port);
        Check();
        // Only the second check counts; the first may ask in both cases.
        s_nQuestions = 0;
        Check();
        EXPECT_EQ(s_nQuestions > 0, port == SWITCHED_OFF) << Utf8FromUtf16(port);
    }
}

// Lets two real processes open and close the selection at the same time, each with its own memory,
// so only what is stored outside the process can coordinate them.
class TwoPrograms : public PrintManagement {
protected:
    void SetUp() override {
        ASSERT_EQ(pipe(m_pipe.data()), 0);
        m_other = fork();   // while no platform runs: each program has its own, on one root folder
        // The child never returns from here; otherwise it would go on running the tests as a
        // second copy of the parent.
        if (!m_other) RunOther();
        PrintManagement::SetUp();
    }
    void TearDown() override {
        for (const int nEnd : m_pipe) close(nEnd);   // the other one, when it still waits, ends by that
        waitpid(m_other, nullptr, 0);
        PrintManagement::TearDown();
    }
    // Both processes have to see the same printer, so the store must be a file in the common
    // folder.
    std::string GetStoreFile() const override { return m_folder / "store.db"; }

    // Sends the single null byte of the empty literal; its arrival is the signal, not its value.
    void StartOther() const { ASSERT_EQ(write(m_pipe[1], "", 1), 1); }
    // Gives the raw status, which is 0 only for a normal exit with code 0. A failed expectation
    // and a death by signal both give something else.
    int AwaitOther() const {
        int nStatus = -1;
        waitpid(m_other, &nStatus, 0);
        return nStatus;
    }
    void OpenAndCloseOften() const {
        constexpr int TIMES = 20;
        host::OnDialog(IDD_SELECTION, [](HWND hwnd) { host::Click(hwnd, IDCANCEL); });
        for (int nTime = 0; nTime < TIMES; ++nTime) Check();
    }

private:
    [[noreturn]] void RunOther() {
        char chStart;
        // The child must drop its own copy of the writing end. While that was open, read would
        // never report the end of the pipe, and a parent that gives up would wait for the child in
        // vain.
        close(m_pipe[1]);
        if (read(m_pipe[0], &chStart, 1) != 1) _exit(1);
        // Sets up only the platform, the driver and the program. Printer, ports and last device
        // come from the parent, whose SetUp is over before the test sends the start signal.
        HostTest::SetUp();
        DLM_Init();
        LoadDriver();
        BeginProgram();
        OpenAndCloseOften();
        // _exit skips the exit handlers inherited from the parent; the exit code carries the
        // result of the expectations, which the parent can't see otherwise.
        _exit(HasFailure());
    }

    std::array<int, 2> m_pipe{};
    pid_t m_other = -1;
};

TEST_F(TwoPrograms, ThatOpenAndCloseTheDialogLeaveThePrinterToItsServer) {
    StartOther();
    OpenAndCloseOften();
    EXPECT_EQ(AwaitOther(), 0);
    EXPECT_EQ(GetPort(), SERVER_PORT);
}

// For one device and its model, when the universal driver added a printer for it.
TEST_F(UniversalCheck, APrinterOfOneDeviceIsConfiguredOnce) {
    constexpr DWORD ASKED_FOR = 1, DONE = 2;
    WriteNumber(DRIVER_OFF, ASKED_FOR);
    // True only when the check succeeded and the tool was started. Asking for the started programs
    // also clears them for the next call.
    const auto check = [&] { return CUPD(*OpenUniversal(), GetModule()).CheckPrinterAssignment(SheetKind::Device) && WasDeviceAsked(); };
    SetLastDevice(SWITCHED_OFF);
    ASSERT_TRUE(MoveToPort(*OpenUniversal(), SWITCHED_OFF));
    EXPECT_FALSE(check());
    // A device that is off leaves the mark at ASKED_FOR, so the configuration is still due when it
    // can be reached. Only then does the mark become DONE.
    EXPECT_EQ(ReadNumber(DRIVER_OFF), ASKED_FOR);
    ASSERT_TRUE(MoveToPort(*OpenUniversal(), SAMPLE_ADDRESS));
    EXPECT_TRUE(check());
    EXPECT_EQ(ReadNumber(DRIVER_OFF), DONE);
    EXPECT_FALSE(check());
    // This kind of sheet otherwise asks for the device, but a printer made for one device must not
    // offer another.
    EXPECT_EQ(m_nSelections, 0);

    WriteNumber(CONFIGURED, FALSE);
    // With the tool failing and nothing noted as configured, each check has to try again, although
    // the mark already says DONE.
    host::OnStart(u"vact2.exe", [](const host::Started&, const auto&) { return 1u; });
    for (int nTime = 0; nTime < 2; ++nTime) EXPECT_TRUE(check()) << "its device may only have been off";
}

// A tool that succeeds leaves no message and stores 1. One that fails leads to the message and
// leaves 0, so that the next check asks the device again.
TEST_F(UniversalCheck, TellsWhenTheDeviceKeepsItsOptionsToItself) {
    AnswerSelection(IDOK);
    const auto checkAndRead = [&] {
        EXPECT_TRUE(CUPD(*OpenUniversal(), GetModule()).CheckPrinterAssignment(SheetKind::Document));
        std::string told;
        for (const host::Message& message : host::TakeMessages())   // beside those that ask for patience
            if (message.caption == u"Velmora Drun Universal") told += Utf8FromUtf16(message.text);
        return told;
    };
    EXPECT_EQ(checkAndRead(), "");
    EXPECT_EQ(ReadNumber(CONFIGURED), 1u);

    WriteNumber(CONFIGURED, 0);
    host::OnStart(u"vact2.exe", [](const host::Started&, const auto&) { return 1u; });
    EXPECT_EQ(checkAndRead(), "The printer didn't report its options. Check that it is switched on, or set them yourself.");
    EXPECT_EQ(ReadNumber(CONFIGURED), 0u);
}

// ---- the status dialog -----------------------------------------------------------------------------------------------------------------

class StatusDialog : public UniversalPrinter {
protected:
    // Returns when the script has run.
    void Show(WORD wDialog, std::function<void(HWND)> script) {
        std::latch done(1);
        host::OnDialog(wDialog, [&](HWND hwnd) {
            // Once the script has run, a further call must neither repeat it nor count the latch
            // down below zero.
            if (done.try_wait()) return;
            script(hwnd);
            done.count_down();
        });
        // Declared after the latch, so it is destroyed first and its dialog can't outlive what the
        // handler refers to.
        CUPDStatusDlg status(GetPrinter(), GetModule());
        status.Open();
        // Open doesn't wait for the dialog, so without this the object would be gone before the
        // script had finished.
        done.wait();
    }
};

TEST_F(StatusDialog, BlinksUntilItIsClosed) {
    constexpr WPARAM BLINKING = 4097;
    std::vector<host::Text> texts;
    Show(IDD_ASKING, [&](HWND hwnd) {
        for (int i = 0; i < 3; ++i) {
            texts.push_back(host::Read(hwnd, IDC_ASKING));
            // Sends the timer's message directly, so the test needn't wait for the real timer:
            // each one switches the text from shown to empty or back.
            SendMessageW(hwnd, WM_TIMER, BLINKING, 0);
        }
        host::Press(hwnd, VK_ESCAPE);
    });
    // Compared with the first text itself, so the wording may change. That alone would also accept
    // a text that is always empty, which the next line rules out.
    EXPECT_EQ(texts, (std::vector<host::Text>{texts[0], u"", texts[0]}));
    EXPECT_FALSE(texts[0].empty());
}

TEST_F(StatusDialog, GoesWithItsObjectAtAnyMoment) {
    host::OnDialog(IDD_ASKING, [](HWND) {});
    for (int i = 0; i < 50; ++i) {
        CUPDStatusDlg status(GetPrinter(), GetModule());
        status.Open();
        // The pause grows from 0 to 9 milliseconds, five rounds each, so the object is destroyed
        // at different stages of the dialog's start.
        Sleep(i / 5);
    }
    // When no thread can be created, Open must still return, and the destructor must not wait for
    // a dialog that never came.
    host::Fail("CreateThread", ERROR_NOT_ENOUGH_MEMORY);
    CUPDStatusDlg(GetPrinter(), GetModule()).Open();
    EXPECT_TRUE(host::Unanswered().empty());
}

}   // namespace
