// Plug-ins change the settings of a document that starts; those without manners harm neither the job nor each other.
#include "api/ModelIds.h"
#include "common/Handles.h"
#include "options/CDriverControl.h"
#include "options/OptionRecords.h"
#include "platform/base/HostParts.h"
#include "tests/docevent/JobTest.h"

namespace {

class StartDocPlugIns : public JobTest {
protected:
    // Puts the module into the driver's folder and enters it in the list. The modules are copies
    // of one file, so it is the file name that tells their parts.
    static void Install(const char* szName) {
        Copy(std::string(szName));
        RegisterTestModule(szName, "");
    }
    static void Copy(const std::string& path) {
        std::string unixPath = PlatformPath(DRIVER_FOLDER + Utf16FromUtf8(path));
        std::filesystem::copy_file(TEST_MODULE_FOLDER + "/DocumentPlugIn.dll", unixPath);
    }
    static void SwitchOn(DWORD dwOn = 1) { SetRegistryNumber(HKEY_LOCAL_MACHINE, SHARED_FILES_KEY, "PluginSDKHook", dwOn); }
    // Counts the settings exchanged with the renderer since the last call and drops the other
    // escapes. Each exchange must have room for a DEVMODE of full size.
    static SIZE_T CountExchanges() {
        SIZE_T cExchanges = 0;
        for (const host::Escape& escape : host::TakeEscapes()) {
            if (escape.code != QZ_DEVMODE_ESC) continue;
            EXPECT_EQ(escape.out.size(), DEVMODEW_FULL_SIZE);
            ++cExchanges;
        }
        return cExchanges;
    }
    // Empties the log as well, so a second call counts just what came after the first.
    static SIZE_T CountLogged(const host::Text& text) {
        return std::ranges::count_if(host::TakeLog(), [&](const host::Text& line) { return line.starts_with(text); });
    }
};

TEST_F(StartDocPlugIns, ChangeTheSettingsWhereTheComputerAllowsIt) {
    Install("Good.dll");
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    // Making the context sends escapes too; they must not count for the start.
    host::TakeEscapes();
    SwitchOn(0);
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(CountExchanges(), 0u);
    EXPECT_EQ(host::ResetMode(job.GetContext()), nullptr);

    SwitchOn();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    // One exchange fetches the renderer's settings, the other passes on those that the plug-in
    // changed. Its extra copy turns 1 into 2, and the context is reset to the result.
    EXPECT_EQ(CountExchanges(), 2u);
    ASSERT_NE(host::ResetMode(job.GetContext()), nullptr);
    EXPECT_EQ(host::ResetMode(job.GetContext())->dmCopies, 2);
}

TEST_F(StartDocPlugIns, HarmNeitherTheJobNorEachOther) {
    // The one that throws is entered first, so damage it left behind would show in the turns of
    // the three after it.
    for (const char* szName : {"Throws.dll", "Sizes.dll", "TooNew.dll", "Good.dll"}) Install(szName);
    SwitchOn();
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    host::TakeEscapes();
    host::TakeLog();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(CountLogged(u"plug-in called"), 4u);
    // One for the renderer plus one each for the three that didn't throw makes four.
    EXPECT_EQ(CountExchanges(), 4u) << "the renderer's settings, then those of all but the one that threw";
    const DEVMODEW* const pDevMode = host::ResetMode(job.GetContext());
    ASSERT_TRUE(HasCurrentSizes(pDevMode));
    EXPECT_EQ(pDevMode->dmCopies, 3) << "one more by each that was helped and didn't throw";
    EXPECT_NE(job.GetPrinter().GetMainPrivateData(), nullptr);
    EXPECT_EQ(job.GetPrinter().GetPrinterSetup()->bPdlID, PDL_PCLXL) << "as it was before the one that threw";
}

TEST_F(StartDocPlugIns, MayDeclineAProgram) {
    for (const char* szName : {"Declines.dll", "Good.dll"}) Install(szName);
    SwitchOn();
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    host::TakeLog();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    // Two are installed but one is called, and the document still starts.
    EXPECT_EQ(CountLogged(u"plug-in called"), 1u);
}

// They may stamp or charge the document.
TEST_F(StartDocPlugIns, HaveTheirTurnsOrTheDocumentDoesntStart) {
    // These are in the list but have no file. They must not keep a document from starting, nor the
    // two real ones from their turns.
    for (const char* szName : {"Gone.dll", "?????.dll"}) RegisterTestModule(szName, "");   // former versions lost letters of names
    for (const char* szName : {"First.dll", "Second.dll"}) Install(szName);
    SwitchOn();
    for (const char* szCall : {"LoadLibraryW", "GetPrinterDataW", "RegOpenKeyExW", "RegQueryValueExW"}) {
        bool bRefused = true;
        for (int nCall = 0; bRefused; ++nCall) {
            TestJob job(COLOUR);
            ASSERT_FALSE(job.Create().empty());
            host::TakeLog();
            // Set after Create, so the refusal strikes during the start.
            host::Fail(szCall, ERROR_NOT_ENOUGH_MEMORY, nCall);
            const INT nResult = job.Start();
            DWORD dwError = 0;
            bRefused = !platform::TakeFault(szCall, &dwError);
            host::Fail(szCall, 0, 0, 0);
            // Both plug-ins or none: a start that succeeds has called two, and one that fails has
            // called none. A failure after the first turn would have marked or charged a document
            // that isn't printed.
            EXPECT_EQ(CountLogged(u"plug-in called"), nResult == DOCUMENTEVENT_SUCCESS ? 2u : 0u) << szCall << " " << nCall;
        }
    }
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    // The rounds above accept either result. With loading refused for good, the start has to fail.
    host::Fail("LoadLibraryW", ERROR_NOT_ENOUGH_MEMORY, 0, 1000);
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_FAILURE);
    host::Fail("LoadLibraryW", 0, 0, 0);
}

