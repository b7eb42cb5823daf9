#include "AllocationCount.h"
#include "PlainDynamics.h"

#include "audio/AudioStream.h"
#include "audio/FilterPropertiesVariations.h"
#include "audio/IProcessInfo.h"
#include "core/Dirty.h"
#include "datamodel/IParamInfo.h"
#include "datamodel/IParamValueToText.h"
#include "filters/dynamics/Dynamics.h"
#include "filters/dynamics/StereoDynamics.h"
#include "math/IFunction.h"
#include "math/IParamPositionMapper.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <memory>
#include <random>
#include <string>
#include <utility>
#include <vector>

using namespace PluginsFilters;
using namespace Nexel::Audio::DSP;

namespace {

using Settings = std::vector<std::pair<int, double>>;
using Sound = std::vector<std::vector<float>>;

const Settings compressor = {{UpThreshold, -20}, {UpRatio, 0.5}, {Attack, 0}};

/// Drives a processor as the plug-in does: changed values come with the next block and ramp over it.
class Host {
public:
    explicit Host(std::unique_ptr<IFilter> filter, const Settings& settings = {}, double sampleRate = 44100)
        : m_filter(std::move(filter)) {
        m_changes.InitInputs(*m_filter, 1);
        m_changes.InitDefaults(*m_filter, 1);
        m_changes.ApplyPendingChanges();
        Init(sampleRate, 0, true);
        Set(settings);
        m_filter->UpdateInputs(m_changes.GetPendingProperties());
        m_changes.ApplyPendingChanges();
        m_changed = false;
    }

    void Init(double sampleRate, int configuration, bool reset) {
        m_filter->AudioInit(sampleRate, {.resetState = reset, .maxBlockSize = 4096, .ioConfigurationIndex = configuration});
    }

    void Set(const Settings& settings) {
        for (const auto& [index, value] : settings) {
            m_changes.GetPendingProperties().GetParamsValues().Set(index, value);
            m_changes.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(index).SetDirty();
            m_changed = true;
        }
    }

    /// Processes in place: the first channels of `sound` receive the output.
    void Process(Sound& sound, int stride = 1) {
        std::vector<CAudioStream> streams;
        for (auto& channel : sound)
            streams.emplace_back(channel.data(), int(channel.size()), 0, stride, false);
        CAudioStreams inputs(streams.data(), int(streams.size()), false);
        CAudioStreams outputs(streams.data(),
                              std::min(int(streams.size()), m_filter->GetCurrentIOConfiguration().GetOutputs().GetCount()), false);
        CProcessContext context;
        context.inputs = &inputs;
        context.outputs = &outputs;
        context.frameCount = int(sound[0].size()) / stride;
        if (m_changed) {
            m_changes.PrepareVariations(context.frameCount);
            context.paramsChanges = &m_changes;
        }
        m_filter->Process(context);
        if (m_changed)
            m_changes.ApplyPendingChanges();
        m_changed = false;
    }

    double GetOutput(int index) {
        m_filter->UpdateOutputParams();
        return m_filter->GetOutputParamsValues().Get(index);
    }
    double GetMeter(int index) {
        m_filter->UpdateOutputParams();
        return m_filter->GetPrivateOutputParamsValues().Get(index);
    }
    double GetCurveValue(int index, double x) {
        m_filter->UpdateOutputParams();
        m_filter->UpdateOutputData();
        return m_filter->GetOutputCurves().Get(index).GetValue(x);
    }

    IFilter* operator->() { return m_filter.get(); }
    IFilter& operator*() { return *m_filter; }

private:
    std::unique_ptr<IFilter> m_filter;
    CFilterPropertiesVariations m_changes;
    bool m_changed = false;
};

Host Stereo(const Settings& settings = {}, double sampleRate = 44100) {
    return Host(std::make_unique<CMSLRDynamics>(), settings, sampleRate);
}

Host Mono(const Settings& settings = {}, double sampleRate = 44100) {
    return Host(std::make_unique<CDynamics>(), settings, sampleRate);
}

Sound Constant(int channels, int frames, float value) {
    return Sound(channels, std::vector<float>(frames, value));
}

std::string GetText(const IFilter& filter, int index, double value) {
    char* text = nullptr;
    filter.GetInputParamsInfo().Get(index).GetValueToText().ValueToText(value, text);
    const std::string result = text;
    delete[] text;
    return result;
}

}

