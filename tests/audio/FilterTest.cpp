#include "audio/EmptyStream.h"
#include "audio/LegacyPresets.h"
#include "audio/MIDIEvent.h"
#include "core/VectorAdapters.h"
#include "tests/audio/AllocationCounter.h"
#include "tests/audio/ToyFilter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <random>

using namespace Nexel;
using namespace Nexel::Audio::DSP;
using Nexel::Tests::CToyFilter;
using Nexel::Tests::CToyHost;

namespace {

std::vector<float> MakeNoise(int length, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<float> distribution(0.25f, 1.0f);
    std::vector<float> noise(static_cast<std::size_t>(length));
    for (float& sample : noise)
        sample = distribution(random);
    return noise;
}

/// Silent blocks straight into a filter.
class CSilentBlocks {
public:
    explicit CSilentBlocks(CToyFilter& filter) : m_filter(filter) {
        CAudioInitParams params;
        params.resetState = true;
        filter.AudioInit(44100.0, params);
        filter.calls.clear();
    }

    bool Process(int frameCount, const IConstFilterPropertiesVariations* changes = nullptr) {
        m_samples.assign(static_cast<std::size_t>(frameCount), 1.0f);
        CAudioStream channels[2];
        for (CAudioStream& channel : channels)
            channel.PointAt(m_samples.data(), frameCount);
        CAudioStreams streams(channels, 2);
        CProcessContext context;
        context.outputs = &streams;
        context.frameCount = frameCount;
        context.paramsChanges = changes;
        const bool processorRan = m_filter.ProcessSilentInput(context);
        EXPECT_EQ(m_samples, std::vector<float>(m_samples.size(), 0.0f));
        return processorRan;
    }

    void ProcessSound() {
        float sample = 0.0f;
        CAudioStream channels[2];
        for (CAudioStream& channel : channels)
            channel.PointAt(&sample, 1);
        CAudioStreams streams(channels, 2);
        CProcessContext context;
        context.inputs = context.outputs = &streams;
        context.frameCount = 1;
        m_filter.Process(context);
    }

private:
    CToyFilter& m_filter;
    std::vector<float> m_samples;
};

}

TEST(BaseCoreDSPFilter, SilentInputStopsTheProcessorAfterItsTail) {
    CToyFilter filter;
    filter.SetTailSize(1000);
    CSilentBlocks blocks(filter);
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(blocks.Process(512));
        EXPECT_TRUE(blocks.Process(512));
        EXPECT_FALSE(blocks.Process(512));
        blocks.ProcessSound();
    }
    EXPECT_EQ(filter.calls, "bbsbbbsb");

    filter.SetTailSize(0);
    EXPECT_FALSE(blocks.Process(512));
    filter.keepProcessingSilence = true;
    EXPECT_TRUE(blocks.Process(512));
    filter.keepProcessingSilence = false;
    filter.SetTailSize(-1);
    EXPECT_TRUE(blocks.Process(512));
    EXPECT_FALSE(filter.ProcessSilentInput(CProcessContext()));
}

TEST(BaseCoreDSPFilter, SkippedProcessorStillFollowsItsInputs) {
    CToyFilter filter;
    CSilentBlocks blocks(filter);
    CFilterPropertiesVariations variations;
    variations.InitDefaults(filter, 1);
    variations.GetPendingProperties().GetParamsValues().Set(0, 0.5);
    variations.GetPendingProperties().GetDirtyFlags(ParamsKind).Get(0).SetDirty();
    variations.PrepareVariations(64);
    EXPECT_FALSE(blocks.Process(64, &variations));
    EXPECT_EQ(filter.calls, "psp");
    EXPECT_EQ(filter.params[0], 0.5);
}

