#include "PlainDynamics.h"

#include "filters/dynamics/DynamicsKernel.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <limits>
#include <random>
#include <string>
#include <utility>
#include <vector>

using namespace PluginsFilters;

namespace {

using Settings = std::vector<std::pair<int, double>>;
using Channel = std::vector<float>;
using Sound = std::vector<Channel>;

PlainDynamics::Values With(const Settings& settings) {
    PlainDynamics::Values values = PlainDynamics::Defaults();
    for (const auto& [index, value] : settings)
        values[index] = value;
    return values;
}

template <int Channels>
typename TDynamicsKernel<Channels>::Values Cut(const PlainDynamics::Values& values) {
    typename TDynamicsKernel<Channels>::Values result;
    std::copy_n(values.begin(), result.size(), result.begin());
    return result;
}

/// Runs a sound through a processor in blocks of `blockSize` frames.
template <int Channels>
void Render(TDynamicsKernel<Channels>& processor, const Sound& in, Sound& out, int blockSize) {
    const int frames = int(in[0].size());
    out.assign(Channels, Channel(frames));
    for (int i = 0; i < frames; i += blockSize) {
        typename TDynamicsKernel<Channels>::Inputs inputs;
        typename TDynamicsKernel<Channels>::Outputs outputs;
        for (std::size_t c = 0; c < in.size(); ++c)
            inputs[c] = {in[c].data() + i, 1};
        for (int c = 0; c < Channels; ++c)
            outputs[c] = {out[c].data() + i, 1};
        processor.Process(inputs, outputs, std::min(blockSize, frames - i));
    }
}

template <int Channels>
Sound Render(const Settings& settings, const Sound& in, double sampleRate = 44100, int blockSize = 512) {
    TDynamicsKernel<Channels> processor;
    processor.SetSampleRate(sampleRate, int(in.size()) - Channels);
    processor.SetValues(Cut<Channels>(With(settings)));
    Sound out;
    Render(processor, in, out, blockSize);
    return out;
}

/// Tones, noise and pauses at changing levels, different in each channel.
Sound MakeSound(int channels, int frames) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> noise(-1, 1);
    Sound sound(channels, Channel(frames));
    for (int c = 0; c < channels; ++c)
        for (int i = 0; i < frames; ++i) {
            static constexpr float levels[] = {0.4f, 0.02f, 0.9f, 0, 0.1f};
            const float level = levels[(i / 700 + c) % 5];
            sound[c][i] = level * (0.8f * std::sin(0.05f * float(i) * float(1 + 0.7 * c)) + 0.2f * noise(random));
        }
    return sound;
}

template <int Channels>
void ExpectPlainSound(const std::string& name, const Settings& settings, double sampleRate, bool sideChain, int frames) {
    const Sound in = MakeSound(sideChain ? 2 * Channels : Channels, frames);
    const Sound out = Render<Channels>(settings, in, sampleRate);
    PlainDynamics plain(sampleRate, Channels, sideChain ? Channels : 0, With(settings));
    double worst = 0;
    for (int i = 0; i < frames; ++i) {
        double frame[4] = {};
        for (std::size_t c = 0; c < in.size(); ++c)
            frame[c] = in[c][i];
        plain.Process(frame);
        for (int c = 0; c < Channels; ++c)
            worst = std::max(worst, std::fabs(out[c][i] - frame[c]) / std::max(1.0, std::fabs(frame[c])));
    }
    // -130 dBFS
    EXPECT_LT(worst, 3.16e-7) << name << ", channels: " << Channels << ", sample rate: " << sampleRate
                              << ", side chain: " << sideChain;
}

const Settings compressor = {{UpThreshold, -20}, {UpRatio, 0.5}, {Attack, 0}, {AutoGain, 0}};