TEST(DynamicsFilter, ShowsItsValuesAsTexts) {
    CStereoDynamics filter;
    // clang-format off
    const struct {
        int index;
        double value;
        const char* text;
    } cases[] = {
        {LowCut, 5.01, "--"},      {LowCut, 120, "120 "},      {SideChainLowCut, 1500, "1.50 k"}, {HighCut, 21999.99, "--"},
        {HighCut, 12345, "12.3 k"}, {UpDepth, 60, "oo"},        {DownDepth, 12, "12.0"},          {UpRatio, 0, "oo:1"},
        {UpRatio, 0.25, "4.00:1"},  {DownRatio, 2, "1:2.00"},   {StereoLink, 5, "Ch1: L/M"},      {PreGain, 3, "+3.0"},
        {AttackShape, -40, "-40"},  {Oversample, 2, "4x"},      {EnableChannel2, 0, "Disabled"},
    };
    // clang-format on
    for (const auto& test : cases)
        EXPECT_EQ(GetText(filter, test.index, test.value), test.text) << test.index << " " << test.value;
}

TEST(DynamicsFilter, MapsPositionsOfItsControls) {
    CStereoDynamics filter;
    const struct {
        int index;
        double position, value;
    } cases[] = {
        {Attack, 0.5, 61.2772}, {RmsAverage, 0.5, 181.907}, {UpRatio, 0, 2},    {UpRatio, 0.5, 1},
        {UpRatio, 1, 0},        {DownRatio, 0.5, 1},        {DownRatio, 1, 30}, {LowCut, 0.5, 273.861},
    };
    for (const auto& test : cases) {
        const auto& mapper = filter.GetInputParamsInfo().Get(test.index).GetPositionMapper();
        EXPECT_NEAR(mapper.PositionToValue(test.position), test.value, 1e-3) << test.index;
        EXPECT_NEAR(mapper.ValueToPosition(test.value), test.position, 1e-6) << test.index;
    }
}

TEST(DynamicsFilter, DescribesBothProcessors) {
    CStereoDynamics stereo;
    CDynamics mono;
    EXPECT_EQ(stereo.GetInputParamsInfo().GetCount(), 38);
    EXPECT_EQ(mono.GetInputParamsInfo().GetCount(), 34);
    EXPECT_STREQ(mono.GetInputParamsInfo().Get(33).GetName(), "Post Gain");
    EXPECT_STREQ(mono.GetOutputParamsInfo().Get(0).GetName(), "GR");
    EXPECT_STREQ(stereo.GetOutputParamsInfo().Get(2).GetName(), "GR(2)");
    EXPECT_EQ(mono.GetPrivateOutputParamsInfo().GetCount(), 4);
    EXPECT_EQ(mono.GetOutputCurvesInfo().GetCount(), 3);
    EXPECT_EQ(stereo.GetOutputCurvesInfo().GetCount(), 5);

    const auto& configurations = stereo.GetProcessInfo().GetIOConfigurations();
    ASSERT_EQ(configurations.GetCount(), 3);
    const int inputs[] = {4, 4, 2}, buses[] = {2, 1, 1};
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(configurations.Get(i).GetInputs().GetCount(), inputs[i]);
        EXPECT_EQ(configurations.Get(i).GetInputBuses().GetCount(), buses[i]);
    }
    EXPECT_EQ(configurations.Get(0).GetInputBuses().Get(1).GetFirstChannel(), 2);

    for (int i = 0; i < StereoParamCount; ++i)
        EXPECT_EQ(stereo.GetInputParamsInfo().Get(i).GetDefaultValue(), PlainDynamics::Defaults()[i]) << i;

    EXPECT_EQ(stereo.MatchName(2, "Dynamics"), -1);
    EXPECT_EQ(stereo.MatchName(2, "Reverb"), 0);
    EXPECT_EQ(stereo.MatchName(2, nullptr), -1);
    EXPECT_EQ(stereo.MatchName(1, "Reverb"), -1);
}

