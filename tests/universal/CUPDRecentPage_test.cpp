// The devices that a universal printer was set to.
#include <condition_variable>
#include <mutex>
#include "common/SpoolerPorts.h"
#include "common/TextConvert.h"
#include "host/SelectionPages.h"
#include "plugin/DeviceObjects.h"
#include "printerdata/PortAddress.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPDSelectDlg.h"
#include "universal/search/DeviceList.h"
#include "universal/search/FavouritePrinters.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

// How many devices are asked for their status at the same time.
std::mutex g_asked;
// Woken at each request for a status, so that those already waiting count again.
std::condition_variable g_another;
// Both are set by the test before the dialog opens. While devices are being asked, g_nAsked is
// changed only under the lock.
int g_nAsked, g_nExpected;

// Answers every device alike: the first object is shown as the host name, the second as the
// status, where "3" is shown as Ready. Anything else gets an empty answer.
std::optional<std::string> Answer(const std::string&, const std::string& objectId, const std::string&) {
    if (objectId == ".1.3.6.1.2.1.1.5.0") return "alpha";
    if (objectId != ".1.3.6.1.2.1.25.3.5.1.1.1") return "";
    std::unique_lock lock(g_asked);
    ++g_nAsked;
    g_another.notify_all();
    // Holds each status request back until the expected number has come in; waiting frees the
    // lock, so the others can get in. With two expected, the first counts 1 and waits, the second
    // counts 2, and both answer "3". If the devices were asked one after the other, the first
    // would wait its 20 seconds in vain and answer nothing.
    const bool bTogether = g_another.wait_for(lock, std::chrono::seconds(20), [] { return g_nAsked >= g_nExpected; });
    return bTogether ? "3" : "";
}

class RecentPage : public UniversalPrinter {
protected:
    // Runs after each test, also after one that an ASSERT has ended early.
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    // Add puts the newest device first, so the stored order is the reverse of the arguments: after
    // {13, 12, 11} the one ending in 12 has index 1 and the one in 13 index 2. A failed ASSERT
    // leaves only this helper, not the test that called it.
    void Remember(std::initializer_list<const WCHAR*> addresses) {   // the latest one last
        DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
        for (const WCHAR* szAddress : addresses) recent.Add({.address = szAddress, .model = u"DX 2540c", .port = szAddress});
        ASSERT_TRUE(recent.Save(GetPrinter()));
    }
    // Reads the stored list, the newest device first, and not what the page shows.
    std::vector<host::Text> GetRecent() {
        std::vector<host::Text> addresses;
        const DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
        for (const NetworkDevice& device : recent.Get()) addresses.push_back(device.address);
        return addresses;
    }
    // Opens the dialog on the page of recent devices, lets the test use it and then presses the
    // button. The result is true for OK, even if the printer couldn't be set, and false for
    // Cancel. The handler gets its own copies of the button and the function, so it doesn't depend
    // on this call's arguments.
    bool Choose(int nButton, std::function<void(HWND hwndDialog, HWND hwndPage)> use) {
        host::OnDialog(IDD_SELECTION, [=](HWND hwnd) {
            use(hwnd, OpenPage(hwnd, SelectionRow::Recent));
            host::Click(hwnd, nButton);
        });
        DeviceContact contact(GetPrinter());
        return CUPDSelectDlg(GetPrinter(), GetModule(), contact).Choose();
    }
    static void ChooseRow(HWND hwndPage, int nRow) { host::Choose(GetDlgItem(hwndPage, IDC_RECENT_PRINTERS), nRow); }
    // The last row is the device that was added first. The list mustn't be empty, or the row would
    // be -1.
    static void ChooseLast(HWND hwndPage) {
        ChooseRow(hwndPage, static_cast<int>(SendDlgItemMessageW(hwndPage, IDC_RECENT_PRINTERS, CB_GETCOUNT, 0, 0)) - 1);
    }
    void Connect(const host::Text& port) { ASSERT_TRUE(MoveToPort(GetPrinter(), port)); }   // as an administrator does
    static std::vector<host::Text> TakeMessages() {
        std::vector<host::Text> texts;
        for (const host::Message& message : host::TakeMessages()) texts.push_back(message.text);
        return texts;
    }
    host::Text GetPort() { return GetPortName(GetPrinter().GetPrinterHandle()); }
};

