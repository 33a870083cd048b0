// The universal driver's dialogs, as a person meets them.
#include <future>
#include "host/SelectionPages.h"
#include "tests/TidyWindow.h"
#include "tests/universal/UniversalPrinter.h"
#include "universal/dialogs/CUPDAboutDlg.h"
#include "universal/dialogs/CUPDSelectDlg.h"
#include "universal/dialogs/CUPDStatusDlg.h"
#include "universal/dialogs/SnmpSettings.h"
#include "universal/setup/DeviceAssignment.h"

namespace {

constexpr LANGID JAPANESE = 0x0411, THAI = 0x041E;

// Dialogs are modal, so a test first registers with host::OnDialog what a person would do, and
// then makes the call that opens the dialog. The handler has to close the dialog, or that call
// would not return.
class UniversalDialogs : public UniversalPrinter {
protected:
    void TearDown() override {
        EXPECT_EQ(host::Unanswered(), std::vector<host::Text>());
        UniversalPrinter::TearDown();
    }

    void AddRecentPrinter() {
        // Has to run before the dialog opens; with a recent printer the dialog starts on that
        // page, without one on the search.
        DeviceList recent = DeviceList::Load(GetPrinter(), RECENT_DEVICES);
        recent.Add({u"10.0.0.21", u"dx-2540c", u"DX 2540c", u"Ada", u"Second floor", u"S1", u"Double-sided / Colour", u"10.0.0.21"});
        recent.Save(GetPrinter());
    }
    // Returns true if the dialog was left with OK and false if it was cancelled.
    bool Choose() {
        DeviceContact contact(GetPrinter());
        return CUPDSelectDlg(GetPrinter(), GetModule(), contact).Choose();
    }
    static std::string TakeHelpTopic() {
        const std::vector<host::Help> help = host::TakeHelp();
        // Expects exactly one request for help since the last call. With none or several it
        // returns their number, so a failed comparison shows "0" or "2" in place of a topic.
        return help.size() == 1 ? Utf8FromUtf16(help[0].topic) : std::to_string(help.size());
    }
};

// ---- their look --------------------------------------------------------------------------------------------------------------------

void Look(HWND hwnd, const std::string& where) {
    SavePicture(hwnd, where);
    ExpectTidyWindow(hwnd, where);
}

TEST_F(UniversalDialogs, NothingIsCutOffOrOverlaps) {
    AddRecentPrinter();
    // English and German run at scales from 100 percent (96) to 250 percent (240), the other
    // languages at 96 alone.
    constexpr std::pair<LANGID, int> VARIANTS[] = {{ENGLISH, 96}, {ENGLISH, 144}, {ENGLISH, 192}, {ENGLISH, 240},
                                                   {GERMAN, 96},  {GERMAN, 144},  {GERMAN, 192},  {GERMAN, 240},
                                                   {ARABIC, 96},  {JAPANESE, 96}, {THAI, 96}};
    for (const auto& [language, nDpi] : VARIANTS) {
        // Language and resolution have to be set before any dialog of this round is created.
        Speak(language);
        host::Settings().dpi = nDpi;
        const std::string variant = " " + std::to_string(language) + " " + std::to_string(nDpi);
        // The handlers for About and Setup are registered ahead of the selection dialog, because
        // they open on top of it while its own handler is still running.
        host::OnDialog(IDD_ABOUT, [&](HWND hwnd) {
            Look(hwnd, "About" + variant);
            host::Click(hwnd, IDOK);
        });
        // Arabic has mirrored templates with their own identifiers, so the handler has to be
        // registered for the right one.
        host::OnDialog(language == ARABIC ? IDD_SETUP_RIGHT_TO_LEFT : IDD_SETUP, [&](HWND hwnd) {
            Look(hwnd, "Setup" + variant);
            host::Click(hwnd, IDCANCEL);
        });
        host::OnDialog(language == ARABIC ? IDD_SELECTION_RIGHT_TO_LEFT : IDD_SELECTION, [&](HWND hwnd) {
            host::Click(FindPage(hwnd), IDC_RECENT_SAVE);
            host::Click(FindPage(hwnd), IDC_RECENT_ADD);
            for (const SelectionRow row : {SelectionRow::Recent, SelectionRow::Search, SelectionRow::Favourites, SelectionRow::Options}) {
                // A page without a tree gives null here and gets no keys.
                const HWND hwndTree = GetDlgItem(OpenPage(hwnd, row), IDC_TREE);
                for (const WORD wKey : {VK_HOME, VK_RIGHT, VK_DOWN})
                    if (hwndTree) host::Press(hwndTree, wKey);   // to the first printer
                Look(hwnd, "Selection" + std::to_string(static_cast<int>(row)) + variant);
            }
            host::Click(hwnd, IDC_LOGO);
            host::Click(hwnd, IDCANCEL);
        });
        EXPECT_FALSE(Choose());

        // The status dialog runs beside the test: Open returns while it is still showing. Waiting
        // for the promise keeps Close from coming before the picture is taken, and keeps the
        // variables that the handler refers to alive. A promise can be fulfilled once, so each
        // round has its own.
        std::promise<void> seen;
        host::OnDialog(language == ARABIC ? IDD_ASKING_RIGHT_TO_LEFT : IDD_ASKING, [&](HWND hwnd) {
            Look(hwnd, "Status" + variant);
            EndDialog(hwnd, IDCANCEL);
            seen.set_value();
        });
        CUPDStatusDlg status(GetPrinter(), GetModule());
        status.Open();
        seen.get_future().wait();
        status.Close();
    }
}

// ---- the selection dialog ----------------------------------------------------------------------------------------------------------

TEST_F(UniversalDialogs, RowsLeadToPages) {
    host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
        // The first page is remembered, to check later that moving to another row hides it.
        const HWND hwndRows = GetDlgItem(hwnd, IDC_NAVIGATION), hwndSearch = FindPage(hwnd);
        EXPECT_EQ(GetFocus(), hwndRows);
        EXPECT_TRUE(GetDlgItem(hwndSearch, IDC_BY_ADDRESS));   // without recent printers, the search comes first

        host::Press(hwndRows, VK_DOWN);
        EXPECT_TRUE(GetDlgItem(FindPage(hwnd), IDC_TREE));
        EXPECT_FALSE(IsWindowVisible(hwndSearch));
        host::Press(hwndRows, VK_F1);   // about the selected row, as the pointer is elsewhere
        EXPECT_EQ(TakeHelpTopic(), "74461.html");

        // Moves the pointer over the Options row while another row stays selected. Tooltip and F1
        // both follow the pointer, so the help topic differs from the one before.
        host::Point(hwndRows, 20, 200);
        // Sends the request that a tooltip control would send, and reads the text the dialog puts
        // into it.
        NMTTDISPINFOW request{};
        request.hdr.code = TTN_GETDISPINFOW;
        SendMessageW(hwnd, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&request));
        EXPECT_EQ(host::Text(request.lpszText), u"Options");
        host::Press(hwndRows, VK_F1);
        EXPECT_EQ(TakeHelpTopic(), "74078.html");