TEST(DynamicsFilter, RampsChangedValues) {
    Host host = Stereo();
    host.Set({{PreGain, 6}});
    Sound sound = Constant(4, 4, 1);
    host.Process(sound);
    const double expected[] = {1, 1.188502, 1.412538, 1.678804};
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(sound[0][i], expected[i], 1e-6);
    sound = Constant(4, 4, 1);
    host.Process(sound);
    EXPECT_NEAR(sound[1][0], 1.995262, 1e-6);
}

TEST(DynamicsFilter, SoundsLikeThePlainFormWhileValuesMove) {
    PlainDynamics::Values from = PlainDynamics::Defaults();
    const Settings start = {{UpThreshold, -10}, {UpRatio, 0.8},        {Attack, 1},     {Hold, 0},      {LowCut, 100},
                            {VcaOpto, 20},      {SideChainLowCut, 50}, {RmsAverage, 5}, {LimiterOn, 1}, {Oversample, 1}};
    const Settings end = {{PreGain, 6},       {LowCut, 300}, {SideChainHighCut, 4000}, {Attack, 3},          {Release, 60},
                          {VcaOpto, 60},      {PeakRms, 50}, {UpThreshold, -30},       {UpKnee, 10},         {UpRatio, 0.2},
                          {MakeupGain, 3},    {DryWet, 60},  {HardSoft, 30},           {LimiterRelease, 50}, {PostGain, -6},
                          {EnableChannel1, 0}};
    for (const auto& [index, value] : start)
        from[index] = value;
    PlainDynamics::Values to = from;
    for (const auto& [index, value] : end)
        to[index] = value;

    Host host = Stereo(start);
    PlainDynamics plain(44100, 2, 2, from);
    const int frames = 500;
    for (int block = 0; block < 4; ++block) {
        Sound sound = Constant(4, frames, 0);
        for (int i = 0; i < frames; ++i)
            for (int c = 0; c < 4; ++c)
                sound[c][i] = float(0.7 * std::sin(0.02 * (block * frames + i) * (c + 1)));
        const Sound in = sound;
        if (block == 1) {
            host.Set(end);
            plain.Ramp(from, to, frames);
        }
        host.Process(sound);
        for (int i = 0; i < frames; ++i) {
            double frame[] = {in[0][i], in[1][i], in[2][i], in[3][i]};
            plain.Process(frame);
            for (int c = 0; c < 2; ++c)
                ASSERT_NEAR(sound[c][i], frame[c], 3e-7) << "block " << block << ", frame " << i;
        }
        if (block == 1)
            plain.Set(to);
    }
}

