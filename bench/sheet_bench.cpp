// How long a person waits for the printing preferences: from the click to the first picture, and to the last page.
#include <benchmark/benchmark.h>
#include <unistd.h>
#include <cstdlib>
#include <filesystem>
#include "api/PrivateBlocks.h"
#include "common/ModuleHandle.h"
#include "common/TextConvert.h"
#include "host/DesktopFonts.h"
#include "host/DriverModules.h"
#include "lists/CManageList.h"
#include "platform/controls.h"
#include "platform/driver.h"
#include "platform/host.h"

namespace {

constexpr WCHAR COLOUR[] = u"Sample Colour", MONO[] = u"Sample Mono";
constexpr WCHAR DRIVER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\QVUU60_X.dll";

void AddAccounts(const WCHAR* szPrinter, int nCodes) {
    const DriverModules modules;
    CPrinterData printer;
    CManageList codes;
    // Codes 1 to nCodes are collected in memory; Save then hands them to the printer together.
    for (int n = 1; n <= nCodes; ++n) codes.Add(WidenByValue(std::to_string(n)), u"", u"anna");
    if (!printer.Setup(nullptr, szPrinter, DRIVER_PLATFORM, TRUE, TRUE, nullptr) || !codes.Save(printer)) std::abort();
}

void OpenPreferences(benchmark::State& state, const WCHAR* szPrinter, bool bAllPages) {
    const ModuleHandle driver(LoadLibraryW(DRIVER));
    std::vector<BYTE> settings(DEVMODEW_FULL_SIZE);
    auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    // Plays the user for the sheets that the loop below opens. It captures by value because the
    // host keeps it beyond this statement.
    host::OnSheet([=](HWND hwndSheet) {
        const HWND hwndTabs = reinterpret_cast<HWND>(SendMessageW(hwndSheet, PSM_GETTABCONTROL, 0, 0));
        const LRESULT nPages = SendMessageW(hwndTabs, TCM_GETITEMCOUNT, 0, 0);
        // Without bAllPages only the first tab is chosen and shown; otherwise each in turn, so the
        // time runs to the last page.
        for (int nPage = 0; nPage < (bAllPages ? nPages : 1); ++nPage) {
            host::Choose(hwndTabs, nPage);
            host::Show(hwndSheet);
        }
        // Closing without confirming is what makes OpenSheet return the CPSUI_CANCEL that the loop
        // expects.
        host::Close(hwndSheet);
    });
    // A pass lasts from opening the sheet to its closing, with everything the callback does in
    // between.
    for (auto _ : state)
        if (host::OpenSheet(driver.get(), nullptr, szPrinter, nullptr, pDevMode, DM_OUT_BUFFER | DM_PROMPT, DEVMODEW_FULL_SIZE) !=
            CPSUI_CANCEL)
            state.SkipWithError("no sheet");
}
void FirstPage(benchmark::State& state) { OpenPreferences(state, COLOUR, false); }
// Differs from FirstPage in its printer as well: MONO, to which main has given the thousand
// accounts.
void FirstPageWithThousandAccounts(benchmark::State& state) { OpenPreferences(state, MONO, false); }
void AllPages(benchmark::State& state) { OpenPreferences(state, COLOUR, true); }
BENCHMARK(FirstPage)->Unit(benchmark::kMillisecond);
BENCHMARK(FirstPageWithThousandAccounts)->Unit(benchmark::kMillisecond);
BENCHMARK(AllPages)->Unit(benchmark::kMillisecond);

}   // namespace

int main(int argc, char** argv) {
    const std::string root = std::filesystem::temp_directory_path() / ("sheet_bench-" + std::to_string(getpid()));
    if (std::system(("'" SPOOLHOST "' install --root " + root + " >/dev/null").c_str()) != 0) return 1;
    host::Start(root, root + "/store.db");
    AddDesktopFonts();
    // After the start of the host, as the codes are saved with one of its printers, and before the
    // benchmarks, so that saving isn't timed.
    AddAccounts(MONO, 1000);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    host::Stop();
    std::filesystem::remove_all(root);
}