        OpenPage(hwnd, SelectionRow::Options);
        SetFocus(hwndRows);
        host::Press(hwndRows, VK_TAB);
        // Tab has to lead from the rows into the page, so the focus is now on one of the page's
        // own controls.
        EXPECT_EQ(GetParent(GetFocus()), FindPage(hwnd));
        // The options page offers no printer to choose, so OK is disabled there.
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(hwnd, IDOK)));
        host::Press(GetDlgItem(hwnd, IDCANCEL), VK_F1);
        EXPECT_TRUE(host::TakeHelp().empty());
        // Escape counts as Cancel, so Choose returns false.
        host::Press(hwnd, VK_ESCAPE);
    });
    EXPECT_FALSE(Choose());
}

TEST_F(UniversalDialogs, OnlyOKChangesThePrintersDevice) {
    AddRecentPrinter();
    // Cancel comes first because OK moves the printer to another port; after that, nothing would
    // show whether Cancel had left it alone.
    for (const int nButton : {IDCANCEL, IDOK}) {
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            host::Choose(GetDlgItem(FindPage(hwnd), IDC_RECENT_PRINTERS), 1);   // before it stands the printer's own
            host::Click(hwnd, nButton);
        });
        EXPECT_EQ(Choose(), nButton == IDOK);
        EXPECT_EQ(IsAtOtherPort(GetPrinter(), SAMPLE_ADDRESS), nButton == IDOK);
    }
}

TEST_F(UniversalDialogs, PartnerBrandsShowAButtonForTheLogo) {
    // Makes the model a partner's, which puts the IDC_ABOUT button where the logo could be
    // clicked.
    GetPrinter().GetModelHeader()->Flags1.OEM_ID = 1;
    int nAbouts = 0;
    host::OnDialog(IDD_ABOUT, [&](HWND hwnd) {
        ++nAbouts;
        host::Press(GetDlgItem(hwnd, IDOK), VK_F1);
        EXPECT_EQ(TakeHelpTopic(), "66627.html");
        host::Press(hwnd, VK_ESCAPE);
    });
    host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
        SetFocus(GetDlgItem(hwnd, IDC_ABOUT));
        host::Press(GetDlgItem(hwnd, IDC_ABOUT), VK_RETURN);
        host::Click(hwnd, IDCANCEL);
    });
    EXPECT_FALSE(Choose());
    // Without the count, the test would also pass if Return opened no About box, as its handler
    // would then simply not run.
    EXPECT_EQ(nAbouts, 1);
}