TEST_F(RecentPage, AsksAllDevicesAtOnce) {
    UseAnswers(Answer);
    Remember({u"10.0.0.13", u"10.0.0.12", u"10.0.0.11"});
    // The counters are global, so the count starts anew before the dialog opens.
    g_nAsked = 0;
    g_nExpected = 2;   // the third doesn't even answer an echo request
    EXPECT_FALSE(Choose(IDCANCEL, [](HWND, HWND hwnd) {
        // Opening the page asks nobody; the status comes only with the update.
        EXPECT_EQ(host::Read(hwnd, IDC_STATUS), u"Status: Unknown");
        host::Choose(GetDlgItem(hwnd, IDC_RECENT_PRINTERS), 1);
        host::Click(hwnd, IDC_RECENT_UPDATE);
        EXPECT_EQ(host::Read(hwnd, IDC_PORT_OR_ADDRESS), u"Port: 10.0.0.12");
        EXPECT_EQ(host::Read(hwnd, IDC_HOST_NAME), u"Host name: alpha");
        EXPECT_EQ(host::Read(hwnd, IDC_STATUS), u"Status: Ready");
        // One update has asked all devices, so this one's result is there without another click.
        // It gave no answer, hence the empty type.
        host::Choose(GetDlgItem(hwnd, IDC_RECENT_PRINTERS), 2);
        EXPECT_EQ(host::Read(hwnd, IDC_STATUS), u"Status: No answer");
        EXPECT_EQ(host::Read(hwnd, IDC_TYPE), u"Type: ");
    }));
    // The update has stored the answers although the dialog was cancelled.
    const DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
    EXPECT_EQ(recent.Get()[1].hostName, u"alpha");
    // Follows from empty answers: Answer knows nothing about duplex units or colours.
    EXPECT_EQ(recent.Get()[1].type, u"Single-sided / Black and white");
}

TEST_F(RecentPage, TellsTheStatusOfADeviceThatLosesAnotherAnswer) {
    UseAnswers([](const std::string&, const std::string& objectId, const std::string&) -> std::optional<std::string> {
        // No value at all means that no answer comes, unlike the empty text below, which is one.
        // The loss must not spoil the status that the same device does tell.
        if (objectId == OID_LOCATION) return {};
        return objectId == OID_STATUS ? "3" : "";
    });
    Remember({u"10.0.0.11"});
    EXPECT_FALSE(Choose(IDCANCEL, [](HWND, HWND hwnd) {
        host::Click(hwnd, IDC_RECENT_UPDATE);
        EXPECT_EQ(host::Read(hwnd, IDC_STATUS), u"Status: Ready");
    }));
}

TEST_F(RecentPage, AnUpdateKeepsWhatOthersHaveAddedMeanwhile) {
    host::Settings().timeScale = 0.01;
    Remember({u"10.0.0.21"});
    EXPECT_FALSE(Choose(IDCANCEL, [&](HWND, HWND hwnd) {
        // Stored while the page is open. The update has to put the new host name into the list as
        // it is by then; writing back the page's own list would drop 10.0.0.22.
        Remember({u"10.0.0.22"});
        ChooseLast(hwnd);
        host::Click(hwnd, IDC_RECENT_UPDATE);
        EXPECT_EQ(host::Read(hwnd, IDC_HOST_NAME), u"Host name: dx-2540c");
    }));
    EXPECT_EQ(GetRecent(), (std::vector<host::Text>{u"10.0.0.22", u"10.0.0.21"}));
    EXPECT_EQ(DeviceList::Load(GetPrinter(), RECENT_DEVICES).Get()[1].hostName, u"dx-2540c");
}

