/*
 * Tests the search page of the printer selection dialog by working it as a user would. SearchPage
 * opens the dialog and runs a list of deeds, one each time the page is ready; Person finds the
 * page in the dialog, presses buttons, types and reads back what is shown. A simulated network
 * answers for the devices, and after the dialog closes the tests check the printer's port, the
 * recent devices, favourites and new printers. Deeds that choose a device must wait for its
 * details, which arrive as window messages.
 */
#include "common/SpoolerPorts.h"
#include "host/SelectionPages.h"
#include "printerdata/PortAddress.h"
#include "tests/TidyWindow.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPDSelectDlg.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

using Text = std::u16string;

// Works with the page in the selection dialog.
class Person {
public:
    explicit Person(HWND hwndDialog) : m_hwndDialog(hwndDialog), m_hwndPage(OpenPage(hwndDialog, SelectionRow::Search)) {}

    HWND GetDialog() const { return m_hwndDialog; }
    HWND GetPage() const { return m_hwndPage; }
    HWND GetList() const { return GetDlgItem(m_hwndPage, IDC_DEVICES); }
    // OK lies on the dialog itself, the other controls asked about on the page, so the parent
    // depends on the control.
    bool CanPress(int nControl) const { return IsWindowEnabled(GetDlgItem(nControl == IDOK ? m_hwndDialog : m_hwndPage, nControl)); }
    Text Read(int nControl) const { return host::Read(m_hwndPage, nControl); }

    Text ReadCell(int nRow, int nColumn) const {
        WCHAR szText[260] = {};
        LVITEMW item{};
        item.iSubItem = nColumn;
        item.pszText = szText;
        item.cchTextMax = std::size(szText);
        SendMessageW(GetList(), LVM_GETITEMTEXTW, nRow, reinterpret_cast<LPARAM>(&item));
        return szText;
    }
    Text ReadColumn(int nColumn) const {
        Text text;
        const LRESULT nRows = SendMessageW(GetList(), LVM_GETITEMCOUNT, 0, 0);
        for (int nRow = 0; nRow < nRows; ++nRow) text += ReadCell(nRow, nColumn) + u"; ";
        return text;
    }

    void Press(int nControl) const { host::Click(nControl == IDOK || nControl == IDCANCEL ? m_hwndDialog : m_hwndPage, nControl); }
    void SortBy(int nColumn) const {
        // Each place is a distance from the header's left edge that has to fall into the column of
        // that index; a change of the column widths must keep to this.
        constexpr int PLACES[] = {50, 150, 300};
        host::Point(reinterpret_cast<HWND>(SendMessageW(GetList(), LVM_GETHEADER, 0, 0)), PLACES[nColumn], 5, 1);
    }
    void Select(const Text& name) const {
        // Column 1 identifies the device: it shows the address, or the host name once
        // IDC_HOST_NAMES is pressed. Returning straight after the choice keeps ADD_FAILURE for
        // names that no row has.
        for (int nRow = 0; nRow < SendMessageW(GetList(), LVM_GETITEMCOUNT, 0, 0); ++nRow)
            if (ReadCell(nRow, 1) == name) return host::Choose(GetList(), nRow), AwaitDetails();
        ADD_FAILURE() << "not listed: " << Utf8FromUtf16(name);
    }
    void AwaitDetails() const {
        // The details come by messages of this thread, so the loop has to dispatch them itself; it
        // ends when the status gets a text. Call it only after a device was chosen or an address
        // checked.
        while (Read(IDC_STATUS).empty()) {
            MSG message;
            GetMessageW(&message, nullptr, 0, 0);
            DispatchMessageW(&message);
        }
    }
    void TypeAddress(const Text& address) const {
        Press(IDC_BY_ADDRESS);
        host::Type(GetDlgItem(m_hwndPage, IDC_ADDRESS), address);
    }

private:
    const HWND m_hwndDialog, m_hwndPage;
};