// ---- the options page --------------------------------------------------------------------------------------------------------------

class OptionsPage : public UniversalDialogs {
protected:
    // Opens the options page, runs the given steps and leaves with Cancel. Whatever is stored
    // afterwards was therefore written by Apply and not by closing the dialog.
    void Use(std::function<void(HWND hwndPage)> use) {
        host::OnDialog(IDD_SELECTION, [&](HWND hwnd) {
            OpenPage(hwnd, SelectionRow::Options);
            use(FindPage(hwnd));
            host::Click(hwnd, IDCANCEL);
        });
        EXPECT_FALSE(Choose());
    }
    static host::Bytes Read(const std::string& name) { return ReadValue(name, "Sample Universal"); }
    static bool CanApply(HWND hwndPage) { return IsWindowEnabled(GetDlgItem(hwndPage, IDC_APPLY)); }
};

TEST_F(OptionsPage, OnlyApplyKeepsTheOptions) {
    const host::Bytes ZERO{0, 0, 0, 0}, ONE{1, 0, 0, 0};
    // Clicking the option that is already set changes nothing, so Apply stays disabled; choosing
    // the other enables it, and Cancel then discards the choice.
    Use([](HWND hwnd) {
        EXPECT_TRUE(IsDlgButtonChecked(hwnd, IDC_FIND_KNOWN) && IsDlgButtonChecked(hwnd, IDC_PROMPT_WHEN_MISSING));
        host::Click(hwnd, IDC_FIND_KNOWN);
        EXPECT_FALSE(CanApply(hwnd));   // nothing has changed
        host::Click(hwnd, IDC_FIND_ALL);
        EXPECT_TRUE(CanApply(hwnd));
    });
    // Empty means that the search option was not stored at all, although the page had shown a
    // default for it.
    EXPECT_EQ(Read("QzUpdOptionsSearch"), host::Bytes());
    EXPECT_EQ(Read("QzUpdOptionsPrompt"), ONE);
    Use([](HWND hwnd) {
        host::Click(hwnd, IDC_FIND_ALL);
        host::Click(hwnd, IDC_PROMPT_ALWAYS);
        host::Click(hwnd, IDC_APPLY);
        EXPECT_FALSE(CanApply(hwnd));
    });
    // Stored as 1 for finding all printers and 0 for asking every time; the next opening has to
    // turn these numbers back into the same two buttons.
    EXPECT_EQ(Read("QzUpdOptionsSearch"), ONE);
    EXPECT_EQ(Read("QzUpdOptionsPrompt"), ZERO);
    Use([](HWND hwnd) { EXPECT_TRUE(IsDlgButtonChecked(hwnd, IDC_FIND_ALL) && IsDlgButtonChecked(hwnd, IDC_PROMPT_ALWAYS)); });
}

// Stands in for the installed settings component and records the calls in one string, so a single
// comparison checks their arguments and their order.
struct SnmpSettings final : IQzSnmpSettings {
    std::string calls;

    HRESULT QueryInterface(REFIID, void**) override { return E_NOINTERFACE; }
    // The object lives on the test's stack, so references aren't counted and Release deletes
    // nothing.
    ULONG AddRef() override { return 1; }
    ULONG Release() override { return 1; }
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, DWORD, IUnknown**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(REFIID, WCHAR**, UINT, DWORD, LONG*) override { return E_NOTIMPL; }
    HRESULT Invoke(LONG, REFIID, DWORD, WORD, void*, VARIANT*, void*, UINT*) override { return E_NOTIMPL; }
    HRESULT Unused7() override { return E_NOTIMPL; }
    // The comma operator appends to the record first and then returns S_OK.
    HRESULT SetDriverName(BSTR name) override { return calls += Utf8FromUtf16(name), S_OK; }
    HRESULT ShowSettings() override { return calls += ", shown", S_OK; }
    HRESULT Unused10() override { return E_NOTIMPL; }
    HRESULT SetLanguage(DWORD dwLanguageID) override { return calls += ", " + std::to_string(dwLanguageID), S_OK; }
};

