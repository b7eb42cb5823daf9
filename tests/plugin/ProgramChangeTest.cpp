#include <atomic>
#include <thread>

#include <gtest/gtest.h>

#include "UserHome.h"
#include "audio/AudioStream.h"
#include "audio/MIDICCMessage.h"
#include "audio/MIDIEvent.h"
#include "core/XmlDataObject.h"
#include "datamodel/MTCaptureParam.h"
#include "filters/dynamics/ParamIndex.h"
#include "filters/dynamics/StereoDynamics.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/AudioPluginInternalsBase.h"
#include "plugin/IPresetsManager.h"
#include "tests/audio/AllocationCounter.h"
#include "tests/datamodel/EventCounter.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;

namespace {

struct CUserPresetsPaths : CAudioPluginFilePathsBase {
    explicit CUserPresetsPaths(const CUserHome& home) { SetUserDataFolder(home.path.c_str()); }
};

// The first and the last gain, with the bypass before them.
constexpr int kFirstParam = PluginsFilters::PreGain + 1;
constexpr int kLastParam = PluginsFilters::PostGain + 1;

/// Sets both gains.
std::string MakeDocument(int gain) {
    const std::string value = "='" + std::to_string(gain) + "' ";
    return "<Preset version='4' progName='Live'><inputParams p" + std::to_string(kFirstParam) + value + "p" +
           std::to_string(kLastParam) + value + "/></Preset>";
}

/// Reads both gains back.
struct CSavedGains : Serialization::IDeSerialize {
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        return stream.ReadDouble(("p" + std::to_string(kFirstParam)).c_str(), first) &&
               stream.ReadDouble(("p" + std::to_string(kLastParam)).c_str(), last);
    }

    double first = -1.0;
    double last = -2.0;
};

Audio::MIDI::CMIDIEvent MakeEvent(int status, int first, int second) {
    Audio::MIDI::CMIDIEvent event;
    event.GetData()[0] = static_cast<unsigned char>(status);
    event.GetData()[1] = static_cast<unsigned char>(first);
    event.GetData()[2] = static_cast<unsigned char>(second);
    return event;
}

/// An instance with the stereo processor. The first folder of the user's presets holds the gains 0, 1 and 2.
class ProgramChangeTest : public testing::Test {
protected:
    explicit ProgramChangeTest(const CPluginSettingsRecord& settings = {}) {
        for (int gain = 0; gain < 3; ++gain)
            home.Write("Presets/Live/" + std::to_string(gain) + ".preset", MakeDocument(gain));
        CAudioPluginDescription description;
        description.processor = new PluginsFilters::CMSLRDynamics;
        description.settings = settings;
        instance = std::make_unique<CAudioPluginInternalsBase>(description, config);
        config.GetDefaultSettings().SetProgramChangeChannel(0);
        params.SetSize(instance->GetInputParamsInfo().GetCount());
        for (int i = 0; i < params.GetCount(); ++i)
            params.GetItem(i).GetWritableInfo() = instance->GetInputParamsInfo().Get(i);
        instance->Initialize(&params, nullptr);
    }
    ~ProgramChangeTest() override { instance->Shutdown(); }

    void SelectProgram(int program) {
        instance->HandleMIDIEvent(MakeEvent(0xB0, 0, 1), m_message);
        instance->HandleMIDIEvent(MakeEvent(0xC0, program, 0), m_message);
    }

    const CUserHome home;
    TAudioPluginConfig<CUserPresetsPaths> config{home};
    CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                      Containers::IVector<DataModel::ICaptureParam>,
                                      Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>
        params;
    std::unique_ptr<CAudioPluginInternalsBase> instance;

private:
    CMIDICCMessage m_message;
};

class IdleProgramChangeTest : public ProgramChangeTest {
protected:
    IdleProgramChangeTest() : ProgramChangeTest({.idleDrivenProgramChange = true}) {}
};

}

// A sequencer selects programs while sound runs, and the user saves and looks through presets.
TEST_F(ProgramChangeTest, LoadsPresetsBesideTheAudioThread) {
    Audio::DSP::CAudioInitParams init;
    init.resetState = true;
    init.maxBlockSize = 64;
    // Without a side chain.
    init.ioConfigurationIndex = 2;
    instance->AudioInit(44100.0, init);

    std::atomic<int> loaded{0};
    std::atomic<bool> ended{false};
    long allocations = 0;
    std::thread audio([&] {
        float samples[2][64] = {};
        Audio::DSP::CAudioStream channels[2];
        channels[0].PointAt(samples[0], 64);
        channels[1].PointAt(samples[1], 64);
        Audio::DSP::CAudioStreams streams(channels, 2);
        Audio::DSP::CProcessContext context;
        context.inputs = context.outputs = &streams;
        context.frameCount = 64;

        const long before = GetAllocationCount();
        double lastGain = -1.0;
        int program = 0;
        while (!ended) {
            // The next program as soon as the last one is there.
            const double gain = params.Get(kFirstParam).GetValue();
            if (gain != lastGain) {
                lastGain = gain;
                ++loaded;
                SelectProgram(++program % 3);
            }
            instance->ProcessBlock(context, false);
            if (instance->TakeOutputsDue())
                instance->UpdateOutputs(false);
            instance->RetryOutputs();
        }
        allocations = GetAllocationCount() - before;
    });
    IPresetsManager& presets = instance->GetPresetsManager();
    while (loaded < 5) {
        EXPECT_TRUE(presets.SavePreset((home / "Presets/saved.preset").c_str()));
        EXPECT_GE(presets.GetUserPresets().GetCount(), 3);
        EXPECT_NE(Take(presets.GetCurrentPresetName()), "");
    }
    ended = true;
    audio.join();
    EXPECT_EQ(allocations, 0);
}

TEST_F(IdleProgramChangeTest, WaitsForTheIdleCommand) {
    SelectProgram(1);
    EXPECT_EQ(Take(instance->GetPresetsManager().GetCurrentPresetName()), "Default Settings");
    instance->GetConnections().GetIdleCommand()->Execute();
    EXPECT_EQ(Take(instance->GetPresetsManager().GetCurrentPresetName()), "Live");
}

// The host saves and restores sessions while the user goes through the presets.
TEST_F(ProgramChangeTest, DoesNotMixWithAStateThatTheHostRestores) {
    const auto getGain = [this](int index) { return params.Get(index).GetValue(); };
    // Every state sets the last gain after the first one, to the same value.
    std::atomic<int> mixed{0};
    CEventCounter changes(params.Get(kLastParam).GetValueChangedEvent(),
                          [&] { mixed += getGain(kFirstParam) != getGain(kLastParam); });
    std::atomic<bool> ended{false};
    std::thread user([&] {
        while (!ended)
            instance->GetPresetsManager().SelectNextPreset();
    });
    for (int i = 0; i < 300; ++i) {
        Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
        document.LoadFromMemory(MakeDocument(3 + i % 2).c_str(), -1);
        instance->DeSerializeState(document);

        Serialization::CXmlDataObject saved("Preset", Serialization::kXmlAttributes);
        ASSERT_TRUE(instance->SerializeState(saved));
        CSavedGains gains;
        ASSERT_TRUE(saved.ReadObject("inputParams", gains));
        EXPECT_EQ(gains.first, gains.last);
    }
    ended = true;
    user.join();
    EXPECT_GT(changes.Take(), 0);
    EXPECT_EQ(mixed, 0);
}