TEST(BaseCoreDSPFilter, InitialisationLimitsChannelsAndDeliversDefaults) {
    CToyFilter filter(0, 4, 2);
    const CIOConfiguration configuration(2, 1);
    filter.m_processInfo.GetIOConfigurations().SetSize(1);
    filter.m_processInfo.GetIOConfigurations().GetItem(0) = configuration;
    CAudioInitParams params;
    struct {
        int index, inputs, outputs, expectedInputs, expectedOutputs;
    } const cases[] = {{-1, -1, -1, 4, 2}, {0, -1, -1, 2, 1}, {0, 9, 9, 2, 1},
                       {-1, 1, 0, 1, 0},   {1, -1, -1, 4, 2}, {-7, -1, -1, 4, 2}};
    for (const auto& c : cases) {
        params.ioConfigurationIndex = c.index;
        params.inputChannels = c.inputs;
        params.outputChannels = c.outputs;
        filter.AudioInit(48000.0, params);
        EXPECT_EQ(filter.GetInputChannels(), c.expectedInputs) << c.index;
        EXPECT_EQ(filter.GetOutputChannels(), c.expectedOutputs) << c.index;
    }
    filter.calls.clear();
    params.resetState = true;
    filter.AudioInit(96000.0, params);
    EXPECT_EQ(filter.calls, "pr");
    EXPECT_EQ(filter.params[0], 1.0);

    const std::unique_ptr<IFilter> clone(filter.Clone());
    const CToyFilter& copy = dynamic_cast<const CToyFilter&>(*clone);
    EXPECT_EQ(copy.GetSampleRate(), 96000.0);
    EXPECT_EQ(copy.GetInputParamsInfo().GetCount(), 5);
    EXPECT_NE(&copy.GetInputParamsInfo().Get(0), &filter.GetInputParamsInfo().Get(0));
    EXPECT_STREQ(copy.GetInputStringsInfo().Get(0).GetDefaultValue(), "default text");
    EXPECT_EQ(copy.GetLegacyPresets().GetCount(), 0);
    EXPECT_EQ(&copy.GetOutputStrings(), &filter.GetOutputStrings());
}

TEST(FilterBypassManager, ParametersRampAndEndOnTheirExactValue) {
    CToyFilter filter;
    CToyHost host(filter);
    const std::vector<float> ones(64, 1.0f);
    host.SetParam(0, 0.36);
    std::vector<float> output = host.Render(ones);
    for (int i = 0; i < 64; ++i)
        EXPECT_NEAR(output[static_cast<std::size_t>(i)], 1.0 - 0.01 * i, 1e-6);
    output = host.Render(ones);
    EXPECT_EQ(output, std::vector<float>(64, 0.36f));
}

TEST(FilterBypassManager, BypassKeepsTheDrySignalAlignedToTheSample) {
    constexpr int latency = 441;
    const std::vector<float> input = MakeNoise(12 * latency);
    for (const int blockSize : {1, 64, 441, 512}) {
        CToyFilter filter(latency);
        CToyHost host(filter);
        EXPECT_EQ(host.manager.GetLatency(), latency);
        // With a gain of 1 the filter is a plain delay, and going to the aligned dry signal is not to be heard.
        std::vector<float> output;
        const std::size_t part = input.size() / 3;
        for (std::size_t i = 0; i < 3; ++i) {
            host.bypassed = i == 1;
            const auto begin = input.begin() + static_cast<std::ptrdiff_t>(i * part);
            const std::vector<float> piece = host.Render({begin, begin + static_cast<std::ptrdiff_t>(part)}, blockSize);
            output.insert(output.end(), piece.begin(), piece.end());
        }
        // On the way back the filter's own fade-in comes through.
        double largest = 0.0;
        for (std::size_t i = 0; i < output.size(); ++i)
            if (i < 2 * part || i >= output.size() - latency)
                largest = std::max(largest, std::fabs(double{output[i]} - (i < latency ? 0.0f : input[i - latency])));
        EXPECT_LT(largest, 2e-7) << "blocks of " << blockSize;
    }
}