class SearchPage : public UniversalPrinter {
protected:
    void SetUp() override {
        UniversalPrinter::SetUp();
        host::Settings().timeScale = 0.02;
    }
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        // Leaks are counted only after the base class has let go of what it holds; asked earlier,
        // that would count too.
        UniversalPrinter::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    bool Choose() {
        DeviceContact contact(GetPrinter());
        return CUPDSelectDlg(GetPrinter(), GetModule(), contact).Choose();
    }

    // What a person does in turn, each time after a search has come to its end.
    using Deeds = std::vector<std::function<void(const Person&)>>;
    bool Choose(const Deeds& deeds, int nEndButton) {
        SIZE_T nDeed = 0;
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            const Person person(hwnd);
            // While a search runs, refresh is off, and the handler waits for its next call. With
            // typed addresses no search has to end, so a deed may go ahead then.
            if (!person.CanPress(IDC_SEARCH_REFRESH) && !IsDlgButtonChecked(person.GetPage(), IDC_BY_ADDRESS)) return;
            // After the last deed the end button closes the dialog: IDOK takes the device,
            // IDCANCEL makes Choose return false.
            if (nDeed == deeds.size()) return person.Press(nEndButton);
            // The index moves on before the deed runs. A deed may dispatch messages, and should
            // the handler be entered again by them, it doesn't repeat the deed.
            deeds[nDeed++](person);
        });
        return Choose();
    }
    // Takes the waiting messages away and returns the text only if there was exactly one;
    // otherwise a count such as "0 messages", which makes a failed comparison speak for itself.
    static Text TakeMessage() {
        const std::vector<host::Message> messages = host::TakeMessages();
        return messages.size() == 1 ? messages[0].text : Utf16FromUtf8(std::to_string(messages.size()) + " messages");
    }
};

TEST_F(SearchPage, ListsPrintersThatTheDriverKnows) {
    const auto look = [](const Person& person) {
        person.SortBy(1);
        EXPECT_EQ(person.ReadColumn(0), u"Sample Colour; Sample Mono; DX 2540c; DX 4030; Partner 60c; DX 4030; ");
        EXPECT_EQ(person.ReadColumn(2), u"Colour; Black and white; Colour; Black and white; Colour; Black and white; ");
        person.SortBy(1);
        EXPECT_EQ(person.ReadColumn(1), u"fd00::25; 10.0.0.23; 10.0.0.22; 10.0.0.21; 10.0.0.12; 10.0.0.11; ");
        person.SortBy(0);
        EXPECT_EQ(person.ReadColumn(0), u"DX 2540c; DX 4030; DX 4030; Partner 60c; Sample Colour; Sample Mono; ");

        EXPECT_FALSE(person.CanPress(IDOK) || person.CanPress(IDC_SEARCH_SAVE) || person.CanPress(IDC_SEARCH_ADD));
        person.Select(u"10.0.0.21");
        EXPECT_TRUE(person.CanPress(IDOK) && person.CanPress(IDC_SEARCH_SAVE) && person.CanPress(IDC_SEARCH_ADD));
        EXPECT_EQ(person.Read(IDC_PORT_OR_ADDRESS), u"Address: 10.0.0.21");
        EXPECT_EQ(person.Read(IDC_HOST_NAME), u"Host name: dx-2540c");
        EXPECT_EQ(person.Read(IDC_SERIAL), u"Serial number: DX0002540");
        EXPECT_EQ(person.Read(IDC_TYPE), u"Type: Double-sided / Colour");
        EXPECT_EQ(person.Read(IDC_STATUS), u"Status: Ready");
        // Refreshing drops the selection with its details, so the buttons that need a device go
        // off, as does refresh itself during the search.
        person.Press(IDC_SEARCH_REFRESH);
        EXPECT_FALSE(person.CanPress(IDOK) || person.CanPress(IDC_SEARCH_SAVE) || person.CanPress(IDC_SEARCH_ADD) ||
                     person.CanPress(IDC_SEARCH_REFRESH));
        EXPECT_EQ(person.Read(IDC_HOST_NAME), u"");
    };
    const auto lookAgain = [](const Person& person) {   // the order stays
        EXPECT_EQ(person.ReadColumn(0), u"DX 2540c; DX 4030; DX 4030; Partner 60c; Sample Colour; Sample Mono; ");
    };
    // lookAgain runs when the search started by the refresh in look has ended. The cancelled
    // dialog leaves the printer at its port though a device was selected.
    EXPECT_FALSE(Choose({look, lookAgain}, IDCANCEL));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), SAMPLE_ADDRESS));
}

