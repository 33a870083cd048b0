// An office in the course of its days: whatever happens, jobs go where somebody has last sent them.
#include <algorithm>
#include <array>
#include <map>
#include <random>
#include "common/Reachability.h"
#include "common/SpoolerPorts.h"
#include "host/ConfigurationTool.h"
#include "host/SelectionPages.h"
#include "platform/controls.h"
#include "printerdata/PortAddress.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPD.h"
#include "universal/search/DeviceList.h"

namespace {

using host::Text;

struct OfficeDevice {
    Text name;
    std::string model;   // as it answers by SNMP; empty: it doesn't
    int nAddress;        // the last part
    bool bEchoes;        // no firewall drops echo requests to it
    bool bOn = true;

    // Either kind of answer is enough: dx-4030 drops echo requests but answers by SNMP, while mute
    // has no SNMP and answers echoes.
    bool IsReached() const { return bOn && (bEchoes || !model.empty()); }
};

// Plays random events from a seed and keeps its own record, m_ports, of where each printer should
// print. Every event changes both the simulated world and that record, and CheckJobs compares the
// two.
class Office : public UniversalPrinter, public testing::WithParamInterface<unsigned> {
protected:
    static constexpr char16_t HUB[] = u"10.0.1.99", HUB_PORT[] = u"Print hub", SHARED_PORT[] = u"Office";
    static constexpr int ADDRESSES = 12;

