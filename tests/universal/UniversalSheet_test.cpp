// The sheets of a universal printer, as programs open them.
#include "api/ModelIds.h"
#include "common/SpoolerPorts.h"
#include "host/ConfigurationTool.h"
#include "host/SelectionPages.h"
#include "platform/driver.h"
#include "printerdata/PdlSetting.h"
#include "sheet/UniversalCheck.h"
#include "tests/StoredValues.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/search/DeviceList.h"
#include "universal/search/FavouritePrinters.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

// Opens the preferences and properties of the sample queue and presses OK in each sheet that comes
// up. A test therefore answers only the dialogs before the sheet, reads the result of the call and
// learns from m_nSheets whether a sheet opened at all.
class UniversalSheet : public UniversalPrinter {
protected:
    void SetUp() override {
        UniversalPrinter::SetUp();
        // Goes into the driver's folder, so the base class must have added the driver first. The
        // content doesn't matter: starting the tool is played by the host, and TakeStarted() tells
        // the tests whether it was started.
        Put(DRIVER_FOLDER + host::Text(u"vact2.exe"), "program");
        PlayConfigurationTool();
        host::OnDialog(IDD_ASKING, [](HWND) {});
        host::OnSheet([this](HWND hwndSheet) {
            ++m_nSheets;
            host::Click(hwndSheet, IDOK);
        });
    }
    void TearDown() override {
        // Tests take a dialog's handler away with nullptr to say that nobody may be asked again. A
        // dialog that opens all the same shows up here, before the base class closes the printer
        // and unloads the module.
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    // Without DM_IN_BUFFER and DM_OUT_BUFFER there are no settings to pass in or out, hence the
    // two null pointers.
    LONG OpenPreferences() const { return host::OpenSheet(GetModule(), nullptr, UNIVERSAL, nullptr, nullptr, DM_PROMPT | DM_USER_DEFAULT); }
    LONG OpenProperties() const { return host::OpenDeviceSheet(GetModule(), nullptr, UNIVERSAL); }

    int m_nSheets = 0;
};

// Cancelling the selection must cancel the call before any sheet opens. Whether the surrounding
// window is told to quit as well depends on program and sheet together: the console expects it for
// the properties but not for the preferences, Explorer for the preferences, and an ordinary editor
// for neither.
TEST_F(UniversalSheet, OpensOnlyForAPrinterWithADevice) {
    constexpr char16_t EDITOR[] = u"C:\\Apps\\Editor.exe", EXPLORER[] = u"C:\\Windows\\explorer.exe", CONSOLE[] = u"C:\\Windows\\mmc.exe";
    const struct {
        const WCHAR* szProgram;
        bool bProperties, bEndsWindow;   // the one around the sheet, with the program's other pages
    } cases[] = {{EDITOR, false, false}, {EDITOR, true, false}, {EXPLORER, false, true}, {CONSOLE, false, false}, {CONSOLE, true, true}};
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) { host::Click(hwnd, IDCANCEL); });
    for (const auto& [szProgram, bProperties, bEndsWindow] : cases) {
        host::Settings().programPath = szProgram;
        // Drops what the former case has logged; a request to quit left over from Explorer would
        // otherwise count for the console's preferences.
        host::TakeLog();
        EXPECT_EQ(bProperties ? OpenProperties() : OpenPreferences(), CPSUI_CANCEL);
        const std::vector<host::Text> log = host::TakeLog();
        EXPECT_EQ(std::ranges::find(log, u"property sheet: the module asked to quit") != log.end(), bEndsWindow)
            << Utf8FromUtf16(szProgram) << bProperties;
    }
    EXPECT_EQ(m_nSheets, 0);
}

