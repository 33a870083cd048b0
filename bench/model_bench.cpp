// How long a printer's model takes to be there: compiled from its description, read back from the cache, or kept in memory.
#include <benchmark/benchmark.h>
#include <unistd.h>
#include <chrono>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelCache.h"
#include "platform/host.h"
#include "platform/kernel.h"

namespace fs = std::filesystem;

static constexpr WCHAR MODEL[] = TEXT("C:\\SMPC1412.XML");

// Loads, compiles and fetches in turn, each step needing the one before. The result is empty if
// one fails, which is how Compile tells failure from success.
static std::vector<BYTE> CompileModel() {
    CXMLParser parser;
    BYTE* pBlock = nullptr;
    DWORD cbBlock = 0;
    if (parser.LoadXMLFile(MODEL) != 0 || !parser.CompileModelData() || !parser.GetCompiledData(&pBlock, &cbBlock, nullptr)) return {};
    // The block comes as an array that the caller has to delete; its bytes are copied into the
    // result before this pointer lets go of it.
    const std::unique_ptr<BYTE[]> block(pBlock);
    return {pBlock, pBlock + cbBlock};
}

static void Compile(benchmark::State& state) {
    for (auto _ : state)
        if (CompileModel().empty()) state.SkipWithError("the sample doesn't compile");
}
BENCHMARK(Compile)->Unit(benchmark::kMicrosecond);

static void LoadFromCache(benchmark::State& state) {
    constexpr SIZE_T MORE_THAN_ARE_KEPT = 20;   // so that each one has to be read again when its turn comes
    std::vector<std::u16string> models;
    for (SIZE_T n = 0; n < MORE_THAN_ARE_KEPT; ++n) {
        // C:\A.XML up to C:\T.XML for n from 0 to 19: twenty paths with the same contents, each
        // written to the cache separately.
        models.push_back(u"C:\\" + std::u16string(1, static_cast<WCHAR>(u'A' + n)) + u".XML");
        fs::copy_file(PlatformPath(MODEL), PlatformPath(models.back()), fs::copy_options::overwrite_existing);
        WriteModelCache("model_bench", models.back().c_str(), CompileModel());
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(100));   // files that have only just changed are read whole
    // One round untimed, in the same order as the timed one, so that the first timed reads meet
    // the same conditions as the later ones.
    for (const std::u16string& model : models) ReadModelCache("model_bench", model.c_str());
    SIZE_T n = 0;
    // The counter goes round the models: pass 20 reads the first again, after 19 others.
    for (auto _ : state)
        if (ReadModelCache("model_bench", models[n++ % models.size()].c_str()).empty()) state.SkipWithError("the cache can't be read");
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
    // All three benchmarks compile from this path, so the sample must be there before they run.
    fs::copy_file(SAMPLE_FOLDER "/models/SMPC1412.XML", PlatformPath(MODEL));
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    host::Stop();
    fs::remove_all(folder);
}