TEST_F(RecentPage, SetsThePrinterToTheChosenDevice) {
    Remember({u"10.0.0.8", u"10.0.0.7"});
    const auto chooseLast = [](HWND, HWND hwnd) { ChooseLast(hwnd); };
    EXPECT_FALSE(Choose(IDCANCEL, chooseLast));
    EXPECT_EQ(GetPort(), SAMPLE_ADDRESS);

    // Two calls of SetPrinterW are refused. The user has already been told about the new port, so
    // a second message follows, and neither the port nor the order of the list may change.
    host::Fail("SetPrinterW", ERROR_ACCESS_DENIED, 0, 2);
    EXPECT_TRUE(Choose(IDOK, chooseLast));
    EXPECT_EQ(TakeMessages(), (std::vector<host::Text>{u"The printer will use the port of the device that you have chosen.",
                                                       u"The printer couldn't be set to this device. It still prints to the former one."}));
    EXPECT_EQ(GetPort(), SAMPLE_ADDRESS);
    EXPECT_EQ(GetRecent(), (std::vector<host::Text>{u"10.0.0.7", u"10.0.0.8"}));
    host::Fail("SetPrinterW", 0, 0, 0);

    // Now it succeeds: the only message is the announcement, and the chosen device moves to the
    // front of the list.
    EXPECT_TRUE(Choose(IDOK, chooseLast));
    EXPECT_EQ(TakeMessages().size(), 1u);
    EXPECT_EQ(GetPort(), u"10.0.0.8");
    EXPECT_EQ(GetRecent(), (std::vector<host::Text>{u"10.0.0.8", u"10.0.0.7"}));
    // The page starts with the device that the printer is set to, so OK without a choice sets
    // nothing and says nothing.
    EXPECT_TRUE(Choose(IDOK, [](HWND, HWND) {}));
    EXPECT_EQ(TakeMessages(), std::vector<host::Text>());   // nothing changes
}

