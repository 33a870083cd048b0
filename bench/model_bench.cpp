// What it costs to have a model's data: compiled from its description, and read from the cache of that.
#include <benchmark/benchmark.h>
#include <filesystem>
#include "modeldata/ModelCache.h"
#include "platform/host.h"

namespace {

constexpr WCHAR DESCRIPTION[] = u"C:\\SMPC1412.XML";

void CompileDescription(benchmark::State& state) {
    for (auto _ : state) {
        DeleteModelCache(DESCRIPTION);
        benchmark::DoNotOptimize(LoadModelDescription("Benchmark", DESCRIPTION));
    }
}
BENCHMARK(CompileDescription);

void LoadFromCache(benchmark::State& state) {
    LoadModelDescription("Benchmark", DESCRIPTION);
    for (auto _ : state) benchmark::DoNotOptimize(LoadModelDescription("Benchmark", DESCRIPTION));
}
BENCHMARK(LoadFromCache);

}   // namespace

int main(int argc, char** argv) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "model_bench";
    host::Start(folder);
    std::filesystem::copy_file(SAMPLE_FOLDER "/models/SMPC1412.XML", folder / "C/SMPC1412.XML",
                               std::filesystem::copy_options::overwrite_existing);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    host::Stop();
    std::filesystem::remove_all(folder);
}