TEST_F(StartDocPlugIns, KeepTheirTurnsWhileOneIsRemoved) {
    for (const char* szName : {"First.dll", "Second.dll", "Third.dll"}) Install(szName);
    SwitchOn();
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    bool bRemoved = false;
    host::SetRenderer([&](HDC, int nEscape, std::span<const BYTE> in, std::span<BYTE>) {
        // The exchange stands last, so it runs just for an escape that carries settings: the first
        // of these sets the flag and goes on, later ones return here. The first request for the
        // renderer's settings carries none and is passed over.
        if (nEscape != QZ_DEVMODE_ESC || in.empty() || std::exchange(bRemoved, true)) return 0;   // after the first one's turn
        const PrinterData pPrinter = Open();
        CModuleMgr& modules = *pPrinter->GetModuleMgr();
        const auto entries = modules.ReadModuleList(FEATURE_SET_LIST);
        const auto first = std::ranges::find(entries, std::string("First.dll"), &MODULE_REG_ENTRY::szCoreFileName);
        // Entries are numbered from 1, while the position in the list counts from 0.
        EXPECT_TRUE(modules.RemoveModuleRegistryEntry(FEATURE_SET_LIST, static_cast<DWORD>(first - entries.begin()) + 1));
        return 0;
    });
    host::TakeLog();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(bRemoved);
    // Going through the live list by number would fail here: with the first entry gone, the second
    // moves into its place and is skipped.
    EXPECT_EQ(CountLogged(u"plug-in called"), 3u);
}

TEST_F(StartDocPlugIns, AreLoadedFromTheDriversFolderOnly) {
    // The file really lies one folder up, so the first two names aren't turned down merely because
    // nothing is there.
    Copy("..\\Good.dll");
    for (const char* szName : {"..\\Good.dll", "../Good.dll", "C:Good.dll", ".."}) RegisterTestModule(szName, "");
    SwitchOn();
    TestJob job(COLOUR);
    host::TakeLog();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(CountLogged(u"plug-in called"), 0u);
    EXPECT_EQ(host::ResetMode(job.GetContext()), nullptr);
}

