#include <atomic>
#include <thread>

#include <gtest/gtest.h>

#include "UserHome.h"
#include "audio/AudioStream.h"
#include "audio/MIDICCMessage.h"
#include "audio/MIDIEvent.h"
#include "datamodel/MTCaptureParam.h"
#include "filters/dynamics/StereoDynamics.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/AudioPluginInternalsBase.h"
#include "plugin/IPresetsManager.h"
#include "tests/audio/AllocationCounter.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;

namespace {

struct CUserPresetsPaths : CAudioPluginFilePathsBase {
    explicit CUserPresetsPaths(const CUserHome& home) { SetUserDataFolder(home.path.c_str()); }
};

using CParams = CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                                  Containers::IVector<DataModel::ICaptureParam>,
                                                  Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>;

}

// A sequencer selects programs while sound runs, and the user saves and looks through presets.
TEST(ProgramChange, LoadsPresetsBesideTheAudioThread) {
    const CUserHome home;
    for (int i = 0; i < 3; ++i)
        home.Write("Presets/Live/" + std::to_string(i) + ".preset",
                   "<Preset version='4' progName='Live'><inputParams count='2' p1='" + std::to_string(i) + "'/></Preset>");
    TAudioPluginConfig<CUserPresetsPaths> config(home);
    CAudioPluginDescription description;
    description.processor = new PluginsFilters::CMSLRDynamics;
    CAudioPluginInternalsBase instance(description, config);
    config.GetDefaultSettings().SetProgramChangeChannel(0);
    CParams params(instance.GetInputParamsInfo().GetCount());
    for (int i = 0; i < params.GetCount(); ++i)
        params.GetItem(i).GetWritableInfo() = instance.GetInputParamsInfo().Get(i);
    instance.Initialize(&params, nullptr);
    Audio::DSP::CAudioInitParams init;
    init.resetState = true;
    init.maxBlockSize = 64;
    instance.AudioInit(44100.0, init);
    IPresetsManager& presets = instance.GetPresetsManager();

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
        Audio::MIDI::CMIDIEvent bank, program;
        bank.GetData()[0] = 0xB0;
        bank.GetData()[2] = 1;
        program.GetData()[0] = 0xC0;
        CMIDICCMessage message;

        const long before = GetAllocationCount();
        double lastValue = -1.0;
        while (!ended) {
            // The next program as soon as the last one is there.
            const double value = params.Get(1).GetValue();
            if (value != lastValue) {
                lastValue = value;
                ++loaded;
                program.GetData()[1] = static_cast<unsigned char>((program.GetData()[1] + 1) % 3);
                instance.HandleMIDIEvent(bank, message);
                instance.HandleMIDIEvent(program, message);
            }
            instance.ProcessBlock(context, false);
            if (instance.TakeOutputsDue())
                instance.UpdateOutputs(false);
            instance.RetryOutputs();
        }
        allocations = GetAllocationCount() - before;
    });
    while (loaded < 5) {
        EXPECT_TRUE(presets.SavePreset((home / "Presets/saved.preset").c_str()));
        EXPECT_GE(presets.GetUserPresets().GetCount(), 3);
        EXPECT_NE(Take(presets.GetCurrentPresetName()), "");
    }
    ended = true;
    audio.join();
    EXPECT_EQ(allocations, 0);
    instance.Shutdown();
}