Settings operator+(Settings a, const Settings& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// clang-format off
const Settings everything = {
    {PreGain, 3}, {LowCut, 80}, {HighCut, 9000}, {SideChainLowCut, 150}, {SideChainHighCut, 6000}, {Attack, 2},
    {Hold, 3}, {Release, 50}, {AttackShape, 30}, {ReleaseShape, -40}, {RmsAverage, 20}, {VcaOpto, 60}, {PeakRms, 40},
    {UpThreshold, -25}, {UpKnee, 6}, {UpRatio, 0.3}, {UpDepth, 18}, {DownThreshold, -35}, {DownKnee, 4},
    {DownRatio, 2.5}, {DownDepth, 24}, {MakeupGain, 2}, {DryWet, 80}, {LimiterOn, 1}, {HardSoft, 40},
    {LimiterRelease, 30}, {PostGain, -1}};
// clang-format on

}

TEST(DynamicsSound, IsThatOfThePlainForm) {
    const struct {
        const char* name;
        Settings settings;
    } cases[] = {
        {"defaults", {}},
        {"compressor", {{UpThreshold, -20}, {UpRatio, 0.5}}},
        {"soft knee, limited depth", {{UpThreshold, -20}, {UpRatio, 0}, {UpKnee, 12}, {UpDepth, 9}}},
        {"expander", {{DownThreshold, -30}, {DownRatio, 4}, {DownKnee, 8}}},
        {"upward compression and expansion", {{DownThreshold, -20}, {DownRatio, 0.5}, {UpThreshold, -10}, {UpRatio, 1.5}}},
        {"shapes", compressor + Settings{{AttackShape, 100}, {ReleaseShape, -100}, {Attack, 5}, {Release, 30}, {Hold, 2}}},
        {"instant attack, hold, shaped release", compressor + Settings{{Hold, 1}, {Release, 30}, {ReleaseShape, 40}}},
        {"RMS", compressor + Settings{{PeakRms, 100}, {RmsAverage, 5}}},
        {"long RMS", compressor + Settings{{PeakRms, 70}, {RmsAverage, 60}}},
        {"feedback", compressor + Settings{{VcaOpto, 100}, {Attack, 10}}},
        {"feedback with RMS and side-chain cuts",
         compressor + Settings{{VcaOpto, 50}, {PeakRms, 50}, {RmsAverage, 8}, {SideChainLowCut, 300}, {SideChainHighCut, 3000}}},
        {"cuts", {{LowCut, 200}, {HighCut, 4000}}},
        {"limiter", {{PreGain, 12}, {LimiterOn, 1}, {LimiterRelease, 20}}},
        {"soft limiter", {{LimiterOn, 1}, {HardSoft, 100}, {LimiterRelease, 20}}},
        {"listen", {{SideChainListen, 1}, {SideChainLowCut, 500}, {StereoMode, 1}, {PostGain, 6}}},
        {"one channel dry", compressor + Settings{{EnableChannel2, 0}, {DryWet, 70}}},
        {"everything", everything},
    };
    for (const auto& test : cases)
        for (int oversample = 0; oversample < 3; ++oversample) {
            const Settings settings = test.settings + Settings{{Oversample, double(oversample)}};
            const std::string name = test.name + std::string(", oversampling ") + std::to_string(oversample);
            ExpectPlainSound<1>(name, settings, 44100, false, 5000);
            ExpectPlainSound<2>(name, settings, 44100, false, 5000);
        }
}

TEST(DynamicsSound, IsThatOfThePlainFormInEveryLayout) {
    for (double sampleRate : {8000.0, 32000.0, 384000.0}) {
        ExpectPlainSound<1>("everything", everything, sampleRate, true, 4000);
        ExpectPlainSound<1>("cuts beyond half the rate", {{HighCut, 20000}, {SideChainLowCut, 15000}}, sampleRate, true, 4000);
        ExpectPlainSound<2>("everything", everything + Settings{{Oversample, 2}}, sampleRate, true, 4000);
    }
    for (int mode = 0; mode < 2; ++mode)
        for (int link = 0; link < 7; ++link)
            for (int external = 0; external < 2; ++external)
                for (int oversample = 0; oversample < 3; ++oversample)
                    ExpectPlainSound<2>("mode " + std::to_string(mode) + ", link " + std::to_string(link) + ", external " +
                                            std::to_string(external) + ", oversampling " + std::to_string(oversample),
                                        compressor + Settings{{StereoMode, double(mode)},
                                                              {StereoLink, double(link)},
                                                              {SideChainInput, double(external)},
                                                              {Oversample, double(oversample)},
                                                              {VcaOpto, 30.0 * (link % 2)}},
                                        48000, true, 2000);
}