// What the driver has learned of the device is none of their changes.
TEST_F(UniversalSheet, UsersWithoutRightsCloseThePropertiesWithOK) {
    ASSERT_TRUE(GetPrinter().ViewPrinterSetup());   // an administrator has set the printer up
    // From here on the user has only the PRINTER_ACCESS_USE that SetUp() gives to "client". Had
    // the setup not been read before, the first one to do so would be a user who may not store it.
    BecomeClient();
    EXPECT_EQ(OpenProperties(), CPSUI_OK);
    EXPECT_EQ(m_nSheets, 1);
}

TEST_F(UniversalSheet, OnlyOneAtATimeAsksForTheDevice) {
    int nSelections = 0;
    // Both sheets are opened again from within the dialog of the first call. They have to return
    // CPSUI_CANCEL at once; a second dialog would run this handler anew, and so on without end.
    host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
        ++nSelections;
        EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL);
        EXPECT_EQ(OpenProperties(), CPSUI_CANCEL);
        // Ends the dialog with IDOK past its own OK button, so no device is chosen here. Only the
        // outer call goes on to its sheet, which makes m_nSheets 1.
        EndDialog(hwnd, IDOK);
    });
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_EQ(nSelections, 1);
    EXPECT_EQ(m_nSheets, 1);
}

// ---- from the search to the queue ------------------------------------------------------------------------------------------------------

class DeviceChoice : public UniversalSheet {
protected:
    static constexpr char16_t DEVICE[] = u"10.0.0.21";   // "DX 2540c"

    // False as long as the search hasn't found it.
    static bool SelectDevice(HWND hwndDialog) {
        // The host calls a dialog's handler again as long as the dialog is open, so an empty or
        // incomplete list is no failure: the handler does nothing and looks again at the next
        // call.
        const HWND hwndDevices = GetDlgItem(FindPage(hwndDialog), IDC_DEVICES);
        const int nDevices = static_cast<int>(SendMessageW(hwndDevices, LVM_GETITEMCOUNT, 0, 0));
        for (int nRow = 0; nRow < nDevices; ++nRow) {
            WCHAR szAddress[MAX_PATH] = {};
            LVITEMW item{};
            // The second column has the address. It is compared instead of the model, since the
            // tests know the device by its address.
            item.iSubItem = 1;
            item.pszText = szAddress;
            item.cchTextMax = MAX_PATH;
            SendMessageW(hwndDevices, LVM_GETITEMTEXTW, nRow, reinterpret_cast<LPARAM>(&item));
            // The comma first chooses the row and then returns true.
            if (host::Text(szAddress) == DEVICE) return host::Choose(hwndDevices, nRow), true;
        }
        return false;
    }

    static void ChooseAddress(const host::Text& address) {   // from now on
        // Captured by value: the handler runs after this function has returned, when the caller's
        // text may be gone.
        host::OnDialog(IDD_SELECTION, [=](HWND hwnd) {
            const HWND hwndPage = OpenPage(hwnd, SelectionRow::Search);
            host::Click(hwndPage, IDC_BY_ADDRESS);
            host::Type(GetDlgItem(hwndPage, IDC_ADDRESS), address);
            host::Click(hwnd, IDOK);
        });
    }
    // OK can be pressed only if the page proposes a device. Without one the dialog is cancelled,
    // so a test that expects CPSUI_OK also proves that there was a proposal.
    static void TakeProposal(HWND hwndDialog) { host::Click(hwndDialog, IsWindowEnabled(GetDlgItem(hwndDialog, IDOK)) ? IDOK : IDCANCEL); }
    // Opens the printer anew each time to get what is stored, not what the object behind
    // GetPrinter() still holds. The temporary lives until the number has been read.
    static DWORD GetMemory() { return OpenUniversal()->ViewPrinterSetup()->dwMemorySize; }
    // Counts by caption and takes the messages away, so each call tells only of those since the
    // last one.
    static int CountWarnings() {   // of the options
        const std::vector<host::Message> messages = host::TakeMessages();
        return static_cast<int>(std::ranges::count(messages, u"Velmora Drun Universal", &host::Message::caption));
    }