// An administrator has set it to another port since, on the system's own pages.
TEST_F(RecentPage, OKLeavesThePrinterWhereItPrints) {
    host::Settings().timeScale = 0.01;
    Remember({u"10.0.0.21", u"10.0.0.22"});
    GetPrinter().SetUniversalLastKnownPrinterName("DX 4030");
    GetPrinter().SetUniversalLastKnownPrinterPort("10.0.0.22");
    host::AddPort({.name = u"Office", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.22"});
    host::AddPort({.name = u"USB001", .monitor = u"USB Monitor", .description = u"Virtual printer port for USB"});
    for (const WCHAR* address : {u"10.0.0.21", u"10.0.0.13", u"10.0.0.12"}) AddNetworkPort(address);
    // A port that leads to a remembered device is shown by that device's name, even one called
    // Office, which leads to 10.0.0.22. The others aren't in the list and are shown by their port.
    const std::pair<host::Text, host::Text> cases[] = {
        // port, name in the list
        {u"10.0.0.21", u"Velmora Drun  DX 2540c QZ"}, {u"10.0.0.12", u"10.0.0.12"}, {u"10.0.0.13", u"10.0.0.13"},
        {u"Office", u"Velmora Drun  DX 2540c QZ"},    {u"USB001", u"USB001"},
    };
    for (const auto& [port, name] : cases) {
        Connect(port);
        EXPECT_TRUE(Choose(IDOK, [&, name = name](HWND, HWND hwnd) { EXPECT_EQ(host::Read(hwnd, IDC_RECENT_PRINTERS), name); }));
        EXPECT_EQ(GetPort(), port);
        EXPECT_EQ(TakeMessages(), std::vector<host::Text>());
        // OK changes no port here, but it brings the last known one up to date.
        EXPECT_EQ(GetPrinter().ReadPrinterValue("UniversalLastKnownPrinterPort").GetText(), port);
    }
}

// Until the device is asked, only its port is known.
TEST_F(RecentPage, ADeviceThatAnAdministratorHasSetIsCalledAfterItsModel) {
    Remember({u"10.0.0.8"});
    constexpr char16_t PORT[] = u"10.0.0.21", NAME[] = u"Velmora Drun DX 2540c QZ";
    AddNetworkPort(PORT);
    Connect(PORT);
    host::Text proposed;
    // Only notes the proposed name and cancels, so saving makes no printer.
    host::OnDialog(IDD_SETUP, [&](HWND hwnd) {
        proposed = host::Read(hwnd, IDC_PROPOSED_NAME);
        host::Click(hwnd, IDCANCEL);
    });
    // Each of the three buttons has to ask the device first, as the port alone gives no name. The
    // list shows the bare port again in each round, so a cancelled dialog doesn't keep the answer.
    for (const int nButton : {IDC_RECENT_UPDATE, IDC_RECENT_SAVE, IDC_RECENT_ADD}) {
        EXPECT_FALSE(Choose(IDCANCEL, [=](HWND, HWND hwnd) {
            EXPECT_EQ(host::Read(hwnd, IDC_RECENT_PRINTERS), PORT);
            host::Click(hwnd, nButton);
            EXPECT_EQ(host::Read(hwnd, IDC_RECENT_PRINTERS), u"Velmora Drun  DX 2540c QZ");
            EXPECT_EQ(host::Read(hwnd, IDC_MODEL), u"Model: DX 2540c");
        }));
    }
    EXPECT_EQ(proposed, u"Name: " + host::Text(NAME));
    FavouritePrinters favourites(GetPrinter());
    ASSERT_TRUE(favourites.Load());
    // The list shows two spaces within the name; as the name of a favourite or a printer it has
    // one.
    EXPECT_EQ(favourites.printers.at(0).name, NAME);
}

// Whoever was there before, also at the same address.
TEST_F(RecentPage, TheChosenDeviceIsStillToBeConfigured) {
    Remember({u"10.0.0.8"});
    CPrinterData& printer = GetPrinter();
    const auto chooseIt = [](HWND, HWND hwnd) { ChooseLast(hwnd); };
    // TRUE says that the device has been configured. It may be reset only together with a
    // successful change, so it has to survive the refused one.
    printer.SetUniversalDeviceConfigOnce(TRUE);
    host::Fail("SetPrinterW", ERROR_ACCESS_DENIED, 0, 2);
    EXPECT_TRUE(Choose(IDOK, chooseIt));
    EXPECT_TRUE(printer.GetUniversalDeviceConfigOnce()) << "it keeps its former device";
    host::Fail("SetPrinterW", 0, 0, 0);
    // The first round moves the printer to 10.0.0.8. In the second it is there already, and yet
    // choosing the device resets the flag.
    for (const char* what : {"a new port", "the same port"}) {
        printer.SetUniversalDeviceConfigOnce(TRUE);
        EXPECT_TRUE(Choose(IDOK, chooseIt));
        EXPECT_FALSE(printer.GetUniversalDeviceConfigOnce()) << what;
        EXPECT_EQ(printer.ReadPrinterValue("UniversalLastKnownPrinterPort").GetText(), u"10.0.0.8") << what;
    }
}

// Where its name or its port leads comes before the address that was noted beside it: somebody else may have that now.
TEST_F(RecentPage, ADeviceThatHasMovedIsFoundWhereItIs) {
    host::Settings().timeScale = 0.01;
    // FORMER is the address noted in the list, where nobody answers now; NOW is where the name
    // "moved" leads.
    constexpr char16_t FORMER[] = u"10.0.0.13", NOW[] = u"10.0.0.21";
    host::AddPeer({.name = u"moved", .addresses = {"10.0.0.21"}});
    host::AddPeer({.name = u"reception", .addresses = {"10.0.0.50"}});   // somebody's computer
    const struct {
        const char* what;
        host::Text hostName, port, portAddress;   // the latter: where it leads; empty: there is no such port
        host::Text newPort, host;
        bool bMoves;
    } cases[] = {
        {"its port was deleted", u"moved", u"moved", u"", u"moved", u"moved", true},
        {"its port kept the address", u"moved", u"moved", FORMER, u"moved_1", u"moved", true},
        {"it is kept by address", u"moved", FORMER, u"", FORMER, FORMER, false},
        {"its port had a name of its own", u"moved", u"reception", u"", u"reception", FORMER, false},
        {"its port leads elsewhere now", u"moved", u"Office", NOW, u"Office", NOW, true},
        {"so does one that is called after the former address", u"moved", u"IP_10.0.0.13", NOW, u"IP_10.0.0.13", NOW, true},
        {"nobody knows its name any more", u"gone", u"gone", NOW, u"gone", NOW, true},
        {"its port was given to another device", u"sample-mono", u"sample-mono", NOW, u"sample-mono", NOW, true},
        {"its port has letters of its own", u"moved", u"\u041E\u0444\u0438\u0441", NOW, u"\u041E\u0444\u0438\u0441", NOW, true},
    };
    for (const auto& [what, hostName, port, portAddress, newPort, host, bMoves] : cases) {
        const bool bOwnPort = !portAddress.empty();
        if (bOwnPort)
            host::AddPort(
                {.name = port, .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = portAddress});
        // The port must exist before the printer can be connected to it. If there is none, the
        // printer goes back to its usual one, so the cases don't influence each other here.
        Connect(bOwnPort ? port : SAMPLE_ADDRESS);
        // The printer's own device comes first in the list. If the remembered one isn't at its
        // port, it follows in row 1.
        const auto choose = [=](HWND hwnd) { ChooseRow(hwnd, bOwnPort ? 0 : 1); };
        const auto remember = [&, hostName = hostName, port = port] {
            DeviceList::Change(GetPrinter(), RECENT_DEVICES, [&](DeviceList& recent) {
                recent.Add({.address = FORMER, .hostName = hostName, .model = u"DX 2540c", .port = port});
            });
        };
        remember();
        EXPECT_TRUE(Choose(IDOK, [&](HWND, HWND hwnd) { choose(hwnd); }));
        EXPECT_EQ(GetPort(), newPort) << what;
        EXPECT_EQ(FindDeviceHost(GetPrinter(), newPort), host) << what;
        // The list takes over the new address only if the device was found there; otherwise the
        // noted one stays.
        EXPECT_EQ(GetRecent().at(0), bMoves ? NOW : FORMER) << what;
        EXPECT_EQ(GetPrinter().ReadPrinterValue("UniversalLastKnownPrinterPort").GetText(), newPort) << what;

        // OK has rewritten the entry with the port and address that it found. The former notes are
        // put back, so the update has to find the device by itself.
        remember();
        EXPECT_FALSE(Choose(IDCANCEL, [&, bMoves = bMoves, what = what](HWND, HWND hwnd) {
            host::Click(hwnd, IDC_RECENT_UPDATE);
            EXPECT_EQ(host::Read(hwnd, IDC_STATUS), bMoves ? u"Status: Ready" : u"Status: No answer") << what;
        }));
    }
}

TEST_F(RecentPage, StartsWithTheLastKnownPrinterUntilItIsCleared) {
    GetPrinter().SetUniversalLastKnownPrinterName("Velmora Drun Universal (2)");   // the driver's name tells no model
    GetPrinter().SetUniversalLastKnownPrinterPort("IP_10.0.0.7");
    AddNetworkPort(u"IP_10.0.0.7");
    Connect(u"IP_10.0.0.7");
    EXPECT_FALSE(Choose(IDCANCEL, [](HWND hwndDialog, HWND hwnd) {
        // Nothing is remembered, so the only row comes from the last known printer; its name tells
        // no model and the port stands in for it.
        EXPECT_EQ(host::Read(hwnd, IDC_RECENT_PRINTERS), u"IP_10.0.0.7");
        EXPECT_EQ(host::Read(hwnd, IDC_MODEL), u"Model: ");
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(hwndDialog, IDOK)));
        host::Click(hwnd, IDC_RECENT_CLEAR);
        // Clearing disables the button that was just pressed, and OK too. A disabled control can't
        // take keys, so the focus goes to Cancel.
        EXPECT_EQ(GetFocus(), GetDlgItem(hwndDialog, IDCANCEL));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(hwndDialog, IDOK)));
        for (const int nControl : {IDC_RECENT_PRINTERS, IDC_RECENT_SAVE, IDC_RECENT_ADD, IDC_RECENT_CLEAR, IDC_RECENT_UPDATE})
            EXPECT_FALSE(IsWindowEnabled(GetDlgItem(hwnd, nControl))) << nControl;
        EXPECT_EQ(host::Read(hwnd, IDC_PORT_OR_ADDRESS), u"");
    }));
    EXPECT_EQ(GetRecent(), std::vector<host::Text>());
    // The last known port is deleted as well, or the next dialog would start with the cleared
    // printer again.
    EXPECT_EQ(ReadValue("UniversalLastKnownPrinterPort", "Sample Universal"), host::Bytes());
}

