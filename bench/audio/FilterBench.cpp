#include "audio/MIDIEvent.h"
#include "tests/audio/ToyFilter.h"

#include <benchmark/benchmark.h>

#include <random>

using namespace Nexel;
using namespace Nexel::Audio::DSP;
using Nexel::Tests::CToyFilter;
using Nexel::Tests::CToyHost;

namespace {

/// A processor without any work of its own: what remains is the way to it.
class CIdleFilter : public CToyFilter {
public:
    using CToyFilter::CToyFilter;

protected:
    void ProcessBlock(const CProcessContext& context) override { benchmark::DoNotOptimize(context.frameCount); }
};

/// One stereo block of 64 frames through the bypass manager and the filter base.
void RunBlocks(benchmark::State& state, int latency, bool bypassed, bool changing) {
    CIdleFilter filter(latency);
    filter.logsCalls = false;
    CToyHost host(filter);
    host.bypassed = bypassed;
    std::vector<float> samples(128, 0.5f);
    CAudioStream channels[2];
    channels[0].PointAt(samples.data(), 64);
    channels[1].PointAt(samples.data() + 64, 64);
    double value = 0.0;
    for (auto _ : state) {
        if (changing)
            host.SetParam(1, value += 1e-6);
        host.Process(channels, 2, 64);
    }
}

void BM_BlockActive(benchmark::State& state) {
    RunBlocks(state, 0, false, false);
}
void BM_BlockActiveDelayed(benchmark::State& state) {
    RunBlocks(state, 256, false, false);
}
void BM_BlockActiveParamChange(benchmark::State& state) {
    RunBlocks(state, 0, false, true);
}
void BM_BlockBypassed(benchmark::State& state) {
    RunBlocks(state, 0, true, false);
}

void BM_SortShuffledEvents(benchmark::State& state) {
    std::mt19937 random(1);
    std::vector<Audio::MIDI::CMIDIEvent> shuffled(static_cast<std::size_t>(state.range(0)));
    for (auto& event : shuffled)
        event.SetTime(static_cast<double>(random() % 512));
    std::vector<Audio::MIDI::CMIDIEvent> events = shuffled;
    for (auto _ : state) {
        events = shuffled;
        Audio::MIDI::SortEventsByTime(events.data(), static_cast<int>(events.size()));
    }
}

}

BENCHMARK(BM_BlockActive);
BENCHMARK(BM_BlockActiveDelayed);
BENCHMARK(BM_BlockActiveParamChange);
BENCHMARK(BM_BlockBypassed);
BENCHMARK(BM_SortShuffledEvents)->Arg(16)->Arg(256)->Arg(2048);
