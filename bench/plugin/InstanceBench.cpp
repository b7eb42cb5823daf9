#include "tests/plugin/InstanceHost.h"

#include <benchmark/benchmark.h>

#include <optional>

using namespace Nexel;
using namespace Nexel::Tests;

namespace {

/// The stereo processor without its sound: what remains is what the instance adds to a block. Aim: at most 500 ns.
class CIdleDynamics : public PluginsFilters::CMSLRDynamics {
protected:
    void ProcessBlock(const Audio::DSP::CProcessContext& context) override { benchmark::DoNotOptimize(context.frameCount); }
};

void RunBlocks(benchmark::State& state, bool changing) {
    CInstanceHost host(new CIdleDynamics);
    host.AudioInit(44100.0, 64);
    double value = 0.0;
    for (auto _ : state) {
        if (changing)
            host.params.Get(1 + PluginsFilters::PreGain).SetValue(value = value < 10.0 ? value + 0.001 : 0.0);
        host.ProcessSamples(64, false);
    }
}

void BlockOf64(benchmark::State& state) {
    RunBlocks(state, false);
}
void BlockOf64WithParameterRamp(benchmark::State& state) {
    RunBlocks(state, true);
}

/// Until it stands, before its audio is initialised. Aim: less than 5 ms.
void NewInstance(benchmark::State& state) {
    for (auto _ : state) {
        std::optional<CInstanceHost> host(std::in_place);
        state.PauseTiming();
        host.reset();
        state.ResumeTiming();
    }
}

void SaveState(benchmark::State& state) {
    CInstanceHost host;
    for (auto _ : state)
        benchmark::DoNotOptimize(host.Save());
}

void LoadState(benchmark::State& state) {
    CInstanceHost host;
    const std::string text = host.Save();
    for (auto _ : state)
        host.Load(text);
}

BENCHMARK(BlockOf64);
BENCHMARK(BlockOf64WithParameterRamp);
BENCHMARK(NewInstance)->Unit(benchmark::kMicrosecond);
BENCHMARK(SaveState)->Unit(benchmark::kMicrosecond);
BENCHMARK(LoadState)->Unit(benchmark::kMicrosecond);

}