TEST(DynamicsSound, FollowsNewAveragingTimes) {
    const Sound in = MakeSound(2, 1000);
    for (double opto : {0, 50}) {
        const Settings settings = compressor + Settings{{PeakRms, 100}, {Oversample, 1}, {VcaOpto, opto}};
        TDynamicsKernel<2> processor;
        processor.SetSampleRate(44100, 0);
        PlainDynamics plain(44100, 2, 0, With(settings));
        for (double time : {40, 1, 30, 2000, 10, 11}) {
            const PlainDynamics::Values values = With(settings + Settings{{RmsAverage, time}});
            plain.Set(values);
            processor.SetValues(values);
            Sound out;
            Render(processor, in, out, 100);
            for (int i = 0; i < 1000; ++i) {
                double frame[] = {in[0][i], in[1][i]};
                plain.Process(frame);
                for (int c = 0; c < 2; ++c)
                    ASSERT_NEAR(out[c][i], frame[c], 3e-7) << time << " ms, frame " << i;
            }
        }
    }
}

TEST(DynamicsSound, LeavesTheInputAloneByDefault) {
    const Sound in = MakeSound(2, 10000);
    EXPECT_EQ(Render<2>({}, in), in);
    EXPECT_EQ(Render<1>({}, {in[0]})[0], in[0]);
}

TEST(DynamicsSound, IsSilentWithoutASampleRate) {
    TDynamicsKernel<2> processor;
    Sound out;
    Render(processor, MakeSound(2, 3000), out, 512);
    EXPECT_EQ(out, Sound(2, Channel(3000)));
}

TEST(DynamicsSound, DoesNotDependOnTheBlocks) {
    const Sound in = MakeSound(4, 3000);
    const Settings settings = everything + Settings{{SideChainInput, 1}, {Oversample, 2}};
    for (const Settings& values : {settings, settings + Settings{{VcaOpto, 0}}}) {
        const Sound whole = Render<2>(values, in, 44100, 3000);
        for (int blockSize : {1, 3, 64, 1000})
            EXPECT_EQ(Render<2>(values, in, 44100, blockSize), whole) << blockSize;
    }
}

TEST(DynamicsSound, IsTheSameOnEveryMachine) {
    const Sound in = MakeSound(2, 5000);
    for (double opto : {0, 60})
        for (double oversample : {0, 2}) {
            const Settings settings = everything + Settings{{VcaOpto, opto}, {Oversample, oversample}};
            TDynamicsKernel<2> processor;
            processor.UseNarrowVectors();
            processor.SetSampleRate(44100, 0);
            processor.SetValues(With(settings));
            Sound out;
            Render(processor, in, out, 512);
            EXPECT_EQ(out, Render<2>(settings, in)) << opto << " " << oversample;
        }
}

