#include "plugin/AudioPluginFromCore.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <thread>

#include "audio/MIDIEvent.h"
#include "filters/dynamics/Dynamics.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/ManualTime.h"
#include "tests/core/Streams.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"
#include "tests/plugin/UserHome.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;
namespace MIDI = Nexel::Audio::MIDI;

namespace {

struct CMIDIRecorder : MIDI::IMIDITarget {
    bool SendEvent(const MIDI::IConstMIDIEvent& event) override {
        events.push_back({event.GetData()[0], event.GetData()[1], event.GetData()[2]});
        return true;
    }
    bool SendEvents(const Containers::IConstVector<MIDI::IConstMIDIEvent>&) override { return false; }

    std::vector<std::array<int, 3>> events;
};

/// Takes its time over the outputs, and counts what else is asked of it meanwhile.
class CSlowProcessor : public CTestProcessor {
public:
    void UpdateOutputData() override {
        busy = true;
        for (int i = 0; i < 20; ++i)
            std::this_thread::yield();
        busy = false;
        ++publications;
    }
    void AudioRelease() override { disturbances += busy; }

    std::atomic<bool> busy{false};
    std::atomic<int> publications{0};
    int disturbances = 0;

protected:
    void OnReset() override { disturbances += busy; }
};

}

TEST(PluginFromCore, PlaysAndKeepsItsParameters) {
    CAudioPluginDescription description;
    description.processor = new CToyFilter;
    const CUserHome home;
    CAudioPluginFromCore plugin("Toy", description);
    IAudioProcessor& processor = plugin.GetAudioProcessor();
    EXPECT_EQ(plugin.GetEditor(), nullptr);
    ASSERT_EQ(processor.GetParameters().GetCount(), 6);
    processor.SetParameterValue(1, 0.5);
    processor.SetParameterValue(6, 0.5);
    processor.SetParameterValue(-1, 0.5);

    CAudioInitParams init;
    init.maxBlockSize = 64;
    processor.Initialize(44100.0, init);
    std::vector<float> samples(128, 1.0f);
    CAudioStream channels[2];
    channels[0].PointAt(samples.data(), 64);
    channels[1].PointAt(samples.data() + 64, 64);
    CAudioStreams streams(channels, 2);
    CProcessContext context;
    context.inputs = context.outputs = &streams;
    context.frameCount = 64;
    processor.Process(context);
    EXPECT_EQ(samples[63], 0.5f);
    EXPECT_EQ(samples[127], 0.5f);

    DataModel::ICaptureParam& bypass = processor.GetParameters().Get(0);
    bypass.BeginCapture();
    processor.SetBypass(true);
    EXPECT_TRUE(processor.IsBypassed());
    EXPECT_TRUE(bypass.IsCaptured());
    bypass.EndCapture();
    processor.SetBypass(false);
    EXPECT_FALSE(bypass.IsCaptured());

    // The values stay as they are.
    processor.Reinitialize();
    EXPECT_EQ(processor.GetParameters().Get(1).GetValue(), 0.5);
    // With the user's defaults, the host asks for other values.
    init.resetState = true;
    processor.Initialize(44100.0, init);
    EXPECT_EQ(processor.GetParameters().Get(1).GetValue(), 1.0);
}

TEST(PluginFromCore, FollowsMIDIAndSendsItsOutputs) {
    using namespace PluginsFilters;
    CTestConfig config;
    CAudioPluginDescription description;
    description.processor = new CDynamics;
    auto* internals = new CAudioPluginInternalsBase(description, config);
    CAudioPluginFromCore plugin("Mono", description, internals);
    IMIDIController& controller = internals->GetMIDIController();
    controller.GetInputSettings().Get(1 + UpRatio).SetMIDIEnabled(true);
    controller.GetOutputSettings().Get(0).SetMIDIEnabled(true);
    IAudioProcessor& processor = plugin.GetAudioProcessor();
    processor.SetParameterValue(1 + UpThreshold, -30.0);
    processor.Initialize(44100.0, {.maxBlockSize = 1000, .ioConfigurationIndex = 2});

    CoreUtilities::TDynamicCollection<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent, Containers::IConstVector<MIDI::IConstMIDIEvent>> events(
        1);
    const unsigned char ratioToZero[] = {0xB0, 1 + UpRatio, 0};
    std::copy_n(ratioToZero, 3, events.GetItem(0).GetData());
    CMIDIRecorder recorder;
    for (int block = 0; block < 3; ++block) {
        std::vector<float> samples(1000, 1.0f);
        CAudioStream channel;
        channel.PointAt(samples.data(), 1000);
        CAudioStreams streams(&channel, 1);
        processor.Process(
            {.inputs = &streams, .outputs = &streams, .frameCount = 1000, .midiInput = &events, .midiOutput = &recorder});
    }
    EXPECT_EQ(controller.GetLastCCMessage().GetNumber(), 1 + UpRatio);
    EXPECT_NEAR(processor.GetParameters().Get(1 + MonoParamCount).GetValue(), -30.0, 1e-6);
    // A quarter of the way from -60 to 60 dB, and only once.
    EXPECT_EQ(recorder.events, (std::vector<std::array<int, 3>>{{0xB0, 1, 32}}));
}

TEST(PluginFromCore, IsNotResetWhileItsWorkerPublishes) {
    CManualClock clock;
    const CUserHome home;
    auto* core = new CSlowProcessor;
    CAudioPluginFromCore plugin("Toy", {.processor = core, .settings = {}});
    IAudioProcessor& processor = plugin.GetAudioProcessor();
    processor.Initialize(44100.0, {.maxBlockSize = 64});
    for (int round = 0; round < 10; ++round) {
        for (const int before = core->publications; !core->busy && core->publications < before + 20;)
            std::this_thread::yield();
        round % 2 ? processor.Flush() : processor.Reset();
    }
    EXPECT_EQ(core->disturbances, 0);
}

TEST(PluginFromCore, SavesNoHalfOfAStateThatIsBeingRestored) {
    const CUserHome home;
    CAudioPluginFromCore plugin("Toy", {.processor = new CToyFilter, .settings = {}});
    IAudioProcessor& processor = plugin.GetAudioProcessor();
    const std::string restored = Serialization::ToXml(plugin);
    for (int i = 1; i <= 5; ++i)
        processor.SetParameterValue(i, 2.0);

    // The other thread begins to save when the first value is back.
    std::atomic<bool> started{false}, finished{false};
    std::string saved;
    std::thread saver;
    CLambdaCommand onChange([&] {
        saver = std::thread([&] {
            started = true;
            saved = Serialization::ToXml(plugin);
            finished = true;
        });
        while (!started)
            std::this_thread::yield();
        // Time enough to finish, unless it waits.
        for (int i = 0; i < 200 && !finished; ++i)
            std::this_thread::yield();
    });
    processor.GetParameters().Get(1).GetValueChangedEvent().AddListener(onChange);
    EXPECT_TRUE(Serialization::FromXml(restored.c_str(), plugin));
    saver.join();
    EXPECT_EQ(saved, restored);
}