TEST(FilterBypassManager, FadesTakeTheirTimeInBothDirections) {
    constexpr int latency = 441;
    CToyFilter filter(latency);
    CToyHost host(filter);
    host.SetParam(0, 0.0);
    // A muted filter: the output is the share of the dry signal.
    const std::vector<float> ones(3 * latency, 1.0f);
    host.Render(ones, 1);

    host.bypassed = true;
    std::vector<float> output = host.Render(ones, 1);
    EXPECT_EQ(output[0], 0.0f);
    for (int i = 0; i < 441; ++i)
        EXPECT_NEAR(output[static_cast<std::size_t>(i)], i * 0.0022675735, 1e-5) << i;
    for (std::size_t i = 442; i < output.size(); ++i)
        ASSERT_EQ(output[i], 1.0f) << i;

    // The filter's input fades in first; the output follows.
    host.bypassed = false;
    output = host.Render(ones, 1);
    for (std::size_t i = 0; i < 441; ++i)
        ASSERT_EQ(output[i], 1.0f) << i;
    EXPECT_NEAR(output[441 + 220], 0.5, 0.01);
    for (std::size_t i = 2 * 441 + 2; i < output.size(); ++i)
        ASSERT_EQ(output[i], 0.0f) << i;
}

TEST(FilterBypassManager, SwitchingBackDuringAFadeMakesNoJump) {
    constexpr int latency = 441;
    const std::vector<float> ones(64, 1.0f);
    std::mt19937 random(3);
    CToyFilter filter(latency);
    CToyHost host(filter);
    host.SetParam(0, 0.0);
    for (int i = 0; i < 20; ++i)
        host.Render(ones);
    float last = 0.0f;
    float highest = 0.0f;
    for (int block = 0; block < 2000; ++block) {
        if (random() % 6 == 0)
            host.bypassed = !host.bypassed;
        for (const float sample : host.Render(ones)) {
            ASSERT_LE(std::fabs(sample - last), 0.00227f) << "block " << block;
            last = sample;
            highest = std::max(highest, sample);
        }
    }
    EXPECT_GT(highest, 0.9f);
}

TEST(FilterBypassManager, FilterWithoutLatencyIsSwitchedAtTheNextBlock) {
    CToyFilter filter;
    CToyHost host(filter);
    host.SetParam(0, 0.5);
    const std::vector<float> input = MakeNoise(64);
    host.Render(input);
    host.bypassed = true;
    EXPECT_EQ(host.Render(input), input);
    EXPECT_TRUE(filter.IsBypassed());
    EXPECT_EQ(filter.calls.back(), 's');
    host.bypassed = false;
    EXPECT_EQ(host.Render(input)[7], input[7] * 0.5f);
}

TEST(FilterBypassManager, SilenceRunsTheTailAndSoundWakesTheFilter) {
    constexpr int latency = 100;
    CToyFilter filter(latency);
    CToyHost host(filter);
    std::vector<float> samples = MakeNoise(64);
    const std::vector<float> sound = samples;
    host.Render(samples);
    CAudioStream channels[2];
    std::vector<float> output;
    std::string ran;
    for (int block = 0; block < 4; ++block) {
        samples.assign(64, 0.0f);
        for (CAudioStream& channel : channels)
            channel.PointAt(samples.data(), 64);
        ran += host.Process(channels, 2, 64, true) ? 'y' : 'n';
        output.insert(output.end(), samples.begin(), samples.end());
    }
    EXPECT_EQ(ran, "yynn");
    // Everything that went in has come out, 100 samples late.
    EXPECT_EQ(std::vector<float>(output.begin() + 36, output.begin() + 100), sound);
    EXPECT_EQ(std::vector<float>(output.begin() + 100, output.end()), std::vector<float>(156, 0.0f));

    // Bypassing in silence needs no fade of the filter's input.
    host.bypassed = true;
    for (int block = 0; block < 8; ++block)
        host.Process(channels, 2, 64, true);
    host.bypassed = false;
    host.Render(std::vector<float>(640, 0.0f));
    EXPECT_EQ(host.Render(std::vector<float>(200, 1.0f)).back(), 1.0f);
}