    // All that is stored with the queue, but for what the dialog's own pages remember.
    static std::map<host::Text, host::Bytes> ReadQueue() {
        std::map<host::Text, host::Bytes> values{{u"port", {}}};
        const host::Text port = GetPortName(OpenPrinterByName(UNIVERSAL).get());
        // One byte per character is enough to compare ports, whose names here are plain addresses.
        for (const WCHAR ch : port) values[u"port"].push_back(static_cast<BYTE>(ch));
        const RegKey hKey = OpenRegKey(
            HKEY_LOCAL_MACHINE, u"System\\CurrentControlSet\\Control\\Print\\Printers\\Sample Universal\\PrinterDriverData", KEY_READ);
        WCHAR szName[MAX_PATH];
        // cchName goes in as the room in szName and comes back as the length of the name. Were it
        // not set back, a name of 4 characters would leave room for 4 only, and a longer one after
        // it would end the loop early.
        for (DWORD n = 0, cchName = MAX_PATH; !RegEnumValueW(hKey.get(), n, szName, &cchName, nullptr, nullptr, nullptr, nullptr);
             ++n, cchName = MAX_PATH) {
            const host::Text name = szName;
            if (!name.starts_with(u"QzUpdOptions")) values[name] = ReadValue(Utf8FromUtf16(name), "Sample Universal");
        }
        return values;
    }
};

TEST_F(DeviceChoice, TheQueuePrintsToTheDevice) {
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        if (SelectDevice(hwnd)) host::Click(hwnd, IDOK);
    });
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_EQ(m_nSheets, 1);

    // The first call of GetPrinter() in this test, so the printer is opened after the sheet has
    // stored the device.
    CPrinterData& printer = GetPrinter();
    EXPECT_EQ(GetPortName(printer.GetPrinterHandle()), DEVICE);
    EXPECT_EQ(DeviceList::Load(printer, RECENT_DEVICES).Get().at(0).model, u"DX 2540c");
    EXPECT_EQ(printer.GetPrinterSetup()->dwMemorySize, 2048u);
    EXPECT_TRUE(printer.GetPrinterSetup()->DeviceFlags.bDuplexUnit);
    EXPECT_FALSE(printer.GetPrinterSetup()->DeviceFlags.bHardDisk);

    host::OnDialog(IDD_SELECTION, nullptr);   // nobody is asked again
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
}

// The questions to the new device fail at first.
TEST_F(DeviceChoice, APrinterThatIsMovedBecomesWhatItsNewDeviceIs) {
    host::Settings().timeScale = 0.01;
    ChooseAddress(SAMPLE_ADDRESS);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    // The later 2048 means something only if the queue had the 4096 of its first device before, so
    // the test stops here otherwise.
    ASSERT_EQ(GetMemory(), 4096u);
    ChooseAddress(DEVICE);
    // The tool now fails with 1, so the device tells nothing about its options. The 2048 expected
    // below can't be an answer; it has to come from the model.
    host::OnStart(u"vact2.exe", [](const host::Started&, const auto&) { return 1u; });
    EXPECT_EQ(OpenProperties(), CPSUI_OK);
    EXPECT_EQ(GetMemory(), 2048u) << "the least of the new model";
    host::TakeStarted();

    host::OnDialog(IDD_SELECTION, nullptr);   // nobody is asked again
    // Replaces the failing handler by the tool that works. As the list of started programs was
    // emptied before, an entry after the next call shows that the failed questions are made up
    // for.
    PlayConfigurationTool();
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_FALSE(host::TakeStarted().empty()) << "its options are still to be asked for";
    EXPECT_EQ(GetMemory(), 2048u);
}

TEST_F(DeviceChoice, NobodyIsAskedAgainForADeviceThatAnswersOnlyEchoRequests) {
    host::Settings().timeScale = 0.01;
    // A peer without an agent: it echoes, but nobody there answers questions about the device.
    host::AddPeer({.name = u"bare", .addresses = {"10.0.0.41"}});
    ChooseAddress(u"10.0.0.41");
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    host::OnDialog(IDD_SELECTION, nullptr);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_EQ(GetPortName(GetPrinter().GetPrinterHandle()), u"10.0.0.41");
}

