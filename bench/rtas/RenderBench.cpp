#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <vector>

#include "platform/rtas/Process.h"
#include "plugin/AudioPluginDescription.h"
#include "rtas/RTASEffectProcess.h"
#include "tests/plugin/UserHome.h"
#include "tests/rtas/TestDefinition.h"

using namespace Nexel::Audio::DSP;
using Nexel::Tests::CToyFilter;

namespace {

constexpr int kChannels = 2;

struct SSound {
    explicit SSound(int frames) : inputs(kChannels, std::vector<float>(frames, 0.5f)), outputs(inputs) {
        for (int i = 0; i < kChannels; ++i) {
            in[i] = inputs[i].data();
            out[i] = outputs[i].data();
        }
    }

    std::vector<std::vector<float>> inputs, outputs;
    float* in[kChannels];
    float* out[kChannels];
};

/// The shortest of many runs: what the work takes when nobody else is on the machine.
template <class Work>
double Measure(Work work) {
    constexpr int kRuns = 50, kBlocks = 200;
    double best = 1e30;
    for (int run = 0; run < kRuns; ++run) {
        const auto start = std::chrono::steady_clock::now();
        for (int block = 0; block < kBlocks; ++block)
            work();
        const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / kBlocks);
    }
    return best;
}

/// The way from the host's buffers to the processor and back, against the processor alone. The counter "road_ns" is what
/// the way adds to a block.
void HostRoad(benchmark::State& state) {
    const int frames = static_cast<int>(state.range(0));
    const Nexel::Tests::CUserHome home;
    Nexel::Tests::createTestFilter = [] {
        auto* const filter = new CToyFilter(0, kChannels, kChannels);
        filter->logsCalls = false;
        return filter;
    };

    SSound sound(frames);
    NexelExt::RTASPlugin::CRTASEffectProcess process;
    SRTASConnection connection{};
    connection.inputChannels = connection.outputChannels = kChannels;
    connection.maximumBlockSize = frames;
    connection.hasMIDI = 1;
    process.Connect(nullptr, connection);
    process.InitializeEffect();
    process.SetHostSampleRate(44100);
    process.ReinitializeForHost();
    const auto render = [&] { process.RenderBlock(sound.in, sound.out, frames); };

    const std::unique_ptr<IFilter> filter(Nexel::Tests::createTestFilter());
    filter->AudioInit(44100, {.resetState = true, .maxBlockSize = frames});
    CAudioStream inputs[kChannels], outputs[kChannels];
    for (int i = 0; i < kChannels; ++i) {
        inputs[i].PointAt(sound.in[i], frames);
        outputs[i].PointAt(sound.out[i], frames);
    }
    CAudioStreams inputStreams(inputs, kChannels), outputStreams(outputs, kChannels);
    CProcessContext context;
    context.inputs = &inputStreams;
    context.outputs = &outputStreams;
    context.frameCount = frames;

    for (auto _ : state)
        render();
    state.counters["road_ns"] = Measure(render) - Measure([&] { filter->Process(context); });
    Nexel::Tests::createTestFilter = nullptr;
}

}

BENCHMARK(HostRoad)->Arg(16)->Arg(64)->Arg(512)->Arg(4096);