TEST(DynamicsSound, HasTheseSamples) {
    // clang-format off
    const struct {
        const char* name;
        Settings settings;
        /// These frames first, then the last of them again and again.
        std::vector<std::pair<float, float>> in;
        /// Expected frames, by position.
        std::vector<std::pair<int, std::pair<double, double>>> out;
    } cases[] = {
        {"compressor", compressor, {{0.5f, 0.25f}}, {{0, {0.2236068, 0.1118034}}}},
        {"half wet", compressor + Settings{{DryWet, 50}}, {{0.5f, 0.25f}}, {{0, {0.3618034, 0.1809017}}}},
        {"automatic gain", compressor + Settings{{AutoGain, 1}}, {{0.5f, 0.25f}}, {{0, {0.7071068, 0.3535534}}}},
        {"mid compressed, side left alone",
         compressor + Settings{{StereoMode, 1}, {StereoLink, 0}, {UpRatio, 0}, {EnableChannel2, 0}},
         {{0.5f, 0.3f}},
         {{0, {0.2, 0}}}},
        {"no link", compressor + Settings{{StereoLink, 0}}, {{0.5f, 0.125f}}, {{0, {0.2236068, 0.1118034}}}},
        {"average", compressor + Settings{{StereoLink, 1}}, {{0.5f, 0.125f}}, {{0, {0.2828427, 0.0707107}}}},
        {"min", compressor + Settings{{StereoLink, 2}}, {{0.5f, 0.125f}}, {{0, {0.4472136, 0.1118034}}}},
        {"max", compressor + Settings{{StereoLink, 3}}, {{0.5f, 0.125f}}, {{0, {0.2236068, 0.0559017}}}},
        {"flip", compressor + Settings{{StereoLink, 4}}, {{0.5f, 0.125f}}, {{0, {0.4472136, 0.0559017}}}},
        {"channel 1", compressor + Settings{{StereoLink, 5}}, {{0.5f, 0.125f}}, {{0, {0.2236068, 0.0559017}}}},
        {"channel 2", compressor + Settings{{StereoLink, 6}}, {{0.5f, 0.125f}}, {{0, {0.4472136, 0.1118034}}}},
        {"feedback settles",
         compressor + Settings{{VcaOpto, 100}, {Attack, 10}},
         {{0.5f, 0.5f}},
         {{199999, {0.2924018, 0.2924018}}}},
        {"default attack",
         compressor + Settings{{Attack, PlainDynamics::Defaults()[Attack]}},
         {{0.5f, 0.5f}},
         {{0, {0.3506104, 0.3506104}}, {1, {0.2777678, 0.2777678}}, {2, {0.2513863, 0.2513863}}, {3, {0.2388917, 0.2388917}}}},
        // The envelope has fallen from 1 to 0.109, which gives a gain of sqrt(0.1 / 0.109).
        {"release", compressor + Settings{{Release, 100}}, {{1, 1}, {0.01f, 0.01f}}, {{4410, {0.009578263, 0.009578263}}}},
        // It dips to 0.2488, below the input.
        {"shaped release",
         compressor + Settings{{Release, 0}, {ReleaseShape, -100}},
         {{0.5f, 0.5f}, {0.4f, 0.4f}},
         {{1, {0.2535858, 0.2535858}}}},
        {"RMS",
         compressor + Settings{{PeakRms, 100}, {RmsAverage, 10}, {Release, 0}},
         {{0.5f, 0.5f}},
         {{0, {0.5, 0.5}}, {100, {0.3232320, 0.3232320}}, {440, {0.2236068, 0.2236068}}, {5000, {0.2236068, 0.2236068}}}},
        {"soft limiter", {{LimiterOn, 1}, {HardSoft, 100}}, {{0.5f, 0.5f}}, {{9, {0.4416656, 0.4416656}}}},
        {"limiter keeps its gain below the knee",
         {{LimiterOn, 1}, {LimiterRelease, 0}},
         {{2, 2}, {0, 0}, {0, 0}, {0.9f, 0.9f}, {0, 0}},
         {{0, {1, 1}}, {1, {0, 0}}, {3, {0.45, 0.45}}}},
        {"2x impulse",
         {{Oversample, 1}},
         {{1, 1}, {0, 0}},
         {{0, {0.002900902, 0.002900902}}, {1, {0.1024642, 0.1024642}}, {2, {0.5239111, 0.5239111}}, {3, {0.6113029, 0.6113029}}, {4, {-0.2391219, -0.2391219}}}},
        {"4x impulse",
         {{Oversample, 2}},
         {{1, 1}, {0, 0}},
         {{0, {8.415235e-06, 8.415235e-06}}, {1, {0.004321159, 0.004321159}}, {2, {0.09782283, 0.09782283}}, {3, {0.4906343, 0.4906343}}, {4, {0.6320326, 0.6320326}}}},
        {"4x constant", {{Oversample, 2}}, {{1, 1}}, {{9999, {1, 1}}}},
    };
    // clang-format on
    for (const auto& test : cases) {
        Sound in(2, Channel(test.out.back().first + 1));
        for (std::size_t i = 0; i < in[0].size(); ++i)
            std::tie(in[0][i], in[1][i]) = test.in[std::min(i, test.in.size() - 1)];
        const Sound out = Render<2>(test.settings, in);
        for (const auto& [position, expected] : test.out) {
            EXPECT_NEAR(out[0][position], expected.first, 1e-7) << test.name << ", frame " << position;
            EXPECT_NEAR(out[1][position], expected.second, 1e-7) << test.name << ", frame " << position;
        }
        // One channel alone is channel 1 of two equal ones.
        if (test.in[0].first == test.in[0].second) {
            const Sound mono = Render<1>(test.settings, {in[0]});
            for (const auto& [position, expected] : test.out)
                EXPECT_NEAR(mono[0][position], expected.first, 1e-7) << test.name << ", mono, frame " << position;
        }
    }
}