TEST_F(SearchPage, OKSetsThePrinterToTheSelectedDevice) {
    EXPECT_TRUE(Choose({[](const Person& person) { person.Select(u"10.0.0.22"); }}, IDOK));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), u"10.0.0.22"));
    const DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
    ASSERT_EQ(recent.Get().size(), 1u);
    EXPECT_EQ(recent.Get()[0], (NetworkDevice{u"10.0.0.22", u"dx-4030", u"DX 4030", u"", u"Archive", u"DX0004030",
                                              u"Single-sided / Black and white", u"10.0.0.22"}));
}

TEST_F(SearchPage, APortThatLeadsToAnotherDeviceIsLeftToIt) {
    host::AddPort(
        {.name = u"10.0.0.22", .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = u"10.0.0.21"});
    for (int nTime = 0; nTime < 2; ++nTime) {
        EXPECT_TRUE(Choose({[](const Person& person) { person.Select(u"10.0.0.22"); }}, IDOK));
        EXPECT_EQ(GetPortName(GetPrinter().GetPrinterHandle()), u"10.0.0.22_1");
        EXPECT_EQ(FindDeviceHost(GetPrinter(), u"10.0.0.22_1"), u"10.0.0.22");
        EXPECT_EQ(FindDeviceHost(GetPrinter(), u"10.0.0.22"), u"10.0.0.21");
    }
}

TEST_F(SearchPage, HostNamesBecomePorts) {
    const auto useNames = [](const Person& person) { person.Press(IDC_HOST_NAMES); };
    const auto select = [](const Person& person) {
        // With host names on, column 1 holds partner-60c, so the row is looked up by name while
        // the details still give the address.
        person.Select(u"partner-60c");
        EXPECT_EQ(person.Read(IDC_PORT_OR_ADDRESS), u"Address: 10.0.0.23");
    };
    EXPECT_TRUE(Choose({useNames, select}, IDOK));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), u"partner-60c"));
    EXPECT_EQ(FindPortAddress(GetPrinter(), u"partner-60c")->text, u"partner-60c");   // it stays right when the device moves

    // The choice of host names outlives the dialog in which it was made.
    const auto keepsNames = [](const Person& person) { EXPECT_TRUE(IsDlgButtonChecked(person.GetPage(), IDC_HOST_NAMES)); };
    EXPECT_FALSE(Choose({keepsNames}, IDCANCEL));
}

TEST_F(SearchPage, OtherMakersPrintersAreListedOnRequest) {
    constexpr DWORD ALL = 1;
    GetPrinter().SetPrinterRegData("QzUpdOptionsSearch", REG_DWORD, &ALL, sizeof ALL);
    SetAnswer("10.0.0.24", ".1.3.6.1.2.1.43.11.1.1.5.1.3", "21");
    const auto look = [](const Person& person) {
        person.Select(u"10.0.0.24");
        person.SortBy(0);
        // Sorted by name, the DX 2540c and two DX 4030 take rows 0 to 2, and "Other Maker 7"
        // stands in row 3, before "Partner 60c".
        EXPECT_EQ(person.ReadCell(3, 0) + u": " + person.ReadCell(3, 2), u"Other Maker 7: Colour");   // as the device itself says
    };
    EXPECT_FALSE(Choose({look}, IDCANCEL));
}

TEST_F(SearchPage, ClosesInTheMiddleOfASearch) {
    host::Settings().timeScale = 1;
    for (const bool bStarted : {false, true}) {
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            const Person person(hwnd);
            EXPECT_FALSE(person.CanPress(IDC_SEARCH_REFRESH));
            const bool bFound = SendMessageW(person.GetList(), LVM_GETITEMCOUNT, 0, 0) > 0;
            // The first round cancels at once, whether or not anything was found; the second waits
            // for at least one row, so that results are there while the search goes on.
            if (bFound || !bStarted) person.Press(IDCANCEL);
        });
        EXPECT_FALSE(Choose());
    }
}