// These keep the kernel in its chunks, each frame with settings of its own.
TEST(DynamicsFilter, SoundsLikeThePlainFormWhileGainsAndCurveMove) {
    const Settings start = {{UpThreshold, -20}, {UpRatio, 0.3}, {UpKnee, 6}, {Attack, 1}, {LimiterOn, 1}, {HardSoft, 50}};
    const Settings turns = {{UpThreshold, -35}, {UpKnee, 0},  {UpRatio, 1},  {UpDepth, 3},  {DownRatio, 2},      {MakeupGain, 6},
                            {PreGain, 9},       {DryWet, 20}, {VcaOpto, 70}, {HardSoft, 5}, {EnableChannel2, 0}, {PostGain, -12}};
    for (const Settings& layout : {Settings{}, {{StereoLink, 0}, {Oversample, 2}}, {{VcaOpto, 30}, {PeakRms, 50}, {Oversample, 1}}})
        for (const auto& [index, value] : turns) {
            Settings settings = start;
            settings.insert(settings.end(), layout.begin(), layout.end());
            PlainDynamics::Values from = PlainDynamics::Defaults();
            for (const auto& setting : settings)
                from[setting.first] = setting.second;
            PlainDynamics::Values to = from;
            to[index] = value;

            const int frames = 301;
            Host host = Stereo(settings);
            host.Set({{index, value}});
            PlainDynamics plain(44100, 2, 2, from);
            plain.Ramp(from, to, frames);
            Sound sound = Constant(4, frames, 0);
            for (int i = 0; i < frames; ++i)
                for (int c = 0; c < 2; ++c)
                    sound[c][i] = float(0.7 * std::sin(0.02 * i * (c + 1)));
            const Sound in = sound;
            host.Process(sound);
            for (int i = 0; i < frames; ++i) {
                double frame[] = {in[0][i], in[1][i], 0, 0};
                plain.Process(frame);
                for (int c = 0; c < 2; ++c)
                    ASSERT_NEAR(sound[c][i], frame[c], 3e-7) << "parameter " << index << ", frame " << i;
            }
        }
}

// Somebody turns every control while it plays, in blocks of any length.
TEST(DynamicsFilter, SoundsAndMeasuresLikeThePlainFormWhateverIsTurned) {
    const double sampleRates[] = {8000, 22050, 44100, 96000, 384000};
    for (int session = 0; session < 20; ++session) {
        SCOPED_TRACE("session " + std::to_string(session));
        std::mt19937 random(session);
        const auto draw = [&] { return random() / 0x1p32; };
        const int channels = 1 + session % 2;
        const double sampleRate = sampleRates[session % 5];
        Host host = channels == 1 ? Mono({}, sampleRate) : Stereo({}, sampleRate);
        PlainDynamics::Values values = PlainDynamics::Defaults();
        PlainDynamics plain(sampleRate, channels, channels, values);

        for (int block = 0, position = 0; block < 150; ++block) {
            const int frames = 1 + int(300 * draw() * draw());
            if (block % 50 == 49) {
                host->Reset();
                plain.Reset();
            }
            const PlainDynamics::Values before = values;
            for (int turns = int(random() % 4); turns > 0; --turns) {
                const int index = int(random() % host->GetInputParamsInfo().GetCount());
                // The ends of a range come often: that is where things are switched off.
                const double turn = std::clamp(1.3 * draw() - 0.15, 0.0, 1.0);
                values[index] = host->GetInputParamsInfo().Get(index).GetPositionMapper().PositionToValue(turn);
                // Beyond these, feedback and shapes make chaos, in which any rounding grows without end.
                values[Release] = std::max(values[Release], 5.0);
                values[UpRatio] = std::min(values[UpRatio], 1.0);
                values[DownRatio] = std::max(values[DownRatio], 0.7);
                host.Set({{index, values[index]}});
            }

            Sound sound = Constant(2 * channels, frames, 0);
            for (int c = 0; c < 2 * channels; ++c) {
                const double level = std::pow(10, -3 * draw() * draw());
                for (int i = 0; i < frames; ++i)
                    sound[c][i] = float(level * (0.8 * std::sin(0.03 * (position + i) * (c + 1)) + 0.4 * draw() - 0.2));
            }
            position += frames;
            const Sound in = sound;
            host.Process(sound);

            plain.Ramp(before, values, frames);
            for (int i = 0; i < frames; ++i) {
                double frame[4] = {};
                for (int c = 0; c < 2 * channels; ++c)
                    frame[c] = in[c][i];
                plain.Process(frame);
                for (int c = 0; c < channels; ++c)
                    ASSERT_NEAR(sound[c][i], frame[c], 3e-7 * std::max(1.0, std::fabs(frame[c]))) << "block " << block;
            }
            plain.Set(values);

            int index = 0;
            for (const double output : plain.GetOutputs())
                ASSERT_NEAR(host.GetOutput(index++), output, 1e-4) << "block " << block;
            index = 0;
            for (const double meter : plain.GetMeters())
                ASSERT_NEAR(host.GetMeter(index++), meter, 1e-4) << "block " << block;
        }
    }
}