// An administrator has set its port; the search doesn't find it.
TEST_F(DeviceChoice, ADeviceThatAnswersOnlyEchoRequestsIsProposedBeforeAnybodyHasChosenOne) {
    host::Settings().timeScale = 0.01;
    host::AddPeer({.name = u"bare", .addresses = {"10.0.0.41"}});
    AddNetworkPort(u"10.0.0.41");
    ASSERT_TRUE(MoveToPort(GetPrinter(), u"10.0.0.41"));
    // GetPrinter() has moved the queue by hand, with no choice stored. CPSUI_OK shows that the
    // dialog has the port's device to offer, and the second call that taking it counts as a
    // choice.
    host::OnDialog(IDD_SELECTION, TakeProposal);
    EXPECT_EQ(OpenProperties(), CPSUI_OK);
    EXPECT_EQ(GetPortName(GetPrinter().GetPrinterHandle()), u"10.0.0.41");
    host::OnDialog(IDD_SELECTION, nullptr);   // nobody is asked again
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
}

// Its preferences send people to the properties.
TEST_F(DeviceChoice, ADeviceThatAnswersOnlyEchoRequestsIsAskedForItsOptionsOnce) {
    constexpr char16_t BARE[] = u"10.0.0.41", OTHER[] = u"10.0.0.42";
    host::Settings().timeScale = 0.01;
    for (const char* szAddress : {"10.0.0.41", "10.0.0.42"}) host::AddPeer({.name = u"bare", .addresses = {szAddress}});
    ChooseAddress(BARE);
    // Returns whether the tool was started and how many warnings came up during this one call.
    // Messages and started programs are dropped first, so that neither the properties nor an
    // earlier call counts.
    const auto open = [this](const WCHAR* szProgram) {
        host::Settings().programPath = szProgram;
        host::TakeMessages();
        host::TakeStarted();
        EXPECT_EQ(OpenPreferences(), CPSUI_OK);
        return std::pair{!host::TakeStarted().empty(), CountWarnings()};
    };
    constexpr char16_t EDITOR[] = u"C:\\Apps\\Editor.exe", EXPLORER[] = u"C:\\Windows\\explorer.exe";
    constexpr std::pair ASKED(true, 1), LEFT_ALONE(false, 0);
    EXPECT_EQ(open(EDITOR), ASKED);
    host::OnDialog(IDD_SELECTION, nullptr);   // nobody is asked again
    EXPECT_EQ(open(EDITOR), LEFT_ALONE);
    EXPECT_EQ(open(EXPLORER), LEFT_ALONE);

    host::OnDialog(IDD_SELECTION, TakeProposal);
    EXPECT_EQ(OpenProperties(), CPSUI_OK);
    // The properties ask the device again although the preferences have given up. Afterwards the
    // preferences still leave it alone.
    EXPECT_FALSE(host::TakeStarted().empty());
    EXPECT_EQ(GetPortName(GetPrinter().GetPrinterHandle()), BARE);
    host::OnDialog(IDD_SELECTION, nullptr);
    EXPECT_EQ(open(EDITOR), LEFT_ALONE);

    host::AddPort({.name = BARE, .monitor = u"Standard TCP/IP Port", .description = u"Standard TCP/IP Port", .address = OTHER});
    EXPECT_EQ(open(EDITOR), ASKED) << "another device is at its port";
    EXPECT_EQ(open(EDITOR), LEFT_ALONE);
    AddNetworkPort(OTHER);
    ASSERT_TRUE(MoveToPort(GetPrinter(), OTHER));
    EXPECT_EQ(open(EDITOR), LEFT_ALONE) << "the same device at another port";
}