TEST_F(SearchPage, SilentDevicesHaveNoDetails) {
    SetAnswer("10.0.0.30", ".1.3.6.1.2.1.25.3.2.1.3.1", "DX 4030");
    SetAnswer("10.0.0.30", ".1.3.6.1.2.1.1.5.0", "hidden");
    host::AddPeer({.name = u"", .addresses = {"10.0.0.30"}});
    const auto look = [](const Person& person) {
        person.Select(u"10.0.0.30");
        // The device names a model that the driver knows, so it is listed, but it gives no status.
        // The name it reports for itself isn't shown as its host name.
        EXPECT_EQ(person.Read(IDC_STATUS) + u", " + person.Read(IDC_HOST_NAME), u"Status: No answer, Host name: ");
    };
    EXPECT_FALSE(Choose({look}, IDCANCEL));
}

TEST_F(SearchPage, NothingIsCutOffOrOverlaps) {
    // Pictures are written only if the environment names a folder; the checks of the layout run
    // either way.
    static const char* const szFolder = getenv("DIALOG_PICTURES");
    for (const auto& [language, nDpi] : {std::pair(ENGLISH, 96),
                                         {ENGLISH, 144},
                                         {ENGLISH, 192},
                                         {ENGLISH, 240},
                                         {GERMAN, 96},
                                         {GERMAN, 144},
                                         {GERMAN, 192},
                                         {GERMAN, 240}}) {
        Speak(language);
        host::Settings().dpi = nDpi;
        const auto look = [&, where = " " + std::to_string(language) + " " + std::to_string(nDpi)](HWND hwnd, const std::string& state) {
            if (szFolder) host::Picture(hwnd, std::string(szFolder) + "/Search " + state + where + ".png");
            ExpectTidyWindow(hwnd, state + where);
        };
        // This handler sees the dialog before its search has ended and closes it; Choose with
        // deeds then sets its own handler for the other three states.
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            look(hwnd, "searching");
            Person(hwnd).Press(IDCANCEL);
        });
        EXPECT_FALSE(Choose());
        const auto lookAtDevices = [&](const Person& person) {
            look(person.GetDialog(), "found");
            person.SortBy(0);
            person.Select(u"10.0.0.21");
            look(person.GetDialog(), "selected");
            person.TypeAddress(u"dx-4030");
            person.Press(IDC_CHECK_ADDRESS);
            person.AwaitDetails();
            look(person.GetDialog(), "typed");
        };
        EXPECT_FALSE(Choose({lookAtDevices}, IDCANCEL));
    }
}

// ---- the device's buttons ------------------------------------------------------------------------------------------------------------

TEST_F(SearchPage, DevicesBecomePrintersAndFavourites) {
    Text name;
    // The save button opens this dialog from within Press, so its handler has to be in place
    // before the deeds run. Confirming it creates the printer.
    host::OnDialog(IDD_SETUP, [&](HWND hwnd) {
        name = host::Read(hwnd, IDC_PROPOSED_NAME);
        host::Click(hwnd, IDOK);
    });
    const auto use = [](const Person& person) {
        person.Select(u"10.0.0.21");
        person.Press(IDC_SEARCH_SAVE);
        person.Press(IDC_SEARCH_ADD);
    };
    EXPECT_FALSE(Choose({use}, IDCANCEL));
    EXPECT_EQ(name, u"Name: Velmora Drun DX 2540c QZ");
    FavouritePrinters favourites(GetPrinter());
    ASSERT_TRUE(favourites.Load());
    ASSERT_EQ(favourites.printers.size(), 1u);
    EXPECT_EQ(favourites.printers[0].device.serial, u"DX0002540");
}

// ---- an address ----------------------------------------------------------------------------------------------------------------------