// Beside the list lies the former one, which counts until it is written whole.
TEST_F(RecentPage, ClearsAListThatSomebodyHasNotWrittenToItsEnd) {
    Remember({u"10.0.0.8"});
    constexpr int FORMER_VALUES = 4, ONE_VALUE = 1;
    // Changing the list first copies the former one, four values, and then writes the new one.
    // Five calls pass and the sixth fails, so the new list breaks off after its first value and
    // the former one still counts.
    host::Fail("SetPrinterDataW", ERROR_DISK_FULL, FORMER_VALUES + ONE_VALUE, 100);
    EXPECT_FALSE(DeviceList::Change(GetPrinter(), RECENT_DEVICES, [](DeviceList& recent) { recent.Add({.address = u"10.0.0.7"}); }));
    host::Fail("SetPrinterDataW", 0, 0, 0);
    EXPECT_EQ(GetRecent(), std::vector<host::Text>{u"10.0.0.8"});
    EXPECT_FALSE(Choose(IDCANCEL, [](HWND, HWND hwnd) { host::Click(hwnd, IDC_RECENT_CLEAR); }));
    EXPECT_EQ(GetRecent(), std::vector<host::Text>());
}

TEST_F(RecentPage, AsksTheLastKnownPrinterWhereverItsPortLeads) {
    host::AddPort(
        {.name = u"Reception", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.21"});
    host::AddPort({.name = u"http://10.0.0.21:631/queue", .monitor = u"Internet Port", .description = u"Internet Port"});
    // Neither port is called by a bare address. For the first, the port's settings tell where it
    // leads; the second belongs to another monitor and only its name contains the address.
    for (const char* szPort : {"Reception", "http://10.0.0.21:631/queue"}) {
        Connect(WidenName(szPort));
        GetPrinter().SetUniversalLastKnownPrinterName("DX 2540c");
        GetPrinter().SetUniversalLastKnownPrinterPort(szPort);
        Choose(IDCANCEL, [&](HWND, HWND hwnd) {
            host::Click(hwnd, IDC_RECENT_UPDATE);
            EXPECT_EQ(host::Read(hwnd, IDC_STATUS), u"Status: Ready") << szPort;
            // Forgets the device, so the second round can't get its status from what the first has
            // stored.
            host::Click(hwnd, IDC_RECENT_CLEAR);
        });
    }
}

TEST_F(RecentPage, SavesADeviceWhereItIsNow) {
    host::AddPeer({.name = u"moved", .addresses = {"10.0.0.21"}});
    host::AddPeer({.name = u"reception", .addresses = {"10.0.0.50"}});   // somebody's computer
    host::AddPort(
        {.name = u"reception", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.21"});
    host::OnDialog(IDD_SETUP, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    for (const auto& [szPort, szHost, szPrinter] :
         {std::tuple{u"moved", u"moved", u"Velmora Drun DX 2540c QZ"}, {u"reception", u"10.0.0.21", u"Velmora Drun DX 2540c QZ (2)"}}) {
        DeviceList::Change(GetPrinter(), RECENT_DEVICES, [&, szPort = szPort](DeviceList& recent) {
            recent.Add({.address = u"10.0.0.13", .hostName = u"moved", .model = u"DX 2540c", .port = szPort});
        });
        EXPECT_FALSE(Choose(IDCANCEL, [](HWND, HWND hwnd) {
            // Row 0 is the device that the printer itself is at.
            ChooseRow(hwnd, 1);
            host::Click(hwnd, IDC_RECENT_SAVE);
        }));
        EXPECT_EQ(GetPortName(OpenPrinterByName(szPrinter).get()), szPort);
        EXPECT_EQ(FindDeviceHost(GetPrinter(), szPort), szHost);
    }
}

TEST_F(RecentPage, SavesTheChosenDevice) {
    Remember({u"10.0.0.7"});
    host::OnDialog(834, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    EXPECT_FALSE(Choose(IDCANCEL, [](HWND, HWND hwnd) {
        ChooseLast(hwnd);
        // Saving makes another printer at the chosen device's port, and adding makes a favourite.
        // Both survive Cancel, and the printer that the dialog was opened for stays at its own
        // port.
        host::Click(hwnd, IDC_RECENT_SAVE);
        host::Click(hwnd, IDC_RECENT_ADD);
    }));
    EXPECT_EQ(GetPortName(OpenPrinterByName(u"Velmora Drun DX 2540c QZ").get()), u"10.0.0.7");
    EXPECT_EQ(GetPort(), SAMPLE_ADDRESS);
    FavouritePrinters favourites(GetPrinter());
    ASSERT_TRUE(favourites.Load());
    ASSERT_EQ(favourites.printers.size(), 1u);
    // The new printer already bears this name, but favourites are only compared with each other,
    // so no number is added.
    EXPECT_EQ(favourites.printers[0].name, u"Velmora Drun DX 2540c QZ");
}

}   // namespace