// A firewall may drop those.
TEST_F(DeviceChoice, NobodyIsAskedAgainForADeviceThatAnswersNoEchoRequests) {
    host::Settings().timeScale = 0.01;
    ChooseAddress(SAMPLE_ADDRESS);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    // Takes away the echoes only. The answers about devices come from QvDiscover.txt, so the
    // device can still tell its options.
    host::RemovePeers();   // no echo comes back
    AddNetworkPort(DEVICE);
    ASSERT_TRUE(MoveToPort(GetPrinter(), DEVICE));
    host::OnDialog(IDD_SELECTION, TakeProposal);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    host::TakeStarted();
    host::OnDialog(IDD_SELECTION, nullptr);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_TRUE(host::TakeStarted().empty()) << "it has told its options";
}

// As while it starts.
TEST_F(DeviceChoice, ADeviceThatHasToldItsOptionsMayMissSomeQuestions) {
    host::Settings().clock = 0x01DB000000000000;   // however long an answer takes
    host::Settings().timeScale = 0.01;
    ChooseAddress(SAMPLE_ADDRESS);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    host::OnDialog(IDD_SELECTION, nullptr);
    host::Settings().programPath = u"C:\\Windows\\explorer.exe";
    const host::Text table = host::Text(DRIVER_FOLDER) + u"QvDiscover.txt";
    const std::string answers = Content(table);
    // In the first round the table is empty and no device answers; in the second the saved answers
    // are back. Both times the sheet opens without a selection, and the tool is started again.
    for (const std::string& now : {std::string(), answers}) {
        Put(table, now);
        host::TakeStarted();
        EXPECT_EQ(OpenPreferences(), CPSUI_OK);
        EXPECT_FALSE(host::TakeStarted().empty());
    }
}

// It may only have been off.
TEST_F(DeviceChoice, ASilentDeviceIsAskedAgain) {
    host::Settings().timeScale = 0.01;
    ChooseAddress(SAMPLE_ADDRESS);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    AddNetworkPort(u"10.0.0.13");
    ASSERT_TRUE(MoveToPort(GetPrinter(), u"10.0.0.13"));
    host::OnDialog(IDD_SELECTION, TakeProposal);
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    // Now somebody is at the address. The tool has to be started once more, so the silence before
    // must not have been stored as if the device had nothing to tell.
    host::AddPeer({.name = u"switched-on", .addresses = {"10.0.0.13"}});
    host::OnDialog(IDD_SELECTION, nullptr);
    host::TakeStarted();
    EXPECT_EQ(OpenPreferences(), CPSUI_OK);
    EXPECT_FALSE(host::TakeStarted().empty());
}

// Neither is there more to find out, nor to tell.
TEST_F(DeviceChoice, ADeviceOfAnUnknownModelIsAskedOnce) {
    host::Settings().timeScale = 0.01;
    ChooseAddress(u"10.0.0.24");
    const auto open = [this] {
        host::TakeMessages();
        EXPECT_EQ(OpenPreferences(), CPSUI_OK);
        return std::pair{!host::TakeStarted().empty(), CountWarnings()};
    };
    EXPECT_EQ(open(), std::pair(true, 1));
    host::OnDialog(IDD_SELECTION, nullptr);
    EXPECT_EQ(open(), std::pair(false, 0));
    host::Settings().programPath = u"C:\\Windows\\explorer.exe";
    // Explorer has the tool started even for this device, but the warning isn't repeated. A device
    // that only echoes is left alone there too.
    EXPECT_EQ(open(), std::pair(true, 0));
}