    void SetUp() override {
        UniversalPrinter::SetUp();
        host::Settings().timeScale = 0.0001;
        Put(DRIVER_FOLDER + Text(u"vact2.exe"), "program");
        PlayConfigurationTool();
        host::AddPort({.name = HUB_PORT, .monitor = u"Print hub", .description = u"VELMORA Tern Print Hub Port"});
        host::OnDialog(IDD_ASKING, [](HWND) {});
        host::OnDialog(IDD_SETUP, [this](HWND hwnd) {
            // The size of the literal includes its terminator: 6 skips the five characters of
            // "Name:" and the space behind them.
            m_added = host::Read(hwnd, IDC_PROPOSED_NAME).substr(std::size(u"Name:"));
            host::Click(hwnd, IDOK);
        });
        ConnectDevices();
        for (const OfficeDevice& device : m_devices) {
            const Text address = GetAddress(device);
            // Devices at odd addresses are remembered by name and those at even ones by address,
            // so that the recent devices hold both kinds of port.
            const bool bByName = device.nAddress % 2;
            DeviceList::Change(*OpenUniversal(), RECENT_DEVICES, [&](DeviceList& recent) {
                recent.Add({.address = address,
                            .hostName = bByName ? device.name : u"",
                            .model = device.model.empty() ? device.name : Utf16FromUtf8(device.model),
                            .port = bByName ? device.name : address});
            });
        }
        // Also makes the first entry of m_ports, without which PickPrinter could have nothing to
        // choose from.
        SendTo(UNIVERSAL, GetAddress(m_devices[0]));
    }
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<Text>());
        UniversalPrinter::TearDown();
    }

    // A number from 0 to nChoices - 1; nChoices must not be 0. It is taken straight from the
    // generator, whose sequence the C++ standard fixes, so a seed tells the same story everywhere.
    int Pick(SIZE_T nChoices) { return static_cast<int>(m_random() % nChoices); }

    // ---- devices ----
    static Text GetAddress(const OfficeDevice& device) { return u"10.0.1." + Utf16FromUtf8(std::to_string(device.nAddress)); }
    void ConnectDevices() const {
        // Everything is built anew from m_devices, so this has to run after each change to them. A
        // device that is off keeps its name and address but answers neither echo nor SNMP.
        host::RemovePeers();
        host::AddPeer({.name = u"hub", .addresses = {Utf8FromUtf16(HUB)}});
        std::string answers;
        for (const OfficeDevice& device : m_devices) {
            const std::string address = Utf8FromUtf16(GetAddress(device));
            host::AddPeer({.name = device.name, .addresses = {address}, .answersEcho = device.bOn && device.bEchoes});
            if (!device.bOn || device.model.empty()) continue;
            for (const char* szObject : {".1.3.6.1.2.1.25.3.2.1.3.1", ".1.3.6.1.4.1.52147.43.5.1.1.1.1"})
                answers += address + ' ' + szObject + ' ' + device.model + '\n';
        }
        Put(DRIVER_FOLDER + Text(u"QvDiscover.txt"), answers);
    }
    std::string MoveDevice() {
        OfficeDevice& device = m_devices[Pick(m_devices.size())];
        const int nAddress = Pick(ADDRESSES);
        // Two devices never share an address: if the new one is taken, the device stays where it
        // is. Addresses run from 0 to 11, well away from the hub's 99.
        if (std::ranges::find(m_devices, nAddress, &OfficeDevice::nAddress) == m_devices.end()) device.nAddress = nAddress;
        ConnectDevices();
        return Utf8FromUtf16(device.name + u" is at " + GetAddress(device));
    }
    std::string SwitchDevice() {
        OfficeDevice& device = m_devices[Pick(m_devices.size())];
        device.bOn = !device.bOn;
        ConnectDevices();
        return Utf8FromUtf16(device.name) + (device.bOn ? " comes" : " goes");
    }

    // ---- administrators ----
    void SendTo(const Text& printer, const Text& port) {
        host::AddQueue({.name = printer, .driver = u"Velmora Drun Universal", .port = port, .server = u""});
        m_ports[printer] = port;
    }
    // Two times in three the universal printer; otherwise any printer on record, which may be that
    // one again.
    Text PickPrinter() { return Pick(3) ? Text(UNIVERSAL) : std::next(m_ports.begin(), Pick(m_ports.size()))->first; }
    std::string SetPort() {
        const OfficeDevice& device = m_devices[Pick(m_devices.size())];
        const Text address = GetAddress(device), printer = PickPrinter();
        const std::array ports{address, device.name, Text(SHARED_PORT), Text(HUB), Text(HUB_PORT)};
        const Text port = ports[Pick(ports.size())];
        // The shared port is one port for all printers that use it. Moving it moves them all, so
        // its address is kept once and not for each printer.
        if (port == SHARED_PORT) m_sharedAddress = address;
        // The hub's own port exists since SetUp and belongs to another monitor, so it isn't made
        // here.
        if (port != HUB_PORT)
            host::AddPort({.name = port,
                           .monitor = u"Standard TCP/IP Port",
                           .description = u"Standard TCP/IP Port",
                           .address = port == SHARED_PORT ? address : port});
        SendTo(printer, port);
        return Utf8FromUtf16(u"an administrator sets " + printer + u" to " + port + (port == SHARED_PORT ? u" at " + address : u""));
    }
    std::string SwitchPrintManagement() {
        // Only turns the switch. Open writes the state into a printer's settings when somebody
        // next opens that printer.
        m_bManaged = !m_bManaged;
        return m_bManaged ? "print management begins" : "print management ends";
    }

    // ---- people ----
    void Open(const Text& printer, std::function<void(HWND)> script) const {
        host::OnDialog(IDD_SELECTION, std::move(script));
        const PrinterData pPrinter = OpenUniversal(printer.c_str());
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        SetPrintManagement(setup, m_bManaged, HUB);
        setup.StateFlags.bDefaultSetup = TRUE;
        CUPD(*pPrinter, GetModule()).CheckPrinterAssignment(SheetKind::Device);
    }
    Text ChooseDevice(HWND hwndPage) {   // answers its port
        const HWND hwndList = GetDlgItem(hwndPage, IDC_RECENT_PRINTERS);
        // The list must not be empty, or Pick would divide by zero; SetUp has put all five devices
        // into it.
        host::Choose(hwndList, Pick(static_cast<SIZE_T>(SendMessageW(hwndList, CB_GETCOUNT, 0, 0))));
        return host::Read(hwndPage, IDC_PORT_OR_ADDRESS).substr(std::size(u"Port:"));
    }
    // While print management is on, a printer at the hub stays there, whichever device is chosen
    // or typed.
    bool IsBehindHub(const Text& printer) { return m_bManaged && (m_ports[printer] == HUB || m_ports[printer] == HUB_PORT); }
    std::string UsePrinter() {
        enum Deed { OK, CANCEL, SAVE };
        constexpr const char* DEEDS[] = {"OK", "Cancel", "Save"};
        const Deed deed = static_cast<Deed>(Pick(std::size(DEEDS)));
        const Text printer = PickPrinter();
        host::Settings().user = Pick(2) ? u"anna" : u"bert";
        const bool bChooses = Pick(3);   // or takes what the dialog begins with: the printer's own device
        Text port = m_ports[printer];
        // A name left from an earlier event would otherwise be recorded again below, although no
        // printer was added this time.
        m_added.clear();
        Open(printer, [&](HWND hwnd) {
            const HWND hwndPage = OpenPage(hwnd, SelectionRow::Recent);
            const Text chosen = bChooses ? ChooseDevice(hwndPage) : port;
            // The script runs while Open does, so port has its final value when the record is
            // updated. Behind the hub the choice is ignored and the printer's own port stays.
            if (!IsBehindHub(printer)) port = chosen;
            // Saving makes a further printer for the chosen device, and the dialog is then
            // cancelled: the new printer gets the port, the opened one keeps its own.
            if (deed == SAVE) host::Click(hwndPage, IDC_RECENT_SAVE);
            host::Click(hwnd, deed == OK ? IDOK : IDCANCEL);
        });
        if (deed == OK) m_ports[printer] = port;
        if (!m_added.empty()) m_ports[m_added] = port;
        return Utf8FromUtf16(host::Settings().user + u" opens " + printer + (bChooses ? u", chooses a device" : u"") + u" and presses ") +
               DEEDS[deed] + ": " + Utf8FromUtf16(port);
    }

    std::string TypeAddress() {
        const OfficeDevice& device = m_devices[Pick(m_devices.size())];
        const Text printer = PickPrinter(), address = GetAddress(device);
        bool bTyped = false;   // printers of one device don't ask
        Open(printer, [&](HWND hwnd) {
            // The first time the address is typed. If the dialog appears again, it is cancelled,
            // so that an address at which nobody answers doesn't go round for ever.
            if (std::exchange(bTyped, true)) return host::Click(hwnd, IDCANCEL);   // nobody is there
            const HWND hwndPage = OpenPage(hwnd, SelectionRow::Search);
            host::Click(hwndPage, IDC_BY_ADDRESS);
            host::Type(GetDlgItem(hwndPage, IDC_ADDRESS), address);
            host::Click(hwnd, IDOK);
        });
        // The record changes only if the dialog came up, the device can be reached and the hub
        // doesn't hold the printer. Otherwise jobs must go where they went before.
        if (bTyped && device.IsReached() && !IsBehindHub(printer)) m_ports[printer] = address;
        return Utf8FromUtf16(u"somebody types " + address + u" for " + printer);
    }

    // ---- jobs ----
    static Text FindDestination(const Text& host) { return host == HUB_PORT ? HUB : FindHostAddress(host); }
    void CheckJobs(const std::string& story) const {
        for (const auto& [printer, port] : m_ports) {
            const PrinterData pPrinter = OpenUniversal(printer.c_str());
            const Text now = GetPortName(pPrinter->GetPrinterHandle());
            // Compares the hosts that are reached and not the port names, since a device's name
            // and its address are different ports to the same place. The hub's port has no address
            // to look up and counts as the hub.
            ASSERT_EQ(FindDestination(FindDeviceHost(*pPrinter, now)), FindDestination(port == SHARED_PORT ? m_sharedAddress : port))
                << Utf8FromUtf16(printer + u" prints to " + now + u" and not to " + port) << " after:\n"
                << story;
        }
    }

    std::string LetSomethingHappen() {
        // Of nine equal chances, three go to people using a printer and two to administrators
        // setting a port; the other four events have one each.
        switch (Pick(9)) {
            case 0:
                return MoveDevice();
            case 1:
                return SwitchDevice();
            case 2:
                return SwitchPrintManagement();
            case 3:
            case 4:
                return SetPort();
            case 5:
                return TypeAddress();
            default:
                return UsePrinter();
        }
    }

private:
    std::mt19937 m_random{GetParam()};
    std::vector<OfficeDevice> m_devices{{u"dx-2540c", "DX 2540c", 1, true},
                                        {u"dx-4030", "DX 4030", 2, false},
                                        {u"partner-60c", "Partner 60c", 3, true},
                                        {u"plain", "", 4, true},
                                        {u"mute", "", 5, true}};
    std::map<Text, Text> m_ports;   // where each printer was last sent
    Text m_sharedAddress, m_added;
    bool m_bManaged = false;
};

TEST_P(Office, JobsGoWhereSomebodyHasLastSentThem) {
    constexpr int STEPS = 60;
    std::string story;
    // A failed ASSERT in CheckJobs leaves only that method, so the loop has to look for it. It
    // stops at the first wrong printer, with the story up to there in the message.
    for (int nStep = 0; nStep < STEPS && !HasFatalFailure(); ++nStep) {
        story += LetSomethingHappen() + '\n';
        CheckJobs(story);
    }
}
// Five seeds, 0 to 4, with 60 steps each. The seed is the test's parameter, so a failing story can
// be run again by itself.
INSTANTIATE_TEST_SUITE_P(Seeds, Office, testing::Range(0u, 5u));

}   // namespace