TEST(DynamicsFilter, WritesOnlyOrdinaryFloats) {
    const struct {
        double postGain;
        float in, out;
    } cases[] = {{20, FLT_MAX, FLT_MAX}, {20, -FLT_MAX, -FLT_MAX}, {-20, FLT_MIN, 0}, {std::nan(""), 0.5f, 0}};
    for (const auto& test : cases) {
        const Settings settings = {{PostGain, test.postGain}};
        Sound sound = Constant(4, 1, test.in), monoSound = Constant(2, 1, test.in);
        Stereo(settings).Process(sound);
        Mono(settings).Process(monoSound);
        EXPECT_EQ(sound[1][0], test.out) << test.postGain;
        EXPECT_EQ(monoSound[0][0], test.out) << test.postGain;
    }
}

TEST(DynamicsFilter, StartsCleanAfterAReset) {
    const Settings settings = {{LowCut, 30},   {HighCut, 500}, {SideChainLowCut, 40}, {Oversample, 2}, {UpThreshold, -30},
                               {UpRatio, 0.2}, {VcaOpto, 50},  {PeakRms, 50},         {Hold, 100},     {LimiterOn, 1}};
    Host used = Stereo(settings), fresh = Stereo(settings);
    Sound loud = Constant(4, 3000, 90);
    used.Process(loud);
    ASSERT_LT(used.GetOutput(4), -1) << "the limiter is at work";
    used->Reset();
    for (int meter = 0; meter < 8; ++meter)
        EXPECT_EQ(used.GetMeter(meter), -60) << meter;
    EXPECT_EQ(used.GetOutput(4), 0);

    Sound sound = Constant(4, 3000, 0.1f), expected = sound;
    used.Process(sound);
    fresh.Process(expected);
    EXPECT_EQ(sound, expected);
}

TEST(DynamicsFilter, ReadsAllInputsOfAFrameBeforeItWrites) {
    // Interleaved and in place: both channels and the side chain lie in one buffer.
    std::vector<float> samples;
    for (int i = 0; i < 4 * 300; ++i)
        samples.push_back(float(std::sin(0.01 * i)));
    const std::vector<float> in = samples;
    Host host = Stereo({{SideChainInput, 1}});
    std::vector<CAudioStream> streams;
    for (int c = 0; c < 4; ++c)
        streams.emplace_back(samples.data(), int(samples.size()), c, 4, false);
    // The outputs change places.
    std::vector<CAudioStream> swapped = {streams[1], streams[0]};
    CAudioStreams inputs(streams.data(), 4, false), outputs(swapped.data(), 2, false);
    CProcessContext context;
    context.inputs = &inputs;
    context.outputs = &outputs;
    context.frameCount = 300;
    host->Process(context);
    for (int i = 0; i < 300; ++i) {
        EXPECT_EQ(samples[4 * i], in[4 * i + 1]);
        EXPECT_EQ(samples[4 * i + 1], in[4 * i]);
        EXPECT_EQ(samples[4 * i + 2], in[4 * i + 2]);
    }
}

TEST(DynamicsFilter, KnowsItsTail) {
    const struct {
        Settings settings;
        int tail;
    } cases[] = {
        {{}, 303061},
        {{{DownRatio, 2}}, 663665},
        {{{Release, 0}, {RmsAverage, 1}, {LimiterRelease, 0}}, 22050},
    };
    for (const auto& test : cases) {
        Host stereo = Stereo(test.settings), mono = Mono(test.settings);
        EXPECT_EQ(stereo->GetTailSize(), 0);
        Sound frame = Constant(4, 1, 0.5f), monoFrame = Constant(2, 1, 0.5f);
        stereo.Process(frame);
        mono.Process(monoFrame);
        EXPECT_EQ(stereo->GetTailSize(), test.tail);
        EXPECT_EQ(mono->GetTailSize(), test.tail);
        stereo->Reset();
        EXPECT_EQ(stereo->GetTailSize(), 0);
    }
}