// The first administrator who opens the sheet chooses the device for everybody, but not the rest of his settings.
TEST_F(DeviceChoice, HoldsForEverybodyWithoutTheUsersOwnSettings) {
    host::Settings().clock = 0x01DB000000000000;   // stamps tell the time
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        if (SelectDevice(hwnd)) host::Click(hwnd, IDOK);
    });
    const auto choose = [this] {
        EXPECT_EQ(OpenPreferences(), CPSUI_OK);
        return StoredValues::ReadAll().Without(host::Settings().user);
    };
    const StoredValues before = StoredValues::ReadAll();
    const StoredValues expected = choose();
    // Puts everything back to the state before the first choice. The second choice then starts
    // from the same values and differs only in the user's settings and policies, so any difference
    // at the end comes from those.
    before.Restore();
    {
        const PrinterData pPrinter = OpenUniversal();
        std::vector<BYTE> settings = CopyDevMode(pPrinter->GetDevModeW());
        // Refers into the copied buffer, because the driver's own data follows the DEVMODEW there.
        // A plain DEVMODEW copied out of it would lose them.
        auto& devMode = *reinterpret_cast<DEVMODEW*>(settings.data());
        devMode.dmCopies = 3;
        EXPECT_TRUE(ChangePdlSetting(*pPrinter, devMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; }));
        // Level 9 holds the settings of the current user, not the defaults of the queue. They must
        // not find their way into what is stored for everybody.
        PRINTER_INFO_9W own = {&devMode};
        EXPECT_TRUE(pPrinter->SetPrinterInfo(9, &own, 0));
        // The size is in bytes and includes the final null: 5 characters of 2 bytes make 10.
        pPrinter->SetUserReg("UserName", u"Anna", REG_SZ, sizeof u"Anna");
    }
    for (const char* szPolicy : {"Policy Color", "Policy Duplex", "Policy QuickPrint", "Policy Tonerlite", "Policy Print"})
        SetRegistryNumber(HKEY_CURRENT_USER, "SOFTWARE\\Policies\\Velmora Drun\\Print Settings", szPolicy, 1);
    EXPECT_EQ(choose().GetDifferences(expected), std::vector<std::string>());
}

// It asks the device, and saves the answers for everybody.
TEST_F(DeviceChoice, LeavesTheUserThePrinterLanguageThatHeHasChosen) {
    // The clock counts in units of 100 ns: 36,000,000,000 of them are 3,600 seconds.
    constexpr ULONGLONG HOUR = 36'000'000'000;
    host::Settings().clock = 0x01DB000000000000;
    host::OnDialog(IDD_SELECTION, [](HWND hwnd) {
        if (SelectDevice(hwnd)) host::Click(hwnd, IDOK);
    });
    const PrinterData pPrinter = OpenUniversal();
    std::vector<BYTE> settings = CopyDevMode(pPrinter->GetDevModeW());
    auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    ASSERT_TRUE(ChangePdlSetting(*pPrinter, *pDevMode, [](PRINTER_SETUP& setup) { setup.bPdlID = PDL_XPS; }));
    PRINTER_INFO_9W own = {pDevMode};
    ASSERT_TRUE(pPrinter->SetPrinterInfo(9, &own, 0));
    // Makes the device's answers an hour younger than the user's choice. Being newer must not let
    // them replace his PDL_XPS.
    host::Settings().clock += HOUR;
    constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
    // Copied for its size: the sheet writes its result into this buffer. It is then stored as the
    // user's settings, as a program does after OK.
    std::vector<BYTE> chosen = settings;
    own.pDevMode = reinterpret_cast<DEVMODEW*>(chosen.data());
    ASSERT_EQ(host::OpenSheet(GetModule(), nullptr, UNIVERSAL, pDevMode, own.pDevMode, PREFERENCES), CPSUI_OK);
    ASSERT_TRUE(pPrinter->SetPrinterInfo(9, &own, 0));
    EXPECT_EQ(OpenUniversal()->ViewPrinterSetup()->bPdlID, PDL_XPS);
}