// Setting the option takes covers away.
TEST_F(StartDocPlugIns, TheSampleLeavesDocumentsOnBothSidesAsTheyAre) {
    std::filesystem::copy_file(FindInBuild("plugins/BothSides.dll"), PlatformPath(DRIVER_FOLDER + host::Text(u"BothSides.dll")));
    RegisterTestModule("BothSides.dll", "");
    SwitchOn();
    constexpr DWORD COVER = 8, DUPLEX = 22, BOOKLET = 23;
    const struct {
        DWORD dwOption, dwValue;
        SHORT nDuplex;
        bool bKeepsCover;
    } cases[] = {{DUPLEX, DMDUP_SIMPLEX, DMDUP_VERTICAL, false},
                 {DUPLEX, DMDUP_VERTICAL, DMDUP_VERTICAL, true},
                 {DUPLEX, DMDUP_HORIZONTAL, DMDUP_HORIZONTAL, true},
                 {BOOKLET, 1, DMDUP_SIMPLEX, true}};
    // A copy, so that the address of its value is a pointer to a DWORD that isn't const.
    for (auto c : cases) {
        const std::unique_ptr<CDriverControl> pControl = CDriverControl::Open(COLOUR);
        EXPECT_TRUE(pControl->LoadFactoryDefaultDevmode());
        EXTRA_SHEET_OPTION cover = {.dwFlags = 1, .dwKind = 0, .dwID = 0};
        // The order matters: set first, the cover would be taken away by the other option. Saving
        // comes before the job, which opens the printer with these defaults.
        EXPECT_TRUE(pControl->SetOption(c.dwOption, &c.dwValue) && pControl->SetOption(COVER, &cover) && pControl->SaveSettingsAsDefault());
        TestJob job(COLOUR);
        ASSERT_FALSE(job.Create().empty());
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        EXPECT_EQ(job.GetPrinter().GetDevModeW()->dmDuplex, c.nDuplex) << c.dwOption << "=" << c.dwValue;
        EXPECT_EQ(job.GetPrinter().GetMainPrivateData()->Cover.bCover, c.bKeepsCover) << c.dwOption << "=" << c.dwValue;
    }
}

class MarkingPlugIns : public StartDocPlugIns {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }

    static std::vector<host::Bytes> TakeOutlines() {
        std::vector<host::Bytes> outlines;
        for (const host::Escape& escape : host::TakeEscapes())
            if (escape.code == QZ_OUTLINE_ESC) outlines.push_back(escape.in);
        return outlines;
    }
    // Reads the kind from the start of the bytes, so they must hold at least a whole
    // VESC_PATHDATA.
    static DWORD GetKind(const host::Bytes& outlines) { return reinterpret_cast<const VESC_PATHDATA*>(outlines.data())->dwKind; }
};

// The outlines that the renderer got with the device context are those of the settings before.
TEST_F(MarkingPlugIns, HaveTheirTextsPrinted) {
    host::Settings().programPath = u"C:\\Windows\\SplWow64.exe";   // where tabs need outlines, too
    host::AddFont({.face = u"Sans", .file = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf"});
    Install("Marks.dll");
    SwitchOn();
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    // Also empties the list, so the two outlines below come from the start: first the text, then
    // the tabs.
    EXPECT_EQ(TakeOutlines().size(), 0u);
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    const std::vector<host::Bytes> started = TakeOutlines();
    ASSERT_EQ(started.size(), 2u);
    EXPECT_EQ(GetKind(started[0]), OUTLINE_TEXT);
    EXPECT_EQ(GetKind(started[1]), OUTLINE_TABS);
    // The reset uses the settings that the plug-in changed, so the same outlines must come again,
    // byte for byte and in the same order.
    EXPECT_FALSE(job.Reset(job.GetPrinter().GetDevModeW()).empty());
    EXPECT_EQ(TakeOutlines(), started) << "those that these settings give anew";
}

}   // namespace