TEST_F(SearchPage, TypedAddressesAreChecked) {
    const auto type = [](const Person& person) {
        person.Press(IDC_BY_ADDRESS);
        EXPECT_FALSE(person.CanPress(IDC_CHECK_ADDRESS) || person.CanPress(IDOK) ||
                     person.CanPress(IDC_DEVICES));   // it still says what to type
        person.TypeAddress(u"dx 4030");
        person.Press(IDC_CHECK_ADDRESS);
        EXPECT_EQ(TakeMessage(), u"This isn't a valid address or host name.");
        person.TypeAddress(u"10.0.0.99");
        person.Press(IDC_CHECK_ADDRESS);
        EXPECT_EQ(TakeMessage(), u"The printer doesn't answer. Check the address and that the printer is switched on.");
        EXPECT_FALSE(person.CanPress(IDC_SEARCH_SAVE));
        // OK runs the same check as IDC_CHECK_ADDRESS. The dialog stays open after the failure,
        // and OK is off afterwards; typing another address goes on from there.
        person.Press(IDOK);
        EXPECT_EQ(TakeMessage(), u"The printer doesn't answer. Check the address and that the printer is switched on.");
        EXPECT_FALSE(person.CanPress(IDOK));

        // Blanks around the name are dropped, while the blank inside "dx 4030" made it invalid.
        person.TypeAddress(u" dx-4030 ");
        person.Press(IDC_CHECK_ADDRESS);
        person.AwaitDetails();
        EXPECT_EQ(person.Read(IDC_PORT_OR_ADDRESS) + u", " + person.Read(IDC_SERIAL), u"Address: 10.0.0.22, Serial number: DX0004030");
        EXPECT_TRUE(person.CanPress(IDC_SEARCH_SAVE) && person.CanPress(IDC_SEARCH_ADD));
    };
    EXPECT_TRUE(Choose({type}, IDOK));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), u"dx-4030"));
    const DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
    ASSERT_EQ(recent.Get().size(), 1u);
    EXPECT_EQ(recent.Get()[0].serial, u"DX0004030");
}

TEST_F(SearchPage, WhatBelongsInTheAddressFieldGoesWithTheFirstChange) {
    constexpr int ALL = -1;
    const struct {
        int nStart, nEnd;   // selected before the keys are pressed
        Text typed;
    } cases[] = {{100, 100, u"10.0.0.22"}, {0, 0, u"10.0.0.22"}, {5, 5, u"dx-4030"},
                 {3, 10, u"a-host"},       {0, ALL, u"IPP"},     {100, 100, u"\b"}};
    for (const auto& [nStart, nEnd, typed] : cases) {
        const auto type = [&, nStart = nStart, nEnd = nEnd, typed = typed](const Person& person) {
            const HWND hwndAddress = GetDlgItem(person.GetPage(), IDC_ADDRESS);
            person.Press(IDC_BY_ADDRESS);
            // The field starts with a hint rather than an address. Wherever the selection lies in
            // it, the first key removes the whole hint: typing leaves just the typed text, and
            // backspace leaves nothing, so OK is off.
            SendMessageW(hwndAddress, EM_SETSEL, nStart, nEnd);
            typed == u"\b" ? host::Press(hwndAddress, VK_BACK) : host::Type(hwndAddress, typed);
            EXPECT_EQ(person.Read(IDC_ADDRESS), typed == u"\b" ? u"" : typed) << nStart;
            EXPECT_EQ(person.CanPress(IDOK), typed != u"\b");
        };
        EXPECT_FALSE(Choose({type}, IDCANCEL));
    }
}

TEST_F(SearchPage, AddressesInShortAreWhatTheyStandFor) {
    const auto type = [](const Person& person) {
        person.TypeAddress(u"\u0144x-4030");   // none of its characters may get lost
        person.Press(IDC_CHECK_ADDRESS);
        EXPECT_EQ(TakeMessage(), u"This isn't a valid address or host name.");
        // In the short form the last number fills the remaining three bytes: 10.22 is 10, then 22
        // as 0.0.22, thus 10.0.0.22.
        person.TypeAddress(u"10.22");
        person.Press(IDC_CHECK_ADDRESS);
        EXPECT_EQ(person.Read(IDC_PORT_OR_ADDRESS), u"Address: 10.0.0.22");
    };
    EXPECT_TRUE(Choose({type}, IDOK));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), u"10.0.0.22"));
}