TEST_F(OptionsPage, OpensTheNetworkSettingsWhereTheyAreInstalled) {
    // Runs before the class is registered, when the button has to be disabled.
    Use([](HWND hwnd) { EXPECT_FALSE(IsWindowEnabled(GetDlgItem(hwnd, IDC_NETWORK_SETTINGS))); });
    SnmpSettings settings;
    // Hands out the test's own object, and refuses requests for any other interface.
    host::AddClass(CLSID_SnmpSettings, [&](const GUID& interfaceId, void** out) {
        if (interfaceId != IID_IQzSnmpSettings) return E_NOINTERFACE;
        *out = static_cast<IQzSnmpSettings*>(&settings);
        return S_OK;
    });
    Use([](HWND hwnd) {
        host::Click(hwnd, IDC_NETWORK_SETTINGS);
        // 0x80040154 is REGDB_E_CLASSNOTREG. The button was enabled when the page opened, so the
        // second click has to cope with a component that has gone since.
        host::Fail("CoCreateInstance", 0x80040154);   // removed since the page was opened
        host::Click(hwnd, IDC_NETWORK_SETTINGS);
    });
    // One record from two clicks: the first set name and language (1033 is English) before showing
    // the settings, and the second didn't reach the object but led to the message.
    EXPECT_EQ(settings.calls, "Velmora Drun Universal, 1033, shown");
    const std::vector<host::Message> messages = host::TakeMessages();
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].text, u"The SNMP settings can't be opened.");
}

// ---- the About box -----------------------------------------------------------------------------------------------------------------

class AboutBox : public UniversalDialogs {
protected:
    std::vector<DWORD> Show() {
        std::vector<DWORD> pixels;
        host::OnDialog(IDD_ABOUT, [&](HWND hwnd) {
            // Takes the pixels before OK closes the window; the vector is outside the handler
            // because that runs within ShowOver.
            pixels = host::Show(hwnd).pixels;
            host::Click(hwnd, IDOK);
        });
        CUPDAboutDlg(GetPrinter(), GetModule()).ShowOver(nullptr);
        return pixels;
    }
    std::vector<DWORD> ShowWith(const std::string& settings) {
        // Replaces the file each time, so settings from an earlier call don't linger. The given
        // lines continue the [Version Number] section.
        Put(host::Text(DRIVER_FOLDER) + u"ZqPW3D.ini", "[Version Number]\nIsPreRelease=1\n" + settings);
        return Show();
    }
    // Looks for pixels of pure, opaque red (alpha FF, red FF); blended edges of letters don't
    // count.
    static bool HasRedText(const std::vector<DWORD>& pixels) { return std::ranges::find(pixels, 0xFFFF0000) != pixels.end(); }
};

TEST_F(AboutBox, TellsVersionsThatArentReleased) {
    const std::vector<DWORD> released = Show();
    EXPECT_FALSE(HasRedText(released));
    // Both are marked as not released, but DLLside changes the wording, so the pictures differ.
    const std::vector<DWORD> plain = ShowWith(""), side = ShowWith("DLLside=x\n");
    EXPECT_TRUE(HasRedText(plain));
    EXPECT_NE(plain, side);                                              // "Version" in place of "Pre-release version"
    EXPECT_EQ(ShowWith("DLLname=ABCD\nDLLcustname=Somebody\n"), side);   // for another module
    // The two calls differ just in DLLname. With QVUU the customer's name takes effect; with ABCD
    // the box looks as it does with DLLside.
    EXPECT_NE(ShowWith("DLLname=QVUU\nDLLcustname=Somebody\n"), side);

    // Empties the file first, so that the mark seen afterwards can come from the registry value
    // alone.
    Put(host::Text(DRIVER_FOLDER) + u"ZqPW3D.ini", "");
    EXPECT_EQ(Show(), released);
    constexpr DWORD ON = 1;
    const RegKey hKey = CreateRegKey(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Velmora Drun\\Shared Files");
    RegSetValueExW(hKey.get(), u"IsPreRelease", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&ON), sizeof ON);
    EXPECT_EQ(Show(), plain);
}

TEST_F(AboutBox, ShowsEachBrandsPicture) {
    MD_BASE* const pModel = GetPrinter().GetModelHeader();
    // Element 0 is the model's own brand, taken before OEM_ID is set; elements 1 to 5 belong to
    // the brands 0, 1, 2, 3 and 9.
    std::vector<std::vector<DWORD>> pictures{Show()};
    pModel->Flags1.OEM_ID = 1;
    for (const DWORD dwBrand : {0, 1, 2, 3, 9}) {
        pModel->Flags2.OEM_Res_ID = dwBrand;
        pictures.push_back(Show());
    }
    EXPECT_EQ(pictures[1], pictures[5]);   // all others share one
    // Brand 9 repeats the picture of brand 0 and has to go before the check for duplicates.
    pictures.pop_back();
    // adjacent_find compares neighbours only, so the pictures are sorted to bring equal ones
    // together; finding none means all five differ.
    std::ranges::sort(pictures);
    EXPECT_EQ(std::ranges::adjacent_find(pictures), pictures.end());
}

}   // namespace
