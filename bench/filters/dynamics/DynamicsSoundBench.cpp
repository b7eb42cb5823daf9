#include "filters/dynamics/DynamicsKernel.h"
#include "tests/filters/dynamics/PlainDynamics.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <random>
#include <utility>
#include <vector>

// Time for one stereo frame, for the plain form of the chain and for the processor. Machines differ; the ratio counts.

using namespace PluginsFilters;

namespace {

using Settings = std::vector<std::pair<int, double>>;

const Settings defaults = {};
const Settings softKnee = {{UpThreshold, -20}, {UpRatio, 0.3}, {UpKnee, 6}, {Attack, 5}, {Release, 100}};
const Settings softKnee4x = {{UpThreshold, -20}, {UpRatio, 0.3}, {UpKnee, 6}, {Attack, 5}, {Release, 100}, {Oversample, 2}};
// clang-format off
const Settings everything4x = {
    {PreGain, 3}, {LowCut, 80}, {HighCut, 9000}, {SideChainLowCut, 150}, {SideChainHighCut, 6000}, {Attack, 2}, {Hold, 3},
    {Release, 50}, {AttackShape, 30}, {ReleaseShape, -40}, {RmsAverage, 20}, {VcaOpto, 60}, {PeakRms, 40},
    {UpThreshold, -25}, {UpKnee, 6}, {UpRatio, 0.3}, {UpDepth, 18}, {DownThreshold, -35}, {DownKnee, 4}, {DownRatio, 2.5},
    {DownDepth, 24}, {EnableHistory, 1}, {MakeupGain, 2}, {DryWet, 80}, {LimiterOn, 1}, {HardSoft, 40}, {LimiterRelease, 30},
    {PostGain, -1}, {Oversample, 2}};
// clang-format on

constexpr int frameCount = 1 << 15, blockSize = 512;

std::vector<float> MakeSound() {
    std::mt19937 random(1);
    std::normal_distribution<float> noise(0, 0.1f);
    std::vector<float> samples(2 * frameCount);
    for (int i = 0; i < frameCount; ++i) {
        const float level = 0.05f + 0.6f * float(i % 8192 < 4096);
        samples[2 * i] = level * (std::sin(0.05f * float(i)) + noise(random));
        samples[2 * i + 1] = level * (std::sin(0.031f * float(i)) + noise(random));
    }
    return samples;
}

PlainDynamics::Values With(const Settings& settings) {
    PlainDynamics::Values values = PlainDynamics::Defaults();
    for (const auto& [index, value] : settings)
        values[index] = value;
    return values;
}

void CountFrames(benchmark::State& state) {
    state.counters["frame"] = benchmark::Counter(frameCount,
                                                 benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void Plain(benchmark::State& state, const Settings& settings) {
    const std::vector<float> in = MakeSound();
    std::vector<float> out(in.size());
    PlainDynamics plain(44100, 2, 0, With(settings));
    for (auto _ : state) {
        for (int i = 0; i < frameCount; ++i) {
            double frame[] = {in[2 * i], in[2 * i + 1]};
            plain.Process(frame);
            out[2 * i] = float(frame[0]);
            out[2 * i + 1] = float(frame[1]);
        }
        benchmark::ClobberMemory();
    }
    CountFrames(state);
}

/// `moving`: a parameter that is automated, a little in every block.
void Processor(benchmark::State& state, const Settings& settings, std::optional<ParamIndex> moving = {}) {
    const std::vector<float> in = MakeSound();
    std::vector<float> left(frameCount), right(frameCount), out(in.size());
    for (int i = 0; i < frameCount; ++i)
        left[i] = in[2 * i], right[i] = in[2 * i + 1];
    TDynamicsKernel<2> processor;
    processor.SetSampleRate(44100, 0);
    processor.SetValues(With(settings));
    const PlainDynamics::Values values = With(settings);
    for (auto _ : state) {
        for (int i = 0; i < frameCount; i += blockSize) {
            if (moving) {
                PlainDynamics::Values increments{};
                increments[*moving] = 1.0 / blockSize;
                processor.MapParamValues(increments, 1);
            }
            processor.Process({{{&left[i], 1}, {&right[i], 1}}}, {{{&out[i], 1}, {&out[i + frameCount], 1}}}, blockSize,
                              moving ? 1 : 0);
            if (moving)
                processor.SetValues(values);
        }
        benchmark::ClobberMemory();
    }
    CountFrames(state);
}

/// The new value and one frame, after the longest averaging time has filled at 192 kHz and 4x.
void ShortenAveraging(benchmark::State& state) {
    const Settings settings = {{PeakRms, 100}, {VcaOpto, 50}, {Oversample, 2}, {RmsAverage, 2000}};
    PlainDynamics::Values values = With(settings);
    TDynamicsKernel<2> processor;
    processor.SetSampleRate(192000, 0);
    const float in = 0.5f;
    float out;
    const auto process = [&](double averagingTime, int frames) {
        values[RmsAverage] = averagingTime;
        processor.SetValues(values);
        processor.Process({{{&in, 0}, {&in, 0}}}, {{{&out, 0}, {&out, 0}}}, frames);
    };
    for (auto _ : state) {
        state.PauseTiming();
        process(2000, 2 * 192000);
        state.ResumeTiming();
        process(1, 1);
    }
}

}

BENCHMARK_CAPTURE(Plain, defaults, defaults);
BENCHMARK_CAPTURE(Processor, defaults, defaults);
BENCHMARK_CAPTURE(Plain, softKnee, softKnee);
BENCHMARK_CAPTURE(Processor, softKnee, softKnee);
BENCHMARK_CAPTURE(Plain, softKnee4x, softKnee4x);
BENCHMARK_CAPTURE(Processor, softKnee4x, softKnee4x);
BENCHMARK_CAPTURE(Plain, everything4x, everything4x);
BENCHMARK_CAPTURE(Processor, everything4x, everything4x);
BENCHMARK_CAPTURE(Processor, movingThreshold, softKnee, UpThreshold);
BENCHMARK_CAPTURE(Processor, movingPostGain, softKnee, PostGain);
BENCHMARK_CAPTURE(Processor, movingCutEverything4x, everything4x, SideChainLowCut);
BENCHMARK(ShortenAveraging)->Iterations(10)->Unit(benchmark::kMicrosecond);