/// A passage that no recording should hold, with ordinary sound before and after it.
TEST(DynamicsSound, StaysFiniteAndRecovers) {
    const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
    const Settings fast = {{Release, 20}, {RmsAverage, 20}, {LimiterRelease, 10}, {PeakRms, 50}, {Oversample, 1}};
    const struct {
        const char* name;
        Settings settings;
        std::vector<float> passage;
    } cases[] = {
        {"not a number", everything + fast, {nan, -nan}},
        {"infinite", everything + fast, {infinity, -infinity, infinity}},
        {"200 dB", everything + fast, std::vector<float>(1000, 1e10f)},
        {"largest float", everything + fast, {FLT_MAX, -FLT_MAX, FLT_MAX}},
    };
    for (const auto& test : cases) {
        const int frames = 200000, start = 3000;
        Sound clean = MakeSound(2, frames), damaged = clean;
        for (std::size_t i = 0; i < test.passage.size(); ++i)
            damaged[0][start + i] = test.passage[i];
        const Sound expected = Render<2>(test.settings, clean), out = Render<2>(test.settings, damaged);
        for (const Channel& channel : out)
            for (int i = 0; i < frames; ++i)
                ASSERT_TRUE(std::isfinite(channel[i])) << test.name << ", frame " << i;
        for (int c = 0; c < 2; ++c)
            for (int i = frames - 1000; i < frames; ++i)
                ASSERT_NEAR(out[c][i], expected[c][i], 3e-7) << test.name << ", frame " << i;
    }
}

TEST(DynamicsSound, RecoversFromRunawayFeedback) {
    const Settings calm = compressor + Settings{{VcaOpto, 100}, {Release, 20}, {RmsAverage, 20}, {PeakRms, 50}};
    const int frames = 30000;
    const Sound in = MakeSound(2, frames), expected = Render<2>(calm, in);
    TDynamicsKernel<2> processor;
    processor.SetSampleRate(44100, 0);
    processor.SetValues(With(calm + Settings{{UpRatio, 2}}));
    Sound out;
    Render(processor, in, out, 512);
    // The level has stopped 200 dB above full scale, which is 220 dB above the threshold.
    EXPECT_NEAR(20 * std::log10(processor.GetGains()[0]), 220, 1e-6);

    processor.SetValues(With(calm));
    Render(processor, in, out, 512);
    for (int i = frames - 1000; i < frames; ++i)
        ASSERT_NEAR(out[0][i], expected[0][i], 3e-7) << i;
}