TEST(DynamicsFilter, ReportsGainsAndLevels) {
    Host stereo = Stereo(compressor), mono = Mono(compressor);
    Sound sound = Constant(4, 100, 0.5f), monoSound = Constant(2, 100, 0.5f);
    stereo.Process(sound);
    mono.Process(monoSound);
    for (Host* host : {&stereo, &mono}) {
        EXPECT_NEAR(host->GetOutput(0), -6.98970, 1e-5);
        EXPECT_NEAR(host->GetOutput(1), 3.01030, 1e-5);
        EXPECT_NEAR(host->GetMeter(0), -6.02060, 1e-5);
        EXPECT_NEAR(host->GetCurveValue(0, 0), 0, 1e-9);
        EXPECT_NEAR(host->GetCurveValue(1, -6.1), 10 - 20 + 0.5 * 13.9, 1e-9);
        EXPECT_EQ(host->GetCurveValue(1, -6.0), -120);
    }
    // A disabled channel shows no reduction, but the gains behind it.
    stereo.Set({{EnableChannel1, 0}, {AutoGain, 0}, {PostGain, 2}});
    stereo.Process(sound);
    EXPECT_EQ(stereo.GetOutput(0), 0);
    EXPECT_NEAR(stereo.GetOutput(1), 2, 1e-9);
    EXPECT_NEAR(stereo.GetCurveValue(0, 0), -10, 1e-9);

    Host peak = Stereo();
    Sound burst = Constant(4, 8821, 0);
    burst[0][0] = 1;
    peak.Process(burst);
    EXPECT_NEAR(peak.GetMeter(0), -20, 1e-6);
    EXPECT_EQ(peak.GetMeter(1), 0);
    EXPECT_EQ(peak.GetMeter(4), -60);
}

TEST(DynamicsFilter, KeepsAHistoryOfItsGainReduction) {
    Host stereo = Stereo(compressor), mono = Mono(compressor);
    for (Host* host : {&stereo, &mono}) {
        host->Set({{EnableHistory, 1}});
        Sound sound = Constant(4, 4000, 0.5f);
        host->Process(sound);
        EXPECT_EQ(host->GetCurveValue(2, -7), 0) << "it starts at the end of the block that turns it on";
        sound = Constant(4, 4000, 0.5f);
        host->Process(sound);
        EXPECT_NEAR(host->GetCurveValue(2, -7), 1, 1e-6);
        EXPECT_NEAR(host->GetCurveValue(2, 3), 0, 1e-6);
        // Either change of the switch clears it.
        host->Set({{HistoryReset, 1}, {UpRatio, 1}});
        host->Process(sound);
        host->Process(sound);
        EXPECT_NEAR(host->GetCurveValue(2, -7), 0, 1e-6);
        EXPECT_NEAR(host->GetCurveValue(2, 0), 1, 1e-6);
    }
}

TEST(DynamicsFilter, MarksChangedCurves) {
    Host host = Stereo();
    auto& dirty = host->GetOutputCurvesDirty();
    const auto take = [&] {
        host->UpdateOutputParams();
        host->UpdateOutputData();
        std::string changed;
        for (int i = 0; i < dirty.GetCount(); ++i) {
            changed += dirty.Get(i).IsDirty() ? '1' : '0';
            dirty.Get(i).ClearDirty();
        }
        return changed;
    };
    EXPECT_EQ(take(), "11010");
    EXPECT_EQ(take(), "00000");
    Sound sound = Constant(4, 10, 0);
    sound[0][9] = 0.5f;
    host.Process(sound);
    EXPECT_EQ(take(), "01111");
    host.Set({{UpRatio, 0.5}});
    host.Process(sound);
    EXPECT_EQ(take(), "11111");
}

