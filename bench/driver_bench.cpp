// How long programs wait for the driver: everything that a printer can do, a merged device mode, the events of a job.
#include <benchmark/benchmark.h>
#include <unistd.h>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include "api/PrivateBlocks.h"
#include "common/ModuleHandle.h"
#include "common/TextConvert.h"
#include "entry/DeviceCaps.h"
#include "platform/driver.h"
#include "platform/graphics.h"
#include "platform/host.h"
#include "plugin/CDllLoadMgr.h"

namespace {

constexpr WCHAR COLOUR[] = u"Sample Colour";
constexpr WCHAR DRIVER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\QVUU60_X.dll";

ModuleHandle LoadDriver() { return ModuleHandle(LoadLibraryW(DRIVER)); }

struct Printer {
    explicit Printer(std::u16string printerName) : name(std::move(printerName)) { OpenPrinterW(name.data(), &hPrinter, nullptr); }
    ~Printer() { ClosePrinter(hPrinter); }
    std::u16string name;
    HANDLE hPrinter = nullptr;
};

// All there is to know, as a program wants it when its user chooses a printer.
void AskEverything(const ModuleHandle& driver, Printer& printer) {
    const auto pfnAsk = FindExport<PFN_DRVDEVICECAPABILITIES>(driver, "DrvDeviceCapabilities");
    // One buffer for all answers: each overwrites the one before, and nobody reads them. Being
    // static, it is neither put on the stack nor cleared anew for every call.
    static BYTE output[64 * 1024];
    // Goes through the capability numbers one by one, both ends included. The driver has to answer
    // each of them: a single DC_ERROR ends the program, so no time is reported for a round that
    // failed in part.
    for (WORD wCapability = DC_FIELDS; wCapability <= DC_MEDIATYPES; ++wCapability)
        if (pfnAsk(printer.hPrinter, printer.name.data(), wCapability, output, nullptr) == DC_ERROR) std::abort();
}

// Also the fixed number of passes of CapabilitiesOfNewPrinter, so that each pass finds a printer
// of its own, from New 0 to New 299.
constexpr int NEW_PRINTERS = 300;
std::u16string NewPrinterName(int nPrinter) { return u"New " + WidenByValue(std::to_string(nPrinter)); }

void InstallNewPrinters() {
    const ModuleHandle driver = LoadDriver();   // as in the programs that install printers
    for (int i = 0; i < NEW_PRINTERS; ++i) {
        const std::u16string name = NewPrinterName(i);
        host::AddQueue({.name = name, .driver = COLOUR, .port = u"LPT1:", .server = u""});
        CPrinterData installed;
        if (!installed.Setup(nullptr, name.c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr) || !installed.InstallDriver()) std::abort();
    }
}

// Times the questions alone: what the caller does before, such as loading the driver or opening
// the printer, stays out. The result counts only for benchmarks registered with UseManualTime, and
// SetIterationTime wants seconds, which duration<double> gives.
void MeasureAnswers(benchmark::State& state, const ModuleHandle& driver, Printer& printer) {
    const auto start = std::chrono::steady_clock::now();
    AskEverything(driver, printer);
    state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

// In a program that has used another printer of this driver before, but has read nothing of this one.
void CapabilitiesOfNewPrinter(benchmark::State& state) {
    const ModuleHandle driver = LoadDriver();
    Printer other(COLOUR);
    // Done once before the loop, so that whatever the driver loads for its first printer isn't
    // charged to the new ones.
    AskEverything(driver, other);
    int nPrinter = 0;
    for (auto _ : state) {
        Printer printer(NewPrinterName(nPrinter++));
        MeasureAnswers(state, driver, printer);
    }
}
// The count is fixed because the library would otherwise look for one by running the function
// several times. Later runs would start at New 0 again, with printers already asked, and more than
// 300 passes would reach New 300, which was never installed.
BENCHMARK(CapabilitiesOfNewPrinter)->UseManualTime()->Unit(benchmark::kMicrosecond)->Iterations(NEW_PRINTERS);

// In a program that has just loaded the driver, which has yet to load its own modules.
void CapabilitiesOfFirstPrinter(benchmark::State& state) {
    for (auto _ : state) {
        // Loaded inside the loop but before MeasureAnswers starts its clock, so the time holds
        // what the driver does at its first questions, not LoadLibraryW itself.
        const ModuleHandle driver = LoadDriver();
        Printer printer(COLOUR);
        MeasureAnswers(state, driver, printer);
    }
}
BENCHMARK(CapabilitiesOfFirstPrinter)->UseManualTime()->Unit(benchmark::kMicrosecond);

void CapabilitiesAgain(benchmark::State& state) {
    Printer printer(COLOUR);
    const ModuleHandle driver = LoadDriver();
    for (auto _ : state) AskEverything(driver, printer);
}
BENCHMARK(CapabilitiesAgain)->Unit(benchmark::kMicrosecond);

void MergeDeviceMode(benchmark::State& state) {
    const ModuleHandle driver = LoadDriver();
    const auto pfnProperties = FindExport<PFN_DRVDOCUMENTPROPERTYSHEETS>(driver, "DrvDocumentPropertySheets");
    std::vector<BYTE> settings(DEVMODEW_FULL_SIZE), merged(DEVMODEW_FULL_SIZE);
    DOCUMENTPROPERTYHEADER header{};
    std::u16string name = COLOUR;
    header.pszPrinterName = name.data();
    header.pdmOut = reinterpret_cast<DEVMODEW*>(settings.data());
    header.fMode = DM_OUT_BUFFER;
    // With DM_OUT_BUFFER alone and no input, the driver fills settings by itself; the loop then
    // has a device mode of the driver's own making to merge.
    pfnProperties(nullptr, reinterpret_cast<LPARAM>(&header));
    // The buffer settings changes from output to input, and merged takes its place as output. With
    // two buffers every pass merges the same input instead of the result of the pass before.
    header.pdmIn = std::exchange(header.pdmOut, reinterpret_cast<DEVMODEW*>(merged.data()));
    header.fMode = DM_IN_BUFFER | DM_OUT_BUFFER;
    for (auto _ : state)
        if (pfnProperties(nullptr, reinterpret_cast<LPARAM>(&header)) != 1) state.SkipWithError("refused");
}
BENCHMARK(MergeDeviceMode)->Unit(benchmark::kMicrosecond);

// From making the device context to giving it back, for a document that nobody is asked anything about.
void EventsOfAJob(benchmark::State& state) {
    const ModuleHandle driver = LoadDriver();
    const Printer printer(COLOUR);
    const auto pfnEvent = FindExport<PFN_DRVDOCUMENTEVENT>(driver, "DrvDocumentEvent");
    const HDC hdc = CreateDCW(u"WINSPOOL", COLOUR, nullptr, nullptr);
    const auto tell = [&](INT nEvent, void* pIn = nullptr, void* pOut = nullptr) {
        if (pfnEvent(printer.hPrinter, hdc, nEvent, 0, pIn, sizeof(void*), pOut) != DOCUMENTEVENT_SUCCESS) state.SkipWithError("refused");
    };
    for (auto _ : state) {
        DOCEVENT_CREATEDCPRE create{.pszDriver = nullptr, .pszDevice = nullptr, .pdm = nullptr, .bIC = FALSE};
        DEVMODEW* pSettings = nullptr;
        DOCINFOW document{.cbSize = sizeof document, .lpszDocName = u"Letter", .lpszOutput = nullptr, .lpszDatatype = nullptr, .fwType = 0};
        // DOCUMENTEVENT_STARTDOC takes the address of a pointer to the DOCINFOW, not that of the
        // structure itself.
        DOCINFOW* pDocument = &document;
        // The driver answers through pSettings, and the next event passes the address of the same
        // pointer back, so the two must stay in this order and share the variable.
        tell(DOCUMENTEVENT_CREATEDCPRE, &create, &pSettings);
        tell(DOCUMENTEVENT_CREATEDCPOST, &pSettings);
        tell(DOCUMENTEVENT_STARTDOC, &pDocument);
        for (const INT nEvent : {DOCUMENTEVENT_STARTDOCPOST, DOCUMENTEVENT_STARTPAGE, DOCUMENTEVENT_ENDPAGE, DOCUMENTEVENT_ENDDOC,
                                 DOCUMENTEVENT_ENDDOCPOST, DOCUMENTEVENT_DELETEDC})
            tell(nEvent);
        host::TakeEscapes();
    }
    DeleteDC(hdc);
}
BENCHMARK(EventsOfAJob)->Unit(benchmark::kMicrosecond);

}   // namespace

int main(int argc, char** argv) {
    const std::string root = std::filesystem::temp_directory_path() / ("driver_bench-" + std::to_string(getpid()));
    if (std::system(("'" SPOOLHOST "' install --root " + root + " >/dev/null").c_str()) != 0) return 1;
    host::Start(root, root + "/store.db");
    DLM_Init();
    InstallNewPrinters();
    DLM_Dispose();
    host::Stop();
    host::Start(root, root + "/store.db");   // knows nothing of them any more
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    // The folder holds the store, so the host stops before it is deleted.
    host::Stop();
    std::filesystem::remove_all(root);
}
