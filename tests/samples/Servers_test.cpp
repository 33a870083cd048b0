// What a user's work costs on a connection whose server has another build of the driver, or none. Each question goes over the network.
#include <functional>
#include "platform/base/HostParts.h"
#include "tests/RegistryValues.h"
#include "tests/StoredValues.h"
#include "tests/docevent/JobTest.h"

namespace {

// The order carries meaning: UseBuild turns OLDER, SAME and NEWER into the versions 3.1, 3.2 and
// 3.3. NONE never gets there, as Prepare returns before.
enum Build : WORD { NONE, OLDER, SAME, NEWER };   // also the second part of its version

struct Server {
    const char* szName;
    Build build;
    WORD wDefault;                                // version of the settings that it has for everybody
    int nPrinting, nPreferences, nCapabilities;   // most questions
};
constexpr WORD NO_DEFAULT = 0;   // as long as nobody has pressed OK in "Printing defaults"
// The numbers are upper limits, so asking less passes unnoticed. Limits with a default lie one
// version below, at or above PD_VERSION, to match the build of their server.
constexpr Server SERVERS[] = {
    {"same build", SAME, NO_DEFAULT, 28, 58, 24},   {"same build with a default", SAME, PD_VERSION, 42, 73, 38},
    {"older build", OLDER, NO_DEFAULT, 28, 58, 24}, {"older build with a default", OLDER, PD_VERSION - 1, 42, 73, 38},
    {"newer build", NEWER, NO_DEFAULT, 28, 58, 24}, {"newer build with a default", NEWER, PD_VERSION + 1, 30, 87, 52},
    {"no driver", NONE, NO_DEFAULT, 18, 21, 14},
};

struct Cost {
    int nWaits = 0, nQuestions = 0;
};
// Counts calls with planned faults: each call brings the fault nearer, and the loop at the end
// uses up the rest. If TakeFault says no 997 more times, the work has asked 1000 - 997 = 3 times.
// Work that asked one question about a thousand times would meet the error itself.
Cost Measure(const std::function<void()>& work) {
    constexpr const char* QUESTIONS[] = {"OpenPrinterW", "GetPrinterW", "GetPrinterDriverW", "GetPrinterDataW", "EnumPrinterDataW"};
    constexpr int ENOUGH = 1000;   // faults that are planned for so late only count
    for (const char* szQuestion : QUESTIONS) host::Fail(szQuestion, ERROR_INVALID_HANDLE, ENOUGH);
    // Empties the log, so that waits from earlier work are not counted.
    host::TakeLog();
    work();
    Cost cost;
    for (const host::Text& line : host::TakeLog()) cost.nWaits += line.find(u"Forcing to continue") != line.npos;
    for (const char* szQuestion : QUESTIONS) {
        cost.nQuestions += ENOUGH;
        // Runs until the fault has been taken, which also keeps it from striking in later work.
        for (DWORD dwError; !platform::TakeFault(szQuestion, &dwError);) --cost.nQuestions;
    }
    return cost;
}

class Servers : public JobTest {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }

    static void UseBuild(Build build) { host::SetFileVersion(DRIVER_FOLDER + host::Text(u"QVFs60_X.dll"), 3, build, 0, 0); }
    // Runs while the file still has the server's build. The printer is opened even if no default
    // follows.
    static void Prepare(const Server& server) {
        if (server.build == NONE) return;
        UseBuild(server.build);
        const PrinterData pPrinter = Open(CONNECTION);
        std::vector<BYTE> settings = CopyDevMode(pPrinter->GetDevModeW());
        if (server.wDefault == NO_DEFAULT) return;
        PRINTER_INFO_8W info = {reinterpret_cast<DEVMODEW*>(settings.data())};
        // Only the version in the driver's own block is altered; the rest stays as the printer
        // gave it. Level 8 then stores this as the default for everybody.
        FindBlock<PD_MAIN>(info.pDevMode)->Header.wVersion = server.wDefault;
        ASSERT_TRUE(pPrinter->SetPrinterInfo(8, &info, 0));
    }

    void Print() const {
        TestJob job(CONNECTION, FindExport<PFN_DRVDOCUMENTEVENT>(m_hDriver, "DrvDocumentEvent"));
        EXPECT_FALSE(job.Create().empty());
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    }
    void OpenPreferences() const {
        host::OnSheet([](HWND hwndSheet) { host::Click(hwndSheet, IDOK); });
        std::vector<BYTE> chosen(DEVMODEW_FULL_SIZE);
        auto* const pChosen = reinterpret_cast<DEVMODEW*>(chosen.data());
        // No settings are passed in, so the driver has to find the ones to start from, and that is
        // part of the cost.
        EXPECT_EQ(host::OpenSheet(m_hDriver, nullptr, CONNECTION, nullptr, pChosen, DM_OUT_BUFFER | DM_PROMPT, DEVMODEW_FULL_SIZE), IDOK);
    }
    void AskForCopies() const {
        SetRegistryNumber(HKEY_CURRENT_USER, "Software\\Editor", "Started", TRUE);   // answers are kept until something changes
        const auto pfnAsk = FindExport<PFN_DRVDEVICECAPABILITIES>(m_hDriver, "DrvDeviceCapabilities");
        host::Text printer = CONNECTION;
        // The temporary printer stays open until the whole expression ends, and so during the
        // call.
        EXPECT_GT(pfnAsk(OpenPrinterByName(CONNECTION).get(), printer.data(), DC_COPIES, nullptr, nullptr), 1u);
    }
};

TEST_F(Servers, OfAnyBuildAreNeverWaitedForTwice) {
    const host::System administrator = host::Settings();
    const StoredValues fresh = StoredValues::ReadAll();
    for (const Server& server : SERVERS) {
        Prepare(server);
        // From here on the file is the client's own. This must follow Prepare, which needed the
        // server's build.
        UseBuild(SAME);
        BecomeClient();
        host::Settings().timeScale = 0.01;
        // Not measured: what only the first job on a connection has to ask stays out of the
        // limits.
        Print();
        const auto expectCost = [&](const char* szWork, int nMostQuestions, const std::function<void()>& work) {
            const Cost cost = Measure(work);
            EXPECT_EQ(cost.nWaits, 0) << server.szName << ", " << szWork;
            EXPECT_LE(cost.nQuestions, nMostQuestions) << server.szName << ", " << szWork;
        };
        expectCost("printing", server.nPrinting, [&] { Print(); });
        expectCost("preferences", server.nPreferences, [&] { OpenPreferences(); });
        expectCost("capabilities", server.nCapabilities, [&] { AskForCopies(); });
        // Undoes the client's role, the time scale and the stored values, so that no server
        // inherits anything from the one before it.
        host::Settings() = administrator;
        fresh.Restore();
    }
}

}   // namespace