TEST(DynamicsFilter, ClonesWithSettingsAndMeters) {
    Host host = Stereo(compressor);
    Sound sound = Constant(4, 100, 0.5f);
    host.Process(sound);
    host->UpdateOutputParams();
    std::unique_ptr<IFilter> clone(host->Clone());
    EXPECT_NEAR(clone->GetOutputParamsValues().Get(0), -6.98970, 1e-5);
    clone->UpdateOutputParams();
    EXPECT_NEAR(clone->GetPrivateOutputParamsValues().Get(1), -6.0206, 1e-4);
    clone->UpdateOutputData();
    EXPECT_EQ(clone->GetOutputCurves().Get(0).GetValue(-5), -5) << "no curve before values are applied";

    // Initialised without default values, it goes on with those of its source, whatever the layout.
    clone->AudioInit(96000, {.ioConfigurationIndex = 2});
    clone->UpdateOutputData();
    EXPECT_NEAR(clone->GetOutputCurves().Get(0).GetValue(-10), -5, 1e-9);
}

TEST(DynamicsFilter, SurvivesANewRateAndLayout) {
    Host host = Stereo({{SideChainInput, 1}, {UpThreshold, -20}, {UpRatio, 0}, {Attack, 0}, {AutoGain, 0}});
    Sound sound = Constant(4, 1000, 0.5f);
    sound[2] = sound[3] = std::vector<float>(1000, 0.05f);
    host.Process(sound);
    EXPECT_EQ(sound[0][999], 0.5f) << "the side chain is below the threshold";

    // Without a side chain the main signal is what counts.
    host.Init(8000, 2, false);
    sound = Constant(2, 1000, 0.5f);
    host.Process(sound);
    EXPECT_NEAR(sound[0][999], 0.1, 1e-6);
    EXPECT_EQ(host->GetTailSize(), int((0.4 * 8000) * std::pow(5, 1.5) + 4 * 0.6 * 8000 + 0.5));

    // Too few streams: nothing is written.
    host.Init(8000, 0, false);
    sound = Constant(2, 100, 0.5f);
    host.Process(sound);
    EXPECT_EQ(sound, Constant(2, 100, 0.5f));
}

TEST(DynamicsFilter, AllocatesNothingOnTheAudioThread) {
    Host host = Stereo(compressor);
    // Owned by the test: what the host here allocates for each block is not the processor's.
    std::vector<float> samples(4 * 256, 0.3f);
    std::vector<CAudioStream> streams;
    for (int c = 0; c < 4; ++c)
        streams.emplace_back(samples.data() + 256 * c, 256, 0, 1, false);
    CAudioStreams inputs(streams.data(), 4, false), outputs(streams.data(), 2, false);
    CFilterPropertiesVariations changes;
    changes.InitInputs(*host, 1);
    changes.InitDefaults(*host, 1);
    changes.ApplyPendingChanges();
    CProcessContext context;
    context.inputs = &inputs;
    context.outputs = &outputs;
    context.frameCount = 256;

    const Settings steps = {{Oversample, 2}, {EnableHistory, 1}, {RmsAverage, 1},   {VcaOpto, 50},
                            {LowCut, 100},   {UpThreshold, -30}, {HistoryReset, 1}, {Oversample, 0}};
    const int before = GetAllocationCount();
    for (const auto& [index, value] : steps) {
        changes.GetPendingProperties().GetParamsValues().Set(index, value);
        changes.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(index).SetDirty();
        changes.PrepareVariations(context.frameCount);
        context.paramsChanges = &changes;
        host->Process(context);
        changes.ApplyPendingChanges();
        context.paramsChanges = nullptr;
        host->Process(context);
        host->UpdateOutputParams();
        host->UpdateOutputData();
        host->ProcessSilentInput(context);
    }
    EXPECT_EQ(GetAllocationCount(), before);
}
