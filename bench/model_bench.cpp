// How long a printer's model takes to be there: compiled from its description, read back from the cache, or kept in memory.
#include <benchmark/benchmark.h>
#include <unistd.h>
#include <filesystem>
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelCache.h"
#include "platform/host.h"
#include "platform/kernel.h"

namespace fs = std::filesystem;

static constexpr WCHAR MODEL[] = TEXT("C:\\SMPC1412.XML");

static std::vector<BYTE> CompileModel() {
    CXMLParser parser;
    BYTE* pBlock = nullptr;
    DWORD cbBlock = 0;
    if (parser.LoadXMLFile(MODEL) != 0 || !parser.CompileModelData() || !parser.GetCompiledData(&pBlock, &cbBlock, nullptr)) return {};
    const std::unique_ptr<BYTE[]> block(pBlock);
    return {pBlock, pBlock + cbBlock};
}

static void Compile(benchmark::State& state) {
    for (auto _ : state)
        if (CompileModel().empty()) state.SkipWithError("the sample doesn't compile");
}
BENCHMARK(Compile)->Unit(benchmark::kMicrosecond);

static void LoadFromCache(benchmark::State& state) {
    WriteModelCache("model_bench", MODEL, CompileModel());
    const std::string cache = PlatformPath(u"C:\\Users\\Default\\AppData\\Local\\Velmora\\SMPC1412.bin");
    auto written = fs::last_write_time(cache);
    for (auto _ : state) {
        state.PauseTiming();
        fs::last_write_time(cache, written += std::chrono::seconds(1));   // a file that this process hasn't read yet
        state.ResumeTiming();
        if (ReadModelCache("model_bench", MODEL).empty()) state.SkipWithError("the cache can't be read");
    }
}
BENCHMARK(LoadFromCache)->Unit(benchmark::kMicrosecond);

static void LoadAgain(benchmark::State& state) {
    WriteModelCache("model_bench", MODEL, CompileModel());
    for (auto _ : state)
        if (ReadModelCache("model_bench", MODEL).empty()) state.SkipWithError("the cache can't be read");
}
BENCHMARK(LoadAgain)->Unit(benchmark::kMicrosecond);

int main(int argc, char** argv) {
    const fs::path folder = fs::temp_directory_path() / ("model_bench-" + std::to_string(getpid()));
    host::Start(folder);
    fs::copy_file(SAMPLE_FOLDER "/models/SMPC1412.XML", PlatformPath(MODEL));
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    host::Stop();
    fs::remove_all(folder);
}