TEST(FilterBypassManager, MIDIPassesABypassedFilter) {
    struct CTarget : Audio::MIDI::IMIDITarget {
        bool SendEvent(const Audio::MIDI::IConstMIDIEvent& event) override {
            times.push_back(event.GetTime());
            return true;
        }
        bool SendEvents(const Containers::IConstVector<Audio::MIDI::IConstMIDIEvent>& events) override {
            for (int i = 0; i < events.GetCount(); ++i)
                SendEvent(events.Get(i));
            return true;
        }
        std::vector<double> times;
    } target;
    Core::TDynamicVector<Audio::MIDI::CMIDIEvent> events(2);
    events[1].SetTime(5.0);
    const Containers::TConstVectorAdapter<Audio::MIDI::CMIDIEvent, Audio::MIDI::IConstMIDIEvent,
                                          const Core::TDynamicVector<Audio::MIDI::CMIDIEvent>>
        input(events);

    CToyFilter filter;
    filter.SetTailSize(-1);
    CToyHost host(filter);
    host.context.midiInput = &input;
    host.context.midiOutput = &target;
    host.bypassed = true;
    host.Render(std::vector<float>(64));
    EXPECT_EQ(filter.midiEvents, 0);
    EXPECT_EQ(target.times, (std::vector<double>{0.0, 5.0}));
    host.context.midiOutput = nullptr;
    host.Render(std::vector<float>(64));
    EXPECT_EQ(filter.midiEvents, 2);
    host.bypassed = false;
    host.context.midiOutput = &target;
    host.Render(std::vector<float>(64));
    EXPECT_EQ(filter.midiEvents, 4);
    EXPECT_EQ(target.times.size(), 4u);
}

TEST(FilterBypassManager, FilterThatHandlesBypassGetsEveryBlock) {
    CToyFilter filter;
    filter.handlesBypass = true;
    CToyHost host(filter);
    host.SetParam(0, 0.5);
    host.bypassed = true;
    host.Render(std::vector<float>(64, 1.0f));
    EXPECT_EQ(host.Render(std::vector<float>(64, 1.0f)), std::vector<float>(64, 0.5f));
}

TEST(FilterBypassManager, DrySignalWithoutInputsIsSilence) {
    for (const int latency : {0, 100}) {
        CToyFilter filter(latency, 0, 2);
        CFilterBypassManager manager;
        CAudioInitParams params;
        params.resetState = true;
        filter.AudioInit(44100.0, params);
        // The toy reads inputs, so it must never be run here.
        filter.SetTailSize(0);
        manager.Initialize(&filter, 44100.0, 64);
        manager.SetBypass(true);
        std::vector<float> samples(64, 1.0f);
        CAudioStream channels[2];
        channels[0].PointAt(samples.data(), 32);
        channels[1].PointAt(samples.data() + 32, 32);
        CAudioStreams outputs(channels, 2);
        CProcessContext context;
        context.outputs = &outputs;
        context.frameCount = 32;
        manager.Process(context);
        EXPECT_EQ(samples, std::vector<float>(64, 0.0f)) << latency;
    }
}

TEST(FilterBypassManager, GrowingLatencyBringsNoOldSoundBack) {
    CToyFilter filter(64);
    CToyHost host(filter, 64);
    host.bypassed = true;
    host.Render(std::vector<float>(1024, 1.0f));
    filter.SetLatency(0);
    host.Render(std::vector<float>(64, 0.0f));
    filter.SetLatency(500);
    EXPECT_EQ(host.Render(std::vector<float>(640, 0.0f)), std::vector<float>(640, 0.0f));
}

TEST(FilterBypassManager, BlocksNeverAllocate) {
    constexpr int latency = 200;
    CToyFilter filter(latency);
    CToyHost host(filter, 256);
    std::vector<float> left(256, 0.5f), right(256, 0.5f);
    CAudioStream channels[2];
    std::mt19937 random(5);
    const long allocations = Tests::GetAllocationCount();
    for (int block = 0; block < 3000; ++block) {
        const int frames = static_cast<int>(random() % 257);
        channels[0].PointAt(left.data(), frames);
        channels[1].PointAt(right.data(), frames);
        if (random() % 4 == 0)
            host.SetParam(static_cast<int>(random() % 5), 0.001 * static_cast<double>(random() % 1000));
        if (random() % 20 == 0)
            host.bypassed = !host.bypassed;
        host.Process(channels, 2, frames, random() % 5 == 0);
    }
    EXPECT_EQ(Tests::GetAllocationCount(), allocations);
}