// All reads of the printer's own values; those of the registry are the same as in every other sheet.
TEST_F(DeviceChoice, LosesNothingWhicheverReadIsRefused) {
    host::Settings().clock = 0x01DB000000000000;   // stamps tell the time
    host::Settings().timeScale = 0.01;
    HWND hwndAnswered = nullptr;
    host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {   // with the latest device; it can't be chosen while it can't be read
        // The first call for a window presses OK. If the handler is called for the same window
        // again, OK hasn't closed it, as its device can't be read, and the dialog is cancelled.
        // Without this the test would press OK for ever.
        host::Click(hwnd, std::exchange(hwndAnswered, hwnd) == hwnd ? IDCANCEL : IDOK);
    });
    OpenUniversal()->GetDevModeW();   // as the spooler has set it up
    DeviceList::Change(GetPrinter(), RECENT_DEVICES, [](DeviceList& recent) { recent.Add({.address = SAMPLE_ADDRESS}); });
    RefuseEachRead(
        "choosing a device",
        [] {
            // A new object for each run, so that no value kept from an earlier run hides the
            // refused read.
            CPrinterData printer;
            if (printer.Setup(nullptr, UNIVERSAL, DRIVER_PLATFORM, TRUE, TRUE, nullptr))
                CheckUniversalPrinter(printer, SheetKind::Document);
        },
        PRINTER_READS);
    host::TakeMessages();
}

// With another model, its settings would be converted and stored.
TEST_F(DeviceChoice, StaysTheModelWhicheverReadIsRefused) {
    host::Settings().clock = 0x01DB000000000000;   // stamps tell the time
    OpenUniversal()->GetDevModeW();
    OpenUniversal()->UpdateUniversalModelDataFile("DX 2540c");   // the first use brings the settings up to date
    RefuseEachRead("settings", [] {
        CPrinterData printer;
        // If the printer or its settings can't be read, nothing may be written. Otherwise the
        // changed memory size is saved, and with it whatever model the setup was read as.
        if (!printer.Setup(nullptr, UNIVERSAL, DRIVER_PLATFORM, TRUE, TRUE, nullptr) || !printer.GetDevModeW()) return;
        printer.GetSetupToChange()->dwMemorySize = 999;
        printer.SavePrinterSetup();
        printer.ProfileSaveDefaultDevMode(2);
    });
}

TEST_F(DeviceChoice, CancelLeavesTheQueueAsItWas) {
    const std::pair<const char*, std::function<bool(HWND)>> moments[] = {
        // false: it hasn't come yet
        {"at once", [](HWND) { return true; }},
        {"a device is selected", SelectDevice},
        {"an address is typed",
         [](HWND hwnd) {
             host::Click(FindPage(hwnd), IDC_BY_ADDRESS);
             host::Type(GetDlgItem(FindPage(hwnd), IDC_ADDRESS), DEVICE);
             return true;
         }},
        {"a favourite is added",
         [](HWND hwnd) {
             if (!SelectDevice(hwnd)) return false;
             host::Click(FindPage(hwnd), IDC_SEARCH_ADD);
             return true;
         }},
    };
    std::map<host::Text, host::Bytes> before;
    for (const auto& [what, hasCome] : moments) {
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            // Read when the first dialog is already open, so that what the driver stores on its
            // way there isn't taken for a change. The map always has the port and can't be empty
            // again, so the later moments are compared with the same state.
            if (before.empty()) before = ReadQueue();
            if (hasCome(hwnd)) host::Click(hwnd, IDCANCEL);
        });
        EXPECT_EQ(OpenPreferences(), CPSUI_CANCEL) << what;
        EXPECT_EQ(ReadQueue(), before) << what;
    }
    EXPECT_EQ(m_nSheets, 0);
    FavouritePrinters favourites(GetPrinter());
    EXPECT_TRUE(favourites.Load());
    // The one thing that outlasts Cancel is the favourite added in the last moment. The size is
    // asserted because the next line reads the first entry.
    ASSERT_EQ(favourites.printers.size(), 1u);
    EXPECT_EQ(favourites.printers[0].device.address, DEVICE);
}

}   // namespace