TEST_F(SearchPage, ADeviceThatTellsLittleIsRememberedOnceByNameAndAddress) {
    // The port follows what was typed, so it changes from name to address and back, but all three
    // refer to one device, and the recent list must not grow beyond one entry.
    for (const WCHAR* szTyped : {u"sample-mono", u"10.0.0.12", u"sample-mono"}) {
        EXPECT_TRUE(Choose({[=](const Person& person) { person.TypeAddress(szTyped); }}, IDOK));
        EXPECT_EQ(GetPortName(GetPrinter().GetPrinterHandle()), szTyped);
        EXPECT_EQ(FindDeviceHost(GetPrinter(), szTyped), szTyped);
        EXPECT_EQ(DeviceList::Load(GetPrinter(), RECENT_DEVICES).Get().size(), 1u) << Utf8FromUtf16(szTyped);
    }
}

TEST_F(SearchPage, APrinterOfVersion6IsFoundByItsName) {
    EXPECT_TRUE(Choose({[](const Person& person) { person.TypeAddress(u"newer-4030"); }}, IDOK));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), u"newer-4030"));
    EXPECT_EQ(DeviceList::Load(GetPrinter(), RECENT_DEVICES).Get().at(0).serial, u"DX0004031");
}

TEST_F(SearchPage, ANameThatLeadsElsewhereIsNoPort) {
    host::AddPeer({.name = u"", .addresses = {"10.0.0.30"}});
    SetAnswer("10.0.0.30", ".1.3.6.1.2.1.25.3.2.1.3.1", "DX 4030");
    SetAnswer("10.0.0.30", ".1.3.6.1.2.1.1.5.0", "dx-2540c");
    host::OnDialog(IDD_SETUP, [](HWND hwnd) { host::Click(hwnd, IDOK); });
    const auto useNames = [](const Person& person) { person.Press(IDC_HOST_NAMES); };
    const auto save = [](const Person& person) {
        person.TypeAddress(u"10.0.0.30");
        person.Press(IDC_CHECK_ADDRESS);
        person.Press(IDC_SEARCH_SAVE);
    };
    EXPECT_FALSE(Choose({useNames, save}, IDCANCEL));
    EXPECT_EQ(GetPortName(OpenPrinterByName(u"Velmora Drun DX 4030 QZ").get()), u"10.0.0.30");
}

// One has no SNMP, a firewall drops the other one's echo requests.
TEST_F(SearchPage, ATypedDeviceIsReachedWhicheverWayItAnswers) {
    host::AddPeer({.name = u"plain", .addresses = {"10.0.0.31"}});
    SetAnswer("10.0.0.32", ".1.3.6.1.2.1.25.3.2.1.3.1", "DX 4030");
    for (const WCHAR* szAddress : {u"10.0.0.31", u"10.0.0.32"}) {
        const auto type = [=](const Person& person) {
            person.TypeAddress(szAddress);
            // Earlier messages are cleared first, so that "0 messages" speaks for this check
            // alone.
            host::TakeMessages();
            person.Press(IDC_CHECK_ADDRESS);
            EXPECT_EQ(TakeMessage(), u"0 messages");
            EXPECT_EQ(person.Read(IDC_PORT_OR_ADDRESS), u"Address: " + Text(szAddress));
        };
        EXPECT_TRUE(Choose({type}, IDOK));
        EXPECT_FALSE(IsAtOtherPort(GetPrinter(), szAddress));
    }
}

TEST_F(SearchPage, APrinterWithoutSnmpCanStillBeUsed) {
    host::AddPeer({.name = u"", .addresses = {"10.0.0.31"}});
    EXPECT_TRUE(Choose({[](const Person& person) { person.TypeAddress(u"10.0.0.31"); }}, IDOK));
    EXPECT_FALSE(IsAtOtherPort(GetPrinter(), u"10.0.0.31"));
    // The port is set although the device tells nothing about itself, but it isn't entered among
    // the recent devices.
    EXPECT_TRUE(DeviceList::Load(GetPrinter(), RECENT_DEVICES).Get().empty());
}

}   // namespace
