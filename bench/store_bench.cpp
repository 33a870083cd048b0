// What reading and writing stored values costs, with a store that other processes could share.
#include <benchmark/benchmark.h>
#include <unistd.h>
#include <filesystem>
#include "platform/host.h"
#include "platform/registry.h"
#include "platform/spooler.h"

namespace {

WCHAR g_szPrinter[] = u"Printer", g_szSetup[] = u"Setup";
// Opened once in main and shared by all threads of ReadPrinterData, while each thread has a buffer
// of its own.
HANDLE g_hPrinter;

void ReadPrinterData(benchmark::State& state) {
    std::vector<BYTE> data(8000);
    DWORD cbNeeded;
    for (auto _ : state) GetPrinterDataW(g_hPrinter, g_szSetup, nullptr, data.data(), data.size(), &cbNeeded);
}
// Runs with 1, 2, 4 and 8 threads. Wall-clock time shows whether the threads hold each other up,
// where processor time would leave out the waiting.
BENCHMARK(ReadPrinterData)->ThreadRange(1, 8)->UseRealTime();

void OpenAndReadKey(benchmark::State& state) {
    for (auto _ : state) {
        HKEY hKey;
        BYTE data[100];
        // Set anew in every pass, as RegQueryValueExW replaces it with the size of the value.
        DWORD cbData = sizeof(data);
        RegOpenKeyExW(HKEY_LOCAL_MACHINE, u"SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\Printer", 0, KEY_READ, &hKey);
        RegQueryValueExW(hKey, u"Port", nullptr, nullptr, data, &cbData);
        RegCloseKey(hKey);
    }
}
BENCHMARK(OpenAndReadKey);

void OpenAndDescribePrinter(benchmark::State& state) {
    for (auto _ : state) {
        HANDLE hPrinter;
        BYTE info[2000];
        DWORD cbNeeded;
        OpenPrinterW(g_szPrinter, &hPrinter, nullptr);
        GetPrinterW(hPrinter, 2, info, sizeof(info), &cbNeeded);
        ClosePrinter(hPrinter);
    }
}
BENCHMARK(OpenAndDescribePrinter);

void WriteAndReadPrinterData(benchmark::State& state) {
    std::vector<BYTE> data(7972);
    DWORD cbNeeded;
    for (auto _ : state) {
        // Makes each value differ from the one written before, so no write can be skipped as
        // unchanged; after 255 the byte starts again at 0.
        data[0]++;
        SetPrinterDataW(g_hPrinter, g_szSetup, REG_BINARY, data.data(), data.size());
        GetPrinterDataW(g_hPrinter, g_szSetup, nullptr, data.data(), data.size(), &cbNeeded);
    }
}
BENCHMARK(WriteAndReadPrinterData);

}   // namespace

int main(int argc, char** argv) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("store_bench-" + std::to_string(getpid()));
    host::Start(folder, folder / "store");
    host::AddQueue({g_szPrinter, u"Driver", u"Port", u""});
    // Writing printer data needs more than the right to print, so the handle asks for full access.
    PRINTER_DEFAULTSW defaults{nullptr, nullptr, PRINTER_ALL_ACCESS};
    OpenPrinterW(g_szPrinter, &g_hPrinter, &defaults);
    // Gives the printer 60 further values of 500 bytes. The last character of the name counts up
    // from 0 (code 48) to k (code 107), so the names stay distinct.
    for (WCHAR szName[] = u"Value 0"; szName[6] < u'0' + 60; szName[6]++) {
        BYTE data[500]{};
        SetPrinterDataW(g_hPrinter, szName, REG_BINARY, data, sizeof(data));
    }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    ClosePrinter(g_hPrinter);
    host::Stop();
    std::filesystem::remove_all(folder);
}
